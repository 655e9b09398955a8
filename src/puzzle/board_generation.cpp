// Creates the boards of a level, fills them without any match, and animates their arrival.
#include "engine/core/loop.h"
#include "engine/core/random.h"
#include "engine/draw/canvas.h"
#include "puzzle/level_manager.h"
#include "puzzle/sparks.h"
#include "puzzle/waits.h"
#include "services/core.h"
#include "state/resource_manager.h"

namespace ostravel {
namespace {

constexpr float kScale = 155;      // of the board's units on the canvas
constexpr float kApart = 15;       // distance between boards
constexpr float kOpening = 5.28f;  // distance that the first board moves
constexpr float kSpeed = 10;       // units a second
const Vec2 kWays[] = {{0, -1}, {0, 1}, {-1, 0}, {1, 0}};

Ptr<Node> CreateLayer(const char* name, Node* board, Vec2 size) {
  const Ptr<Node> node = Node::Create(name, board);
  node->SetSize(size);
  return node;
}

Ptr<Node> CreatePicture(const char* name, const Ptr<Node>& parent, Vec2 place, Vec2 size,
                        float turn) {
  const Ptr<Node> node = Node::Create(name, parent.get());
  node->SetSize(size);
  node->SetPosition(place);
  node->SetRotation(turn);
  node->Add<Image>()->SetSprite(Core::res()->Get<Sprite>(std::string("Puzzle/Squares/") + name));
  return node;
}

}  // namespace

// --- cells

Ptr<Square> FieldBoard::CreateSquare(int col, int row) {
  const Ref<SquareBlocks> authored = fieldData->levelSquares[row * fieldData->maxCols + col];
  const Ptr<Node> node = Node::Create("Square", cells.get());
  const Ptr<Square> square = node->Add<Square>();
  square->row = row;
  square->col = col;
  square->field = this;
  square->authored = authored;
  square->type = authored->block;
  square->direction = authored->direction;
  square->isEnterPoint = authored->enterSquare;
  node->SetSize({squareWidth, squareHeight});
  node->SetPosition(square->place());
  if (!square->IsNone())
    node->Add<Image>()->SetSprite(Core::res()->Get<Sprite>(
        (col + row) % 2 ? "Puzzle/Squares/empty_2" : "Puzzle/Squares/empty_1"));
  return square;
}

void FieldBoard::CreateField(const Ref<ColorGenerator>& generator) {
  colorGenerator = generator;
  const Vec2 size{float(fieldData->maxCols) * squareWidth,
                  float(fieldData->maxRows) * squareHeight};
  const Ptr<Node> rim = CreateLayer("Rim", node(), size);
  cells = CreateLayer("Cells", node(), size);
  GameField = CreateLayer("Pieces", node(), size);
  GameField->Add<Mask>();
  above = CreateLayer("Above", node(), size);
  Sparks::Over(this);
  for (int row = 0; row < fieldData->maxRows; row++)
    for (int col = 0; col < fieldData->maxCols; col++) squaresArray.Add(CreateSquare(col, row));
  DrawBorder(rim);
  for (const auto& square : squaresArray) AddLayersWallsAndTeleports(square);
  LinkFallPaths();
  GenerateNewItems(false);
  if (LevelData::THIS->enableMarmalade) CreateMarmalade();
  Run(DeleteMatches());
}

void FieldBoard::AddLayersWallsAndTeleports(const Ptr<Square>& square) {
  const SquareBlocks& authored = *square->authored;
  for (const auto& layer : authored.blocks) {
    if (layer->type != SquareTypes::BigBlock) {
      square->SetType(layer->type, layer->layer);
      continue;
    }
    List<Ptr<Square>> four;  // the level file names the upper left cell
    for (int row : {0, 1})
      for (int col : {0, 1})
        if (auto part = GetSquare(square->col + col, square->row + row)) four.Add(part);
    for (const auto& part : four) part->bigBlock = four;
    for (const auto& part : four) part->SetType(layer->type, layer->layer);
  }
  for (int i = 0; i < authored.separatorIndexes.Count(); i++) {
    if (!authored.separatorIndexes[i] || i >= 4) continue;
    square->directionRestriction.Add(kWays[i]);
    if (auto next = square->GetNeighbor(kWays[i], false)) next->directionRestriction.Add(-kWays[i]);
    CreatePicture("separator", above, square->place() + kWays[i] * (squareWidth / 2),
                  {squareWidth, squareHeight}, kWays[i].x == 0 ? 0 : 90);
  }
  if (auto exit = GetSquare(authored.teleportCoordinatesLinked)) {
    square->teleportDestination = exit;
    exit->teleportOrigin = square;
    CreatePicture("teleport_in", above, square->place(), {squareWidth, squareHeight}, 0);
    CreatePicture("teleport_out", above, exit->place(), {squareWidth, squareHeight}, 0);
  }
}

// Determines for each cell into which cell its piece falls, and from which cells pieces come.
void FieldBoard::LinkFallPaths() {
  std::map<const Square*, Ptr<Square>> before;
  for (const auto& square : squaresArray) {
    if (square->IsNone()) continue;
    Ptr<Square> next = square->teleportDestination;
    if (!next) next = square->GetNeighbor(square->direction);
    const bool closed = next && next->teleportOrigin && next->teleportOrigin != square;
    if (!next || next->IsNone() || closed) continue;
    square->nextSquare = next;
    Ptr<Square> end = next;
    while (end && end != square) end = end->nextSquare;
    if (end) square->nextSquare = nullptr;  // breaks rings, in which pieces would fall for ever
    if (!end) before.try_emplace(next.get(), square);
  }
  for (const auto& square : squaresArray) {
    Ptr<Square> bottom = square;
    for (; bottom->nextSquare; bottom = bottom->nextSquare) square->orderInSequence++;
    square->squaresGroup = bottom->row * fieldData->maxCols + bottom->col;
    Ptr<Square> at = square;
    while (!at->isEnterPoint && before.contains(at.get())) {
      at = before[at.get()];
      square->sequenceBeforeThisSquare.Add(at);
    }
    square->linkedEnterSquare = at->isEnterPoint;
    if (at->isEnterPoint) square->enterSquare = at;
  }
}

// Draws a golden border around the board: along each side, outwards around corners and inwards in
// bends.
void FieldBoard::DrawBorder(const Ptr<Node>& rim) {
  constexpr float kPixel = squareWidth / 80;
  auto cell = [&](int col, int row) {
    const auto square = GetSquare(col, row);
    return square && !square->IsNone();
  };
  for (int row = -1; row <= fieldData->maxRows; row++)
    for (int col = -1; col <= fieldData->maxCols; col++) {
      if (cell(col, row)) continue;
      const Vec2 middle = squaresArray[0]->place() + Vec2{float(col), -float(row)} * squareWidth;
      for (bool edges : {true, false})  // bends are drawn above their ends
        for (int i = 0; i < 4; i++) {
          // for a border below the cell, then rotated
          constexpr int dx[] = {0, 1, 0, -1}, dy[] = {-1, 0, 1, 0};
          const int rx = dx[(i + 1) % 4], ry = dy[(i + 1) % 4];
          const bool below = cell(col + dx[i], row - dy[i]), beside = cell(col + rx, row - ry);
          const bool across = cell(col + dx[i] + rx, row - dy[i] - ry);
          const Vec2 down{float(dx[i]), float(dy[i])}, corner = down + Vec2{float(rx), float(ry)};
          const float turn = float(i) * 90;
          if (edges && below)
            CreatePicture("outline1", rim, middle + down * (30 * kPixel), Vec2{80, 20} * kPixel,
                          turn);
          if (!edges && across && below == beside)
            CreatePicture(below ? "outline3" : "outline2", rim, middle + corner * (30 * kPixel),
                          Vec2{20, 20} * kPixel, turn);
        }
    }
}

// --- the first pieces

void FieldBoard::GenerateNewItems(bool falling) {
  for (const auto& square : squaresArray) {
    if (!square->CanGoInto() || square->item || (falling && square->IsFallPathBlocked())) continue;
    const Ref<ItemForEditor> placed = square->authored->item;
    if (!falling && placed && placed->placed())
      square->GenItem(false, placed->ItemType, placed->Color)->tutorialItem = true;
    else
      square->GenItem(falling);
  }
}

void FieldBoard::ChangeFoundCombines() {
  // after kGentle passes, pieces from the level file are changed, too
  constexpr int kPasses = 100, kGentle = 20;
  for (int pass = 0; pass < kPasses; pass++) {
    const auto combines = GetCombines(this);
    if (combines.empty()) return;
    for (const auto& combine : combines)
      for (const auto& piece : combine->items)
        if (!piece->tutorialItem || pass >= kGentle) piece->GenColor(colorGenerator);
  }
}

Sequence FieldBoard::DeleteMatches() {
  ChangeFoundCombines();
  co_await NextFrame();
  co_await WaitWhileFall();
  if (LevelManager::THIS->field() == Ptr<FieldBoard>(this))
    LevelManager::THIS->SetGameStatusIfAllowed(GameState::WaitForPopup);
}

void FieldBoard::CreateMarmalade() {
  for (int i = 0; i < 2; i++) {
    auto pieces = GetItems(true);
    std::erase_if(pieces, [](const auto& piece) { return piece->tutorialItem; });
    if (pieces.empty()) return;
    pieces[random::Range(0, pieces.Count())]->SetType(ItemsTypes::MARMALADE, {}, false);
  }
}

// --- all boards of the level

void LevelManager::GenerateLevel(const Ref<ColorGenerator>& generator) {
  if (boards) boards->Destroy();
  boards = Node::Create("Boards", Level.get());
  boards->SetScale(kScale);
  boards->SetPosition(Vec2{kOpening * kScale, 0});
  fieldBoards.clear();
  for (const auto& data : levelData->fields) {
    const Ptr<Node> node = Node::Create("Board", boards.get());
    node->SetPosition(Vec2{kApart * float(fieldBoards.Count()), 0});
    const Ptr<FieldBoard> board = node->Add<FieldBoard>();
    board->fieldData = data;
    fieldBoards.Add(board);
  }
  for (const auto& board : fieldBoards) board->CreateField(generator);
  std::erase_if(levelData->TargetCounters, [](const auto& counter) {
    return counter->targetLevel->setCount == SetCount::FromLevel && counter->GetCount() == 0;
  });
  RefundAndReselectPreBoosts();  // the last game may have been killed before it returned its boosts
  SetPreBoosts();
}

void LevelManager::AnimateField() {
  if (!std::exchange(animStarted, true)) Run(SlideInAndPlay());
}

Sequence LevelManager::SlideInAndPlay() {
  const float from = boards->position().x, to = -kApart * float(currentSubLevel - 1) * kScale;
  const double start = clock::Now(), length = std::abs(to - from) / (kSpeed * kScale);
  for (double t = 0; t < 1;) {
    co_await NextFrame();
    t = length > 0 ? std::min(1.0, (clock::Now() - start) / length) : 1;
    const float left = float(std::pow(1 - t, 3));  // slows down at the end
    boards->SetPosition(Vec2{to + (from - to) * left, 0});
  }
  co_await Seconds(0.5f);
  animStarted = false;
  SetGameStatusIfAllowed(GameState::Playing);
}

}  // namespace ostravel
