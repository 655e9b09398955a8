#include "profile/popup_treasure_exchange.h"

#include <algorithm>

#include "cards/node_item.h"
#include "cards/treasures.h"
#include "field/panel_find.h"
#include "kingdom/obj_building.h"
#include "net/api_treasures.h"
#include "services/common.h"
#include "services/core.h"
#include "shop/popup_package.h"
#include "state/city_codes.h"
#include "state/city_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_codes.h"
#include "state/item_codes.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/game_scene_manager.h"
#include "ui/number_field.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodeGainPiece, Item, icons, txtTitle, btnGo)
FIELDS(PopupTreasureExchange, BackPopup, itemL, txtItemNameL, txtValueL, inputField, btnMinus,
       btnPlus, itemR, txtItemNameR, txtValueR, txtWhyNot, btnExchange, btnExchangeALL, lstView)

namespace {

using Building = Consts::BuildingCode;
using Fo = Consts::FoCode;
using Route = Consts::GainRoute;

std::string ItemName(int code) { return Common::GetI2Text("item_" + std::to_string(code)); }

void SearchMap(int monsterOrMineCode, int pieceCode) {
  Core::ui()->ClearPopups();  // they would cover the map
  GameSceneManager::Go("Field", Handler::Detached([monsterOrMineCode, pieceCode] {
                         if (auto* find = Find<PanelFind>())
                           find->StartSearch(monsterOrMineCode, 0, pieceCode);
                       }),
                       {});
}

void OpenInCity(int buildingCode, const char* window, int tab = 0) {
  auto building = Data()->GetMostLvBuilding(buildingCode);
  if (!building) return Core::ui()->AddErrorToast("not_enough_building");
  GameSceneManager::Go("Kingdom", Handler::Detached([window, tab, position = building->position] {
                         Core::ui()->ClearPopups();
                         CityWindow::Open(window, position, tab);
                       }),
                       {});
}

}  // namespace

// --- sources of pieces

void NodeGainPiece::SetData(const Ref<Record>& record) {
  data = record.As<Value>();
  gainRoute = data->value.Int();
  Render();
}

void NodeGainPiece::Start() { AddClick(btnGo, &NodeGainPiece::OnClickGo); }

void NodeGainPiece::Render() {
  for (int i = 0; i < icons.Count(); i++) SetVisible(icons[i], i == gainRoute);
  SetText(txtTitle, Common::GetI2Text(gainRoute == Route::platinum
                                          ? "chest_platinum"
                                          : "gain_route_" + std::to_string(gainRoute)));
}

void NodeGainPiece::OnClickGo() {
  constexpr int kChests = 1;
  auto* window = node()->HereOrAbove<PopupTreasureExchange>();
  const int piece = window ? Treasures::PieceCodeOf(window->itemData->code) : 0;
  switch (gainRoute) {
    case Route::monster_20200101:
      return SearchMap(Fo::monster_1, piece);
    case Route::monster_20200102:
      return SearchMap(Fo::monster_2, piece);
    case Route::monster_20200103:
      return SearchMap(Fo::monster_3, piece);
    case Route::monster_20200201:
      return SearchMap(Fo::rare_monster_1, piece);
    case Route::monster_20200202:
      return SearchMap(Fo::monster_gd, piece);
    case Route::monster_20200203:
      return SearchMap(Fo::monster_rd, piece);
    case Route::monster_20200204:
      return SearchMap(Fo::monster_golddragon, piece);
    case Route::gathering:
      return SearchMap(Fo::mine_food, piece);
    case Route::silver:
    case Route::gold:
    case Route::platinum:
      return OpenInCity(Building::treasurehouse, "PopupTreasureHouse", kChests);
    case Route::vipshop:
      return OpenInCity(Building::tradingpost, "PopupVIPShop");
    case Route::caravan:
      return OpenInCity(Building::tradingpost, "PopupCaravan");
    case Route::vippackage:
      Core::ui()->Open<PopupPackage>();
  }
}

// --- exchange

