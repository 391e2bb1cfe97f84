#pragma once
// Table screens on the evening of the sample market's last day. With SAMPLES naming a folder, they leave their
// pictures there.
#include <gtest/gtest.h>

#include <cstdlib>
#include <cstring>

#include "application/TolStkGrpMgr.h"
#include "chart/SamplePage.h"
#include "sample/folder/Output.h"
#include "screens/base/Screen.h"
#include "support/Answers.h"
#include "support/OneScreen.h"
#include "support/SampleMarket.h"

inline void SavePicture(ui::Form& form, const std::string& name) {
  ui::Application::ProcessMessages();
  SamplePage::SavePicture(form.Picture(), name);
}

inline Answers::Step Confirming(std::string dialog = "TfrmDlg010400", std::function<void(ui::Form&)> choose = {}) {
  return {dialog, [=](ui::Form& form) {
            if (choose) choose(form);
            SavePicture(form, dialog);
            form["bbOK"].Click();
          }};
}

template <class T>
struct ShownTable : OneScreen<T> {  // of all stocks
  explicit ShownTable(int number, std::deque<Answers::Step> steps = {Confirming()}) {
    this->child.Record.GroupID = TolStkGrpMgr::kAllStocks;
    this->child.SetStkID(sample::kBlueChip);
    const Answers answers(std::move(steps));
    this->Open(number);
    SavePicture(this->child, std::to_string(number));
  }
  void Press(int key, std::deque<Answers::Step> steps = {}) {
    const Answers answers(std::move(steps));
    ui::Press(this->child, key);
    this->Settle();
  }

  int IndexOf(const std::string& id) const {  // -1: it has no row
    int index = this->Screen().RecordCount() - 1;
    while (index >= 0 && this->Screen().RecordAt(index)->Info.Code.str() != id) --index;
    return index;
  }
  std::string Text(int index, const std::string& caption) const {
    ToLEH& handler = *this->Screen().Handler;
    const TArrayOfString captions = handler.GetHeaderLineText();
    const auto column = std::ranges::find(captions, caption);
    const TrKovaFile* const row = handler.GetRecord(index);
    if (!row || column == captions.end()) return "no such cell";
    return handler.GetCellText(index, static_cast<int>(column - captions.begin()), *row, CellUse::Screen);
  }
  // Each cell shows the figure, as far as its decimals go.
  void Expect(int index, std::initializer_list<std::pair<const char*, double>> figures) const {
    for (const auto& [caption, figure] : figures) {
      const std::string text = Text(index, caption);
      EXPECT_FALSE(text.empty()) << caption;
      EXPECT_NEAR(std::atof(text.c_str()), figure, 0.006 + std::abs(figure) * 1e-6) << caption << ": " << text;
    }
  }
};

class TableTest : public testing::Test {
 protected:
  void TearDown() override { EXPECT_EQ(market_.Errors(), ""); }

  // The newest records of a history file, newest first.
  template <class Record>
  std::vector<Record> Stored(const char* family, const std::string& id, const char* extension, int count) const {
    Bytes file;
    Files::Load(market_.folder.Path(sample::Output::NameOf(family, market_[id], extension)), file);
    std::vector<Record> records(static_cast<std::size_t>(count));
    for (std::size_t end = file.size(); Record & record : records)
      std::memcpy(&record, &file.at(end -= sizeof record), sizeof record);
    return records;
  }
  double MeanClose(const std::string& id, int days, int back = 0) const {
    double sum = 0;
    for (int i = 1; i <= days; ++i) sum += market_[id].days.end()[-back - i].Close;
    return sum / days;
  }

  SampleMarket market_{SampleMarket::kEvening};
};
