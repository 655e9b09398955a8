// Handlers for the lord's name, picture, level, treasures and skins.
#include "cards/node_profile_img.h"
#include "engine/core/scenes.h"
#include "net/handlers.h"
#include "profile/popup_level_up_reward.h"
#include "services/common.h"
#include "services/core.h"
#include "services/native_manager.h"
#include "services/sound_manager.h"
#include "services/texture_util.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/events.h"
#include "state/profile_records.h"
#include "state/resource_manager.h"
#include "state/session_state.h"
#include "state/shop_records.h"
#include "state/social_records.h"
#include "state/social_state.h"
#include "ui/ui_manager.h"
#include "ui/unasked.h"

namespace ostravel {
namespace {

Ref<KingdomData> Kingdom() { return Data()->kingdom; }

// A level gained during the puzzle is shown when the player returns.
struct Growth : Record {
  List<Ref<LordLevel>> unread;
};

void ShowUnreadLevelUps() {
  if (Scenes::Active() == "gameStatic") return;
  for (const auto& update : std::exchange(RetainedState<Growth>()->unread, {}))
    if (auto popup = Core::ui()->Popup<PopupLevelUpReward>()) {
      popup->SetLoadLevelup(update->newLevel, update->rewards);
      BlockTapsBriefly();
    }
}
const On<KingdomEntered> entered{[](const KingdomEntered&) { ShowUnreadLevelUps(); }};

void ShowOrQueueLevelUp(const Ref<LordLevel>& update) {
  if (update->oldLevel >= update->newLevel) return;
  RetainedState<Growth>()->unread.Add(update);
  ShowUnreadLevelUps();
}

// Updates the sender's name in the cached chat lines.
void StoreOwnNameAndUpdateChatLines(const Json& reply) {
  Kingdom()->name = reply["profile"]["name"].Str();
  auto chat = SessionState<SocialState>();
  for (auto& [channel, lines] : chat->chatLogs)
    for (auto& line : lines)
      if (line->fromId == Kingdom()->_id) line->from = Kingdom()->name;
  chat->OnChangedChannel();
}

// Reloads the photo everywhere.
void StoreOwnPicture(const Json& reply, const Ref<cRequest>& request) {
  Kingdom()->faceCode = reply["profile"]["faceCode"].Int();
  auto photo = request ? TextureUtil::Base64ToTexture(request->param["image"].Str()) : nullptr;
  if (!photo) return;
  const std::string url = NodeProfileImg::PhotoUrl(Kingdom()->_id);
  Core::res()->urls[url] = Sprite::Whole(photo, url);
}

// Explains the rules for a name that is too short or looks like an alliance's tag.
void ShowNameRule(const OnRefusal::Refused& refused) {
  const bool own = refused.request->cmd == "/kingdom/profile/change/name";
  const bool brackets =
      refused.request->param["name"].Str().find_first_of("[]") != std::string::npos;
  Core::ui()->AddError(Common::GetI2Text(!own       ? "error_invalid_name"
                                         : brackets ? "name_without_brackets"
                                                    : "condition profile name"));
}

void StoreMasteryPoints(const Json& reply) {
  if (auto lord = Kingdom()->lord) lord->point = reply["dashboard"]["point"].Int();
}

// --- treasures

void TreasurePage(const Json& reply) {
  auto data = Data();
  if (reply["equipped"].IsArray())
    data->equippedTreasures = ReadList<Ref<EquippedTreasureData>>(reply["equipped"]);
  if (reply.Has("page")) data->treasurePage = reply["page"].Int();
  data->CheckEquipped();
}

void TreasureList(const Json& reply) {
  if (!reply.Has("page")) return;  // the reply belongs to another kingdom
  Data()->treasures = ReadList<Ref<ItemData>>(reply["treasures"]);
  TreasurePage(reply);
}

void TrackTreasureUpgrade(const Json&) {
  for (const char* event : {"gear_upgrade", "gear_master", "gear_full"}) Tracker::Event(event);
}

void PlayMasteredSound(const TreasureMastered&) {
  Core::sound()->Effect("osv_effect_tresure_master");
}

// --- announcements of rare skins

std::string Item(const SkinData& skin) {
  return Common::GetI2Text("item_" + std::to_string(skin.code));
}

void AnnounceLegendarySkinMaker(const Ref<SkinData>& skin) {
  Core::ui()->AddNotice(Common::GetI2Text("toast_skin_legends", skin->name, Item(*skin)) +
                        ";skin_legends");
}

void AnnounceMythicSkinMaker(const Ref<SkinData>& skin) {
  Core::ui()->AddNotice(Common::GetI2Text("toast_skin_mythic", skin->name, Item(*skin)) +
                        ";skin_mythic");
}

void AnnounceSkinEnchanter(const Ref<SkinData>& skin) {
  Core::ui()->AddNotice(Common::GetI2Text("toast_skin_enchant", skin->name, Item(*skin),
                                          "+" + std::to_string(skin->level)));
}

const On<TreasureMastered> mastered{PlayMasteredSound};

const OnPush pushes[]{{"/lord/level/update", ShowOrQueueLevelUp},
                      {"/skin/legends", AnnounceLegendarySkinMaker},
                      {"/skin/mythic", AnnounceMythicSkinMaker},
                      {"/skin/enchant", AnnounceSkinEnchanter}};
const OnReply replies[]{{"/kingdom/profile/change/name", StoreOwnNameAndUpdateChatLines},
                        {"/kingdom/profile/change/face", StoreOwnPicture},
                        {"/kingdom/treasure/list", TreasureList, OnReply::kRetriedSnapshot},
                        {"/kingdom/treasure/page", TreasurePage},
                        {"/kingdom/treasure/equip", TreasurePage},
                        {"/kingdom/treasure/upgrade", TrackTreasureUpgrade},
                        {"/lord/mastery/train", StoreMasteryPoints},
                        {"/lord/mastery/reset", StoreMasteryPoints}};
const OnRefusal refusals[]{{"invalid_name", ShowNameRule}};

}  // namespace
}  // namespace ostravel
