#pragma once
#include "foundation/Series.h"
#include "records/layouts/history_records.h"

struct BrokerDay {  // item i of the record is that of broker i
  TArrayOfString codes;
  TrBRKDATA record{};
};
