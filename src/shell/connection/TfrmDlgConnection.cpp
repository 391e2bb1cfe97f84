#include "shell/connection/TfrmDlgConnection.h"

#include <algorithm>

#include "application/Gateway.h"
#include "application/ToKOVA.h"
#include "dialogs/ToDlgUtil.h"
#include "foundation/Guard.h"
#include "foundation/files/TGxlFileMgr.h"
#include "records/service/operations.h"
#include "shell/connection/LiveConnection.h"
#include "toolkit/services/TGxSCR.h"

namespace {
constexpr int kWidth = 480, kRowHeight = 24, kLinkRows = 6, kTrafficRows = 5, kProcessRow = 4;
}  // namespace

TfrmDlgConnection::TfrmDlgConnection(ui::Form& main)
    : Form(&main, "TfrmDlgConnection", "即時連線-KOVA"), link_(std::make_unique<LiveConnection>(*this)) {
  const auto edit = [this] {
    if (ConnectSettings settings = link_->Settings(); TfrmDlgConnectSetup::Edit(this, settings))
      link_->SetSettings(settings);
  };
  Build({{ui::Item(g0_).Width(kWidth).Height(kLinkRows * (kRowHeight + 1) + 2)},
         {ui::Item(g1_).Width(kWidth).Height(kTrafficRows * (kRowHeight + 1) + 2)},
         {ui::Item(lbxMessage_).Width(kWidth).Height(160)},
         {ui::Button("bbConnect", "連線", [this] { SetIsActive(!IsActive()); }), ui::Button("bbSetup", "設定", edit),
          ui::Button("bbInfo", "查看", [this] { TfrmDlgConnectSetup::View(this, link_->Settings()); }),
          ui::Button("miClearMkt", "清盤", [this] { ClearMarket(); }),
          ui::Button("BitBtn4", "關閉", [this] { Close(); })}});
  BuildGrids();
  lbxMessage_.SetBackColor(ui::kBlack);
  lbxMessage_.OnLook = [this](int line, ui::CellLook& look) {
    look.back = ui::kBlack;
    look.font.color =
        messages_.at(static_cast<std::size_t>(line)).find("(X)") == std::string::npos ? ui::kLime : ui::kRed;
  };
  OnKeyDown = [this](int& key, unsigned) {
    if (key == ui::kEscape) key = ui::kNoKey, Close();
  };
  Fit();
  TGxSCR::PlaceControl(*this, &main);

  link_->OnMessage = [this](const std::string& line) { AddListBoxMsg(line); };
  tmrConn_.OnTimer = [this] { Guard("TfrmDlgConnection.tmrConnTimer", [&] { tmrConnTimer(); }); };
  tmrUpdateScreen_.OnTimer = [this] { Guard("tmrUpdateScreenTimer", [&] { tmrUpdateScreenTimer(); }); };
  tmrConn_.SetEnabled(true);
  tmrUpdateScreen_.SetEnabled(true);
}

TfrmDlgConnection::~TfrmDlgConnection() = default;

void TfrmDlgConnection::Show() {
  Form::Show();
  Refresh();
  (*this)["bbConnect"].SetFocus();
}

// ---- The switch

bool TfrmDlgConnection::IsActive() const { return link_->IsActive(); }

void TfrmDlgConnection::SetIsActive(bool active) {
  Guard("TfrmDlgConnection.SetIsActive", [&] { link_->SetIsActive(active); });
  Refresh();
}

void TfrmDlgConnection::Stop() {
  tmrConn_.SetEnabled(false);
  tmrUpdateScreen_.SetEnabled(false);
  SetIsActive(false);
  SaveMessages();
  SetVisible(false);
}

void TfrmDlgConnection::tmrConnTimer() {
  IFiles* const service = KOVA().Service();
  if (!IsActive() || !service || !OnGatherKeys || !OnEvents) return;
  const std::string keys = OnGatherKeys();
  const std::string events = keys.empty() ? keys : razo::TakeEvents(*service, keys);
  KOVA().ClearLiveValues();
  if (!events.empty()) OnEvents(events);
}

void TfrmDlgConnection::ClearMarket() {
  if (!ToDlgUtil::Confirm(this, "清盤?")) return;
  Gateway::CLEAR_REAL_DATA();
  if (OnEvents) OnEvents("@J,999");
}

// ---- Messages

void TfrmDlgConnection::AddListBoxMsg(const std::string& text) {
  messages_.push_back(text.empty() ? text : Clock::Format(Clock::Now(), "hh:nn:ss ") + text);
  if (text.empty()) SaveMessages();  // the empty line stands where the connection was switched off
  // A host may bring thousands at once: they are shown together.
  if (std::exchange(new_messages_, true)) return;
  ui::Post(Id(), [this] { ShowMessages(); });
}

void TfrmDlgConnection::ShowMessages() {
  constexpr std::ptrdiff_t kMost = 1000;
  if (std::ssize(messages_) > kMost) messages_.erase(messages_.begin(), messages_.end() - kMost);
  new_messages_ = false;
  lbxMessage_.SetItems(messages_);
  lbxMessage_.SetValue(static_cast<int>(messages_.size()) - 1);
  Refresh();
}

void TfrmDlgConnection::SaveMessages() const { TGxlFileMgr::SaveLines(messages_, "CONN.TXT"); }

// ---- The grids

