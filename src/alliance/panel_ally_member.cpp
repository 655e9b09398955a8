#include "alliance/panel_ally_member.h"

#include <algorithm>

#include "alliance/pages.h"
#include "alliance/popup_alliance.h"
#include "cards/node_profile_img.h"
#include "engine/data/mapper.h"
#include "engine/draw/screen.h"
#include "engine/ui/layout.h"
#include "field/world_change.h"
#include "march/go_to_march.h"
#include "net/api_alliance.h"
#include "net/api_chat.h"
#include "services/common.h"
#include "services/core.h"
#include "services/sound_manager.h"
#include "services/time_manager.h"
#include "social/popup_chat.h"
#include "social/popup_mail_write.h"
#include "state/alliance_codes.h"
#include "state/alliance_records.h"
#include "state/alliance_state.h"
#include "state/chat_codes.h"
#include "state/codes.h"
#include "state/data_manager.h"
#include "state/field_object.h"
#include "state/rows.h"
#include "state/table.h"
#include "state/worlds.h"
#include "ui/controls.h"
#include "ui/game_scene_manager.h"
#include "ui/people_rows.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodeAllyMemberInfo, Item, nodeProfileImg, txtName, txtPower, imgBG, imgLogin, txtLastLogin)
FIELDS(NodeAllyMemberRank, Item, lstMember, imgToggle, imgRank, imgBg, txtRank, btnToggle,
       txtNumMembers)
FIELDS(PanelAllyMemberMenu, UI, imgDirect, imgBox, buttons)
FIELDS(PanelAllyMember, UI, lstRank, btnInfo, goAction, btnAction, nodeLeader, menuMember)
FIELDS(PopupAllyMemberAppoint, BackPopup, buttons, checks, btnOK)
FIELDS(PopupAllyMemberAuth, BackPopup, lstAuth)
FIELDS(NodeAllyMemberAuth, Item, txtName, goAuths)

using Rank = Consts::MemberRank;

namespace {

constexpr int kRanks[] = {Rank::rank_leader, Rank::rank_4, Rank::rank_3, Rank::rank_2,
                          Rank::rank_1};
enum Action { kInfo, kChat, kMail, kSupport, kAppoint, kDisband };

// Whether the highest rank below the leader is full.
bool IsFull(const AllianceMembersList& list) {
  for (auto& group : list.members)
    if (group->_id == Rank::rank_4)
      return group->members.Count() >= Consts::Global::MaxAllianceRank4Members;
  return false;
}

// The member's entry in the new list, or null if he has left.
Ref<AllianceMembersData> FindMember(const AllianceMembersData& known,
                                    const AllianceMembersList& list) {
  for (auto& group : list.members)
    for (auto& member : group->members)
      if (member->kingdomId == known.kingdomId) return member;
  return nullptr;
}

}  // namespace

// --- the page

void PanelAllyMember::Start() {
  AddPopup<PopupAllyMemberAuth>(btnInfo);
  SetVisible(nodeLeader, false);
  allianceId = SessionState<AllianceState>()->allianceIdForInfo;
  WatchQuery(
      node(), [this] { return APIService::AllianceMembersList(allianceId); },
      &PanelAllyMember::OnList);
  if (!allianceId.empty()) return;
  // Mutations after which the list is refetched, whatever their result is.
  for (const char* decided : {"/alliance/member/rank", "/alliance/member/disband"})
    Listen(decided, &PanelAllyMember::Refetch);
  for (const char* news :
       {"change", "member/new", "member/leave", "rank/leader", "rank/up", "rank/down"})
    Listen(std::string("s/alliance/") + news, &PanelAllyMember::Refetch);
}

void PanelAllyMember::OnList(const JSONObject& json) {
  list = Read<AllianceMembersList>(json);
  List<Ref<AllianceRankMembersData>> groups;
  for (int rank = Rank::rank_4; rank >= Rank::rank_1; rank--) {
    groups.Add(Make<AllianceRankMembersData>());
    groups[Rank::rank_4 - rank]->_id = rank;
  }
  menuMember->SetRank(0);
  for (auto& group : list->members) {
    for (auto& member : group->members)
      if (Data()->IsMyKingdom(member->kingdomId)) SetOwnRank(group->_id);
    if (group->_id >= Rank::rank_1 && group->_id <= Rank::rank_4)
      groups[Rank::rank_4 - group->_id] = group;
    if (group->_id != Rank::rank_leader || group->members.empty()) continue;
    SetVisible(nodeLeader, true);
    nodeLeader->SetData(group->members[0]);
  }
  lstRank->Renew(groups);
  menuMember->UpdateMemberOrHide(list);
  if (auto* ranks = Find<PopupAllyMemberAppoint>()) ranks->UpdateMemberOrHide(list);
}

