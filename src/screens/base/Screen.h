#pragma once
// All that the source of a screen stands on. Its header needs only the classes that it derives from.
#include "application/Gateway.h"
#include "application/ToKOVA.h"
#include "records/files/IKOVA_File.h"
#include "screens/base/TfrmBaseChild.h"
#include "screens/base/TfrmFunc.h"
#include "screens/base/ToLEH.h"
#include "screens/base/ToLO.h"
