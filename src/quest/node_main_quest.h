// The story's next step, over the city: done, a tap claims it; otherwise it leads there.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

struct QuestText {
  static std::string Name(const Ref<JDQuest>& row);
  static std::string Desc(const Ref<JDQuest>& row, const Ref<QuestData>& quest);  // with progress
};

class NodeMainQuest : public Item {
 public:
  Ptr<Node> goMain, goCheck;
  Ptr<Image> imgIcon;
  Ptr<Text> txtDesc;
  Ref<QuestData> data;

  void SetData(const Ref<Record>& record) override;
  Ref<Record> GetData() const override;
  void OnGo();
  void Start() override;
  void Render() override;

 private:
  void Show();
  void ClaimReward();
  void OnQuestClaim(const std::string&, const JSONObject& json);
  void OnQuestMain(const std::string&, const JSONObject& json);
  void OnQuestUpdate(const std::string&, const JSONObject&) { Show(); }
  bool isClick = false;  // claimed here, not in the quest window
};

}  // namespace ostravel
