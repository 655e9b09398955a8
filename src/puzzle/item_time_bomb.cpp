// A time bomb counts down with each turn. At 0 the stage is lost.
#include "puzzle/effects.h"
#include "puzzle/item_kinds.h"
#include "puzzle/level_manager.h"
#include "puzzle/puzzle_sound.h"
#include "services/core.h"
#include "state/resource_manager.h"
#include "ui/ui.h"

namespace ostravel {
namespace {

constexpr const char* kLabel = "BombTimer";

void ShowTimer(SweetItem& bomb) {
  Ptr<Node> label = bomb.node()->Child(kLabel);
  if (!label && Core::res()->HasPrefab(kLabel)) label = Core::res()->Instant(kLabel, bomb.node());
  if (!label) return;
  label->name = kLabel;
  UI::SetText(label->HereOrBelow<Text>(), std::to_string(bomb.timer));
}

struct TimeBomb : ItemKind {
  TimeBomb() { CombinableWithBonus = false; }
  void InitItem(SweetItem& bomb) const override {
    constexpr int kLeast = 10;
    bomb.timer = std::max(kLeast, bomb.field ? bomb.field->fieldData->bombTimer : 0);
    ShowTimer(bomb);
  }
  void Destroy(SweetItem& bomb, const Ptr<SweetItem>&) const override {
    PuzzleSound::Play("explosion");
    bomb.square->DestroyBlock();
    bomb.DestroyBehaviour();
  }
};

}  // namespace

const ItemKind& TimeBombKind() {
  static const TimeBomb kind;
  return kind;
}

void CountDownBombs(const FieldBoard& board) {
  for (const auto& piece : board.GetItems()) {
    if (piece->currentType != ItemsTypes::TimeBomb) continue;
    piece->timer--;
    ShowTimer(*piece);
  }
}

}  // namespace ostravel