// The player's own rank may have changed since the window was opened.
void PanelAllyMember::SetOwnRank(int rank) {
  menuMember->SetRank(rank);
  auto info = SessionState<AllianceState>()->myAllianceInfo;
  if (info && info->my) info->my->rank = rank;
}

// --- rows

void NodeAllyMemberRank::Start() {
  AddClick(imgBg->node(), [this] { Toggle(); });
  AddClick(btnToggle, [this] { Toggle(); });
  UpdateExtends();
}

void NodeAllyMemberRank::Toggle() {
  if (!data || data->members.empty()) return;
  extended = !extended;
  UpdateExtends();
  Render();
  if (extended) listView->ScrollToRow(*this);
}

void NodeAllyMemberRank::SetData(const Ref<Record>& record) {
  data = record.As<AllianceRankMembersData>();
  std::sort(data->members.begin(), data->members.end(), [](const auto& a, const auto& b) {
    return AlliancePage::SortsBefore(a->name, b->name);
  });
  lstMember->Renew(data->members);
  const std::string count = std::to_string(data->members.Count());
  const bool limited = data->_id == Rank::rank_4;
  SetText(txtNumMembers,
          limited ? count + "/" + std::to_string(Consts::Global::MaxAllianceRank4Members) : count);
  extended = extended && !data->members.empty();
  UpdateExtends();
  Render();
}

// Fits the row's height to its content.
void NodeAllyMemberRank::UpdateExtends() {
  SetVisible(lstMember, extended);
  imgToggle->node()->SetScale({1, extended ? -1.f : 1.f, 1});
  Ptr<Node> inner = node()->Child(0);
  if (auto* ground = inner->Get<Image>()) ground->SetEnabled(extended);
  LayOutAllNow();
  node()->GetOrAdd<LayoutItem>()->preferred.y =
      inner->Get<Layout>()->NeededSize(node()->size().x).y;
  if (listView) listView->content->Get<Layout>()->MarkDirty();
}

void NodeAllyMemberRank::Render() {
  if (!data) return;
  const std::string rank = std::to_string(Rank::rank_4 - index);
  SetImage(imgBg, "Image/bg/bg_alliance_rank" + rank);
  SetImage(imgRank, "Image/Icon/icon100_vip0" + rank);
  SetText(txtRank, Common::GetI2Text("alliance_rank", rank));
  SetVisible(btnToggle, !data->members.empty());
}

void NodeAllyMemberInfo::Start() {
  AddClick(node(), [this] {
    if (!data) return;
    if (auto* page = node()->HereOrAbove<PanelAllyMember>()) return page->ShowMenu(this);
    AlliancePage::ShowProfile(data->kingdomId);  // a row in the results of a poll has no menu
  });
}

void NodeAllyMemberInfo::Render() {
  if (!data) return;
  SetText(txtName, data->name);
  SetText(txtPower, Common::ConvertCommaNumber(data->power));
  nodeProfileImg->SetData(data->faceCode, data->kingdomId, false);
  HighlightOwnRow(imgBG, Data()->IsMyKingdom(data->kingdomId), {txtName});
  const bool seen = bool(data->lastLogined);
  SetVisible(imgLogin, seen);
  SetVisible(txtLastLogin, seen);
  SetImage(imgLogin, data->logined ? "Image/Icon/icon20_on" : "Image/Icon/icon20_off");
  SetText(txtLastLogin, data->logined || !seen
                            ? ""
                            : Common::ConvertSecToAgoString(Data()->GetFlowSec(data->lastLogined)));
}

// --- menu for a member

void PanelAllyMemberMenu::Start() {
  const char* const labels[] = {"INFO", "CHAT", "Mail", "Support", "RankUpDown", "Disband"};
  for (int i = 0; i < buttons.Count(); i++) {
    buttons[i]->SetName(Common::GetI2Text(labels[i]), 0xFFFFFF);
    AddClick(buttons[i]->node(), [this, i] { RunAction(i); });
  }
  EveryFrame(Handler(this, &PanelAllyMemberMenu::CloseOnTapOutside));
  Hide();
}

