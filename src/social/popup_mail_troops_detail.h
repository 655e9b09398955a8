// All troops of a side in a battle, by kingdom.
#pragma once

#include "cards/node_drago.h"
#include "cards/node_profile_img.h"
#include "kingdom/troops.h"
#include "state/social_records.h"
#include "ui/popup.h"

namespace ostravel {

class PopupMailTroopsDetail : public BackPopup {
 public:
  Ptr<Node> btnOk;
  Ptr<Text> txtTotalTroops, txtTotalDeath, txtTotalWounded, txtTotalSurvived;
  Ptr<ListView> lstTroops;
  Ref<MailBattleResult> data;
  int side = 0;

  void SetData(const Ref<MailBattleResult>& d, int s);
  // The rows: one for each kingdom, followed by one for each kind of its troops.
  List<Ref<TroopsData>> ComputeTroops() const;
  void Start() override;
  void Render() override;
};

class NodeMailTroopsDetail : public ItemOf<TroopsData> {
 public:
  Ptr<Node> objKingdom, objTroops;
  Ptr<Image> imgBg;
  List<Ptr<Image>> imgLine;
  Ptr<NodeProfileImg> nodeProfileImg;
  Ptr<Text> txtName, txtKingdomTroops, txtTroops, txtDeath, txtWounded, txtSurvived;
  Ptr<NodeDrago> nodeDrago;
  Ptr<NodeTroop> nodeTroop;
  void Start() override;
  void Render() override;

 private:
  void RenderKingdomAndDragon();
};

}  // namespace ostravel
