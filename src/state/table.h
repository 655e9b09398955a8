// The static rules of the game, read once from the table file. Rows are shared and must not be
// changed.
#pragma once

#include "state/forward.h"

namespace ostravel {

struct Table : Record {
  static Ref<Table> instance;

  // --- tables of the file
  List<Ref<JDServer>> server;
  List<Ref<JDTroops>> troop;
  List<Ref<JDItem>> item;
  List<Ref<JDQuest>> quest;
  List<Ref<JDEvent>> events;
  List<Ref<JDBuilding>> building;
  List<Ref<JDMonster>> field_monster;
  List<Ref<JDFieldObject>> field_object;
  List<Ref<JDMonster>> bf_field_monster;
  List<Ref<JDFieldObject>> bf_field_object;
  List<Ref<JDDailyQuestReward>> daily_quest_reward;
  List<Ref<JDResearch>> research;
  List<Ref<JDResearchAlly>> alliance_research;
  List<Ref<JDPSkill>> pskill;
  List<Ref<JDASkill>> askill;
  List<Ref<JDUpgrade>> upgrade;
  List<Ref<JDVIP>> vip;
  List<Ref<JDAbilityData>> ability;
  List<Ref<JDTutorialActingPosition>> tutorial_acting_position;
  List<Ref<JDTutorial>> tutorial_acting, tutorial, tutorial_v2, tutorial_v3;
  List<Ref<JDAllianceLevelData>> alliance_level;
  List<Ref<JDMaster>> master;
  List<Ref<JDEventPoint>> event_point;
  List<Ref<JDAllianceAuth>> alliance_auth;
  List<Ref<JDGainRoute>> gain_route;
  List<Ref<JDCharmData>> monster_buff;
  List<Ref<JDKingdomBuildingPosition>> position;
  List<Ref<JDVIPBonus>> vip_bonus;
  List<Ref<JDMedalShopData>> medal_shop;
  List<Ref<JDShrine>> shrine;
  List<Ref<JDMastery>> mastery;
  List<Ref<JDLordLevel>> lord_level;
  List<Ref<JDWatchtower>> watchtower;
  List<Ref<JDTHBonusBox>> th_bonus_box;
  List<Ref<JDCvCPointReward>> cvc_point_reward, cvc_point_alliance_reward,
      cvc_point_continent_reward;
  List<Ref<JDCvCRanking>> cvc_personal_ranking, cvc_personal_ranking_total,
      cvc_personal_ranking_total_minor, cvc_alliance_ranking, cvc_alliance_ranking_total,
      cvc_continent_ranking, cvc_continent_ranking_total;
  List<Ref<JDCvCContinentRanking>> cvc_continent_kingdom_ranking,
      cvc_continent_kingdom_ranking_minor;
  List<Ref<JDEventPoint>> cvc_point_1, cvc_point_2, cvc_point_3, cvc_point_4;
  List<Ref<JDCVCObjects>> cvc_objects;
  List<Ref<JDPackage>> pkg;
  List<Ref<JDMonster>> raid_monster;
  List<Ref<JDRaidRankingReward>> raid_ranking_reward;
  List<Ref<JDDragoSoulExtract>> drago_soul_extract;
  List<Ref<JDDragoFusion>> drago_fusion;
  List<Ref<JDDragoLevel>> drago_level;
  List<Ref<JDDragoStat>> drago_stats;
  List<Ref<JDDragoLegendaryBonus>> drago_legendary_bonus;
  List<Ref<JDOsvaStaking>> osva_staking;
  List<Ref<JDDsaVipBonus>> dsa_vip_bonus;
  List<Ref<JDSkin>> skin;
  List<Ref<JDSkinEnchantProb>> skin_enchant_prob;
  List<Ref<JDStage>> match3_stage;
  List<Ref<JDPower>> match3_power;
  std::string banwords = kBanwords;  // words joined by "|"
  List<Ref<JDGold>> gold;
  static const char* const kBanwords;

