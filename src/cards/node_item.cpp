#include "cards/node_item.h"

#include <cmath>

#include "cards/treasures.h"
#include "engine/ui/template.h"
#include "profile/popup_treasure_spec.h"
#include "services/common.h"
#include "services/core.h"
#include "state/city_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/item_codes.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/shop_records.h"
#include "state/table.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodeItem, Item, objGainAni, imgItem, imgLockBg, imgFrame, imgBackground, imgEquip,
       imgUpgrade, txtNum, txtAmount, goSelectedFrame, goBoxNum, goBoxGrade, goBoxPiece,
       goBoxStatsBG, goBoxStats, skinStats, goEnchant, txtEnchant, goReddot, goNft, txtNumPiece,
       imgStars, imgStats, goChoose, goCancel)
OPTIONAL(NodeItem, objGainAni, imgLockBg, imgFrame, imgBackground, imgEquip, imgUpgrade, txtNum,
         txtAmount, goSelectedFrame, goBoxNum, goBoxGrade, goBoxPiece, goBoxStatsBG, goBoxStats,
         skinStats, goEnchant, txtEnchant, goReddot, goNft, txtNumPiece, imgStars, imgStats,
         goChoose, goCancel)
FIELDS(NodeItemInven, NodeItem, goGain)

using Group = Consts::ItemGroup;

namespace {
std::string InGreen(int64_t count) {
  return "<color=#9fff00>" + std::to_string(count) + "</color>";
}
}  // namespace

std::string ItemValueText(const JDItem& row) {
  using Category = Consts::ItemCategory;
  constexpr int kLandPoints = 121;
  auto value = int64_t(row.ability_value_1);
  if (row.category == Category::speedup) return Common::ConvertSecToShortUnits(value);
  if (row.category == Category::buff) return Common::ConvertSecToShortUnits(row.duration);
  if (row.category == Category::resources) return Common::ConvertResourceToString2(value);
  return row.ability_1 == kLandPoints ? Common::ConvertCommaNumber(value) : "";
}

void NodeItem::SetData(const Ref<Record>& record) {
  data = record.As<ItemData>();
  jdItem = data ? Table::GetItemByCode(data->code) : nullptr;
  Render();
}

void NodeItem::ShowWithoutAmount(int code) {
  auto thing = Make<ItemData>();
  thing->code = code;
  thing->amount = -1;
  SetData(thing);
}

void NodeItem::Start() {
  AddClick(node(), [this] { Select(); });
  if (goCancel) AddClick(goCancel, [this] { OnClickCancel(); });
  if (stopUpdate) return;
  Listen("s/item/update", &NodeItem::OnItemUpdate);
  ListenSuccess("/item/use", &NodeItem::Render);
}

void NodeItem::StopUpdate() {
  stopUpdate = true;
  EventManager::StopListening(this);
}

void NodeItem::OnItemUpdate(const std::string&, const JSONObject&) {
  if (!data) return;
  if (auto treasure = Data()->GetTreasureData(data->code)) data = treasure;
  Render();
}

bool NodeItem::Filter(const std::any& category) {
  const int* wanted = std::any_cast<int>(&category);
  filtered = !(jdItem && wanted && jdItem->category == *wanted);
  return !filtered;
}

// --- drawing

void NodeItem::Render() {
  if (!data) return;
  if (!jdItem) {
    if (data->code == -1) RenderNoSkinCell();
    return;
  }
  SetImage(imgItem, Core::res()->GetItemIcon(jdItem));
  SetImage(imgBackground, Core::res()->GetItemBG(jdItem));
  SetImage(imgFrame, Core::res()->GetItemFrame(jdItem));
  SetScale(imgItem->node(), 1);
  int group = Common::GetItemGroup(data->code);
  SetVisible(imgEquip, false);
  if (group == Group::treasure)
    RenderTreasure();
  else if (group == Group::skin)
    RenderSkin();
  else if (group == Group::treasure_piece)
    RenderPiece();
  else
    RenderPlainItem();
  ShowOrHideSkinStats();
  SetImage(goSelectedFrame,
           group == Group::treasure_piece ? "Image/img/img_select_piece" : "Image/img/img_select");
  SetVisible(goSelectedFrame, selected());
  SetVisible(imgUpgrade, bUpgradeVisible && group == Group::treasure && HasPiecesToMakeOrImprove());
  SetVisible(goChoose, data->chooseCompose);
  SetVisible(goCancel, bCancel);
  SetVisible(goNft, data->nftStatus > 0);
}