void TfrmDlgConnection::BuildGrids() {
  const auto build = [](ui::StringGrid& grid, const TArrayOfString& header, const TArrayOfString& rows,
                        std::vector<int> widths) {
    grid.SetSize(static_cast<int>(header.size()), static_cast<int>(rows.size()) + 1);
    grid.SetFixed(1, 1);
    grid.SetRowTexts(0, header);
    for (int row = 1; const std::string& name : rows) grid.Set(0, row++, name);
    for (int& width : widths) width = ui::Scaled(width);
    grid.SetWidths(widths);
    grid.SetRowHeight(ui::Scaled(kRowHeight));
    grid.SetBackColor(ui::kBlack);
    grid.SetEnabled(false);
  };
  build(g0_, {"項目", "主機代碼", "狀態", "時間"}, {"程式狀態", "認證主機", "登入狀態", "即時主機", "回補主機"},
        {96, 0, 64, 96});
  build(g1_, {"資料", "即時", "回補"}, {"流量", "速率", "累計", "程序"}, {96, 0, 0});
  g0_.OnLook = [this](ui::Cell cell, ui::CellLook& look) { LookOfLink(cell, look); };
  g1_.OnLook = [this](ui::Cell cell, ui::CellLook& look) { LookOfTraffic(cell, look); };
}

namespace {
bool IsHeading(ui::Cell cell, ui::CellLook& look) {
  const bool heading = cell.row == 0 || cell.column == 0;
  look.back = heading ? ui::kNavy : ui::kBlack;
  look.font.color = ui::kWhite;
  look.h_align = 2;
  return heading;
}
}  // namespace

void TfrmDlgConnection::LookOfLink(ui::Cell cell, ui::CellLook& look) const {
  if (IsHeading(cell, look)) return;
  const std::string& state = g0_.At(2, cell.row);
  const bool up = state == "啟動" || state == "連線" || state == "登入";
  look.font.color = cell.column == 1 ? ui::kAqua : cell.column == 3 ? ui::kYellow : up ? ui::kLime : ui::kRed;
  if (cell.column == 1) look.h_align = 0;
}

void TfrmDlgConnection::LookOfTraffic(ui::Cell cell, ui::CellLook& look) const {
  if (IsHeading(cell, look)) return;
  const bool silent = Clock::Now() - std::ranges::min(last_good_packet_) > std::chrono::seconds(300);
  look.font.color = cell.column == 2 ? ui::kLime : cell.row != kProcessRow ? ui::kAqua : silent ? ui::kRed : ui::kLime;
  look.h_align = cell.row == kProcessRow ? 1 : 0;
}

void TfrmDlgConnection::tmrUpdateScreenTimer() {
  for (DataFeed* feed : std::initializer_list<DataFeed*>{&link_->Receiver, &link_->Resender})
    if (auto& counts = feed->Counts; Clock::Ticks() - counts.mark >= 60'000) {
      counts.mark = Clock::Ticks();
      counts.total_at_mark = counts.total;
    }
  Refresh();
}

void TfrmDlgConnection::Refresh() {
  (*this)["bbConnect"].SetText(IsActive() ? "離線" : "連線");
  (*this)["bbSetup"].SetEnabled(!IsActive());
  if (!Visible()) return;

  const auto line = [](bool up) { return up ? "連線" : "離線"; };
  const ToSrvBroker& broker = link_->Broker;
  g0_.SetRowTexts(1, {"程式狀態", "遠端單機", IsActive() ? "啟動" : "停止", link_->ActivatedAt});
  g0_.SetRowTexts(2, {"認證主機", broker.Host(), line(broker.IsConnected()), broker.ConnectedAt});
  g0_.SetRowTexts(3, {"登入狀態", broker.Host(), broker.IsLoggedIn() ? "登入" : "登出", broker.LoggedInAt});
  const DataFeed* const feeds[] = {&link_->Receiver, &link_->Resender};
  for (int i = 0; const DataFeed* feed : feeds) {
    const ToMyClientSocket& socket = feed->Socket;
    g0_.SetRowTexts(4 + i, {g0_.At(0, 4 + i), socket.IsEnabled() ? socket.GetHost() : "", line(socket.IsConnected()),
                            feed->ConnectedAt});
    const std::int64_t bytes = feed->Counts.total - feed->Counts.total_at_mark,
                       span = Clock::Ticks() - feed->Counts.mark;
    ++i;
    g1_.Set(i, 1, std::to_string(bytes));
    g1_.Set(i, 2, span > 0 ? std::to_string(bytes * 1000 / span) : "");
    g1_.Set(i, 3, std::to_string(feed->Counts.total));
  }

  IFiles* const service = KOVA().Service();
  if (!service) return;
  if (const auto status = razo::DecodeStatus(*service))
    for (std::size_t i = 0; i < last_good_packet_.size(); ++i)
      last_good_packet_[i] = razo::TimeOf(status->Connections[i].LastGoodPacket);
  g1_.Set(1, kProcessRow,
          Clock::Format(last_good_packet_[0], "hhnnss/") + Clock::Format(last_good_packet_[1], "hhnnss"));
  g1_.Set(2, kProcessRow,
          Format("%d/%d[%d]", razo::UndecodedBytes(*service, 0), razo::UndecodedBytes(*service, 1),
                 link_->Resender.QueueLength()));
}
