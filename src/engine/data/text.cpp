/*
 * Writes numbers, times and messages as text, parses times, and converts, splits and joins UTF-8
 * strings. Format finds the numbered places in a pattern and hands each argument to FormatValue,
 * or to the grammar functions if the place has plural forms. FormatValue sends times to FormatDate
 * and turns most numbers into a Decimal, which Write rounds and lays out as a Shape says. The
 * separators come from the example function set by SetNumberExample, which is asked again whenever
 * a Signs is built, so the output follows a change of its result.
 */
#include "engine/data/text.h"

#include <charconv>
#include <chrono>

#include "engine/data/grammar.h"
#include "engine/data/json_events.h"
#include "engine/data/number_signs.h"

namespace engine {

Argument::Argument(int64_t value) : kind(Kind::kLong), whole(value) {}
// A value above the int64_t maximum turns negative here. The kind records that Decimal must cast
// it back.
Argument::Argument(uint64_t value) : kind(Kind::kULong), whole(int64_t(value)) {}
Argument::Argument(float value) : kind(Kind::kFloat), real(double(value)) {}
Argument::Argument(double value) : kind(Kind::kDouble), real(value) {}
Argument::Argument(Time value) : kind(Kind::kTime), whole(value.ms) {}

namespace {

const std::string* (*number_example)() = nullptr;

// Thousands separator and decimal point.
struct Signs {
  std::string group = ",", point = ".";

  // In "1.234,5" the "234" is at 2, so the group sign is the 1 byte between "1" and "234", and the
  // point is what lies between "234" and the last digit. Either may be several bytes long. Without
  // a usable example, "," and "." stay.
  Signs() {
    const std::string* own = number_example ? number_example() : nullptr;  // such as "1.234,5"
    size_t middle = own ? own->find("234") : std::string::npos;
    if (middle == std::string::npos || own->size() < middle + 5) return;
    group = own->substr(1, middle - 1);
    point = own->substr(middle + 3, own->size() - middle - 4);
  }
};

// A number in decimal: 0.DIGITS times 10 to the power of `point`.
struct Decimal {
  bool negative = false;
  std::string digits;
  int point = 0;

  explicit Decimal(const Argument& value) {
    if (value.kind == Kind::kDouble || value.kind == Kind::kFloat) {
      // Uses the digits that the type guarantees: 0.285 * 100 gives 28.5 and is rounded up.
      bool narrow = value.kind == Kind::kFloat && std::abs(value.real) < 1e7;
      // Precision 14 gives 15 significant digits, and 6 gives 7. A float from 1e7 up gets 15,
      // since with 7 digits 16777216 would become 16777220.
      char text[40];
      auto end = std::to_chars(text, std::end(text), value.real, std::chars_format::scientific,
                               narrow ? 6 : 14);
      std::string_view written(text, size_t(end.ptr - text));
      size_t e = written.find('e');
      for (char c : written.substr(0, e))
        if (c != '.' && c != '-') digits += c;
      // 28.5 is written as 2.85...e+01. The digits start with 285, and exponent 1 plus 1 puts the
      // point after two of them.
      point = std::atoi(std::string(written.substr(e + 1)).c_str()) + 1;
      negative = value.real < 0;
    } else {
      digits = value.kind == Kind::kULong ? std::to_string(uint64_t(value.whole))
                                          : std::to_string(value.whole);
      // The sign is taken off the text instead of negating the value, which would overflow for the
      // lowest int64_t.
      negative = digits[0] == '-';
      if (negative) digits.erase(0, 1);
      point = int(digits.size());
    }
  }

