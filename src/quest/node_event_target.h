// A target of an event, with progress and rewards. Also used for invitations.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

struct EventTargetRow : Record {
  Ref<EventTargetData> target;
  Ref<QuestData> quest;  // the player's progress
  Ref<EventInfoData> stage;
};

class NodeEventTarget : public ItemOf<EventTargetRow> {
 public:
  Ptr<Text> txtTitle, txtProgress, txtLimit, txtMultiUse;
  Ptr<ListView> lstRewards;
  Ptr<Node> objKlay, btnClaim, btnGo, objClaimed, objClosed, objBtnMultiUse;

  void OnClickClaim();
  void OnClickMultiUse();
  void OnClickGo();
  void Start() override;
  void Render() override;

 private:
  void RenderProgressAndButtons(const Ref<JDEvent>& row);
  void RenderExchange(const Ref<JDEvent>& row);
  void ClaimAndDeductItems(int itemsToPay = 0);
};

}  // namespace ostravel
