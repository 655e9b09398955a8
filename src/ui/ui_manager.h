// Opens windows and overlays by their class, closes them on the back key, and shows messages.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class UIManager : public Component {
 public:
  Ptr<ostravel::Page> page;
  bool fronted = false;
  bool isServerReconnecting = false;
  Event<> AddEvent;  // published before a toast is shown

  // While clouds hide the scene, shows global messages on this object above them, including those
  // that were open before. With null, shows them in the current scene again.
  void ShowToastsAndAlertsIn(const Ptr<Node>& layerOrNull);

  // Opens a window or overlay after a tap; the caller fills it at once. If its class has no .cpp
  // yet, the player sees "Coming soon".
  template <class T>
  Ptr<T> Open() {
    Ptr<T> screen;
    if constexpr (std::is_base_of_v<ostravel::Over, T>)
      screen = Over<T>();
    else
      screen = Popup<T>();
    if (!screen) ToastComingSoon();
    return screen;
  }
  // Opens a window or overlay that the player didn't ask for: if it has no .cpp yet, nothing is
  // shown.
  template <class T>
  Ptr<T> Popup() {
    const Class* type = FindClass(NameOf<T>());
    return type ? dynamic_cast<T*>(OpenPopup(*type).get()) : nullptr;
  }
  template <class T>
  Ptr<T> Over() {
    const Class* type = FindClass(NameOf<T>());
    return type ? dynamic_cast<T*>(CreateOverlay(*type).get()) : nullptr;
  }
  // Opens a window by the name of its class, as building menus and data give it.
  Ptr<ostravel::Popup> Open(const std::string& name);
  Ptr<ostravel::Popup> Popup(const std::string& name);
  Ptr<ostravel::Over> Over(const std::string& name);
  template <class T>
  Ptr<T> Create() {
    return dynamic_cast<T*>(CreateUnderItsRoot(ClassOf<T>()).get());
  }
  // Adds a panel from its template to a part of a window, after the existing children. Null if the
  // panel has no .cpp yet.
  template <class T>
  Ptr<T> AddPanel(const Ptr<Node>& parent) {
    return dynamic_cast<T*>(AddPanel(std::string(NameOf<T>()), parent).get());
  }
  Ptr<UI> AddPanel(const std::string& name, const Ptr<Node>& parent);
  // The open window of this class, or null.
  template <class T>
  Ptr<T> Get() {
    return Class::FindByName(NameOf<T>()) ? Find<T>() : nullptr;
  }
  Ptr<ostravel::Popup> Get(const std::string& name);
  // All open windows of this class.
  template <class T>
  void ClosePopup() {
    for (auto& popup : All<T>()) popup->Close();
  }
  template <class T>
  void HidePopup() {
    for (auto& popup : All<T>()) popup->Hide();
  }
  template <class T>
  void NoAniHidePopup() {
    for (auto& popup : All<T>()) popup->NoAniHide();
  }
  void ClearPopups();

  void ClosePopup();  // the topmost one, for the back key
  void SetPage(const Ptr<ostravel::Page>& p);
  void OnClosePopup();
  void CheckFrontPage();

  void AddToast(const std::string& message, const std::string& iconPath = "");
  void AddError(const std::string& message, const std::string& iconPath = "");
  void AddErrorToast(const std::string& code);
  static bool HasErrorText(const std::string& code);  // for a refusal
  void AddErrorCode(const std::string& code);
  void AddNotice(const JSONNode& msg, int loopCnt = 1);
  void StartListening(const Handler& listener) { AddEvent.Add(listener); }
  void StopListening(const Handler& listener) { AddEvent.Remove(listener); }

  void Tooltip(const Ptr<Node>& go, const std::string& title, const std::string& icon,
               const List<std::string>& texts);
  void TooltipDesc(const Ptr<Node>& go, const std::string& title, const std::string& desc);
  void TooltipDesc(const Ptr<Node>& go, const std::string& desc);
  void TooltipText(const Ptr<Node>& go, const std::string& text);

  void ShowServerReconnect();
  void HideServerReconnect();
  void ShowReviewPopup();

  void Start() override;

 private:
  template <class T>
  static List<Ptr<T>> All() {
    return Class::FindByName(NameOf<T>()) ? FindAllActive<T>() : List<Ptr<T>>();
  }
  template <class T>
  static constexpr std::string_view NameOf() {
    std::string_view name = engine::detail::NameOf<T>();
    return name.substr(name.rfind(':') + 1);  // without the namespace
  }
  // The class of a window, or null if it has no .cpp yet.
  static const Class* FindClass(std::string_view name);
  void ToastComingSoon();
  Ptr<ostravel::Popup> OpenPopup(const Class& type);
  Ptr<UI> CreateOverlay(const Class& type);
  Ptr<UI> CreateUnderItsRoot(const Class& type);
  void HandleBackKeyAndPublishTaps();
  Ptr<Node> news;
};

}  // namespace ostravel

#include "services/core.h"

namespace ostravel {
template <class T>
void UI::AddPopup(const Ptr<Node>& object) {
  AddClick(object, Handler::Detached([] { Core::ui()->Open<T>(); }));
}
}  // namespace ostravel
