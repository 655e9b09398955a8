#include "net/socket_io_kingdom.h"

#include "engine/data/mapper.h"
#include "kingdom/kingdom_control.h"
#include "net/api_service.h"
#include "net/connect.h"
#include "services/common.h"
#include "services/core.h"
#include "services/game_scene_manager.h"
#include "services/resource_manager.h"
#include "services/sound_manager.h"
#include "services/wallet_manager.h"
#include "shop/popup_time_package.h"
#include "state/alliance_records.h"
#include "state/city_records.h"
#include "state/codes.h"
#include "state/contest_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/profile_records.h"
#include "state/shop_records.h"
#include "state/social_records.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

std::string Named(const char* kind, int code) {
  return Common::GetI2Text(kind + std::to_string(code));
}

void Toast(const std::string& text) { Core::ui()->AddToast(text); }

}  // namespace

FIELDS(SocketIOKingdom, Root)

Ptr<SocketIOKingdom> SocketIOKingdom::instance() { return TheOne<SocketIOKingdom>(); }

List<std::string> SocketIOKingdom::Addresses() const { return Consts::Connect::URL->kingdoms; }

void SocketIOKingdom::OnServerDisconnect() { Core::ui()->ShowServerReconnect(); }

void SocketIOKingdom::Disconnect() {
  stale = false;
  SocketChannel::Disconnect();
}

void SocketIOKingdom::Drain() {
  SocketChannel::Drain();
  if (stale) AskAnew();
}

void SocketIOKingdom::AskAnew() {
  using Scene = GameSceneManager::SCENE_IDX;
  int scene = GameSceneManager::GetCurrentScene();
  stale = scene == Scene::title || scene == Scene::app;
  if (stale || (scene != Scene::kingdom && scene != Scene::field)) return;
  APIService::EnterKingdom();
  APIService::TaskAll();
}

void SocketIOKingdom::UpdateBuilding(const Json& frame) {
  auto building = Needed<Buildings>(Decoded(frame));
  DataManager::instance->BuildUpdate(building);
  if (auto city = KingdomControl::instance) city->SetBuildingInfo(building->position);
  if (building->code == Consts::BuildingCode::treasurehouse) APIService::TreasureList();
}

void SocketIOKingdom::Listen() {
  AddCallbacks(Line::kingdom);
  ListenToState();
  ListenToNews();
}