  // Rounds halves away from zero.
  void Round(int decimals) {
    // `keep` is how many digits stay. It is 0 or less for numbers small against the last decimal:
    // 0.006 to two decimals has point -2 and keep 0, and rounding up makes it digits "1" with
    // point -1, which is 0.01.
    int keep = point + decimals;
    if (keep >= int(digits.size())) return;
    bool up = keep >= 0 && digits[size_t(keep)] >= '5';
    digits.resize(size_t(std::max(keep, 0)));
    if (!up) return;
    int i = keep - 1;
    while (i >= 0 && digits[size_t(i)] == '9') digits[size_t(i--)] = '0';
    if (i >= 0) {
      digits[size_t(i)]++;
    } else {
      // All kept digits were 9: 9.96 to one decimal turns "99" into "00", then "100" with the
      // point moved from 1 to 2, so 10.0.
      digits.insert(0, "1");
      point++;
    }
  }
  // Places outside the stored digits read as 0, so Write can pad on both sides without changing
  // the number.
  char DigitAt(int place) const {  // 0 is the first digit after the point, -1 the ones
    int i = point + place;
    return i >= 0 && i < int(digits.size()) ? digits[size_t(i)] : '0';
  }
  bool Zero() const { return digits.find_first_not_of('0') == std::string::npos; }
};

struct Shape {
  int whole = 1;                   // minimum number of digits before the point
  int decimals = 0, optional = 0;  // digits after the point: always, and only if they aren't 0
  bool groups = false;
};

std::string Write(Decimal number, const Shape& shape) {
  number.Round(shape.decimals + shape.optional);
  std::string out;
  // Tested after rounding, so that -0.4 without decimals becomes "0" and not "-0".
  if (number.negative && !number.Zero()) out = "-";
  int whole = std::max(number.point, shape.whole);
  while (whole > shape.whole && number.DigitAt(-whole) == '0') whole--;
  int decimals = shape.decimals + shape.optional;
  while (decimals > shape.decimals && number.DigitAt(decimals - 1) == '0') decimals--;
  const bool groups = shape.groups && whole > 3;
  // The signs are fetched only if one will be written.
  const std::optional<Signs> signs = groups || decimals > 0 ? std::optional(Signs()) : std::nullopt;
  for (int i = whole; i > 0; i--) {
    out += number.DigitAt(-i);
    // A separator follows a digit when a multiple of three digits remains: in 1234567 after i = 7
    // and i = 4.
    if (groups && i > 1 && i % 3 == 1) out += signs->group;
  }
  if (decimals > 0) out += signs->point;
  for (int i = 0; i < decimals; i++) out += number.DigitAt(i);
  // Nothing is written for 0 when the shape asks for no digits, as with the pattern "#".
  return out.empty() ? "0" : out;
}

// "N0", "D2", "F1"
std::optional<std::string> FormatStandard(const Decimal& number,
                                          std::string_view letter_and_digits) {
  // `letter_and_digits` must not be empty; FormatValue handles an empty pattern before this. A
  // letter alone means two decimals for F and N, and at least one digit for D.
  int digits = 2;
  const char* end = letter_and_digits.data() + letter_and_digits.size();
  bool given = letter_and_digits.size() > 1;
  // The number must reach the end of the text and be from 0 to 99. Otherwise nullopt makes
  // FormatValue try the pattern as a custom one.
  if (given && (std::from_chars(letter_and_digits.data() + 1, end, digits).ptr != end ||
                digits < 0 || digits > 99))
    return std::nullopt;
  switch (letter_and_digits[0]) {
    case 'D':
    case 'd':
      return Write(number, {.whole = given ? std::max(digits, 1) : 1});
    case 'F':
    case 'f':
      return Write(number, {.decimals = digits});
    case 'N':
    case 'n':
      return Write(number, {.decimals = digits, .groups = true});
    default:
      return std::nullopt;
  }
}

// "#,##0.0# KLAY": digits in the placeholders, everything else unchanged.
std::string FormatCustom(Decimal number, std::string_view pattern) {
  size_t from = pattern.find_first_of("0#.");
  if (from == std::string_view::npos) return std::string(pattern);
  size_t to = std::min(pattern.find_first_not_of("0#.,", from), pattern.size());
  // Moving the point multiplies by 100: 0.25 with "0%" gives "25%". The sign itself is copied with
  // the surrounding text.
  if (pattern.find('%') != std::string_view::npos) number.point += 2;
  std::string_view places = pattern.substr(from, to - from);
  size_t point = std::min(places.find('.'), places.size());
  Shape shape{.whole = 0};
  bool fixed = false;
  // Places count as required from the first 0 on: "#,##0" needs one digit, "0,000" four.
  for (char c : places.substr(0, point)) {
    fixed |= c == '0';
    if (c == ',')
      shape.groups = true;
    else if (fixed)
      shape.whole++;
  }
  for (char c : places.substr(point)) {
    if (c == '#') shape.optional++;
    // A 0 makes the # places before it required too, so ".#0" has two fixed decimals.
    if (c == '0') shape.decimals += 1 + std::exchange(shape.optional, 0);
  }
  return std::string(pattern.substr(0, from)) + Write(number, shape) +
         std::string(pattern.substr(to));
}

// Numbers that are already longer than `digits` are not cut.
std::string PadNumber(int64_t value, size_t digits) {
  std::string text = std::to_string(value);
  return text.size() < digits ? std::string(digits - text.size(), '0') + text : text;
}

// A run of the same letter is one field, and its length is the minimum width. Other characters are
// copied. The time is shown in UTC.
std::string FormatDate(Time time, std::string_view pattern) {
  using namespace std::chrono;
  sys_time<milliseconds> instant{milliseconds(time.ms)};
  // Rounding down keeps the clock from being negative for times before 1970.
  auto day = floor<days>(instant);
  year_month_day date(day);
  hh_mm_ss clock(instant - day);
  std::string out;
  for (size_t at = 0; at < pattern.size();) {
    char c = pattern[at];
    size_t count = std::min(pattern.find_first_not_of(c, at), pattern.size()) - at;
    int64_t hour = clock.hours().count();
    switch (c) {
      case 'y':
        out += count > 2 ? PadNumber(int(date.year()), count)
                         : PadNumber(int(date.year()) % 100, count);
        break;
      case 'M':
        out += PadNumber(unsigned(date.month()), count);
        break;
      case 'd':
        out += PadNumber(unsigned(date.day()), count);
        break;
      case 'H':
        out += PadNumber(hour, count);
        break;
      case 'h':
        // Hour 0 becomes 12, and 13 becomes 1.
        out += PadNumber((hour + 11) % 12 + 1, count);
        break;
      case 'm':
        out += PadNumber(clock.minutes().count(), count);
        break;
      case 's':
        out += PadNumber(clock.seconds().count(), count);
        break;
      case 'f':
        // Padding to three digits comes before the cut: 45 ms is "045", so "ff" gives "04". More
        // than three letters still give three digits.
        out += PadNumber(clock.subseconds().count(), 3).substr(0, count);
        break;
      case 't':
        out += hour < 12 ? "AM" : "PM";
        break;
      default:
        out.append(count, c);
    }
    at += count;
  }
  return out;
}

}  // namespace

// Texts ignore the pattern, and so do infinities and NaN, which are written as "0".
std::string FormatValue(const Argument& value, std::string_view pattern) {
  if (value.kind == Kind::kText) return value.text;
  if (value.kind == Kind::kTime)
    return FormatDate({value.whole}, pattern.empty() ? "yyyy-MM-dd HH:mm:ss" : pattern);
  bool real = value.kind == Kind::kDouble || value.kind == Kind::kFloat;
  if (real && !std::isfinite(value.real)) return "0";
  if (pattern.empty() && value.kind == Kind::kFloat) {
    std::string text = NumberText(float(value.real));
    if (size_t point = text.find('.'); point != std::string::npos)
      text.replace(point, 1, Signs().point);
    return text;
  }
  // Up to 15 decimals, without trailing zeros or thousands separators.
  if (pattern.empty() && real) return Write(Decimal(value), {.optional = 15});
  if (pattern.empty()) return Write(Decimal(value), {});
  if (auto standard = FormatStandard(Decimal(value), pattern)) return *standard;
  return FormatCustom(Decimal(value), pattern);
}

void SetNumberExample(const std::string* (*example)()) { number_example = example; }

std::string NormalizeSeparators(std::string_view written) {
  const Signs signs;
  std::string out;
  for (size_t at = 0; at < written.size();) {
    const std::string_view rest = written.substr(at);
    if (rest.starts_with(signs.group)) {
      at += signs.group.size();
    } else if (rest.starts_with(signs.point)) {
      out += '.';
      at += signs.point.size();
    } else {
      out += written[at++];
    }
  }
  return out;
}

bool HasThousandsSeparators(std::string_view written) {
  const std::string group = Signs().group;
  const size_t first = std::min(written.find_first_of("0123456789"), written.size());
  const std::string_view number = written.substr(first);
  size_t at = number.find(group);
  // Also false when there is no separator, since npos is greater than 3.
  if (at < 1 || at > 3) return false;
  // From the first separator on, the text must consist of separators with three digits each:
  // "1,500" goes from 1 to 5, its end, while in "1,5" only one digit follows.
  for (; at < number.size(); at += group.size() + 3) {
    const std::string_view three = number.substr(std::min(at + group.size(), number.size()), 3);
    if (!number.substr(at).starts_with(group) || three.size() < 3 ||
        three.find_first_not_of("0123456789") != std::string_view::npos)
      return false;
  }
  return true;
}

std::string Format(std::string_view pattern, const std::vector<Argument>& arguments) {
  std::string out;
  for (size_t at = 0; at < pattern.size();) {
    size_t next = std::min(pattern.find_first_of("{}", at), pattern.size());
    grammar::Add(out, pattern.substr(at, next - at));
    at = next;
    if (at == pattern.size()) break;
    // A doubled brace stands for a single one.
    if (at + 1 < pattern.size() && pattern[at + 1] == pattern[at]) {
      out += pattern[at];
      at += 2;
      continue;
    }
    size_t close = pattern.find('}', at), index = 0;
    const char* from = pattern.data() + at + 1;
    const char* end = pattern.data() + std::min(close, pattern.size());
    // For a lone "}" or a brace at the end, `from` isn't before `end`. Nothing is parsed then, and
    // the max below keeps the length of `form` from going negative.
    auto number = from < end ? std::from_chars(from, end, index) : std::from_chars_result{from, {}};
    std::string_view form(number.ptr, size_t(std::max(end, number.ptr) - number.ptr));
    bool counts = grammar::HasPluralForms(form);
    bool place = close != std::string_view::npos && number.ptr > from && number.ec == std::errc() &&
                 (form.empty() || form[0] == ':' || counts) && index < arguments.size();
    // What isn't a valid place stays as text: with one argument, "{9}" is copied as it is. Only
    // the brace is skipped here, and the rest goes through the loop again.
    if (!place) {
      out += pattern[at++];
      continue;
    }
    if (counts)
      grammar::Add(out, grammar::ChooseAndFillPluralForm(arguments[index], form));
    else
      out += FormatValue(arguments[index], form.empty() ? form : form.substr(1));
    at = close + 1;
  }
  return out;
}

// Takes a date, optionally followed by a time, a fraction and a zone. Without a zone the time
// counts as UTC, and a date alone is its midnight.
std::optional<Time> ParseTime(std::string_view text) {
  using namespace std::chrono;
  while (!text.empty() && text.back() == ' ') text.remove_suffix(1);
  size_t at = 0;
  bool good = true;
  auto digits = [&](size_t count) {
    int value = 0;
    // After a failure `at` still advances, perhaps past the end, so each read checks the bounds
    // first and `good` stays false.
    for (size_t i = 0; i < count; i++, at++) {
      good = good && at < text.size() && text[at] >= '0' && text[at] <= '9';
      if (good) value = value * 10 + text[at] - '0';
    }
    return value;
  };
  auto sign = [&](std::string_view any) {
    bool there = at < text.size() && any.find(text[at]) != std::string_view::npos;
    at += there;
    return there;
  };
  int y = digits(4);
  good = good && sign("-/");
  int m = digits(2);
  good = good && sign("-/");
  int d = digits(2);
  year_month_day date{year(y), month(unsigned(m)), day(unsigned(d))};
  if (!good || !date.ok()) return std::nullopt;
  int64_t ms = duration_cast<milliseconds>(sys_days(date).time_since_epoch()).count();
  if (sign("Tt ")) {
    int hour = digits(2);
    good = good && sign(":");
    int minute = digits(2), second = sign(":") ? digits(2) : 0;
    // Hour 24 and second 60 are accepted and carry over in the sum: 24:00 is 00:00 of the next
    // day.
    if (!good || hour > 24 || minute > 59 || second > 60) return std::nullopt;
    ms += ((hour * 60LL + minute) * 60 + second) * 1000;
    if (sign(".,")) {
      size_t from = at;
      // `unit` reaches 0 after three digits, so further ones are read but add nothing: ".1239" is
      // 123 ms.
      for (int unit = 100; at < text.size() && isdigit(uint8_t(text[at])); at++, unit /= 10)
        ms += unit * (text[at] - '0');
      if (at == from) return std::nullopt;
    }
    if (at < text.size() && !sign("Zz")) {
      // A zone ahead of UTC is subtracted: 12:00+02:00 is 10:00 UTC.
      int away = text[at] == '-' ? 1 : -1;
      if (!sign("+-")) return std::nullopt;
      int hours = digits(2);
      sign(":");
      int minutes = at < text.size() ? digits(2) : 0;
      ms += away * (hours * 60LL + minutes) * 60000;
    }
  }
  // Catches bad digits in the zone as well as text left over after the time.
  if (!good || at != text.size()) return std::nullopt;
  return Time{ms};
}

std::string IsoTime(Time time) { return FormatDate(time, "yyyy-MM-ddTHH:mm:ss.fffZ"); }

std::vector<char32_t> Characters(std::string_view utf8) {
  std::vector<char32_t> found;
  found.reserve(utf8.size());
  for (size_t i = 0; i < utf8.size();) {
    auto lead = uint8_t(utf8[i++]);
    // The number of bytes that must follow, or -1 for a byte that can't start a character.
    int more = lead < 0x80       ? 0
               : lead >> 5 == 6  ? 1
               : lead >> 4 == 14 ? 2
               : lead >> 3 == 30 ? 3
                                 : -1;
    if (more < 0) {
      found.push_back(0xFFFD);
      continue;
    }
    char32_t c = more == 0 ? lead : lead & (0x3F >> more);
    size_t from = i;
    // Stops at the first byte that doesn't continue the character. That byte is then read as a new
    // start, so a broken sequence doesn't swallow its successor.
    for (int k = 0; k < more && i < utf8.size() && (utf8[i] & 0xC0) == 0x80; k++)
      c = c << 6 | (utf8[i++] & 0x3F);
    // The lowest character for each length. Anything below it was encoded with too many bytes,
    // such as C0 80 for 0, and becomes U+FFFD.
    static const char32_t least[] = {0, 0x80, 0x800, 0x10000};
    bool whole =
        i == from + size_t(more) && c >= least[more] && c <= 0x10FFFF && (c < 0xD800 || c > 0xDFFF);
    found.push_back(whole ? c : 0xFFFD);
  }
  return found;
}

std::string Utf8(const std::vector<char32_t>& characters) {
  std::string out;
  for (char32_t c : characters) {
    if (c > 0x10FFFF || (c >= 0xD800 && c <= 0xDFFF)) c = 0xFFFD;
    if (c < 0x80) {
      out += char(c);
      continue;
    }
    int more = c < 0x800 ? 1 : c < 0x10000 ? 2 : 3;
    // The low byte of the shifted 0xFF00 is the length mark: C0, E0 or F0 for 1, 2 or 3 further
    // bytes. U+00E9 gives C3 A9.
    out += char(0xFF00 >> (more + 1) | c >> (6 * more));
    while (more-- > 0) out += char(0x80 | (c >> (6 * more) & 0x3F));
  }
  return out;
}

// Counts the bytes that don't continue a character. Stray continuation bytes add nothing here,
// though Characters returns U+FFFD for them.
int CharacterCount(std::string_view utf8) {
  return int(std::count_if(utf8.begin(), utf8.end(), [](char c) { return (c & 0xC0) != 0x80; }));
}

// There is one part more than there are separators: an empty text gives one empty part, and "a,,b"
// has an empty one in the middle.
List<std::string> Split(std::string_view text, char separator) {
  List<std::string> parts;
  while (true) {
    const size_t end = text.find(separator);
    parts.Add(std::string(text.substr(0, end)));
    if (end == std::string_view::npos) return parts;
    text.remove_prefix(end + 1);
  }
}

std::string Join(const List<std::string>& parts, std::string_view separator) {
  std::string text;
  for (int i = 0; i < parts.Count(); i++) {
    if (i > 0) text += separator;
    text += parts[i];
  }
  return text;
}

}  // namespace engine
