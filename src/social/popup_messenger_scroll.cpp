#include "social/popup_messenger_scroll.h"

#include "engine/data/text.h"
#include "net/api_items.h"
#include "services/common.h"
#include "services/native_manager.h"
#include "services/utilities.h"
#include "state/data_manager.h"
#include "state/item_codes.h"
#include "state/shop_records.h"
#include "state/social_state.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupMessengerScroll, BackPopup, txtContent, txtNum, btnSend)

namespace {

constexpr const char* kDraft = "scroll";  // key among the drafts of the chat

// Puts the text on one line, and removes characters that the game uses as markup.
std::string WithoutLineBreaksAndMarkup(std::string text) {
  std::erase_if(text, [](char c) { return c == '\n' || c == '<' || c == '>'; });
  return text;
}

// The text as it is shown to everybody.
std::string ShownText(const std::string& text) {
  const std::string words = WithoutLineBreaksAndMarkup(StringUtil::ConvertBanWord(text));
  const size_t first = words.find_first_not_of(' ');
  return first == words.npos ? "" : words.substr(first, words.find_last_not_of(' ') + 1 - first);
}

int OwnedMessengerScrolls() { return Data()->GetNumItem(Consts::ItemCode::messenger_scroll); }

}  // namespace

void PopupMessengerScroll::Start() {
  AddClick(btnSend, &PopupMessengerScroll::OnClickSend);
  txtContent->SetText(std::exchange(RetainedState<ChatDrafts>()->texts[kDraft], ""));
  txtContent->Focus();
  Core::native()->Call("WebGLInput.setMode", "2");
  EveryFrame(Handler(this, &PopupMessengerScroll::CheckText));
}

// Keeps the text, like the chat does.
void PopupMessengerScroll::KeepDraft() {
  if (!txtContent->text().empty()) RetainedState<ChatDrafts>()->texts[kDraft] = txtContent->text();
}

void PopupMessengerScroll::ClearSentText(const std::string& words) {
  std::string& draft = RetainedState<ChatDrafts>()->texts[kDraft];
  if (ShownText(draft) == words) draft = "";
  auto window = Core::ui()->Get<PopupMessengerScroll>();
  if (window && ShownText(window->txtContent->text()) == words) window->txtContent->SetText("");
}

void PopupMessengerScroll::Leave() {
  txtContent->SetText("");
  Core::ui()->ClearPopups();
}

void PopupMessengerScroll::CheckText() {
  const std::string text = WithoutLineBreaksAndMarkup(txtContent->text());
  SetButtonInteractive(btnSend, !text.empty());
  if (text != txtContent->text()) txtContent->SetText(text);
  const int length = CharacterCount(text);
  const char* count = length <= numMax ? "<color=#63482a>{0}/{1}</color>"
                                       : "<color=#951f19>{0}</color>/<color=#63482a>{1}</color>";
  SetText(txtNum, Format(count, length, numMax));
}

void PopupMessengerScroll::OnClickSend() {
  const std::string text = txtContent->text();
  if (CharacterCount(text) > numMax)
    return Core::ui()->AddError(Common::GetI2Text("INPUT_LIMIT", numMax));
  held = OwnedMessengerScrolls();
  Mutate(
      [&] { return APIService::ItemUse(Consts::ItemCode::messenger_scroll, 1, ShownText(text)); },
      &PopupMessengerScroll::Leave);
}

// After a lost reply, compares the number of scrolls: if there is one less, the message was sent,
// so the window closes.
void PopupMessengerScroll::OnResync() {
  if (OwnedMessengerScrolls() < held) Leave();
}

}  // namespace ostravel
