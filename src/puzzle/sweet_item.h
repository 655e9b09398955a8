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

// What each kind of piece does differently; one made for every kind.
class ItemKind {
 public:
  virtual ~ItemKind() = default;
  bool Combinable = true;           // takes part in runs of its colour, and in pairs of bonuses
  bool CombinableWithBonus = true;  // reacts when it is swapped with a bonus piece
  bool DestroyByNeighbour = false;
  bool ActivateByExplosion = true;
  bool colored = true;
  // Its own effect. `item2` is the partner when a swap set it off.
  virtual void Destroy(SweetItem& item1, const Ptr<SweetItem>& item2) const = 0;
  // It was swapped: `item1` was dragged.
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
  bool switching = false;  // it changes places with another one
  double unhurt = 0;       // when it was last seen so
  bool dragThis = false;
  Vec2 mousePos;                   // where the finger came down
  Ptr<Component> marmaladeTarget;  // the flyer that has chosen this piece
  ItemsTypes currentType = ItemsTypes::NONE;
  ItemsTypes NextType = ItemsTypes::NONE;  // what it turns into
  bool destroying = false, destroyNext = false, destroySequenceStarted = false;
  bool tutorialItem = false;               // the level's author has put it there
  bool dontDestroyForThisCombine = false;  // a match has just made it
  Ptr<SweetItem> explodedItem;             // what destroyed this one
  int timer = 0;                           // of a time bomb: turns left

  int instanceID = 0;
  int COLOR = 0;
  int color() const;  // of a colourless piece: one that no other has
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
  // Into its next type, if it has one: another piece takes its place. False where nothing changed.
  bool ChangeType(Callback<const Ptr<SweetItem>&> done = {}, bool dontDestroyForThisCombine = false,
                  bool destroyBlock = true);
  static void CheckAndChangeTypes();
  enum class Motion : uint8_t { kAppear, kLand, kTip, kStir, kSwell, kVanish };
  void PlayAnimation(Motion motion);
  std::string GetSprite() const;  // the name of its picture: "item_01"
  static std::string SpriteOf(ItemsTypes type, int color);
  Vec2 place() const;             // in the board's own units
  void SetPlace(Vec2 place);

  // --- swapped, and falling
  void SwitchDirection(Vec2 delta);                  // against the finger
  bool IsSwitchBonus(const SweetItem& other) const;  // they go off though nothing matches
  List<Ref<Combine>> GetMatchesAround();
  void DirectionAnimation(Handler done);
  void CheckSquareBelow();
  void ReplaceCurrentSquareToFalling(const Ptr<Square>& to);
  void StartFalling();  // into its cell, from above
  void Arrive();        // at once
  void Wake() override;
  void Frame() override;

  // --- going off
  void DestroyItem(const Ptr<SweetItem>& explodedItem = nullptr);
  void StopDestroy();
  void SmoothDestroy();
  void DestroyBehaviour();  // takes it off the board, back to the pool

 private:
  float speed = 0, fallen = 0;
  double began = 0, landed = 0, sparedUntil = 0;  // when
  List<Waypoint> way;
  void Spare();
  void Set();
  void Fall(float seconds);
  void Land();
  void MatchWhereLanded();
  Ptr<SweetItem> Ahead() const;  // the next one down the chain
  float Room(Vec2 direction);
  Sequence GoOff();
};

}  // namespace ostravel
