// Copies live objects. References within the copied subtree lead to the copies.

namespace engine {
namespace {

using Twins = std::unordered_map<const Object*, Object*>;

void RelinkToCopies(void* field, const Type& type, const Twins& copies) {
  if (type.kind == Kind::kLink) {
    auto it = copies.find(type.target(field));
    if (it != copies.end()) type.point(field, it->second);
  } else if (type.kind == Kind::kList && type.item->kind == Kind::kLink) {
    for (size_t i = 0; i < type.count(field); i++)
      RelinkToCopies(type.at(field, i), *type.item, copies);
  } else if (type.kind == Kind::kMap && type.item->kind == Kind::kLink) {
    type.each(field, [&](const std::string&, const void* entry) {
      RelinkToCopies(const_cast<void*>(entry), *type.item, copies);
    });
  }
}

}  // namespace

struct Node::Copies {
  Twins of;
  std::vector<std::pair<const Component*, Component*>> components;
};

Node* Node::CopyTree(Node* parent, Copies& copies) const {
  Node* copy = Create(name, parent);
  copies.of[this] = copy;
  copy->tag = tag;
  copy->layer = layer;
  copy->active_ = active_;
  copy->z_ = z_;
  copy->scale_ = scale_;
  copy->rotation_ = rotation_;
  copy->SetPlacement(placement_);
  for (const Component* c : components_) {
    Component* twin = copy->Add(*c->type_);
    copies.of[c] = twin;
    copies.components.emplace_back(c, twin);
    twin->enabled_ = c->enabled_;
    for (const Field* f : c->type_->AllFields())
      if (f->copy) f->copy(f->In(twin), f->In(c));
  }
  for (const Node* child : children_)
    if (!child->destroyed_) child->CopyTree(copy, copies);
  return copy;
}

Node* Node::Clone(Node* parent) const {
  WakeLater whole_copy;
  Copies copies;
  Node* copy = CopyTree(parent, copies);
  for (auto [original, twin] : copies.components) {
    for (const Field* f : twin->type_->AllFields())
      RelinkToCopies(f->In(twin), *f->type, copies.of);
    Guarded(twin->type_->name, [&, from = original, to = twin] { to->CopyFrom(*from); });
  }
  return copy;
}

}  // namespace engine
