#pragma once
// The function-code table that serves when the provider has installed no "FCCODE.TAB".
#include "foundation/text/StringList.h"

// Its lines as that file would have them, for the load handler of TGxFCCodeMgr.
StringList BuiltInFunctionCodes();
