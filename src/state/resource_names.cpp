// Names of things by their codes.
#include "services/common.h"
#include "services/connect.h"
#include "services/punctuation.h"
#include "state/ability_codes.h"
#include "state/city_codes.h"
#include "state/contest_records.h"
#include "state/field_codes.h"
#include "state/quest_codes.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/shop_records.h"
#include "state/table.h"

namespace ostravel {
namespace {

using Quest = Consts::QuestType;

// Joins the prefix and the code into a text key: "skill_" and 12 look up "skill_12". The prefix
// must therefore bring its own underscore.
std::string Named(const char* kind, int code) {
  return Common::GetI2Text(kind + std::to_string(code));
}

std::string WithSeparators(int64_t value) { return Common::ConvertCommaNumber(value); }

// The sign depends on the value, while the text is already formatted: 0.25 with "25.0%" gives "
// +25.0%". Zero and negative values return the text unchanged, without the leading space; a minus
// sign has to come from the text itself.
std::string WithPlusIfPositive(double value, const std::string& text) {
  return (value > 0 ? " +" : "") + text;
}

// The plain text for kinds of quests and events without a sentence of their own.
std::string GenericGoalText(const std::string& key, int purpose, int64_t value) {
  // A purpose of 0 means there is no target to mention, so the value becomes the first argument of
  // the sentence. Otherwise the purpose comes first, as plain digits, and the value moves to
  // second place.
  if (purpose == 0) return Common::GetI2Text(key, WithSeparators(value));
  return Common::GetI2Text(key, std::to_string(purpose), WithSeparators(value));
}

}  // namespace

std::string ResourceManager::GetBuildingName(int code) { return Named("building_", code); }
std::string ResourceManager::GetResearchName(int code) { return Named("research_", code); }
std::string ResourceManager::GetTroopName(int code) { return Named("troop_", code); }
// Types use the same "troop_" prefix as codes in GetTroopName, so a type and a troop code with
// equal numbers would share one text.
std::string ResourceManager::GetTroopType(int type) { return Named("troop_", type); }
std::string ResourceManager::GetMonsterName(int code) { return Named("fo_", code); }
std::string ResourceManager::GetCharmName(int code) { return Named("charm_", code); }
// The name depends on the charm code in the object's parameters, not on the object's own code. The
// object must not be null.
std::string ResourceManager::GetCharmName(const Ref<FieldObject>& object) {
  return GetCharmName(object->param["charmCode"].Int());
}
std::string ResourceManager::GetSkillName(int code) { return Named("skill_", code); }
std::string ResourceManager::GetShrineSkillName(int code) { return Named("ruler_skill_", code); }
std::string ResourceManager::GetItemName(const Ref<JDItem>& item) {
  return Named("item_", item->code);
}
std::string ResourceManager::GetItemDesc(const Ref<JDItem>& item) {
  return Named("item_desc_", item->code);
}
std::string ResourceManager::GetResourceNftStatus(int status) {
  return Named("resource_nft_status_", status);
}

// Any negative level leaves the suffix out. Level 0 is still shown, as " Lv.0", so callers that
// don't want that must adjust it first.
std::string ResourceManager::GetFieldObjectName(int code, int level) {
  std::string name = Named("fo_", code);
  return level < 0 ? name : name + " Lv." + std::to_string(level);
}

// The order of the tests decides the name: charms first, then anything with a nonzero shrine code
// in its parameters, then kingdoms. A kingdom is named after its holder, so its occupied record
// must be present here.
std::string ResourceManager::GetFieldObjectName(const Ref<FieldObject>& object) {
  int code = object->code;
  if (Consts::FoCode::IsCharm(code)) return GetCharmName(object);
  if (const int shrine = object->param["shrineCode"].Int()) return Named("shrine_", shrine);
  if (Consts::FoCode::IsKingdom(code))
    return Common::GetI2Text("kingdom_of", object->occupied->name);
  bool levelled = Consts::FoCode::IsMonster(code) || Consts::FoCode::IsResource(code);
  // Monsters and resource fields show a level of at least 1; other objects pass -1 and get the
  // bare name.
  return GetFieldObjectName(code, levelled ? std::max(object->level, 1) : -1);  // 0 in a lesson
}

// --- abilities

std::string ResourceManager::GetAbilityName(int code) {
  // Codes above 10000 take their name from the skill texts. 10000 itself still counts as an
  // ability.
  return Named(code > 10000 ? "skill_" : "ability_", code);
}

// The code is checked before the type: the abilities in the switch have wording or units of their
// own, and their type is not looked at.
std::string ResourceManager::GetAbilityDesc(int type, float value, int code) {
  using Ability = Consts::AbilityCode;
  switch (code) {
    case Ability::teleport_limit:
      return Common::GetI2Text("distance", Common::ConvertCommaNumber(value));
    case Ability::instant_harvest:
      // The value is in hours and the formatter takes seconds: 1.5 becomes 5400. The cast drops
      // any fraction of a second.
      return Common::ConvertSecToTimeString4(int64_t(value * 3600));
    case Ability::instant_return:
    case Ability::dispell:
      // These two have no amount to show.
      return "";
    case Ability::recall_monster:
      return Common::GetI2Text("num_monster", value);
    case Ability::recall_resource:
      return Common::GetI2Text("num_resource", value);
  }
  // An unlocked feature has no amount either, so the value is ignored.
  if (type == Consts::AbilityType::unlock) return Common::GetI2Text("unlock");
  // Multipliers are stored as fractions, hence the factor of 100: 0.25 is passed on as 25 with one
  // decimal. Types other than this and unlock are shown below as plain amounts.
  if (type == Consts::AbilityType::multi)
    return WithPlusIfPositive(value, punctuation::Percent(value * 100, "F1"));
  return WithPlusIfPositive(value, Common::ConvertCommaNumber(value));
}

// --- quests, events and tasks

std::string ResourceManager::GetQuestName(const Ref<JDQuest>& row) {
  // The key depends on the quest's type alone. Training a given troop is the one type whose title
  // also takes an argument, the troop's name.
  std::string key = "qn_" + std::to_string(row->type);
  if (row->type != Quest::train_target) return Common::GetI2Text(key);
  return Common::GetI2Text(key, GetTroopName(row->purpose_1));
}

// Building and research goals return before quest is read, so they show no progress and don't need
// it. For the other types quest must not be null.
std::string ResourceManager::GetQuestDesc(const Ref<JDQuest>& row, const Ref<QuestData>& quest) {
  int type = row->type, what = row->purpose_1;
  std::string key = "qd_" + std::to_string(type), count = WithSeparators(row->value);
  if (type == Quest::build_target)
    return Common::GetI2Text(key, GetBuildingName(what), std::to_string(row->value));
  if (type == Quest::research_target)
    return Common::GetI2Text(key, GetResearchName(what), std::to_string(row->value));
  // Progress is capped at the target, so 120 of 100 reads "(100/100) ". The trailing space
  // separates it from the sentence that follows.
  std::string progress = "(" + WithSeparators(std::min(quest->value, quest->targetValue)) + "/" +
                         WithSeparators(quest->targetValue) + ") ";
  // The cases differ in what purpose_1 stands for: an item, a monster, a troop or a building. A
  // case under the wrong group would look up the name with the wrong prefix.
  switch (type) {
    case Quest::harvest:
    case Quest::gathering_target:
      return progress + Common::GetI2Text(key, Named("item_", what), count);
    case Quest::monster_target:
      // This sentence takes purpose_2 between the name and the count; the variant without a level
      // leaves it out.
      return progress + Common::GetI2Text(key, GetMonsterName(what), row->purpose_2, count);
    case Quest::monster_target_no_level:
      return progress + Common::GetI2Text(key, GetMonsterName(what), count);
    case Quest::train_target:
      return progress + Common::GetI2Text(key, GetTroopName(what), count);
    case Quest::build_multi_target:
      return progress + Common::GetI2Text(key, GetBuildingName(what), count);
    case Quest::train:
    case Quest::gathering:
    case Quest::train_infantry:
    case Quest::train_ranged:
    case Quest::train_cavalry:
    case Quest::event_point:
      // These sentences take just the count. Without a case here, a nonzero purpose_1 would be
      // passed as the first argument and push the count to second place.
      return progress + Common::GetI2Text(key, count);
  }
  return progress + GenericGoalText(key, what, row->value);
}

// Uses the same "qd_" sentences as GetQuestDesc, but from the table row alone, so no progress is
// put in front. The two switches list different types; a new type with a named target may need a
// case in both.
std::string ResourceManager::GetEventDesc(const Ref<JDEvent>& row) {
  int type = row->type, what = row->purpose_1;
  std::string key = "qd_" + std::to_string(type), count = WithSeparators(row->value);
  switch (type) {
    case Quest::build_target:
      return Common::GetI2Text(key, GetBuildingName(what), std::to_string(row->value));
    case Quest::research_target:
      return Common::GetI2Text(key, GetResearchName(what), std::to_string(row->value));
    case Quest::harvest:
    case Quest::gathering_target:
    case Quest::recycle:
    case Quest::use_item_target:
    case Quest::gain_item_target:
      return Common::GetI2Text(key, Named("item_", what), count);
    // Siege objects are named through the "fo_" texts, like monsters.
    case Quest::siege_object:
    case Quest::monster_target_no_level:
      return Common::GetI2Text(key, GetMonsterName(what), count);
    case Quest::monster_target:
      return Common::GetI2Text(key, GetMonsterName(what), row->purpose_2, count);
    case Quest::train_target:
      return Common::GetI2Text(key, GetTroopName(what), count);
    case Quest::build_multi_target:
      return Common::GetI2Text(key, GetBuildingName(what), count);
    case Quest::gathering:
    case Quest::train_infantry:
    case Quest::train_ranged:
    case Quest::train_cavalry:
    case Quest::event_point:
      return Common::GetI2Text(key, count);
    case Quest::friend_kingdom_growth:
      // Here purpose_1 is itself a number, not a code, so it is written with separators. The row's
      // value follows as the second argument.
      return Common::GetI2Text(key, WithSeparators(what), row->value);
  }
  // Types without a case, such as train, end here. With a purpose of 0 they get the count alone.
  return GenericGoalText(key, what, row->value);
}

// Both kinds of building task share one sentence. Tasks other than building and research return
// "", and callers must expect that.
std::string ResourceManager::GetTaskHelpDesc(int taskCode, const Json& param) {
  int level = param["level"].Int();
  if (taskCode == Consts::TaskCode::build || taskCode == Consts::TaskCode::adv_build)
    return Common::GetI2Text("help_task_1_desc", GetBuildingName(param["buildingCode"].Int()),
                             level);
  if (taskCode == Consts::TaskCode::research)
    return Common::GetI2Text("help_task_6_desc", GetResearchName(param["researchCode"].Int()),
                             level);
  return "";
}

// --- figures and pictures that are asked for by name

std::string ResourceManager::GetKingdomAniName(int level) {
  // Without a positive level the name has no look number, just the kingdom's code.
  std::string name = "fo_" + std::to_string(Consts::FoCode::kingdom);
  if (level <= 0) return name;
  int look = 1;
  // Adds one for each limit that the level exceeds. Level 5 keeps look 1, level 6 gets look 2, and
  // level 17 passes 5 and 15 and gets look 3. Above 30 the result is look 6.
  for (int last : {5, 15, 20, 25, 30}) look += level > last;
  return name + "_" + std::to_string(look);
}

// The code must belong to a known item, as the row is used without a check.
std::string ResourceManager::GetKingdomSkinAniName(int itemCode) {
  const std::string& asset = Table::GetItemByCode(itemCode)->asset;
  // Cuts off five characters without comparing them to the prefix. The minimum keeps substr from
  // throwing when the asset name is shorter; the result is then "".
  return asset.substr(std::min<size_t>(5, asset.size()));  // "icon_"
}

std::string ResourceManager::GetCVCLeague(int league) {
  if (league < 1 || league > 5) return "";
  return "Image/icon/icon100_cvc_league" + std::to_string(league);
}

// Builds the address without requesting anything. The connection settings must be set up before
// the call.
std::string ResourceManager::GetDragoImageUrl(int tokenId) {
  return Consts::Connect::URL->cards + "/api/card/dragoimg/" + std::to_string(tokenId);
}

std::string ResourceManager::GetDragoEggImageUrl(int tokenId) {
  return Consts::Connect::URL->cards + "/api/card/egg/" + std::to_string(tokenId);
}

}  // namespace ostravel
