#pragma once
// The window in which the user reaches every screen but those that edit data: by its menu, by its pop-up menu, and by
// typing a security's code or a screen's quick code.
#include "screens/base/TfrmBaseChild.h"
#include "toolkit/MenuItem.h"

class TfrmMain;

class TfrmChild01 : public TfrmBaseChild {
 public:
  TfrmChild01(TfrmMain& main, const TrChildForm* restore);
  TfrmFunc* CREATE_FUNC_FORM(int number) override;
  bool HasMenuItem(int number) override;
  bool HasMenuCaption(const std::string& caption) override;
  void RunMenuCommand(int number) override;

  void OpenScreen(int screen);                // unless it is shown, or the one that is shown computes
  void SendKey(int key, unsigned shift = 0);  // to the screen alone

  TfrmMain& MainWindow;
  ui::MenuItem Menu, Popup;  // an item's name is its caption before it was numbered anew

 protected:
  void KeyDown(int& key, unsigned shift) override;
  void KeyPress(char32_t& character) override;

 private:
  bool RunMenuShortcut(int key, unsigned shift);
  bool RunHotKey(int key, unsigned shift);
  void StartTyping(char first);
};

// Of the edition that the program starts as.
class TfrmChild01PELMAR : public TfrmChild01 {
 public:
  using TfrmChild01::TfrmChild01;
  TradeLines TradeLineFormats() const override { return TradeLines::WithNextBar; }
};
