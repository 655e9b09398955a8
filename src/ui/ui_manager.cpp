#include "ui/ui_manager.h"

#include "engine/core/loop.h"
#include "engine/core/settings.h"
#include "engine/draw/ahead.h"
#include "engine/ui/double_tap.h"
#include "net/api_account.h"
#include "net/socket_channel.h"
#include "services/common.h"
#include "services/input_manager.h"
#include "services/message.h"
#include "services/sound_manager.h"
#include "services/time_manager.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "ui/popup_container.h"
#include "ui/popup_message.h"
#include "ui/popup_notice.h"
#include "ui/popup_toast.h"
#include "ui/tapped.h"
#include "ui/tooltips.h"

namespace ostravel {
namespace {

// The object of a scene that holds this kind of window.
const char* RootFor(const Class& type) {
  if (type.Is(ClassOf<Page>())) return "Page";
  if (type.Is(ClassOf<Popup>())) return "Popup";
  if (type.Is(ClassOf<Over>())) return "Over";
  return "View";
}

const On<ConnectionLost> lost{[](const ConnectionLost&) { Core::ui()->ShowServerReconnect(); }};
const On<ChannelsClosed> gone{[](const ChannelsClosed&) {
  if (auto ui = Core::ui()) ui->isServerReconnecting = false;
  for (auto& popup : FindAllActive<Popup>())
    if (popup->node()->name == "PopupServerReconnecting") popup->NoAniHide();
}};

const On<Message> said{[](const Message& message) {
  auto ui = Core::ui();
  if (!ui) return;  // the game is ending
  if (message.kind == Message::kToast)
    ui->AddToast(message.text);
  else if (message.kind == Message::kError)
    ui->AddErrorToast(message.text);
  else
    ui->AddErrorCode(message.text);
}};

}  // namespace

FIELDS(UIManager, Root)

Ptr<UIManager> Core::ui() { return FindService<UIManager>(); }

void UIManager::Start() { EveryFrame(Handler(this, &UIManager::HandleBackKeyAndPublishTaps)); }

void UIManager::HandleBackKeyAndPublishTaps() {
  if (application::BackPressed() && !Data()->IsTutorial()) ClosePopup();
  if (isServerReconnecting) HideServerReconnect();
  if (Core::input()->IsTouchEnd()) On<Tapped>::Publish({});
}

// --- opening

Ptr<Popup> UIManager::OpenPopup(const Class& type) {
  if (fronted && FindAllActive<ostravel::Popup>().empty()) {
    fronted = false;
    ahead::PinVisiblePictures();  // keeps the pictures in view, to which players return
    if (page) page->OnBehind();
  }
  Node* root = FindNode("Popup");
  if (!root) return nullptr;
  pointer::MarkViewChanged();
  ahead::HoldLastFrameUntilDecoded();
  auto container = Core::res()->Instant("PopupContainer", root);
  pointer::MarkOpened(container.get());
  Core::sound()->Effect("osv_effect_popup");
  auto popup = container->Get<PopupContainer>()->Set(type);
  if (news && dynamic_cast<GlobalMessage*>(popup.get())) container->SetParent(news.get());
  return popup;
}

const Class* UIManager::FindClass(std::string_view name) {
  const Class* type = Class::FindByName(name);
  if (type && Core::res()->HasPrefab(type->name)) return type;
  log::Info("no screen " + std::string(name) + " yet");
  return nullptr;
}

void UIManager::ToastComingSoon() { AddToast(Common::GetI2Text("COMING SOON")); }

Ptr<Popup> UIManager::Popup(const std::string& name) {
  const Class* type = FindClass(name);
  return type && type->Is(ClassOf<ostravel::Popup>()) ? OpenPopup(*type) : nullptr;
}

Ptr<Popup> UIManager::Open(const std::string& name) {
  auto popup = Popup(name);
  if (!popup) ToastComingSoon();
  return popup;
}

Ptr<Popup> UIManager::Get(const std::string& name) {
  for (auto& popup : FindAllActive<ostravel::Popup>())
    if (popup->type().name == name) return popup;
  return nullptr;
}

Ptr<UI> UIManager::CreateOverlay(const Class& type) {
  Node* root = FindNode("Over");
  if (!root) return nullptr;
  auto over = Core::res()->Instant(type.name, root)->Get<UI>();
  if (news && dynamic_cast<GlobalMessage*>(over)) over->node()->SetParent(news.get());
  over->node()->SetLast();
  return over;
}

Ptr<ostravel::Over> UIManager::Over(const std::string& name) {
  const Class* type = FindClass(name);
  if (!type || !type->Is(ClassOf<ostravel::Over>())) return nullptr;
  return dynamic_cast<ostravel::Over*>(CreateOverlay(*type).get());
}

Ptr<UI> UIManager::CreateUnderItsRoot(const Class& type) {
  Node* root = FindNode(RootFor(type));
  return root ? Core::res()->Instant(type.name, root)->Get<UI>() : nullptr;
}

Ptr<UI> UIManager::AddPanel(const std::string& name, const Ptr<Node>& parent) {
  if (Core::res()->HasPrefab(name)) return Core::res()->Instant(name, parent)->Get<UI>();
  log::Info("no panel " + name + " yet");
  return nullptr;
}

void UIManager::ShowToastsAndAlertsIn(const Ptr<Node>& layerOrNull) {
  const Ptr<Node> before = std::exchange(news, layerOrNull);
  Node* popups = FindNode("Popup");
  Node* overs = FindNode("Over");
  if (!layerOrNull) {
    // The clouds are gone: new windows must not open below their object, where they get no taps.
    if (!before) return;
    for (Node* frame : std::vector<Node*>(before->children()))
      if (Node* root = frame->Get<PopupContainer>() ? popups : overs) frame->SetParent(root);
    return;
  }
  for (Node* root : {popups, overs}) {
    if (!root) continue;
    for (Node* frame : std::vector<Node*>(root->children())) {
      UI* screen = frame->HereOrBelow<ostravel::Popup>();
      if (!screen) screen = frame->Get<ostravel::Over>();
      auto* open = dynamic_cast<GlobalMessage*>(screen);
      if (open && open->SurvivesSceneChange()) frame->SetParent(layerOrNull.get());
    }
  }
}

// --- closing

void UIManager::ClearPopups() {
  for (auto& popup : FindAllActive<ostravel::Popup>()) popup->NoAniHide();
}

void UIManager::ClosePopup() {
  for (auto& over : FindAllActive<ostravel::Over>())
    // toasts and notices disappear by themselves
    if (!dynamic_cast<GlobalMessage*>(over.get())) return;
  // The order of the containers is the order in which their windows opened.
  auto popups = FindAllActive<ostravel::Popup>();
  Ptr<ostravel::Popup> top;
  std::pair<bool, int> place{false, -1};
  const Node* scene = FindNode("Popup");
  for (auto& popup : popups) {
    Node* container = popup->node()->parent();
    if (!container) continue;
    // Windows that are left from the last scene change are above the scene's own windows.
    std::pair<bool, int> here{container->parent() != scene, container->SiblingIndex()};
    if (here < place) continue;
    place = here;
    top = popup;
  }
  if (top) top->Close();
}

void UIManager::SetPage(const Ptr<ostravel::Page>& p) {
  ahead::UnpinPictures();
  page = p;
  fronted = bool(p);
}

void UIManager::OnClosePopup() {
  Core::time()->Invoke(Handler(this, &UIManager::CheckFrontPage), 0.5f);
}

void UIManager::CheckFrontPage() {
  if (fronted || !page || !FindAllActive<PopupContainer>().empty()) return;
  page->OnFront();
  fronted = true;
  ahead::UnpinPictures();
}

// --- messages

void UIManager::AddToast(const std::string& message, const std::string& iconPath) {
  AddEvent();
  if (auto toast = Over<PopupToast>()) toast->SetInfo(message, iconPath);
}

void UIManager::AddError(const std::string& message, const std::string& iconPath) {
  AddEvent();
  if (auto toast = Over<PopupError>()) toast->SetInfo(message, iconPath);
}

void UIManager::AddErrorToast(const std::string& code) {
  if (HasErrorText(code)) AddError(Common::GetI2Text("error_" + code));
}

bool UIManager::HasErrorText(const std::string& code) {
  const std::string key = "error_" + code;
  return Common::GetI2Text(key) != key;
}

void UIManager::AddErrorCode(const std::string& code) {
  TellPlayer("", Common::GetI2Text("error_" + code));
}

void UIManager::AddNotice(const JSONNode& msg, int loopCnt) {
  JSONNode text = msg;
  if (msg.IsObject()) {
    text = msg[texts::Language()];
    if (!text) text = msg["en"];
  }
  if (text.Str().empty()) return;
  Node* open = FindNode("PopupNotice");
  Ptr<PopupNotice> notice = open ? open->Get<PopupNotice>() : nullptr;
  if (!notice) notice = Over<PopupNotice>();
  if (notice) notice->SetMessage(text.Str(), loopCnt);
}

void UIManager::Tooltip(const Ptr<Node>& go, const std::string& title, const std::string& icon,
                        const List<std::string>& texts) {
  if (auto tip = Over<PanelTooltip>()) tip->SetInfo(go, title, icon, texts);
}
void UIManager::TooltipDesc(const Ptr<Node>& go, const std::string& title,
                            const std::string& desc) {
  if (auto tip = Over<PanelDescTooltip>()) tip->SetInfo(go, title, desc);
}
void UIManager::TooltipDesc(const Ptr<Node>& go, const std::string& desc) {
  if (auto tip = Over<PanelDescTooltip2>()) tip->SetInfo(go, desc);
}
void UIManager::TooltipText(const Ptr<Node>& go, const std::string& text) {
  if (auto tip = Over<PanelTextTooltip>()) tip->SetInfo(go, text);
}

// --- connection and review

void UIManager::ShowServerReconnect() {
  if (isServerReconnecting) return;
  isServerReconnecting = true;
  Popup("PopupServerReconnecting");
}

void UIManager::HideServerReconnect() {
  if (!SocketChannel::AllConnected()) return;
  ClearPopups();
  isServerReconnecting = false;
}

void UIManager::ShowReviewPopup() {
  if (settings::GetInt("ck_review") != 0) return;
  settings::SetInt("ck_review", 1);
  APIService::Review();
}

}  // namespace ostravel
