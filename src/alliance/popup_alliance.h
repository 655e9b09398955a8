// The window of an alliance, the player's own or another one. Its menu opens the pages.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class WGReddot;

// A page that several menu entries share.
class ISubPanel {
 public:
  virtual ~ISubPanel() = default;
  virtual void SetSub(int index) = 0;
};

class PopupAlliance : public MainPopup {
 public:
  // none: the player has no alliance. admin: he is its leader or has the rank below.
  struct Mode {
    static constexpr int none = 0, not_member = 1, member = 2, admin = 99;
  };

  bool isMine = true;
  std::string allianceId;  // "" for the player's own
  int mode = Mode::none;
  std::string firstEntry;  // initial menu entry; "" for the first one
  Ptr<ListView> lstTab, lstSide;
  Ptr<Node> goMenu, goMain, goFull, btnLeave, btnJoin;
  Ref<AllianceInfoData> myAllianceInfo;
  List<List<std::string>> MENU_LIST, VIEW_LIST;  // entries and their pages, for each tab
  List<std::string> FULL_LIST{"PanelAllyCreate", "PanelAllyJoin"};
  // Submenus by the index of their main entry.
  std::map<int, List<Ptr<Item>>> subs;
  List<Ptr<Item>> allSubs;

  void SetAllianceId(const std::string& id);  // call it right after Open
  void CheckInfo();
  void Join(const std::string& id);
  void Apply(int type);  // 0: create an alliance, 1: search for one
  void SelectTechSubMenu(int n);
  void OnReddotUpdate();
  void Start() override;
  void Close() override;
  void OnDestroy() override;

 private:
  void OnInfo(const JSONObject& json);
  void CloseUnlessOwn();
  void OnJoin(const JSONObject& json);
  void OnJoinRefused();
  void CloseIfDissolved(const JSONObject& json);
  void OnAllianceChange();
  void RefetchIfOwnAlliance();
  void OnResync() override;
  void UpdateAllianceAndMenus();
  void OnClickLeave();
  void OnTab();
  void OpenSelectedPage();
  void UpdateMode();
  void StoreAllianceForPages();
  bool CanManage() const;
  bool OffersToJoin() const;
  bool IsLastMember() const;
  void SetTabsAndSelectFirst(const List<std::string>& keys);
  void SetMenus(bool leads);
  void FillMenu(int tab);
  int ParentEntryOf(int place) const;
  int SelectedSubEntryOrMinusOne();
  void ExpandSelectedEntry();
  Ptr<Node> ReplacePage(const std::string& name, bool full);
  Ref<AllianceInfoData> shown;
};

// A menu entry, by the key of its text.
class NodeAllianceMenu : public ItemOf<Value> {
 public:
  bool mainSelected = false, subSelected = false;
  Ptr<Text> txtTitle;
  Ptr<Image> imgSelected, imgBack, imgIcon;
  Ptr<WGReddot> wgReddot;

  void SetData(const Ref<Record>& record) override;
  void SetSelect(bool flag) override;
  void SetSubSelect(bool flag);
  void Start() override;
  void Render() override;
};

class NodeAllianceSubMenu : public ItemOf<Value> {
 public:
  bool subSelected = false;
  Ptr<Image> imgSelected, imgIcon, imgDot;
  Ptr<Text> txtTitle;

  void SetSelect(bool flag) override;
  void Start() override;
  void Render() override;
};

// The first page for players without an alliance.
class PanelAllyStart : public UI {
 public:
  Ptr<Node> btnCreate, btnJoin;
  void Start() override;
};

}  // namespace ostravel
