// The king's powers: titles, gifts, skills, and the limit for players who want to move to this
// world.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class ListView;
class NodeCondition;
class NodeProfileImg;
class PopupBase;

class PopupRuler : public BackPopup {
 public:
  enum Tab { kTitles, kBounties, kSkills, kPowerLimit };

  Ptr<PopupBase> popupBase;
  List<Ptr<Node>> panels;
  List<Ptr<ListView>> lstViews;
  Ptr<NodeProfileImg> kingProfileImg;
  Ptr<Text> txtKingVacancy, txtKingTitle, txtKingName;
  Ptr<ListView> lstKingAbillities;
  List<Ptr<NodeCondition>> nodeConditions;
  Ptr<Node> btnChange;

  Ref<FieldObject> target;  // the player for titles and gifts
  std::string kingId;       // known after the titles are loaded
  List<Ref<ShrineTitleData>> shrineTitleList;
  List<Ref<ShrineBountyData>> shrineBountyList;
  List<Ref<ShrineSkillData>> ShrineSkillList;
  Ref<ShrineSkillData> usedSkill;  // the last one
  int limitPowerIdx = -1;

  void SetTarget(const Ref<FieldObject>& fo);  // must be a kingdom
  void SetFirstTab(Tab tab) { selectTab = tab; }
  void OpenTabTitle() { SetFirstTab(kTitles); }
  void OpenTabBounty() { SetFirstTab(kBounties); }

  // Called by the rows after a confirmation.
  void SendAppointment(int titleCode);
  void GiveBountyToTarget(int bountyCode);
  void SetShrineSkillUse(const Ref<ShrineSkillData>& data) { usedSkill = data; }
  void UseSkillAndClose();

  void Start() override;
  void Render() override;

 private:
  int SelectedTab() const;
  void Load();
  void FetchTab(const Ptr<Node>& area, float contentAlpha = 0);
  void RefetchTitlesAndTab();
  void RenderIfOwnTitleChanged();
  void OnTitles(const JSONObject& json);
  void ShowGivableBounties(const JSONObject& json);
  void OnSkills(const JSONObject& json);
  void ReloadTab();
  void ShowCutInAndClose();
  void OnMigrationLimit(const JSONObject& json);
  void SelectCurrentMigrationLimit();
  void RenderTitles();
  void RenderKing(const ShrineTitleData& title);
  void RenderMigrationLimit();
  void OnClickKing();
  void SelectMigrationLimitIfKing(int limit);
  void OnClickChange();
  Tab selectTab = kTitles;
  int decided = -1;  // the current power limit
  int ownTitle = 0;
};

}  // namespace ostravel
