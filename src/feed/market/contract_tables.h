#pragma once
// The small tables that say how the feed names and scales contracts. Any thread may call.
#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "foundation/Series.h"
#include "foundation/files/ToParam.h"

class TGxSysFileMgr;

constexpr float ScaleOfDecimals(int decimals) {
  return decimals == 1 ? 10.0f : decimals == 2 ? 100.0f : decimals == 3 ? 1000.0f : 1.0f;
}

class FutureProducts {  // FUTURE.COD
 public:
  bool Load(TGxSysFileMgr& system_files);  // before other threads run; false: there is no such list
  std::optional<int> FindProductNo(std::string_view code) const;
  std::string GetProductName(int number) const;  // its code; empty: none

 private:
  struct Product {
    std::string code;
    int number;
  };
  std::vector<Product> products_;
};

// SPOTID.OPT: "product=decimals|underlying". The feed tells both only when it is asked.
class OptionParameters {
 public:
  struct Entry {
    int decimals = 3;
    std::string underlying;
  };
  void Load(const std::string& file, const std::string& defaults_file);
  std::optional<Entry> Find(std::string_view product) const;
  void Set(std::string_view product, const Entry& entry);
  TArrayOfString ProductsWithoutUnderlying() const;
  TArrayOfString Underlyings() const;  // "product=underlying"
  void Save();
  // Keeps the lines of the defaults file, and of the others those of the products that are traded.
  void Prune(const TArrayOfString& traded_products);

 private:
  mutable std::mutex mutex_;  // guards both
  ToParam lines_;
  std::string defaults_file_;
};

class CoBrandScales {  // ZQ.DEC: "id=divisor"
 public:
  void Load(const std::string& file);
  float GetPriceScale81(int leading, std::string_view id, float stored) const;
  void Set(std::string_view id, float scale);
  void Save();

 private:
  mutable std::mutex mutex_;  // guards lines_
  ToParam lines_;
};
