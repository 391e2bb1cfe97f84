#pragma once
// The indicators that the user makes: each has a number from 0x100000 on, a name, and formulas as its lines. The list
// is "CUSTIDX.TXT", the lines of each indicator are a file of their own, named after its number. Also here: the groups
// in which the built-in indicators are offered, and the name of any indicator.
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "foundation/text/StringList.h"

class ToCustIdx;
class ToCustIdxMgr;
class TolCustIdxItem;
class TolIdxInfo;

// The classes of the indicator picker: A to J are the groups of built-in indicators.
enum TeIdxCls { clsA, clsB, clsC, clsD, clsE, clsF, clsG, clsH, clsI, clsJ, clsK, clsL, clsM, clsN, clsO, clsCustom };

std::string CustIdxKey(int number);  // of any indicator, in lists and file names

class ToCustIdxItem {  // one line of a custom indicator
 public:
  explicit ToCustIdxItem(const TolCustIdxItem& owner) : owner_(owner) {}

  std::string Formula;  // calculation-code text. Who changes it tells the indicator: SetChanged
  std::string GroupId;  // the criteria group that the formula refers to; "999999": none
  int ItemNumber = -1;  // unique within the indicator, from 0; layouts know the line by it
  int IdxNumber = -1;
  int Order = 0;  // of display, from 0

  std::string Key() const;
  std::string GetCaption() const;  // the formula in words

 private:
  const TolCustIdxItem& owner_;
};

class TolCustIdxItem {  // the lines; their places are those of the sorted keys
 public:
  TolCustIdxItem(ToCustIdx& owner, int number);
  ~TolCustIdxItem() { SaveToFile(); }
  TolCustIdxItem(const TolCustIdxItem&) = delete;
  TolCustIdxItem& operator=(const TolCustIdxItem&) = delete;

  int Count() const { return items_.Count(); }
  ToCustIdxItem* operator[](int i) const { return items_.Object<ToCustIdxItem>(i); }
  std::string FileName() const;
  ToCustIdxItem* Find(int indicator, int item, int* place = nullptr) const;  // none: nullptr
  ToCustIdxItem* Add();
  void Delete(int place);
  StringList SortedKeys() const;  // by display order; its objects are the items, which stay this list's
  void Renumber();                // display orders without gaps
  bool SaveToFile();              // when there are changes
  void LoadFromFile();            // in place of the lines that there are

 private:
  friend class ToCustIdxItem;

  ToCustIdx& owner_;
  int number_;
  StringList items_{true};
  bool keep_file_ = false;  // it exists, but could not be read
};

class ToCustIdx {
 public:
  ToCustIdx(ToCustIdxMgr& manager, int number) : manager_(manager), number_(number), items_(*this, number) {}

  int Number() const { return number_; }
  const std::string& Name() const { return name_; }
  int Order() const { return order_; }  // of display among the custom indicators
  TolCustIdxItem& Items() { return items_; }
  std::string Key() const;
  void SetName(std::string_view name);  // ";" and line breaks, which the file cannot hold, become "_"
  void SetOrder(int order);
  void SetChanged(bool changed) { changed_ = changed; }  // the lines

 private:
  friend class ToCustIdxItem;
  friend class TolCustIdxItem;
  ToCustIdxMgr& manager_;
  int number_;
  std::string name_;
  int order_ = 0;
  bool changed_ = false;
  TolCustIdxItem items_;
};

class ToCustIdxMgr {
 public:
  using FormulaText = std::function<std::string(const std::string& formula, const std::string& group_id)>;

  // `infos` may be none: then indicators have no names. Without `formula_text` no line has a caption.
  ToCustIdxMgr(std::string_view file, const TolIdxInfo* infos, FormulaText formula_text = {});
  ToCustIdxMgr(const ToCustIdxMgr&) = delete;
  ToCustIdxMgr& operator=(const ToCustIdxMgr&) = delete;

  static std::string ListFile();           // the user's
  bool SaveToFile(std::string_view file);  // when there are changes. The lines are saved when the manager ends
  int Count() const { return indicators_.Count(); }
  bool Exists(int number) const { return Find(number) != nullptr; }
  ToCustIdx* Find(int number) const;
  void Add(std::shared_ptr<ToCustIdx> indicator);
  std::shared_ptr<ToCustIdx> NewCustomIndicator(bool add);
  void Delete(int number);  // with the file of its lines
  void Rename(int number, std::string_view name);
  StringList ListByName() const;  // the objects are the indicators, which stay the manager's
  StringList ListByOrder() const;
  std::string IndicatorName(int number) const;  // built-in or custom

  struct Group {
    std::vector<int> members;
    std::string names;  // "01.Ｋ線,02.成交量"
  };
  Group GroupDisplayList(int group) const;
  struct Place {
    int position = 0, group = 0;
  };
  Place FindInGroups(std::span<const int> groups, int number) const;

 private:
  friend class ToCustIdx;
  friend class ToCustIdxItem;
  void LoadFromFile(std::string_view file);
  StringList Listed(const std::function<std::string(const ToCustIdx&)>& key) const;

  const TolIdxInfo* infos_;
  FormulaText formula_text_;
  StringList indicators_{true};
  bool changed_ = false;
  bool keep_file_ = false;
};
