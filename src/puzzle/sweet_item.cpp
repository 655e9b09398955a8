/*
 * Gives a piece its look and animations, and replaces it by a piece of another kind. The
 * animations act on a child node, so the piece's own node keeps marking its place on the board.
 * The sprite name is derived from kind and colour, and must be refreshed when the colour changes.
 * A change of kind is requested through NextType and carried out by ChangeType, at once from
 * SetType or for the whole board from CheckAndChangeTypes. The change puts a new piece on the same
 * cell and returns the old node to the pool, so callers must go on with the new piece.
 */
#include "puzzle/sweet_item.h"

#include "engine/core/loop.h"
#include "engine/draw/canvas.h"
#include "engine/ui/tween.h"
#include "puzzle/effects.h"
#include "puzzle/level_manager.h"
#include "puzzle/puzzle_sound.h"
#include "puzzle/waits.h"
#include "services/core.h"
#include "state/resource_manager.h"

namespace ostravel {

FIELDS(SweetItem, Root)

void SweetItem::Wake() {
  static int made = 0;
  // Numbers start at 1, so color() gives colourless pieces -3, -4 and so on. These values match no
  // other piece and stay clear of -1, which means a random colour.
  instanceID = ++made;
  unhurt = clock::Now();
  picture = Node::Create("Sprite", node());
  picture->SetSize(node()->size());
  picture->Add<Image>();
}

// --- colour and picture

int SweetItem::color() const { return kind().colored ? COLOR : -2 - instanceID; }

void SweetItem::SetColor(int color) {
  // The colour must be set first, because GetSprite reads it. Wake must have created the picture
  // by then.
  COLOR = color;
  picture->Get<Image>()->SetSprite(Core::res()->Get<Sprite>(GetSprite()));
}

void SweetItem::GenColor(const Ref<ColorGenerator>& generator) {
  SetColor(generator->GenColor(square));
}

std::string SweetItem::GetSprite() const { return SpriteOf(currentType, COLOR); }

std::string SweetItem::SpriteOf(ItemsTypes type, int color) {
  // Colours count from 0 but names from 1: colour 0 gives "item_01". The goals of a level compare
  // these names too, so a change here also affects the counters.
  const std::string number = "_0" + std::to_string(color + 1);
  switch (type) {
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

Vec2 SweetItem::place() const { return node()->position().xy(); }
void SweetItem::SetPlace(Vec2 place) { node()->SetPosition(place); }

// Squeezes the picture and releases it: `progress` goes from 0 to 1.
static void SqueezePicture(Node& picture, float progress, float strength) {
  // The squeeze is 0 at both ends, so the picture returns to its normal shape. Halfway, with
  // strength 0.2, it is 0.2 * 1 * 0.75 = 0.15: the picture is 1.15 wide and 0.85 high.
  const float flat = strength * float(std::sin(progress * 3.14159f)) * (1 - progress / 2);
  picture.SetScale({1 + flat, 1 - flat, 1});
  picture.SetPosition(Vec2{0, -flat * picture.size().y / 2});  // keeps its lower edge in place
}

// The idle animation of a bonus piece, which hints at its effect.
static void SetIdlePose(Node& picture, ItemsTypes type, float progress) {
  // 18.85 is about six times pi, which gives three full swings that fade to nothing. `rise` is a
  // single half wave. Both end at 0, so each pose ends at rest.
  const float swing = float(std::sin(progress * 18.85f)) * (1 - progress);
  const float rise = float(std::sin(progress * 3.14159f));
  switch (type) {
    case ItemsTypes::HORIZONTAL_STRIPED:
      return picture.SetPosition(Vec2{swing * 0.1f, 0});
    case ItemsTypes::VERTICAL_STRIPED:
      return picture.SetPosition(Vec2{0, swing * 0.1f});
    case ItemsTypes::MARMALADE:  // flaps its wings
      picture.SetPosition(Vec2{0, rise * 0.09f});
      return picture.SetScale({1 - 0.28f * std::abs(swing), 1 + 0.05f * rise, 1});
    case ItemsTypes::MULTICOLOR:
      picture.SetScale(1 + 0.08f * rise);
      return picture.SetRotation(14 * swing);
    default:
      return SqueezePicture(picture, progress, 0.2f);
  }
}

void SweetItem::PlayAnimation(Motion motion) {
  Node* shown = picture.get();
  // Earlier animations of the picture are ended first, so that two of them don't set its scale and
  // position in turn.
  tween::Kill(shown, true);
  switch (motion) {
    case Motion::kAppear:
      shown->SetScale(0.2f);
      tween::Scale(shown, 1, 0.3f).Ease(Easing::kOutBack);
      break;
    case Motion::kLand:
      tween::Number(shown, 0, 1, 0.22f, [shown](float way) {
        SqueezePicture(*shown, way, 0.16f);
      }).Ease(Easing::kLinear);
      break;
    case Motion::kTip:
      tween::Number(shown, 0, 1, 0.9f, [shown](float way) {
        const float swing = float(std::sin(way * 18.85f)) * (1 - way);
        shown->SetRotation(9 * swing);
        shown->SetScale(1 + 0.1f * float(std::sin(way * 3.14159f)));
      }).Ease(Easing::kLinear);
      break;
    case Motion::kStir:
      // The kind is copied when the animation starts, so the function doesn't need the piece
      // itself.
      tween::Number(shown, 0, 1, 0.7f, [shown, type = currentType](float way) {
        SetIdlePose(*shown, type, way);
      }).Ease(Easing::kLinear);
      break;
    case Motion::kSwell:
      tween::Number(shown, 0, 1, 0.35f, [shown](float way) {
        // Growth is quadratic: 1.1 at half time and nearly 1.4 at the end. The last step sets the
        // scale to 0, which hides the picture.
        shown->SetScale(way < 1 ? 1 + 0.4f * way * way : 0);
        shown->SetRotation(way * 7 * float(std::sin(way * 60)));
      }).Ease(Easing::kLinear);
      break;
    case Motion::kVanish:
      tween::Scale(shown, 0.01f, 0.18f).Ease(Easing::kInBack);
      break;
  }
}

// --- state

bool SweetItem::CanMatch() const {
  // A piece that is moving or already being destroyed doesn't count, so a match consists of pieces
  // at rest.
  return Combinable() && kind().colored && !destroying && !falling && !switching;
}

// --- transformation

void SweetItem::SetType(ItemsTypes type, Callback<const Ptr<SweetItem>&> done, bool destroyBlock) {
  // This replaces a change that was requested earlier. If the change fails, `done` isn't called.
  NextType = type;
  ChangeType(done, false, destroyBlock);
}

bool SweetItem::ChangeType(Callback<const Ptr<SweetItem>&> done, bool spared, bool destroyBlock) {
  // The request is cleared before the checks, so it is used up even if the change fails.
  const ItemsTypes type = std::exchange(NextType, ItemsTypes::NONE);
  const Ptr<Square> at = square;
  // A piece that has left its cell, or whose cell holds another piece, must not create a new one
  // there.
  if (type == ItemsTypes::NONE || !at || at->item != Ptr<SweetItem>(this)) return false;
  const Ptr<SweetItem> piece = at->GenItem(false, type, COLOR);
  if (!piece) return false;  // no piece can be on this cell
  if (LevelManager::GetGameStatus() != GameState::PrepareGame)
    PuzzleSound::Play("appearStipedColorBomb");
  piece->SetPlace(place());
  effects::FlashAroundNewPiece(piece);
  if (spared) piece->ProtectFromMatch();
  if (destroyBlock) at->DestroyBlock();
  // The old piece may be reused from here on, so the remaining steps use only local values.
  ObjectPooler::Instance->PutBack(node());
  done(piece);
  return true;
}

void SweetItem::CheckAndChangeTypes() {
  // Outside play, requests aren't lost: NextType stays set until a later call.
  if (LevelManager::GetGameStatus() != GameState::Playing) return;
  for (const auto& piece : LevelManager::THIS->field()->GetItems())
    piece->ChangeType({}, true, true);
}

// A new bonus piece isn't destroyed by the match that has created it.
void SweetItem::ProtectFromMatch() {
  // While this flag is set, MarkToDestroyAndPickBonus passes over every match that contains the
  // piece.
  dontDestroyForThisCombine = true;
  sparedUntil = clock::Now() + 0.5;
}

}  // namespace ostravel
