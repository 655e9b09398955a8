#include "engine/core/behind.h"

#include "engine/core/loop.h"

namespace engine {

static List<Ptr<Node>>& Hidden() {
  static auto* hidden = new List<Ptr<Node>>;  // objects may outlive everything
  return *hidden;
}

void behind::Set(const List<Ptr<Node>>& subtrees) { Hidden() = subtrees; }

bool behind::Has(const Node* node) {
  const auto& hidden = Hidden();
  if (hidden.empty()) return false;
  for (; node; node = node->parent())
    for (const Ptr<Node>& top : hidden)
      if (top.get() == node) return true;
  return false;
}

void behind::Redraw(const Node* node) {
  if (!Has(node)) loop::Redraw();
}

}  // namespace engine
