#include "engine/draw/scene.h"

#include <array>
#include <tuple>

#include "engine/core/behind.h"
#include "engine/core/scenes.h"
#include "engine/draw/cover.h"
#include "engine/draw/device.h"
#include "engine/draw/figure.h"
#include "engine/draw/screen.h"

namespace engine {

FIELDS(Cover, Root, opaque)

namespace {

enum class Role : uint8_t {
  kUnknown,
  kNone,
  kGraphic,
  kSprite,
  kGroup,
  kMask,
  kWorldMask,
  kCamera,
  kCanvas,
  kWorldCanvas,
  kCover
};

// Cached by class, since it is needed for every component in every frame.
Role RoleOf(const Class& type) {
  static std::array<std::pair<const Class*, Role>, 512> known;
  auto& [of, role] = known[(reinterpret_cast<uintptr_t>(&type) >> 4) % known.size()];
  if (of == &type) return role;
  of = &type;
  return role = type.Is(ClassOf<Graphic>())       ? Role::kGraphic
                : type.Is(ClassOf<WorldSprite>()) ? Role::kSprite
                : type.Is(ClassOf<Group>())       ? Role::kGroup
                : type.Is(ClassOf<Mask>())        ? Role::kMask
                : type.Is(ClassOf<WorldMask>())   ? Role::kWorldMask
                : type.Is(ClassOf<Camera>())      ? Role::kCamera
                : type.Is(ClassOf<Canvas>())      ? Role::kCanvas
                : type.Is(ClassOf<WorldCanvas>()) ? Role::kWorldCanvas
                : type.Is(ClassOf<Cover>())       ? Role::kCover
                                                  : Role::kNone;
}

struct Step {
  enum class What : uint8_t { kView, kGraphic, kSprite, kClip, kUnclip, kMask, kUnmask, kCover };
  What kind;
  bool touchable;
  float alpha;
  Component* what;  // the camera, or null for the whole screen; or a graphic, sprite or mask
};
using What = Step::What;

}  // namespace

// Whether a row is far outside its list's visible part. So a list of thousands only costs the rows
// that are near.
static bool IsFarOutside(const Node* row, const Rect& window) {
  const Rect at = row->WorldRect(),
             near{window.x - window.w, window.y - window.h, 3 * window.w, 3 * window.h};
  return at.w > 0 && at.h > 0 && !at.Overlaps(near);
}

// Collects everything that is visible. The list is valid for a single pass, but keeps its memory.
class Scene {
 public:
  static Scene& Instance() {
    static auto* scene = new Scene;  // never destroyed, since pictures may be destroyed very late
    return *scene;
  }
  static Scene& Updated() {
    Instance().Update();
    return Instance();
  }

  void Paint(Painter& painter);
  List<Ptr<Node>> TouchableNodesUnder(Vec2 pixel) const;
  void ResumeDrawingBehindCover();

 private:
  void Update() {
    cameras_.clear(), canvases_.clear(), world_.clear(), masks_.clear(), steps_.clear();
    for (Node* root : Scenes::Roots()) CollectWorld(root, 1, true);
    auto by_depth = [](const Camera* a, const Camera* b) { return a->depth < b->depth; };
    auto by_order = [](const Top& a, const Top& b) { return a.canvas->order < b.canvas->order; };
    std::stable_sort(cameras_.begin(), cameras_.end(), by_depth);
    std::stable_sort(canvases_.begin(), canvases_.end(), by_order);
    if (!std::is_sorted(world_.begin(), world_.end()))
      std::stable_sort(world_.begin(), world_.end());
    for (Camera* camera : cameras_) {
      Add(What::kView, camera);
      AddWorldSteps(*camera);
      for (const Top& top : canvases_)
        if (top.canvas->camera.get() == camera)
          AddCanvasSteps(top.canvas->node(), top.alpha, top.touch);
    }
    Add(What::kView, nullptr);
    for (const Top& top : canvases_)
      if (!top.canvas->camera) AddCanvasSteps(top.canvas->node(), top.alpha, top.touch);
  }