// Pushes that become part of the state.
void SocketIOKingdom::ListenToState() {
  Ptr<DataManager> data = DataManager::instance;
  // The usual form: a record, and the operation that takes it in.
  auto keep = [this, data]<class T>(const char* path, void (DataManager::*take)(const Ref<T>&)) {
    AddCallback(path, [data, take](const Json& json) { (data.get()->*take)(Needed<T>(json)); });
  };
  keep("/task/new", &DataManager::TaskNew);
  keep("/task/update", &DataManager::TaskUpdate);
  keep("/research/update", &DataManager::ResearchUpdate);
  keep("/troop/update", &DataManager::TroopUpdate);
  keep("/wall/update", &DataManager::WallUpdate);
  keep("/resource/update", &DataManager::ResourceUpdate);
  keep("/crystal/update", &DataManager::CrystalUpdate);
  keep("/power/update", &DataManager::PowerUpdate);
  keep("/item/update", &DataManager::ItemUpdate);
  keep("/reddot/update", &DataManager::ReddotUpdate);
  keep("/alarm/update", &DataManager::AlarmUpdate);
  keep("/ap/update", &DataManager::APUpdate);
  keep("/vip/update", &DataManager::VIPUpdate);
  keep("/quest/main/update", &DataManager::MainQuestUpdate);
  keep("/quest/update", &DataManager::QuestUpdate);
  keep("/actionPoint/update", &DataManager::ActionPointUpdate);
  keep("/dragoActionPoint/update", &DataManager::DragoActionPointUpdate);
  keep("/pkg/update", &DataManager::UpdatePkg);
  keep("/notice/update", &DataManager::NoticeUpdate);
  keep("/lord/level/update", &DataManager::LordLevelUpdate);
  keep("/lord/exp/update", &DataManager::LordExpUpdate);
  AddCallback("/reddot/list", [data](const Json& json) { data->ReddotList(ReadList<int>(json)); });
  AddCallback("/buff/list",
              [data](const Json& json) { data->BuffList(ReadList<Ref<KingdomBuffData>>(json)); });
  AddCallback("/boost/update",
              [data](const Json& json) { data->BoostUpdate(ReadList<List<float>>(json)); });
  AddCallback("/land/buy/complete", [data](const Json& json) { data->LandBuyComplete(json); });
  AddCallback("/captcha/set",
              [data](const Json& json) { data->CaptchaSet(Needed<CaptchaData>(json["captcha"])); });
  AddCallback("/building/new", [data](const Json& json) {
    auto building = Needed<Buildings>(json);
    data->BuildNew(building);
    if (auto city = KingdomControl::instance) city->SetBuildingInfo(building->position);
  });
  AddCallback("/building/update", &SocketIOKingdom::UpdateBuilding);
  AddCallback("/building/update/v2", &SocketIOKingdom::UpdateBuilding);
  AddCallback("/pkg/new", [data](const Json& json) {
    auto pkg = Needed<KingdomPkgData>(json);
    if (!pkg->package) ThrowMissing("package in an offer");
    data->AddPopupPkg(pkg);
    if (auto popup = Core::ui()->Popup<PopupTimePackage>()) popup->SetInfo(pkg);
  });
  AddCallback("/wallet/link", [](const Json& json) { Core::wallet()->publicKey = json.Str(); });
  AddCallback("/field/object/update", [](const Json& json) {
    if (GameSceneManager::GetCurrentScene() == GameSceneManager::SCENE_IDX::field) return;
    auto fo = Needed<FieldObject>(json["fo"]);
    GameSceneManager::Move({float(fo->loc.Get(1)), float(fo->loc.Get(2))});
  });
}

// Pushes that only tell the player something.
void SocketIOKingdom::ListenToNews() {
  auto siege = [this](const char* path, const char* text) {
    AddCallback(path, [text](const Json& json) {
      auto data = Needed<ShrineSiegeData>(json);
      Toast(Common::GetI2Text(text, data->allianceName, Named("shrine_", data->shrineCode)));
    });
  };
  siege("/shrine/siege/first", "toast_shrine_siege_first");
  siege("/shrine/siege/final", "info_shrine_siege_finally");
  AddCallback("/shrine/siege", [](const Json& json) {
    auto data = Needed<ShrineSiegeData>(json);
    Toast(Common::GetI2Text("toast_shrine_siege", data->oldAllianceName,
                            Named("shrine_", data->shrineCode), data->allianceName));
  });

  // --- through the strip
  AddCallback("/notice/display", [](const Json& json) {
    auto notice = Needed<NoticeDisplayData>(json);
    std::vector<Argument> arguments;
    for (const auto& one : notice->param)
      arguments.emplace_back(one->isI2 ? Common::GetI2Text(one->key) : one->key);
    Core::ui()->AddNotice(Format(Common::GetI2Text(notice->i2Key), arguments), 1);
  });
  auto skin = [this](const char* path, const char* text, const char* look) {
    AddCallback(path, [text, look](const Json& json) {
      auto data = Needed<SkinData>(json);
      Core::ui()->AddNotice(Common::GetI2Text(text, data->name, Named("item_", data->code)) + look,
                            1);
    });
  };
  skin("/skin/legends", "toast_skin_legends", ";skin_legends");
  skin("/skin/mythic", "toast_skin_mythic", ";skin_mythic");
  AddCallback("/skin/enchant", [](const Json& json) {
    auto data = Needed<SkinData>(json);
    Core::ui()->AddNotice(
        Common::GetI2Text("toast_skin_enchant", data->name, Named("item_", data->code),
                          "+" + std::to_string(data->level)),
        1);
  });
}

}  // namespace ostravel
