// Facts about the target of a march: a monster with its rewards, or a charm. Also a summary of the
// player's own kingdom.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class PanelMonsterInfo : public UI {
 public:
  Ptr<Node> panelInfo, panelReward, btnInfo, btnReward;
  Ptr<Text> txtLabel, txtXp, txtHp, txtAttack, txtDefense, txtDesc, txtRemain;
  Ptr<ListView> lstReward;
  Ptr<Image> imgRemain;

  void Set(const Ref<FieldObject>& o);
  void SetInfo(int hp, const List<Ref<ItemData>>& items);
  void Start() override;
  void Render() override;

 private:
  void ShowReward(bool reward);
  void ShowHealth(int hp);
  void UpdateHealth();
  Ref<FieldObject> fo;
  Ref<JDMonster> monster;
};

class PanelCharmInfo : public UI {
 public:
  Ptr<Text> txtDesc, txtName;

  void Set(const Ref<FieldObject>& o);
  void Render() override;

 private:
  Ref<FieldObject> fo;
  Ref<JDCharmData> charmData;
};

class PanelWatchTowerUserInfo : public BackPopup {
 public:
  Ptr<Text> txtName, txtPower, txtLocation;
  void Render() override;
};

}  // namespace ostravel
