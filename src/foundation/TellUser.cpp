#include "foundation/TellUser.h"

#include "foundation/files/TGxDEBUG.h"
#include "foundation/threads/Loop.h"

namespace {
std::function<void(const std::string&)> message_box;  // graphical thread only
}

void TellUser(const std::string& text) {
  if (!Loop::OnMainThread()) return Loop::Post([text] { TellUser(text); });
  message_box ? message_box(text) : TGxDEBUG::LogExcept(text);
}

void SetTellUser(std::function<void(const std::string&)> box) { message_box = std::move(box); }
