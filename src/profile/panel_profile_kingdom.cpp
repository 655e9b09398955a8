#include "profile/panel_profile_kingdom.h"

#include <algorithm>

#include "alliance/pages.h"
#include "alliance/popup_alliance.h"
#include "cards/node_profile_img.h"
#include "cards/treasures.h"
#include "engine/data/mapper.h"
#include "kingdom/popup_resource.h"
#include "march/popup_profile_troops.h"
#include "net/api_alliance.h"
#include "net/api_chat.h"
#include "net/api_profile.h"
#include "profile/popup_change_profile_img.h"
#include "profile/popup_kingdom_profile.h"
#include "profile/popup_lord_exp.h"
#include "profile/popup_mastery.h"
#include "profile/popup_profile_history.h"
#include "profile/popup_profile_ranking.h"
#include "profile/popup_treasure.h"
#include "profile/popup_treasure_other.h"
#include "services/common.h"
#include "services/core.h"
#include "services/scene_pictures.h"
#include "services/sound_manager.h"
#include "social/popup_chat.h"
#include "social/popup_mail_write.h"
#include "state/ability_codes.h"
#include "state/alliance_codes.h"
#include "state/alliance_records.h"
#include "state/alliance_state.h"
#include "state/chat_codes.h"
#include "state/codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/item_codes.h"
#include "state/profile_records.h"
#include "ui/menu_rows.h"
#include "ui/popup_message.h"
#include "ui/popup_text_input.h"
#include "ui/reddot.h"
#include "ui/ui_manager.h"
#include "ui/web_pictures.h"

