#pragma once
// The edge at which errors end: event handlers, thread bodies, the methods of the data interfaces, and operations
// whose log line is given. Nothing else catches.
#include <exception>
#include <string>
#include <string_view>
#include <type_traits>

#include "foundation/files/TGxDEBUG.h"

// Runs `body` and answers what it answers. An exception costs one line in "EXCEPT.ERR", `operation` followed by
// the last step and the exception's own text in brackets, and gives `fallback`. A body that takes a std::string& writes
// its steps there.
template <class Result, class Body>
Result Guard(std::string_view operation, Result fallback, Body&& body) {
  std::string step;
  try {
    if constexpr (std::is_invocable_v<Body, std::string&>)
      return body(step);
    else
      return body();
  } catch (const std::exception& error) {
    TGxDEBUG::LogExcept(std::string(operation) + step + " (" + error.what() + ")");
    return fallback;
  }
}
template <class Body>
bool Guard(std::string_view operation, Body&& body) {  // for bodies without an answer: did it run to its end?
  return Guard(operation, false, [&](std::string& step) {
    if constexpr (std::is_invocable_v<Body, std::string&>)
      body(step);
    else
      body();
    return true;
  });
}
