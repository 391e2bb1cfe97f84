#pragma once
// The client of the authentication host: logs a user in, asks for data hosts, logs out. Every outcome is an event; it
// has no timers and tries nothing twice. Handlers may call it, also free it.
//
// The host hands out a stamp that opens the next session. It is kept in "TS1.DAT", and for each user in the stamp
// file, which counts when the first is missing. Both can be read by their owner only.
#include <functional>
#include <string>

#include "feed/host_formats/auth_messages.h"
#include "toolkit/ClientSocket.h"

class ToBrkClntSckt : public ui::Component {
 public:
  explicit ToBrkClntSckt(ui::Component* owner, std::string stamp_file = DefaultStampFile());
  static std::string DefaultStampFile();  // in the user's configuration folder

  std::string Pty_sIP;  // a name or an address; both hold from the next connection on
  int Pty_iPort = 0;
  void SetPty_bActive(bool active);
  bool IsConnected() const { return socket_.Connected(); }
  bool IsLoggedIn() const { return logged_in_; }

  void Login(std::string_view user);
  void Logout();
  void RequestSrvInfo(TeBrkSrv type);

  std::string GetTimeStamp() const;  // of the user of the last login; "": none
  void SetTimeStamp(std::string_view stamp);

  std::function<void()> OnConnect, OnDisconnect;
  std::function<void()> OnLogin, OnLogout;  // before the request is sent
  std::function<void(int code)> OnError;
  std::function<void(TeBrkClntAction)> OnSuccess;
  std::function<void(TeBrkClntAction, char reason)> OnFailure;
  std::function<void(TeBrkSrv type, std::string host, int port)> OnGetSrvInfo;  // right after its OnSuccess

 private:
  template <class... A>
  bool Tell(std::function<void(A...)> event, std::type_identity_t<A>... arguments);  // false: this object is gone
  void Read();
  bool Apply(const auth::Reply& reply);

  ui::ClientSocket socket_{this};
  auth::Cutter cutter_;
  std::string stamp_file_, user_;
  bool logged_in_ = false;
};
