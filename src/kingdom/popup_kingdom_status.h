// All bonuses of the kingdom, with their sources.
#pragma once

#include "kingdom/focus_popup.h"

namespace ostravel {

class PopupBase;

struct KingdomStatus : Record {
  Ref<JDAbilityData> abilityData;
  float research = 0, treasure = 0, total = 0;
};

class NodeKingdomStatus : public UI {
 public:
  Ptr<Text> txtStatus, txtResearch, txtTreasure, txtOthers, txtTotal;
  Ptr<Node> imgNotice;
  Ref<KingdomStatus> mData;
  void SetData(const Ref<KingdomStatus>& data);
  void Start() override;
  void Render() override;

  // Sum over all buildings of a kind.
  static double GetTotalProductionAmount(int buildingCode, int abilityCode);

 private:
  void SetValue(const Ptr<Text>& txt, float value, bool bTotal);
  std::string ProductionOrRallyText(float bonus) const;
};

class NodeKingdomStatusTitle : public UI {
 public:
  Ptr<Image> imgIcon;
  Ptr<Text> txtTitle;
  std::string title;
  void SetTitle(const std::string& strTitle);
};

class PanelKingdomStatusInfo : public UI {
 public:
  Ptr<Node> traContent, btnTip;
  List<Ref<KingdomStatus>> mData;
  void SetInfo(List<Ref<KingdomStatus>> lst);
  void Start() override;
};

class PopupKingdomStatus : public KingdomFocusPopup {
 public:
  Ptr<PanelKingdomStatusInfo> kingsomStatusInfo;
  Ptr<PopupBase> mPopupBase;
  List<Ref<KingdomStatus>> kingdomStatus;
  static constexpr int kBattle = 1, kEconomy = 2;  // groups of abilities

  void SetInfo(int positionCode) override;
  void Start() override;
  void ChangeTab();
  void SetBoost(int group);

 private:
  void OnKingdomStatus(const JSONObject& json);
};

}  // namespace ostravel
