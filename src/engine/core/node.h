// The tree of named objects that every screen consists of, and their components.
//
// Lifecycle of a component: Wake is called when it is created (once its object is active), Start
// in a later frame, after its creator has filled it, and then its steps in every frame while it is
// active. Enabled and Disabled are called whenever that changes, OnDestroy at the end of the frame
// in which its object was destroyed. An override of Wake or Start replaces that of the base class
// unless it calls it.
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
  // These are only called for classes that override them and have a FIELDS line.
  virtual void Frame() {}       // every frame while active
  virtual void FixedFrame() {}  // every fixed step while active
  virtual void LateFrame() {}   // after every Frame of the same frame
  // The position or size of its object has changed.
  virtual void Moved() {}
  virtual void Resized() {}
  // A child was added, removed, moved among its siblings, or (de)activated.
  virtual void ChildrenChanged() {}
  // Called in a clone after its FIELDS were copied, to copy the rest.
  virtual void CopyFrom(const Component& /*original*/) {}

  Node* node() const { return node_; }
  bool enabled() const { return enabled_; }
  void SetEnabled(bool on);
  bool ActiveAndEnabled() const;
  const Class& type() const { return *type_; }

  // Removes only this component, at the end of the frame.
  void Destroy();

  // Runs a sequence until its end, or until this component's object is deactivated or destroyed.
  // False on an inactive object.
  bool Run(Sequence sequence);
  void StopSequences();

  // Registers work that also runs while the object is inactive. Ends with the object.
  void EveryFrame(Callback<> work_until_destroyed);
  void EveryFixedFrame(Callback<> work_until_destroyed);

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

// The position of an object. Every object has a rectangle: its size is the parent's part between
// the anchors plus `size`; `place` is the offset from the middle of the anchors (weighted by the
// pivot) to the pivot. With both anchors in the middle, `place` is the plain position.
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
  // Without a parent, the object is a root of the active scene.
  static Node* Create(std::string name, Node* parent = nullptr);

  std::string name;
  std::string tag;
  int layer = 0;

  // --- tree
  Node* parent() const { return parent_; }
  const std::vector<Node*>& children() const { return children_; }
  int ChildCount() const { return int(children_.size()); }
  Node* Child(int i) const;  // null beyond the end
  // "a/b/c", including inactive ones; null if it is missing
  Node* Child(std::string_view path) const;
  void SetParent(Node* parent, bool keep_world = false);
  int SiblingIndex() const;
  void SetSiblingIndex(int i);
  void SetFirst() { SetSiblingIndex(0); }
  void SetLast() { SetSiblingIndex(1 << 30); }
  bool IsSameOrBelow(const Node* other) const;

  // --- lifecycle
  bool active() const { return active_; }  // this object's own flag; a parent may be inactive
  bool ActiveInTree() const { return shown_; }
  void SetActive(bool on);
  void Destroy();  // at the end of the frame; it disappears at once
  void DestroyNow();
  bool destroyed() const { return destroyed_; }  // false for a child of a destroyed object
  Node* Clone(Node* parent) const;               // with all components, their fields and children
  // Keeps this root with its whole subtree when the scene changes.
  void KeepRootAcrossScenes();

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
  // The components of this object and its descendants in tree order; those of inactive children
  // only if requested.
  template <class T>
  List<Ptr<T>> AllHereOrBelow(bool with_inactive = false) const {
    List<Ptr<T>> found;
    WalkHereAndBelow(with_inactive, [&](Node* n) {
      for (Component* c : n->components_)
        if (auto* t = dynamic_cast<T*>(c)) found.push_back(t);
      return true;
    });
    return found;
  }
  // The component of this object, or the nearest one below; of several at the same depth, the first
  // in tree order.
  template <class T>
  T* HereOrBelow(bool with_inactive = false) const {
    std::vector<const Node*> level{this}, next;
    for (; !level.empty(); level.swap(next), next.clear())
      for (const Node* n : level) {
        if (!with_inactive && !n->active_ && n != this) continue;
        if (T* t = n->Get<T>()) return t;
        next.insert(next.end(), n->children_.begin(), n->children_.end());
      }
    return nullptr;
  }
  // The component of this object, or the nearest one above.
  template <class T>
  T* HereOrAbove() const {
    for (const Node* n = this; n; n = n->parent_)
      if (T* t = n->Get<T>()) return t;
    return nullptr;
  }
  // Depth first. `visit_and_descend` returns whether to continue below the object.
  void WalkHereAndBelow(bool with_inactive,
                        const std::function<bool(Node*)>& visit_and_descend) const;

  // --- position and size. y goes up, angles are anticlockwise in degrees.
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
  void SetPlacement(const Placement& anchors_and_size);
  void SetAnchors(Vec2 min, Vec2 max);  // the position and size values stay the same
  void SetPivot(Vec2 pivot);            // the object doesn't move on the screen
  Vec2 size() const;                    // of the object's rectangle now
  void SetSize(Vec2 actual_size);       // independent of the anchors
  Rect rect() const;                    // in the object's own space, with the pivot at 0, 0
  const Matrix& ToWorld() const;
  Matrix FromWorld() const { return ToWorld().Inverse(); }
  Rect WorldRect() const;  // the bounding box of the four corners

 private:
  friend class Component;
  friend class Lifecycle;
  friend class Scenes;
  Node() = default;
  ~Node() override = default;
  Matrix LocalMatrix() const;
  Vec2 AnchorPoint() const;  // from the parent's pivot
  void MarkDirty();
  void MarkDirtyAndCallOwnMoved();
  void UpdateSize();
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
  mutable bool stale_ = true;  // world_ must be recomputed, here and in all children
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

// While an instance exists, new objects don't wake, so that a loader can build a whole tree first.
// They wake in tree order when the last instance is destroyed.
class WakeLater {
 public:
  WakeLater();
  ~WakeLater();
  WakeLater(const WakeLater&) = delete;
  WakeLater& operator=(const WakeLater&) = delete;
};

// --- look-up in the loaded scenes
Node* FindNode(std::string_view end_of_active_path);  // the first active one in tree order
// All components of the class and its subclasses, including inactive ones, in the order of their
// creation. Copy the list before calling other code, since it changes with the components.
const std::vector<Component*>& InstancesOf(const Class& type);
// The active components of a class, newest first, so that the topmost window comes first.
template <class T>
List<Ptr<T>> FindAllActive() {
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
