#include "alliance/popup_alliance.h"

#include <algorithm>
#include <utility>

#include "alliance/pages.h"
#include "alliance/panel_ally_list.h"
#include "alliance/panel_ally_member.h"
#include "engine/core/loop.h"
#include "engine/data/mapper.h"
#include "engine/ui/double_tap.h"
#include "engine/ui/layout.h"
#include "net/api_alliance.h"
#include "services/common.h"
#include "state/alliance_codes.h"
#include "state/alliance_records.h"
#include "state/alliance_state.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "ui/popup_message.h"
#include "ui/reddot.h"
#include "ui/tabs.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupAlliance, MainPopup, lstTab, lstSide, goMenu, goMain, goFull, btnLeave, btnJoin)
FIELDS(NodeAllianceMenu, Item, txtTitle, imgSelected, imgBack, imgIcon, wgReddot)
FIELDS(NodeAllianceSubMenu, Item, imgSelected, imgIcon, imgDot, txtTitle)
FIELDS(PanelAllyStart, UI, btnCreate, btnJoin)

namespace {

enum Tab { kAlliance, kMembers, kManage };

struct Entry {
  int tab;
  const char *key, *page;
  bool leads = false;  // only leaders see this entry
};
constexpr Entry kEntries[] = {{kAlliance, "ALLIANCE_INFO", "PanelAllyInfo"},
                              {kAlliance, "ALLIANCE_BATTLE", "PanelAllyBattle"},
                              {kAlliance, "ALLIANCE_SHRINE", "PanelAllyShrine"},
                              {kAlliance, "ALLIANCE_BUILDING", "PanelAllyBuilding"},
                              {kAlliance, "ALLIANCE_TECH", "PanelAllyTech"},
                              {kAlliance, "ALLIANCE_TECH_SUB1", "PanelAllyTech"},
                              {kAlliance, "ALLIANCE_TECH_SUB2", "PanelAllyTech"},
                              {kAlliance, "ALLIANCE_GIFT", "PanelAllyGift"},
                              {kAlliance, "ALLIANCE_HELP", "PanelAllyHelp"},
                              {kAlliance, "ALLIANCE_SHOP", "PanelAllyShop"},
                              {kAlliance, "ALLIANCE_SHOP_SUPPLY", "PanelAllyShopSupply", true},
                              {kAlliance, "GOVERNANCE", "PanelAllyPoll"},
                              {kAlliance, "GOVERNANCE_SUB1", "PanelAllyPoll"},
                              {kAlliance, "GOVERNANCE_SUB2", "PanelAllyPoll"},
                              {kAlliance, "ALLIANCE_DISTRIBUTION", "PanelAllyDistribution"},
                              {kManage, "ALLIANCE_LIST", "PanelAllyList"},
                              {kManage, "ALLIANCE_RANKING", "PanelAllyRanking"},
                              {kManage, "ALLIANCE_APPLICATION_LIST", "PanelAllyApply", true},
                              {kManage, "ALLIANCE_INVITE", "PanelAllyInvite", true},
                              {kManage, "ALLIANCE_SETTING", "PanelAllySetting"}};

bool IsSubEntry(const std::string& key) { return key.find("_SUB") != std::string::npos; }

Ref<KingdomData> OwnKingdom() { return Data()->kingdom; }

}  // namespace

void PopupAlliance::SetAllianceId(const std::string& id) {
  isMine = OwnKingdom()->alliance && OwnKingdom()->alliance->_id == id;
  allianceId = id;
  SessionState<AllianceState>()->allianceIdForInfo = id;
}

void PopupAlliance::Start() {
  SetVisible(btnLeave, false);
  SetVisible(btnJoin, false);
  AddClick(btnLeave, Handler(this, &PopupAlliance::OnClickLeave), false);
  AddClick(btnJoin, [this] { Join(allianceId); });
  lstSide->SetHandler(Handler(this, &PopupAlliance::OpenSelectedPage));
  lstTab->SetHandler(Handler(this, &PopupAlliance::OnTab));
  Listen("s/alliance/own", &PopupAlliance::OnAllianceChange);
  Listen("/alliance/members/list", &PopupAlliance::CloseIfDissolved);
  for (const char* news : {"change", "level/update", "member/new", "member/leave", "rank/leader",
                           "rank/up", "rank/down"})
    Listen(std::string("s/alliance/") + news, &PopupAlliance::RefetchIfOwnAlliance);
  Listen("s/power/update",
         &PopupAlliance::RefetchIfOwnAlliance);  // the alliance's power includes the player's
  MainPopup::Start();
  CheckInfo();
}

// --- choice of the alliance

