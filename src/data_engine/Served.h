#pragma once
// The edge of every method of the data interfaces.
#include "records/layouts/record_interfaces.h"

// Served("Class.Method", results...)([&] { ... }) empties the results and runs the body, which fills them. When it
// throws they are emptied again, the log has a line that begins with `method`, and the status tells of the failure.
template <class... Results>
auto Served(std::string_view method, Results&... results) {
  return [method, &results...](auto&& body) -> Status {
    ((results = Results{}), ...);
    if (Guard(method, body)) return kDone;
    ((results = Results{}), ...);
    return kFailed;
  };
}

// For a method with one result, which `make` answers: it is `ok` when that is not empty.
template <class Result, class Make>
Status ServedIfAny(std::string_view method, Result& result, bool& ok, Make&& make) {
  return Served(method, result, ok)([&] {
    result = make();
    ok = !result.empty();
  });
}
