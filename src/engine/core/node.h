// The tree of named objects that every screen is made of, and the components on them.
//
// A component's life: Wake inside the call that creates it (once its object is first active), then
// the creator fills it, then Start in a later frame while it is active, then its steps; Enabled and
// Disabled on every change of being active; OnDestroy at the end of the frame in which its object
// was destroyed. A subclass's Wake or Start replaces its base's unless it calls it.
#pragma once

#include "engine/core/callback.h"
#include "engine/core/fields.h"

namespace engine {

class Sequence;

class Component : public Object {
 public:
  virtual void Wake() {}
  virtual void Start() {}
  virtual void Enabled() {}
  virtual void Disabled() {}
  virtual void OnDestroy() {}
  // These steps run only for classes that override them and name themselves in FIELDS.
  virtual void Frame() {}       // every frame while active
  virtual void FixedFrame() {}  // every fixed step while active
  virtual void LateFrame() {}   // after every Frame of the same frame
  // The place or size of its object changed.
  virtual void Moved() {}
  virtual void Resized() {}
  // A child came, went, changed its place among its siblings or its active flag.
  virtual void ChildrenChanged() {}
  // Called in a clone after the fields that FIELDS names were copied: copies the rest.
  virtual void CopyFrom(const Component& /*original*/) {}

  Node* node() const { return node_; }
  bool enabled() const { return enabled_; }
  void SetEnabled(bool on);
  bool ActiveAndEnabled() const;
  const Class& type() const { return *type_; }

  // Removes only this component, at the end of the frame.
  void Destroy();

  // Runs a sequence until it ends or this component's object is deactivated or destroyed. Refused
  // (false) on an inactive object.
  bool Run(Sequence sequence);
  void StopSequences();

  // Work that goes on while the object is inactive, and ends when the object is destroyed.
  void EveryFrame(Callback<> work);
  void EveryFixedFrame(Callback<> work);

 protected:
  Component() = default;

 private:
  friend class Node;
  friend class Lifecycle;
  Node* node_ = nullptr;
  const Class* type_ = nullptr;
  bool enabled_ = true;
  uint8_t stage_ = 0;
};

// Where an object stands. Every object has a rectangle: its size is the part of the parent's
// between the anchors plus `size`; `place` leads from the anchors' middle (weighted by the pivot)
// to the pivot. With both anchors in the middle `place` is the plain position.
struct Placement {
  Vec2 anchor_min{0.5f, 0.5f};
  Vec2 anchor_max{0.5f, 0.5f};
  Vec2 pivot{0.5f, 0.5f};
  Vec2 place;
  Vec2 size;
  bool operator==(const Placement&) const = default;
};

class Node : public Object {
 public:
  // Without a parent the object becomes a root of the active scene.
  static Node* Create(std::string name, Node* parent = nullptr);

  std::string name;
  std::string tag;
  int layer = 0;

  // --- tree
  Node* parent() const { return parent_; }
  const std::vector<Node*>& children() const { return children_; }
  int ChildCount() const { return int(children_.size()); }
  Node* Child(int i) const;                  // none beyond the end
  Node* Child(std::string_view path) const;  // "a/b/c", inactive ones too; none when missing
  void SetParent(Node* parent, bool keep_world = false);
  int SiblingIndex() const;
  void SetSiblingIndex(int i);
  void SetFirst() { SetSiblingIndex(0); }
  void SetLast() { SetSiblingIndex(1 << 30); }
  bool IsChildOf(const Node* other) const;  // also true for the object itself

  // --- life
  bool active() const { return active_; }  // this object's own flag; those above may be off
  bool ActiveInTree() const { return shown_; }
  void SetActive(bool on);
  void Destroy();  // at the end of the frame; leaves drawing at once
  void DestroyNow();
  bool destroyed() const { return destroyed_; }  // false for a child, though it goes, too
  Node* Clone(Node* parent) const;               // with all components, their fields and children
  // Keeps this root and its whole subtree when scenes change.
  void Persist();

