#include "services/punctuation.h"

#include "engine/assets/bundle.h"

namespace ostravel::punctuation {
namespace {

// Uses English while no texts are loaded.
template <class... A>
std::string FormatText(const char* key, const char* english, const A&... words) {
  const std::string* own = engine::texts::Find(key);
  return engine::Format(own ? *own : english, words...);
}

}  // namespace

std::string Labeled(const std::string& label, const std::string& value) {
  return FormatText("labeled", "{0}: {1}", label, value);
}

std::string Noted(const std::string& text, const std::string& note) {
  return FormatText("noted", "{0} ({1})", text, note);
}

std::string Bracketed(const std::string& text) { return FormatText("bracketed", "({0})", text); }

std::string Listed(const std::string& text, const std::string& more) {
  return FormatText("listed", "{0}, {1}", text, more);
}

std::string Dashed(const std::string& text, const std::string& more) {
  return FormatText("dashed", "{0} - {1}", text, more);
}

// Turkish has the sign before the number, but behind a minus: "-%15".
std::string Percent(const engine::Argument& number, std::string_view format) {
  const std::string value = engine::FormatValue(number, format);
  if (value.starts_with('-')) return "-" + FormatText("percent", "{0}%", value.substr(1));
  return FormatText("percent", "{0}%", value);
}

}  // namespace ostravel::punctuation
