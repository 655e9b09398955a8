#include "social/panel_mail_main.h"

#include <algorithm>

#include "engine/core/log.h"
#include "engine/data/mapper.h"
#include "engine/ui/layout.h"
#include "net/api_mail.h"
#include "net/is_reply_to.h"
#include "services/common.h"
#include "services/core.h"
#include "services/time_manager.h"
#include "services/utilities.h"
#include "state/mail_codes.h"
#include "state/resource_manager.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PanelMailTitle, UI, txtTitle, txtSubtitle, txtTime, txtLocation, imgBg, imgMail, imgIcon,
       btnFavorite, goStar)
FIELDS(PanelMailContent, UI, txtContent)
FIELDS(PanelMailMain, UI, contents)
FIELDS(PanelMailConfirm, PanelMailPart)
FIELDS(PanelMailFailDsaMine, PanelMailPart)

using Type = Consts::MailType;

// --- the title

void PanelMailTitle::SetData(const Ref<MailData>& mail, bool translated, bool share) {
  data = mail;
  isTranslated = translated;
  isShare = share;
  Render();
}

void PanelMailTitle::Start() {
  AddClick(txtLocation->node(), [this] { GoToLocation(GetLocation()); });
  AddClick(btnFavorite, Handler(this, &PanelMailTitle::OnClickFavorite));
}

List<int> PanelMailTitle::GetLocation() const {
  const Json& subject = data->subject;
  const Json place = subject.Has("loc") ? subject["loc"] : subject["fo"]["loc"];
  List<int> loc;
  for (int i = 0; place.IsArray() && i < place.Count(); i++) loc.Add(place[i].Int());
  return loc;
}

void PanelMailTitle::Render() {
  SetText(txtTitle, StringUtil::OneLine(data->GetTitle(isTranslated)));
  const std::string& teller = data->teller;
  std::string line =
      teller.empty() ? data->GetSubtitle(isTranslated) : data->GetSharedSummary(teller);
  // Removes the title from the beginning of the text, which is repeated there for the chat.
  if (const std::string begin = data->GetTitle(isTranslated) + " · "; line.starts_with(begin))
    line.erase(0, begin.size());
  SetText(txtSubtitle, line);
  SetText(txtTime, data->GetUTCTime());
  SetText(txtLocation, data->type == Type::normal ? "" : StringUtil::Loc2XY(GetLocation()));
  SetImage(imgBg, Core::res()->GetMailTitleBg(data->type, data->sent));
  SetImage(imgMail, Core::res()->GetMailTitle(data->type, data->sent, data->subject));
  SetVisible(btnFavorite, !data->sent && !isShare);
  SetVisible(goStar, data->like && !isShare);
  FitHeightToText();
}

// Long subjects and notices get several lines.
void PanelMailTitle::FitHeightToText() {
  constexpr float kLeast = 152, kAround = 48, kShrunk = 0.8f;
  LayOutAllNow();
  float height = kAround;
  for (const auto& text : {txtTitle, txtSubtitle}) {
    const float width = text->node()->size().x;
    auto style = text->style();
    style.wrap = text->PreferredWidth() * kShrunk > width;
    text->SetStyle(style);
    height += text->Measure(width).y;
  }
  node()->SetSize({node()->size().x, std::max(kLeast, height)});
}

void PanelMailTitle::OnClickFavorite() {
  if (data->sent || isShare) return;
  data->like = !data->like;
  Render();
  Mutate(
      btnFavorite,
      [this] {
        return data->like ? APIService::MailLike(data->_id) : APIService::MailUnlike(data->_id);
      },
      nullptr, &PanelMailTitle::UndoFavorite);
}

// The star changes at once, and back if the server refuses it.
void PanelMailTitle::UndoFavorite() {
  data->like = !data->like;
  Render();
}

// --- the text

void PanelMailContent::SetData(const Ref<MailData>& mail, bool translated) {
  data = mail;
  isTranslated = translated;
  Render();
}

void PanelMailContent::Render() {
  if (data->type == Type::system_cvc_king_kick)
    SetText(txtContent,
            Common::GetI2Text("mail_cvc_warning_message", data->subject["hours"].Str()));
  else
    SetText(txtContent, isTranslated ? data->translatedContent : data->content);
  // Fits the height to the text, with a minimum.
  constexpr float kMargin = 40, kLeast = 560;
  LayOutAllNow();
  const float height = txtContent->Measure(txtContent->node()->size().x).y;
  node()->SetSize({node()->size().x, std::max(height + kMargin, kLeast)});
}

// --- the whole letter

void PanelMailMain::SetMail(const Ref<MailData>& mail, bool translated, bool shared) {
  currentMailData = mail;
  isTranslated = translated;
  share = shared;
  ShowMail(mail, translated);
}

void PanelMailMain::ShowMail(const Ref<MailData>& mail, bool translated) {
  ClearContents();
  CreateTitle(mail, translated);
  CreateContent(mail, translated);
  RenderParts(mail, translated);
  ResetContents();
}

void PanelMailMain::ClearContents() { ClearChildren(contents); }

template <class T>
Ptr<T> PanelMailMain::InstantPart(const std::string& templateName) {
  return dynamic_cast<T*>(Core::ui()->AddPanel(templateName, contents).get());
}

void PanelMailMain::CreateTitle(const Ref<MailData>& mail, bool translated) {
  InstantPart<PanelMailTitle>("PanelMailTitle")->SetData(mail, translated, share);
}

void PanelMailMain::CreateContent(const Ref<MailData>& mail, bool translated) {
  const bool warning = mail->type == Type::system_cvc_king_kick;
  const bool letter = mail->type == Type::normal || mail->type == Type::system_notice;
  if (!warning && (!letter || mail->content.empty())) return;
  InstantPart<PanelMailContent>("PanelMailContent")->SetData(mail, translated);
}

void PanelMailMain::RenderParts(const Ref<MailData>& mail, bool) {
  for (const auto& param : mail->param) CreatePart(mail->_id, param);
}

// If a part can't be rendered, the rest of the letter is shown.
void PanelMailMain::CreatePart(const std::string& id, const Ref<MailParam>& param) {
  const std::string name = param->GetClass();
  auto part = name.empty() ? nullptr : InstantPart<PanelMailPart>(name);
  if (!part) return;
  const Ptr<Node> object = part->node();
  if (Guarded(name, [&] { part->SetData(param); }))
    part->SetMailId(id);
  else
    object->Destroy();
}

void PanelMailMain::ResetContents() {
  LayOutAllNow();
  if (auto* scroll = node()->HereOrBelow<Scroll>()) scroll->SetVertical(1);
}

}  // namespace ostravel