void PopupAlliance::CheckInfo() {
  CancelQueries(goMenu);
  if (isMine && !OwnKingdom()->alliance) return UpdateMode();
  auto question = [this] {
    return isMine ? APIService::AllianceInfoMy() : APIService::AllianceInfo(allianceId);
  };
  Query(goMenu, question, &PopupAlliance::OnInfo, &PopupAlliance::CloseUnlessOwn, 1);
}

// After a refusal: another alliance may no longer exist.
void PopupAlliance::CloseUnlessOwn() {
  if (!isMine) Close();
}

void PopupAlliance::OnInfo(const JSONObject& json) {
  // If a push made the first reply stale, this is a later one: keeps the page that the player has
  // opened meanwhile.
  const bool known = mode == Mode::member || mode == Mode::admin;
  if (isMine && known && shown && OwnKingdom()->alliance &&
      shown->_id == OwnKingdom()->alliance->_id)
    return UpdateAllianceAndMenus();
  myAllianceInfo = SessionState<AllianceState>()->myAllianceInfo;
  shown = isMine ? myAllianceInfo : Read<AllianceInfoData>(json["alliance"]);
  StoreAllianceForPages();
  UpdateMode();
}

// Another alliance may be dissolved while it is shown.
void PopupAlliance::CloseIfDissolved(const JSONObject& json) {
  if (!isMine && json["err"]["code"].Str() == "cant_find") Close();
}

// The player has joined or left an alliance.
void PopupAlliance::OnAllianceChange() {
  auto own = OwnKingdom()->alliance;
  isMine = isMine || (own && own->_id == allianceId);
  isMine ? CheckInfo() : SetVisible(btnJoin, OffersToJoin());
}

bool PopupAlliance::OffersToJoin() const {
  return !isMine && !OwnKingdom()->alliance && shown && shown->worldId == OwnKingdom()->worldId;
}

// Refetches the alliance, since its leaders and members may change at any time.
void PopupAlliance::RefetchIfOwnAlliance() {
  if (isMine && mode != Mode::none)
    Query(
        nullptr, [] { return APIService::AllianceInfoMy(); },
        &PopupAlliance::UpdateAllianceAndMenus);
}

void PopupAlliance::OnResync() {
  const bool belongs = bool(OwnKingdom()->alliance);
  const bool known = isMine && belongs && mode != Mode::none;
  known ? RefetchIfOwnAlliance() : CheckInfo();
}

// With a new rank, updates the menu and keeps the open page.
void PopupAlliance::UpdateAllianceAndMenus() {
  shown = myAllianceInfo = SessionState<AllianceState>()->myAllianceInfo;
  StoreAllianceForPages();
  const int now = CanManage() ? Mode::admin : Mode::member, tab = lstTab->selectedIndex;
  if (std::exchange(mode, now) == now) return;
  const std::string entry = MENU_LIST[tab].Get(lstSide->selectedIndex);
  SetMenus(CanManage());
  if (tab == kMembers) return;
  FillMenu(tab);
  const int place = MENU_LIST[tab].IndexOf(entry);
  if (place < 0) return lstSide->Select(0);
  const Handler open = std::exchange(lstSide->handler, {});
  lstSide->Select(place);
  lstSide->handler = open;
  ExpandSelectedEntry();
}

// Sets the alliance of the topmost window in the state, where the pages find it.
void PopupAlliance::StoreAllianceForPages() {
  auto mine = SessionState<AllianceState>();
  mine->allianceInfo = isMine ? mine->myAllianceInfo : shown;
  mine->allianceIdForInfo = isMine ? "" : allianceId;
}

// The back key first closes the menu beside a member.
void PopupAlliance::Close() {
  auto* menu = Find<PanelAllyMemberMenu>();
  if (menu && menu->node()->ActiveInTree() && application::BackPressed()) return menu->Hide();
  MainPopup::Close();
}

void PopupAlliance::OnDestroy() {
  if (DataManager::instance) {
    SessionState<AllianceState>()->allianceInfo = nullptr;
    SessionState<AllianceState>()->allianceIdForInfo.clear();
    const auto& all = InstancesOf(ClassOf<PopupAlliance>());
    for (auto c = all.rbegin(); c != all.rend(); ++c)
      if (*c != this) {
        static_cast<PopupAlliance*>(*c)->StoreAllianceForPages();
        break;
      }
  }
  MainPopup::OnDestroy();
}

bool PopupAlliance::CanManage() const {
  return myAllianceInfo->my && myAllianceInfo->my->rank >= Consts::MemberRank::rank_4;
}