void NodeItem::RenderNoSkinCell() {
  SetImage(imgItem, "Image/Icon/icon_item/icon_no_skin");
  SetImage(imgBackground, Core::res()->GetGradeBG(1));
  SetImage(imgFrame, Core::res()->GetGradeFrame(1));
  SetVisible(imgEquip, data->equipped);
  SetVisible(goSelectedFrame, selected());
  SetVisible(goBoxStats, false);
  SetVisible(goBoxStatsBG, false);
  SetText(txtNum, Common::GetI2Text("NO SKIN"));
  SetText(txtAmount, "");
}

void NodeItem::ShowNumberUnlessEmpty(const std::string& text) {
  SetText(txtNum, text);
  SetVisible(goBoxNum, !text.empty());
  SetVisible(txtNum, !text.empty());
}

void NodeItem::ShowPieces(const std::string& text) {
  SetVisible(goBoxPiece, true);
  SetScale(imgItem->node(), 0.8f);
  SetText(txtNumPiece, text);
}

// Whether there are enough pieces to make this treasure, or to improve one of its skills.
bool NodeItem::HasPiecesToMakeOrImprove() const {
  auto needed = [this](int level) { return Table::GetNeedPiece(jdItem->grade, level); };
  if (data->amount < 1) return data->piece >= 1 && data->piece >= needed(0);
  const int most = jdItem->grade == 5 ? 5 : jdItem->grade + 1;
  if (data->level >= most) return false;
  for (int i = 0; i < std::min(most, data->skillLevel.Count()); ++i)
    if (data->skillLevel[i] <= 4 && needed(data->skillLevel[i]) <= data->piece) return true;
  return false;
}

void NodeItem::RenderTreasure() {
  ShowNumberUnlessEmpty("");
  SetVisible(goBoxGrade, false);
  SetVisible(goBoxPiece, false);
  SetText(txtAmount, "");
  for (int i = 0; i < imgStars.Count(); ++i) SetVisible(imgStars[i], i < data->level);
  if (data->amount >= 1) {
    if (data->treasureAmount) SetText(txtAmount, "X" + std::to_string(data->amount));
    SetVisible(goBoxGrade, true);
    SetVisible(imgLockBg, false);
  } else {
    SetVisible(imgLockBg, true);
    if (data->piece >= 1)
      ShowPieces(InGreen(data->piece) + " / " +
                 std::to_string(Table::GetNeedPiece(jdItem->grade, data->level)));
  }
  bool worn = false;
  for (auto& one : Data()->equippedTreasures) worn |= one->item && one->item->code == data->code;
  SetVisible(imgEquip, data->equipped && worn);
}

void NodeItem::RenderSkin() {
  ShowNumberUnlessEmpty(data->nftId.empty() ? "" : "#" + data->nftId);
  SetVisible(goBoxGrade, false);
  SetVisible(goBoxPiece, false);
  SetVisible(imgLockBg, false);
  SetText(txtAmount, "");
  SetVisible(imgEquip, data->equipped);
  SetImage(imgBackground, Core::res()->GetGradeBG(data->grade));
  SetImage(imgFrame, Core::res()->GetGradeFrame(data->grade));
}

