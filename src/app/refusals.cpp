// Shows why a request was refused, and offers what is missing. Also handles the end of a session
// and an outdated client.
#include "engine/core/loop.h"
#include "engine/core/settings.h"
#include "net/network.h"
#include "net/handlers.h"
#include "net/socket_channel.h"
#include "services/common.h"
#include "services/core.h"
#include "services/login_keys.h"
#include "services/native_manager.h"
#include "services/on.h"
#include "state/data_manager.h"
#include "ui/game_scene_manager.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

// Open alerts after which the game can't go on as before.
Ptr<PopupMessage> loggedOut;
Ptr<PopupMessage_Icon> tooOld;

std::string ErrorText(const std::string& code) { return Common::GetI2Text("error_" + code); }

// Shows a reason once, even if many requests are refused for it at the same time.
void ShowOnce(const std::string& code, const std::function<void()>& show) {
  static std::pair<std::string, Ptr<Popup>> told;
  if (told.second && told.first == code) return;
  const auto before = FindAllActive<Popup>();
  show();
  for (const auto& popup : FindAllActive<Popup>())
    if (!before.Contains(popup)) told = {code, popup};
}

// False if the reason was shown when this request was sent, or about then: many queries may be
// refused at once, and a window whose mutation was refused refetches.
bool RecordUnlessJustShown(const OnRefusal::Refused& refused) {
  constexpr double kAtOnce = 0.2, kInView = 3;  // seconds
  static std::pair<std::string, double> told;
  const double now = clock::RealNow(), since = now - told.second;
  const bool isRead = told.first == refused.code && since >= 0 && since < kInView;
  if (isRead && !refused.request->isMutation && refused.request->sendTime < told.second + kAtOnce)
    return false;
  told = {refused.code, now};
  return true;
}

void EndSessionWithAlert() {
  if (loggedOut) return;
  // Otherwise the channels would reconnect again and again, and their notice would cover the alert.
  SocketChannel::DisconnectAll();
  // A running scene change would remove the alert.
  GameSceneManager::CancelSwitch();
  auto toTitle = Handler::Detached([] {
    secrets::DeleteIfEqual(LoginKeys::TokenSecretName(), Data()->authToken);
    GameSceneManager::GoTitle();
  });
  loggedOut = Core::ui()->Popup<PopupMessage>();
  if (!loggedOut) return toTitle();
  loggedOut->Alert("", ErrorText("no_auth"), toTitle, toTitle);
  Network::fatalAlerts.Add(loggedOut);
}

void ShowUpdateAlert(const ClientOutdated& version) {
  if (tooOld) return;
  tooOld = Core::ui()->Popup<PopupMessage_Icon>();
  if (!tooOld) return;
  tooOld->Alert(Common::GetI2Text("update"), Common::GetI2Text("notice_update_desc"),
                "Image/img/img_update",
                Handler::Detached([url = version.url] { Core::native()->OfferUpdate(url); }));
  Network::fatalAlerts.Add(tooOld);
}

void HandleRefusal(const OnRefusal::Refused& refused) {
  const std::string& code = refused.code;
  if (code == "no_auth") {
    // A last request of the closing city may be refused, too: its session has ended already.
    if (!refused.request->login.empty()) EndSessionWithAlert();
    return;
  }
  if (auto show = OnRefusal::Find(code)) return ShowOnce(code, [&] { show(refused); });
  // New players have no login yet, and see the title anyway.
  if (refused.request->cmd == "/auth/connect") return;
  // The window that sent the query is closed.
  if (refused.request->isQuery && refused.request->IsAbandoned()) return;
  if (!RecordUnlessJustShown(refused)) return;
  // Reports a refused mutation even if the refusal has no text of its own.
  const bool silent = refused.request->isMutation && !UIManager::HasErrorText(code);
  Core::ui()->AddErrorToast(silent ? "unknown" : code);
}

const On<OnRefusal::Refused> refusals{HandleRefusal};
const On<LoginEnded> ended{[](const LoginEnded&) { EndSessionWithAlert(); }};
const On<ClientOutdated> old{ShowUpdateAlert};

}  // namespace
}  // namespace ostravel
