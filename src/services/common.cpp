#include "services/common.h"

#include <algorithm>
#include <cmath>

#include "engine/assets/bundle.h"
#include "engine/core/random.h"
#include "engine/core/settings.h"
#include "engine/draw/font.h"
#include "engine/host/host.h"
#include "services/version_info.h"

namespace ostravel {
namespace {

std::string TwoDigits(int64_t number) { return Format("{0:D2}", number); }

// 1.9k: tenths are cut off, never rounded up to what the player doesn't have.
std::string FormatShortNumber(int64_t value, bool dropZero) {
  static constexpr std::pair<int64_t, char> units[] = {
      {1000000000, 'B'}, {1000000, 'M'}, {1000, 'k'}};
  for (auto [size, letter] : units) {
    if (value < size) continue;
    const double cut = double(value / (size / 10)) / 10;
    return FormatValue(cut, dropZero ? "0.#" : "0.0") + letter;
  }
  return std::to_string(value);
}

constexpr int64_t kDay = 86400;

struct Unit {
  int64_t size;
  const char* text;
};
constexpr Unit kUnits[] = {{kDay, "days"}, {3600, "hours"}, {60, "minutes"}, {1, "seconds"}};
constexpr Unit kShort[] = {
    {kDay, "short_days"}, {3600, "short_hours"}, {60, "short_minutes"}, {1, "short_seconds"}};
constexpr Unit kAgo[] = {
    {kDay, "days ago"}, {3600, "hours ago"}, {60, "min ago"}, {1, "seconds ago"}};

std::string FormatLargestUnit(std::span<const Unit> units, int64_t seconds) {
  seconds = std::max<int64_t>(seconds, 0);
  for (const Unit& unit : units)
    if (seconds >= unit.size || unit.size == 1)
      return Common::GetI2Text(unit.text, seconds / unit.size);
  return "";
}

std::string FormatAllUnits(std::span<const Unit> units, int64_t seconds) {
  std::string text;
  for (const Unit& unit : units) {
    if (seconds < unit.size) continue;
    const std::string part = Common::GetI2Text(unit.text, seconds / unit.size);
    text = text.empty() ? part : Common::GetI2Text("time_and", text, part);
    seconds %= unit.size;
  }
  return text;
}

// "01:02:03", from a day on "03d 01:02:03".
std::string WithDays(int64_t seconds, const std::string& clock) {
  return seconds < kDay ? clock : Common::GetI2Text("days_clock", seconds / kDay, clock);
}

List<std::string> WithAll(const char* all, List<std::string> list) {
  list.Insert(0, all);
  return list;
}

Color Bytes(int r, int g, int b) { return {float(r) / 255, float(g) / 255, float(b) / 255, 1}; }

}  // namespace

const List<std::string> Common::LANG_NAMES{"English",  "한국어",    "简体中文",       "繁體中文",
                                           "日本語",   "Русский",   "Español",        "عربي",
                                           "Francais", "português", "Tiếng Việt",     "Deutsch",
                                           "فارسی",    "Türk",      "Українська мова"};
const List<std::string> Common::LANG_CODES{"en", "ko", "zh-CN", "zh-TW", "ja", "ru", "es", "ar",
                                           "fr", "pt", "vi",    "de",    "fa", "tr", "uk"};
const List<std::string> Common::LANG_NAMES_WITH_ALL = WithAll("All", LANG_NAMES);
const List<std::string> Common::LANG_CODES_WITH_ALL = WithAll("all", LANG_CODES);

void Common::Init() {
  texts::SetLanguageAndRefreshTexts(GetLangCode());
  Font::SetLanguage(GetLangCode());
}

std::string Common::GetLangCode() {
  std::string code = settings::GetText("ck_lang");
  if (!code.empty()) return code;
  const Device& device = Device::This();
  if (Config::IsArab())
    code = "ar";
  else if (Config::IsTurkey())
    code = "tr";
  else if (device.language == "zh")
    code = device.country == "TW" || device.country == "HK" ? "zh-TW" : "zh-CN";
  else
    code =
        device.language == "fa" || !LANG_CODES.Contains(device.language) ? "en" : device.language;
  settings::SetText("ck_lang", code);
  return code;
}

std::string Common::GetI2Text(const std::string& key) {
  if (const std::string* text = texts::Find(key)) return *text;
  return key.starts_with("error") ? key : "";
}

void Common::SetPrefsString(const std::string& key, const std::string& value) {
  settings::SetText(key, value);
}
void Common::SetPrefsInt(const std::string& key, int value) { settings::SetInt(key, value); }
int Common::GetPrefsInt(const std::string& key, int defaultValue) {
  return settings::GetInt(key, defaultValue);
}

std::string Common::ConvertCommaNumber(int64_t value) { return FormatValue(value, "N0"); }
std::string Common::ConvertCommaNumber(uint64_t value) { return FormatValue(value, "N0"); }
std::string Common::ConvertCommaNumber(double value) { return FormatValue(value, "#,0.#"); }
std::string Common::ConvertCommaNumber(const std::string& value) {
  return ConvertCommaNumber(Json(value).Long());
}

std::string Common::ConvertResourceToString(int64_t value) {
  return FormatShortNumber(value, false);
}
std::string Common::ConvertResourceToString2(int64_t value) {
  return FormatShortNumber(value, true);
}

std::string Common::GetKlayText(int klay) {
  if (klay % 100 <= 0) return Format("{0:#,##0} KLAY", klay / 100);
  return Format("{0:#,##0.0#} KLAY", klay / 100.0);
}

std::string Common::GetRank(int rank) {
  if (GetLangCode() != "en") return GetI2Text("ordinal", std::to_string(rank));
  static const char* const ends[] = {"", "st", "nd", "rd"};
  return std::to_string(rank) + (rank >= 0 && rank <= 3 ? ends[rank] : "th");
}

std::string Common::ConvertSecToTimeString(int64_t seconds) {
  return WithDays(seconds, ConvertSecToTimeString3(seconds % kDay));
}

std::string Common::ConvertSecToTimeString2(int64_t seconds) {
  seconds = std::max<int64_t>(seconds, 0);
  return TwoDigits(seconds / 60) + ":" + TwoDigits(seconds % 60);
}

std::string Common::ConvertSecToTimeString3(int64_t seconds) {
  seconds = std::max<int64_t>(seconds, 0);
  return TwoDigits(seconds / 3600) + ":" + ConvertSecToTimeString2(seconds % 3600);
}

std::string Common::ConvertSecToTimeString4(int64_t seconds) {
  return FormatLargestUnit(kUnits, seconds);
}

std::string Common::ConvertSecToTimeString5(int64_t seconds) {
  return FormatAllUnits(kUnits, seconds);
}

std::string Common::ConvertSecToTimeString6(int64_t seconds) {
  if (seconds < kDay) return ConvertSecToTimeString(seconds);
  return WithDays(seconds, TwoDigits(seconds % kDay / 3600) + ":" + TwoDigits(seconds % 3600 / 60));
}

std::string Common::ConvertSecToShortUnits(int64_t seconds) {
  return FormatAllUnits(kShort, seconds);
}

std::string Common::ConvertSecToAgoString(int64_t seconds) {
  return seconds < 1 ? GetI2Text("just now") : FormatLargestUnit(kAgo, seconds);
}

std::string Common::ConverTimeString(int64_t seconds) {
  return ConverTimeString(Time{seconds * 1000});
}
std::string Common::ConverTimeString(Time dateTime) {
  return FormatValue(dateTime, "yyyy-MM-dd HH:mm");
}
std::string Common::ConverDateString(int64_t seconds) {
  return FormatValue(Time{seconds * 1000}, "yyyy-MM-dd");
}

std::string Common::GetUUID() {
  std::string id = random::Secret(32);
  id[12] = '4';
  id[16] = "89ab"[std::stoi(id.substr(16, 1), nullptr, 16) % 4];
  for (size_t at : {8, 13, 18, 23}) id.insert(at, 1, '-');
  return id;
}

Color Common::GetVipEnableColor(bool enabled) {
  return enabled ? Bytes(255, 255, 255) : Bytes(135, 135, 135);
}
Color Common::GetSelectTextColor(bool enabled) {
  return enabled ? Bytes(0, 174, 239) : Bytes(255, 255, 255);
}
Color Common::GetConditionColor(bool met) { return met ? Bytes(246, 233, 0) : Bytes(212, 48, 22); }
Color Common::GetActiveTextColor(bool active) {
  return active ? Bytes(255, 255, 255) : Bytes(59, 72, 92);
}
Color Common::GetGradeColor(int grade) {
  switch (grade) {
    case 1:
      return Bytes(172, 202, 212);
    case 2:
      return Bytes(0, 186, 255);
    case 3:
      return Bytes(192, 97, 255);
    case 4:
      return Bytes(254, 191, 0);
    case 5:
      return Bytes(34, 218, 176);
    default:
      return Bytes(70, 76, 87);
  }
}

}  // namespace ostravel