void PopupAlliance::UpdateMode() {
  SetVisible(btnJoin, false);
  SetVisible(btnLeave, false);
  auto own = OwnKingdom()->alliance;
  if (isMine && !own) {
    mode = Mode::none;
    lstTab->Set(Values(List<std::string>{}));
    ReplacePage("PanelAllyStart", true);
    return;
  }
  if (!isMine && own && own->_id == allianceId) {  // the player has joined it meanwhile
    isMine = true;
    return CheckInfo();
  }
  if (!isMine) {
    const bool again = std::exchange(mode, Mode::not_member) == Mode::not_member;
    SetVisible(btnJoin, OffersToJoin());
    MENU_LIST = {{"ALLIANCE_INFO"}, {}, {}};
    VIEW_LIST = {{"PanelAllyInfo"}, {}, {}};
    if (again) return lstTab->Select(lstTab->selectedIndex);
    return SetTabsAndSelectFirst({"ALLIANCE_MENU", "ALLIANCE_MEMBERS"});
  }
  mode = CanManage() ? Mode::admin : Mode::member;
  SetMenus(CanManage());
  SetTabsAndSelectFirst({"ALLIANCE_MENU", "ALLIANCE_MEMBERS", "ALLIANCE_MANAGE"});
}

void PopupAlliance::SetMenus(bool leads) {
  MENU_LIST = VIEW_LIST = {{}, {}, {}};
  for (const Entry& entry : kEntries) {
    if ((entry.leads && !leads) || !Core::res()->HasPrefab(entry.page)) continue;
    MENU_LIST[entry.tab].Add(entry.key);
    VIEW_LIST[entry.tab].Add(entry.page);
  }
}

void PopupAlliance::SetTabsAndSelectFirst(const List<std::string>& keys) {
  lstTab->Set(TabsOf(keys));
  lstTab->Select(0);
}

// --- menu

void PopupAlliance::Apply(int type) {
  mode = Mode::none;
  SetTabsAndSelectFirst({"ALLY_CREATE", "ALLY_JOIN"});
  if (type != 0) lstTab->Select(type);
}

void PopupAlliance::OnTab() {
  const int tab = lstTab->selectedIndex;
  SetVisible(btnLeave, mode != Mode::none && tab == kManage);
  if (mode == Mode::none) {
    ReplacePage(FULL_LIST[tab], true);
  } else if (tab == kMembers) {
    ReplacePage("PanelAllyMember", true);
  } else {
    FillMenu(tab);
    lstSide->Select(std::max(0, MENU_LIST[tab].IndexOf(std::exchange(firstEntry, ""))));
  }
}

void PopupAlliance::FillMenu(int tab) {
  subs.clear();
  allSubs.clear();
  lstSide->Set(List<Ref<Record>>{});
  int above = 0;
  for (const auto& key : MENU_LIST[tab]) {
    const bool sub = IsSubEntry(key);
    auto row = Core::res()->Instant(sub ? "NodeAllianceSubMenu" : "NodeAllianceMenu", false);
    auto item = lstSide->AddItem(row, Make<Value>(Json(key)));
    if (sub) {
      allSubs.Add(item);
      subs[above].Add(item);
    } else {
      subs[above = item->index];
    }
  }
  lstSide->ScrollToTop();
}

int PopupAlliance::ParentEntryOf(int place) const {
  while (place > 0 && !subs.contains(place)) place--;
  return place;
}

// Index in the submenu of the selected main entry, or -1 without a submenu. A main entry selects
// the first one.
int PopupAlliance::SelectedSubEntryOrMinusOne() {
  const int at = lstSide->selectedIndex, above = ParentEntryOf(at);
  return at == above && !subs[above].empty() ? 0 : at - above - 1;
}

// Shows the submenu of the selected entry, and hides the others.
void PopupAlliance::ExpandSelectedEntry() {
  const int at = lstSide->selectedIndex, above = ParentEntryOf(at),
            sub = SelectedSubEntryOrMinusOne();
  const List<Ptr<Item>> group = subs[above];
  for (auto& row : allSubs) SetVisible(row, group.Contains(row));
  if (at == above && !group.empty()) group[0]->SetSelect(true);
  if (sub >= 0) lstSide->Get<NodeAllianceMenu>(above)->SetSubSelect(true);
}

void PopupAlliance::OpenSelectedPage() {
  const int at = lstSide->selectedIndex, sub = SelectedSubEntryOrMinusOne();
  ExpandSelectedEntry();
  if (sub >= 0) lstSide->ScrollToRow(*subs[ParentEntryOf(at)].back());
  // The main entry opens the tree with the recommended research; a submenu entry opens its own
  // tree.
  SessionState<AllianceState>()->allyTechRecommend = at == ParentEntryOf(at);
  auto page = ReplacePage(VIEW_LIST[lstTab->selectedIndex][at], false);
  if (sub >= 0)
    if (auto* parts = page->Get<ISubPanel>()) parts->SetSub(sub);
}

