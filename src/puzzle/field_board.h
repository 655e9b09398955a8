// One board of a level: its grid of cells and the pieces on them.
#pragma once

#include "engine/core/sequence.h"
#include "puzzle/square.h"

namespace ostravel {

struct Waypoint {
  Vec2 destPosition;  // in the board's own units
  Ptr<Square> square;
  bool instant = false;  // the piece leaves a teleport there
};

class FieldBoard : public Component {
 public:
  Ref<FieldData> fieldData;
  List<Ptr<Square>> squaresArray;  // row after row
  float squareWidth = 0.67f, squareHeight = 0.67f;
  Vec2 firstSquarePosition;
  Ptr<Node> GameField;  // holds cells and pieces
  int enterPoints = 0;
  bool IngredientsByEditor = false;
  Ref<ColorGenerator> colorGenerator;

  // Without `safe` there is none outside the grid, with it the nearest one.
  Ptr<Square> GetSquare(int col, int row, bool safe = false) const;
  Ptr<Square> GetSquare(Vec2 position) const;
  void CreateField(const Ref<ColorGenerator>& generator);
  List<Ptr<SweetItem>> GetItems(bool onlySimple = false,
                                const List<Ptr<SweetItem>>& exceptItems = {},
                                bool nonDestroying = true) const;
  const List<Ptr<Square>>& GetSquares() const { return squaresArray; }
  List<Ptr<Square>> GetEmptySquares() const;
  List<Ptr<SweetItem>> GetRandomItems(int count) const;
  List<Ptr<SweetItem>> GetAllExtaItems() const;
  bool DestroyingItemsExist() const;
  void RegenItems(bool falling);
  List<Waypoint> GetWaypoints(const Ptr<Square>& start, const Ptr<Square>& dest) const;

  // --- the first fill
  void GenerateNewItems(bool falling);
  Sequence DeleteMatches();  // breaks up what matches already; then the game may open
  void CreateMarmalade();
};

}  // namespace ostravel
