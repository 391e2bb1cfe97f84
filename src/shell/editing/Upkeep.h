#pragma once
// Rechecking and cutting go through every history file, which can take minutes. So a thread does it, under a notice,
// while quotes and windows go on. The upkeep belongs to the main window: it outlasts the editing window, and the end of
// the program stops it after the file in hand.
#include <atomic>
#include <deque>
#include <functional>
#include <string>
#include <thread>

#include "toolkit/Form.h"

class Upkeep : public ui::Component {
 public:
  struct Step {
    std::string notice;
    std::function<bool(std::string& failure)> work;  // on the thread. False: the steps that are left are dropped
    std::function<void()> done = {};                 // on the graphical thread, when it has answered true
  };
  // One at a time. Failures are told when all is over.
  static void Start(ui::Form& main, ui::Form& editing_window, std::deque<Step> steps);
  static bool Running();

  Upkeep(ui::Form& main, std::deque<Step> steps);
  ~Upkeep() override;

 private:
  void BeginStep();
  void EndStep(bool go_on, const std::string& failure);

  ui::Form& main_;
  std::deque<Step> steps_;  // the first is under way
  std::string failures_;    // a line each
  ui::Handle notice_ = 0;   // it goes with the editing window
  std::thread worker_;
  std::atomic<bool> working_ = false;
};

void ForgetResults();  // what was computed from the files and lists as they were
