#include "engine/draw/figure.h"

#include "engine/data/json.h"
#include "engine/draw/stage.h"

namespace engine {
namespace {

constexpr const char* kWalker = R"({
  "scale": 0.5, "prefix": "to_",
  "regions": {"box": [0, 0, 4, 4, 2, 2], "dot": [4, 0, 4, 4, 2, 2]},
  "parts": [
    {"name": "hand", "in": "arm", "x": 40, "region": "box"},
    {"name": "arm", "x": 100},
    {"name": "hat", "y": -100, "region": "dot", "alpha": 0.5}],
  "skins": {"default": {}, "blue": {"hand": "dot"}},
  "animations": {
    "east": {"length": 1, "tracks": {
      "arm": {"x": [[0, 0], [0.5, 100, "hold"], [1, 200]], "turn": [0, 0, 90]},
      "hand": {"tint": [[0.5, "#ff0000"], [0.5, "#808080"]]}}},
    "west": {"mirror": "east"},
    "still": {"length": 0.5, "only": "hat", "tracks": {}}}})";

class FigureTest : public Stage {
 protected:
  void SetUp() override {
    Stage::SetUp();
    // A picture that is white on the left and blue on the right.
    std::vector<uint8_t> pixels;
    for (int i = 0; i < 32; i++) {
      uint8_t left = i % 8 < 4 ? 255 : 0;
      pixels.insert(pixels.end(), {left, left, 255, 255});
    }
    texture = Texture::FromPixels(8, 4, pixels.data());
    texture->smooth = false;
    figure = Node::Create("figure", canvas)->Add<Figure>();
    figure->player.SetData(FigureData::Load("walker", Json::Parse(kWalker), {texture}));
    figure->start_animation = "to_east";
    figure->start_loop = false;
  }
  Ref<Texture> texture;
  Figure* figure;
};

TEST_F(FigureTest, UsesPartsOfSeveralPictures) {
  const auto data = FigureData::Load(
      "large", Json::Parse(R"({"regions": {"a": [0, 0, 4, 4, 2, 2], "b": [0, 0, 4, 4, 2, 2, 1],
                                           "c": [0, 0, 4, 4, 2, 2, 7]},
                               "scale": 0.05, "animations": {"still": {}},
                               "parts": [{"name": "1", "region": "b"}, {"name": "2", "region": "a", "x": 40},
                                         {"name": "3", "region": "b", "x": 80}, {"name": "4", "region": "c", "x": 300}]})"),
      {Plain(0xff0000)->texture, Plain(0x00ff00)->texture});
  figure->player.SetData(data);
  loop::Frame(0.02);
  EXPECT_EQ(At(-30, 0), "00ff00");
  EXPECT_EQ(At(20, 0), "ff0000");
  EXPECT_EQ(At(60, 0), "00ff00") << "in front of the second one";
  EXPECT_EQ(At(300, 0), "ff0000") << "a picture that is not there";
}

TEST_F(FigureTest, ShowsASingleFrame) {
  FigurePlayer& player = figure->player;
  EXPECT_EQ(player.data()->Animations(), (List<std::string>{"to_east", "to_west", "to_still"}));
  player.frozen = true;
  struct Case {
    const char* what;
    std::function<void()> change;
    Vec2 at;
    std::string color;
  };
  const Case cases[] = {
      {"rest", [&] { player.Set("to_east", false); }, {140, 0}, "ff0000"},
      {"half faint", [] {}, {0, 100}, "000080"},
      {"even", [&] { player.SetTime(0.25f); }, {190, 0}, "ff0000"},
      {"the last key of a time counts", [&] { player.SetTime(0.5f); }, {240, 0}, "808080"},
      {"held, turned clockwise by 45", [&] { player.SetTime(0.75f); }, {228, -28}, "808080"},
      {"end", [&] { player.SetTime(1); }, {300, -40}, "808080"},
      {"mirrored", [&] { player.Set("to_west", false); }, {-140, 0}, "ff0000"},
      {"a missing animation changes nothing",
       [&] { player.Set("none", false); },
       {-140, 0},
       "ff0000"},
      {"skin", [&] { player.Set("to_east", false), player.SetSkin("blue"); }, {140, 0}, "000000"},
      {"attached", [&] { player.Attach("hand", "box"); }, {140, 0}, "ff0000"},
      {"a missing region changes nothing", [&] { player.Attach("hand", "x"); }, {140, 0}, "ff0000"},
      {"taken off", [&] { player.Attach("arm", ""); }, {100, 0}, "000000"},
      {"only the hat", [&] { player.Set("to_still", false); }, {140, 0}, "000000"},
  };
  for (const Case& c : cases) {
    c.change();
    loop::Frame(0.01);
    EXPECT_EQ(At(c.at.x, c.at.y), c.color) << c.what;
  }
}

