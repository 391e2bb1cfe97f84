#pragma once
// The program as main() starts and ends it, on the small sample market.
//   WholeProgram program;  program.Start();  program.Open(10100);  ui::Press(*program.main, ui::kDown);
#include <cstdlib>

#include "sample/program/pictures.h"
#include "screens/base/TfrmBaseChild.h"
#include "screens/base/TfrmFunc.h"
#include "shell/TfrmMain.h"
#include "support/SampleMarket.h"
#include "support/WaitUntil.h"
#include "toolkit/testing/Testing.h"

class WholeProgram {
 public:
  explicit WholeProgram(SampleMarket::Begin begin = SampleMarket::kFilesOnly) : market(begin) {
#ifndef _WIN32
    setenv("XDG_CONFIG_HOME", market.folder.Path().c_str(), 1);  // where the session stamps go
#endif
    if (begin != SampleMarket::kEmptyFolder) sample::WritePictures(market.model, market.folder.Path());
  }
  ~WholeProgram() { End(); }

  template <class Main = TfrmPelmarMain>
  void Start(TArrayOfString parameters = {}) {
    End();
    TGxPATH::SetProgramFolder(market.folder.Path());
    CreateServices();
    main = ui::New<Main>(ProgramStart{"kova", std::move(parameters)});
    main->Show();
    Settle();
  }
  void End() {
    if (!main) return;
    if (main->Visible()) main->ForceClose();
    Settle();
    std::exchange(main, nullptr)->Free();
    FreeServices();
  }

  static void Settle() {  // posted messages, then the paints that they cause
    for (int round = 0; round < 4; ++round) {
      Clock::Advance(0);
      ui::Application::ProcessMessages();
    }
  }
  // The clock goes on for so long, or until then. Timers and the sample's hosts go by it; the decode threads take the
  // time that they need, and each step waits for them.
  static bool PassUntil(const std::function<bool()>& done, int seconds, int step = 200) {
    for (int passed = 0; passed < seconds * 1000 && !done(); passed += step) {
      Loop::Wait(step);
      std::this_thread::sleep_for(1ms);
      for (const int connection : {0, 1}) {
        IFiles& service = *KOVA().Service();
        WaitUntil([&] { return razo::UndecodedBytes(service, connection) == 0; });
        razo::Call(service, razo::kDecodeNow, razo::Pack(connection));  // behind what the thread still has in hand
      }
    }
    return done();
  }
  static void Pass(int seconds, int step = 200) {
    PassUntil([] { return false; }, seconds, step);
  }
  // The day goes on to that second, and its events reach the screens as the connection would bring them.
  void PlayUntil(int second) {
    market.PlayUntil(second);
    main->DO_PROCESS_EVENT_LIST(razo::TakeEvents(*KOVA().Service(), main->GatherKeys()));
    for (int round = 0; round < 3; ++round) Clock::Advance(50), Settle();
  }
  void Open(int screen) { main->OpenScreen(screen >= kEditStartScreen ? kEditChild : kHomeChild, screen), Settle(); }
  void Run(MainCommand command) { main->RunCommand(command), Settle(); }
  TfrmBaseChild& Child() const { return *main->ActiveChildWindow(); }

  // What "EXCEPT.ERR" holds besides the lines that every start and every connection write.
  std::string Errors() const {
    std::string errors;
    for (const std::string& line : Split(market.Errors(), "\r\n"))
      if (!line.empty() && line.find("kova:") == line.npos && line.find("ToDCodeThrd.Create") == line.npos)
        errors += line + "\n";
    return errors;
  }

  SampleMarket market;
  TfrmMain* main = nullptr;
};
