#pragma once
// The quote lists that show a category instead of a watch list. Each supplies its categories and their members.
#include "application/reference_records.h"
#include "screens/realtime/quotes/TfrmFunc011000.h"

class TfrmFunc011001 : public TfrmFunc011000 {  // the system's groups and the sectors
 public:
  using TfrmFunc011000::TfrmFunc011000;
  virtual Categories FillCategories();
  virtual const char* GetChooserCaption() { return "選擇分類股票"; }

  std::unique_ptr<ToLEH> CreateLEH() override;
  void ResetGroupId() override;
  void RegisterWithChild() override;
  TGxCIS::Set GetExtraPopupTags() override;
  void DoKeyDown(int& key, unsigned shift) override;
  void DoKeyPress(char32_t& character) override;

  int GetCategoryId() override;
  std::string ListCaption() override;
  void OpenGroupSetup() override;  // the chooser
  TArrayOfString Func_GetActiveStockIdList() override;

 protected:
  Category Current();  // without categories, one without a name
  Categories categories_;
};

class TfrmFunc011002 : public TfrmFunc011001 {  // rankings, and the user's warnings
 public:
  using TfrmFunc011001::TfrmFunc011001;
  Categories FillCategories() override;
  const char* GetChooserCaption() override { return "選擇排列順序"; }
  TArrayOfString Func_GetActiveStockIdList() override;
  TArrayOfString GetSubscribeList() override;
  void DoEvent(char letter, const TArrayOfString& fields) override;
  void DoTimer() override;  // reloads every "INTERVAL011002" seconds

 private:
  std::int64_t loaded_ = Clock::Ticks();
};

class TfrmFunc011003 : public TfrmFunc011001 {  // the lists of an older installation
 public:
  using TfrmFunc011001::TfrmFunc011001;
  Categories FillCategories() override;
  const char* GetChooserCaption() override { return "選擇青雲帆產業分類"; }
};

class TfrmFunc011004 : public TfrmFunc011001 {  // what the cloud host selects
 public:
  using TfrmFunc011001::TfrmFunc011001;
  Categories FillCategories() override;
  const char* GetChooserCaption() override { return "選擇其他分類"; }
  TArrayOfString Func_GetActiveStockIdList() override;
};

class TfrmFunc011005 : public TfrmFunc011001 {  // saved warnings
 public:
  using TfrmFunc011001::TfrmFunc011001;
  Categories FillCategories() override;
  const char* GetChooserCaption() override { return "選擇警示記錄"; }
  TArrayOfString Func_GetActiveStockIdList() override;
  void Receive(const ui::Message& message) override;
};