  struct Top {
    Canvas* canvas;
    float alpha;
    bool touch;
  };
  struct Item {
    int layer, order;
    float z;
    bool canvas, touch, masked;
    float alpha;
    Component* what;
    bool operator<(const Item& o) const {
      return std::tie(layer, order, o.z) < std::tie(o.layer, o.order, z);
    }
  };

  void Add(What kind, Component* what, float alpha = 1, bool touch = true) {
    steps_.push_back({kind, touch, alpha, what});
  }

  bool IsInactiveOrCovered(Node* node) const {
    if (!node->ActiveInTree() || node->destroyed()) return true;
    for (const Ptr<Node>& hidden : behind_)
      if (hidden.get() == node) return true;
    return false;
  }

  void CollectWorld(Node* node, float alpha, bool touchable) {
    if (IsInactiveOrCovered(node)) return;
    for (Component* c : node->components()) {
      Role role = RoleOf(c->type());
      if (role == Role::kNone || !c->enabled()) continue;
      if (role == Role::kGroup) {
        alpha *= static_cast<Group*>(c)->alpha();
        touchable &= static_cast<Group*>(c)->touchable();
      } else if (role == Role::kCamera) {
        cameras_.push_back(static_cast<Camera*>(c));
      } else if (role == Role::kWorldMask) {
        masks_.push_back(static_cast<WorldMask*>(c));
      } else if (role == Role::kSprite) {
        auto* s = static_cast<WorldSprite*>(c);
        world_.push_back({s->sorting_layer, s->sorting_order, node->WorldPosition().z, false,
                          touchable, s->inside_mask, alpha, s});
      } else if (role == Role::kCanvas) {
        canvases_.push_back({static_cast<Canvas*>(c), alpha, touchable});
        return;
      } else if (role == Role::kWorldCanvas) {
        auto* s = static_cast<WorldCanvas*>(c);
        world_.push_back({s->sorting_layer, s->sorting_order, node->WorldPosition().z, true,
                          touchable, false, alpha, s});
        return;
      }
    }
    for (Node* child : node->children()) CollectWorld(child, alpha, touchable);
  }

  // The nodes above the sprites are texts, such as names and menus. They are a second view of the
  // camera, with the full resolution.
  void AddWorldSteps(Camera& camera) {
    size_t words = world_.size();
    int few = 1;  // number of sprites that may be above texts, such as a castle that is being moved
    for (size_t i = words; i-- > 0 && (world_[i].canvas || few-- > 0);)
      if (world_[i].canvas) words = i;
    for (size_t i = 0; i < world_.size(); i++) {
      if (i == words && words > 0) Add(What::kView, &camera);
      const Item& item = world_[i];
      if (!(camera.layers >> (item.what->node()->layer & 31) & 1)) continue;
      if (item.canvas)
        AddCanvasSteps(item.what->node(), item.alpha, item.touch);
      else if (!item.masked)
        Add(What::kSprite, item.what, item.alpha, item.touch);
      else
        i = AddMaskedSpriteSteps(camera, i) - 1;
    }
  }

  // Draws a range of sprites that are only visible inside masks, once for each mask. Returns its
  // end.
  size_t AddMaskedSpriteSteps(const Camera& camera, size_t from) {
    size_t to = from;
    while (to < world_.size() && world_[to].masked) to++;
    for (WorldMask* mask : masks_) {
      if (!mask->sprite) continue;
      Add(What::kMask, mask);
      for (size_t i = from; i < to; i++)
        if (camera.layers >> (world_[i].what->node()->layer & 31) & 1)
          Add(What::kSprite, world_[i].what, world_[i].alpha, world_[i].touch);
      Add(What::kUnmask, mask);
    }
    return to;
  }

