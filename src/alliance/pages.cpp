#include "alliance/pages.h"

#include <algorithm>

#include "engine/data/text.h"
#include "profile/popup_kingdom_profile.h"
#include "services/common.h"
#include "services/utilities.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/session_state.h"
#include "ui/popup_message.h"
#include "ui/popup_text_input.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

constexpr int kTag = 4, kShortName = 5, kLongName = 20, kLongDesc = 1500;

// The plain lower-case letter by which a character is sorted.
char32_t StripCaseAndAccent(char32_t c) {
  static const char kLatin[] = "aaaaaaaceeeeiiiidnooooo*ouuuuytsaaaaaaaceeeeiiiidnooooo/ouuuuyty";
  if (c >= 'A' && c <= 'Z') return c + 32;
  if (c >= 0xC0 && c <= 0xFF) return char32_t(kLatin[c - 0xC0]);
  if ((c >= 0x410 && c <= 0x42F) || (c >= 0x391 && c <= 0x3A9)) return c + 32;
  return c;
}

bool ToastError(const char* key) {
  Core::ui()->AddError(Common::GetI2Text(key));
  return false;
}

bool CheckText(const std::string& text, int least, int most, const char* rule) {
  const int length = AlliancePage::Utf16Length(text);
  if (length < least || length > most) return ToastError(rule);
  return StringUtil::IsAllowed(text) || ToastError("alert_only_english");
}

struct PageDrafts : Record {
  Map<List<std::string>> words;  // by alliance and window
};

}  // namespace

List<std::string>& AlliancePage::DraftFor(const std::string& window) {
  return RetainedState<PageDrafts>()->words[Data()->kingdom->allianceId + "/" + window];
}

std::string AlliancePage::NameOf(const std::string& tag, const std::string& name) {
  return "[" + tag + "]" + name;
}

bool AlliancePage::IsOwn(const std::string& allianceId) {
  auto kingdom = Data()->kingdom;
  return kingdom && !allianceId.empty() && kingdom->allianceId == allianceId;
}

bool AlliancePage::SortsBefore(const std::string& a, const std::string& b) {
  const auto left = Characters(a), right = Characters(b);
  auto less = [](char32_t x, char32_t y) { return StripCaseAndAccent(x) < StripCaseAndAccent(y); };
  if (std::lexicographical_compare(left.begin(), left.end(), right.begin(), right.end(), less))
    return true;
  if (std::lexicographical_compare(right.begin(), right.end(), left.begin(), left.end(), less))
    return false;
  return a < b;
}

int AlliancePage::Utf16Length(const std::string& text) {
  int length = 0;
  for (char32_t c : Characters(text)) length += c > 0xFFFF ? 2 : 1;
  return length;
}

void AlliancePage::ShowProfile(const std::string& kingdom) {
  if (auto profile = Core::ui()->Open<PopupKingdomProfile>()) profile->SetOtherProfile(kingdom);
}

bool DotNumber::ConsumeChange() {
  const int now = Data()->reddots.Get(entry_);
  return std::exchange(known_, now) != now;
}

bool AllianceTexts::CheckTagOrShowError(const std::string& text) {
  return CheckText(text, kTag, kTag, "info_alliance_tag");
}
bool AllianceTexts::CheckNameOrShowError(const std::string& text) {
  return CheckText(text, kShortName, kLongName, "info_alliance_name");
}
bool AllianceTexts::CheckDescriptionLength(const std::string& text) {
  return AlliancePage::Utf16Length(text) <= kLongDesc || ToastError("info_alliance_desc");
}

void AllianceTexts::EditTag(const std::string& now, Callback<std::string> then, int price) {
  auto popup = Core::ui()->Popup<PopupTextInput>();
  if (!popup) return;
  popup->Show(Common::GetI2Text("ALLIANCE_TAG"), Common::GetI2Text("info_alliance_tag"),
              std::move(then), CheckTagOrShowError, price);
  popup->Set(now);
}

void AllianceTexts::EditName(const std::string& now, Callback<std::string> then, int price) {
  auto popup = Core::ui()->Popup<PopupTextInput>();
  if (!popup) return;
  popup->Show(Common::GetI2Text("ALLIANCE_NAME"), Common::GetI2Text("info_alliance_name"),
              std::move(then), CheckNameOrShowError, price);
  popup->Set(now);
}

void AllianceTexts::EditDescription(const std::string& now, Callback<std::string> then) {
  auto popup = Core::ui()->Popup<PopupTextArea>();
  if (!popup) return;
  popup->Show(Common::GetI2Text("ALLIANCE_DESC"), Common::GetI2Text("info_alliance_desc"),
              std::move(then), CheckDescriptionLength);
  popup->Set(now);
}

}  // namespace ostravel
