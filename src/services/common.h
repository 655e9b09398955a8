// Texts by key, numbers, times and colours as players see them.
#pragma once

#include "engine/data/text.h"
#include "services/words.h"

namespace ostravel {

class Common {
 public:
  static const List<std::string> LANG_NAMES, LANG_CODES, LANG_NAMES_WITH_ALL, LANG_CODES_WITH_ALL;
  struct LANGUAGE {
    static constexpr int eng = 0, kor = 1, chn = 2;
  };

  static void Init();
  static std::string GetLangCode();
  // An unknown key gives an empty text, unless it begins with "error".
  static std::string GetI2Text(const std::string& key);
  template <class... A>
  static std::string GetI2Text(const std::string& key, const A&... arguments) {
    return Format(GetI2Text(key), arguments...);
  }

  static void SetPrefsString(const std::string& key, const std::string& value);
  static void SetPrefsInt(const std::string& key, int value);
  static int GetPrefsInt(const std::string& key, int defaultValue);

  static std::string ConvertCommaNumber(int64_t value);
  static std::string ConvertCommaNumber(int value) { return ConvertCommaNumber(int64_t(value)); }
  static std::string ConvertCommaNumber(uint64_t value);
  static std::string ConvertCommaNumber(double value);
  static std::string ConvertCommaNumber(const std::string& value);
  static std::string ConvertResourceToString(int64_t value);   // 1.0k, 1.9M
  static std::string ConvertResourceToString2(int64_t value);  // 1k, 1.9M
  static std::string GetKlayText(int klay);                    // hundredths
  static std::string GetRank(int rank);

  static std::string ConvertSecToTimeString(int64_t seconds);   // 01d 01:01:01
  static std::string ConvertSecToTimeString2(int64_t seconds);  // minutes and seconds
  static std::string ConvertSecToTimeString3(int64_t seconds);  // hours, minutes, seconds
  static std::string ConvertSecToTimeString4(int64_t seconds);  // the largest unit, in words
  static std::string ConvertSecToTimeString5(int64_t seconds);  // all units, in words
  static std::string ConvertSecToTimeString6(int64_t seconds);  // without seconds from a day on
  static std::string ConvertSecToShortUnits(int64_t seconds);   // "2 h 30 min", for small places
  static std::string ConvertSecToAgoString(int64_t seconds);
  static std::string ConverTimeString(int64_t seconds);
  static std::string ConverTimeString(Time dateTime);
  static std::string ConverDateString(int64_t seconds);
  static std::string GetUUID();

  static Color GetVipEnableColor(bool enabled);
  static Color GetSelectTextColor(bool enabled);
  static Color GetConditionColor(bool met);
  static Color GetActiveTextColor(bool active);
  static Color GetGradeColor(int grade);
  static int GetAllianceColor() { return 0x00F6FF; }
  static int GetMyColor() { return 0x30FF00; }
  static int GetEnemyColor() { return 0xFFFFFF; }

  static int GetItemGroup(int itemCode) { return itemCode / 100000; }
};

}  // namespace ostravel
