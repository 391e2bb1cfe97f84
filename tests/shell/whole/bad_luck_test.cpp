// Damaged files, a full disk and hosts that talk rubbish: the program starts, shows its screens and keeps what was
// saved.
#include <gtest/gtest.h>

#include <csignal>
#include <filesystem>
#include <map>
#include <random>
#include <thread>
#ifndef _WIN32
#include <sys/resource.h>
#endif

#include "sample/program/Hosts.h"
#include "shell/connection/TfrmDlgConnection.h"
#include "support/WholeProgram.h"

namespace {

namespace fs = std::filesystem;
using sample::At;
using Snapshot = std::map<std::string, Bytes>;

class BadLuck : public testing::Test {
 protected:
  ~BadLuck() override {
    program.End();
    ui::ModalDriver = driver_;
  }

  // A short session over one screen of each family.
  void Work() {
    program.Start();
    ASSERT_TRUE(KOVA().Service());
    program.PlayUntil(second_ += 60);
    for (const int screen : {10800, 11000, 11101, 11102, 10100, 10213, 10302, 10401, 10515, 20100}) {
      if (TfrmBaseChild* const child = program.main->ActiveChildWindow()) child->SetStkID(sample::kBlueChip);
      program.Open(screen);
      ASSERT_EQ(program.Child().iActiveFuncType(), screen);
    }
    program.End();
  }

  Snapshot FilesBelow(const std::string& folder) const {
    Snapshot files;
    for (const auto& entry : fs::recursive_directory_iterator(program.market.folder.Path(folder)))
      if (entry.is_regular_file()) Files::Load(entry.path().string(), files[entry.path().string()]);
    return files;
  }

  WholeProgram program;
  std::mt19937 random{1};
  std::string notices;

 private:
  const std::function<void(ui::Form&)> driver_ = std::exchange(ui::ModalDriver, [this](ui::Form& form) {
    if (form.Name() == "TfrmDlgNotice") notices += form["lblMsg"].Text();
    form.SetResult(form.Name() == "InputBox" || form.Name().starts_with("TfrmDlgUser") ? ui::kCancel : ui::kOk);
  });
  int second_ = At(9, 0);
};

}  // namespace

// Each run damages every eighth file, in one of three ways. DAMAGE_STEP=1000 takes them one at a time.
TEST_F(BadLuck, DamagedFiles) {
  Work();
  const Snapshot whole = FilesBelow("");
  std::vector<std::string> names;
  for (const auto& [name, content] : whole) {
    const std::string stem = fs::path(name).stem().string();
    const bool of_a_security = program.market.model.Find(stem) && name.find("KOVAFILE") == name.npos;
    if (!name.ends_with(".ERR") && (!of_a_security || stem == sample::kBlueChip || stem == sample::kListedIndex))
      names.push_back(name);
  }
  const char* const wanted = std::getenv("DAMAGE_STEP");
  const std::size_t step = std::min<std::size_t>(names.size(), wanted ? std::stoul(wanted) : 8);
  for (std::size_t first = 0; first < step; ++first)
    for (const std::string_view how : {"cut", "noise", "spots"}) {
      SCOPED_TRACE(names[first] + " " + std::string(how));
      for (std::size_t i = first; i < names.size(); i += step) {
        Bytes content = whole.at(names[i]);
        if (how == "cut") content.resize(random() % (content.size() + 1));
        for (std::uint8_t& byte : content)
          if (how == "noise" || (how == "spots" && random() % 16 == 0)) byte = static_cast<std::uint8_t>(random());
        Files::Save(names[i], content);
      }
      Work();
      for (const auto& [name, content] : whole) Files::Save(name, content);
    }
}

#ifndef _WIN32
TEST_F(BadLuck, AFullDiskLosesNothingThatWasSaved) {
  Work();
  const Snapshot before = FilesBelow("");
  rlimit usual;
  getrlimit(RLIMIT_FSIZE, &usual);
  const rlimit full{0, usual.rlim_max};
  const auto handler = std::signal(SIGXFSZ, SIG_IGN);
  setrlimit(RLIMIT_FSIZE, &full);
  Work();
  setrlimit(RLIMIT_FSIZE, &usual);
  std::signal(SIGXFSZ, handler);

  EXPECT_NE(notices.find("磁碟已滿"), notices.npos);
  Snapshot after = FilesBelow("");
  for (const auto& [name, content] : before)
    if (name.find("KOVATEMP") == name.npos) {
      EXPECT_TRUE(after[name] == content) << name;
    }
  Work();
}
#endif

TEST_F(BadLuck, HostsThatSendRubbishAndThenRecover) {
  sample::Hosts hosts(sample::SmallHost());
  hosts.WriteSettings(program.market.folder.Path());
  program.Start();
  program.Open(11000);
  program.main->Connection().SetIsActive(true);
  const auto trades = [] { return Gateway::GetTickList(TickKind::Stock, sample::kBlueChip, -1, 1).total; };
  const auto wait = [&](int seconds, const std::function<void()>& meanwhile) {
    for (int step = 0; step < seconds * 5; ++step) {
      meanwhile();
      Loop::Wait(200);
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
  };
  wait(90, [&] {
    for (sample::Listener* host : {&hosts.auth_host, &hosts.real_time_host, &hosts.backfill_host})
      for (const int line : host->Lines()) {
        Bytes rubbish(random() % 400);
        for (std::uint8_t& byte : rubbish) byte = static_cast<std::uint8_t>(random());
        host->Send(line, rubbish);
      }
  });
  const int before = trades();
  wait(180, [] {});
  EXPECT_TRUE(Gateway::IsReceiverConnected());
  EXPECT_GT(trades(), before);
}
