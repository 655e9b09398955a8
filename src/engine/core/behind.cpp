#include "engine/core/behind.h"

#include "engine/core/loop.h"

namespace engine {
namespace {

struct CoveredScene {
  List<Ptr<Node>> subtrees, live;
  bool seen = false, changed = false;
  double since = 0, touched = 0;
};

CoveredScene& CoveredSceneState() {
  // Never destroyed, since objects may be destroyed very late.
  static auto* scene = new CoveredScene;
  return *scene;
}

// True if there was no input for a while.
bool HadNoInputLately() {
  constexpr double kPatience = 6;
  return clock::RealNow() > CoveredSceneState().touched + kPatience;
}

bool IsInAny(const Node* node, const List<Ptr<Node>>& tops) {
  if (tops.empty()) return false;
  for (; node; node = node->parent())
    for (const Ptr<Node>& top : tops)
      if (top.get() == node) return true;
  return false;
}

const bool hooked = [] {
  auto renew = [] {
    if (behind::NeedsRedraw()) loop::Redraw();
  };
  loop::On(Phase::kLayout, "behind", renew, 1);
  return true;
}();

}  // namespace

void behind::Set(const List<Ptr<Node>>& subtrees, bool seen) {
  CoveredScene& now = CoveredSceneState();
  now.subtrees = subtrees;
  now.seen = seen;
  now.changed = false;
  now.since = clock::RealNow();
}

bool behind::Has(const Node* node) { return IsInAny(node, CoveredSceneState().subtrees); }

bool behind::NeedsRedraw() {
  const double often = HadNoInputLately() ? 5 : 1;
  return CoveredSceneState().changed && clock::RealNow() >= CoveredSceneState().since + often;
}

void behind::Redraw(const Node* node) {
  CoveredScene& now = CoveredSceneState();
  // Changes of a hidden page, such as a clock, are only rendered when the page is shown.
  if (node && node->parent() && !node->parent()->ActiveInTree()) return;
  if (!Has(node)) return loop::Redraw();
  if (!now.seen) return;
  now.changed = true;
  if (IsInAny(node, now.live)) now.since = -1;
}

bool behind::IsInIdleFrontWindow(const Node* animated) {
  return !CoveredSceneState().subtrees.empty() && HadNoInputLately() && !Has(animated);
}

void behind::RecordInputTime() { CoveredSceneState().touched = clock::RealNow(); }

void behind::ExemptFromThrottle(Node* node) {
  List<Ptr<Node>>& live = CoveredSceneState().live;
  std::erase_if(live, [](const Ptr<Node>& one) { return !one; });
  live.Add(node);
}

}  // namespace engine
