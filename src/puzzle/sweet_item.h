// A piece of the puzzle: its colour and kind, how it is swapped and falls, how it goes off.
#pragma once

#include "puzzle/field_board.h"

namespace ostravel {

class Combine;

// Draws colours for new pieces and avoids ready matches where it can.
class ColorGenerator : public Record {
 public:
  virtual int GenColor(const Ptr<Square>& square);
};

// What the kinds of pieces do differently. Each kind has one ItemKind.
class ItemKind {
 public:
  virtual ~ItemKind() = default;
  bool Combinable = true;           // takes part in runs of its colour, and in pairs of bonuses
  bool CombinableWithBonus = true;  // reacts when it is swapped with a bonus piece
  bool DestroyByNeighbour = false;
  bool ActivateByExplosion = true;
  bool colored = true;
  // The effect of `item1` when it goes off. `item2` is the partner when a swap set it off.
  virtual void Destroy(SweetItem& item1, const Ptr<SweetItem>& item2) const = 0;
  // Called after a swap in which the player dragged `item1`.
  virtual void Check(SweetItem& item1, const Ptr<SweetItem>& item2) const;
  virtual void InitItem(SweetItem&) const {}
  virtual void OnStopFall(SweetItem&) const {}
};

class SweetItem : public Component {
 public:
  Ptr<Square> square;
  Ptr<FieldBoard> field;
  Ptr<Node> picture;       // moves by itself: the object keeps its place
  bool falling = false;    // towards its square
  bool switching = false;  // changes places with another piece
  double unhurt = 0;       // when the piece was last seen intact
  bool dragThis = false;
  Vec2 mousePos;                   // where the finger came down
  Ptr<Component> marmaladeTarget;  // the flyer that has chosen this piece
  ItemsTypes currentType = ItemsTypes::NONE;
  ItemsTypes NextType = ItemsTypes::NONE;  // the kind that the piece turns into
  bool destroying = false, destroyNext = false, destroySequenceStarted = false;
  bool tutorialItem = false;               // the level's author has put the piece there
  bool dontDestroyForThisCombine = false;  // a match has just made this piece
  Ptr<SweetItem> explodedItem;             // what destroyed this one
  int timer = 0;                           // of a time bomb: turns left

  int instanceID = 0;
  int COLOR = 0;
  int color() const;  // for a colourless piece a number that no other piece has
  void SetColor(int color);
  const ItemKind& kind() const;
  bool Combinable() const { return kind().Combinable; }
  bool CombinableWithBonus() const { return kind().CombinableWithBonus; }
  bool CanMatch() const;  // stands still and has a colour that counts
  bool Explodable() const { return kind().ActivateByExplosion; }

  // --- life
  void GenColor(const Ref<ColorGenerator>& generator);
  void SetType(ItemsTypes type, Callback<const Ptr<SweetItem>&> done = {},
               bool destroyBlock = true);
  // Turns the piece into its NextType, if set: a new piece takes its place. False when nothing
  // changed.
  bool ChangeType(Callback<const Ptr<SweetItem>&> done = {}, bool dontDestroyForThisCombine = false,
                  bool destroyBlock = true);
  static void CheckAndChangeTypes();
  enum class Motion : uint8_t { kAppear, kLand, kTip, kStir, kSwell, kVanish };
  void PlayAnimation(Motion motion);
  std::string GetSprite() const;  // the name of its picture: "item_01"
  static std::string SpriteOf(ItemsTypes type, int color);
  Vec2 place() const;  // in the board's own units
  void SetPlace(Vec2 place);

  // --- swapped, and falling
  void SwitchDirection(Vec2 delta);  // against the finger
  // Whether both pieces go off when they are swapped, though nothing matches.
  bool IsSwitchBonus(const SweetItem& other) const;
  List<Ref<Combine>> GetMatchesAround();
  void DirectionAnimation(Handler done);
  void CheckSquareBelow();
  void ReplaceCurrentSquareToFalling(const Ptr<Square>& to);
  void StartFalling();  // the piece falls into its cell from above
  void Arrive();        // at once
  void Wake() override;
  void Frame() override;

  // --- going off
  void DestroyItem(const Ptr<SweetItem>& explodedItem = nullptr);
  void StopDestroy();
  void SmoothDestroy();
  void DestroyBehaviour();  // takes the piece off the board, back to the pool

 private:
  float speed = 0, fallen = 0;
  double began = 0, landed = 0, sparedUntil = 0;  // when
  List<Waypoint> way;
  void Spare();
  void Set();
  void Fall(float seconds);
  void Land();
  void MatchWhereLanded();
  Ptr<SweetItem> Ahead() const;  // the next piece down the fall chain
  float Room(Vec2 direction);
  Sequence GoOff();
};

}  // namespace ostravel
