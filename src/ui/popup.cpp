#include "ui/popup.h"

#include "engine/ui/double_tap.h"
#include "services/core.h"
#include "services/sound_manager.h"
#include "services/time_manager.h"
#include "state/data_manager.h"
#include "ui/ui_manager.h"

namespace ostravel {
FIELDS(Popup, UI)
FIELDS(BackPopup, Popup, btnBack)
FIELDS(SlidingPopup, Popup, btnBack)
FIELDS(MainPopup, SlidingPopup)
FIELDS(FullPopup, SlidingPopup)
FIELDS(Over, UI)
FIELDS(OverLoading, Over)
FIELDS(OverBlocker, Over)
FIELDS(Page, UI)
FIELDS(UIPage, Root)

void Popup::Close() {
  if (closing) return;
  closing = true;
  Hide();
}

void Popup::Hide() {
  if (node()->destroyed()) return;
  KeepDraft();
  pointer::MarkViewChanged();
  Core::sound()->Effect("osv_effect_popup");
  closing = false;
  UI::Hide();
  Core::ui()->OnClosePopup();
}

void Popup::OnDestroy() {
  if (!node()->destroyed() && DataManager::instance) KeepDraft();  // the whole scene is destroyed
  UI::OnDestroy();
}

void Popup::OnResync() {
  if (std::exchange(doubted, false) && ShowsNoServerData()) return Close();
  UI::OnResync();
}

void BackPopup::Wake() { AddClick(btnBack, Handler(static_cast<Popup*>(this), &Popup::Hide)); }

void SlidingPopup::Close() {
  if (closing) return;
  closing = true;
  pointer::MarkViewChanged();
  SetInteractive(node(), false);  // a second finger may be quicker than the animation
  PlayAnimation(node(), "PageSlideOut", "Animations/UI/Popup/");
  Core::time()->Invoke(Handler(static_cast<Popup*>(this), &Popup::Hide), 0.1f);
}

void SlidingPopup::Hide() {
  if (node()->destroyed()) return;  // the parameter may already belong to the next window
  On<FullWindowClosing>::Publish({});
  Popup::Hide();
  Data()->popupInitParam.reset();
}

void Page::Wake() { Core::ui()->SetPage(this); }

void UIPage::SetVisible(bool value, float delayTime) {
  node()->SetActive(value);
  if (!value) return;
  for (auto& component : node()->AllHereOrBelow<Component>())
    if (auto* effect = dynamic_cast<Appearing*>(component.get())) effect->Play(delayTime);
}

}  // namespace ostravel
