// Small helpers that screens and services share.
#pragma once

#include "engine/core/random.h"
#include "state/forward.h"

namespace ostravel {

class StringUtil {
 public:
  // What the table bans
  static bool CheckBanWord(const std::string& text);
  static std::string ConvertBanWord(const std::string& text);
  static bool AlertBanWord(const std::string& text);  // says so, too
  static bool IsAllowed(const std::string& text);     // as the name or tag of an alliance

  static std::string Loc2XY(const List<int>& loc);      // "X:12 Y:800"; "" for no place
  static std::string Get(const Json& value);            // "1,234"; in texts, "\n" breaks the line
  static std::string OneLine(const std::string& text);  // without any kind of line break
  static std::string DateTime(engine::Time time);       // a stamp without separators
};

class Rand {
 public:
  static float Get() { return float(random::Unit()); }
};

class GeoUtil {
 public:
  static float IsCross(Vec2 a, Vec2 b) { return a.x * b.y - a.y * b.x; }
  // Whether a way from one point to another leads through the area.
  static bool IsLineIn(Vec2 from, Vec2 to, const Rect& area);
};

class ColorUtil {
 public:
  static Color GetColor(int rgb);          // a little darker than the same on a page: parts of 256
  static Color GetColor32(uint32_t argb);  // solid without an alpha
};

class MathUtil {
 public:
  template <class T>
  static T Range(T value, T min, T max) {  // the upper limit wins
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
