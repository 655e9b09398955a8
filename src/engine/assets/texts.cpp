#include "engine/assets/bundle.h"
#include "engine/data/grammar.h"
#include "engine/data/number_signs.h"

namespace engine::texts {
namespace {

struct Book {
  std::vector<std::pair<Ref<Files>, std::string>> unread;  // files and the paths in them
  std::map<std::string, std::string, std::less<>> texts;
};
std::map<std::string, Book, std::less<>> books;
std::string now = "en";

// Each text is a line of its file; "\n" stands for a line break.
std::string UnescapeLines(std::string text) {
  for (size_t at = 0; (at = text.find("\\n", at)) != std::string::npos; at++)
    text.replace(at, 2, "\n");
  return text;
}

void Read(Book& book, std::string_view language, const std::string& text) {
  for (size_t from = 0, to; from < text.size(); from = to + 1) {
    to = std::min(text.find('\n', from), text.size());
    std::string_view line = std::string_view(text).substr(from, to - from);
    if (line.ends_with('\r')) line.remove_suffix(1);
    if (size_t equals = line.find(" = "); equals != std::string_view::npos && line[0] != '#')
      book.texts[std::string(line.substr(0, equals))] =
          UnescapeLines(grammar::MarkPluralForms(line.substr(equals + 3), language));
  }
}

// A language is loaded on its first use.
const std::string* FindIn(std::string_view language, std::string_view key) {
  auto found = books.find(language);
  if (found == books.end()) return nullptr;
  Book& book = found->second;
  for (const auto& [files, path] : std::exchange(book.unread, {}))
    Read(book, language, files->Bytes(path));
  auto text = book.texts.find(key);
  return text == book.texts.end() ? nullptr : &text->second;
}

}  // namespace

void Add(const Ref<Files>& files) {
  SetNumberExample([] { return Find("number"); });
  for (const std::string& path : files->Paths())
    if (path.starts_with("text/") && path.ends_with(".txt"))
      books[path.substr(5, path.find('/', 5) - 5)].unread.push_back({files, path});
}

void SetLanguageAndRefreshTexts(std::string language) {
  if (language == now) return;
  now = std::move(language);
  RetranslateUnreplacedTexts();
}

const std::string& Language() { return now; }

bool IsRightToLeft() { return now == "ar" || now == "fa" || now == "he" || now == "ur"; }

const std::string* Find(std::string_view key) {
  const std::string* text = FindIn(now, key);
  return text ? text : FindIn("en", key);
}

}  // namespace engine::texts
