// The pieces that bonus pieces destroy, alone and in pairs.
#include "engine/core/random.h"
#include "puzzle/board.h"

namespace ostravel {
namespace {

// A board without matches, with these pieces in its middle.
std::string Around(const std::string& left, const std::string& right) {
  return "r g b y v r\n"
         "g b y v r g\n"
         "b y " +
         left + " " + right +
         " g b\n"
         "y v r g b y\n"
         "v r g b y v";
}

struct Bonus : Board {
  // Runs `blow`, and returns a drawing of the pieces that were destroyed.
  std::string Gone(const std::function<void()>& blow) {
    struct Was {
      Ptr<SweetItem> piece;
      ItemsTypes type;
      int color;
    };
    std::vector<Was> before;
    for (const auto& square : levels->field()->GetSquares())
      before.push_back({square->item, square->item->currentType, square->item->COLOR});
    blow();
    std::string picture;
    for (size_t i = 0; i < before.size(); i++) {
      const auto& [piece, type, color] = before[i];
      if (i && i % 6 == 0) picture += '\n';
      const bool there = piece && piece->node()->ActiveInTree() && piece->currentType == type;
      picture += there && piece->COLOR == color ? '.' : 'x';
    }
    return picture;
  }
};

TEST_F(Bonus, DestroysItsArea) {
  const struct {
    const char* name;
    const char *left,
        *right;  // the left one is dragged onto the right one, or triggered if there is none
    const char* gone;
  } cases[] = {
      {"across", "r-", "", "......\n......\nxxxxxx\n......\n......"},
      {"down", "r|", "", "..x...\n..x...\n..x...\n..x...\n..x..."},
      {"a package", "r#", "", "......\n.xxx..\n.xxx..\n.xxx..\n......"},
      {"two striped ones, from where the moved one is", "r-", "b-",
       "...x..\n...x..\nxxxxxx\n...x..\n...x.."},
      {"a package and a striped one", "r#", "b|", "..xxx.\nxxxxxx\nxxxxxx\nxxxxxx\n..xxx."},
      {"two packages", "r#", "b#", "......\n.xxxx.\n.xxxx.\n.xxxx.\n......"},
      {"two colour bombs", "*", "*", "xxxxxx\nxxxxxx\nxxxxxx\nxxxxxx\nxxxxxx"},
      {"a colour bomb and a star", "*", "y", "...x..\n..x...\n.xxx..\nx....x\n....x."},
  };
  for (const auto& c : cases) {
    const std::string right = *c.right ? c.right : "v";
    Draw(Around(c.left, right));
    EXPECT_EQ(Gone([&] {
                if (*c.right) return Swap({2, 2}, {3, 2});
                At(2, 2)->DestroyItem();
                Settle();
              }),
              c.gone)
        << c.name << "\n"
        << Drawn();
  }
}

TEST_F(Bonus, TriggersOthers) {
  Draw(Around("r-", "b|"));
  EXPECT_EQ(Gone([&] {
              At(2, 2)->DestroyItem();
              Settle();
            }),
            "...x..\n...x..\nxxxxxx\n...x..\n...x..");
}

// All apples become striped, and are then triggered.
TEST_F(Bonus, AColorBombMultipliesItsPartner) {
  Draw(Around("*", "r-"));
  const std::string gone = Gone([&] { Swap({2, 2}, {3, 2}); });
  EXPECT_GT(std::count(gone.begin(), gone.end(), 'x'), 20) << gone;
  EXPECT_EQ(levels->moveID, 1);
}

// The partner of a flying piece is triggered in its own cell, in addition to its copies.
TEST_F(Bonus, APartnerIsTriggered) {
  Draw(Around("r^", "b|"));
  const std::string gone = Gone([&] { Swap({2, 2}, {3, 2}); });
  for (size_t row = 0; row < 5; row++) EXPECT_EQ(gone[row * 7 + 2], 'x') << gone;
}

TEST_F(Bonus, AFlyingPieceDestroysThreeOthers) {
  Draw(Around("r^", "v"));
  const std::string gone = Gone([&] {
    At(2, 2)->DestroyItem();
    Settle();
  });
  EXPECT_EQ(std::count(gone.begin(), gone.end(), 'x'), 4) << gone;
}

// The dragged piece becomes the bonus, and isn't destroyed by its match.
TEST_F(Bonus, IsCreatedInTheMatchsCell) {
  const struct {
    const char* drawing;
    Vec2 from, to;
    const char* left;
  } cases[] = {
      {"g r b v y\nr b r r g\ng v y g b", {1, 0}, {1, 1}, "r-"},
      {"g r b\nr v y\ng r b\nv r g", {0, 1}, {1, 1}, "r|"},
      {"g y r b v\nr r b r r\nb g v y g", {2, 0}, {2, 1}, "*"},
      {"g b r b v\nr r b y g\nb g r y v\ng b r g y", {2, 0}, {2, 1}, "r#"},
      {"g r b v y\nr b g y g\nr r v g b", {1, 0}, {1, 1}, "r^"},
  };
  for (const auto& c : cases) {
    Draw(c.drawing);
    Swap(c.from, c.to);
    EXPECT_NE(Drawn().find(c.left), std::string::npos) << c.left << "\n" << Drawn();
  }
}

TEST_F(Bonus, ATimeBombEndsTheStage) {
  Draw(
      "r g r r b b y b b\n"
      "g! b v g b v g v g");
  EXPECT_EQ(At(0, 1)->timer, 10);
  At(0, 1)->timer = 2;
  Swap({0, 0}, {1, 0});
  EXPECT_EQ(levels->gameStatus(), GameState::Playing);
  Swap({6, 0}, {5, 0});
  EXPECT_EQ(levels->gameStatus(), GameState::BombFailed) << Drawn();
}

}  // namespace
}  // namespace ostravel
