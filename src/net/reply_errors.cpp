#include "net/reply_errors.h"

#include "engine/core/settings.h"
#include "net/news.h"
#include "net/socket_channel.h"
#include "services/common.h"
#include "services/core.h"
#include "services/native_manager.h"
#include "state/data_manager.h"
#include "ui/game_scene_manager.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

// They end the game as it was: nothing goes on behind them.
Ptr<PopupMessage> loggedOut;
Ptr<PopupMessage_Icon> tooOld;

std::string ErrorText(const std::string& code) { return Common::GetI2Text("error_" + code); }

// Many requests at once may be refused for one reason, which players read once.
void TellOnce(const std::string& code, const std::function<void()>& tell) {
  static std::pair<std::string, Ptr<Popup>> told;
  if (told.second && told.first == code) return;
  const auto before = FindAll<Popup>();
  tell();
  for (const auto& popup : FindAll<Popup>())
    if (!before.Contains(popup)) told = {code, popup};
}

}  // namespace

void ReplyErrors::Handle(const ProcessToken& token) {
  const Json err = token.json["err"];
  std::string code = err["code"].Str();
  if (code == "no_auth") return EndLogin();
  if (auto tell = OnRefusal::Find(code))
    return TellOnce(code, [&] { tell({token.req, err, code}); });
  if (token.cmd == "/auth/connect") return;  // newcomers have no login yet: the title says enough
  // Whoever gave an order hears that nothing comes of it, also where the refusal has no words.
  const bool silent = token.req->isOrder && !UIManager::HasWords(code);
  Core::ui()->AddErrorToast(silent ? "unknown" : code);
}

bool ReplyErrors::IsTelling() { return loggedOut || tooOld; }

void ReplyErrors::EndLogin() {
  if (loggedOut) return;
  // They would come back again and again, and their notice would cover the alert.
  SocketChannel::DisconnectAll();
  // Nor may a scene that is on its way take the alert with it.
  GameSceneManager::Stay();
  auto toTitle = Handler::Free([] {
    secrets::Forget("auth_token", DataManager::instance->authToken);
    GameSceneManager::GoTitle();
  });
  loggedOut = Core::ui()->Popup<PopupMessage>();
  if (loggedOut)
    loggedOut->Alert("", ErrorText("no_auth"), toTitle, toTitle);
  else
    toTitle();
}

void ReplyErrors::DemandUpdate(const std::string& url) {
  if (tooOld) return;
  tooOld = Core::ui()->Popup<PopupMessage_Icon>();
  if (!tooOld) return;
  tooOld->Alert(Common::GetI2Text("update"), Common::GetI2Text("notice_update_desc"),
                "Image/img/img_update", Handler::Free([url] { Core::native()->OfferUpdate(url); }));
}

}  // namespace ostravel
