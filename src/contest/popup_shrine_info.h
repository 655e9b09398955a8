// A shrine or the council: its holder, its garrison and its bonuses.
#pragma once

#include "state/expiry.h"
#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class NodeAllianceFlag;
class PanelGarrison;
class PopupBase;

class PopupShrineInfo : public BackPopup {
 public:
  Ptr<PopupBase> popupBase;  // shrine, history, garrison, reserve
  Ptr<Node> objTapLine;
  List<Ptr<Node>> panels;
  // Tab of the shrine.
  Ptr<Text> txtTitle, txtLevel, txtStatus, txtSiegeAlliance, txtTroopsLimit, txtMedals, txtTax;
  Ptr<Image> imgShrine;
  Ptr<Node> btnTax;
  Ptr<ListView> lstSiegeBonus, lstTerritoryBonus;
  // Tab of the history.
  Ptr<NodeAllianceFlag> nodeFlag;
  Ptr<Text> txtHolder, txtFlagName;
  Ptr<ListView> lstHistory;
  Ptr<PanelGarrison> garrison, reserve;

  std::string foId;
  Ref<ShrineData> data;
  List<Ref<ShrineHistoryData>> shrineHistory;  // latest first

  void SetInfo(const Ref<FieldObject>& shrine);
  int GetTaxRate() const;
  void ChangeTab();
  void Start() override;
  void Render() override;

 private:
  void OnInfo(const JSONObject& json);
  void CloseIfNeverLoaded();
  void OnHistory(const JSONObject& json);
  void RenderInfo();
  void RenderHolderAndTax();
  void ShowGarrisonTabsIfOurs();
  bool IsOurs() const;
  void RenderHistory();
  void UpdateStatusAndRefetchOnChange();

  Expiry ending;
};

}  // namespace ostravel
