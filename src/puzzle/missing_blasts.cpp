// What bonus pieces still lack: each body moves to its own file when it is written.
#include "puzzle/level_manager.h"
#include "puzzle/waits.h"

namespace ostravel {
namespace {

struct Plain : ItemKind {
  void Destroy(SweetItem& piece, const Ptr<SweetItem>&) const override { piece.DestroyBehaviour(); }
};

}  // namespace

void ItemKind::Check(SweetItem&, const Ptr<SweetItem>&) const {}
const ItemKind& SweetItem::kind() const {
  static const Plain plain;
  return plain;
}
void SweetItem::DestroyItem(bool, bool, const Ptr<SweetItem>&, bool) {}
void SweetItem::StopDestroy() {}
void SweetItem::SmoothDestroy() {}
void SweetItem::DestroyBehaviour() {}

Ptr<DestroyingPipeline> DestroyingPipeline::THIS;
void DestroyingPipeline::Wake() { THIS = this; }
void DestroyingPipeline::DestroyItems(const List<Ptr<SweetItem>>&, DestroyDelays, Callback<>) {}
Wait WaitWhileDestroyPipeline(const List<Ptr<SweetItem>>&, DestroyDelays) { return NextFrame(); }

void LevelManager::StripedShow(const Ptr<SweetItem>&, bool) {}
void LevelManager::ShowPopupScore(int64_t, Vec2, int) {}

}  // namespace ostravel