  // --- components
  Component* Add(const Class& type);
  const std::vector<Component*>& components() const { return components_; }
  template <class T>
  T* Add() {
    return static_cast<T*>(Add(ClassOf<T>()));
  }
  // T may be any class or interface.
  template <class T>
  T* Get() const {
    for (Component* c : components_)
      if (auto* t = dynamic_cast<T*>(c)) return t;
    return nullptr;
  }
  template <class T>
  T* GetOrAdd() {
    T* t = Get<T>();
    return t ? t : Add<T>();
  }
  // The components on this object and below, in tree order; those on children that are switched off
  // only when asked for.
  template <class T>
  List<Ptr<T>> All(bool inactive = false) const {
    List<Ptr<T>> found;
    Walk(inactive, [&](Node* n) {
      for (Component* c : n->components_)
        if (auto* t = dynamic_cast<T*>(c)) found.push_back(t);
      return true;
    });
    return found;
  }
  // The component on this object, else the nearest below; of two equally near the first in tree
  // order.
  template <class T>
  T* Nearest(bool inactive = false) const {
    std::vector<const Node*> level{this}, next;
    for (; !level.empty(); level.swap(next), next.clear())
      for (const Node* n : level) {
        if (!inactive && !n->active_ && n != this) continue;
        if (T* t = n->Get<T>()) return t;
        next.insert(next.end(), n->children_.begin(), n->children_.end());
      }
    return nullptr;
  }
  // The component on this object, else the nearest above.
  template <class T>
  T* Above() const {
    for (const Node* n = this; n; n = n->parent_)
      if (T* t = n->Get<T>()) return t;
    return nullptr;
  }
  // Depth first; f answers whether to go below the object.
  void Walk(bool inactive, const std::function<bool(Node*)>& f) const;

  // --- place and size. y runs up, angles anticlockwise in degrees.
  Vec3 position() const;  // of the pivot, from the parent's pivot
  void SetPosition(Vec3 position);
  void SetPosition(Vec2 position) { SetPosition({position, z_}); }
  Vec3 WorldPosition() const;
  void SetWorldPosition(Vec3 position);
  Vec3 scale() const { return scale_; }
  void SetScale(Vec3 scale);
  void SetScale(float s) { SetScale({s, s, s}); }
  Vec3 rotation() const { return rotation_; }
  void SetRotation(Vec3 degrees);
  void SetRotation(float degrees) { SetRotation({0, 0, degrees}); }

  const Placement& placement() const { return placement_; }
  void SetPlacement(const Placement& placement);
  void SetAnchors(Vec2 min, Vec2 max);  // keeps place and size values
  void SetPivot(Vec2 pivot);            // the object stays where it is
  Vec2 size() const;                    // of the object's rectangle now
  void SetSize(Vec2 size);              // whatever the anchors
  Rect rect() const;                    // in the object's own space, the pivot at 0, 0
  const Matrix& ToWorld() const;
  Matrix FromWorld() const { return ToWorld().Inverse(); }
  Rect WorldRect() const;  // the box around the four corners

 private:
  friend class Component;
  friend class Lifecycle;
  friend class Scenes;
  Node() = default;
  ~Node() override = default;
  Matrix Local() const;
  Vec2 AnchorPoint() const;  // from the parent's pivot
  void MarkDirty();
  void PlaceChanged();
  void FitSize();
  struct Copies;
  Node* CopyTree(Node* parent, Copies& copies) const;
  std::vector<Node*>& Siblings() const;

  Node* parent_ = nullptr;
  std::vector<Node*> children_;
  std::vector<Component*> components_;
  Placement placement_;
  float z_ = 0;
  Vec3 scale_{1, 1, 1};
  Vec3 rotation_;
  Vec2 size_;
  mutable Matrix world_;
  mutable bool stale_ = true;  // world_ must be worked out again, here and in all children
  bool active_ = true;
  bool shown_ = false;
  bool destroyed_ = false;
  bool ending_ = false;
  bool persistent_ = false;
};

namespace detail {
template <class T>
T* ComponentOf(Node* node) {
  return node->Get<T>();
}
}  // namespace detail

// While a WakeLater lives, new objects don't wake: a loader builds and binds a whole tree first.
// The whole tree wakes, in tree order, when the last WakeLater goes.
class WakeLater {
 public:
  WakeLater();
  ~WakeLater();
  WakeLater(const WakeLater&) = delete;
  WakeLater& operator=(const WakeLater&) = delete;
};

// --- searches over the loaded scenes
Node* FindNode(std::string_view name_or_path);  // the first active one in tree order
// Every component of the class and its subclasses, inactive ones too, in the order of their
// creation. Copy the list before calling out: it changes when components come and go.
const std::vector<Component*>& InstancesOf(const Class& type);
// The active components of a class, newest first: of several windows the last opened comes first.
template <class T>
List<Ptr<T>> FindAll() {
  List<Ptr<T>> found;
  const auto& all = InstancesOf(ClassOf<T>());
  for (auto c = all.rbegin(); c != all.rend(); ++c)
    if ((*c)->node()->ActiveInTree()) found.push_back(static_cast<T*>(*c));
  return found;
}
template <class T>
T* Find() {
  const auto& all = InstancesOf(ClassOf<T>());
  for (auto c = all.rbegin(); c != all.rend(); ++c)
    if ((*c)->node()->ActiveInTree()) return static_cast<T*>(*c);
  return nullptr;
}

}  // namespace engine
