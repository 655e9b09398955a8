// A piece of the puzzle: its colour and kind, swapping, falling and destruction.
#pragma once

#include "puzzle/field_board.h"

namespace ostravel {

class Combine;

// Chooses colours for new pieces, without creating matches if possible.
class ColorGenerator : public Record {
 public:
  virtual int GenColor(const Ptr<Square>& square);
};

// The behaviour of a kind of pieces. Each kind has one instance.
class ItemKind {
 public:
  virtual ~ItemKind() = default;
  bool Combinable = true;           // can be part of matches, and of pairs of bonus pieces
  bool CombinableWithBonus = true;  // has an effect when it is swapped with a bonus piece
  bool DestroyByNeighbour = false;
  bool ActivateByExplosion = true;
  bool colored = true;
  // The effect when `item1` is destroyed. `item2` is the other piece if a swap caused it.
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
  Ptr<Node> picture;       // animated, while the object stays in place
  bool falling = false;    // towards its cell
  bool switching = false;  // being swapped
  double unhurt = 0;       // time when the piece was last intact
  bool dragThis = false;
  Vec2 mousePos;                   // where the touch began
  Ptr<Component> marmaladeTarget;  // the winged piece that flies to this one
  ItemsTypes currentType = ItemsTypes::NONE;
  ItemsTypes NextType = ItemsTypes::NONE;  // the kind into which the piece will change
  bool destroying = false, destroyNext = false, destroySequenceStarted = false;
  bool tutorialItem = false;               // from the level file
  bool dontDestroyForThisCombine = false;  // created by the current match
  Ptr<SweetItem> explodedItem;             // the piece that destroyed this one
  int timer = 0;                           // remaining turns of a time bomb

  int instanceID = 0;
  int COLOR = 0;
  int color() const;  // unique for a colourless piece
  void SetColor(int color);
  const ItemKind& kind() const;
  bool Combinable() const { return kind().Combinable; }
  bool CombinableWithBonus() const { return kind().CombinableWithBonus; }
  bool CanMatch() const;  // at rest, with a colour that counts
  bool Explodable() const { return kind().ActivateByExplosion; }

  // --- life
  void GenColor(const Ref<ColorGenerator>& generator);
  void SetType(ItemsTypes type, Callback<const Ptr<SweetItem>&> done = {},
               bool destroyBlock = true);
  // Replaces the piece by one of the kind NextType, if set. False if nothing changed.
  bool ChangeType(Callback<const Ptr<SweetItem>&> done = {}, bool dontDestroyForThisCombine = false,
                  bool destroyBlock = true);
  static void CheckAndChangeTypes();
  enum class Motion : uint8_t { kAppear, kLand, kTip, kStir, kSwell, kVanish };
  void PlayAnimation(Motion motion);
  std::string GetSprite() const;  // name of the picture: "item_01"
  static std::string SpriteOf(ItemsTypes type, int color);
  Vec2 place() const;  // in the board's units
  void SetPlace(Vec2 place);

  // --- swapping and falling
  void SwitchDirection(Vec2 delta);  // swaps with the neighbour opposite to `delta`
  // Whether a swap of both pieces has an effect without a match.
  bool IsSwitchBonus(const SweetItem& other) const;
  List<Ref<Combine>> GetMatchesAround();
  void DirectionAnimation(Handler done);
  void CheckSquareBelow();
  void ReplaceCurrentSquareToFalling(const Ptr<Square>& to);
  void StartFalling();  // from above into its cell
  void SnapToSquare();  // at once
  void Wake() override;
  void Frame() override;

  // --- destruction
  void DestroyItem(const Ptr<SweetItem>& explodedItem = nullptr);
  void StopDestroy();
  void SmoothDestroy();
  void DestroyBehaviour();  // removes the piece from the board

 private:
  float speed = 0, fallen = 0;
  double began = 0, landed = 0, sparedUntil = 0;  // times
  List<Waypoint> way;
  void ProtectFromMatch();
  void Set();
  void Fall(float seconds);
  void LandOrFallFurther();
  void DestroyLandedMatches();
  Ptr<SweetItem> PieceAheadInFall() const;
  float LimitSpeedAndGetRoom(Vec2 direction);
  Sequence ScoreAndDestroy();
};

}  // namespace ostravel
