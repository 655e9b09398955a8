#include "social/popup_mail_write.h"

#include "engine/ui/template.h"
#include "net/api_mail.h"
#include "services/common.h"
#include "services/core.h"
#include "services/native_manager.h"
#include "services/sound_manager.h"
#include "services/utilities.h"
#include "social/popup_mail_contact.h"
#include "state/alliance_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupMailWrite, PopupLetter, btnSelect, bgReceiver, goAllAllianceMembers, txtSubject,
       txtContent, ifReceiver, txtReceiver, txtNum, lstReceivers)
OPTIONAL(PopupMailWrite, txtReceiver)
FIELDS(NodeMailReceiver, Item, txtTitle, imgSelected)

void PopupMailWrite::Start() {
  AddClick(btnSelect, &PopupMailWrite::OnSelect);
  AddClick(btnSend, &PopupMailWrite::Send);
  if (allianceData) {
    mode = Mode::alliance;
    Listen("s/alliance/own", &PopupMailWrite::Hide);  // the player has left the alliance
    SetVisible(goAllAllianceMembers, true);
    for (const auto& other : {lstReceivers->node(), btnSelect.get(), bgReceiver.get()})
      SetVisible(Ptr<Node>(other), false);
  } else if (!receiverName.empty()) {
    SetText(ifReceiver, receiverName);
  }
  const std::string to = allianceData ? allianceData->_id : receiverId + GetIds();
  to.empty() ? RestoreAndTrackDraft(to, {ifReceiver, txtSubject, txtContent})
             : RestoreAndTrackDraft(to, {txtSubject, txtContent});
  lstReceivers->Set(receivers);
  Core::native()->Call("WebGLInput.setMode", "2");
  EveryFixedFrame(Handler(this, &PopupMailWrite::UpdateLengthAndReceiverMode));
  UpdateLengthAndReceiverMode();
}

void PopupMailWrite::UpdateLengthAndReceiverMode() {
  SetText(txtNum, MailLength(GetText(txtContent)));
  if (mode == Mode::alliance) return;
  const int now = !GetText(ifReceiver).empty() ? Mode::name
                  : !receivers.empty()         ? Mode::members
                                               : Mode::none;
  if (std::exchange(mode, now) != now) OnChangeMode();
}

void PopupMailWrite::OnChangeMode() {
  SetVisible(lstReceivers, mode == Mode::members);
  SetVisible(btnSelect, mode != Mode::name);
  SetVisible(bgReceiver, mode != Mode::members);
}

void PopupMailWrite::OnSelect() {
  if (Data()->kingdom->allianceId.empty())
    return TellPlayer("", Common::GetI2Text("alert_no_allaince"));
  if (auto contacts = Core::ui()->Open<PopupMailContact>())
    contacts->SetHandler(Callback<List<Ref<AllianceMembersData>>>(
        this, [this](const List<Ref<AllianceMembersData>>& members) { OnReceivers(members); }));
}

void PopupMailWrite::OnReceivers(const List<Ref<AllianceMembersData>>& members) {
  SetText(ifReceiver, "");
  receivers = members;
  lstReceivers->Set(receivers);
}

void PopupMailWrite::RemoveReceiver(const Ref<AllianceMembersData>& member) {
  receivers.Remove(member);
  lstReceivers->Set(receivers);
}

std::string PopupMailWrite::GetIds() const {
  std::string ids;
  for (const auto& one : receivers) ids += (ids.empty() ? "" : ",") + one->kingdomId;
  return ids;
}

void PopupMailWrite::Send() {
  UpdateLengthAndReceiverMode();
  if (mode == Mode::none) return;
  const std::string subject = StringUtil::ConvertBanWord(GetText(txtSubject)),
                    content = StringUtil::ConvertBanWord(GetText(txtContent));
  Core::sound()->Effect("osv_effect_mail_send");
  Post(subject, [&] {
    const std::string name = GetText(ifReceiver);
    if (mode == Mode::name)
      return name == receiverName  // players in other worlds may have the same name
                 ? APIService::MailSends(receiverId, subject, content)
                 : APIService::MailSendTo(name, subject, content);
    if (mode == Mode::members) return APIService::MailSends(GetIds(), subject, content);
    return APIService::MailSendToAlliance(allianceData->_id, subject, content);
  });
}

// --- one of several receivers

void NodeMailReceiver::Start() { AddClick(node(), &NodeMailReceiver::Remove); }

void NodeMailReceiver::Render() { SetText(txtTitle, data->name); }

void NodeMailReceiver::Remove() {
  if (auto letter = Core::ui()->Get<PopupMailWrite>()) letter->RemoveReceiver(data);
}

}  // namespace ostravel
