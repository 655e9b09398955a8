#include <atomic>
#include <fstream>
#include <mutex>
#include <sstream>
#include <thread>

#include "engine/draw/ahead.h"
#include "engine/draw/device.h"
#include "engine/draw/stage.h"

namespace engine {
namespace {

std::string Read(const std::string& file) {
  std::ifstream in(file, std::ios::binary);
  std::ostringstream bytes;
  bytes << in.rdbuf();
  return bytes.str();
}

TEST_F(Stage, ShowsAPictureOfTheScreen) {
  Picture(canvas, Plain(0xff0000), {-480, 0}, {960, 1080});
  Picture(canvas, Plain(0x0000ff), {480, 0}, {960, 1080});
  loop::Frame(0.02);
  std::string file = harness::Scratch() + "/screen.png";
  ASSERT_TRUE(Screen::SavePicture(file));
  EXPECT_FALSE(Screen::SavePicture(harness::Scratch() + "/missing/screen.png"));

  std::string bytes = Read(file);
  auto texture = Texture::Load(bytes);
  ASSERT_TRUE(texture);
  EXPECT_EQ(texture->width, 480);
  EXPECT_EQ(texture->height, 270);
  Picture(canvas, Sprite::Whole(texture), {0, 0}, {960, 540});
  loop::Frame(0.02);
  EXPECT_EQ(At(-240, 0), "ff0000");
  EXPECT_EQ(At(240, 0), "0000ff");

  for (const std::string& broken : {std::string(), std::string("no picture"), bytes.substr(0, 40),
                                    bytes.substr(0, bytes.size() / 2)})
    EXPECT_FALSE(Texture::Load(broken)) << broken.size();
  // The file is valid at both ends and damaged in between, which is found when it is decoded. The
  // picture is then missing.
  std::fill(bytes.begin() + 60, bytes.end() - 20, 'x');
  Picture(canvas, Sprite::Whole(Texture::Load(bytes)), {0, 0}, {960, 540});
  loop::Frame(0.02);
  EXPECT_EQ(At(-240, 0), "ff0000");
}

TEST_F(Stage, LoadsMasksLate) {
  Picture(canvas, Plain(0xff0000), {0, 0}, {1920, 1080});
  loop::Frame(0.02);
  const std::string file = harness::Scratch() + "/mask.png";
  ASSERT_TRUE(Screen::SavePicture(file));
  Image* shape = Picture(canvas, Sprite::Whole(Texture::Load(Read(file))), {0, 0}, {200, 200});
  shape->node()->Add<Mask>()->by_picture = true;
  Picture(shape->node(), Plain(0x0000ff), {0, 0}, {100, 100});
  loop::Frame(0.02);
  EXPECT_EQ(At(0, 0), "0000ff");
}

TEST_F(Stage, UpdatesPixelsInPlace) {
  Image* image = Picture(canvas, Plain(0xff0000, 8), {0, 0}, {800, 800});
  image->SetColorEffect(ColorEffect::kGrey);
  loop::Frame(0.02);
  image->SetColorEffect(ColorEffect::kNormal);
  loop::Frame(0.02);
  const uint8_t green[] = {0, 255, 0, 255, 0, 255, 0, 255, 0, 255, 0, 255, 0, 255, 0, 0};
  auto texture = image->sprite()->texture;
  texture->Update(6, 0, 2, 2, green);
  texture->Update(7, 7, 2, 2, green);  // outside of the texture, so it is refused
  loop::Redraw();
  loop::Frame(0.02);
  EXPECT_EQ(At(250, 350), "00ff00");
  EXPECT_EQ(At(350, -350), "ff0000");
  EXPECT_TRUE(texture->IsTappableAt(7, 0));
  EXPECT_FALSE(texture->IsTappableAt(7, 1));
  EXPECT_FALSE(texture->IsTappableAt(8, 0));
}

// A picture that blocks until the test allows reading it.
struct Slow {
  std::mutex gate;
  std::string bytes = [] {
    std::vector<uint8_t> pixels;
    for (int i = 0; i < 64 * 64; i++) pixels.insert(pixels.end(), {0, 255, 0, 255});
    return Texture::FromPixels(64, 64, pixels.data())->Png();
  }();
  Ref<Sprite> sprite = Sprite::Whole(Texture::LoadLazily(bytes, [this] {
    std::lock_guard lock(gate);
    return bytes;
  }));
};

TEST_F(Stage, DoesntWaitForPictures) {
  Picture(canvas, Plain(0xff0000), {0, 0}, {1920, 1080});
  loop::Frame(0.02);
  Slow slow;
  {
    std::lock_guard lock(slow.gate);
    Picture(canvas, slow.sprite, {0, 0}, {800, 800});
    loop::Frame(0.02);  // would block if a frame waited for the picture
    EXPECT_FALSE(ahead::IsDecoded());
  }
  // The picture appears by itself when it is decoded.
  for (int i = 0; i < 20000 && !ahead::IsDecoded(); i++) {
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
    loop::Frame(0.001);
  }
  EXPECT_TRUE(ahead::IsDecoded());
  EXPECT_EQ(At(0, 0), "00ff00");
}

// As on a slow machine.
TEST_F(Stage, LoadsPicturesDuringLongFrames) {
  Slow slow;
  Picture(canvas, slow.sprite, {0, 0}, {800, 800});
  for (int i = 0; i < 20000 && (i < 2 || !ahead::IsDecoded()); i++) {
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
    device.began = double(SDL_GetPerformanceCounter()) / double(SDL_GetPerformanceFrequency()) - 1;
    loop::Frame(0.001);
  }
  device.began = 0;
  EXPECT_TRUE(ahead::IsDecoded());
}

// A window appears when its pictures are loaded. If that takes too long, it appears without them.
TEST_F(Stage, DelaysNewWindowsUntilTheirPicturesAreLoaded) {
  loop::Frame(0.02);
  EXPECT_FALSE(ahead::IsHoldingLastFrame());
  Slow slow;
  {
    std::lock_guard lock(slow.gate);
    ahead::HoldLastFrameUntilDecoded();
    EXPECT_TRUE(ahead::IsHoldingLastFrame());
    Picture(canvas, slow.sprite, {0, 0}, {800, 800});
    loop::Frame(0.5);
    EXPECT_TRUE(ahead::IsHoldingLastFrame());
    loop::Frame(0.5);
    EXPECT_FALSE(ahead::IsHoldingLastFrame());
  }
  At(0, 0);  // waits for the picture
  ahead::HoldLastFrameUntilDecoded();
  loop::Frame(0.02);
  EXPECT_FALSE(ahead::IsHoldingLastFrame()) << "nothing is missing any more";
}

TEST_F(Stage, DrawsPrefetchedPicturesInTheFirstFrame) {
  Slow slow;
  ahead::Prefetch(slow.sprite);
  for (int i = 0; i < 20000 && !ahead::IsDecoded(); i++) {
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
    loop::Frame(0.001);
  }
  std::lock_guard lock(slow.gate);  // blocks reading from now on
  Picture(canvas, slow.sprite, {0, 0}, {800, 800});
  loop::Frame(0.02);
  EXPECT_TRUE(ahead::IsDecoded());
  EXPECT_EQ(At(0, 0), "00ff00");
}

TEST_F(Stage, FreesInvisiblePictures) {
  std::vector<uint8_t> pixels(2048 * 2048 * 4, 255);
  const std::string file = Texture::FromPixels(2048, 2048, pixels.data())->Png();
  auto read = std::make_shared<std::atomic<int>>(0);
  const Ref<Texture> seen = Texture::LoadLazily(file, [=] { return ++*read, file; });
  Picture(canvas, Sprite::Whole(seen), {0, 0}, {100, 100});
  auto show = [&](const Ref<Texture>& texture) {
    Node* node = Picture(canvas, Sprite::Whole(texture), {200, 0}, {100, 100})->node();
    loop::Frame(0.02);
    At(0, 0);  // waits for all pictures
    node->Destroy();
    loop::Redraw();
    loop::Frame(5);
  };
  const Ref<Texture> gone = Texture::LoadLazily(file, [=] { return ++*read, file; });
  show(gone);
  const std::vector<Ref<Texture>> others{Texture::Load(file), Texture::Load(file),
                                         Texture::Load(file)};
  for (auto& other : others) show(other);
  EXPECT_EQ(*read, 2);
  show(gone);
  EXPECT_EQ(*read, 3) << "it was released and is read again, the one on screen is not";

  // A window covers the view. When it closes, the earlier pictures must be there.
  Node* before = Picture(canvas, Sprite::Whole(gone), {200, 0}, {100, 100})->node();
  loop::Frame(0.02);
  ahead::PinVisiblePictures();
  before->Destroy();
  for (auto& other : others) show(other);
  show(gone);
  EXPECT_EQ(*read, 3);
  ahead::UnpinPictures();
  for (auto& other : others) show(other);
  show(gone);
  EXPECT_EQ(*read, 4);
}

}  // namespace
}  // namespace engine
