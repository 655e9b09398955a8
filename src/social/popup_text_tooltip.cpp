#include "social/popup_text_tooltip.h"

#include "engine/core/settings.h"
#include "engine/ui/layout.h"
#include "net/api_chat.h"
#include "services/common.h"
#include "services/core.h"
#include "services/native_manager.h"
#include "state/data_manager.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupTextTooltip, BackPopup, txtTitle, txt, txtTranslate, lstLinks, btnCopyAll, btnSnsShare,
       btnTranslate, btnReport)

void PopupTextTooltip::Start() {
  AddClick(btnCopyAll, &PopupTextTooltip::OnClickCopy);
  AddClick(btnSnsShare, &PopupTextTooltip::OnClickSnsShare);
  AddClick(btnTranslate, &PopupTextTooltip::OnClickTranslate);
  AddClick(btnReport, &PopupTextTooltip::OnClickReport);
}

void PopupTextTooltip::SetInfo(const std::string& text, const std::string& kingdomId,
                               const std::string& parameter) {
  originalText = text;
  targetKingdomId = kingdomId;
  param = parameter;
  // Texts without an author belong to an alliance.
  SetText(txtTitle, Common::GetI2Text(kingdomId.empty() ? "Alliance" : "CHAT"));
  SetVisible(btnReport, !Data()->IsMyKingdom(kingdomId));
  Show(text, false);
  auto links = GetLinks();
  lstLinks->Set(Values(links));
  // Fits the height to the links.
  lstLinks->node()->GetOrAdd<LayoutItem>()->preferred.y =
      lstLinks->content->Get<Column>()->NeededSize().y;
  SetVisible(lstLinks, !links.empty());
}

void PopupTextTooltip::Show(const std::string& text, bool translated) {
  isTranslated = translated;
  txt->SetText(text);  // literally, without tags
  SetText(txtTranslate, Common::GetI2Text(translated ? "original" : "translate"));
}

List<std::string> PopupTextTooltip::GetLinks() const {
  auto links = WebLink::In(txt->text());
  return {links.begin(), links.begin() + std::min(links.Count(), 3)};
}

void PopupTextTooltip::OnClickCopy() {
  Core::native()->Call("system.copy", txt->text());
  Core::ui()->AddToast(Common::GetI2Text("copied"));
}

void PopupTextTooltip::OnClickSnsShare() { Core::native()->Call("system.share", txt->text()); }

void PopupTextTooltip::OnClickTranslate() {
  if (isTranslated) return Show(originalText, false);
  Query(
      nullptr,
      [this] { return APIService::TranslateText(originalText, settings::GetText("ck_lang")); },
      &PopupTextTooltip::OnTranslateText);
}

void PopupTextTooltip::OnTranslateText(const JSONObject& json) { Show(json["text"].Str(), true); }

void PopupTextTooltip::OnClickReport() {
  AskPlayer("", Common::GetI2Text("confirm_report_content"), Handler(this, [this] {
              Mutate(
                  [this] { return APIService::ReportContent(targetKingdomId, txt->text(), param); },
                  &PopupTextTooltip::OnReport);
            }));
}

void PopupTextTooltip::OnReport() { Core::ui()->AddToast(Common::GetI2Text("reports_desc")); }

}  // namespace ostravel