void PopupTreasureExchange::SetInfo(const Ref<ItemData>& treasure) {
  itemData = treasure;
  auto row = itemData->jdItem();
  const int shard = Treasures::ShardCodeOf(row ? row->grade : 0);
  itemPieceData = Data()->GetItemData(shard);
  if (!itemPieceData) {
    itemPieceData = Make<ItemData>();
    itemPieceData->code = shard;
  }
  gainRoute = Table::GetGainRoute(Treasures::PieceCodeOf(itemData->code));
  Render();
}

void PopupTreasureExchange::Start() {
  Listen("s/item/update", &PopupTreasureExchange::OnItemUpdate);
  auto bind = [this](const Ptr<Node>& button, std::function<void()> action) {
    AddClick(button, [this, action] {
      if (!TableAllowsExchange()) return Core::ui()->AddErrorToast("invalid_exchange_treasure");
      if (Treasures::PiecesToMaxLevel(itemData) == 0)
        return Core::ui()->AddErrorToast("enough_pieces");
      action();
    });
  };
  bind(btnMinus, [this] { Change(exchangeValue - 1); });
  bind(btnPlus, [this] { Change(exchangeValue + 1); });
  bind(btnExchange, [this] { ExchangeShardsAndClose(); });
  bind(btnExchangeALL, [this] {
    Change(MaxUsefulAmount());
    ExchangeShardsAndClose();
  });
  BindNumberField(inputField, {this, &PopupTreasureExchange::Change});
  if (gainRoute) lstView->Set(Values(gainRoute->GetRoutes()));
}

bool PopupTreasureExchange::TableAllowsExchange() const {
  return gainRoute && gainRoute->piece != 0;
}

// More pieces would be useless, and the shards lost to other treasures.
int PopupTreasureExchange::MaxUsefulAmount() const {
  return int(std::min<int64_t>(itemPieceData->amount, Treasures::PiecesToMaxLevel(itemData)));
}

void PopupTreasureExchange::Render() {
  if (!itemData) return;
  SetText(inputField, std::to_string(exchangeValue));
  itemL->SetData(itemPieceData);
  SetText(txtItemNameL, ItemName(itemPieceData->code));
  SetText(txtValueL, Common::ConvertCommaNumber(itemPieceData->amount - exchangeValue));
  itemR->SetData(itemData);
  SetText(txtItemNameR, ItemName(itemData->code));
  SetText(txtValueR, Common::ConvertCommaNumber(itemData->piece + exchangeValue));
  SetTextColor(txtValueR, exchangeValue > 0 ? 0xFFEB04 : 0xFFFFFF);
  const bool owned = itemData->amount >= 1,
             enough = owned && Treasures::PiecesToMaxLevel(itemData) == 0,
             possible = owned && TableAllowsExchange() && !enough;
  const std::pair<Ptr<Node>, bool> buttons[] = {{btnMinus, exchangeValue > 0},
                                                {btnPlus, exchangeValue < MaxUsefulAmount()},
                                                {btnExchange, exchangeValue > 0},
                                                {btnExchangeALL, itemPieceData->amount > 0}};
  for (auto& [button, useful] : buttons) {
    SetButtonInteractive(button, owned);
    SetGrayscale(button, !possible || !useful);
  }
  // The shards' description names the treasures for which they can be exchanged.
  SetText(txtWhyNot, possible                 ? ""
                     : !TableAllowsExchange() ? Common::GetI2Text("error_invalid_exchange_treasure")
                     : enough                 ? Common::GetI2Text("error_enough_pieces")
                                              : Core::res()->GetItemDesc(itemPieceData->jdItem()));
}

void PopupTreasureExchange::Change(int64_t value) {
  exchangeValue = int(std::clamp<int64_t>(value, 0, MaxUsefulAmount()));
  Render();
}

void PopupTreasureExchange::ExchangeShardsAndClose() {
  if (exchangeValue <= 0) return;
  Mutate([this] { return APIService::TreasureExchange(itemData->code, exchangeValue); },
         &PopupTreasureExchange::Close);
}

// The number of shards or pieces may have changed.
void PopupTreasureExchange::OnItemUpdate() {
  if (!itemData) return;
  if (auto own = Data()->GetTreasureData(itemData->code)) itemData = own;
  if (auto own = Data()->GetItemData(itemPieceData->code)) itemPieceData = own;
  Change(exchangeValue);
}

}  // namespace ostravel
