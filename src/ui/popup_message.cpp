#include "ui/popup_message.h"

#include "engine/core/loop.h"
#include "services/common.h"
#include "services/core.h"
#include "state/resource_manager.h"
#include "ui/asked_by.h"
#include "ui/popup_container.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupMessage, BackPopup, btnYes, btnNo, btnYesCrystal, txtTitle, txtContent, txtYes, txtCost,
       imgCrystal, goCost, imgCost)
OPTIONAL(PopupMessage, goCost, imgCost)
FIELDS(PopupMessage_Icon, PopupMessage, img)
FIELDS(PopupMessage_Img, PopupMessage, img)

void PopupMessage::Wake() { AddClick(btnBack, Handler(static_cast<Popup*>(this), &Popup::Close)); }

void PopupMessage::Start() {
  AddClick(btnYes, Handler(this, &PopupMessage::OnConfirm));
  AddClick(btnYesCrystal, Handler(this, &PopupMessage::OnConfirm));
  AddClick(btnNo, Handler(static_cast<Popup*>(this), &Popup::Hide));
}

void PopupMessage::Show(const std::string& title, const std::string& msg, Handler h,
                        const Json& cost, const std::string& yesText) {
  SetText(txtTitle, title.empty() ? Common::GetI2Text("QUESTION") : title);
  SetText(txtContent, msg);
  SetText(txtYes, yesText.empty() ? Common::GetI2Text("CONFIRM") : yesText);
  SetText(txtCost, cost);
  SetVisible(txtContent, true);
  SetVisible(btnYes, cost.IsNone());
  SetVisible(btnYesCrystal, !cost.IsNone());
  SetVisible(btnNo, true);
  const float wide = txtContent->node()->parent()->size().x;
  const float height = txtContent->Measure(wide).y;
  const bool pictured = !cost.IsNone() && height <= 130;
  SetVisible(goCost, pictured);
  FitToText(height + (pictured ? 214 : 0));
  handler = std::move(h);
}

// Makes the dialog small for a short text.
void PopupMessage::FitToText(float contentHeight) {
  constexpr float kFrame = 320, kLeast = 430, kMost = 630;
  if (&type() != &ClassOf<PopupMessage>()) return;  // derived classes have a picture
  node()->SetSize({node()->size().x, std::clamp(contentHeight + kFrame, kLeast, kMost)});
}

void PopupMessage::Confirm(const std::string& title, const std::string& msg, Handler h,
                           int needCrystal, const std::string& yesText) {
  Show(title, msg, std::move(h), needCrystal ? Json(needCrystal) : Json(), yesText);
  CloseWithOwner(handler, this);
}

void PopupMessage::ConfirmWithItem(const std::string& title, const std::string& msg, Handler h,
                                   int needItemCode, int needItemAmount,
                                   const std::string& yesText) {
  Show(title, msg, std::move(h), needItemAmount, yesText);
  CloseWithOwner(handler, this);
  auto icon = Core::res()->GetItemIcon(needItemCode);
  SetImage(imgCrystal, icon);
  SetImage(imgCost, icon);
}

void PopupMessage::Alert(const std::string& title, const std::string& msg, Handler h,
                         Handler closing) {
  Show(title.empty() ? Common::GetI2Text("NOTICE") : title, msg, std::move(h), {},
       Common::GetI2Text("ok"));
  SetVisible(btnNo, false);
  closeHandler = std::move(closing);
  opened = clock::RealNow();
  application::OnReturn.Add(Handler(this, &PopupMessage::OnReturn));
}

// The key Return presses the only button of a notice that the player has read. It never answers a
// question.
void PopupMessage::OnReturn() {
  constexpr double kGlance = 0.5;
  const bool isRead = clock::RealNow() > opened + kGlance;
  if (isRead && !btnNo->active() && PopupContainer::IsInFront(node()))
    btnYes->Get<Button>()->Click();
}

bool PopupMessage::SurvivesSceneChange() const { return !btnNo->active(); }

void PopupMessage::OnConfirm() {
  if (node()->destroyed()) return;  // the dialog was answered in this frame
  handler();
  Hide();
}

void PopupMessage::Close() {
  if (!closing && !node()->destroyed()) closeHandler();
  Popup::Close();
}

Ptr<PopupMessage> AskPlayer(const std::string& title, const std::string& msg, Handler yes,
                            int needCrystal, const std::string& yesText) {
  auto dialog = Core::ui()->Popup<PopupMessage>();
  if (dialog) dialog->Confirm(title, msg, std::move(yes), needCrystal, yesText);
  return dialog;
}

void TellPlayer(const std::string& title, const std::string& msg, Handler h, Handler closeHandler) {
  if (auto dialog = Core::ui()->Popup<PopupMessage>())
    dialog->Alert(title, msg, std::move(h), std::move(closeHandler));
}

void KeepOpenWhile(const Ptr<PopupMessage>& question, std::function<bool()> matters) {
  if (!question) return;
  question->EveryFixedFrame(
      Handler(question.get(), [dialog = question.get(), matters = std::move(matters)] {
        if (!matters()) dialog->Hide();
      }));
}

void PopupMessage_Icon::Confirm(const std::string& title, const std::string& msg,
                                const std::string& imgPath, Handler h, bool warning) {
  PopupMessage::Confirm(title, msg, std::move(h));
  SetImage(img, imgPath);
  if (warning) SetButtonImages(btnYes, "Image/btn/btn80_red");
}

void PopupMessage_Icon::Alert(const std::string& title, const std::string& msg,
                              const std::string& imgPath, Handler h) {
  PopupMessage::Alert(title, msg, std::move(h));
  SetImage(img, imgPath);
}

void PopupMessage_Img::Confirm(const std::string& title, const std::string& msg,
                               const std::string& imgPath, Handler h, int needCrystal,
                               const std::string& yesText, const std::string& yesImagePath) {
  PopupMessage::Confirm(title, msg, std::move(h), needCrystal, yesText);
  SetImage(img, imgPath);
  if (!yesImagePath.empty()) SetButtonImages(btnYes, yesImagePath);
  SetVisible(btnNo, false);
}

void PopupMessage_Img::ConfirmWithItem(const std::string& title, const std::string& msg,
                                       const std::string& imgPath, Handler h, int needItemCode,
                                       int needItemAmount, const std::string& yesText) {
  PopupMessage::ConfirmWithItem(title, msg, std::move(h), needItemCode, needItemAmount, yesText);
  SetImage(img, imgPath);
  SetVisible(btnNo, false);
}

}  // namespace ostravel
