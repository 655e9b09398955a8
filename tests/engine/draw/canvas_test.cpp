#include <cstdio>

#include "engine/draw/stage.h"

namespace engine {
namespace {

constexpr uint32_t kRed = 0xff0000, kGreen = 0x00ff00, kBlue = 0x0000ff;

TEST_F(Stage, DrawsLaterSiblingsAndChildrenOnTop) {
  Image* red = Picture(canvas, Plain(kRed), {0, 0}, {400, 400});
  Image* green = Picture(canvas, Plain(kGreen), {100, 0}, {400, 400});
  Picture(red->node(), Plain(kBlue), {0, 150}, {400, 100});
  loop::Frame(0.02);
  EXPECT_EQ(At(-150, 0), "ff0000");
  EXPECT_EQ(At(0, 0), "00ff00");
  EXPECT_EQ(At(0, 150), "00ff00") << "a child lies above its parent only";
  EXPECT_EQ(At(-150, 150), "0000ff");
  green->node()->SetFirst();
  loop::Frame(0.02);
  EXPECT_EQ(At(0, 0), "ff0000");
  EXPECT_EQ(At(0, 150), "0000ff");
}

TEST_F(Stage, DrawsNothingWithoutAChange) {
  Image* red = Picture(canvas, Plain(kRed), {0, 0}, {400, 400});
  loop::Frame(0.02);
  loop::Frame(0.02);
  int drawn = Screen::FramesDrawn();
  for (int i = 0; i < 10; i++) loop::Frame(0.02);
  red->SetColor(red->color());
  loop::Frame(0.02);
  EXPECT_EQ(Screen::FramesDrawn(), drawn);
  red->SetAlpha(0.5f);
  loop::Frame(0.02);
  EXPECT_EQ(Screen::FramesDrawn(), drawn + 1);
  EXPECT_EQ(At(0, 0), "800000");
}

TEST_F(Stage, AppliesColorsAndGroups) {
  Picture(canvas, Plain(0x404040), {0, 0}, {1900, 1000});
  Image* grey = Picture(canvas, Plain(kGreen), {-300, 0}, {200, 200});
  grey->SetColorEffect(ColorEffect::kGrey);
  Image* light = Picture(canvas, Plain(0x204080), {0, 0}, {200, 200});
  light->SetColorEffect(ColorEffect::kLight);
  Image* faint = Picture(canvas, Plain(kRed), {300, 0}, {200, 200});
  Picture(faint->node(), Plain(kBlue), {50, 0}, {100, 200});
  faint->node()->Add<Group>()->SetAlpha(0.5f);
  loop::Frame(0.02);
  EXPECT_EQ(At(-300, 0), "959595");
  EXPECT_EQ(At(0, 0), "6080c0");
  EXPECT_EQ(At(250, 0), "a02020");
  EXPECT_EQ(At(350, 0), "501090") << "each picture of a group is faint by itself";
}

TEST_F(Stage, MasksByRectangleAndPicture) {
  Node* window = Node::Create("window", canvas);
  window->SetSize({200, 200});
  window->SetPosition(Vec2{-300, 0});
  window->Add<Mask>();
  Picture(window, Plain(kRed), {100, 0}, {200, 400});

  // Opaque on the left half only.
  std::vector<uint8_t> half;
  for (int i = 0; i < 64; i++)
    half.insert(half.end(), {255, 255, 255, uint8_t(i % 8 < 4 ? 255 : 0)});
  Image* shape =
      Picture(canvas, Sprite::Whole(Texture::FromPixels(8, 8, half.data())), {300, 0}, {200, 200});
  Mask* mask = shape->node()->Add<Mask>();
  mask->by_picture = true;
  mask->show_picture = false;
  Picture(shape->node(), Plain(kBlue), {0, 0}, {400, 100});
  loop::Frame(0.02);
  EXPECT_EQ(At(-250, 90), "ff0000");
  EXPECT_EQ(At(-190, 0), "000000");
  EXPECT_EQ(At(-250, 110), "000000");
  EXPECT_EQ(At(230, 0), "0000ff");
  EXPECT_EQ(At(370, 0), "000000") << "the mask is transparent here";
  EXPECT_EQ(At(150, 0), "000000") << "outside the mask";
  EXPECT_EQ(At(230, 80), "000000") << "the mask's own picture is hidden";
  shape->node()->SetPosition(Vec2{2000, 0});  // an empty mask
  loop::Frame(0.02);
  EXPECT_EQ(At(230, 0), "000000");
}

TEST_F(Stage, FillsAShareOfAPicture) {
  struct Case {
    Image::Fill from;
    float share;
    // Colors of the quarters: upper right, lower right, lower left, upper left.
    std::string shown;
  };
  using Fill = Image::Fill;
  const Case cases[] = {
      {Fill::kLeft, 0.5f, "..xx"},
      {Fill::kRight, 0.5f, "xx.."},
      {Fill::kBottom, 0.5f, ".xx."},
      {Fill::kTop, 0.5f, "x..x"},
      {Fill::kClock, 0.25f, "x..."},
      {Fill::kClock, 0.75f, "xxx."},
      {Fill::kCounterClock, 0.25f, "...x"},
      {Fill::kCounterClock, 0.75f, ".xxx"},
      {Fill::kClock, 0, "...."},
      {Fill::kClock, 1, "xxxx"},
  };
  Image* image = Picture(canvas, Plain(kRed), {0, 0}, {400, 400});
  for (const Case& c : cases) {
    image->SetFill(c.from, c.share);
    loop::Frame(0.02);
    std::string shown;
    for (Vec2 p : {Vec2{90, 110}, {90, -110}, {-90, -110}, {-90, 110}})
      shown += At(p.x, p.y) == "ff0000" ? 'x' : '.';
    EXPECT_EQ(shown, c.shown) << int(c.from) << " " << c.share;
  }
}

TEST_F(Stage, KeepsTheMarginsOfSlicedPictures) {
  // A red picture with a blue frame of two pixels.
  std::vector<uint8_t> pixels;
  for (int y = 0; y < 12; y++)
    for (int x = 0; x < 12; x++) {
      bool rim = x < 4 || y < 4 || x > 7 || y > 7;
      pixels.insert(pixels.end(), {uint8_t(rim ? 0 : 255), 0, uint8_t(rim ? 255 : 0), 255});
    }
  auto texture = Texture::FromPixels(12, 12, pixels.data());
  texture->smooth = false;
  auto sprite = Sprite::Whole(texture);
  sprite->size = {120, 120};
  sprite->slice = {40, 40, 40, 40};
  Image* image = Picture(canvas, sprite, {0, 0}, {800, 400});
  loop::Frame(0.02);
  EXPECT_EQ(At(-380, 0), "0000ff");
  EXPECT_EQ(At(-350, 0), "ff0000");
  EXPECT_EQ(At(0, 150), "ff0000");
  EXPECT_EQ(At(0, 180), "0000ff");
  image->node()->SetSize({40, 400});
  loop::Frame(0.02);
  EXPECT_EQ(At(-10, 0), "0000ff") << "margins without room shrink together";
  EXPECT_EQ(At(30, 0), "000000");
}

TEST_F(Stage, DrawsTheRoundStartOfAGauge) {
  Node* track = Node::Create("track", canvas);
  track->SetSize({800, 200});
  auto round = Plain(kRed, 12);
  round->slice = {0, 4, 0, 4};
  Image* bar = Picture(track, round, {0, 0}, {0, 0});
  struct Case {
    float from, to;
    std::string shown;  // at the left end, in the middle, at the right end
  };
  for (const auto& [from, to, shown] :
       std::vector<Case>{{0, 0.02f, "x.."}, {0.98f, 1, "..x"}, {0, 0, "..."}, {0, 0.5f, "xx."}}) {
    bar->node()->SetAnchors({from, 0}, {to, 1});
    loop::Frame(0.02);
    std::string seen;
    for (float x : {-220.f, -100.f, 220.f}) seen += At(x, 0) == "ff0000" ? 'x' : '.';
    EXPECT_EQ(seen, shown) << from << " to " << to;
  }
}

TEST_F(Stage, DrawsCamerasInOrder) {
  auto sprite = [&](uint32_t rgb, Vec3 at, int layer, int order) {
    Node* node = Node::Create("sprite");
    node->SetPosition(at);
    auto* s = node->Add<WorldSprite>();
    s->SetSprite(Plain(rgb));
    s->draw_size = {100, 100};
    s->sorting_layer = layer, s->sorting_order = order;
    return s;
  };
  sprite(kRed, {0, 0, 0}, 0, 5);
  sprite(kGreen, {20, 0, 0}, 0, 1);
  sprite(kBlue, {-20, 0, 1}, 0, 5);
  sprite(0xffffff, {1000, 0, 0}, 1, 0)->node()->layer = 3;
  auto camera = [&](Vec2 at, Rect viewport, uint32_t layers, int depth) {
    Node* node = Node::Create("camera");
    node->SetPosition(at);
    auto* c = node->Add<Camera>();
    c->viewport = viewport, c->layers = layers, c->depth = depth;
    return c;
  };
  Camera* main = camera({0, 0}, {0, 0, 1, 1}, 1, 0);
  Camera* corner = camera({1000, 0}, {0.75f, 0.75f, 0.25f, 0.25f}, 8, 1);
  corner->clear = true, corner->background = Color::Rgb(0x123456);
  loop::Frame(0.02);
  EXPECT_EQ(At(0, 0), "ff0000") << "a higher order above, of equals the one with lower z";
  EXPECT_EQ(At(60, 0), "00ff00");
  EXPECT_EQ(At(-60, 0), "0000ff");
  EXPECT_EQ(At(720, 405), "ffffff");
  EXPECT_EQ(At(500, 500), "123456");
  Vec2 pixel = corner->WorldToScreen({1000, 0});
  EXPECT_EQ(pixel, (Vec2{420, 236.25f}));
  EXPECT_EQ(corner->ScreenToWorld(pixel), (Vec2{1000, 0}));
  main->half_height = 270;
  loop::Frame(0.02);
  EXPECT_EQ(At(90, 0), "ff0000") << "half the height shows everything twice as large";
}

TEST_F(Stage, PlacesCanvasesBeforeACameraOrInTheWorld) {
  Node* eye = Node::Create("camera");
  eye->SetPosition(Vec2{5000, 0});
  Camera* camera = eye->Add<Camera>();
  camera->half_height = 5.4f;
  canvas->Get<Canvas>()->camera = camera;
  Picture(canvas, Plain(kRed), {400, 0}, {100, 100});

  // A label behind a sprite that is visible only inside the mask.
  Node* label = Node::Create("label");
  label->SetPosition(Vec2{5000, 0});
  label->SetScale(0.01f);
  label->Add<WorldCanvas>();
  Picture(label, Plain(kGreen), {0, 0}, {200, 200});
  Node* hidden = Node::Create("hidden");
  hidden->SetPosition(Vec2{5000, 0});
  auto* sprite = hidden->Add<WorldSprite>();
  sprite->SetSprite(Plain(kBlue));
  sprite->draw_size = {4, 1};
  sprite->sorting_order = 1;
  sprite->inside_mask = true;
  Node* hole = Node::Create("hole");
  hole->SetPosition(Vec2{5001, 0});
  hole->Add<WorldMask>()->sprite = Plain(kRed, 2);
  loop::Frame(0.02);
  EXPECT_EQ(At(400, 0), "ff0000");
  EXPECT_EQ(At(0, 80), "00ff00");
  EXPECT_EQ(At(-20, 0), "00ff00") << "the sprite is hidden outside the mask";
  EXPECT_EQ(At(50, 0), "0000ff");
  EXPECT_EQ(At(150, 0), "0000ff");
  EXPECT_EQ(At(250, 0), "000000");

  eye->SetPosition(Vec2{5002, 0});
  loop::Frame(0.02);
  EXPECT_EQ(At(400, 0), "ff0000") << "the interface goes with its camera";
  EXPECT_EQ(At(-200, 80), "00ff00") << "the world does not";
}

TEST_F(Stage, FindsTheNodeUnderATap) {
  std::vector<uint8_t> half;
  for (int i = 0; i < 64; i++) half.insert(half.end(), {255, 0, 0, uint8_t(i % 8 < 4 ? 255 : 0)});
  auto named = [](Image* image, const char* name) {
    image->node()->name = name;
    image->touch = true;
    return image;
  };
  named(Picture(canvas, Plain(kRed), {0, 0}, {400, 400}), "ground");
  auto tower = Sprite::Whole(Texture::FromPixels(8, 8, half.data()));
  named(Picture(canvas, tower, {0, 0}, {200, 200}), "tower")->touch_opaque = true;
  Image* veil = named(Picture(canvas, Plain(kBlue), {0, 0}, {100, 100}), "veil");
  Group* group = veil->node()->Add<Group>();
  Node* window = Node::Create("window", canvas);
  window->SetSize({100, 100});
  window->SetPosition(Vec2{-100, 0});
  window->Add<Mask>();
  named(Picture(window, Plain(kGreen), {0, 0}, {400, 400}), "row");

  auto under = [](Vec2 unit) {
    std::string names;
    for (auto& node : scene::TouchableNodesUnder(Screen::ToPixels(unit))) names += node->name + " ";
    return names;
  };
  EXPECT_EQ(under({-20, 0}), "veil tower ground ");
  EXPECT_EQ(under({20, 0}), "veil ground ") << "the tower is transparent there";
  group->SetTouchable(false);
  EXPECT_EQ(under({20, 0}), "ground ");
  EXPECT_EQ(under({-80, 40}), "row tower ground ");
  EXPECT_EQ(under({-80, 60}), "tower ground ") << "the row shows only within its window";
  veil->node()->SetActive(false);
  EXPECT_EQ(under({700, 0}), "");
}

TEST_F(Stage, DrawsLinesAndSmallSprites) {
  Line* line = Node::Create("line", canvas)->Add<Line>();
  line->width = 40;
  line->points = {{-400, 0}, {0, 0}, {0, 400}};
  line->SetColor(Color::Rgb(kRed));
  // A red and a blue half, twice as long as wide. The pattern continues around the corner.
  const uint8_t pixels[] = {255, 0, 0, 255, 0, 0, 255, 255};
  auto texture = Texture::FromPixels(2, 1, pixels);
  texture->smooth = false;
  Line* pattern = Node::Create("pattern", canvas)->Add<Line>();
  pattern->width = 40;
  pattern->points = {{200, 0}, {300, 0}, {300, 400}};
  pattern->sprite = Sprite::Whole(texture);
  SpriteBatch* steps = Node::Create("steps", canvas)->Add<SpriteBatch>();
  for (int i = 0; i < 3; i++)
    steps->sprites.Add({Plain(kGreen, 40), {500.f + 100 * float(i), 0}, 45});
  loop::Frame(0.02);
  EXPECT_EQ(At(-200, 0), "ff0000");
  EXPECT_EQ(At(0, 200), "ff0000");
  EXPECT_EQ(At(-200, 30), "000000");
  EXPECT_EQ(At(220, 0), "ff0000");
  EXPECT_EQ(At(260, 0), "0000ff");
  EXPECT_EQ(At(300, 40), "0000ff") << "20 units of the second copy were left";
  EXPECT_EQ(At(300, 80), "ff0000");
  EXPECT_EQ(At(700, 24), "00ff00") << "turned onto its corner";
  EXPECT_EQ(At(718, 18), "000000");
}

TEST_F(Stage, BatchesManySprites) {
  auto frame = Plain(kRed), icon = Plain(kBlue);
  for (int i = 0; i < 20; i++) {
    Image* row = Picture(canvas, frame, {0, 500 - 50.f * float(i)}, {400, 48});
    Picture(row->node(), icon, {-150, 0}, {40, 40});
  }
  loop::Frame(0.02);
  EXPECT_EQ(Screen::Batches(), 2);
  EXPECT_EQ(At(-150, 500 - 19 * 50), "0000ff");
  EXPECT_EQ(At(0, 500 - 19 * 50), "ff0000");
}

TEST_F(Stage, FitsCanvasesToTheScreen) {
  struct Case {
    int width, height;
    Vec2 units;
  };
  for (const Case& c : {Case{2160, 1080, {2160, 1080}}, Case{1024, 768, {1920, 1440}},
                        Case{960, 540, {1920, 1080}}}) {
    Screen::ResizeWindow(c.width, c.height);
    loop::Frame(0.02);
    EXPECT_EQ(canvas->size(), c.units) << c.width;
    EXPECT_EQ(Screen::ToUnits({0, 0}), c.units / -2);
  }
}

}  // namespace
}  // namespace engine
