// What bonus pieces still lack: each body moves to its own file when it is written.
#include "puzzle/level_manager.h"
#include "puzzle/waits.h"

namespace ostravel {
namespace {

struct Plain : ItemKind {
  void Destroy(SweetItem& piece, const Ptr<SweetItem>&) const override {
    piece.square->DestroyBlock();
    piece.DestroyBehaviour();
  }
};

}  // namespace

void ItemKind::Check(SweetItem&, const Ptr<SweetItem>&) const {}
const ItemKind& SweetItem::kind() const {
  static const std::vector<Plain> kinds = [] {
    std::vector<Plain> all(size_t(ItemsTypes::TimeBomb) + 1);
    auto of = [&](ItemsTypes type) -> Plain& { return all[size_t(type)]; };
    of(ItemsTypes::MULTICOLOR).colored = false;
    for (ItemsTypes type : {ItemsTypes::INGREDIENT, ItemsTypes::SPIRAL})
      of(type).colored = of(type).Combinable = false;
    of(ItemsTypes::SPIRAL).DestroyByNeighbour = true;
    of(ItemsTypes::TimeBomb).CombinableWithBonus = false;
    return all;
  }();
  return kinds[size_t(currentType)];
}
static Sequence GoOff(Ptr<SweetItem> piece) {
  co_await NextFrame();
  piece->kind().Destroy(*piece, nullptr);
}
void SweetItem::DestroyItem(bool, bool, const Ptr<SweetItem>&, bool) {
  if (!node()->ActiveInTree() || destroying || !Explodable()) return;
  if (square->type == SquareTypes::WireBlock) {
    square->DestroyBlock();
    return StopDestroy();
  }
  if (dontDestroyForThisCombine) return StopDestroy();
  destroying = true;
  LevelManager::THIS->FindMatches();
  LevelManager::THIS->AddScore(color());
  LevelData::THIS->CheckItems({this});
  Run(GoOff(this));
}
void SweetItem::StopDestroy() { destroying = destroyNext = destroySequenceStarted = false; }
void SweetItem::SmoothDestroy() { DestroyBehaviour(); }
void SweetItem::DestroyBehaviour() {
  if (ChangeType({}, true, false)) return;
  if (square && square->item == Ptr<SweetItem>(this)) square->SetItem(nullptr);
  ObjectPooler::Instance->PutBack(node());
}

FIELDS(DestroyingPipeline, Root)
Ptr<DestroyingPipeline> DestroyingPipeline::THIS;
void DestroyingPipeline::Wake() { THIS = this; }
void DestroyingPipeline::DestroyItems(const List<Ptr<SweetItem>>&, DestroyDelays, Callback<>) {}
Wait WaitWhileDestroyPipeline(const List<Ptr<SweetItem>>& pieces, DestroyDelays) {
  for (const auto& piece : pieces) piece->DestroyItem(true);
  return NextFrame();
}

void LevelManager::StripedShow(const Ptr<SweetItem>&, bool) {}
void LevelManager::ShowPopupScore(int64_t, Vec2, int) {}

}  // namespace ostravel
