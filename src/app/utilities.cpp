#include "app/utilities.h"

#include <re2/re2.h>

#include "app/common.h"
#include "app/core.h"
#include "state/table.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

// The table's banned words. A pattern that can't be used matches nothing.
const RE2* BannedWords() {
  static std::string source;
  static std::unique_ptr<RE2> pattern;
  const std::string& now = Table::instance->banwords;
  if (!pattern || source != now) {
    RE2::Options options;
    options.set_case_sensitive(false);
    options.set_log_errors(false);
    source = now;
    pattern = std::make_unique<RE2>(now, options);
  }
  return !source.empty() && pattern->ok() ? pattern.get() : nullptr;
}

}  // namespace

bool StringUtil::CheckBanWord(const std::string& text) {
  const RE2* words = BannedWords();
  return words && RE2::PartialMatch(text, *words);
}

std::string StringUtil::ConvertBanWord(const std::string& text) {
  std::string clean = text;
  if (const RE2* words = BannedWords()) RE2::GlobalReplace(&clean, *words, "**");
  return clean;
}

bool StringUtil::AlertBanWord(const std::string& text) {
  if (!CheckBanWord(text)) return false;
  Core::ui()->AddToast(Common::GetI2Text("error_banned_word"));
  return true;
}

std::string StringUtil::DateTime(Time time) {
  std::string stamp = FormatValue(time, "yyMMddHHmmss") + Format("{0:D3}", int(time.ms % 1000));
  return stamp.starts_with('0') ? stamp.substr(1) : stamp;
}

}  // namespace ostravel
