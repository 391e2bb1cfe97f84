#pragma once
// From a screen's number to its class.
#include "foundation/Series.h"

class TfrmBaseChild;
class TfrmFunc;

TfrmFunc* CreateScreen(TfrmBaseChild& child, int number);  // null, and a line in the log: none such, or it failed
TArrayOfInteger ScreenNumbers();                           // all that have a class
