#pragma once
// The data service as this folder holds it: maybe there is none, and then every question goes unanswered.
#include "foundation/values/TGxVAR.h"
#include "records/service/IFiles.h"
#include "records/service/IKovadata.h"

struct HeldService {
  Ref<IFiles> files;  // both or neither
  Ref<IKovadata> data;

  // Calls a method whose last result tells whether it had an answer. The arguments are all but that one.
  template <class Method, class... Arguments>
  bool Ask(Method IKovadata::*method, Arguments&&... arguments) const {
    bool ok = false;
    return data && (*data.*method)(arguments..., ok) == kDone && ok;
  }
  template <class Method, class... Arguments>
  bool Ask(Method IFiles::*method, Arguments&&... arguments) const {
    bool ok = false;
    return files && (*files.*method)(arguments..., ok) == kDone && ok;
  }
  // The same for a method whose one result is a series.
  template <class Method, class... Arguments>
  TArrayOfSingle Series(Method IKovadata::*method, Arguments&&... arguments) const {
    Bytes bytes;
    return Ask(method, arguments..., bytes) ? TGxVAR::VariantToSingles(bytes) : TArrayOfSingle();
  }
};