void PanelAllyMemberMenu::CloseOnTapOutside() {
  if (!node()->active()) return;
  for (const Touch& touch : pointer::Touches())
    if (touch.phase == Touch::Phase::kBegan && !IsPointerOver(imgBox->node())) return Hide();
}

void PanelAllyMemberMenu::Set(const Ptr<NodeAllyMemberInfo>& item) {
  data = item->data;
  ShowAllowedButtons();
  SetActive(true);
  PlaceBeside(item);
}

void PanelAllyMemberMenu::UpdateMemberOrHide(const Ref<AllianceMembersList>& list) {
  if (!data || !node()->active()) return;
  data = FindMember(*data, *list);
  data ? ShowAllowedButtons() : Hide();
}

// There is no chat with oneself, and troops can only support friends.
void PanelAllyMemberMenu::ShowAllowedButtons() {
  constexpr float kWide = 65, kEdges = 6, kEdgesOfFew = 16;
  const bool above = myRank > Rank::rank_3 && data->rank < myRank,
             self = Data()->IsMyKingdom(data->kingdomId);
  SetVisible(buttons[kChat], !self);
  SetVisible(buttons[kMail], !self);
  SetVisible(buttons[kSupport], !self && myRank > 0);
  SetVisible(buttons[kAppoint], above);
  SetVisible(buttons[kDisband], above);
  const auto shown = std::count_if(buttons.begin(), buttons.end(),
                                   [](const auto& button) { return button->node()->active(); });
  size = kWide * float(shown) + (shown < 4 ? kEdgesOfFew : kEdges);
  imgBox->node()->SetSize({size, 112});
}

// Places the menu beside the member's row, on the side with more room.
void PanelAllyMemberMenu::PlaceBeside(const Ptr<NodeAllyMemberInfo>& item) {
  const float grown = node()->scale().x, wide = size * grown, high = 112 * grown;
  const Vec3 row = item->node()->WorldPosition();
  const Vec2 half = Screen::Units() / 2;
  const bool left = row.x + 226 + wide > half.x;
  const float down = data->rank == Rank::rank_leader ? -60.f : -10.f;
  const float y = std::min(row.y + down, half.y - high - 8);
  node()->SetWorldPosition({row.x + (left ? -230 - wide : 226), y, row.z});
  const float side = left ? -1.f : 1.f;
  imgBox->node()->SetScale({side, 1, 1});
  imgBox->node()->SetPosition(Vec2{left ? 0 : size, 0});
  imgDirect->node()->SetScale({1, side, 1});
  imgDirect->node()->SetPosition(
      Vec2{left ? size + 5 : -5, std::clamp(row.y - y, 20.f, high - 20) / grown});
}

void PanelAllyMemberMenu::RunAction(int action) {
  auto ui = Core::ui();
  switch (action) {
    case kInfo:
      return AlliancePage::ShowProfile(data->kingdomId);
    case kChat: {
      channelName = "p" + Data()->kingdom->_id + "-" + data->kingdomId;
      auto join = [this] {
        return APIService::ChatNew(Consts::ChatChannel::user, Consts::ChatType::info, "join", {},
                                   data->kingdomId);
      };
      Core::sound()->Effect("osv_effect_chat_send");
      return Mutate(join, &PanelAllyMemberMenu::CloseWindowAndOpenChat);
    }
    case kMail:
      if (auto mail = ui->Open<PopupMailWrite>()) mail->OnReceivers({data});
      return Hide();
    case kSupport:
      return Query(
          imgBox->node(), [this] { return APIService::AllianceMemberFO(data->kingdomId); },
          &PanelAllyMemberMenu::GoToMapAndOpenSupport, 1);
    case kAppoint:
      if (auto popup = ui->Open<PopupAllyMemberAppoint>()) popup->Set(data);
      return Hide();
    default:
      AskPlayer(Common::GetI2Text("info_disband"), Common::GetI2Text("confirm_disband", data->name),
                Handler(this, [this, id = data->kingdomId] {
                  // Closes after a refusal, too: another officer may have removed the member.
                  Mutate([id] { return APIService::AllianceMemberDisband(id); },
                         &PanelAllyMemberMenu::Hide, &PanelAllyMemberMenu::Hide);
                }));
  }
}

