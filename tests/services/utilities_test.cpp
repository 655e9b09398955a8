// Small helper functions.
#include "services/utilities.h"

#include "app/error_log_manager.h"
#include "engine/data/text.h"
#include "harness/basic.h"
#include "services/texture_util.h"
#include "state/table.h"

namespace ostravel {

TEST(Utilities, FormatTextsAndTimes) {
  const engine::Time morning{1741158489012};  // 5 March 2025, 07:08:09.012
  const std::pair<std::string, std::string> cases[] = {
      {StringUtil::DateTime(morning), "250305070809012"},
      {StringUtil::HourMin(morning), "07:08"},
      {StringUtil::Time(3725), "1:02:05"},
      {StringUtil::MinSecond(65), "01:05"},
      {StringUtil::DayHour(49), "2d1h"},
      {StringUtil::Kilo(1500, 1000), "1K"},
      {StringUtil::Kilo(999, 1000), "999"},
      {StringUtil::Get(1234567), "1,234,567"},
      {StringUtil::Get("a\\nb"), "a\nb"},
      {StringUtil::Join({1000, " of ", "x"}), "1,000 of x"},
      {StringUtil::Loc2XY({1, 12, 800}), "X:12 Y:800"},
      {StringUtil::Loc2XY({}), ""},
      {TimeUtil::MinSec(-5), "00:00"},
      {FormatValue(TimeUtil::GetDate(0), "yyyy-MM-dd HH:mm:ss"), "2019-12-31 15:00:00"},
  };
  for (const auto& [is, should] : cases) EXPECT_EQ(is, should);
  EXPECT_TRUE(StringUtil::IsAllowed("Ab9!?"));
  EXPECT_TRUE(StringUtil::IsAllowed(""));
  EXPECT_FALSE(StringUtil::IsAllowed("a b"));
  EXPECT_FALSE(StringUtil::IsAllowed("\xC3\xA9"));
  EXPECT_EQ(MathUtil::Range(5, 10, 0), 0);
  EXPECT_FLOAT_EQ(ColorUtil::GetColor(0xFF0000).r, 255 / 256.f);
  EXPECT_EQ(ColorUtil::GetColor32(0x00FF0000), (Color{1, 0, 0, 1}));
}

TEST(Utilities, CountHoursFromTheGamesEpoch) {
  const int now = TimeUtil::GetSecond();
  EXPECT_NEAR(double(TimeUtil::GetMiliSecond()), now * 1000.0, 5000);
  EXPECT_EQ(TimeUtil::GetRemainHour(now + 2 * TimeUtil::HOUR + 1800), 2);
  const int week = TimeUtil::GetRemainNextWeekHour();
  EXPECT_EQ(
      TimeUtil::GetSecond(TimeUtil::GetDate(now + (week + 1) * TimeUtil::HOUR)) / TimeUtil::WEEK,
      now / TimeUtil::WEEK + 1);
}

TEST(Utilities, HideBannedWords) {
  const std::tuple<const char*, const char*, const char*> cases[] = {
      {"darn|heck", "What the HECK, darned", "What the **, **ed"},
      {"", "anything", "anything"},
      {"darn|", "an empty word", "an empty word"},
      {"(", "a broken pattern (", "a broken pattern ("},
  };
  for (const auto& [words, text, clean] : cases) {
    StringUtil::banwords = words;
    EXPECT_EQ(StringUtil::ConvertBanWord(text), clean);
    EXPECT_EQ(StringUtil::CheckBanWord(text), std::string(text) != clean);
  }
}

TEST(Utilities, FindLinesThroughAnArea) {
  const Rect area{0, 0, 10, 10};
  EXPECT_TRUE(GeoUtil::IsLineIn({-5, 5}, {15, 6}, area));
  EXPECT_TRUE(GeoUtil::IsLineIn({5, 5}, {50, 50}, area));
  EXPECT_FALSE(GeoUtil::IsLineIn({-5, 5}, {5, 20}, area));
  EXPECT_FALSE(GeoUtil::IsLineIn({-5, 5}, {0, 5}, area)) << "it ends at the edge";
}

TEST(Utilities, ShuffleUniformly) {
  random::Seed(7);
  std::map<List<int>, int> seen;
  for (int i = 0; i < 6000; i++) {
    List<int> list{1, 2, 3};
    Rand::Shuffle(list);
    seen[list]++;
  }
  EXPECT_EQ(seen.size(), 6u);
  for (const auto& [order, times] : seen) EXPECT_NEAR(times, 1000, 150);
}

TEST(Utilities, CropPictures) {
  // A wide picture: red with a green square in the middle.
  std::vector<uint8_t> pixels;
  for (int y = 0; y < 100; y++)
    for (int x = 0; x < 300; x++) {
      bool middle = x >= 100 && x < 200;
      pixels.insert(pixels.end(), {uint8_t(middle ? 0 : 255), uint8_t(middle ? 255 : 0), 0, 255});
    }
  auto portrait = TextureUtil::ScaleTexture(Texture::FromPixels(300, 100, pixels.data()), 20, 20);
  for (const std::string& text :
       {TextureUtil::TextureToBase64PNG(portrait),
        "data:image/jpeg;base64," + TextureUtil::TextureToBase64JPG(portrait)}) {
    auto again = TextureUtil::Base64ToTexture(text);
    ASSERT_TRUE(again);
    ASSERT_EQ(again->width, 20);
    auto bytes = again->Pixels();
    for (size_t at : {size_t(0), size_t(19), size_t(399)}) {
      EXPECT_LT(bytes[at * 4], 60) << at;
      EXPECT_GT(bytes[at * 4 + 1], 200) << at;
    }
  }
  EXPECT_FALSE(TextureUtil::Base64ToTexture("bm8gcGljdHVyZQ=="));
}

TEST(Utilities, DrawTransparentPicturesOnWhite) {
  std::vector<uint8_t> pixels(20 * 20 * 4);  // transparent, with black as the hidden color
  for (size_t i = 0; i < 200; i++) pixels[i * 4 + 3] = 255;
  auto drawing = Texture::FromPixels(20, 20, pixels.data());
  auto bytes = TextureUtil::Base64ToTexture(TextureUtil::TextureToBase64JPG(drawing))->Pixels();
  EXPECT_LT(bytes[0], 30);
  EXPECT_GT(bytes[399 * 4], 225);
}

TEST(Utilities, RotatePhotosUpright) {
  const std::string colors = "rgbk";  // upper left, upper right, lower left, lower right
  std::vector<uint8_t> pixels;
  for (int y = 0; y < 32; y++)
    for (int x = 0; x < 32; x++) {
      const char color = colors[size_t(y / 16 * 2 + x / 16)];
      for (char channel : {'r', 'g', 'b'}) pixels.push_back(color == channel ? 255 : 0);
      pixels.push_back(255);
    }
  const std::string plain =
      *FromBase64(TextureUtil::TextureToBase64JPG(Texture::FromPixels(32, 32, pixels.data())));
  auto seen = [](const std::string& photo) {
    const auto bytes = TextureUtil::SquareFromGallery(ToBase64(photo), 20)->Pixels();
    std::string corners;
    for (size_t at : {42, 57, 342, 357}) {
      const uint8_t* pixel = &bytes[at * 4];
      corners += pixel[0] > 150 ? 'r' : pixel[1] > 150 ? 'g' : pixel[2] > 150 ? 'b' : 'k';
    }
    return corners;
  };
  EXPECT_EQ(seen(plain), "rgbk");
  const char* upright[] = {"rgbk", "grkb", "kbgr", "bkrg", "rbgk", "brkg", "kgbr", "gkrb"};
  for (char way = 1; way <= 8; way++)
    for (bool little : {true, false}) {
      std::string exif(
          "\xFF\xE1\0\x22"
          "Exif\0\0",
          10);
      exif += little ? std::string("II*\0\x8\0\0\0\x1\0\x12\x1\x3\0\x1\0\0\0", 18) + way +
                           std::string(7, '\0')
                     : std::string("MM\0*\0\0\0\x8\0\x1\x1\x12\0\x3\0\0\0\x1\0", 19) + way +
                           std::string(6, '\0');
      EXPECT_EQ(seen(plain.substr(0, 2) + exif + plain.substr(2)), upright[way - 1]) << int(way);
    }
}

TEST(Errors, AreReportedInOneLineWithTheDevice) {
  std::string line =
      ErrorLogManager::FormatCrashLogIfError(LogLevel::kError, "gone, OS:x", "UITitle.Start");
  EXPECT_TRUE(line.starts_with(
      "ErrorType:Exception, ErrorName:gone, OS:x, ErrorTrace:UITitle.Start, UTC:"));
  EXPECT_NE(line.find(", ProcessorType:"), std::string::npos);
  EXPECT_TRUE(ErrorLogManager::FormatCrashLogIfError(LogLevel::kError, "x", "")
                  .starts_with("ErrorType:Error,"));
  EXPECT_EQ(ErrorLogManager::FormatCrashLogIfError(LogLevel::kWarning, "x", ""), "");
}

}  // namespace ostravel
