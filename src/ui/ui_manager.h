// Opens windows and overlays by their class, closes them on the back key, and shows messages.
#pragma once

#include <any>

#include "ui/popup.h"

namespace ostravel {

class PanelTop;
class PanelBottom;
class PanelFind;

class UIManager : public Component {
 public:
  Ptr<PanelTop> top;
  Ptr<PanelBottom> bottom;
  Ptr<PanelFind> find;
  Ptr<ostravel::Page> page;
  bool fronted = false;
  bool isServerReconnecting = false;
  Event<> AddEvent;  // a toast is about to be shown

  // While clouds hide the scene, news shows on this object above them, also what was open before.
  void ShowNewsOn(const Ptr<Node>& above);

  // A new window, or none where the scene shows no windows. The caller fills it.
  template <class T>
  Ptr<T> Popup() {
    return dynamic_cast<T*>(OpenPopup(ClassOf<T>()).get());
  }
  // By the name of its class; none while no such screen exists.
  Ptr<ostravel::Popup> Popup(const std::string& name);
  // The same for what players tap: they are told when it is still to come.
  Ptr<ostravel::Popup> Open(const std::string& name);
  // With what it shall show first; the window finds that in `popupInitParam`.
  Ptr<ostravel::Popup> Open(const std::string& name, std::any parameter);
  template <class T>
  Ptr<T> Over() {
    return dynamic_cast<T*>(OpenOver(ClassOf<T>()).get());
  }
  Ptr<ostravel::Over> Over(const std::string& name);
  template <class T>
  Ptr<T> Create() {
    return dynamic_cast<T*>(CreateIn(ClassOf<T>()).get());
  }
  template <class T>
  Ptr<T> Get() {
    return Find<T>();
  }
  Ptr<ostravel::Popup> Get(const std::string& name);
  // All windows of the class.
  template <class T>
  void ClosePopup() {
    for (auto& popup : FindAll<T>()) popup->Close();
  }
  template <class T>
  void HidePopup() {
    for (auto& popup : FindAll<T>()) popup->Hide();
  }
  template <class T>
  void NoAniHidePopup() {
    for (auto& popup : FindAll<T>()) popup->NoAniHide();
  }
  void ClearPopups();

  void ClosePopup();  // the back key: the topmost window
  void SetPage(const Ptr<ostravel::Page>& p);
  void OnClosePopup();
  void CheckFrontPage();

  void AddToast(const std::string& message, const std::string& iconPath = "");
  void AddError(const std::string& message, const std::string& iconPath = "");
  void AddErrorToast(const std::string& code);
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
  Ptr<ostravel::Popup> OpenPopup(const Class& type);
  Ptr<UI> OpenOver(const Class& type);
  Ptr<UI> CreateIn(const Class& type);
  void Watch();
  Ptr<Node> news;
};

}  // namespace ostravel

#include "services/core.h"

namespace ostravel {
template <class T>
void UI::AddPopup(const Ptr<Node>& object) {
  AddClick(object, Handler::Free([] { Core::ui()->Popup<T>(); }));
}
}  // namespace ostravel
