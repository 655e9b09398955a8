// Small helpers that screens and services share.
#pragma once

#include "engine/core/random.h"
#include "services/words.h"

namespace ostravel {

class StringUtil {
 public:
  static std::string banwords;  // joined by "|", as in the table
  static bool CheckBanWord(const std::string& text);
  static std::string ConvertBanWord(const std::string& text);
  static bool AlertBanWord(const std::string& text);  // shows an alert if there is a banned word
  // whether it may be the name or tag of an alliance
  static bool IsAllowed(const std::string& text);

  static std::string Loc2XY(const List<int>& loc);      // "X:12 Y:800"; "" for no place
  static std::string Get(const Json& value);            // "1,234"; in texts, "\n" breaks the line
  static std::string OneLine(const std::string& text);  // without any kind of line break
  static std::string Join(const List<Json>& values);
  static std::string Kilo(int value, int limit);   // 12K from the limit on
  static std::string DateTime(engine::Time time);  // a stamp without separators
  static std::string HourMin(engine::Time time);   // 07:08
  static std::string MinSecond(int seconds);       // 01:05
  static std::string Time(int seconds);            // 1:02:05
  static std::string DayHour(int hours);           // 2d1h
  static std::string Digit(int number);            // 05
};

// Time in seconds, since 1970 or since the game's own epoch.
class TimeUtil {
 public:
  static constexpr int64_t BEGIN = 62135596800000;  // 1970 in milliseconds from the year 1 on
  static constexpr int BASE = 1577804400, HOUR = 3600, DAY = 86400, WEEK = 604800;

  static int64_t GetUnixMiliSecond();
  static int64_t GetUnixMiliSecond(Time time) { return time.ms; }
  static int GetUnixSecond() { return int(GetUnixMiliSecond() / 1000); }
  static int GetUnixSecond(Time time) { return int(time.ms / 1000); }
  static int GetSecond() { return GetUnixSecond() - BASE; }
  static int GetSecond(Time time) { return GetUnixSecond(time) - BASE; }
  static int64_t GetMiliSecond() { return GetUnixMiliSecond() - int64_t(BASE) * 1000; }
  static Time GetDate(int second) { return {(int64_t(BASE) + second) * 1000}; }
  static int GetHour(int second) { return second / HOUR; }
  static int GetRemainHour(int second) { return GetHour(second - GetSecond()); }
  static int GetRemainNextWeekHour() { return GetHour(WEEK - GetSecond() % WEEK); }
  static std::string MinSec(int seconds);
};

class Rand {
 public:
  static int Get(int a, int b) { return random::Range(std::min(a, b), std::max(a, b)); }
  static float Get(float a, float b) { return random::Range(std::min(a, b), std::max(a, b)); }
  static float Get() { return float(random::Unit()); }
  static Color Get(Color a, Color b);  // each channel is between those of `a` and `b`
  template <class T>
  static T Get(const List<T>& list) {  // null for an empty list
    return list.Get(Get(0, list.Count()));
  }
  static bool Flag() { return Get() > 0.5f; }
  template <class T>
  static void Shuffle(List<T>& list) {  // every order is equally likely
    for (int i = list.Count() - 1; i > 0; i--) std::swap(list[i], list[Get(0, i + 1)]);
  }
};

class GeoUtil {
 public:
  static float IsCross(Vec2 a, Vec2 b) { return a.x * b.y - a.y * b.x; }
  // Whether a line between two points crosses the area.
  static bool IsLineIn(Vec2 from, Vec2 to, const Rect& area);
};

class ColorUtil {
 public:
  static Color AdjustAlpha(Color color, float alpha) { return color.Alpha(alpha); }
  // slightly darker than the same value on a web page: channels are divided by 256
  static Color GetColor(int rgb);
  static Color GetColor32(uint32_t argb);  // opaque if there is no alpha
};

class MathUtil {
 public:
  template <class T>
  static T Range(T value, T min, T max) {  // if min > max, max wins
    return std::min(max, std::max(value, min));
  }
};

class VectorUtil {
 public:
  static Vec3 SetBound(Vec3 pos, Vec3 min, Vec3 max) {
    return {MathUtil::Range(pos.x, min.x, max.x), MathUtil::Range(pos.y, min.y, max.y), pos.z};
  }
};

}  // namespace ostravel
