// Formats numbers and dates, and converts UTF-8, gzip and Base64.
#pragma once

#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/fields.h"

namespace engine {

// One argument of Format.
class Argument {
 public:
  Argument(int value) : Argument(int64_t(value)) {}
  Argument(uint32_t value) : Argument(int64_t(value)) {}
  Argument(int64_t value);
  Argument(uint64_t value);
  Argument(float value);
  Argument(double value);
  Argument(const char* value) : Argument(std::string(value)) {}
  Argument(std::string value) : kind(Kind::kText), text(std::move(value)) {}
  Argument(std::string_view value) : Argument(std::string(value)) {}
  Argument(bool value) : Argument(std::string(value ? "True" : "False")) {}
  Argument(Time value);
  Kind kind;
  std::string text;
  int64_t whole = 0;
  double real = 0;
};

// "{0}", "{0:D2}", "{0:F1}%", "{1:N0}". A placeholder without an argument stays as it is; "{{"
// gives "{". For "{0|# day|# days}" see grammar.h. Halves are rounded away from zero. Any text is
// safe as a pattern.
std::string Format(std::string_view pattern, const std::vector<Argument>& arguments);
template <class... A>
std::string Format(std::string_view pattern, const A&... arguments) {
  return Format(pattern, std::vector<Argument>{Argument(arguments)...});
}
// Formats a value with a pattern without braces: "#,#", "#,0.#", "0.00", "N0", "D2", "F1",
// "yyyy-MM-dd HH:mm:ss".
std::string FormatValue(const Argument& value, std::string_view pattern);

std::optional<Time> ParseTime(std::string_view iso8601);  // without a zone: UTC
std::string IsoTime(Time time);

std::vector<char32_t> Characters(std::string_view utf8);  // invalid bytes become U+FFFD
std::string Utf8(const std::vector<char32_t>& characters);
int CharacterCount(std::string_view utf8);

List<std::string> Split(std::string_view text, char separator);  // at least one part
std::string Join(const List<std::string>& parts, std::string_view separator);

std::string ToBase64(std::string_view bytes);
std::optional<std::string> FromBase64(std::string_view text);
std::string Gzip(std::string_view bytes);
// No value if the data is damaged, or larger than `limit` when unpacked.
std::optional<std::string> Gunzip(std::string_view bytes, size_t limit = 256u << 20);
uint32_t Crc32(std::string_view bytes, uint32_t before = 0);

}  // namespace engine