  // --- the tables by their names in the game
  static List<Ref<JDServer>>& servers() { return instance->server; }
  static List<Ref<JDItem>>& items() { return instance->item; }
  static List<Ref<JDMonster>>& monsters() { return instance->field_monster; }
  static List<Ref<JDDailyQuestReward>>& dailyQuestRewards() { return instance->daily_quest_reward; }
  static List<Ref<JDResearch>>& lstResearch() { return instance->research; }
  static List<Ref<JDResearchAlly>>& lstResearchAlly() { return instance->alliance_research; }
  static List<Ref<JDASkill>>& askills() { return instance->askill; }
  static List<Ref<JDVIP>>& vips() { return instance->vip; }
  static List<Ref<JDAbilityData>>& abilities() { return instance->ability; }
  static List<Ref<JDTutorialActingPosition>>& tutorialActingPosition() {
    return instance->tutorial_acting_position;
  }
  static List<Ref<JDTutorial>>& tutorialActing() { return instance->tutorial_acting; }
  static List<Ref<JDAllianceLevelData>>& allianceLevel() { return instance->alliance_level; }
  static List<Ref<JDAllianceAuth>>& allianceAuths() { return instance->alliance_auth; }
  static List<Ref<JDKingdomBuildingPosition>>& lstPosition() { return instance->position; }
  static List<Ref<JDWatchtower>>& watchTowers() { return instance->watchtower; }
  static List<Ref<JDTHBonusBox>>& thBonusBox() { return instance->th_bonus_box; }
  static List<Ref<JDCvCRanking>>& cvcPersonalRanking() { return instance->cvc_personal_ranking; }
  static List<Ref<JDCvCRanking>>& cvcPersonalRankingTotal() {
    return instance->cvc_personal_ranking_total;
  }
  static List<Ref<JDCvCRanking>>& cvcPersonalRankingTotalMinor() {
    return instance->cvc_personal_ranking_total_minor;
  }
  static List<Ref<JDCvCRanking>>& cvcAllianceRanking() { return instance->cvc_alliance_ranking; }
  static List<Ref<JDCvCRanking>>& cvcAllianceRankingTotal() {
    return instance->cvc_alliance_ranking_total;
  }
  static List<Ref<JDCvCRanking>>& cvcContinentRanking() { return instance->cvc_continent_ranking; }
  static List<Ref<JDCvCRanking>>& cvcContinentRankingTotal() {
    return instance->cvc_continent_ranking_total;
  }
  static List<Ref<JDCvCContinentRanking>>& cvcContinentKingdomRanking() {
    return instance->cvc_continent_kingdom_ranking;
  }
  static List<Ref<JDCvCContinentRanking>>& cvcContinentKingdomRankingMinor() {
    return instance->cvc_continent_kingdom_ranking_minor;
  }
  static List<Ref<JDEventPoint>>& cvcPoint1() { return instance->cvc_point_1; }
  static List<Ref<JDEventPoint>>& cvcPoint2() { return instance->cvc_point_2; }
  static List<Ref<JDEventPoint>>& cvcPoint3() { return instance->cvc_point_3; }
  static List<Ref<JDEventPoint>>& cvcPoint4() { return instance->cvc_point_4; }
  static List<Ref<JDDragoSoulExtract>>& dragoSoulExtract() { return instance->drago_soul_extract; }
  static List<Ref<JDDragoFusion>>& dragoFusion() { return instance->drago_fusion; }
  static List<Ref<JDOsvaStaking>>& osvaStaking() { return instance->osva_staking; }
  static List<Ref<JDDsaVipBonus>>& dsaVipBonus() { return instance->dsa_vip_bonus; }

  // --- lists made from the tables
  static std::map<int, List<Ref<JDItem>>> itemAbilityList;  // by the first ability
  static List<Ref<JDResearch>> lstResearchLv1;
  static List<Ref<JDResearchAlly>> lstResearchAllyLv1;
  static List<int> buildRecommendList;

