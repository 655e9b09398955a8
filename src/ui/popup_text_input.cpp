#include "ui/popup_text_input.h"

#include <algorithm>
#include <utility>

#include "engine/draw/typing.h"
#include "services/core.h"
#include "services/native_manager.h"
#include "services/utilities.h"
#include "state/resource_manager.h"
#include "state/session_state.h"
#include "ui/asked_by.h"

namespace ostravel {

FIELDS(InputFocus, Root)
FIELDS(PopupTextInput, BackPopup, btnConfirm, btnNeedCrystal, btnNeedItem, txtInput, txtTitle,
       txtContent, txtNeedCrystal, txtNeedNumItem, imgItem)
FIELDS(PopupTextArea, PopupTextInput)

namespace {

// Text that couldn't be sent because the connection was lost. It is offered again when the same
// dialog opens, unless the text that it was to replace has changed.
struct Words : Record {
  std::string about, text;
};

}  // namespace

void InputFocus::Init(const List<Ptr<Input>>& ins) {
  inputs = ins;
  Focus();
}

void InputFocus::Start() {
  TypingOrder::OnKey.Add(Callback<InputEvent::Key>(this, &InputFocus::FocusNextOnTab));
}

void InputFocus::OnDestroy() {
  TypingOrder::OnKey.Remove(Callback<InputEvent::Key>(this, &InputFocus::FocusNextOnTab));
}

void InputFocus::FocusNextOnTab(InputEvent::Key key) {
  if (key == InputEvent::Key::kTab && ActiveAndEnabled()) Focus();
}

void InputFocus::Focus() {
  // Moves to the next visible field, starting from the one in use.
  auto used = std::ranges::find_if(inputs, [](const auto& field) { return field->focused(); });
  if (used != inputs.end()) std::rotate(inputs.begin(), used + 1, inputs.end());
  auto next = std::ranges::find_if(inputs, [](const auto& f) { return f->ActiveAndEnabled(); });
  if (next == inputs.end()) return;
  std::rotate(inputs.begin(), next + 1, inputs.end());
  inputs.back()->Focus();
}

void PopupTextInput::Show(const std::string& title, const std::string& msg, Callback<std::string> h,
                          InputChecker c, int crystal, int itemCode, int numItem) {
  SetText(txtTitle, title);
  SetText(txtContent, msg);
  handler = std::move(h);
  checker = std::move(c);
  needCrystal = crystal;
  needItemCode = itemCode;
  needNumItem = numItem;
  CloseWithOwner(handler, this);
}

void PopupTextInput::Set(const std::string& text, const std::string& whose) {
  SetText(txtInput, text);
  owner = whose;
}

void PopupTextInput::RestoreDraftAndFocus() {
  about = GetText(txtTitle) + '\n' + owner + '\n' + GetText(txtInput);
  const auto kept = RetainedState<Words>();
  if (std::exchange(kept->about, "") == about) SetText(txtInput, kept->text);
  node()->GetOrAdd<InputFocus>()->Init({txtInput});
}

void PopupTextInput::SaveDraft() const {
  RetainedState<Words>()->about = about;
  RetainedState<Words>()->text = GetText(txtInput);
}

void PopupTextInput::NoAniHide() {
  SaveDraft();
  BackPopup::NoAniHide();
}

void PopupTextInput::Start() {
  RestoreDraftAndFocus();
  auto chosen = needCrystal > 0 ? btnNeedCrystal : needItemCode > 0 ? btnNeedItem : btnConfirm;
  SetText(txtNeedCrystal, needCrystal);
  SetText(txtNeedNumItem, needNumItem);
  SetImage(imgItem, Core::res()->GetItemIcon(needItemCode));
  for (auto& button : {btnConfirm, btnNeedCrystal, btnNeedItem})
    SetVisible(button, button == chosen);
  AddClick(chosen, Handler(this, &PopupTextInput::OnConfirm));
  // Return acts like the confirm button, unless that costs something.
  if (chosen == btnConfirm)
    txtInput->OnReturn.Add(
        Callback<std::string>(this, [this](const std::string&) { OnConfirm(); }));
  Core::native()->Call("WebGLInput.setMode", "1");
}

void PopupTextInput::OnConfirm() {
  std::string text = GetText(txtInput);
  while (text.ends_with(' ')) text.pop_back();  // phone keyboards add one after a word
  if (checker && !checker(text)) return txtInput->Focus();
  if (StringUtil::AlertBanWord(text)) return txtInput->Focus();
  handler(text);
  Hide();
}

void PopupTextArea::Start() {
  RestoreDraftAndFocus();
  AddClick(btnConfirm, [this] {
    SaveDraft();  // in case the request is lost
    OnConfirm();
  });
  Core::native()->Call("WebGLInput.setMode", "2");
}

}  // namespace ostravel