void PanelAllyMemberMenu::CloseWindowAndOpenChat() {
  Core::ui()->ClosePopup<PopupChat>();
  auto chat = Core::ui()->Open<PopupChat>();
  if (!chat) return;
  chat->defaultChannel = channelName;
  Core::ui()->ClosePopup<PopupAlliance>();
}

void PanelAllyMemberMenu::GoToMapAndOpenSupport(const JSONObject& json) {
  auto fo = Read<FieldObject>(json["fo"]);
  if (!fo) return;
  if (fo->loc.Get(0) != WorldChange::Home())
    return Core::ui()->AddErrorToast(Worlds::IsCastleOut() ? "at_war" : "cant_move");
  Core::time()->Invoke(Handler::Detached([fo] { GoToMarch::GoToMapAndOpenHelp(fo); }), 1);
  Core::ui()->ClosePopup<PopupAlliance>();
}

// --- ranks

void PopupAllyMemberAppoint::Set(const Ref<AllianceMembersData>& member) {
  data = member;
  selectedRank = member->rank;
  Render();
}

// Another officer may have changed the member's rank: selects the new one, unless the player has
// selected another.
void PopupAllyMemberAppoint::UpdateMemberOrHide(const Ref<AllianceMembersList>& list) {
  auto now = data ? FindMember(*data, *list) : nullptr;
  if (!now) return Hide();
  if (selectedRank == data->rank) selectedRank = now->rank;
  data = now;
  Render();
}

void PopupAllyMemberAppoint::Start() {
  Listen("s/alliance/own", &PopupAllyMemberAppoint::Hide);
  AddClick(btnOK, &PopupAllyMemberAppoint::OnConfirm);
  // The ranks to choose from depend on the player's own rank, which may change.
  ListenSuccess("/alliance/info/my", &PopupAllyMemberAppoint::Render);
  for (int i = 0; i < buttons.Count(); i++)
    AddClick(buttons[i], [this, i] {
      selectedRank = kRanks[i];
      Render();
    });
  Render();
}

void PopupAllyMemberAppoint::Render() {
  if (!data) return;
  auto info = SessionState<AllianceState>()->myAllianceInfo;
  const int own = info && info->my ? info->my->rank : 0;
  const bool self = Data()->IsMyKingdom(data->kingdomId);
  for (int i = 0; i < buttons.Count(); i++) {
    const bool leader = own == Rank::rank_leader;
    const bool second =
        own == Rank::rank_4 && data->rank <= Rank::rank_3 && kRanks[i] <= Rank::rank_3;
    SetButtonInteractive(buttons[i], !self && (leader || second));
    const bool chosen = kRanks[i] == selectedRank;
    SetVisible(checks[i], chosen);
    SetImage(buttons[i], chosen ? "Image/bg/bg_color_06" : "Image/bg/bg_slot_01");
  }
  SetButtonInteractive(btnOK, selectedRank != data->rank);
}

void PopupAllyMemberAppoint::OnConfirm() {
  // Handing over the lead also takes a place in rank 4, for the old leader.
  auto* page = Find<PanelAllyMember>();
  if (selectedRank >= Rank::rank_4 && data->rank != Rank::rank_4 && page && page->list &&
      IsFull(*page->list))
    return Core::ui()->AddErrorToast("full_rank");
  const std::string name = Common::GetI2Text(selectedRank == Rank::rank_leader
                                                 ? "ALLIANCE_LEADER"
                                                 : "ALLIANCE_RANK" + std::to_string(selectedRank));
  AskPlayer(Common::GetI2Text("info_set_alliance_rank"),
            Common::GetI2Text("confirm_set_alliance_rank", name, data->name),
            Handler(this, [this, id = data->kingdomId, rank = selectedRank] {
              Mutate([id, rank] { return APIService::AllianceMemberRank(id, rank, 0); },
                     &PopupAllyMemberAppoint::Hide, &PopupAllyMemberAppoint::Hide);
            }));
}

void PopupAllyMemberAuth::Start() {
  lstAuth->Set(Table::allianceAuths());
  BackPopup::Start();
}

void NodeAllyMemberAuth::Render() {
  SetText(txtName, Common::GetI2Text("alliance_auth_" + std::to_string(data->auth)));
  const int may[] = {data->rank_99, data->rank_4, data->rank_3, data->rank_2, data->rank_1};
  for (int i = 0; i < goAuths.Count(); i++) SetVisible(goAuths[i], may[i] == 1);
}

}  // namespace ostravel
