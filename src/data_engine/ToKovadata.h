#pragma once
// The front of the data service for formulas, quotes and lists.
#include "records/service/IKovadata.h"

class DataService;

Ref<IKovadata> CreateKovadata(Ref<DataService> service);
