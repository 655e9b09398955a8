#include "puzzle/board.h"

#include <sstream>

#include "engine/core/loop.h"
#include "engine/core/random.h"
#include "engine/core/scenes.h"
#include "engine/data/mapper.h"
#include "engine/draw/canvas.h"
#include "harness/source.h"
#include "puzzle/socket_io_mini_game.h"
#include "puzzle/waits.h"
#include "services/core.h"
#include "state/resource_manager.h"
#include "state/rows.h"

namespace ostravel {
namespace {

constexpr std::string_view kColors = "rygvbo";
constexpr std::string_view kKinds = " *^#|-&@!";      // by ItemsTypes
constexpr std::string_view kLayers = "  HWSTJPUBMC";  // by SquareTypes

// The game's files, and a level made by the test.
struct WithLevel : Files {
  std::string level;
  Ref<Files> game = Files::Folder(harness::Source("out/builtin"));
  List<std::string> Paths() const override { return game->Paths(); }
  bool Has(std::string_view path) const override { return game->Has(path); }
  std::string Bytes(std::string_view path) const override {
    return path == "levels/level_base.json" ? level : game->Bytes(path);
  }
};

struct NewColors : ColorGenerator {
  int next = int(kColors.size());
  int GenColor(const Ptr<Square>&) override { return next++; }
};

Ref<SquareBlocks> Read(const std::string& cell) {
  const auto square = Make<SquareBlocks>();
  if (cell == "_") square->block = SquareTypes::NONE;
  for (size_t i = 0; i < cell.size(); i++) {
    const char c = cell[i];
    if (const size_t layer = kLayers.find(c); layer != kLayers.npos) {
      square->blocks.Add(Make<SquareLayer>());
      square->blocks.back()->type = SquareTypes(layer);
      if (i + 1 < cell.size() && std::isdigit(cell[i + 1]))
        square->blocks.back()->layer = cell[++i] - '0';
      continue;
    }
    if (c == '_' || c == '?' || c == '.') continue;
    if (!square->item) square->item = Make<ItemForEditor>();
    square->item->Texture = "placed";
    if (const size_t color = kColors.find(c); color != kColors.npos)
      square->item->Color = int(color);
    else if (c == '%')
      square->item->ItemType = ItemsTypes::INGREDIENT, square->item->Color = 1;
    else if (const size_t kind = kKinds.find(c); kind != kKinds.npos)
      square->item->ItemType = ItemsTypes(kind);
    else
      ADD_FAILURE() << "no sign for a cell: " << c;
  }
  return square;
}

}  // namespace

Board::Board() {
  random::Seed(1);
  clock::SetFixedStep(0.02);
  const Ptr<Node> scene = Node::Create("Puzzle");
  if (std::getenv("OSTRAVEL_PICTURES")) {
    harness::OpenScreen();
    harness::LoadBundles({"ui", "puzzle", "ani"});
    scene->Add<Canvas>();
  }
  scene->Add<ObjectPooler>();
  scene->Add<DestroyingPipeline>();
  scene->Add<AI>();
  levels = scene->Add<LevelManager>();
  levels->SetEnabled(false);  // so that it doesn't query a stage
  levels->Level = Node::Create("Level", scene.get());
}

Board::~Board() {
  Scenes::Clear();
  Core::Reset();
  loop::Reset();
}

Ref<FieldData> Board::Field(const std::string& drawing) {
  const auto field = Make<FieldData>();
  std::istringstream lines(drawing);
  for (std::string line; std::getline(lines, line); field->maxRows++) {
    std::istringstream cells(line);
    field->maxCols = 0;
    for (std::string cell; cells >> cell; field->maxCols++) field->levelSquares.Add(Read(cell));
  }
  EXPECT_EQ(field->levelSquares.Count(), field->maxRows * field->maxCols) << drawing;
  for (int col = 0; col < field->maxCols; col++)
    for (int row = 0; row < field->maxRows; row++) {
      const auto& cell = field->levelSquares[row * field->maxCols + col];
      if (cell->block == SquareTypes::NONE) continue;
      cell->enterSquare = true;
      break;
    }
  return field;
}

void Board::Draw(const std::string& drawing, bool chance) {
  const auto level = Make<LevelData>();
  level->limit = 1000;
  level->star3 = int64_t(1) << 60;  // impossible to reach
  level->target = Make<TargetContainer>();
  level->target->name = "Stars";
  level->fields = {Field(drawing)};
  Play(level, chance);
}

void Board::Play(const Ref<LevelData>& level, bool chance) {
  const Ref<WithLevel> files = new WithLevel;
  files->level = engine::WriteNonEmptyFields(level).Serialize();
  ResourceManager::SetBuiltin(files);
  const auto stage = Make<JDStage>();
  stage->hp = level->star3;
  stage->turn = level->limit;
  stage->damage_limit = 10;  // for one piece
  SocketIOMiniGame::instance()->stageInfo = stage;
  SocketIOMiniGame::instance()->puzzleDamage = 10;
  levels->SetGameStatusIfAllowed(GameState::PrepareGame);
  for (int i = 0; i < 500 && levels->gameStatus() != GameState::Playing; i++) loop::Frame(0.02);
  ASSERT_EQ(levels->gameStatus(), GameState::Playing);
  if (!chance)
    for (const auto& board : levels->fieldBoards) board->colorGenerator = Make<NewColors>();
}

std::string Board::Drawn(const Square& square) {
  if (square.IsNone()) return "_";
  std::string cell;
  if (const auto& piece = square.item) {
    const bool colored = piece->kind().colored;
    if (colored) cell += piece->COLOR < int(kColors.size()) ? kColors[size_t(piece->COLOR)] : '?';
    if (piece->currentType == ItemsTypes::INGREDIENT)
      cell += "&%"[piece->COLOR];
    else if (!colored || piece->currentType != ItemsTypes::NONE)
      cell += kKinds[size_t(piece->currentType)];
  }
  for (int i = 0, count = 1; i < square.layers.Count(); i++, count++) {
    if (square.layers.Get(i + 1) == square.layers[i]) continue;
    cell += kLayers[size_t(square.layers[i])];
    if (count > 1) cell += std::to_string(count);
    count = 0;
  }
  return cell.empty() ? "." : cell;
}

std::string Board::Drawn() const {
  std::string drawing;
  for (const auto& square : levels->field()->GetSquares()) {
    if (!drawing.empty()) drawing += square->col ? ' ' : '\n';
    drawing += Drawn(*square);
  }
  return drawing;
}

void Board::Swap(Vec2 from, Vec2 to) {
  const Ptr<SweetItem> piece = levels->field()->GetSquare(from)->item;
  piece->dragThis = true;
  // in the direction of the drag; y grows upwards
  piece->SwitchDirection({from.x - to.x, to.y - from.y});
  Settle();
}

void Board::Settle(double most) {
  Pass(0.3);
  auto busy = [&] { return levels->findMatchesStarted || levels->DragBlocked(); };
  for (; most > 0 && busy(); most -= 0.02) loop::Frame(0.02);
  EXPECT_FALSE(busy()) << "the board never comes to rest:\n" << Drawn();
}

void Board::Pass(double seconds) {
  for (; seconds > 0; seconds -= 0.02) loop::Frame(0.02);
}

}  // namespace ostravel
