// Suggests an alliance to a player who has none.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class NodeAllianceFlag;
class NodeProfileImg;

class OverRecommendAlliance : public Popup {
 public:
  Ptr<NodeProfileImg> nodeProfielImg;
  Ptr<Text> txtName;
  Ptr<NodeAllianceFlag> nodeFlag;
  Ptr<Node> btnJoin, btnView, btnClose;
  Ref<AllianceData> data;

  void SetInfo(const Ref<AllianceData>& alliance) { data = alliance; }
  void Start() override;
  void Render() override;

 private:
  void OnJoin(const JSONObject& json);
  void ToastJoinedAndClose();
};

}  // namespace ostravel
