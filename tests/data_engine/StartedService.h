#pragma once
// The data service on the stored sample market, started as the program does it.
#include "data_engine/CreateFiles.h"
#include "foundation/values/TGxVAR.h"
#include "records/service/IKovadata.h"
#include "records/service/operations.h"
#include "support/StoredMarket.h"

class StartedService : public StoredMarket {
 public:
  explicit StartedService(const sample::Market& of = sample::SmallMarket()) : StoredMarket(of) {
    StringList options;
    for (const std::string& option : TArrayOfString{folder.Path(), folder.Path(), "WEIGHTID,0000", "REMOVE_PKT3",
                                                    "LEADINGSET,128", "REALDATA_M01,6604", "REALDATA,1323"})
      options.Add(option);
    files->INIT_MAINPATH_2(options.CommaText(), 1, started);
    files->GetKovadata(data);
  }

  // Newest first; the bounds count bars back.
  TArrayOfSingle Series(std::string_view formula, std::string_view id, int period = 0, int first = 0, int last = 0) {
    Bytes series;
    bool ok;
    data->GetFormulaValues(formula, period, id, first, last, "USER|", series, ok);
    return TGxVAR::VariantToSingles(series);
  }

  Ref<IFiles> files = CreateFiles();
  Ref<IKovadata> data;
  bool started = false;
};