void PopupAlliance::SelectTechSubMenu(int n) {
  lstSide->Select(ParentEntryOf(lstSide->selectedIndex) + 1 + n);
}

void PopupAlliance::OnReddotUpdate() {
  for (auto& row : lstSide->items)
    if (auto* entry = dynamic_cast<NodeAllianceMenu*>(row.get())) entry->wgReddot->Render();
}

Ptr<Node> PopupAlliance::ReplacePage(const std::string& name, bool full) {
  for (auto& place : {goMain, goFull}) ClearChildren(place);
  OnReddotUpdate();  // without PanelAllyBattle, the number of battles is the last pushed one again
  SetVisible(goMenu, !full);
  SetVisible(goMain, !full);
  SetVisible(goFull, full);
  pointer::MarkViewChanged();
  return Core::res()->Instant(name, full ? goFull : goMain);
}

// --- joining and leaving

void PopupAlliance::Join(const std::string& id) {
  Mutate([id] { return APIService::AllianceJoin(id); }, &PopupAlliance::OnJoin,
         &PopupAlliance::OnJoinRefused);
}

// Some alliances accept players at once, others decide later.
void PopupAlliance::OnJoin(const JSONObject& json) {
  if (json["alliance"]) return;
  auto notice = Core::ui()->Popup<PopupMessage>();
  if (notice) notice->Alert("", Common::GetI2Text("alliance_join_request"));
  // closes the notice as soon as the application is accepted
  KeepOpenWhile(notice, [] { return !OwnKingdom()->alliance; });
}

// The alliance may be full or gone: refetches the list.
void PopupAlliance::OnJoinRefused() {
  if (auto* list = Find<PanelAllyJoin>())
    list->Search(1);
  else
    CheckInfo();
}

// When the last member leaves, the alliance is dissolved. Others may leave or join while the dialog
// is open.
void PopupAlliance::OnClickLeave() {
  const bool ends = IsLastMember();
  auto me = myAllianceInfo ? myAllianceInfo->my : nullptr;
  if (!ends && me && me->rank == Consts::MemberRank::rank_leader)
    return Core::ui()->AddErrorToast("leader_cannot_leave");
  auto leave = [this, ends] {
    if (IsLastMember() && !ends) return OnClickLeave();
    Mutate([] { return APIService::SendMutation("/alliance/leave"); }, &PopupAlliance::Close,
           &PopupAlliance::RefetchIfOwnAlliance);
  };
  AskPlayer("", Common::GetI2Text(ends ? "alliance_leave_last" : "alliance_leave_desc"),
            Handler(this, leave));
}

bool PopupAlliance::IsLastMember() const { return shown && shown->numMembers <= 1; }

// --- rows

void NodeAllianceMenu::Start() { AddClick(node(), &Item::Select); }

void NodeAllianceMenu::SetData(const Ref<Record>& record) {
  data = record.As<Value>();
  wgReddot->id = data->value.Str();
  wgReddot->Render();
  Render();
}

void NodeAllianceMenu::SetSelect(bool flag) {
  mainSelected = flag;
  if (!flag) subSelected = false;
  Render();
}

void NodeAllianceMenu::SetSubSelect(bool flag) {
  subSelected = true;
  SetSelect(flag);
}

void NodeAllianceMenu::Render() {
  const std::string key = data->value.Str();
  SetText(txtTitle, Common::GetI2Text(key));
  SetTextColor(txtTitle, selected() || subSelected ? 0 : 0xADB2C2);
  SetVisible(imgSelected, mainSelected);
  SetVisible(imgBack, subSelected);
  SetImage(imgIcon, Core::res()->GetAllyMenuIcon(key));
}

void NodeAllianceSubMenu::Start() { AddClick(node(), &Item::Select); }

void NodeAllianceSubMenu::SetSelect(bool flag) {
  subSelected = flag;
  Render();
}

void NodeAllianceSubMenu::Render() {
  const std::string key = data->value.Str();
  SetText(txtTitle, Common::GetI2Text(key));
  SetTextColor(txtTitle, subSelected || selected() ? 0 : 0xADB2C2);
  SetVisible(imgSelected, subSelected);
  SetVisible(imgDot, false);
  SetImage(imgIcon, Core::res()->GetAllyMenuIcon(key));
}

void PanelAllyStart::Start() {
  AddClick(btnCreate, [this] { node()->HereOrAbove<PopupAlliance>()->Apply(0); });
  AddClick(btnJoin, [this] { node()->HereOrAbove<PopupAlliance>()->Apply(1); });
}

}  // namespace ostravel
