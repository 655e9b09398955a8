// What pieces still lack: each body moves to its own file when it is written.
#include "engine/core/loop.h"
#include "engine/core/random.h"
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
// A piece whose kind isn't colored gets a negative value made from its instanceID: number 3 gives
// -5. So two such pieces don't compare as the same color, and neither equals a COLOR of 0 or more.
int SweetItem::color() const { return kind().colored ? COLOR : -2 - instanceID; }
// COLOR must be stored first, because GetSprite builds the picture's name from it.
void SweetItem::SetColor(int color) {
  COLOR = color;
  node()->GetOrAdd<Image>()->SetSprite(Core::res()->Get<Sprite>(GetSprite()));
}
std::string SweetItem::GetSprite() const {
  // COLOR counts from 0 and the pictures from 1, so COLOR 2 of a plain piece gives "item_03".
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
// A piece that is falling or being destroyed doesn't match, even if its color fits.
bool SweetItem::CanMatch() const {
  return Combinable() && kind().colored && !destroying && !falling;
}
void SweetItem::InitItem() {}
void SweetItem::GenColor(const Ref<ColorGenerator>& generator) {
  SetColor(generator->GenColor(square));
}
void SweetItem::SetType(ItemsTypes type, Callback<const Ptr<SweetItem>&> done, bool destroyBlock) {
  NextType = type;
  ChangeType(done, false, destroyBlock);
}
// The piece isn't altered but replaced: the square generates a new one with the same COLOR. If
// NextType is NONE, nothing happens and done isn't called. The exchange clears NextType before the
// new piece is made, so one request can't be carried out twice. PutBack destroys this piece's
// node, so after it only the new piece may be used.
void SweetItem::ChangeType(Callback<const Ptr<SweetItem>&> done, bool spared, bool destroyBlock) {
  if (NextType == ItemsTypes::NONE) return;
  const Ptr<SweetItem> piece =
      square->GenItem(false, std::exchange(NextType, ItemsTypes::NONE), COLOR);
  piece->dontDestroyForThisCombine = spared;
  if (destroyBlock) piece->square->DestroyBlock();
  ObjectPooler::Instance->PutBack(node());
  done(piece);
}
// Only pieces with a NextType waiting are replaced. The new ones are marked as spared, and the
// blocks of their squares are destroyed.
void SweetItem::CheckAndChangeTypes() {
  for (const auto& piece : LevelManager::THIS->field()->GetItems())
    piece->ChangeType({}, true, true);
}
void SweetItem::CheckPlusFive() {}
void SweetItem::Hide(bool) {}
void SweetItem::HideSprites(bool) {}
void SweetItem::PlayAnimation(const char*) {}
void SweetItem::OnNextMove() {}
Vec2 SweetItem::place() const { return node()->position().xy(); }
void SweetItem::SetPlace(Vec2 place) { node()->SetPosition(place); }
static void Exchange(const Ptr<SweetItem>& a, const Ptr<SweetItem>& b) {
  // Both squares are read before either SetItem, so the second call doesn't depend on what the
  // first did to the pieces.
  const Ptr<Square> from = a->square, to = b->square;
  from->SetItem(b);
  to->SetItem(a);
}
static Sequence MoveBoth(Ptr<SweetItem> a, Ptr<SweetItem> b) {
  const Vec2 from = a->place(), to = b->place();
  const double start = clock::Now();
  for (float t = 0; t < 1;) {
    co_await NextFrame();
    // The move takes 0.2 seconds: after 0.1 seconds t is 0.5. The limit of 1 makes both pieces end
    // exactly on their places, even after a slow frame.
    t = std::min(1.f, float(clock::Now() - start) * 5);
    a->SetPlace(from + (to - from) * t);
    b->SetPlace(to + (from - to) * t);
  }
}
static Sequence Switching(Ptr<SweetItem> a, Ptr<SweetItem> b) {
  const auto& levels = LevelManager::THIS;
  // The squares are exchanged before the animation, because GetMatchesAround has to see the new
  // arrangement.
  Exchange(a, b);
  List<Ref<Combine>> combines = a->GetMatchesAround();
  for (const auto& combine : b->GetMatchesAround()) combines.Add(combine);
  co_await MoveBoth(a, b);
  // A switch without a match or a bonus is undone and animated back. It returns before the limit
  // and moveID change, so it costs no move.
  if (combines.empty() && !a->IsSwitchBonus(*b)) {
    Exchange(a, b);
    co_await MoveBoth(a, b);
    a->ResetDrag();
    co_return;
  }
  levels->levelData->limit--;
  levels->moveID++;
  levels->InitTurn();
  a->kind().Check(*a, b);
  List<Ptr<SweetItem>> pieces;
  // The special piece that a combine earns appears where the player moved: at a if the combine
  // contains it, otherwise at b.
  for (const auto& combine : combines) {
    (combine->items.Contains(a) ? a : b)->NextType = combine->nextType;
    for (const auto& piece : combine->items) pieces.Add(piece);
  }
  levels->FindMatches();
  levels->CountDestoryItemColor(pieces);
  co_await WaitWhileDestroyPipeline(pieces);
}
// Only the longer axis of delta counts, and its sign is reversed: {3, -1} gives the way {-1, 0},
// and {1, -2} gives {0, 1}. Equal lengths count as vertical.
void SweetItem::SwitchDirection(Vec2 delta) {
  const bool across = std::abs(delta.x) > std::abs(delta.y);
  const Vec2 way = across ? Vec2{delta.x > 0 ? -1.f : 1.f, 0} : Vec2{0, delta.y > 0 ? -1.f : 1.f};
  const Ptr<Square> next = square->GetNeighbor(way);
  if (!next || !next->item || !next->CanGoOut() || !square->CanGoOut()) return;
  // Dragging is blocked before the sequence starts, so that no other switch begins during it.
  // After a failed switch, ResetDrag allows it again.
  LevelManager::THIS->SetDragBlocked(true);
  LevelManager::THIS->Run(Switching(this, next->item));
}
void SweetItem::ResetDrag() {
  dragThis = false;
  LevelManager::THIS->SetDragBlocked(false);
}
// The order of the tests matters: an ingredient or a spiral rules out a bonus even beside a
// multicolor piece, while a multicolor piece accepts a plain one. Otherwise both pieces must be
// special and combinable.
bool SweetItem::IsSwitchBonus(const SweetItem& other) const {
  auto is = [&](ItemsTypes type) { return currentType == type || other.currentType == type; };
  if (is(ItemsTypes::INGREDIENT) || is(ItemsTypes::SPIRAL)) return false;
  if (is(ItemsTypes::MULTICOLOR)) return true;
  return !is(ItemsTypes::NONE) && Combinable() && other.Combinable() && CombinableWithBonus() &&
         other.CombinableWithBonus();
}
void SweetItem::DirectionAnimation(Handler) {}
void SweetItem::CheckSquareBelow() {
  square->CheckFallOut();
  if (falling || !square->CanGoOut()) return;
  // Sideways falls are tried only if CheckFallOut didn't start a fall. With the direction {0, -1},
  // side is {-1, 0}, so the ways are {-1, -1} and then {1, -1}.
  const Vec2 down = square->direction, side{down.y, -down.x};
  for (Vec2 way : {down + side, down - side}) {
    const Ptr<Square> next = square->GetNeighbor(way);
    // A square that a piece above can still fill is left to that piece.
    if (!next || !next->IsFree() || next->item || next->IsItemAbove()) continue;
    if (next->linkedEnterSquare && !next->IsBlockAbove()) continue;
    return ReplaceCurrentSquareToFalling(next);
  }
}
void SweetItem::ReplaceCurrentSquareToFalling(const Ptr<Square>& to) {
  // The old square is remembered and emptied before the new one takes the piece, so the piece
  // isn't the item of two squares at once.
  previousSquare = square;
  square->SetItem(nullptr);
  to->SetItem(this);
  StartFalling();
}
void SweetItem::StartFalling() {
  falling = true;
  LevelManager::THIS->FindMatches();
}
void SweetItem::FixedFrame() {
  if (dontDestroyForThisCombine && random::Range(0, 25) == 0) dontDestroyForThisCombine = false;
  // A piece that its square no longer holds must not move or claim another square.
  if (!square || square->item != Ptr<SweetItem>(this)) return;
  if (!falling && !destroying && !LevelManager::THIS->DragBlocked()) CheckSquareBelow();
  // This second check lets pieces fall while matches are being handled, when dragging may be
  // blocked.
  if (!falling && !destroying && LevelManager::THIS->findMatchesStarted) CheckSquareBelow();
  if (!falling || LevelManager::THIS->StopFall()) return;
  const Vec2 way = square->place() - place();
  constexpr float kStep = 0.2f;
  // A step is at most 0.2 long, and the last one lands exactly: a distance of 0.5 takes steps of
  // 0.2, 0.2 and 0.1. The comparison also prevents a division by a length of 0.
  SetPlace(way.Length() <= kStep ? square->place() : place() + way * (kStep / way.Length()));
  // falling is cleared first, because CheckSquareBelow starts no sideways fall for a falling
  // piece.
  if (way.Length() <= kStep) falling = false, CheckSquareBelow();
}

Wait FixedStep() { return NextFrame(); }
Wait WaitForListNull(const List<Ptr<Node>>&) { return NextFrame(); }
Wait WaitForNextMove() { return NextFrame(); }
Wait WaitWhileFall() {
  return Until([] {
    for (const auto& piece : LevelManager::THIS->field()->GetItems())
      if (piece->falling) return false;
    return true;
  });
}
Wait WaitWhileCollect() { return NextFrame(); }
Wait WaitWhileDestroying() {
  return Until([] { return !LevelManager::THIS->field()->DestroyingItemsExist(); });
}
Ptr<ObjectPooler> ObjectPooler::Instance;
void ObjectPooler::Wake() { Instance = this; }
// Each call makes a new node with its own number from 1 up, on which color() relies. A tag that
// names no type leaves currentType at its default.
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
void ObjectPooler::PutBack(const Ptr<Node>& object) { object->Destroy(); }
void ObjectPooler::HideObjects(const std::string&) {}
void ObjectPooler::DestroyObjects(const std::string&) {}

}  // namespace ostravel
