#include "ui/popup.h"

#include "app/core.h"
#include "app/sound_manager.h"
#include "app/time_manager.h"
#include "state/data_manager.h"
#include "ui/panel_top.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

constexpr const char* kClips = "Animations/UI/Popup/";

// Slides a window out; it is gone when that is done.
void SlideOut(Popup* popup) {
  UI::PlayAnimation(popup->node(), "PageSlideOut", kClips);
  Core::time()->Invoke(Handler(popup, &Popup::Hide), 0.1f);
}

}  // namespace

FIELDS(Popup, UI)
FIELDS(BackPopup, Popup, btnBack)
FIELDS(MainPopup, Popup)
FIELDS(FullPopup, Popup)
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
  Core::sound()->Effect("osv_effect_popup");
  closing = false;
  UI::Hide();
  Core::ui()->OnClosePopup();
}

void Popup::OnDestroy() { UI::OnDestroy(); }

void BackPopup::Wake() {
  AddClick(btnBack, Handler(static_cast<Popup*>(this), &Popup::Hide));
  PlayAnimation(node(), "PopupOpen", kClips);
}

void MainPopup::Wake() { PlayAnimation(node(), "PageSlideIn", kClips); }

void MainPopup::Close() {
  if (closing) return;
  closing = true;
  SlideOut(this);
}

void MainPopup::Hide() {
  if (auto top = Core::ui()->top) top->Restore();
  Popup::Hide();
  DataManager::instance->popupInitParam.reset();
}

void FullPopup::Close() {
  if (closing) return;
  closing = true;
  SlideOut(this);
}

void FullPopup::Hide() {
  if (auto top = Core::ui()->top) top->Restore();
  Popup::Hide();
  DataManager::instance->popupInitParam.reset();
}

void Page::Wake() { Core::ui()->SetPage(this); }

void UIPage::SetVisible(bool value, float delayTime) {
  node()->SetActive(value);
  if (!value) return;
  for (auto& component : node()->All<Component>())
    if (auto* effect = dynamic_cast<Appearing*>(component.get())) effect->Play(delayTime);
}

}  // namespace ostravel
