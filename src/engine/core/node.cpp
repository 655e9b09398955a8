#include "engine/core/node.h"

#include "engine/core/behind.h"
#include "engine/core/lifecycle.h"
#include "engine/core/loop.h"
#include "engine/core/sequence.h"

namespace engine {

// --- components

bool Component::ActiveAndEnabled() const { return enabled_ && node_->ActiveInTree(); }

void Component::SetEnabled(bool on) {
  if (on == enabled_) return;
  enabled_ = on;
  Lifecycle::Refresh(this);
  behind::Redraw(node_);
}

void Component::Destroy() { Lifecycle::DestroyAfterFrame(this); }
bool Component::Run(Sequence sequence) { return Lifecycle::Run(this, std::move(sequence)); }
void Component::StopSequences() { Lifecycle::StopSequences(this); }
void Component::EveryFrame(Callback<> work_until_destroyed) {
  Lifecycle::EveryFrame(this, std::move(work_until_destroyed));
}
void Component::EveryFixedFrame(Callback<> work_until_destroyed) {
  Lifecycle::EveryFixedFrame(this, std::move(work_until_destroyed));
}

Component* Node::Add(const Class& type) {
  if (!type.make_component) throw std::logic_error(std::string(type.name) + " is no component");
  Component* c = type.make_component();
  c->node_ = this;
  c->type_ = &type;
  components_.push_back(c);
  Lifecycle::OnCreated(c);
  return c;
}

// --- tree

std::vector<Node*>& Node::Siblings() const {
  return parent_ ? parent_->children_ : Lifecycle::Roots();
}

Node* Node::Create(std::string name, Node* parent) {
  Node* node = new Node;
  node->name = std::move(name);
  node->parent_ = parent;
  node->Siblings().push_back(node);
  Lifecycle::Refresh(node);
  if (parent)
    Lifecycle::CallWokenComponents(parent, &Component::ChildrenChanged, "ChildrenChanged");
  if (parent && parent->ending_) Lifecycle::DestroyNow(node);
  return node;
}

Node* Node::Child(int i) const {
  return i >= 0 && size_t(i) < children_.size() ? children_[size_t(i)] : nullptr;
}

// Finds a descendant by its path. Containers without a name are skipped.
static Node* FindBelow(const Node* node, std::string_view path, bool with_inactive) {
  std::string_view first = path.substr(0, path.find('/'));
  auto seen = [with_inactive](const Node* n) { return with_inactive || n->ActiveInTree(); };
  for (Node* child : node->children()) {
    if (child->name != first || !seen(child)) continue;
    if (first.size() == path.size()) return child;
    if (Node* found = FindBelow(child, path.substr(first.size() + 1), with_inactive)) return found;
  }
  for (Node* child : node->children())
    if (child->name.empty() && seen(child))
      if (Node* found = FindBelow(child, path, with_inactive)) return found;
  return nullptr;
}

Node* Node::Child(std::string_view path) const { return FindBelow(this, path, true); }

void Node::SetParent(Node* parent, bool keep_world) {
  if (parent == parent_ || ending_) return;
  if (parent && parent->IsSameOrBelow(this))
    throw std::logic_error(name + " can't stand in itself");
  Vec3 place = keep_world ? WorldPosition() : Vec3();
  float turn = 0, x = 1, y = 1;
  if (keep_world) {
    for (Node* n = parent_; n; n = n->parent_)
      turn += n->rotation_.z, x *= n->scale_.x, y *= n->scale_.y;
    for (Node* n = parent; n; n = n->parent_)
      turn -= n->rotation_.z, x /= n->scale_.x, y /= n->scale_.y;
  }
  Node* before = parent_;
  const bool was_behind = behind::Has(this);
  std::erase(Siblings(), this);
  parent_ = parent;
  Siblings().push_back(this);
  MarkDirty();
  UpdateSize();
  if (keep_world) {
    if (turn != 0) SetRotation(rotation_ + Vec3(0, 0, turn));
    if (std::isfinite(x) && std::isfinite(y)) SetScale({scale_.x * x, scale_.y * y, scale_.z});
    SetWorldPosition(place);
  }
  Lifecycle::Refresh(this);
  if (!was_behind || !behind::Has(this)) loop::Redraw();
  if (before)
    Lifecycle::CallWokenComponents(before, &Component::ChildrenChanged, "ChildrenChanged");
  if (parent)
    Lifecycle::CallWokenComponents(parent, &Component::ChildrenChanged, "ChildrenChanged");
  if (parent && parent->ending_) Lifecycle::DestroyNow(this);
}

int Node::SiblingIndex() const {
  auto& all = Siblings();
  return int(std::find(all.begin(), all.end(), this) - all.begin());
}

void Node::SetSiblingIndex(int i) {
  auto& all = Siblings();
  int now = SiblingIndex();
  i = std::clamp(i, 0, int(all.size()) - 1);
  if (i == now) return;
  all.erase(all.begin() + now);
  all.insert(all.begin() + i, this);
  behind::Redraw(parent_);
  if (parent_)
    Lifecycle::CallWokenComponents(parent_, &Component::ChildrenChanged, "ChildrenChanged");
}

bool Node::IsSameOrBelow(const Node* other) const {
  for (const Node* n = this; n; n = n->parent_)
    if (n == other) return true;
  return false;
}

void Node::WalkHereAndBelow(bool with_inactive,
                            const std::function<bool(Node*)>& visit_and_descend) const {
  if (!visit_and_descend(const_cast<Node*>(this))) return;
  for (size_t i = 0; i < children_.size(); i++)
    if (with_inactive || children_[i]->active_)
      children_[i]->WalkHereAndBelow(with_inactive, visit_and_descend);
}

// --- lifecycle

void Node::SetActive(bool on) {
  if (on == active_) return;
  active_ = on;
  Lifecycle::Refresh(this);
  if (parent_)
    Lifecycle::CallWokenComponents(parent_, &Component::ChildrenChanged, "ChildrenChanged");
}

void Node::Destroy() { Lifecycle::DestroyAfterFrame(this); }
void Node::DestroyNow() { Lifecycle::DestroyNow(this); }

void Node::KeepRootAcrossScenes() {
  Node* root = this;
  while (root->parent_) root = root->parent_;
  root->persistent_ = true;
}

WakeLater::WakeLater() { Lifecycle::DelayActivation(); }
WakeLater::~WakeLater() { Lifecycle::ActivateDelayed(); }

// --- look-up

namespace {

Node* FindActiveFrom(Node* node, std::string_view first, std::string_view rest) {
  if (!node->ActiveInTree()) return nullptr;
  if (node->name == first)
    if (Node* found = rest.empty() ? node : FindBelow(node, rest, false)) return found;
  for (Node* child : node->children())
    if (Node* found = FindActiveFrom(child, first, rest)) return found;
  return nullptr;
}

}  // namespace

Node* FindNode(std::string_view end_of_active_path) {
  if (end_of_active_path.starts_with('/')) end_of_active_path.remove_prefix(1);
  std::string_view first = end_of_active_path.substr(0, end_of_active_path.find('/'));
  std::string_view rest =
      end_of_active_path.substr(std::min(first.size() + 1, end_of_active_path.size()));
  for (Node* root : Lifecycle::Roots())
    if (Node* found = FindActiveFrom(root, first, rest)) return found;
  return nullptr;
}

}  // namespace engine
