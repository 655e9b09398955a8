/*
 * Sends the requests about a lord: profile, troops, treasures, skins, bookmarks, options, worlds,
 * masteries and skills. Each method puts its arguments into named JSON fields and gives them to
 * Post with a path. The methods return nothing, so a caller cannot read the reply or a failure
 * from the call itself. Optional ids go through Given, and locations through Write, before they
 * enter the fields. Two of the treasure methods also play a sound, and do so before they post.
 */
#include "engine/data/mapper.h"
#include "net/api_service.h"
#include "services/core.h"
#include "services/sound_manager.h"

namespace ostravel {

void APIService::ProfileMy() { Post("/kingdom/profile/my"); }

void APIService::ProfileOther(const std::string& kingdomId) {
  Post("/kingdom/profile/other", {{"kingdomId", kingdomId}});
}

void APIService::ProfileChangeName(const std::string& name) {
  Post("/kingdom/profile/change/name", {{"name", name}});
}

void APIService::ProfileChangeFace(int faceCode, const std::string& image) {
  Post("/kingdom/profile/change/face", {{"faceCode", faceCode}, {"image", image}});
}

void APIService::ProfileMyHistory() { Post("/kingdom/profile/my/history"); }

void APIService::ProfileOtherHistory(const std::string& kingdomId) {
  Post("/kingdom/profile/other/history", {{"kingdomId", kingdomId}});
}

void APIService::ProfileRankingDashboard() { Post("/kingdom/profile/ranking/dashboard"); }

// The number goes out under the field `type`, not under the parameter's name.
void APIService::ProfileRanking(int rankingType) {
  Post("/kingdom/profile/ranking", {{"type", rankingType}});
}

void APIService::ProfileTroops() { Post("/kingdom/profile/troops"); }

void APIService::TroopsDismiss(int code, int amount) {
  Post("/kingdom/profile/troops/dismiss", {{"code", code}, {"amount", amount}});
}

// The field is listed even when no id is passed; Given decides what an empty optional becomes.
void APIService::TreasureList(const std::optional<std::string>& kingdomId) {
  Post("/kingdom/treasure/list", {{"kingdomId", Given(kingdomId)}});
}

void APIService::TreasurePage(int page) { Post("/kingdom/treasure/page", {{"page", page}}); }

// The wanted state picks the sound. It is started before the request, so it is heard even if the
// server then refuses the change.
void APIService::TreasureEquip(const std::string& itemId, bool equip) {
  Core::sound()->Effect(equip ? "osv_effect_tresure_equip" : "osv_effect_tresure_unequip");
  Post("/kingdom/treasure/equip", {{"itemId", itemId}, {"equip", equip}});
}

// Composing posts to the upgrade path and goes by item code. Raising a skill has its own path in
// TreasureSkillUpgrade, which goes by the id of an item.
void APIService::TreasureCompose(int itemCode) {
  Post("/kingdom/treasure/upgrade", {{"itemCode", itemCode}});
}

void APIService::TreasureExchange(int itemCode, int amount) {
  Post("/kingdom/treasure/exchange", {{"itemCode", itemCode}, {"amount", amount}});
}

void APIService::TreasureSkillUpgrade(const std::string& itemId, int skillIdx) {
  Core::sound()->Effect("osv_effect_tresure_upgrade");
  Post("/kingdom/treasure/skill/upgrade", {{"itemId", itemId}, {"skillIdx", skillIdx}});
}

void APIService::SkinList(int type) { Post("/kingdom/skin/list", {{"type", type}}); }

// `itemId` may be empty, and the request still goes out then.
void APIService::SkinEquip(const std::optional<std::string>& itemId) {
  Post("/kingdom/skin/equip", {{"itemId", Given(itemId)}});
}

void APIService::BookmarkAdd(const std::string& name, const List<int>& loc, int mark) {
  Post("/kingdom/bookmark/add", {{"name", name}, {"loc", Write(loc)}, {"mark", mark}});
}

// The location alone tells which bookmark is meant; its name and mark are not sent.
void APIService::BookmarkRemove(const List<int>& loc) {
  Post("/kingdom/bookmark/remove", {{"loc", Write(loc)}});
}

void APIService::GetOption() { Post("/kingdom/option/get"); }

// The switches go out as the numbers 1 and 0, not as JSON booleans like `equip` in TreasureEquip.
// All three are sent each time, so a caller that changes one must pass the current values of the
// others. For example, SetOption(true, false, true) sends push 1, push_war 0 and gift 1.
void APIService::SetOption(bool push, bool push_war, bool gift) {
  Post("/kingdom/option/set",
       {{"push", push ? 1 : 0}, {"push_war", push_war ? 1 : 0}, {"gift", gift ? 1 : 0}});
}

void APIService::ClaimCoupon(const std::string& coupon) {
  Post("/kingdom/coupon/claim", {{"coupon", coupon}});
}

void APIService::WorldList() { Post("/kingdom/world/list"); }

void APIService::WorldChange(int worldId) { Post("/kingdom/world/change", {{"worldId", worldId}}); }

// Sends the same `worldId` as ImMigration, on a path of its own. ImMigration does not depend on
// this call, so asking first is up to the caller.
void APIService::CheckMigration(int worldId) {
  Post("/kingdom/check/immigration", {{"worldId", worldId}});
}

void APIService::ImMigration(int worldId) {
  Post("/kingdom/world/immigration", {{"worldId", worldId}});
}

void APIService::SetMainLand(int landId) { Post("/kingdom/setMainLand", {{"landId", landId}}); }

void APIService::Review() { Post("/kingdom/review"); }

void APIService::Suggest(const std::string& content) {
  Post("/kingdom/suggest", {{"content", content}});
}

void APIService::MasteryDashboard(const std::string& kingdomId) {
  Post("/lord/mastery/dashboard", {{"kingdomId", kingdomId}});
}

void APIService::MasteryList(int group) { Post("/lord/mastery", {{"group", group}}); }

void APIService::MasteryTrain(int code) { Post("/lord/mastery/train", {{"code", code}}); }

void APIService::MasteryReset() { Post("/lord/mastery/reset"); }

void APIService::SkillList() { Post("/skill/list"); }

// The target is optional, for it goes through Given; SkillCheck sends the code alone.
void APIService::SkillUse(int code, const std::optional<std::string>& targetId) {
  Post("/skill/use", {{"code", code}, {"targetId", Given(targetId)}});
}

void APIService::SkillCheck(int code) { Post("/skill/check", {{"code", code}}); }

}  // namespace ostravel
