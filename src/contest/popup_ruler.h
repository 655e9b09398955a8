// What the world's king grants: titles, gifts and skills, and who may move here.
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

  Ref<FieldObject> target;  // whom titles and gifts are for
  std::string kingId;       // known once the titles were seen
  List<Ref<ShrineTitleData>> shrineTitleList;
  List<Ref<ShrineBountyData>> shrineBountyList;
  List<Ref<ShrineSkillData>> ShrineSkillList;
  Ref<ShrineSkillData> usedSkill;  // the skill being used, until the answer comes
  int limitPowerIdx = -1;

  void SetTarget(const Ref<FieldObject>& fo);  // a kingdom: only kingdoms can get titles and gifts
  void OpenTab(Tab tab) { selectTab = tab; }
  void OpenTabTitle() { OpenTab(kTitles); }
  void OpenTabBounty() { OpenTab(kBounties); }

  // Called by the rows, after the player has confirmed.
  void Appoint(int titleCode);
  void Give(int bountyCode);
  void SetShrineSkillUse(const Ref<ShrineSkillData>& data) { usedSkill = data; }
  void UseSkill();

  void Start() override;
  void Render() override;

 private:
  int Selected() const;
  void Load();
  void AskFor(const Ptr<Node>& area, float alpha = 0);
  void Follow();
  void FollowTitle();
  void OnTitles(const JSONObject& json);
  void OnBounties(const JSONObject& json);
  void OnSkills(const JSONObject& json);
  void OnGranted(const JSONObject& json);
  void OnSkillUse(const JSONObject& json);
  void OnPowerLimit(const JSONObject& json);
  void RenderTitles();
  void RenderKing(const ShrineTitleData& title);
  void RenderPowerLimit();
  void OnClickKing();
  void OnClickCondition(int index);
  void OnClickChange();
  Tab selectTab = kTitles;
  int decided = -1;  // the power limit that holds
  int ownTitle = 0;
};

}  // namespace ostravel
