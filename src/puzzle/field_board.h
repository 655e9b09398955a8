// A board of a level: its grid of cells and their pieces.
#pragma once

#include "engine/core/sequence.h"
#include "puzzle/square.h"

namespace ostravel {

class ColorGenerator;

struct Waypoint {
  Vec2 destPosition;  // in the board's units
  Ptr<Square> square;
  bool instant = false;  // behind a teleport: the piece jumps here
};

class FieldBoard : public Component {
 public:
  Ref<FieldData> fieldData;
  List<Ptr<Square>> squaresArray;  // by rows
  static constexpr float squareWidth = 0.67f, squareHeight = 0.67f;
  Ptr<Node> cells;      // below the pieces
  Ptr<Node> GameField;  // parent of the pieces; clips those above the board
  Ptr<Node> above;      // above the pieces: chains, and effects that leave the board
  bool thrivingBlockDestroyed = false;  // in this turn
  Ref<ColorGenerator> colorGenerator;

  // The cell at this position. Outside the grid null, or with `safe` the nearest cell.
  Ptr<Square> GetSquare(int col, int row, bool safe = false) const;
  Ptr<Square> GetSquare(Vec2 position) const;  // column and row
  Ptr<Square> SquareAt(Vec2 place) const;      // under a finger, in the board's own units
  void CreateField(const Ref<ColorGenerator>& generator);
  List<Ptr<SweetItem>> GetItems(bool onlySimple = false,
                                const List<Ptr<SweetItem>>& exceptItems = {},
                                bool nonDestroying = true) const;
  const List<Ptr<Square>>& GetSquares() const { return squaresArray; }
  List<Ptr<Square>> GetEmptySquares() const;  // cells that pieces will fall into
  List<Ptr<SweetItem>> GetRandomItems(int count) const;
  List<Ptr<SweetItem>> GetAllExtaItems() const;
  bool DestroyingItemsExist() const;
  void RegenItems(bool all);  // new colours; without `all`, keeps those of pieces under a block
  List<Waypoint> GetWaypoints(const Ptr<Square>& start, const Ptr<Square>& dest) const;

  // --- the first fill
  void GenerateNewItems(bool falling);
  void ChangeFoundCombines();  // changes colours until there is no match, or gives up
  Sequence DeleteMatches();    // before the game begins
  void CreateMarmalade();

  void Wake() override;
  void FixedFrame() override;  // new pieces fall in where there is room

 private:
  Ptr<Square> CreateSquare(int col, int row);
  void LinkFallPaths();
  void AddLayersWallsAndTeleports(const Ptr<Square>& square);
  void DrawBorder(const Ptr<Node>& rim);
  void OnTurnEnd();  // layers such as brambles spread
  void SpreadLayer(SquareTypes layer);
};

}  // namespace ostravel
