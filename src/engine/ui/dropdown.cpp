#include "engine/ui/widgets.h"

namespace engine {

FIELDS(Dropdown, Touchable, OnChange, label)

void Dropdown::SetOptions(List<std::string> options) {
  Close();
  options_ = std::move(options);
  selected_ = std::clamp(selected_, 0, std::max(0, options_.Count() - 1));
  Show();
}

void Dropdown::Select(int index) {
  if (index == selected_ || index < 0 || index >= options_.Count()) return;
  selected_ = index;
  Show();
  OnChange(index);
}

void Dropdown::Show() {
  if (label) label->SetText(options_.Get(selected_));
}

void Dropdown::OnUp(const Touch&, bool inside) {
  if (inside) IsOpen() ? Close() : Open();
}

void Dropdown::Open() {
  Close();
  Node* root = nullptr;
  for (Node* n = node(); n; n = n->parent())
    if (n->Get<Canvas>()) root = n;
  if (!root || options_.empty()) return;

  Node* cover = Node::Create("DropdownList", root);  // a tap beside the options closes them
  cover->SetAnchors({0, 0}, {1, 1});
  cover->Add<TouchArea>();
  cover->Add<Button>()->OnClick.Add({this, &Dropdown::Close});
  list_ = cover;

  Rect face = node()->WorldRect();
  face.h *= 0.95f;  // so that their borders overlap
  const bool up = face.y - face.h * float(options_.Count()) < root->WorldRect().y;
  for (int i = 0; i < options_.Count(); i++) {
    Node* row = node()->Clone(cover);
    auto* copy = row->Get<Dropdown>();
    if (copy->label) {
      copy->label->SetText(options_[i]);
      for (Node* child : row->children())
        if (!copy->label->node()->IsSameOrBelow(child)) child->Destroy();
    }
    copy->Destroy();
    row->SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
    row->SetSize(node()->size());
    float steps = up ? float(options_.Count() - i) : float(-i - 1);
    row->SetWorldPosition(node()->WorldPosition() + Vec3(0, steps * face.h));
    row->GetOrAdd<Button>()->OnClick.Add({this, [this, i] {
                                            Close();
                                            Select(i);
                                          }});
  }
}

void Dropdown::Close() {
  if (list_) list_->Destroy();
  list_ = nullptr;
}

}  // namespace engine
