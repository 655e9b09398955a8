// What pieces still lack: each body moves to its own file when it is written.
#include "puzzle/level_manager.h"
#include "puzzle/waits.h"

namespace ostravel {

FIELDS(SweetItem, Root)
FIELDS(DestroyingPipeline, Root)
FIELDS(ObjectPooler, Root)

Ptr<SweetItem> SweetItem::usedItem;
int ColorGenerator::GenColor(const Ptr<Square>&, int, int, bool) { return 0; }
int SweetItem::color() const { return -1; }
void SweetItem::SetColor(int) {}
void SweetItem::InitItem() {}
void SweetItem::GenColor(const Ref<ColorGenerator>&) {}
void SweetItem::SetType(ItemsTypes, Callback<const Ptr<SweetItem>&>, bool) {}
void SweetItem::ChangeType(Callback<const Ptr<SweetItem>&>, bool, bool) {}
void SweetItem::CheckAndChangeTypes() {}
void SweetItem::CheckPlusFive() {}
void SweetItem::Hide(bool) {}
void SweetItem::HideSprites(bool) {}
void SweetItem::PlayAnimation(const char*) {}
void SweetItem::OnNextMove() {}
Vec2 SweetItem::place() const { return {}; }
void SweetItem::SetPlace(Vec2) {}
void SweetItem::SwitchDirection(Vec2) {}
void SweetItem::ResetDrag() {}
bool SweetItem::IsSwitchBonus() const { return false; }
List<Ref<Combine>> SweetItem::GetMatchesAround() { return {}; }
void SweetItem::DirectionAnimation(Handler) {}
void SweetItem::CheckSquareBelow() {}
void SweetItem::ReplaceCurrentSquareToFalling(const Ptr<Square>&) {}
void SweetItem::StartFalling() {}

Wait FixedStep() { return NextFrame(); }
Wait WaitForListNull(const List<Ptr<Node>>&) { return NextFrame(); }
Wait WaitForNextMove() { return NextFrame(); }
Wait WaitWhileFall() { return NextFrame(); }
Wait WaitWhileCollect() { return NextFrame(); }
Wait WaitWhileDestroying() { return NextFrame(); }
Ptr<ObjectPooler> ObjectPooler::Instance;
void ObjectPooler::Wake() { Instance = this; }
Ptr<Node> ObjectPooler::GetPooledObject(const std::string&, bool) { return nullptr; }
void ObjectPooler::PutBack(const Ptr<Node>&) {}
void ObjectPooler::HideObjects(const std::string&) {}
void ObjectPooler::DestroyObjects(const std::string&) {}

}  // namespace ostravel
