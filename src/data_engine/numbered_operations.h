#pragma once
// The service's side of IFiles::RAZO_OP; records/service/operations.h tells the shapes.
#include <optional>

#include "foundation/Series.h"

class DataService;

std::optional<Bytes> RunOperation(DataService& service, int operation, const Bytes& arguments);  // none: refused