  static void Init();  // an empty table, used until the download is complete
  static void Init(Ref<Table> table);
  static void Load();  // a built-in table for the first steps of the tutorial

  // Returns the first row that fits; null, 0 or an empty list if there is none.
  static std::string GetServerDomain(const std::string& code);
  static Ref<JDKingdomBuildingPosition> GetPositionByCode(int code);
  static List<int> getLockPositionByLevel(int level);
  static Ref<JDMonster> GetMonsterByCode(int code, int level);
  static Ref<JDFieldObject> GetFieldObjectByCode(int code, int level);
  static Ref<JDTroops> GetTroopByCode(int code);
  static Ref<JDItem> GetItemByCode(int code);
  static List<Ref<JDItem>> GetItemByAbility(int abilityCode);
  static List<Ref<JDItem>> GetItemsByType(int itemType);
  static Ref<JDQuest> GetQuestByCode(int code);
  static Ref<JDEvent> GetEventByCode(int code);
  static Ref<JDDailyQuestReward> GetDailyQuestRewardByLevel(int level);
  static Ref<JDDailyQuestReward> GetDailyQuestReward(int lv);
  static Ref<JDResearch> GetResearchInfo(int code, int level);
  static Ref<JDPSkill> GetPSkillInfo(int code);
  static Ref<JDASkill> GetASkillInfo(int code, int level);
  static Ref<JDResearchAlly> GetResearchAllyInfo(int code, int level);
  static int GetVIPBonus(int day);
  static Ref<JDWatchtower> GetWatchTower(int code);
  static int GetNextRecommendBuilding();
  // The price of several pieces at once, in every shop, and how many one can afford.
  static int64_t TotalPrice(int64_t each, int64_t amount);
  static int64_t AffordableAmount(int64_t purse, int64_t each);
  // The price in crystals for missing resources or time, limited to the range of int.
  static int GetNeedCrystalForResource(int resourceIdx, int64_t amount);
  static int GetNeedCrystalForTime(int time);
  static Ref<JDBuilding> GetBuildingInfo(int buildingCode, int buildingLevel);
  static List<Ref<Abilities>> GetBuildingAbilities(int buildingCode, int buildingLevel);
  static Ref<JDVIP> GetVIPInfo(int vipLevel);
  static List<Ref<JDTutorial>> GetTutorials(const std::string& view);
  static int GetNeedPiece(int grade, int level);
  static int GetAllianceLevel(int exp);
  static int GetAllianceExp(int level);
  static Ref<JDMaster> GetMasterData(int code);
  static List<Ref<JDEventPoint>> GetEventPoints(int code);
  static Ref<JDGainRoute> GetGainRoute(int code);
  static Ref<JDAbilityData> GetAbilityData(int code);
  static Ref<JDCharmData> GetCharmData(int code);
  static List<Ref<JDMedalShopData>> GetMedalShopList(int foCode);
  static Ref<JDShrine> GetShrineData(int code);
  static Ref<JDMastery> GetMasteryData(int masteryCode);
  static Ref<JDLordLevel> GetLordLevelData(int level);
  static Ref<JDCvCPointReward> GetCvCPointReward(int level);
  static Ref<JDCvCPointReward> GetCvCPointAllianceReward(int level);
  static Ref<JDCvCPointReward> GetCvCPointContinentReward(int level);
  static Ref<JDCVCObjects> GetCVCObject(int x, int y);
  static Ref<JDPackage> GetPackage(int code);
  static Ref<JDDragoLevel> GetDragoLevelData(int level);
  static Ref<JDDsaVipBonus> GetDsaLevel(int lv);
  static Ref<JDSkin> GetSkinData(int code);
  static Ref<JDSkinEnchantProb> GetSkinEnchantProb(int lv);
  static Ref<JDDragoLegendaryBonus> GetDragoLegendaryBonus(int legendaryCnt);
  static Ref<JDDragoStat> GetDragoStat(int ability);
  static Ref<JDStage> GetStageData(int curStage);
  static int GetDamage();
};

}  // namespace ostravel
