#include "engine/data/grammar.h"

#include <charconv>

#include "engine/data/number_signs.h"

namespace engine::grammar {
namespace {

// No value for "1.9k" and "???".
std::optional<double> AbsoluteValueOf(const Argument& number) {
  std::string digits = NormalizeSeparators(FormatValue(number, ""));
  double value = 0;
  auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), value);
  if (error != std::errc() || end != digits.data() + digits.size()) return std::nullopt;
  return std::abs(value);
}

// Returns the index of the plural form for a number.
size_t EnglishPluralForm(double number) { return number != 1; }

size_t FrenchPluralForm(double number) { return number >= 2; }

size_t RussianPluralForm(double number) {
  if (number != std::floor(number)) return 1;  // "1.5 дня"
  double ones = std::fmod(number, 10), tens = std::fmod(number, 100) - ones;
  return tens == 10 || ones == 0 || ones > 4 ? 2 : ones > 1;
}

size_t ArabicPluralForm(double number) {
  if (number == 1 || number == 2) return size_t(number - 1);
  double rest = number == std::floor(number) ? std::fmod(number, 100) : 0;
  return rest > 10 ? 3 : rest > 2 ? 2 : 4;
}

struct Rule {
  char sign;
  std::string_view languages;
  size_t (*form)(double number);
};
constexpr Rule kRules[] = {{'f', "fr", FrenchPluralForm},
                           {'r', "ru uk", RussianPluralForm},
                           {'a', "ar", ArabicPluralForm}};

enum class Sound { kVowel, kL, kConsonant, kUnknown };

Sound LastSoundOfHangul(char32_t syllable) {
  constexpr int kEnds = 28, kRieul = 8;
  int end = int(syllable - U'가') % kEnds;
  return end == 0 ? Sound::kVowel : end == kRieul ? Sound::kL : Sound::kConsonant;
}

Sound LastSoundOfDigit(char32_t digit) {
  constexpr Sound ends[] = {Sound::kConsonant, Sound::kL,     Sound::kVowel,     Sound::kConsonant,
                            Sound::kVowel,     Sound::kVowel, Sound::kConsonant, Sound::kL,
                            Sound::kL,         Sound::kVowel};
  return ends[digit - U'0'];
}

bool ContainsLetter(std::string_view letters, char letter) {
  return letters.find(letter) != std::string_view::npos;
}

// The last sound of a Latin word as Koreans pronounce it: "Bell" is "bel", "Jack" is "jaek",
// "Robert" "robeoteu".
Sound LastSoundOfLatin(std::string word) {
  bool spelled = word.size() < 4 && std::all_of(word.begin(), word.end(), isupper);  // "VIP"
  for (char& letter : word) letter = char(tolower(letter));
  if (spelled || word.size() == 1)
    return ContainsLetter("lr", word.back())   ? Sound::kL
           : ContainsLetter("mn", word.back()) ? Sound::kConsonant
                                               : Sound::kVowel;
  constexpr std::string_view vowels = "aeiouy";
  auto at = [&](size_t back) { return word.size() < back ? ' ' : word[word.size() - back]; };
  bool silent = at(1) == 'e' && !ContainsLetter(vowels, at(2));  // "Stone", "Castle"
  if (silent) word.pop_back();
  if (at(1) == 'l') return Sound::kL;
  if (ContainsLetter("mn", at(1)) || (at(1) == 'g' && at(2) == 'n')) return Sound::kConsonant;
  if (silent || !ContainsLetter("ckpt", at(1))) return Sound::kVowel;
  size_t before = at(2) == at(1) || (at(2) == 'c' && at(1) == 'k') ? 3 : 2;
  bool brief = ContainsLetter(vowels, at(before)) && !ContainsLetter(vowels, at(before + 1));
  return brief ? Sound::kConsonant : Sound::kVowel;
}

// The sound of the last letter or digit, ignoring quotes, brackets and tags.
Sound LastSound(std::string_view sentence) {
  constexpr size_t kFar = 80;
  while (sentence.ends_with('>') && sentence.rfind('<') != std::string_view::npos)
    sentence = sentence.substr(0, sentence.rfind('<'));
  if (sentence.size() > kFar) sentence.remove_prefix(sentence.size() - kFar);
  auto is_latin = [](char32_t c) { return c < 128 && isalpha(int(c)); };
  std::string latin;
  std::vector<char32_t> letters = Characters(sentence);
  for (; !letters.empty(); letters.pop_back()) {
    char32_t c = letters.back();
    if (is_latin(c))
      latin.insert(latin.begin(), char(c));
    else if (!latin.empty())
      break;
    else if (c >= U'가' && c <= U'힣')
      return LastSoundOfHangul(c);
    else if (c >= U'0' && c <= U'9')
      return LastSoundOfDigit(c);
    else if (c >= 128 && (c < 0x2000 || c > 0x303F))
      return Sound::kUnknown;  // another script
  }
  return latin.empty() ? Sound::kUnknown : LastSoundOfLatin(latin);
}

struct Particle {
  std::string_view both, after_consonant, after_vowel;
  bool l_is_vowel = false;
};
constexpr Particle kParticles[] = {{"을(를)", "을", "를"}, {"이(가)", "이", "가"},
                                   {"은(는)", "은", "는"}, {"과(와)", "과", "와"},
                                   {"와(과)", "과", "와"}, {"(으)로", "으로", "로", true},
                                   {"(이)", "이", ""}};

std::string_view ChooseForm(const Particle& particle, Sound before) {
  if (before == Sound::kUnknown) return particle.both;
  bool vowel = before == Sound::kVowel || (before == Sound::kL && particle.l_is_vowel);
  return vowel ? particle.after_vowel : particle.after_consonant;
}

}  // namespace

std::string MarkPluralForms(std::string_view text, std::string_view language) {
  std::string out(text);
  for (const Rule& rule : kRules)
    if (rule.languages.find(language) != std::string_view::npos)
      for (size_t at = out.find('|'); at != std::string::npos; at = out.find('|', at + 2))
        if (at > 1 && isdigit(uint8_t(out[at - 1])) && out[at - 2] == '{')
          out.insert(at, 1, rule.sign);
  return out;
}

bool HasPluralForms(std::string_view place) {
  return place.substr(!place.empty() && islower(uint8_t(place[0]))).starts_with('|');
}

std::string ChooseAndFillPluralForm(const Argument& number, std::string_view forms) {
  auto chosen = EnglishPluralForm;
  for (const Rule& rule : kRules)
    if (forms.starts_with(rule.sign)) chosen = rule.form;
  List<std::string> all = Split(forms.substr(forms.find('|') + 1), '|');
  size_t last = size_t(all.Count()) - 1;
  std::optional<double> value = AbsoluteValueOf(number);
  size_t form = value ? std::min(last, chosen(*value)) : last;  // "1.9k days"
  std::string text = all[int(form)];
  if (size_t mark = text.find('#'); mark != std::string::npos)
    text.replace(mark, 1, FormatValue(number, "#,0.#"));
  return text;
}

void Add(std::string& sentence, std::string_view words) {
  while (!words.empty()) {
    size_t first = std::string_view::npos;
    const Particle* found = nullptr;
    for (const Particle& particle : kParticles)
      if (size_t at = words.find(particle.both); at < first) {
        first = at;
        found = &particle;
      }
    sentence += words.substr(0, first);
    if (!found) return;
    sentence += ChooseForm(*found, LastSound(sentence));
    words.remove_prefix(first + found->both.size());
  }
}

}  // namespace engine::grammar
