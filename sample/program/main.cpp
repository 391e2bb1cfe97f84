// kova_sample FOLDER PROGRAM [SWITCH...]: writes today's sample market into the folder and runs the program there, with
// the hosts for as long as it lives.
#include <QDir>
#include <QGuiApplication>
#include <QLockFile>
#include <QProcess>
#include <QScreen>
#include <cstdio>

#include "foundation/files/Files.h"
#include "indicators/catalogue/TrDispInfo.h"
#include "sample/folder/Output.h"
#include "sample/folder/folder.h"
#include "sample/program/Hosts.h"
#include "sample/program/pictures.h"
#include "toolkit/Application.h"
#include "toolkit/Desktop.h"
#include "toolkit/Items.h"
#include "toolkit/SessionEnd.h"
#include "toolkit/services/TfrmDlgNotice.h"

namespace {

using namespace sample;

constexpr int kStart = At(10, 0);

// Two chart layouts; the answer is the key of the one to begin with. The chart makes a layout's file from the default
// of its arrangement, of which it takes the indicators and periods.
std::string WriteChartLayouts(Output& out) {
  constexpr int kCandles = 0, kVolume = 1, kKd = 6, kMacd = 7;
  std::vector<TrDispInfo> panes;
  for (const int indicator : {kCandles, kVolume, kKd, kMacd}) panes.emplace_back().IdxNumber = indicator;
  out.File("KOVAFILE/USER/PARAMS/MODDEF06.010800", BytesOfAll(panes));
  out.Text("KOVAFILE/USER/PARAMS/GT_LIST.010800", "GT000=0,一圖,0\nGT001=6,價量與指標,0\n");
  return "GT001";
}

// A chart beside the watch list's quotes, in a main window that fills the screen. From then on the layout is the
// user's.
void WriteFirstLayout(const std::string& folder) {
  constexpr char kLayout[] = "KOVAFILE/USER/PARAMS/SCR000";
  constexpr int kChart = 10800, kQuotes = 11000;
  Output out(folder);
  if (out.Has(kLayout)) return;
  const QSize screen = QGuiApplication::primaryScreen()->availableSize();  // without the desktop's bars
  const int title_and_menu = ui::Scaled(50);
  const int width = screen.width() - 4, height = screen.height() - title_and_menu, split = width / 2;
  const std::string chart_layout = WriteChartLayouts(out);
  const auto child = [&](int number, int screen_number, int left, int right, const char* list) {
    return Format("CHILD%d=1,%d,%d,0,%d,%d,%d,%s,,%s,,8,0,%s,0,0,0,1,1,1,1,1,0,0,%d,%d,0,0,-1,1\n", number,
                  screen_number, left, right, height, number == 0, kBlueChip, chart_layout, list, right - left - 1,
                  height - 1);
  };
  out.Text(kLayout,
           "MDIChildCount=2\n" + child(0, kChart, 0, split, "999999") + child(1, kQuotes, split, width, "00000"));
  out.Text("KOVAFILE/USER/PARAMS/011000.PAR", "FuncStkGroupID=00000\n");
}

int Run(const QString& folder_name, const QString& program, const QStringList& switches) {
  const QString path = QDir(folder_name).absolutePath();
  const std::string folder = path.toStdString();
  QLockFile lock(path + ".lock");
  lock.setStaleLockTime(0);
  if (!lock.tryLock())
    throw std::runtime_error(lock.error() == QLockFile::LockFailedError ? "範例市場已經開啟。"
                                                                        : "無法在這裡寫入範例市場：" + folder);

  ShowTimedNotice("正在準備範例市場，請稍候。", 0);
  Recipe recipe = kEveryday;
  recipe.today = NewestWeekday(TGxUnionDate::Today());
  const Market market(recipe);
  const TradingDay day(market);
  const DataHost data(day);
  WriteFolder(market, folder);
  Files::SetStartFolder(folder);
  WritePictures(market, folder);
  WriteFirstLayout(folder);
  BeginDay(market, folder);
  WriteQuotes(day, kStart, folder);
  const Hosts hosts(data, kStart);
  hosts.WriteSettings(folder);

  std::puts("This is a sample market: all companies and prices are made up.");
  std::puts(
      "For live quotes choose 主選單 > 即時連線 > 連線, or click the connection state at the foot of the quotes.");
  std::fflush(stdout);
  QProcess process;
  process.setProcessChannelMode(QProcess::ForwardedChannels);
  process.setWorkingDirectory(path);
  QObject::connect(&process, &QProcess::finished, ui::Application::Terminate);
  process.start(QFileInfo(program).absoluteFilePath(), switches);
  if (!process.waitForStarted()) throw std::runtime_error("無法啟動 " + program.toStdString());
  CloseNotice();
  ui::HearEnd([&process] { process.terminate(); });  // it saves what the user has changed, and ends
  ui::Application::Run();
  return process.exitStatus() == QProcess::NormalExit ? process.exitCode() : 1;
}

}  // namespace

int main(int argc, char** argv) {
  QStringList arguments;
  for (int i = 1; i < argc; ++i) arguments << QString::fromLocal8Bit(argv[i]);
  if (arguments.size() < 2) {
    std::fputs("usage: kova_sample FOLDER PROGRAM [SWITCH...]\n", stderr);
    return 2;
  }
  int own = 1;  // the others are the program's
  const ui::Application application(own, argv, "kova_sample");
  try {
    return Run(arguments[0], arguments[1], arguments.mid(2));
  } catch (const std::exception& error) {
    CloseNotice();
    std::fprintf(stderr, "kova_sample: %s\n", error.what());
#ifdef _WIN32  // where it has no console
    ui::ShowMessage(error.what(), "kova_sample");
#endif
    return 1;
  }
}
