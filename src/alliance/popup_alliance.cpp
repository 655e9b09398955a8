#include "alliance/popup_alliance.h"

#include "alliance/pages.h"
#include "engine/data/mapper.h"
#include "march/answers.h"
#include "net/api_service.h"
#include "services/common.h"
#include "services/resource_manager.h"
#include "state/alliance_records.h"
#include "state/codes.h"
#include "state/data_manager.h"
#include "ui/reddot.h"
#include "ui/tabs.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupAlliance, MainPopup, btnBack, lstTab, lstSide, goMenu, goMain, goFull, goWaits,
       btnLeave, btnJoin)
FIELDS(NodeAllianceMenu, Item, txtTitle, imgSelected, imgBack, imgIcon, wgReddot)
FIELDS(NodeAllianceSubMenu, Item, imgSelected, imgIcon, imgDot, txtTitle)
FIELDS(PanelAllyStart, UI, btnCreate, btnJoin)

namespace {

enum Tab { kAlliance, kMembers, kManage };

struct Entry {
  int tab;
  const char *key, *page;
  bool leads = false;  // for those who lead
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

bool IsSub(const std::string& key) { return key.find("_SUB") != std::string::npos; }

Ref<KingdomData> Me() { return DataManager::instance->kingdom; }

}  // namespace

void PopupAlliance::SetAllianceId(const std::string& id) {
  isMine = Me()->alliance && Me()->alliance->_id == id;
  allianceId = id;
  DataManager::instance->allianceIdForInfo = id;
}

void PopupAlliance::Start() {
  SetVisible(btnLeave, false);
  SetVisible(btnJoin, false);
  AddClick(btnBack, [this] { Close(); });
  AddClick(btnLeave, Handler(this, &PopupAlliance::OnClickLeave), false);
  AddClick(btnJoin, [this] { Join(allianceId); });
  lstSide->SetHandler(Handler(this, &PopupAlliance::OnMenu));
  lstTab->SetHandler(Handler(this, &PopupAlliance::OnTab));
  ListenSuccess("/alliance/leave", &PopupAlliance::OnLeave);
  Listen("/alliance/join", &PopupAlliance::OnJoin);
  Listen("s/alliance/join", &PopupAlliance::OnTaken);
  Listen("/alliance/info/my", &PopupAlliance::OnInfoMy);
  Listen("/alliance/info", &PopupAlliance::OnInfo);
  Listen("s/alliance/lost", &PopupAlliance::OnLost);
  MainPopup::Start();
  CheckInfo();
}

// --- which alliance it is

void PopupAlliance::CheckInfo() {
  if (isMine && !Me()->alliance) return Decide();
  waiting = true;
  SetVisible(goWaits, true);
  isMine ? APIService::AllianceInfoMy() : APIService::AllianceInfo(allianceId);
}

void PopupAlliance::OnInfoMy(const std::string&, const JSONObject& json) {
  if (!isMine || !waiting) return;
  auto data = DataManager::instance;
  if (!AlliancePage::Arrived(json)) return;
  waiting = false;
  shown = myAllianceInfo = data->myAllianceInfo;
  Claim();
  Decide();
}

void PopupAlliance::OnInfo(const std::string&, const JSONObject& json) {
  if (isMine || !waiting || !Answers("allianceId", allianceId)) return;
  if (!AlliancePage::Arrived(json)) return;
  waiting = false;
  shown = Read<AllianceInfoData>(json["alliance"]);
  Claim();
  Decide();
}

// Sent away, or it is gone.
void PopupAlliance::OnLost() {
  if (!isMine) return;
  waiting = false;
  Decide();
}

// Pages read from the store which alliance they show: that of the window above all others.
void PopupAlliance::Claim() {
  auto data = DataManager::instance;
  data->allianceInfo = isMine ? data->myAllianceInfo : shown;
  data->allianceIdForInfo = isMine ? "" : allianceId;
}

void PopupAlliance::OnDestroy() {
  if (auto data = DataManager::instance) {
    data->allianceInfo = nullptr;
    data->allianceIdForInfo.clear();
    const auto& all = Living(ClassOf<PopupAlliance>());
    for (auto c = all.rbegin(); c != all.rend(); ++c)
      if (*c != this) {
        static_cast<PopupAlliance*>(*c)->Claim();
        break;
      }
  }
  MainPopup::OnDestroy();
}

void PopupAlliance::Decide() {
  SetVisible(goWaits, false);
  SetVisible(btnJoin, false);
  SetVisible(btnLeave, false);
  auto own = Me()->alliance;
  if (isMine && !own) {
    mode = Mode::none;
    lstTab->Set(Values(List<std::string>{}));
    ShowPage("PanelAllyStart", true);
    return;
  }
  if (!isMine && own && own->_id == allianceId) {  // joined meanwhile
    isMine = true;
    return CheckInfo();
  }
  if (!isMine) {
    mode = Mode::not_member;
    SetVisible(btnJoin, !own && shown->worldId == DataManager::instance->GetWorldId());
    MENU_LIST = {{"ALLIANCE_INFO"}, {}, {}};
    VIEW_LIST = {{"PanelAllyInfo"}, {}, {}};
    return SetTabs({"ALLIANCE_MENU", "ALLIANCE_MEMBERS"});
  }
  const bool leads = myAllianceInfo->my && myAllianceInfo->my->rank >= Consts::MemberRank::rank_4;
  mode = leads ? Mode::admin : Mode::member;
  SetMenus(leads);
  SetTabs({"ALLIANCE_MENU", "ALLIANCE_MEMBERS", "ALLIANCE_MANAGE"});
}

void PopupAlliance::SetMenus(bool leads) {
  MENU_LIST = VIEW_LIST = {{}, {}, {}};
  for (const Entry& entry : kEntries) {
    if ((entry.leads && !leads) || !Core::res()->HasPrefab(entry.page)) continue;
    MENU_LIST[entry.tab].Add(entry.key);
    VIEW_LIST[entry.tab].Add(entry.page);
  }
}

void PopupAlliance::SetTabs(const List<std::string>& keys) {
  List<std::string> titles;
  for (const auto& key : keys) titles.Add(Common::GetI2Text(key));
  lstTab->Set(Values(titles));
  lstTab->Select(0);
}

// --- the menus

void PopupAlliance::Apply(int type) {
  mode = Mode::none;
  SetTabs({"ALLY_CREATE", "ALLY_JOIN"});
  if (type != 0) lstTab->Select(type);
}

void PopupAlliance::OnTab() {
  const int tab = lstTab->selectedIndex;
  SetVisible(btnLeave, mode != Mode::none && tab == kManage);
  if (mode == Mode::none) {
    ShowPage(FULL_LIST[tab], true);
  } else if (tab == kMembers) {
    ShowPage("PanelAllyMember", true);
  } else {
    FillSide(tab);
    lstSide->Select(0);
  }
}

void PopupAlliance::FillSide(int tab) {
  subs.clear();
  allSubs.clear();
  lstSide->Set(List<Ref<Record>>{});
  int above = 0;
  for (const auto& key : MENU_LIST[tab]) {
    const bool sub = IsSub(key);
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

int PopupAlliance::MainOf(int place) const {
  while (place > 0 && !subs.contains(place)) place--;
  return place;
}

void PopupAlliance::OnMenu() {
  const int at = lstSide->selectedIndex, above = MainOf(at);
  int sub = at - above - 1;
  const List<Ptr<Item>> group = subs[above];
  if (at == above) {
    for (auto& row : allSubs) SetVisible(row, group.Contains(row));
    DataManager::instance->allyTechRecommend = true;
    if (!group.empty()) {
      group[0]->SetSelect(true);
      sub = 0;
    }
  }
  if (sub >= 0) lstSide->Get<NodeAllianceMenu>(above)->SetSubSelect(true);
  auto page = ShowPage(VIEW_LIST[lstTab->selectedIndex][at], false);
  if (sub >= 0)
    if (auto* parts = page->Get<ISubPanel>()) parts->SetSub(sub);
}

void PopupAlliance::SelectTechSubMenu(int n) {
  lstSide->Select(MainOf(lstSide->selectedIndex) + 1 + n);
}

void PopupAlliance::OnReddotUpdate() {
  for (auto& row : lstSide->items)
    if (auto* entry = dynamic_cast<NodeAllianceMenu*>(row.get())) entry->wgReddot->Render();
}

Ptr<Node> PopupAlliance::ShowPage(const std::string& name, bool full) {
  for (auto& place : {goMain, goFull}) ClearChildren(place);
  SetVisible(goMenu, !full);
  SetVisible(goMain, !full);
  SetVisible(goFull, full);
  return Core::res()->Instant(name, full ? goFull : goMain);
}

// --- coming and going

void PopupAlliance::Join(const std::string& id) {
  ShowLoading();
  APIService::AllianceJoin(id);
}

// Some take everybody at once, others want to be asked.
void PopupAlliance::OnJoin(const std::string&, const JSONObject& json) {
  HideLoading();
  if (!json["result"].Bool()) return;
  if (auto alliance = Read<AllianceData>(json["alliance"])) {
    Me()->alliance = alliance;
    return Enter();
  }
  if (Find<PopupAlliance>() == this)
    AlliancePage::Tell("", Common::GetI2Text("alliance_join_request"));
}

// Whoever asked to join may be taken in while he still looks around.
void PopupAlliance::OnTaken() {
  if (isMine || Me()->alliance->_id == allianceId) return Enter();
  SetVisible(btnJoin, false);
}

// The news comes twice, as a reply and as a push.
void PopupAlliance::Enter() {
  const bool inside = isMine && (waiting || mode != Mode::none);
  isMine = true;
  if (!inside) CheckInfo();
}

void PopupAlliance::OnClickLeave() {
  AlliancePage::Ask("", Common::GetI2Text("alliance_leave_desc"),
                    Handler::Free([] { APIService::Request("/alliance/leave"); }));
}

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
  SetTextColor(txtTitle, selected() || subSelected ? 0 : 0x747B92);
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
  AddClick(btnCreate, [this] { node()->Above<PopupAlliance>()->Apply(0); });
  AddClick(btnJoin, [this] { node()->Above<PopupAlliance>()->Apply(1); });
}

}  // namespace ostravel
