#include "ui/ui.h"

#include <algorithm>
#include <cmath>

#include "engine/core/loop.h"
#include "engine/data/number_signs.h"
#include "engine/data/text.h"
#include "engine/draw/ahead.h"
#include "engine/draw/font.h"
#include "engine/ui/clip.h"
#include "engine/ui/double_tap.h"
#include "services/core.h"
#include "services/input_manager.h"
#include "services/on.h"
#include "services/sound_manager.h"
#include "services/time_manager.h"
#include "services/utilities.h"
#include "state/resource_manager.h"
#include "ui/animated_button.h"
#include "ui/number_field.h"
#include "ui/popup.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(UI, Root)

Ref<Font> UI::font;

namespace {
const On<Core::Starting> begins{[](const Core::Starting&) {
  if (!UI::font) UI::font = Font::Get("Lato");
}};
}  // namespace

void UI::Hide() {
  HideAllLoading();
  node()->Destroy();
}

void UI::OnDestroy() {
  HandOverResyncToPage();
  HideAllLoading();
  EventManager::StopListening(this);
}

void UI::Subscribe(const std::string& event, bool onlySuccess, ReplyMethod handler) {
  auto hear = [this, onlySuccess, handler](const std::string& path, const JSONObject& json,
                                           const Ref<cRequest>& request) {
    if (onlySuccess && !json["result"].Bool()) return;
    try {
      handler(path, json, request);
    } catch (...) {
      HideAllLoading();  // otherwise its hourglass would stay and block all taps
      throw;
    }
  };
  EventManager::StartListening(this, event, Listener(this, hear));
}

// --- texts

namespace {

// Whether a button's text has changed so much that a tap may have been meant for the old one. A
// falling number, such as a countdown or the price of the time left, doesn't count.
bool HasTextChangedOrNumberRisen(const std::string& before, const std::string& now) {
  if (before == now || before.empty()) return false;
  auto part = [](const std::string& written, bool digits) {
    std::string text = NormalizeSeparators(written);
    std::erase_if(text, [digits](char c) {
      return c == ',' || c == '.' || digits != (c >= '0' && c <= '9');
    });
    return text;
  };
  if (part(before, false) != part(now, false)) return true;
  const std::string old = part(before, true), fresh = part(now, true);
  return fresh.size() == old.size() ? fresh > old : fresh.size() > old.size();
}

}  // namespace

void UI::SetText(const Ptr<Text>& text, const Json& value, bool fit) {
  if (!text) return;
  std::string words = StringUtil::Get(value);
  if (HasTextChangedOrNumberRisen(text->text(), words))
    if (auto* button = text->node()->HereOrAbove<Button>()) pointer::MarkChanged(button->node());
  text->SetText(std::move(words));
  if (!fit) return;
  float width = ViewUtil::GetBounds(text->node()).width();
  if (GetTextWidth(text) <= width) return;
  std::vector<char32_t> kept;
  float sum = 0;
  for (char32_t c : Characters(text->text())) {
    kept.push_back(c);
    sum += float(text->font()->WidthOf(c, int(text->size())));
    if (sum > width - 24) break;
  }
  text->SetText(Utf8(kept) + "...");
}

void UI::SetText(const Ptr<Input>& field, const Json& value) {
  if (field) SetNumberOrDeferWhileTyping(*field, StringUtil::Get(value));
}

std::string UI::GetText(const Ptr<Text>& text) { return text ? text->text() : ""; }
std::string UI::GetText(const Ptr<Input>& field) { return field ? field->text() : ""; }

void UI::SetTextColor(const Ptr<Text>& text, int rgb) {
  SetTextColor(text, ColorUtil::GetColor(rgb));
}
void UI::SetTextColor(const Ptr<Text>& text, Color color) {
  if (text) text->SetColor(color);
}

void UI::FitText(const Ptr<Text>& text) {
  if (text) text->node()->SetSize({GetTextWidth(text), text->node()->size().y});
}

float UI::GetTextWidth(const Ptr<Text>& text) { return text ? text->Measure(1920).x : 0; }

void UI::ResetFont() {
  for (auto& text : FindAllActive<Text>()) text->SetFont(font);
}

// --- pictures

void UI::SetImage(const Ptr<Image>& image, const std::string& path) {
  if (image) SetImage(image, Core::res()->Get<Sprite>(path));
}
void UI::SetImage(const Ptr<Node>& object, const std::string& path) {
  if (object) SetImage(Ptr<Image>(object->Get<Image>()), path);
}

void UI::SetButtonImages(const Ptr<Node>& object, const std::string& path) {
  SetImage(object, path);
  auto* button = object ? object->Get<Button>() : nullptr;
  if (!button) return;
  button->normal = Core::res()->Get<Sprite>(path);
  button->pressed = Core::res()->Get<Sprite>(path + "_on");
  button->disabled = Core::res()->Get<Sprite>(path + "_off");
  // The labels' outlines still have the tone of the old colour.
  for (auto& label : object->AllHereOrBelow<Text>()) {
    auto style = label->style();
    style.outline_color = Color::Rgb(0x1C1210);
    label->SetStyle(style);
  }
}

void UI::SetColor(const Ptr<Image>& image, int rgb) { SetColor(image, ColorUtil::GetColor(rgb)); }
void UI::SetColor(const Ptr<Image>& image, Color color) {
  if (image) image->SetColor(color);
}

