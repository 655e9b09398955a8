#include "app/popup_review.h"

#include "net/api_account.h"
#include "services/common.h"
#include "services/core.h"
#include "services/native_manager.h"
#include "state/session_state.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupReview, BackPopup, btnSuggest, btnReview)
FIELDS(PopupSuggest, BackPopup, btnSend, txtContent, txtNum, numMax)

namespace {
struct Suggestion : Record {
  std::string draft;
};
}  // namespace

void PopupReview::Start() {
  AddClick(btnSuggest, &PopupReview::OnClickSuggest);
  AddClick(btnReview, &PopupReview::OnClickReview);
}

void PopupReview::OnClickSuggest() {
  isReview = false;
  Close();
  Core::ui()->Popup<PopupSuggest>();
}

void PopupReview::OnClickReview() {
  isReview = true;
  Close();
}

void PopupReview::Hide() {
  if (node()->destroyed()) return;
  BackPopup::Hide();
  if (isReview) Core::native()->Call("google.review");
}

void PopupSuggest::Start() {
  AddClick(btnSend, &PopupSuggest::Send);
  txtContent->SetText(RetainedState<Suggestion>()->draft);
  txtContent->Focus();
  Core::native()->Call("WebGLInput.setMode", "2");
}

void PopupSuggest::KeepDraft() { RetainedState<Suggestion>()->draft = txtContent->text(); }

void PopupSuggest::FixedFrame() {
  SetText(txtNum, Common::ConvertCommaNumber(CharacterCount(GetText(txtContent))) + "/" +
                      Common::ConvertCommaNumber(numMax));
}

void PopupSuggest::Send() {
  Mutate([this] { return APIService::Suggest(GetText(txtContent)); }, &PopupSuggest::OnSuggest);
}

void PopupSuggest::OnSuggest() {
  txtContent->SetText("");  // leaves no draft
  Hide();
}

}  // namespace ostravel
