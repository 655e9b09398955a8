// One board of a level: its grid of cells and the pieces on them.
#pragma once

#include "engine/core/sequence.h"
#include "puzzle/square.h"

namespace ostravel {

class ColorGenerator;

struct Waypoint {
  Vec2 destPosition;  // in the board's own units
  Ptr<Square> square;
  bool instant = false;  // the piece comes out of a teleport here: it jumps to this place
};

class FieldBoard : public Component {
 public:
  Ref<FieldData> fieldData;
  List<Ptr<Square>> squaresArray;  // row after row
  static constexpr float squareWidth = 0.67f, squareHeight = 0.67f;
  Ptr<Node> cells;      // below the pieces
  Ptr<Node> GameField;  // holds the pieces, and hides pieces above the board's edge
  Ptr<Node> above;      // what lies over pieces: chains, and effects that leave the board
  bool thrivingBlockDestroyed = false;  // in this turn
  Ref<ColorGenerator> colorGenerator;

  // The cell at a place of the grid. Outside the grid: none, or with `safe` the nearest cell.
  Ptr<Square> GetSquare(int col, int row, bool safe = false) const;
  Ptr<Square> GetSquare(Vec2 position) const;  // column and row
  Ptr<Square> SquareAt(Vec2 place) const;      // under a finger, in the board's own units
  void CreateField(const Ref<ColorGenerator>& generator);
  List<Ptr<SweetItem>> GetItems(bool onlySimple = false,
                                const List<Ptr<SweetItem>>& exceptItems = {},
                                bool nonDestroying = true) const;
  const List<Ptr<Square>>& GetSquares() const { return squaresArray; }
  List<Ptr<Square>> GetEmptySquares() const;  // that pieces will still fall into
  List<Ptr<SweetItem>> GetRandomItems(int count) const;
  List<Ptr<SweetItem>> GetAllExtaItems() const;
  bool DestroyingItemsExist() const;
  void RegenItems(bool all);  // new colours; without `all` not for pieces under a block
  List<Waypoint> GetWaypoints(const Ptr<Square>& start, const Ptr<Square>& dest) const;

  // --- the first fill
  void GenerateNewItems(bool falling);
  void ChangeFoundCombines();  // recolours until nothing matches, or gives up
  Sequence DeleteMatches();    // then the game may open
  void CreateMarmalade();

  void Wake() override;
  void FixedFrame() override;  // new pieces come in where there is room

 private:
  Ptr<Square> CreateSquare(int col, int row);
  void LinkSquares();
  void LayBlocks(const Ptr<Square>& square);
  void DrawRim(const Ptr<Node>& rim);
  void OnTurnEnd();  // brambles and treacle creep on
  void Creep(SquareTypes layer);
};

}  // namespace ostravel