  // `mask_around` is the visible rectangle of the nearest mask, or null.
  void AddCanvasSteps(Node* node, float alpha, bool touchable, const Rect* mask_around = nullptr) {
    if (IsInactiveOrCovered(node)) return;
    Mask* mask = nullptr;
    const size_t first = steps_.size();
    for (Component* c : node->components()) {
      Role role = RoleOf(c->type());
      if (role == Role::kNone || !c->enabled()) continue;
      if (role == Role::kGroup) {
        alpha *= static_cast<Group*>(c)->alpha();
        touchable &= static_cast<Group*>(c)->touchable();
      } else if (role == Role::kMask) {
        mask = static_cast<Mask*>(c);
      } else if (role == Role::kGraphic) {
        Add(What::kGraphic, c);
      } else if (role == Role::kCover && !mask_around) {
        steps_.insert(steps_.begin() + long(first), {What::kCover, touchable, alpha, c});
      }
    }
    // A group applies wherever it is among the components of its object.
    for (size_t i = first; i < steps_.size(); i++)
      steps_[i].alpha = alpha, steps_[i].touchable = touchable;
    if (mask && !mask->show_picture) steps_.resize(first);
    if (mask) Add(mask->by_picture ? What::kMask : What::kClip, mask);
    const Rect own = mask ? node->WorldRect() : Rect();
    if (mask) mask_around = &own;
    const bool many = mask_around && node->ChildCount() > 20;
    for (Node* child : node->children())
      if (!many || !IsFarOutside(child, *mask_around))
        AddCanvasSteps(child, alpha, touchable, mask_around);
    if (mask) Add(mask->by_picture ? What::kUnmask : What::kUnclip, mask);
  }

  size_t FindCoverOrEnd() const;
  void Draw(Painter& painter, size_t from, size_t to) const;
  void FreezeOrHideBehind(size_t cover);
  bool CaptureEverythingBehind(size_t cover);
  void HideBehind(Component* cover);

  std::vector<Camera*> cameras_;
  std::vector<Top> canvases_;
  std::vector<Item> world_;
  std::vector<WorldMask*> masks_;
  std::vector<Step> steps_;

