#include "services/utilities.h"

#include <re2/re2.h>

#include "engine/core/wall_clock.h"
#include "services/common.h"
#include "services/message.h"

namespace ostravel {
namespace {

// An invalid pattern matches nothing.
const RE2* BannedWordsPatternOrNull() {
  static std::string source;
  static std::unique_ptr<RE2> pattern;
  if (!pattern || source != StringUtil::banwords) {
    RE2::Options options;
    options.set_case_sensitive(false);
    options.set_log_errors(false);
    source = StringUtil::banwords;
    pattern = std::make_unique<RE2>(source, options);
  }
  // A pattern that matches an empty text would ban every text.
  return pattern->ok() && !RE2::PartialMatch("", *pattern) ? pattern.get() : nullptr;
}

}  // namespace

std::string StringUtil::banwords;

bool StringUtil::CheckBanWord(const std::string& text) {
  const RE2* words = BannedWordsPatternOrNull();
  return words && RE2::PartialMatch(text, *words);
}

std::string StringUtil::ConvertBanWord(const std::string& text) {
  std::string clean = text;
  if (const RE2* words = BannedWordsPatternOrNull()) RE2::GlobalReplace(&clean, *words, "**");
  return clean;
}

bool StringUtil::AlertBanWord(const std::string& text) {
  if (!CheckBanWord(text)) return false;
  On<Message>::Publish({Message::kToast, Common::GetI2Text("error_banned_word")});
  return true;
}

bool StringUtil::IsAllowed(const std::string& text) {
  return std::all_of(text.begin(), text.end(), [](char c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') ||
           std::string_view("!@#$%&*?").find(c) != std::string_view::npos;
  });
}

std::string StringUtil::Loc2XY(const List<int>& loc) {
  return loc.empty() ? "" : Format("X:{0} Y:{1}", loc.Get(1), loc.Get(2));
}

std::string StringUtil::Get(const Json& value) {
  if (value.IsNumber() && double(value.Long()) == value.Double())
    return FormatValue(value.Long(), "N0");
  if (value.IsNumber()) return FormatValue(value.Double(), "");
  std::string text = value.Str();
  for (size_t at = 0; (at = text.find("\\n", at)) != std::string::npos; at++)
    text.replace(at, 2, "\n");
  return text;
}

std::string StringUtil::OneLine(const std::string& text) {
  auto letters = Characters(Get(text));
  for (char32_t& c : letters)
    if (c < U' ' || c == U'\u0085' || c == U'\u2028' || c == U'\u2029') c = U' ';
  return Utf8(letters);
}

std::string StringUtil::Join(const List<Json>& values) {
  std::string joined;
  for (const Json& value : values) joined += Get(value);
  return joined;
}

std::string StringUtil::Kilo(int value, int limit) {
  return value < limit ? FormatValue(value, "N0") : FormatValue(value / 1000, "N0") + "K";
}

std::string StringUtil::DateTime(engine::Time time) {
  std::string stamp = FormatValue(time, "yyMMddHHmmss") + Format("{0:D3}", int(time.ms % 1000));
  return stamp.starts_with('0') ? stamp.substr(1) : stamp;
}

std::string StringUtil::HourMin(engine::Time time) { return FormatValue(time, "HH:mm"); }

std::string StringUtil::MinSecond(int seconds) {
  return Digit(seconds / 60) + ":" + Digit(seconds % 60);
}

std::string StringUtil::Time(int seconds) {
  return std::to_string(seconds / 3600) + ":" + Digit(seconds / 60 % 60) + ":" +
         Digit(seconds % 60);
}

std::string StringUtil::DayHour(int hours) {
  return std::to_string(hours / 24) + "d" + std::to_string(hours % 24) + "h";
}

std::string StringUtil::Digit(int number) {
  return (number < 10 ? "0" : "") + std::to_string(number);
}

// --- time

int64_t TimeUtil::GetUnixMiliSecond() { return clock::Wall().ms; }

std::string TimeUtil::MinSec(int seconds) { return StringUtil::MinSecond(std::max(0, seconds)); }

// --- random numbers, geometry, colours

Color Rand::Get(Color a, Color b) {
  auto between = [](float from, float to) {
    return float(Get(int(std::lround(from * 255)), int(std::lround(to * 255)))) / 255;
  };
  return {between(a.r, b.r), between(a.g, b.g), between(a.b, b.b), between(a.a, b.a)};
}

bool GeoUtil::IsLineIn(Vec2 from, Vec2 to, const Rect& area) {
  auto inside = [&](Vec2 p) {
    return p.x > area.x && p.x < area.right() && p.y > area.y && p.y < area.top();
  };
  if (inside(from) || inside(to)) return true;
  const Vec2 corners[] = {
      {area.x, area.top()}, {area.right(), area.top()}, {area.right(), area.y}, {area.x, area.y}};
  for (int i = 0; i < 4; i++) {
    Vec2 a = corners[i], b = corners[(i + 1) % 4];
    // Two lines cross if the ends of each are on both sides of the other.
    if (IsCross(b - a, from - a) * IsCross(b - a, to - a) < 0 &&
        IsCross(to - from, b - from) * IsCross(to - from, a - from) < 0)
      return true;
  }
  return false;
}

Color ColorUtil::GetColor(int rgb) {
  return {float(rgb >> 16 & 255) / 256, float(rgb >> 8 & 255) / 256, float(rgb & 255) / 256, 1};
}

Color ColorUtil::GetColor32(uint32_t argb) {
  return Color::Rgb(argb & 0xFFFFFF, argb < 0x1000000 ? 1 : float(argb >> 24) / 255);
}

}  // namespace ostravel