void NodeItem::RenderPiece() {
  ShowNumberUnlessEmpty("");
  SetVisible(goBoxGrade, false);
  SetVisible(imgLockBg, false);
  SetText(txtAmount, "");
  std::string before = GetText(txtNumPiece);
  ShowPieces(data->amount == 0 ? before : InGreen(std::max<int64_t>(1, data->amount)));
}

// Renders a plain item: its size or time above, the amount below.
void NodeItem::RenderPlainItem() {
  SetVisible(goBoxGrade, false);
  SetVisible(goBoxPiece, false);
  ShowNumberUnlessEmpty(ItemValueText(*jdItem));
  SetText(txtAmount, data->amount < 0 ? "" : Common::ConvertCommaNumber(data->amount));
}

void NodeItem::ShowOrHideSkinStats() {
  bool skin = jdItem->item_type == Consts::ItemType::skin && !imgStats.empty();
  bool enchanted = data->skinEnchantLevel > 0;
  SetVisible(goBoxStats, skin);
  SetVisible(goBoxStatsBG, skin && (enchanted || !data->abilities.empty()));
  if (!skin) return;
  for (int i = 0; i < imgStats.Count(); ++i) {
    auto row = i < data->abilities.Count() && !data->abilities[i].empty()
                   ? Table::GetAbilityData(int(std::floor(data->abilities[i][0])))
                   : nullptr;
    SetVisible(imgStats[i], bool(row));
    if (row) SetImage(imgStats[i], "Image/Icon/icon_type/" + row->icon_skin);
  }
  SetVisible(goEnchant, enchanted);
  if (enchanted) SetText(txtEnchant, "+" + std::to_string(data->skinEnchantLevel));
  if (!skinStats) return;
  skinStats->align.x = enchanted ? 0 : 0.5f;
  skinStats->MarkDirty();
}

void NodeItem::GainAni(bool treasure) {
  if (!data || !jdItem) return;
  bool shine = treasure ? Common::GetItemGroup(data->code) == Group::treasure && data->amount > 0
                        : jdItem->grade > 2;
  if (shine) SetVisible(objGainAni, true);
}

void NodeItem::SetChooseImage(bool chosen) {
  data->chooseCompose = chosen;
  Render();
}

void NodeItem::SetCancelCallback(Callback<Ref<ItemData>> callback) {
  cancelCallback = std::move(callback);
  bCancel = true;
}

void NodeItem::Tooltip() {
  auto row = data ? Table::GetItemByCode(data->code) : nullptr;
  if (!row) return;
  auto res = Core::res();
  if (row->item_type == Consts::ItemType::treasure) {
    if (auto treasure = Core::ui()->Open<PopupTreasureSpec>()) treasure->SetInfo(data);
  } else if (row->item_type == Consts::ItemType::skin && !data->abilities.empty()) {
    List<std::string> lines;
    for (auto& ability : data->abilities) {
      if (ability.Count() < 3) continue;
      int code = int(std::floor(ability[0]));
      lines.Add(Treasures::NameAndValue(
          res->GetAbilityName(code),
          res->GetAbilityDesc(int(std::floor(ability[1])), ability[2], code)));
    }
    Core::ui()->Tooltip(node(), res->GetItemName(row), "Image/Icon/icon_item/" + row->asset, lines);
  } else {
    Core::ui()->TooltipDesc(node(), res->GetItemName(row), res->GetItemDesc(row));
  }
}

// --- in the bag

void NodeItemInven::Render() {
  NodeItem::Render();
  auto& gains = Data()->newGainItems;
  auto gain = data ? gains.find(data->code) : gains.end();
  SetVisible(goGain, gain != gains.end() && !gain->second);
}

void NodeItemInven::Select() {
  NodeItem::Select();
  SetVisible(goGain, false);
  if (!data) return;
  auto& gains = Data()->newGainItems;
  if (auto gain = gains.find(data->code); gain != gains.end()) gain->second = true;
}

}  // namespace ostravel
