#pragma once
#include <functional>

namespace ui {

// Called when the program is to end and nobody is there to answer a question: on SIGINT, SIGTERM and SIGHUP, which from
// then on do nothing else, and at the end of the desktop's session. It may come again before the program ends.
void HearEnd(std::function<void()> end);

}  // namespace ui
