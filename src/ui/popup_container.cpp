#include "ui/popup_container.h"

#include "engine/core/settings.h"
#include "services/core.h"
#include "services/sound_manager.h"
#include "state/resource_manager.h"
#include "ui/main_background.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

constexpr const char* kClips = "Animations/UI/Popup/";

}  // namespace

FIELDS(PopupContainer, Root)

Ptr<Popup> PopupContainer::Set(const Class& type) {
  kind = &type;
  Ptr<Popup> popup = Core::res()->Instant(type.name, node())->Get<Popup>();
  if (auto* sliding = dynamic_cast<SlidingPopup*>(popup.get()); sliding && sliding->btnBack)
    sliding->AddClick(sliding->btnBack, Handler(popup.get(), &Popup::Close));
  if (dynamic_cast<MainPopup*>(popup.get())) {
    bool plain = settings::GetInt("ck_shader") != 0;
    back = Core::res()->Instant(plain ? "MainBackground" : "BlurMainBackground", node());
    constexpr float kBar = 90;  // height of the resource bar, which some windows cover
    On<FullWindowOpened>::Publish({back, popup->node()->placement().size.y > -kBar});
    back->Get<MainBackground>()->Set(popup);
    back->SetFirst();
    UI::PlayAnimation(popup->node(), "PageSlideIn", kClips);
    count++;
  } else if (dynamic_cast<FullPopup*>(popup.get())) {
    On<FullWindowOpened>::Publish({node(), true});
    UI::PlayAnimation(popup->node(), "PageSlideIn", kClips);
    count++;
  } else if (dynamic_cast<BackPopup*>(popup.get())) {
    UI::PlayAnimation(popup->node(), "PopupOpen", kClips);
    back = Core::res()->Instant("UIBackground", node());
    back->SetFirst();
    AddClick(back, Handler(this, &PopupContainer::OnClickBack));
    count++;
  }
  if (back) UI::PlayAnimation(back, "BackgroundIn", kClips);
  node()->SetLast();
  return popup;
}

bool PopupContainer::IsInFront(const Node* part) {
  if (!part->ActiveInTree()) return false;
  const auto* own = part->HereOrAbove<PopupContainer>();
  return !own || own->node()->parent()->children().back() == own->node();
}

void PopupContainer::AddClick(const Ptr<Node>& object, Handler action) {
  object->GetOrAdd<Button>()->OnClick.Add(Handler(this, [action] {
    Core::sound()->Effect("osv_effect_click");
    action();
  }));
}

void PopupContainer::OnClickBack() {
  Core::sound()->Effect("osv_effect_popup");
  Core::ui()->ClosePopup();
}

void PopupContainer::Frame() {
  if (removed || node()->ChildCount() > count) return;
  removed = true;
  node()->Destroy();
}

}  // namespace ostravel
