// Pictures of things by their codes. A picture is found by its name alone.
#include "services/common.h"
#include "state/city_codes.h"
#include "state/codes.h"
#include "state/contest_codes.h"
#include "state/contest_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/drago_codes.h"
#include "state/field_codes.h"
#include "state/item_codes.h"
#include "state/mail_codes.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"

namespace ostravel {
namespace {

using Building = Consts::BuildingCode;
using Fo = Consts::FoCode;

using Names = std::initializer_list<const char*>;

// "" if there are fewer names.
std::string NthName(int n, Names names) {
  // Counts from 1, so that 0 can mean "none". The range test comes first because the names are
  // read through a bare pointer: with three names, 3 gives the last one, while 0 and 4 give "".
  return n < 1 || n > int(names.size()) ? "" : names.begin()[n - 1];
}

// A missing code gives "" rather than an error, the same convention as NthName.
std::string Find(const std::map<int, const char*>& names, int code) {
  auto it = names.find(code);
  return it == names.end() ? "" : it->second;
}

// Both ends belong to the range.
bool IsBetween(int code, int first, int last) { return code >= first && code <= last; }

// How an object of the world map relates to the player.
enum class Side { kNobody, kMine, kAlly, kEnemy };

// Tests from the closest relation to the farthest: no holder, the player himself, an ally, and
// whoever is left is an enemy. The object must not be null, and the player's kingdom must be
// loaded once there is a holder.
Side SideOf(const Ref<FieldObject>& object) {
  auto holder = object->occupied;
  // A holder record with an empty id counts as no holder, so such an object isn't taken for an
  // enemy's.
  if (!holder || holder->id.empty()) return Side::kNobody;
  auto data = Data();
  auto kingdom = data->kingdom;
  if (holder->id == kingdom->_id) return Side::kMine;
  // On a battlefield the sides are worlds, so kingdoms of the same world are allies whatever their
  // alliance. Elsewhere the alliance decides. The test for an empty id keeps two kingdoms without
  // an alliance from matching each other.
  bool ally = data->IsInBF()
                  ? holder->worldId == kingdom->worldId
                  : !holder->allianceId.empty() && holder->allianceId == kingdom->allianceId;
  return ally ? Side::kAlly : Side::kEnemy;
}

// Relies on the order of Side: kNobody is 0 and gives "", and kMine, kAlly and kEnemy are 1, 2 and
// 3. Names must therefore be listed as own, ally, enemy, and reordering the enum would mix up the
// pictures.
std::string NameForOwner(Side side, Names names) { return NthName(int(side), names); }

}  // namespace

// --- items

Ref<Sprite> ResourceManager::GetResourceSpr(int indexOrCode) {
  constexpr int kTokens = Consts::ItemCode::dsa;
  // Tokens are recognised both by index and by item code, before the general rules below, because
  // their picture has a name of its own.
  if (indexOrCode == Consts::ResourceIdx::dsa || indexOrCode == kTokens)
    return Get<Sprite>("icon100_dsa");
  // Numbers from 10 on are taken as item codes and smaller ones as resource indexes. An index of
  // 10 or more would be misread as an item.
  if (indexOrCode >= 10) return GetItemIcon(indexOrCode);
  if (!IsBetween(indexOrCode, Consts::ResourceIdx::food, Consts::ResourceIdx::crystal))
    return nullptr;
  // The index is added to the code of food, so the resource codes must run in the same order as
  // the indexes, without gaps.
  return Get<Sprite>("icon_" + std::to_string(Consts::ResourceCode::food + indexOrCode));
}

// An unknown code gives null. The overload for a row does no such check and needs a row that isn't
// null.
Ref<Sprite> ResourceManager::GetItemIcon(int code) {
  auto item = Table::GetItemByCode(code);
  return item ? GetItemIcon(item) : nullptr;
}
// The row holds the picture's full name, so nothing is added to it, and several items can share a
// picture.
Ref<Sprite> ResourceManager::GetItemIcon(const Ref<JDItem>& item) {
  return Get<Sprite>(item->asset);
}
// The large picture is named by the bare code, without a prefix and without consulting the item
// table. GetBuildingSpr names its pictures the same way, so item and building codes must not
// collide.
Ref<Sprite> ResourceManager::GetItemImage(int code) { return Get<Sprite>(std::to_string(code)); }

namespace {
// Pieces of treasures.
bool IsPiece(const Ref<JDItem>& item) { return Common::GetItemGroup(item->code) % 10 == 6; }
}  // namespace

// The last digit of the item's group decides which set is used: groups ending in 6 are pieces and
// have backgrounds of their own. The grade then picks the picture within the set.
Ref<Sprite> ResourceManager::GetItemBG(const Ref<JDItem>& item) {
  return IsPiece(item) ? GetPieceGradeBG(item->grade) : GetGradeBG(item->grade);
}
// Makes the same choice as GetItemBG, so that frame and background come from the same set. Change
// the two together.
Ref<Sprite> ResourceManager::GetItemFrame(const Ref<JDItem>& item) {
  return IsPiece(item) ? GetPieceGradeFrame(item->grade) : GetGradeFrame(item->grade);
}
// Grades run from 1 to 5, normal to myth, so grade 3 is epic. Other grades produce an empty name.
Ref<Sprite> ResourceManager::GetGradeBG(int grade) {
  return Get<Sprite>(NthName(grade, {"item_bg_normal", "item_bg_magic", "item_bg_epic",
                                     "item_bg_legend", "item_bg_myth"}));
}
// Must keep the same order of grades as GetGradeBG, or an item would get the frame of one grade on
// the background of another.
Ref<Sprite> ResourceManager::GetGradeFrame(int grade) {
  return Get<Sprite>(NthName(grade, {"item_frame_normal", "item_frame_magic", "item_frame_epic",
                                     "item_frame_legend", "item_frame_myth"}));
}
Ref<Sprite> ResourceManager::GetPieceGradeBG(int grade) {
  return Get<Sprite>(
      NthName(grade, {"item_bg_piece_normal", "item_bg_piece_magic", "item_bg_piece_epic",
                      "item_bg_piece_legend", "item_bg_piece_myth"}));
}
// The frames of pieces are called "item_piece_" and not "item_frame_piece_", unlike their
// backgrounds, which do carry "bg" in the name.
Ref<Sprite> ResourceManager::GetPieceGradeFrame(int grade) {
  return Get<Sprite>(NthName(grade, {"item_piece_normal", "item_piece_magic", "item_piece_epic",
                                     "item_piece_legend", "item_piece_myth"}));
}
// Grades 4 and 5 have titles of their own. Every other number, 0 included, shares the plain one,
// so there is no invalid grade here.
Ref<Sprite> ResourceManager::GetSkinTitleBG(int grade) {
  return Get<Sprite>(grade == 5 ? "bg_skin_myth" : grade == 4 ? "bg_skin_legend" : "bg_skin_num");
}
Ref<Sprite> ResourceManager::GetUIItemSpr(int) { return Get<Sprite>("icon_troop_101"); }

// --- buildings

Ref<Sprite> ResourceManager::GetBuildingSpr(int code) { return Get<Sprite>(std::to_string(code)); }

// The three single buildings are tested before the ranges, so their own pictures win whether or
// not a range covers their codes. A building that matches nothing gets null.
Ref<Sprite> ResourceManager::GetBuildWallSprite(int code) {
  switch (code) {
    case Building::castle:
      return Get<Sprite>("build_type03");
    case Building::watchtower:
      return Get<Sprite>("build_type05");
    case Building::wall:
      return Get<Sprite>("build_type04");
  }
  // Both ranges depend on the numeric order of the building codes. A new code between the ends of
  // a range gets that range's picture without a change here.
  if (IsBetween(code, Building::storage, Building::dragonest)) return Get<Sprite>("build_type02");
  if (IsBetween(code, Building::barrack, Building::goldmine)) return Get<Sprite>("build_type01_1");
  return nullptr;
}

// The default of -1 means no variant and leaves the suffix out. Code 7 gives "icon_7", and with
// variant 2 "icon_7_2". Variant 0 is a real one and gives "icon_7_0".
Ref<Sprite> ResourceManager::GetUIBuildingSpr(int code, int variant) {
  std::string name = "icon_" + std::to_string(code);
  return Get<Sprite>(variant == -1 ? name : name + "_" + std::to_string(variant));
}
// Takes the code as text and adds it to the prefix unchanged, so it need not be a number.
Ref<Sprite> ResourceManager::GetUIAllyBuildingSpr(const std::string& code) {
  return Get<Sprite>("icon_" + code);
}

// The table is built at the first call and kept. Several buildings borrow icons meant for tasks or
// items, which is why the names can't be derived from the codes. A building without an entry
// yields an empty name.
Ref<Sprite> ResourceManager::GetHarvestImage(int code) {
  static const std::map<int, const char*> names = {
      {Building::treasurehouse, "icon140_treasure"},  {Building::arcademy, "icon100_research"},
      {Building::hospital, "icon100_troop_recovery"}, {Building::hallofalliance, "icon140_help"},
      {Building::wall, "icon100_task_build"},         {Building::tradingpost, "icon100_caravan"},
      {Building::barrack, "icon100_troop"},           {Building::farm, "icon_10100001"},
      {Building::lumbercamp, "icon_10100002"},        {Building::quarry, "icon_10100003"},
      {Building::goldmine, "icon_10100004"},
  };
  return Get<Sprite>(Find(names, code));
}
Ref<Sprite> ResourceManager::GetHarvestBGImage(bool full) {
  return Get<Sprite>(full ? "bg_harvest_full" : "bg_harvest_on");
}
// The distance from the barracks' code picks the icon: one above it is food, two wood, three stone
// and four gold. The barracks themselves give 0 and so an empty name. The codes of the four
// producing buildings have to follow the barracks directly, in that order.
Ref<Sprite> ResourceManager::GetKingdomMenuHarvestIcon(int code) {
  return Get<Sprite>(
      NthName(code - Building::barrack, {"btn120_harvest_food", "btn120_harvest_wood",
                                         "btn120_harvest_stone", "btn120_harvest_gold"}));
}

// --- troops and monsters

namespace {
// The number in the name of a troop's picture. Some monsters share one.
std::string TroopIconName(int code) {
  // Just the monsters of battlefields are looked up in the table, where a row can point to another
  // picture through its asset number. All other codes skip the lookup and use their own number.
  auto borrows = IsBetween(code, Fo::bf_monster_0, Fo::bf_monster_max)
                     ? Table::GetMonsterByCode(code, 1)
                     : nullptr;
  // A battlefield monster without a row also falls back to its own code.
  return "icon_" + std::to_string(borrows ? borrows->asset : code);
}
}  // namespace

// The full picture uses the code itself, without the borrowing that TroopIconName does for the
// icons.
Ref<Sprite> ResourceManager::GetImageTroop(int code) {
  return Get<Sprite>("img_" + std::to_string(code));
}
Ref<Sprite> ResourceManager::GetUITroopSpr(int code) { return Get<Sprite>(TroopIconName(code)); }
// Monsters have no separate small picture: both monster ranges return the same name as
// GetUITroopSpr. For the rest "_s" is added, so troop 50100101 gives "icon_50100101_s".
Ref<Sprite> ResourceManager::GetUITroop_sSpr(int code) {
  bool monster = IsBetween(code, Fo::bf_monster_0, Fo::bf_monster_max) ||
                 IsBetween(code, Fo::monster_0, 20299999);
  return Get<Sprite>(TroopIconName(code) + (monster ? "" : "_s"));
}
// Codes outside this range, such as those of monsters, have no frame and return null.
Ref<Sprite> ResourceManager::GetUITroopFrameSpr(int code) {
  if (!IsBetween(code, 50000000, 59999999)) return nullptr;
  // The last digit of a troop's code is its tier. Tier 7 shares the frame of tier 6, so 50100103
  // gives "frame_troops_03" and 50100107 gives "frame_troops_06".
  int tier = code % 10;
  return Get<Sprite>("frame_troops_0" + std::to_string(tier == 7 ? 6 : tier));
}
// Uses the tier in the last digit of the code. The order differs from the one for items: the third
// name here is rare and epic comes fourth, so a tier must not be passed to GetGradeBG. Digits 0
// and 6 to 9 give an empty name.
Ref<Sprite> ResourceManager::GetTroopBG(int code) {
  return Get<Sprite>(NthName(code % 10, {"item_bg_normal", "item_bg_magic", "item_bg_rare",
                                         "item_bg_epic", "item_bg_legend"}));
}
// Follows the order of GetTroopBG, including rare as the third name. Both lists have to change
// together.
Ref<Sprite> ResourceManager::GetTroopFrame(int code) {
  return Get<Sprite>(NthName(code % 10, {"item_frame_normal", "item_frame_magic", "item_frame_rare",
                                         "item_frame_epic", "item_frame_legend"}));
}
Ref<Sprite> ResourceManager::GetStatIcon(const std::string& name) {
  return Get<Sprite>("icon40_" + name);
}

// --- skills, research, quests

Ref<Sprite> ResourceManager::GetSkillIcon(int code) {
  return Get<Sprite>("icon_" + std::to_string(code));
}
// Skills and research are both named "icon_" plus the code, as are buildings, shrines and most
// troops. They share one set of names, so their codes must differ.
Ref<Sprite> ResourceManager::GetResearchIcon(int code) {
  return Get<Sprite>("icon_" + std::to_string(code));
}
// Like an item's icon, the picture is named in full by the row, so quests can share one.
Ref<Sprite> ResourceManager::GetQuestIcon(const Ref<JDQuest>& row) {
  return Get<Sprite>(row->asset);
}
Ref<Sprite> ResourceManager::GetTaskBackSpr(bool active) {
  return Get<Sprite>(active ? "bg_task_on" : "bg_task_off");
}

// --- mail and chat

Ref<Sprite> ResourceManager::GetMailTitleBg(int type, bool sent) {
  // Holds one digit for each mail type, in the order of the types. A new type needs its digit at
  // the end; inserting one in the middle would shift all the types after it.
  constexpr std::string_view kByType = "445666666655555665552123233376666353";  // from type 1 on
  // The upper limit comes from the length of the string, so the index below can't run past its
  // end. Mail that the player sent ignores the type.
  bool known = !sent && IsBetween(type, 1, int(kByType.size()));
  // Types start at 1 and the string at 0, hence the subtraction. Both choices are characters, so
  // the digit itself is appended and not its numeric value.
  return Get<Sprite>(std::string("bg_message_top_0") + (known ? kByType[size_t(type - 1)] : '6'));
}

Ref<Sprite> ResourceManager::GetMailTitle(int type, bool sent, const Json& subject) {
  using Mail = Consts::MailType;
  using Result = Consts::BattleResult;
  // The result matters to the two kinds of battle report alone; for other mail it is read but has
  // no effect.
  int result = subject["battleResult"].Int();
  // Both grades of victory count as won; any other result shows the picture for a defeat.
  bool won = result == Result::win || result == Result::epic_win;
  // A lambda lets each case return its number directly, without breaks or a variable.
  auto number = [&] {
    // Sent mail is treated as normal mail, whatever its type. The switch has no case for that, so
    // it ends at the default number 2.
    switch (sent ? Mail::normal : type) {
      case Mail::alliance:
      case Mail::alliance_invite:
        return 3;
      case Mail::alliance_monster_invade_start:
      case Mail::system_monster_invade_result:
      case Mail::report_monster_invade_battle:
        return 18;
      case Mail::system:
      case Mail::system_package_purchase:
        return 1;
      case Mail::system_event:
      case Mail::system_nft:
        return 4;
      case Mail::system_notice:
      case Mail::system_shrine_event_result:
        return 10;
      case Mail::system_cvc_reward:
        return 17;
      case Mail::report_battle:
        return won ? 7 : 8;
      case Mail::report_gather:
        return 9;
      case Mail::report_monster:
        return 5;
      case Mail::report_spy:
      case Mail::report_spy_resource:
      case Mail::report_spied:
      case Mail::report_spied_resource:
      case Mail::report_search:
        return 6;
      case Mail::report_debuff:
        return 14;
      case Mail::report_shrine_battle:
        return won ? 15 : 16;
    }
    // Also catches types that are not listed, so a new type of mail shows the general title until
    // it gets a case.
    return 2;
  };
  // The number is padded to two digits: 7 gives "message_top_07" and 18 gives "message_top_18".
  return Get<Sprite>(Format("message_top_{0:D2}", number()));
}

// The name is put together from the role and the outcome, for example "icon120_def_win" for a
// defender who won. All four combinations need a picture.
Ref<Sprite> ResourceManager::GetBattleResult(bool attacker, bool win) {
  return Get<Sprite>(std::string("icon120_") + (attacker ? "atk_" : "def_") +
                     (win ? "win" : "lose"));
}

// The keys are translated because the pictures often have other names: "monkey_brag" is drawn by
// "emo2_boast". The plain keys and those starting with "soldier_" lead to the same set of
// pictures.
Ref<Sprite> ResourceManager::GetEmojiImage(const std::string& key, int frame) {
  static const std::map<std::string, const char*, std::less<>> names = {
      {"hi", "emo_hi"},
      {"angry", "emo_angry"},
      {"cry", "emo_cry"},
      {"good", "emo_good"},
      {"laugh", "emo_laugh"},
      {"question", "emo_question"},
      {"serious", "emo_serious"},
      {"surprise", "emo_surprise"},
      {"taunt", "emo_taunt"},
      {"soldier_hi", "emo_hi"},
      {"soldier_angry", "emo_angry"},
      {"soldier_cry", "emo_cry"},
      {"soldier_good", "emo_good"},
      {"soldier_laugh", "emo_laugh"},
      {"soldier_curious", "emo_question"},
      {"soldier_serious", "emo_serious"},
      {"soldier_surprise", "emo_surprise"},
      {"soldier_taunt", "emo_taunt"},
      {"monkey_brag", "emo2_boast"},
      {"monkey_congrats", "emo2_congrats"},
      {"monkey_love", "emo2_love"},
      {"monkey_rage", "emo2_angry"},
      {"monkey_salut", "emo2_salute"},
      {"monkey_sleepy", "emo2_sleep"},
      {"monkey_surprise", "emo2_panic"},
      {"monkey_surrender", "emo2_surrender"},
      {"monkey_taunt", "emo2_mockery"},
      {"drago_attack", "emo3_atk"},
      {"drago_fail", "emo3_fail"},
      {"drago_haha", "emo3_laugh"},
      {"drago_heart", "emo3_love"},
      {"drago_hi", "emo3_hi"},
      {"drago_okay", "emo3_ok"},
      {"drago_sorry", "emo3_sorry"},
      {"drago_v", "emo3_v"},
      {"drago_want", "emo3_dsa"},
      {"viking_admit", "emo4_good"},
      {"viking_aha", "emo4_oh"},
      {"viking_lol", "emo4_laugh"},
      {"viking_mouthful", "emo4_eat"},
      {"viking_muscle", "emo4_power"},
      {"viking_provocate", "emo4_taunt"},
      {"viking_resurrect", "emo4_rip"},
      {"viking_roar", "emo4_roar"},
      {"viking_shock", "emo4_panic"},
      {"monk_angry", "emo5_angry"},
      {"monk_focus", "emo5_concentration"},
      {"monk_hi", "emo5_hi"},
      {"monk_ignore", "emo5_pretend"},
      {"monk_lol", "emo5_laugh"},
      {"monk_sad", "emo5_cry"},
      {"monk_satisfied", "emo5_eat"},
      {"monk_sharp", "emo5_eyeshine"},
      {"monk_surprise", "emo5_surprise"},
      {"arab_angry", "emo6_angry"},
      {"arab_fear", "emo6_fear"},
      {"arab_good", "emo6_good"},
      {"arab_happy", "emo6_happy"},
      {"arab_hi", "emo6_hi"},
      {"arab_sad", "emo6_sad"},
      {"arab_sorry", "emo6_sorry"},
      {"arab_surprise", "emo6_surprise"},
      {"arab_teasing", "emo6_teasing"},
  };
  auto it = names.find(key);
  // An unknown key returns null here, before a name is built from it.
  if (it == names.end()) return nullptr;
  // Each emoji is a series of numbered frames: frame 3 of "hi" is "emo_hi_03". The zero is a fixed
  // part of the name and not padding, so frames are expected to have one digit.
  return Get<Sprite>(std::string(it->second) + "_0" + std::to_string(frame));
}

// --- worlds, rulers, wallets

Ref<Sprite> ResourceManager::GetTitleBG(int code) {
  using Title = Consts::ShrineTitleCode;
  // The queen is tested first, then the two ranges, which rely on the order of the title codes.
  // Any code outside them gets frame 4.
  int rank = code == Title::queen                                ? 1
             : IsBetween(code, Title::duke, Title::baron)        ? 2
             : IsBetween(code, Title::general, Title::alchemist) ? 3
                                                                 : 4;
  return Get<Sprite>("congress_frame_0" + std::to_string(rank));
}
Ref<Sprite> ResourceManager::GetTitleIcon(int code) {
  // Counts from the king's code, so the code right after it is the queen and the eighth after it
  // the alchemist. The title codes must follow each other in this order.
  std::string name =
      NthName(code - Consts::ShrineTitleCode::king,
              {"queen", "duke", "count", "baron", "general", "minister", "architect", "alchemist"});
  // The king himself gives 0 and no name, and like unknown codes he falls back to the queen's
  // icon.
  return Get<Sprite>("icon_congress_" + (name.empty() ? "queen" : name));
}
// Tiers outside 1 to 6 get a picture of their own, so a world without a tier can still be shown.
Ref<Sprite> ResourceManager::GetServerTier(int tier) {
  return Get<Sprite>(IsBetween(tier, 1, 6) ? "img_tier_0" + std::to_string(tier) : "img_tier_n");
}
// The wallet's name becomes part of the picture's name as it is, so it must match in spelling.
Ref<Sprite> ResourceManager::GetWalletIcon(const std::string& wallet) {
  return Get<Sprite>("icon_" + wallet);
}

// --- alliances

Ref<Sprite> ResourceManager::GetAllyMenuIcon(const std::string& key) {
  static const std::map<std::string, const char*, std::less<>> names = {
      {"ALLIANCE_SHOP_SUPPLY", "icon140_donate"},
      {"ALLIANCE_SHRINE", "icon140_shrine"},
      {"ALLIANCE_SHOP", "icon100_alliance_shop"},
      {"ALLIANCE_INVITE", "icon140_help"},
      {"ALLIANCE_HELP", "icon140_help"},
      {"ALLIANCE_BUILDING", "icon100_alliance_buillding"},
      {"ALLIANCE_SETTING", "icon140_setting"},
      {"ALLIANCE_TECH", "icon100_research"},
      {"ALLIANCE_TECH_SUB1", "icon140_kill"},
      {"ALLIANCE_TECH_SUB2", "icon100_task_training"},
      {"ALLIANCE_DISTRIBUTION", "icon_10104082"},
      {"ALLIANCE_RANKING", "icon140_ranking"},
      {"GOVERNANCE", "icon100_governance"},
      {"GOVERNANCE_SUB1", "icon100_poll"},
      {"GOVERNANCE_SUB2", "icon100_policy"},
      {"ALLIANCE_GIFT", "icon140_gift"},
      {"ALLIANCE_BATTLE", "icon140_battle"},
      {"ALLIANCE_APPLICATION_LIST", "icon140_list"},
  };
  auto it = names.find(key);
  // An unknown menu key gets the general alliance icon, unlike an unknown emoji, which gives null.
  // A new menu entry therefore shows something even before it is listed above.
  return Get<Sprite>(it == names.end() ? "icon140_alliance" : it->second);
}
// Pads the shape to two digits, so 3 gives "alliance_mark_1_03". Patterns use the same form with a
// 2 in place of the 1.
Ref<Sprite> ResourceManager::GetAllyFlagBack(int shape) {
  return Get<Sprite>(Format("alliance_mark_1_{0:D2}", shape));
}
Ref<Sprite> ResourceManager::GetAllyFlagPattern(int pattern) {
  constexpr int kAddOne = 10000;  // the cell for choosing a picture of one's own
  // The special value is tested before formatting, as it stands for a button and not for a
  // numbered pattern.
  return Get<Sprite>(pattern == kAddOne ? "btn200_plus"
                                        : Format("alliance_mark_2_{0:D2}", pattern));
}

// --- dragons

namespace {
// Two grades share a picture, by integer division: 1 and 2 give 2, 3 and 4 give 3, 5 and 6 give 4,
// and 7 gives 5. Picture 1 is left for grades outside 1 to 7.
std::string DragoPictureNumber(int grade) {
  return std::to_string(IsBetween(grade, 1, 7) ? (grade + 3) / 2 : 1);
}
}  // namespace

// Parts and attributes count from 0 but NthName from 1, hence the added ones. Part 0 with
// attribute 1 gives "icon_horn_blue". A number out of range leaves its place in the name empty.
Ref<Sprite> ResourceManager::GetDragoParts(int part, int attribute) {
  return Get<Sprite>("icon_" +
                     NthName(part + 1, {"horn", "eye", "head", "body", "wing", "leg", "tail"}) +
                     "_" + NthName(attribute + 1, {"red", "blue", "yellow", "green", "purple"}));
}
// Null is the normal answer for every other grade: those parts are drawn without a special frame.
Ref<Sprite> ResourceManager::GetDragoPartsFrame(int grade) {
  return grade == Consts::DragoPartsGrade::legendery ? Get<Sprite>("frame_drago_legend") : nullptr;
}
// Frame and background take their number from the same function, so the two match for any grade.
Ref<Sprite> ResourceManager::GetDragoFrame(int grade) {
  return Get<Sprite>("frame_drago_" + DragoPictureNumber(grade));
}
Ref<Sprite> ResourceManager::GetDragoBg(int grade) {
  return Get<Sprite>("bg_drago_" + DragoPictureNumber(grade));
}
Ref<Sprite> ResourceManager::GetDragoEggFrame() { return Get<Sprite>("frame_drago_egg"); }
Ref<Sprite> ResourceManager::GetDragoEggBg() { return Get<Sprite>("bg_drago_egg"); }

// --- the world map

Ref<Sprite> ResourceManager::GetKingdomSpr(int level) {
  // Level 31 would lead to look 6; capped at 30 it gives look 5. Level 0 and below give the name
  // without a look number.
  return Get<Sprite>(GetKingdomAniName(std::min(level, 30)));  // the last look has no still picture
}

Ref<Sprite> ResourceManager::GetFieldObjectSpr(int code) {
  // The fields of battlefields look like those at home.
  if (IsBetween(code, Fo::bf_mine_food, Fo::bf_mine_crystal))
    code -= Fo::bf_mine_food - Fo::mine_food;
  // The shift above keeps each field's distance from the food field, so the codes of both groups
  // must run in the same order. The suffix asks for the first look, which for a kingdom is that of
  // levels 1 to 5.
  return Get<Sprite>("fo_" + std::to_string(code) + "_1");
}

Ref<Sprite> ResourceManager::GetFieldObjectIconSpr(int code) {
  // This field is handled apart from the ranges below, since its icon has its own name.
  if (code == Fo::mine_dsa) return Get<Sprite>("icon_20100106");
  // Stays 0 when no range matches, which NthName turns into an empty name.
  int kind = 0;
  // Each of the three groups holds five fields in the same order, beginning with food. The
  // distance from the group's first code plus one picks the icon, so the third field of any group
  // gets "icon_40100204".
  for (int first : {Fo::mine_food, Fo::bf_mine_food, Fo::cvc_mine_food})
    if (IsBetween(code, first, first + 4)) kind = code - first + 1;
  return Get<Sprite>(NthName(
      kind, {"icon_40100202", "icon_40100203", "icon_40100204", "icon_40100205", "icon_20100105"}));
}

Ref<Sprite> ResourceManager::GetShrineSpr(int code) {
  return Get<Sprite>("icon_" + std::to_string(code));
}

Ref<Sprite> ResourceManager::GetFieldObjectRibbon(const Ref<FieldObject>& object) {
  // A null object is treated as code 0, so it can be passed here, unlike to the functions that use
  // SideOf.
  int code = object ? object->code : 0;
  if (Fo::IsMonster(code)) return Get<Sprite>("bg_ribbon_monster");
  if (Fo::IsResource(code)) return Get<Sprite>("bg_ribbon_resource");
  // The one kind whose ribbon depends on the viewer. The object is used again here, which is fine
  // because a code of this kind came from a real object.
  if (Fo::IsAllianceBuilding(code)) {
    auto holder = object->occupied;
    const std::string& mine = Data()->kingdom->allianceId;
    // A player without an alliance owns none of these buildings. Without the test for an empty id,
    // his would equal the empty id of a holder without an alliance.
    bool ours = holder && !mine.empty() && holder->allianceId == mine;
    // A building of another alliance, or one with no holder, gets the same ribbon as monsters.
    return Get<Sprite>(ours ? "bg_ribbon_alliance" : "bg_ribbon_monster");
  }
  // Places that are fought over carry the monster ribbon too. Everything not recognised by now
  // ends with the building ribbon.
  bool contested = Fo::IsShrine(code) || Fo::IsParliament(code) || Fo::IsCvCGate(code) ||
                   Fo::IsCvCFortress(code) || Fo::IsCVCAncientTemple(code);
  return Get<Sprite>(contested ? "bg_ribbon_monster" : "bg_ribbon_build");
}

// An object that nobody holds gives an empty name, since there is no one gathering to mark.
Ref<Sprite> ResourceManager::GetGatherSpr(const Ref<FieldObject>& object) {
  return Get<Sprite>(
      NameForOwner(SideOf(object),
                   {"icon60_gathering_user", "icon60_gathering_guild", "icon60_gathering_enemy"}));
}
// Uses the same three sides as the gathering icon, so tag and icon agree on who is a friend. The
// lite version differs just in the "_02" pictures.
Ref<Sprite> ResourceManager::GetKingdomTagSpr(const Ref<FieldObject>& object) {
  return Get<Sprite>(
      NameForOwner(SideOf(object), {"bg_name_tag_user", "bg_name_tag_guild", "bg_name_tag_enemy"}));
}
Ref<Sprite> ResourceManager::GetKingdomTagLiteSpr(const Ref<FieldObject>& object) {
  return Get<Sprite>(NameForOwner(
      SideOf(object), {"bg_name_tag_user_02", "bg_name_tag_guild_02", "bg_name_tag_enemy_02"}));
}
// Unlike the pictures, a colour always comes back: an object without a holder gets the enemy's
// colour.
int ResourceManager::GetKingdomTagColor(const Ref<FieldObject>& object) {
  Side side = SideOf(object);
  return side == Side::kMine   ? Common::GetMyColor()
         : side == Side::kAlly ? Common::GetAllianceColor()
                               : Common::GetEnemyColor();
}

}  // namespace ostravel
