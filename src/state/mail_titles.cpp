// The title and summary of a mail.
#include "services/common.h"
#include "services/punctuation.h"
#include "state/contest_codes.h"
#include "state/field_codes.h"
#include "state/mail_codes.h"
#include "state/quest_codes.h"
#include "state/social_records.h"

namespace ostravel {
namespace {

using Type = Consts::MailType;

template <class... A>
std::string TextOf(const std::string& key, const A&... arguments) {
  return Common::GetI2Text(key, arguments...);
}

std::string Named(const std::string& kind, const Json& code) {
  return Common::GetI2Text(kind + code.Str());
}

// The kingdom's name with the tag of its alliance.
std::string NameWithTag(const Json& kingdom) {
  const std::string name = kingdom["name"].Str();
  return kingdom["alliance"] ? "[" + kingdom["alliance"]["tag"].Str() + "]" + name : name;
}

// Free text, translated if the server has a translation.
std::string TextOf(const Json& subject, const char* own, const char* translated,
                   bool isTranslated) {
  const std::string words = isTranslated ? subject[translated].Str() : "";
  return words.empty() ? subject[own].Str() : words;
}

// The keys of reports come in fours: "..._attack_success", "..._defense_fail".
std::string ResultKey(const Json& subject, bool won, const char* attack, const char* defense) {
  return std::string(subject["my"].Int() == 0 ? attack : defense) + (won ? "_success" : "_fail");
}

const char* Result(bool good, const char* success, const char* fail) {
  return good ? success : fail;
}

constexpr const char* kSiegeOfBuilding[] = {"alliance_building_attack",
                                            "alliance_building_defense"};

std::string EventSubtitle(const Json& subject) {
  const Json event = subject["event"];
  const std::string name = Named("event_", event["mastCode"]);
  if (event["isRoot"].Bool()) return TextOf("mail_subtitle_event_final_reward", name);
  if (event["mastCode"].Int() == Consts::EventMastCode::monster_invade)
    return TextOf("participation_reward");
  return TextOf("mail_subtitle_event_reward", name, event["idx"].Int() + 1);
}

std::string NoticeSubtitle(const Json& subject) {
  const std::string words = subject["subTitle"].Str();
  if (words == "Shrine Event Result") return TextOf("mail_subtitle_shrine_event_result");
  if (words == "First conquest bonus")
    return TextOf("mail_subtitle_cvc_firstbonus", Named("fo_", subject["code"]));
  return words;
}

std::string SpySubtitle(const Json& subject) {
  const bool seen = subject["spyResult"].Int() == Consts::SpyResult::success;
  const Json shrine = subject["shrine"], building = subject["building"];
  if (seen && shrine)
    return TextOf("mail_subtitle_spy_shrine_attack_success", Named("shrine_", shrine["code"]));
  if (seen && building)
    return TextOf("mail_subtitle_spy_building_attack_success", Named("fo_", building["code"]));
  return TextOf(Result(seen, "mail_subtitle_spy_attack_success", "mail_subtitle_spy_attack_fail"),
                NameWithTag(subject["enemy"]));
}

// The kind of place that was scouted, unless it was a castle or a field.
std::string ShrineOrBuildingName(const Json& subject) {
  const Json shrine = subject["shrine"], building = subject["building"];
  if (shrine) return Named("shrine_", shrine["code"]);
  return building ? Named("fo_", building["code"]) : "";
}

std::string BuildingSubtitle(const Json& subject, bool won) {
  const Json code = subject["enemy"]["building"]["code"];
  const std::string key =
      "mail_subtitle_" + ResultKey(subject, won, kSiegeOfBuilding[0], kSiegeOfBuilding[1]);
  const bool isTaken = Consts::FoCode::IsBFBuilding(code.Int()) && !subject["goesOn"].Bool();
  return TextOf(key + (isTaken ? "2" : ""), Named("fo_", code));
}

// While a reserve takes over, the shrine isn't won yet: only its guards are beaten.
std::string ShrineSubtitle(const Json& subject, bool won) {
  const std::string outcome =
      subject["goesOn"].Bool() ? ResultKey(subject, won, kSiegeOfBuilding[0], kSiegeOfBuilding[1])
                               : ResultKey(subject, won, "siege", "defense");
  return TextOf("mail_subtitle_" + outcome, Named("shrine_", subject["enemy"]["code"]));
}

}  // namespace

bool MailData::IsWon() const {
  const int result = subject["battleResult"].Int();
  return result == Consts::BattleResult::win || result == Consts::BattleResult::epic_win;
}

std::string MailData::GetTitle(bool isTranslated) const {
  if (!subject) return "";
  const std::string words = TextOf(subject, "subject", "translatedSubject", isTranslated);
  const bool won = IsWon();
  switch (type) {
    case Type::alliance_invite:
      return TextOf("mail_title_alliance_invite");
    case Type::alliance_monster_invade_start:
    case Type::system_monster_invade_result:
    case Type::report_monster_invade_battle:
      return TextOf("event_601073");
    case Type::system:
      if (subject["subject"].Str() == "CVC Result") return TextOf("mail_subtitle_cvcreward");
      if (subject["subject"].Str() == "CvC Rewards") return TextOf("mail_title_cvc_reward");
      return words;
    case Type::system_package_purchase:
      return TextOf("mail_title_package_purchase");
    case Type::system_event:
      return TextOf(subject["event"]["mastCode"].Int() == Consts::EventMastCode::monster_invade
                        ? "event_601073"
                        : "mail_title_event");
    case Type::system_nft:
      return TextOf("mail_title_resource_nft");
    case Type::system_notice:
      return TextOf(subject["title"].Str() == "Warning" ? "WARNING" : "NOTICE");
    case Type::system_shrine_event_result:
      return TextOf("mail_title_shrine_event_result");
    case Type::system_cvc_reward:
      return TextOf("mail_title_cvc_reward");
    case Type::report_battle:
      return TextOf(Result(won, "mail_title_battle_win", "mail_title_battle_lose"));
    case Type::report_gather:
      return TextOf("mail_title_gathering");
    case Type::report_monster:
      return TextOf(Result(won, "mail_title_monster_success", "mail_title_monster_fail"));
    case Type::report_spy:
    case Type::report_spy_resource:
      return TextOf("mail_title_spy_attack");
    case Type::report_debuff:
      return TextOf("mail_title_debuff");
    case Type::report_spied:
    case Type::report_spied_resource:
    case Type::report_spied_shrine:
    case Type::report_spied_building:
      return TextOf(Result(teller.empty(), "mail_title_spy_defense", "mail_title_spy_attack"));
    case Type::report_shrine_battle:
      if (subject["goesOn"].Bool())
        return TextOf(Result(won, "mail_title_battle_win", "mail_title_battle_lose"));
      return TextOf("mail_title_" + ResultKey(subject, won, "siege", "defense"));
    case Type::report_building_battle:
      return TextOf(
          "mail_title_" + ResultKey(subject, won, kSiegeOfBuilding[0], kSiegeOfBuilding[1]) + "2",
          Named("fo_", subject["enemy"]["code"]));
    case Type::report_search:
      return TextOf(Result(teller.empty(), "mail_title_search", "mail_title_spy_attack"));
    case Type::system_cvc_king_kick:
      return TextOf("mail_title_cvc_kick");
    case Type::report_buff:
      return TextOf("mail_title_buff");
    case Type::report_atk_skill:
      return TextOf("mail_title_atk_skill");
  }
  return words.empty() ? subject["title"].Str() : words;
}

// The summary for other readers, without "you".
std::string MailData::GetSharedSummary(const std::string& who) const {
  const Json enemy = subject["enemy"];
  const std::string other = NameWithTag(enemy), place = ShrineOrBuildingName(subject);
  switch (type) {
    case Type::report_battle:
      return subject["my"].Int() == 0 ? TextOf("mail_tale_attack", who, other)
                                      : TextOf("mail_tale_attack", other, who);
    case Type::report_spy:
    case Type::report_spy_resource:
      return TextOf("mail_tale_spy", who, place.empty() ? other : place);
    case Type::report_spied:
    case Type::report_spied_resource:
    case Type::report_spied_shrine:
    case Type::report_spied_building:
      return TextOf("mail_tale_spy", other, place.empty() ? who : place);
    case Type::report_shrine_battle:
      return GetTitle(false) + " · " + Named("shrine_", enemy["code"]);
    case Type::report_building_battle:
      return GetTitle(false) + " · " + Named("fo_", enemy["building"]["code"]);
    case Type::report_search:
      return TextOf("mail_title_spy_attack") + " · " + GetSubtitle(false);
    case Type::report_gather:
    case Type::report_monster:
    case Type::report_monster_invade_battle:
      return GetTitle(false) + " · " + GetSubtitle(false);
  }
  return GetSubtitle(false);
}

std::string MailData::GetSubtitle(bool isTranslated) const {
  const Json enemy = subject["enemy"];
  const bool won = IsWon(), seen = subject["spyResult"].Int() == Consts::SpyResult::success;
  auto between = [&](const char* key) {
    return TextOf(key, NameWithTag(subject["kingdoms"][0]), NameWithTag(subject["kingdoms"][1]));
  };
  switch (type) {
    case Type::normal:
      return subject["from"]["name"].Str();
    case Type::alliance_invite:
      return TextOf("mail_subtitle_alliance_invite", subject["from"].Str(),
                    "[" + subject["tag"].Str() + "]" + subject["name"].Str());
    case Type::alliance_monster_invade_start:
    case Type::system_monster_invade_result:
      return TextOf("event_601073");
    case Type::system:
      return isTranslated && !translatedContent.empty() ? translatedContent : content;
    case Type::system_package_purchase:
      return TextOf("mail_subtitle_package_purchase", Named("pkg_", subject["package"]));
    case Type::system_event:
      return EventSubtitle(subject);
    case Type::system_nft:
      return TextOf(Result(subject["type"].Str() == "mint", "mail_subtitle_mint_nft_success",
                           "mail_subtitle_use_nft_success"));
    case Type::system_notice:
      return NoticeSubtitle(subject);
    case Type::system_shrine_event_result:
      return TextOf("mail_subtitle_shrine_event_result");
    case Type::system_cvc_reward:
      return TextOf("mail_subtitle_cvcreward");
    case Type::report_battle:
      return TextOf(Result(subject["my"].Int() == 0, "mail_subtitle_battle_kingdom_attack",
                           "mail_subtitle_battle_kingdom_defense"),
                    NameWithTag(enemy));
    case Type::report_gather: {
      const Json field = subject["fo"];
      return TextOf("mail_subtitle_gathering", field["level"].Str(),
                    field ? Named("fo_", field["code"]) : "");
    }
    case Type::report_monster:
      if (!enemy) return "";
      return TextOf(Result(won, "mail_subtitle_monster_success", "mail_subtitle_monster_fail"),
                    enemy["level"].Str(), Named("fo_", enemy["code"]));
    case Type::report_spy:
      return SpySubtitle(subject);
    case Type::report_debuff:
      return between("mail_subtitle_debuff");
    case Type::report_spy_resource:
      return TextOf(Result(seen, "mail_subtitle_spy_resource_attack_success",
                           "mail_subtitle_spy_resource_attack_fail"),
                    NameWithTag(enemy));
    case Type::report_spied:
    case Type::report_spied_shrine:
    case Type::report_spied_building:
      if (const std::string place = ShrineOrBuildingName(subject); !place.empty())
        return TextOf("mail_tale_spy", NameWithTag(enemy), place);
      return TextOf(
          Result(seen, "mail_subtitle_spy_defense_success", "mail_subtitle_spy_defense_fail"),
          NameWithTag(enemy));
    case Type::report_spied_resource:
      return TextOf(Result(seen, "mail_subtitle_spy_resource_defense_success",
                           "mail_subtitle_spy_defense_fail"),
                    NameWithTag(enemy));
    case Type::report_shrine_battle:
      return ShrineSubtitle(subject, won);
    case Type::report_building_battle:
      return BuildingSubtitle(subject, won);
    case Type::report_search:
      return TextOf("mail_subtitle_search_" + subject["searchType"].Str());
    case Type::report_monster_invade_battle: {
      const int level = subject["difficulty"].Int();
      return punctuation::Dashed(
          TextOf("level_of_difficulty",
                 Consts::MonsterInvadeDifficulty::GetDifficultyI2Text(level)),
          TextOf("monster_invasion_wave", subject["wave"].Str()));
    }
    case Type::system_cvc_king_kick:
      return TextOf("mail_subtitle_cvc_kick");
    case Type::report_buff:
      return between("mail_subtitle_buff");
    case Type::report_atk_skill:
      return between("mail_subtitle_atk_skill");
  }
  const std::string words = TextOf(subject, "subTitle", "translatedSubtitle", isTranslated);
  return words.empty() ? subject["from"]["name"].Str() : words;
}

}  // namespace ostravel