  // The topmost cover, and the single picture of everything behind it, if that is visible.
  Ptr<Component> cover_;
  List<Ptr<Node>> behind_;
  Ref<Texture> kept_;
  int generation_ = 0;
  Vec2 size_;
};

namespace {

Matrix ScreenMatrix() {
  Vec2 size = Screen::Size();
  float k = size.x / Screen::Units().x;
  return {k, 0, 0, -k, size.x / 2, size.y / 2};
}

Rect AreaAroundPivot(const Sprite& sprite) {
  return {-sprite.pivot.x * sprite.size.x, -sprite.pivot.y * sprite.size.y, sprite.size.x,
          sprite.size.y};
}

// The picture of a mask, and its position in the mask's own space.
std::pair<Ref<Sprite>, Rect> MaskPicture(Component* mask) {
  if (auto* world = dynamic_cast<WorldMask*>(mask))
    return {world->sprite, AreaAroundPivot(*world->sprite)};
  auto* image = mask->node()->Get<Image>();
  return {image ? image->sprite() : nullptr, mask->node()->rect()};
}

}  // namespace

// Whether a figure fills the screen.
static bool IsScreenSizedFigure(const Graphic* graphic) {
  if (!graphic->type().Is(ClassOf<Figure>())) return false;
  const Rect at = static_cast<const Figure*>(graphic)->player.AnimationBounds();
  const Vec2 units = Screen::Units();
  return at.w >= units.x && at.h >= units.y;
}

// Index of the topmost cover that fills the screen, or the number of steps.
size_t Scene::FindCoverOrEnd() const {
  constexpr float kHair = 0.5f;
  const Vec2 half = Screen::Units() / 2 - Vec2{kHair, kHair};
  for (size_t i = steps_.size(); i-- > 0 && steps_[i].kind != What::kView;) {
    if (steps_[i].kind != What::kCover || steps_[i].alpha < 1) continue;
    const Rect at = steps_[i].what->node()->WorldRect();
    if (at.x <= -half.x && at.y <= -half.y && at.right() >= half.x && at.top() >= half.y) return i;
  }
  return steps_.size();
}

void Scene::Paint(Painter& painter) {
  size_t cover = FindCoverOrEnd();
  const bool lost = generation_ != device.generation || size_ != Screen::Size();
  // The cover may be gone since the last frame.
  const bool covered = cover_ || !behind_.empty();
  if (covered && (lost || behind::NeedsRedraw() || cover == steps_.size() ||
                  steps_[cover].what != cover_.get())) {
    ResumeDrawingBehindCover();
    Update();
    cover = FindCoverOrEnd();
  }
  // Waits until a frame had all its pictures.
  if (!cover_ && cover < steps_.size() && !device.missing) FreezeOrHideBehind(cover);
  if (!cover_) return Draw(painter, 0, steps_.size());
  painter.SetView(ScreenMatrix());
  if (kept_) {
    const Vec2 units = Screen::Units();
    painter.strength_ = 1;
    painter.SetTint({}), painter.SetColorEffect(ColorEffect::kNormal);
    painter.Quad(kept_, {-units.x / 2, -units.y / 2, units.x, units.y}, {0, 0, 1, 1});
  }
  Draw(painter, cover, steps_.size());
}

void Scene::FreezeOrHideBehind(size_t cover) {
  auto* what = static_cast<Cover*>(steps_[cover].what);
  if (!what->opaque && !CaptureEverythingBehind(cover)) return;
  generation_ = device.generation;
  size_ = Screen::Size();
  KeepVisiblePictures(true);
  HideBehind(what);
}

// Draws all steps before the cover into one picture.
bool Scene::CaptureEverythingBehind(size_t cover) {
  constexpr float kSharpness = 0.5f;  // resolution; it is dark, and needs a quarter of the memory
  const Vec2 size = Screen::Size();
  Ref<Texture> picture =
      MakeRendererTexture(int(size.x * kSharpness), int(size.y * kSharpness), true);
  SDL_Texture* target = RequestTexture(*picture, false);
  if (!target) return false;
  Painter below;
  below.BeginFrame(size);
  Draw(below, 0, cover);
  if (SDL_SetRenderTarget(device.renderer, target)) return false;
  SDL_RenderSetScale(device.renderer, kSharpness, kSharpness);
  below.Submit(target);
  below.Reset();
  if (!device.missing) kept_ = picture;
  return bool(kept_);
}

// Collects everything behind the cover, in subtrees as large as possible.
void Scene::HideBehind(Component* cover) {
  cover_ = cover;
  std::vector<const Node*> above;  // canvases in front, and the cover's own
  for (const Top& top : canvases_) {
    const Node* canvas = top.canvas->node();
    if (!top.canvas->camera && (!above.empty() || cover->node()->IsSameOrBelow(canvas)))
      above.push_back(canvas);
    else
      behind_.Add(top.canvas->node());
  }
  auto hide_root = [&](const Component* what) {
    Node* root = what->node();
    while (root->parent()) root = root->parent();
    for (const Node* canvas : above)
      if (canvas->IsSameOrBelow(root)) return;
    if (!behind_.Contains(root)) behind_.Add(root);
  };
  for (const Camera* camera : cameras_) hide_root(camera);
  for (const Item& item : world_) hide_root(item.what);
  for (const Node* at = cover->node(); at->parent() && !at->Get<Canvas>(); at = at->parent())
    for (Node* sibling : at->parent()->children()) {
      if (sibling == at) break;
      behind_.Add(sibling);
    }
  behind::Set(behind_, bool(kept_));
}

void Scene::ResumeDrawingBehindCover() {
  cover_ = nullptr, kept_ = nullptr;
  behind_.clear();
  behind::Set(behind_, false);
  KeepVisiblePictures(false);
}

void Scene::Draw(Painter& painter, size_t from, size_t to) const {
  const Camera* shown = nullptr;
  bool in_view = false, has_words = false;
  for (size_t i = from; i < to; i++) {
    const Step& step = steps_[i];
    const Component* c = step.what;
    switch (step.kind) {
      case What::kView: {
        auto* camera = static_cast<Camera*>(step.what);
        if (camera && std::exchange(shown, camera) == camera) {
          painter.AllowLowResSoFar();
          painter.SetView(camera->ToPixels());
          has_words = true;
          break;
        }
        if (in_view) painter.PopClip();
        in_view = c != nullptr;
        // Text and interface have the same resolution.
        if (camera || !has_words) painter.AllowLowResSoFar();
        painter.SetView(camera ? camera->ToPixels() : ScreenMatrix());
        if (!camera) break;
        Vec2 size = Screen::Size();
        const Rect& v = camera->viewport;
        painter.SetView({});
        painter.PushClip(Rect{v.x * size.x, (1 - v.top()) * size.y, v.w * size.x, v.h * size.y});
        painter.strength_ = 1;
        painter.SetTint({}), painter.SetColorEffect(ColorEffect::kNormal);
        if (camera->clear) painter.Fill({0, 0, size.x, size.y}, camera->background);
        painter.AllowLowResSoFar();
        painter.SetView(camera->ToPixels());
        break;
      }
      case What::kGraphic: {
        auto* graphic = static_cast<Graphic*>(step.what);
        if (step.alpha * graphic->color().a <= 0) break;
        painter.strength_ = step.alpha;
        painter.SetMatrix(c->node()->ToWorld());
        painter.SetTint(graphic->color()), painter.SetColorEffect(graphic->color_effect());
        Guarded("Paint", [&] { graphic->Paint(painter); });
        // Clouds that cover everything move fast, so a lower resolution is enough.
        if (!in_view && IsScreenSizedFigure(graphic)) painter.AllowLowResSoFar();
        break;
      }
      case What::kSprite: {
        auto* sprite = static_cast<WorldSprite*>(step.what);
        if (step.alpha * sprite->color().a <= 0) break;
        painter.strength_ = step.alpha;
        painter.SetMatrix(c->node()->ToWorld());
        painter.SetTint(sprite->color()), painter.SetColorEffect(ColorEffect::kNormal);
        Guarded("Paint", [&] { sprite->Paint(painter); });
        break;
      }
      case What::kClip:
        painter.PushClip(c->node()->WorldRect());
        break;
      case What::kUnclip:
        painter.PopClip();
        break;
      case What::kMask: {
        auto [sprite, at] = MaskPicture(step.what);
        painter.BeginMask(sprite ? *sprite : Sprite(), c->node()->ToWorld(), at);
        break;
      }
      case What::kUnmask:
        painter.EndMask();
        break;
      case What::kCover:
        break;
    }
  }
}

List<Ptr<Node>> Scene::TouchableNodesUnder(Vec2 pixel) const {
  pixel.y = Screen::Size().y - pixel.y;
  List<Ptr<Node>> found;
  Vec2 world;
  int hidden = 0;  // number of masks around the current step that hide the point
  bool in_view = true;
  for (const Step& step : steps_) {
    Node* node = step.what ? step.what->node() : nullptr;
    if (step.kind == What::kView) {
      auto* camera = static_cast<Camera*>(step.what);
      world = (camera ? camera->ToPixels() : ScreenMatrix()).Inverse() * pixel;
      Vec2 size = Screen::Size();
      in_view = !camera || camera->viewport.Contains({pixel.x / size.x, 1 - pixel.y / size.y});
    } else if (step.kind == What::kClip) {
      hidden += hidden || !node->WorldRect().Contains(world);
    } else if (step.kind == What::kMask) {
      auto at = MaskPicture(step.what).second;
      hidden += hidden || !at.Contains(node->FromWorld() * world);
    } else if (step.kind == What::kUnclip || step.kind == What::kUnmask) {
      hidden -= hidden > 0;
    } else if (in_view && !hidden && step.touchable && step.kind != What::kCover) {
      auto hit = [&](auto* c) {
        if (!c->touch) return;
        Vec2 local = node->FromWorld() * world;
        if (c->LocalRect().Contains(local) && c->TakesTouchAt(local)) found.push_back(node);
      };
      if (step.kind == What::kGraphic)
        hit(static_cast<Graphic*>(step.what));
      else
        hit(static_cast<WorldSprite*>(step.what));
    }
  }
  std::reverse(found.begin(), found.end());
  return found;
}

void scene::Paint(Painter& painter) { Scene::Updated().Paint(painter); }
List<Ptr<Node>> scene::TouchableNodesUnder(Vec2 pixel) {
  return Scene::Updated().TouchableNodesUnder(pixel);
}

void scene::ResumeDrawingBehindCover() { Scene::Instance().ResumeDrawingBehindCover(); }

bool scene::IsNear(const Node* node) {
  for (const Node* around = node->parent(); around; around = around->parent())
    if (!around->active() || (around->Get<Mask>() && IsFarOutside(node, around->WorldRect())))
      return false;
  return true;
}

}  // namespace engine
