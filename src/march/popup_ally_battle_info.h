// A window about a rally of the alliance, with a button to join.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class ListView;
class NodeAllyBattle;

class PopupAllyBattleInfo : public BackPopup {
 public:
  Ptr<NodeAllyBattle> nodeAllyBattle;
  Ptr<ListView> lstTroops;
  Ptr<Node> btnJoin, btnCancel, goMain, goAction;
  Ptr<Text> txtJoin, txtTitle;
  Ref<AllianceBattleData> data;
  std::string rallyMoId;

  void SetInfo(const std::string& rally) { rallyMoId = rally; }
  void Start() override;
  void Render() override;

 private:
  void FetchAndPollBattle();
  void RenderBattleOrClose(const JSONObject& json);
  void CloseIfGoneOrNotLoaded(const JSONObject& json);
  void CloseIfEnded(const JSONObject& json);
  void CloseAndGoToRallyJoin();
  void OnClickCancel();
};

}  // namespace ostravel
