#include "engine/data/mapper.h"
#include "net/api_service.h"
#include "services/core.h"
#include "services/sound_manager.h"
#include "state/core_records.h"
#include "state/data_manager.h"

namespace ostravel {
namespace {

// 0 stands for the world that the kingdom is in.
int WorldOr(int worldId) { return worldId ? worldId : DataManager::instance->GetWorldId(); }

}  // namespace

void APIService::Teleport(int x, int y, int type) {
  Post("/field/teleport", {{"loc", Location(x, y)}, {"type", type}});
}

void APIService::FieldObjectInfo(const std::string& id) {
  Post("/field/fieldobject/info", {{"foId", id}});
}

void APIService::MarchInfo(const std::string& id, const List<int>& loc,
                           const std::optional<std::string>& rallyMoId) {
  Post("/field/march/info",
       {{"fromId", id}, {"toLoc", Write(loc)}, {"rallyMoId", Given(rallyMoId)}});
}

void APIService::MarchStart(const std::string& id, int type, const List<int>& loc,
                            const List<Ref<TroopsData>>& datas,
                            const std::optional<std::string>& dragoId) {
  Order("/field/march/start", {{"fromId", id},
                               {"marchType", type},
                               {"toLoc", Write(loc)},
                               {"marchTroops", ConvertMarchData(datas)},
                               {"dragoId", Given(dragoId)}});
}

void APIService::MonsterInvadeStart(const std::string& id, const List<int>& loc, int difficulty) {
  Post("/field/monsterinvade/start",
       {{"fromId", id}, {"toLoc", Write(loc)}, {"difficulty", difficulty}});
}

void APIService::MarchDetail(const std::string& id) { Post("/field/march/detail", {{"moId", id}}); }

void APIService::MarchReturn(const std::string& moId) {
  Order("/field/march/return",
        {{"kingdomId", DataManager::instance->kingdom->_id}, {"moId", moId}});
}

void APIService::MarchBoost(const std::string& moId) {
  Order("/field/march/boost", {{"kingdomId", DataManager::instance->kingdom->_id}, {"moId", moId}});
}

void APIService::MarchSave(int page, const List<Ref<TroopsData>>& datas) {
  Post("/field/march/save", {{"page", page}, {"marchTroops", ConvertMarchData(datas)}});
}

void APIService::RallyStart(const std::string& /*id*/, int type, const List<int>& loc,
                            const List<Ref<TroopsData>>& datas, int rallyTime,
                            const std::string& message, const std::optional<std::string>& dragoId) {
  Order("/field/rally/start", {{"marchType", type},
                               {"toLoc", Write(loc)},
                               {"marchTroops", ConvertMarchData(datas)},
                               {"rallyTime", rallyTime},
                               {"message", message},
                               {"dragoId", Given(dragoId)}});
  Core::sound()->Effect("osv_effect_march_rally");
}

void APIService::RallyJoin(const List<Ref<TroopsData>>& datas, const std::string& rallyMoId,
                           const std::optional<std::string>& dragoId) {
  Order("/field/rally/join", {{"marchTroops", ConvertMarchData(datas)},
                              {"rallyMoId", rallyMoId},
                              {"dragoId", Given(dragoId)}});
  Core::sound()->Effect("osv_effect_march_attack");
}

void APIService::RallyCancel(const std::string& rallyMoId) {
  Order("/field/rally/cancel", {{"rallyMoId", rallyMoId}});
}

void APIService::RallyDismiss(const std::string& rallyMoId, const std::string& moId) {
  Order("/field/rally/dismiss", {{"rallyMoId", rallyMoId}, {"moId", moId}});
}

void APIService::SendEmojiFo(const std::string& foId, const std::string& code) {
  Post("/field/emoji/fo", {{"foId", foId}, {"code", code}});
}

void APIService::SendEmojiMo(const std::string& moId, const std::string& code) {
  Post("/field/emoji/mo", {{"moId", moId}, {"code", code}});
}

void APIService::GetEmojiList() { Post("/kingdom/emoji/list"); }

void APIService::WorldmapObjects(int worldId) {
  Post("/field/worldmap/objects", {{"worldId", WorldOr(worldId)}});
}

void APIService::WorldmapShrines(int worldId) {
  Post("/field/worldmap/shrines", {{"worldId", WorldOr(worldId)}});
}

void APIService::FieldBuildingInfo(const std::string& foId) {
  Post("/field/building/info", {{"foId", foId}});
}

void APIService::FieldBuildingSupports(const std::string& foId) {
  Post("/field/building/supports", {{"foId", foId}});
}

void APIService::FieldSkinInfo(const std::string& id) { Post("/field/skin/info", {{"foId", id}}); }

}  // namespace ostravel
