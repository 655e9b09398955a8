// Positions and sizes of nodes. Sizes are always up to date; world matrices are computed on demand,
// so that moving an object with thousands of descendants is cheap.
#include "engine/core/behind.h"
#include "engine/core/lifecycle.h"

namespace engine {

void Node::MarkDirty() {
  if (stale_) return;
  stale_ = true;
  for (Node* child : children_) child->MarkDirty();
}

void Node::MarkDirtyAndCallOwnMoved() {
  MarkDirty();
  behind::Redraw(this);
  Lifecycle::CallWokenComponents(this, &Component::Moved, "Moved");
}

void Node::UpdateSize() {
  Vec2 room = parent_ ? parent_->size_ : Vec2{};
  Vec2 size = room * (placement_.anchor_max - placement_.anchor_min) + placement_.size;
  if (size == size_) return;
  size_ = size;
  for (size_t i = 0; i < children_.size(); i++) {
    children_[i]->MarkDirty();
    children_[i]->UpdateSize();
  }
  behind::Redraw(this);
  Lifecycle::CallWokenComponents(this, &Component::Resized, "Resized");
}

Vec2 Node::AnchorPoint() const {
  if (!parent_) return {};
  const Placement& p = placement_;
  Vec2 share = p.anchor_min + (p.anchor_max - p.anchor_min) * p.pivot;
  return (share - parent_->placement_.pivot) * parent_->size_;
}

Vec3 Node::position() const { return {AnchorPoint() + placement_.place, z_}; }

void Node::SetPosition(Vec3 position) {
  Vec2 place = position.xy() - AnchorPoint();
  if (place == placement_.place && position.z == z_) return;
  placement_.place = place;
  z_ = position.z;
  MarkDirtyAndCallOwnMoved();
}

Vec3 Node::WorldPosition() const {
  float z = 0;
  for (const Node* n = this; n; n = n->parent_) z += n->z_;
  const Matrix& m = ToWorld();
  return {m.x0, m.y0, z};
}

void Node::SetWorldPosition(Vec3 position) {
  if (!parent_) return SetPosition(position);
  SetPosition({parent_->FromWorld() * position.xy(), position.z - parent_->WorldPosition().z});
}

void Node::SetScale(Vec3 scale) {
  if (scale == scale_) return;
  scale_ = scale;
  MarkDirtyAndCallOwnMoved();
}

void Node::SetRotation(Vec3 degrees) {
  if (degrees == rotation_) return;
  rotation_ = degrees;
  MarkDirtyAndCallOwnMoved();
}

void Node::SetPlacement(const Placement& anchors_and_size) {
  if (anchors_and_size == placement_) return;
  if (anchors_and_size.pivot != placement_.pivot)
    for (Node* child : children_) child->MarkDirty();
  placement_ = anchors_and_size;
  UpdateSize();
  MarkDirtyAndCallOwnMoved();
}

void Node::SetAnchors(Vec2 min, Vec2 max) {
  Placement p = placement_;
  p.anchor_min = min;
  p.anchor_max = max;
  SetPlacement(p);
}

void Node::SetPivot(Vec2 pivot) {
  Vec2 shift = (pivot - placement_.pivot) * size_;
  Matrix m = LocalMatrix();
  Vec2 position = m * shift;
  Placement p = placement_;
  p.pivot = pivot;
  SetPlacement(p);
  SetPosition(position);
}

Vec2 Node::size() const { return size_; }

void Node::SetSize(Vec2 actual_size) {
  Placement p = placement_;
  p.size += actual_size - size_;
  SetPlacement(p);
}

Rect Node::rect() const {
  return {-placement_.pivot.x * size_.x, -placement_.pivot.y * size_.y, size_.x, size_.y};
}

// Rotation around x and y is rendered as the flat picture of a turned card.
Matrix Node::LocalMatrix() const {
  Matrix m = Matrix::Compose(position().xy(), rotation_.z, scale_.xy());
  if (rotation_.x != 0 || rotation_.y != 0) {
    constexpr float radians = 3.14159265358979f / 180;
    float x = std::cos(rotation_.y * radians), y = std::cos(rotation_.x * radians);
    m.a *= x, m.c *= x, m.b *= y, m.d *= y;
  }
  return m;
}

const Matrix& Node::ToWorld() const {
  if (stale_) {
    world_ = parent_ ? parent_->ToWorld() * LocalMatrix() : LocalMatrix();
    stale_ = false;
  }
  return world_;
}

Rect Node::WorldRect() const {
  Rect r = rect();
  const Matrix& m = ToWorld();
  Vec2 corners[] = {m * r.min(), m * Vec2{r.right(), r.y}, m * Vec2{r.x, r.top()},
                    m * Vec2{r.right(), r.top()}};
  Vec2 low = corners[0], high = corners[0];
  for (Vec2 c : corners) {
    low = {std::min(low.x, c.x), std::min(low.y, c.y)};
    high = {std::max(high.x, c.x), std::max(high.y, c.y)};
  }
  return {low.x, low.y, high.x - low.x, high.y - low.y};
}

}  // namespace engine
