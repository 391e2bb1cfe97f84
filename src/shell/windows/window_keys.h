#pragma once

class TfrmBaseChild;
class TfrmMain;

// The keys for the windows themselves, which work in every kind of child. True: it was one of them.
bool RunWindowKey(TfrmMain& main, TfrmBaseChild& child, int key, unsigned shift);