namespace ostravel {

FIELDS(PanelProfileKingdom, UI, goMy, goOthers, nodeProfileImg, txtName, txtPower, txtKill,
       txtWorld, txtMedal, txtAlliance, txtMyLordLevel, txtOtherLordLevel, txtLordExp,
       txtActionPoint, txtDragoActionPoint, imgLordExp, imgActionPoint, btnChangeImg, btnChangeName,
       btnLordExp, btnActionPoint, btnChat, btnMail, btnReport, btnBlock, btnUnblock, btnAlliance,
       btnTreasure, btnMastery, btnTroops, btnRanking, btnHistory, arrowImg, arrowName, goPoint,
       goUpgrade, txtPoint)
FIELDS(PopupReports, BackPopup, conditions, btnReport)

namespace {

enum Arrow { kNone, kName, kPicture };

const char* const kJoin = "join";  // the first message of a private channel

bool CheckName(const std::string& name) {
  constexpr int kShort = 3, kLong = 15;
  const int length = AlliancePage::Utf16Length(name);
  const bool fits = length >= kShort && length <= kLong;
  if (fits && name.find_first_of("[]") == std::string::npos) return true;
  Core::ui()->AddError(
      Common::GetI2Text(fits ? "name_without_brackets" : "condition profile name"));
  return false;
}

}  // namespace

void PanelProfileKingdom::SetMyProfile(int arrow) {
  isMine = true;
  kingdomId = Data()->kingdom->_id;
  arrowType = arrow;
}

void PanelProfileKingdom::SetOtherProfile(const std::string& id) {
  isMine = false;
  kingdomId = id;
  for (auto& part : goMy) SetVisible(part, false);  // hidden until the reply
}

void PanelProfileKingdom::Hide() { Core::ui()->HidePopup<PopupKingdomProfile>(); }

void PanelProfileKingdom::Start() {
  for (auto& part : goMy) SetVisible(part, isMine);
  for (auto& part : goOthers) SetVisible(part, !isMine);
  isMine ? BindOwnProfile() : BindOtherProfile();
  AddClick(btnAlliance, &PanelProfileKingdom::OpenAllianceOrInvite);
  AddClick(btnHistory, &PanelProfileKingdom::OpenStatistics);
  AddClick(btnMastery, &PanelProfileKingdom::OpenMastery);
  AddClick(btnTreasure, &PanelProfileKingdom::OpenTreasures);
  auto profile = [this] {
    return isMine ? APIService::ProfileMy() : APIService::ProfileOther(kingdomId);
  };
  WatchQuery(isMine ? nullptr : Ptr<Node>(node()), profile, &PanelProfileKingdom::OnProfile, {},
             &PanelProfileKingdom::CloseIfKingdomGone);
}

void PanelProfileKingdom::BindOwnProfile() {
  for (const char* path : {"/kingdom/profile/change/name", "/kingdom/profile/change/face"})
    ListenSuccess(path, &PanelProfileKingdom::OnChanged);
  for (const char* push : {"s/lord/level/update", "s/lord/exp/update"})
    Listen(push, &PanelProfileKingdom::ShowLordLevelAndRedDots);
  Listen("s/power/update", &PanelProfileKingdom::ShowPower);
  // The report of a fight may bring new kills.
  for (const char* news : {"s/alliance/own", "s/alliance/change", "s/mail/new"})
    Listen(news, &PanelProfileKingdom::Refetch);
  Listen("s/item/update", &PanelProfileKingdom::OnItemUpdate);
  for (const char* news : {"/lord/mastery/train", "/lord/mastery/reset", "/kingdom/treasure/list"})
    Listen(news, &PanelProfileKingdom::ShowRedDots);
  AddPopup<PopupProfileTroops>(btnTroops);
  AddPopup<PopupProfileRanking>(btnRanking);
  AddPopup<PopupLordExp>(btnLordExp);
  AddPopup<PopupActionPoint>(btnActionPoint);
  AddClick(btnChangeName, &PanelProfileKingdom::PromptAndPayForNewName);
  AddClick(btnChangeImg, [this] {
    arrowImg->Show(false);
    Core::ui()->Open<PopupChangeProfileImg>();
  });
  EveryFixedFrame(Handler(this, &PanelProfileKingdom::ShowActionPoint));
  for (int way = 11; way <= 14; way++)
    scene_pictures::Prefetch("Image/img/img_mastery_" + std::to_string(way));
  ShowHintArrow();
  ShowCachedValues();
}

void PanelProfileKingdom::BindOtherProfile() {
  // Names, pictures and alliances of other players may change.
  for (const char* news : {"s/alliance/change", "s/alliance/member/leave", "s/alliance/own"})
    Listen(news, &PanelProfileKingdom::Refetch);
  AddClick(btnMail, [this] {
    if (!profileData) return;
    if (auto mail = Core::ui()->Open<PopupMailWrite>())
      mail->OnReceiver(profileData->name, kingdomId);
  });
  AddClick(btnChat, [this] {
    using namespace Consts;
    Core::sound()->Effect("osv_effect_chat_send");
    Mutate(
        [this] {
          return APIService::ChatNew(ChatChannel::user, ChatType::info, kJoin, {}, kingdomId);
        },
        &PanelProfileKingdom::CloseWindowsAndOpenPrivateChat);
  });
  AddClick(btnBlock, [this] { ConfirmBlockOrUnblock("confirm_block_on_user"); });
  AddClick(btnUnblock, [this] { ConfirmBlockOrUnblock("confirm_block_off_user"); });
  AddClick(btnReport, [this] {
    if (auto reports = Core::ui()->Open<PopupReports>()) reports->targetKingdomId = kingdomId;
  });
}

// Shows the values that the state has, without waiting for the reply.
void PanelProfileKingdom::ShowCachedValues() {
  auto kingdom = Data()->kingdom;
  SetText(txtName, kingdom->name);
  ShowPower();
  SetText(txtWorld, std::to_string(kingdom->worldId));
  nodeProfileImg->SetData(kingdom->faceCode, kingdom->_id, false);
  if (auto alliance = kingdom->alliance)
    SetText(txtAlliance, AlliancePage::NameOf(alliance->tag, alliance->name));
  ShowLordLevelAndRedDots();
  ShowActionPoint();
}

void PanelProfileKingdom::ShowHintArrow() {
  if (arrowType < kNone || arrowType > kPicture) return;
  arrowName->Show(arrowType == kName);
  arrowImg->Show(arrowType == kPicture);
}

// --- profile

void PanelProfileKingdom::Render() {
  if (!profileData) return;
  const auto& alliance = profileData->alliance;
  SetText(txtName, profileData->name);
  SetText(txtAlliance, alliance ? AlliancePage::NameOf(alliance->tag, alliance->name) : "-");
  SetText(txtPower, profileData->power);
  SetText(txtKill, profileData->kill);
  SetText(txtWorld, std::to_string(profileData->worldId));
  nodeProfileImg->SetData(profileData->faceCode, profileData->_id, isBlock);
  if (isMine) {
    SetText(txtMedal, profileData->medal);
    if (auto points = profileData->dragoActionPoint)
      SetText(txtDragoActionPoint, std::to_string(points->value));
    return ShowActionPoint();
  }
  SetVisible(btnBlock, !isBlock);
  SetVisible(btnUnblock, isBlock);
  SetText(txtOtherLordLevel,
          Common::GetI2Text("lordLevel", profileData->lord ? profileData->lord->level : 1));
}

void PanelProfileKingdom::ShowPower() { SetText(txtPower, Data()->kingdom->power); }

void PanelProfileKingdom::ShowLordLevelAndRedDots() {
  const bool learns = PopupLordExp::ShowLordLevel(txtMyLordLevel, imgLordExp, txtLordExp);
  SetVisible(btnLordExp, learns);
  ShowRedDots();
}

void PanelProfileKingdom::ShowRedDots() {
  auto data = Data();
  const int points = data->kingdom->lord ? data->kingdom->lord->point : 0;
  SetVisible(goPoint, points > 0);
  WriteCountAndResizeBadge(*goPoint, txtPoint, points);
  SetVisible(goUpgrade, Treasures::CanUpgradeAny());
}

void PanelProfileKingdom::OnItemUpdate() {
  auto update = Data()->updateItem;
  if (update && update->item->code == Consts::ItemCode::alliance_medal) Refetch();
  ShowRedDots();
}

void PanelProfileKingdom::ShowActionPoint() {
  auto data = Data();
  if (!data->kingdom->actionPoint) return;
  const int points = data->GetActionPoint(), most = data->GetMaxActionPoint();
  SetText(txtActionPoint,
          Common::ConvertCommaNumber(points) + " / " + Common::ConvertCommaNumber(most));
  SetGauge(imgActionPoint, points < most ? float(points) / float(most) : 1);
}

void PanelProfileKingdom::CloseIfKingdomGone(const JSONObject& json) {
  if (json["err"]["code"].Str() == "no_from_kingdom") Hide();
}

void PanelProfileKingdom::OnProfile(const JSONObject& json) {
  profileData = Read<KingdomProfileData>(json["profile"]);
  if (!profileData) return;
  if (isMine && profileData->actionPoint) Data()->kingdom->actionPoint = profileData->actionPoint;
  if (json.Has("isBlock")) isBlock = json["isBlock"].Bool();
  // Shows the current photo of another player, not a cached one.
  if (!isMine && profileData->faceCode == 0)
    ReloadPictureIfCached(NodeProfileImg::PhotoUrl(profileData->_id));
  Render();
}

void PanelProfileKingdom::OnChanged(const JSONObject& json) {
  if (auto changed = Read<KingdomProfileData>(json["profile"])) profileData = changed;
  Render();
}

// --- the player's own kingdom

void PanelProfileKingdom::PromptAndPayForNewName() {
  arrowName->Show(false);
  auto popup = Core::ui()->Popup<PopupTextInput>();
  if (!popup) return;
  constexpr int kItem = Consts::ItemCode::change_name;
  auto item = Data()->GetItemData(kItem);
  const bool owned = item && item->amount > 0;
  popup->Show(Common::GetI2Text("change profile name"), Common::GetI2Text("condition profile name"),
              {this,
               [this](const std::string& name) {
                 Mutate([&] { return APIService::ProfileChangeName(name); });
               }},
              CheckName, owned ? 0 : Consts::NeedCrystal::change_name, owned ? kItem : 0, owned);
}

// --- other kingdoms

void PanelProfileKingdom::ConfirmBlockOrUnblock(const char* question) {
  AskPlayer("", Common::GetI2Text(question), Handler(this, [this] {
              Mutate([this] { return APIService::BlockUser(kingdomId); },
                     &PanelProfileKingdom::OnBlock);
            }));
}

void PanelProfileKingdom::OnBlock(const JSONObject& json) {
  isBlock = json["isBlock"].Bool();
  Render();
}

void PanelProfileKingdom::TellInvitationSent() {
  TellPlayer("", Common::GetI2Text("info_invite_alliance"));
}

void PanelProfileKingdom::CloseWindowsAndOpenPrivateChat() {
  const std::string channel = "p" + Data()->kingdom->_id + "-" + kingdomId;
  Core::ui()->ClearPopups();
  if (auto chat = Core::ui()->Open<PopupChat>()) chat->defaultChannel = channel;
}

// --- links

void PanelProfileKingdom::OpenAllianceOrInvite() {
  if (!profileData) return;
  if (auto alliance = profileData->alliance) {
    Hide();
    if (auto popup = Core::ui()->Open<PopupAlliance>()) popup->SetAllianceId(alliance->_id);
    return;
  }
  if (isMine) {  // there is nobody to invite: opens the list of alliances
    Hide();
    Core::ui()->Open<PopupAlliance>();
    return;
  }
  if (!Data()->kingdom->alliance)
    return Core::ui()->AddErrorToast("not_in_alliance");  // he can only invite for his own alliance
  if (profileData->worldId != Data()->kingdom->worldId)
    return Core::ui()->AddErrorToast("lives_elsewhere");
  if (!SessionState<AllianceState>()->AllowsOrRankUnknown(Consts::MemberRank::rank_2))
    return Core::ui()->AddErrorToast("no_alliance_auth");
  AskPlayer("", Common::GetI2Text("confirm_invite_alliance", profileData->name),
            Handler(this, [this] {
              Mutate([this] { return APIService::AllianceInvite(kingdomId); },
                     &PanelProfileKingdom::TellInvitationSent);
            }));
}

void PanelProfileKingdom::OpenStatistics() {
  auto history = Core::ui()->Open<PopupProfileHistory>();
  if (!history) return;
  isMine ? history->SetMyHistory() : history->SetOtherHistory(kingdomId);
}

void PanelProfileKingdom::OpenMastery() {
  if (auto mastery = Core::ui()->Open<PopupMastery>()) mastery->SetMastery(kingdomId);
}

void PanelProfileKingdom::OpenTreasures() {
  if (isMine)
    Core::ui()->Open<PopupTreasure>();
  else if (auto treasures = Core::ui()->Open<PopupTreasureOther>())
    treasures->SetKingdomId(kingdomId);
}

// --- reports

void PopupReports::Start() {
  for (auto& reason : conditions)
    AddClick(reason->node(), [this, reason] {
      reason->Check();
      Render();
    });
  AddClick(btnReport, &PopupReports::ReportAndClose);
  Render();
}

// A report needs a reason.
void PopupReports::Render() { SetButtonInteractive(btnReport, !SelectedReasons().empty()); }

List<int> PopupReports::SelectedReasons() const {
  List<int> reasons;
  for (int i = 0; i < conditions.Count(); i++)
    if (conditions[i]->IsCheck()) reasons.Add(i);
  return reasons;
}

void PopupReports::ReportAndClose() {
  APIService::ReportKingdom(targetKingdomId, SelectedReasons());
  TellPlayer(Common::GetI2Text("reports"), Common::GetI2Text("reports_desc"));
  Close();
}

}  // namespace ostravel