TEST_F(FigureTest, PlaysQueuedAnimationsAndReportsLoops) {
  FigurePlayer& player = figure->player;
  int ends = 0;
  player.OnEnd.Add(Callback<>::Detached([&] { ends++; }));
  auto run = [](double seconds) {
    for (double t = 0; t < seconds - 0.001; t += 0.05) loop::Frame(0.05);
  };
  player.Set("to_east", true);
  run(2.2);
  EXPECT_EQ(ends, 2);
  EXPECT_NEAR(player.time(), 0.2f, 0.01f);
  player.Queue("to_still", false);
  run(0.9);
  EXPECT_EQ(player.animation(), "to_still");
  EXPECT_EQ(ends, 3);
  run(2);
  EXPECT_EQ(ends, 4) << "an end is reported once";
  EXPECT_EQ(player.time(), 0.5f);
}

TEST_F(FigureTest, RequestsFramesOnlyWhileItMovesInView) {
  auto drawn = [](double seconds) {
    int before = Screen::FramesDrawn();
    for (double t = 0; t < seconds - 0.001; t += 0.05) loop::Frame(0.05);
    return Screen::FramesDrawn() - before;
  };
  drawn(0.1);
  EXPECT_EQ(drawn(0.2), 4);
  drawn(1);
  EXPECT_EQ(drawn(1), 0) << "it is over";
  figure->player.Set("to_east", true);
  figure->node()->SetPosition(Vec2{3000, 0});
  drawn(0.1);
  EXPECT_EQ(drawn(1), 0) << "nobody sees it";
  figure->node()->SetPosition(Vec2{0, 0});
  drawn(0.1);
  EXPECT_EQ(drawn(0.2), 4);
}

TEST_F(FigureTest, ClonesShowTheSame) {
  figure->player.Set("to_west", false);
  figure->player.frozen = true;
  Node* copy = figure->node()->Clone(canvas);
  copy->SetPosition(Vec2{0, 300});
  figure->node()->DestroyNow();
  loop::Frame(0.01);
  EXPECT_EQ(At(-140, 300), "ff0000");
}

// For hundreds of figures in the world, ten cached pictures a second replace their parts.
TEST_F(FigureTest, CachedPicturesShowTheSameFromAfar) {
  constexpr const char* kRunner = R"({
    "scale": 0.1, "regions": {"white": [0, 0, 4, 4, 2, 2], "blue": [4, 0, 4, 4, 2, 2]},
    "parts": [{"name": "runner", "region": "white"}, {"name": "a", "y": 80, "region": "blue"},
              {"name": "b", "y": 80, "region": "blue"}, {"name": "c", "y": 80, "region": "blue"},
              {"name": "d", "y": 80, "region": "blue"}],
    "animations": {"run": {"length": 1, "tracks": {"runner": {"x": [0, 300]}}},
                   "back": {"mirror": "run"}}})";
  Node::Create("camera")->Add<Camera>();
  auto* runner = Node::Create("runner")->Add<WorldFigure>();
  runner->player.SetData(FigureData::Load("runner", Json::Parse(kRunner), {texture}));
  runner->player.frozen = true;
  const struct {
    const char* animation;
    bool flip;
    float time, x;  // position of the figure
  } cases[] = {{"run", false, 0.5f, 150},
               {"run", false, 0.58f, 150},  // between two cached pictures
               {"run", true, 0.5f, -150},
               {"back", false, 0.2f, -60},
               {"back", true, 0.9f, 270}};
  for (auto& c : cases) {
    SCOPED_TRACE(c.x);
    runner->player.Set(c.animation, true);
    runner->player.SetTime(c.time);
    runner->flip_x = c.flip;
    loop::Frame(0.01);
    EXPECT_EQ(At(c.x, 0), "ffffff");
    EXPECT_EQ(At(c.x + 28, 0), "000000");
    EXPECT_EQ(At(0, -80), "0000ff");
    EXPECT_EQ(At(0, -45), "000000");
  }
}

}  // namespace
}  // namespace engine
