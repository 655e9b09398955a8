#include "quest/node_main_quest.h"

#include "app/common.h"
#include "app/core.h"
#include "net/api_service.h"
#include "state/codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/rows.h"
#include "state/shop_records.h"
#include "state/table.h"
#include "ui/panel_bottom.h"
#include "ui/panel_top.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodeMainQuest, Item, goMain, goCheck, imgIcon, txtDesc, data)

using Type = Consts::QuestType;

std::string QuestText::Name(const Ref<JDQuest>& row) {
  std::string key = "qn_" + std::to_string(row->type);
  if (row->type != Type::train_target) return Common::GetI2Text(key);
  return Common::GetI2Text(key, Common::GetI2Text("troop_" + std::to_string(row->purpose_1)));
}

std::string QuestText::Desc(const Ref<JDQuest>& row, const Ref<QuestData>& quest) {
  int type = row->type;
  std::string progress, key = "qd_" + std::to_string(type), code = std::to_string(row->purpose_1);
  std::string plain = std::to_string(row->value), count = Common::ConvertCommaNumber(row->value);
  auto named = [&](const char* kind) { return Common::GetI2Text(kind + code); };
  if (type != Type::build_target && type != Type::research_target)
    progress = "(" + Common::ConvertCommaNumber(std::min(quest->value, quest->targetValue)) + "/" +
               Common::ConvertCommaNumber(quest->targetValue) + ") ";
  switch (type) {
    case Type::build_target:
      return Common::GetI2Text(key, named("building_"), plain);
    case Type::research_target:
      return Common::GetI2Text(key, named("research_"), plain);
    case Type::harvest:
    case Type::gathering_target:
      return progress + Common::GetI2Text(key, named("item_"), count);
    case Type::monster_target:
      return progress + Common::GetI2Text(key, named("fo_"), std::to_string(row->purpose_2), count);
    case Type::train_target:
      return progress + Common::GetI2Text(key, named("troop_"), count);
    case Type::build_multi_target:
      return progress + Common::GetI2Text(key, named("building_"), count);
    case Type::monster_target_no_level:
      return progress + Common::GetI2Text(key, named("fo_"), count);
  }
  bool counts = type == Type::train || (type >= Type::gathering && type <= Type::event_point);
  if (counts || row->purpose_1 == 0) return progress + Common::GetI2Text(key, count);
  return progress + Common::GetI2Text(key, code, count);
}

void NodeMainQuest::Start() {
  Listen("/quest/claim", &NodeMainQuest::OnQuestClaim);
  Listen("/quest/main", &NodeMainQuest::OnQuestMain);
  Listen("s/quest/main/update", &NodeMainQuest::OnQuestUpdate);
  AddClick(goMain, &NodeMainQuest::OnGo);
  Show();
}

void NodeMainQuest::Show() { SetData(DataManager::instance->mainQuest); }

void NodeMainQuest::SetData(const Ref<Record>& record) {
  data = record.As<QuestData>();
  Render();
}

Ref<Record> NodeMainQuest::GetData() const { return data; }

void NodeMainQuest::Render() {
  auto row = data ? Table::GetQuestByCode(data->code) : nullptr;
  SetVisible(goMain, bool(row));
  if (!row) return;
  SetImage(imgIcon, "Image/Icon/icon_quest/" + row->asset);
  SetText(txtDesc, QuestText::Desc(row, data));
  SetVisible(goCheck, data->status == Consts::QuestStatus::complete);
}

void NodeMainQuest::OnGo() {
  if (!data) return;
  if (data->status != Consts::QuestStatus::complete) {
    if (auto bottom = Core::ui()->bottom) bottom->OnClickQuestGo(data);
    return;
  }
  if (std::exchange(isClick, true)) return;
  APIService::QuestClaim(data->_id, data->code);
}

void NodeMainQuest::ClaimReward() {
  constexpr int kForOne = 500;
  auto top = Core::ui()->top;
  auto row = data ? Table::GetQuestByCode(data->code) : nullptr;
  if (!top || !row) return;
  for (auto& reward : row->GetRewards())
    top->AddMovingResource(txtDesc->node()->WorldPosition(), reward->code,
                           reward->amount / kForOne);
}

void NodeMainQuest::OnQuestClaim(const std::string&, const JSONObject& json) {
  if (json["result"].Bool() && json.Has("questCode")) {
    if (isClick) ClaimReward();
    if (data && data->code == json["questCode"].Int()) SetData(nullptr);
    APIService::MainQuest();
  }
  isClick = false;
}

void NodeMainQuest::OnQuestMain(const std::string&, const JSONObject& json) {
  if (json["result"].Bool()) Show();
}

}  // namespace ostravel
