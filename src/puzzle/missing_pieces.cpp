// What pieces still lack: each body moves to its own file when it is written.
#include "engine/draw/canvas.h"
#include "puzzle/level_manager.h"
#include "puzzle/waits.h"
#include "services/core.h"
#include "services/resource_manager.h"

namespace ostravel {

FIELDS(SweetItem, Root)
FIELDS(DestroyingPipeline, Root)
FIELDS(ObjectPooler, Root)

Ptr<SweetItem> SweetItem::usedItem;
int SweetItem::color() const { return kind().colored ? COLOR : -2 - instanceID; }
void SweetItem::SetColor(int color) {
  COLOR = color;
  node()->GetOrAdd<Image>()->SetSprite(Core::res()->Get<Sprite>(GetSprite()));
}
std::string SweetItem::GetSprite() const {
  const std::string number = "_0" + std::to_string(COLOR + 1);
  switch (currentType) {
    case ItemsTypes::NONE:
      return "item" + number;
    case ItemsTypes::MULTICOLOR:
      return "multicolor";
    case ItemsTypes::MARMALADE:
      return "marmalade" + number;
    case ItemsTypes::PACKAGE:
      return "package" + number;
    case ItemsTypes::VERTICAL_STRIPED:
      return "striped_v" + number;
    case ItemsTypes::HORIZONTAL_STRIPED:
      return "striped_h" + number;
    case ItemsTypes::INGREDIENT:
      return "ingredient" + number;
    case ItemsTypes::SPIRAL:
      return "spiral";
    case ItemsTypes::TimeBomb:
      return "timebomb" + number;
  }
  return "";
}
bool SweetItem::CanMatch() const {
  return Combinable() && kind().colored && !destroying && !falling;
}
void SweetItem::InitItem() {}
void SweetItem::GenColor(const Ref<ColorGenerator>& generator) {
  SetColor(generator->GenColor(square));
}
void SweetItem::SetType(ItemsTypes, Callback<const Ptr<SweetItem>&>, bool) {}
void SweetItem::ChangeType(Callback<const Ptr<SweetItem>&>, bool, bool) {}
void SweetItem::CheckAndChangeTypes() {}
void SweetItem::CheckPlusFive() {}
void SweetItem::Hide(bool) {}
void SweetItem::HideSprites(bool) {}
void SweetItem::PlayAnimation(const char*) {}
void SweetItem::OnNextMove() {}
Vec2 SweetItem::place() const { return node()->position().xy(); }
void SweetItem::SetPlace(Vec2 place) { node()->SetPosition(place); }
void SweetItem::SwitchDirection(Vec2) {}
void SweetItem::ResetDrag() {}
bool SweetItem::IsSwitchBonus(const SweetItem& other) const {
  auto is = [&](ItemsTypes type) { return currentType == type || other.currentType == type; };
  if (is(ItemsTypes::INGREDIENT) || is(ItemsTypes::SPIRAL)) return false;
  if (is(ItemsTypes::MULTICOLOR)) return true;
  return !is(ItemsTypes::NONE) && Combinable() && other.Combinable() && CombinableWithBonus() &&
         other.CombinableWithBonus();
}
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
Ptr<Node> ObjectPooler::GetPooledObject(const std::string& tag, bool) {
  static int made = 0;
  const Ptr<Node> object = Node::Create(tag);
  object->SetSize({FieldBoard::squareWidth, FieldBoard::squareHeight});
  const Ptr<SweetItem> piece = object->Add<SweetItem>();
  piece->instanceID = ++made;
  for (int type = 0; type <= int(ItemsTypes::TimeBomb); type++)
    if (tag == NameOf(ItemsTypes(type))) piece->currentType = ItemsTypes(type);
  return object;
}
void ObjectPooler::PutBack(const Ptr<Node>&) {}
void ObjectPooler::HideObjects(const std::string&) {}
void ObjectPooler::DestroyObjects(const std::string&) {}

}  // namespace ostravel