void UI::SetGrayscale(const Ptr<Node>& object, bool flag) {
  if (!object) return;
  const ColorEffect effect = flag ? ColorEffect::kGrey : ColorEffect::kNormal;
  if (auto* image = object->Get<Image>()) image->SetColorEffect(effect);
  auto* button = object->Get<Button>();
  if (!button || !button->face) return;
  for (auto& text : button->face->AllHereOrBelow<Text>()) text->SetColorEffect(effect);
}

void UI::SetRaycast(const Ptr<Image>& image, bool flag) {
  if (image) image->touch = flag;
}

void UI::SetGauge(const Ptr<Image>& image, float rate) {
  if (!image) return;
  if (!std::isfinite(rate)) rate = 0;  // division by zero
  rate = std::clamp(rate, 0.f, 1.f);
  // fills from the side where reading begins
  const float low = fonts::IsRightToLeft() ? 1 - rate : 0;
  image->node()->SetAnchors({low, image->node()->placement().anchor_min.y}, {low + rate, 1});
}

void UI::SetAlpha(const Ptr<Node>& object, float alpha) {
  if (!object) return;
  for (auto& sprite : object->AllHereOrBelow<WorldSprite>())
    sprite->SetColor(sprite->color().Alpha(alpha));
  for (auto& graphic : object->AllHereOrBelow<Graphic>()) graphic->SetAlpha(alpha);
}

// --- showing and touching

void UI::SetVisible(const Ptr<Node>& object, bool flag) {
  if (!object || object->active() == flag) return;
  object->SetActive(flag);
  flag ? pointer::MarkChanged(object.get()) : pointer::IgnoreReappearance(object.get());
}

void UI::SetInteractive(const Ptr<Node>& object, bool flag) {
  if (object) object->GetOrAdd<Group>()->SetTouchable(flag);
}

void UI::SetButtonInteractive(const Ptr<Node>& object, bool flag) {
  SetInteractive(object, flag);
  SetGrayscale(object, !flag);
}

bool UI::IsPointerOver(const Ptr<Node>& object) { return object && pointer::Over(object.get()); }

void UI::AddButtonArea(const Ptr<Node>& object, float x, float y) {
  if (!object) return;
  auto area = Core::res()->Instant("ButtonArea", object);
  area->SetSize(area->size() + Vec2{2 * x, 2 * y});
}

// --- the tree

int UI::GetDepth(const Ptr<Node>& parent, const Ptr<Node>& child) {
  Node* at = child.get();
  for (int depth = 1; at && depth <= 9; depth++) {
    at = at->parent();
    if (at == parent.get()) return depth;
  }
  return 10;
}

void UI::ClearChildren(const Ptr<Node>& object) {
  for (Node* child : std::vector<Node*>(object->children())) child->Destroy();
}

void UI::SetScale(const Ptr<Node>& object, float s) { SetScale(object, s, s, s); }
void UI::SetScale(const Ptr<Node>& object, float x, float y, float z) {
  if (object) object->SetScale({x, y, z});
}
void UI::SetPositionX(const Ptr<Node>& object, float x) {
  Vec3 at = object->position();
  object->SetPosition(Vec3{x, at.y, at.z});
}
void UI::SetPositionY(const Ptr<Node>& object, float y) {
  Vec3 at = object->position();
  object->SetPosition(Vec3{at.x, y, at.z});
}

void UI::PlayAnimation(const Ptr<Node>& object, const std::string& name, const std::string& path) {
  auto* animation = object->GetOrAdd<Animation>();
  if (!animation->Has(name)) {
    auto clip = Core::res()->Get<Clip>(path + name);
    if (!clip) return;
    animation->Add(clip);
  }
  animation->Play(name);
}

void UI::StopAnimation(const Ptr<Node>& object) {
  if (auto* animation = object ? object->Get<Animation>() : nullptr) animation->StopAndReset();
}

// --- taps

namespace {

// City and map are dragged by anything on them: a drag that begins on a button doesn't press it.
bool IsOnDraggedPage(const Node& object) {
  auto input = Core::input();
  return input && input->IsDraggingOrZooming() && object.HereOrAbove<Page>();
}

}  // namespace

void UI::AddClick(const Ptr<Node>& object, Handler action, bool isAnimate, bool useClickSFX) {
  if (!object) return;
  auto* button = object->GetOrAdd<Button>();
  if (isAnimate) object->GetOrAdd<AnimatedButton>();
  for (auto& image : object->AllHereOrBelow<Image>()) image->touch = true;
  button->OnClick.Add(Handler(this, [this, object, action, useClickSFX] {
    if (IsBlocked(object) || IsOnDraggedPage(*object)) return;
    if (useClickSFX) {  // not for the ground, where drags end as well
      Core::sound()->Effect("osv_effect_click");
      ahead::HoldLastFrameUntilDecoded();  // shows a new window only with all its pictures
    }
    try {
      action();
    } catch (...) {
      HideAllLoading();  // the new window never sent its request
      throw;
    }
  }));
}

// --- places

ViewBounds::ViewBounds(float top, float right, float bottom, float left)
    : top(top),
      right(right),
      bottom(bottom),
      left(left),
      center{(right + left) * 0.5f, (top + bottom) * 0.5f} {}

ViewBounds ViewUtil::GetBounds(const Ptr<Node>& object) {
  if (!object) return {};
  Rect rect = object->rect();
  const Matrix& world = object->ToWorld();
  Vec2 upper = world * Vec2{rect.x, rect.top()}, lower = world * Vec2{rect.right(), rect.y};
  return {upper.y, lower.x, lower.y, upper.x};
}

void ViewUtil::SetDepth(const Ptr<Node>& object, float depth) {
  Vec3 at = object->position();
  object->SetPosition(Vec3{at.x, at.y, depth});
}

}  // namespace ostravel
