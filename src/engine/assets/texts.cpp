#include "engine/assets/bundle.h"

namespace engine::texts {
namespace {

using Words = std::map<std::string, std::string, std::less<>>;
std::map<std::string, Words, std::less<>> languages;
std::string now = "en";

// A text stands on one line of its file, and "\n" begins a new one for the player.
std::string Lines(std::string text) {
  for (size_t at = 0; (at = text.find("\\n", at)) != std::string::npos; at++)
    text.replace(at, 2, "\n");
  return text;
}

}  // namespace

void Add(Files& files) {
  for (const std::string& path : files.Paths()) {
    if (!path.starts_with("text/") || !path.ends_with(".txt")) continue;
    Words& words = languages[path.substr(5, path.find('/', 5) - 5)];
    std::string text = files.Bytes(path);
    for (size_t from = 0, to; from < text.size(); from = to + 1) {
      to = std::min(text.find('\n', from), text.size());
      std::string_view line = std::string_view(text).substr(from, to - from);
      if (line.ends_with('\r')) line.remove_suffix(1);
      if (size_t equals = line.find(" = "); equals != std::string_view::npos && line[0] != '#')
        words[std::string(line.substr(0, equals))] = Lines(std::string(line.substr(equals + 3)));
    }
  }
}

void SetLanguage(std::string language) {
  if (language == now) return;
  now = std::move(language);
  RefreshTexts();
}

const std::string& Language() { return now; }

bool IsRightToLeft() { return now == "ar" || now == "fa" || now == "he" || now == "ur"; }

const std::string* Find(std::string_view key, std::string_view language) {
  auto words = languages.find(language);
  if (words == languages.end()) return nullptr;
  auto it = words->second.find(key);
  return it == words->second.end() ? nullptr : &it->second;
}

const std::string* Find(std::string_view key) {
  const std::string* text = Find(key, now);
  return text ? text : Find(key, "en");
}

}  // namespace engine::texts
