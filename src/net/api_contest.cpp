/*
 * Sends the requests for shrines and for the BF and CvC events. The functions return void, so a
 * caller gets neither a result nor an error from the call itself. Nearly all of them hand a path
 * and a JSON body to Post; returning support troops goes through Order instead. They share no
 * state here, and each call stands alone, so the caller decides when to open, enter, rank or
 * leave.
 */
#include "net/api_service.h"

namespace ostravel {

void APIService::FieldShrineInfo(const std::string& foId) {
  Post("/field/shrine/info", {{"foId", foId}});
}

void APIService::ShrineHistory(const std::string& foId) {
  Post("/field/shrine/history", {{"foId", foId}});
}

void APIService::ShrineMedalShopList(const std::string& foId) {
  Post("/field/shrine/medalshop/list", {{"foId", foId}});
}

// The purchase names the shrine as well as the code, just as the shop list is asked for one shrine
// at a time.
void APIService::ShrineMedalShopBuy(const std::string& foId, int code) {
  Post("/field/shrine/medalshop/buy", {{"foId", foId}, {"code", code}});
}

void APIService::AllianceShrineList() { Post("/alliance/shrine/list"); }

void APIService::ShrineSupportList(const std::string& foId) {
  Post("/alliance/shrine/support/list", {{"foId", foId}});
}

// This is the one call here that uses Order, so do not fold it into the Post calls around it. It
// needs only moId, not the shrine's foId.
void APIService::ShrineSupportTroopsReturn(const std::string& moId) {
  Order("/alliance/shrine/support/return", {{"moId", moId}});
}

// Both ids are strings: foId selects the shrine and moId the troops. A swap would compile and send
// each under the wrong key.
void APIService::ShrineSupportSetLeader(const std::string& foId, const std::string& moId) {
  Post("/alliance/shrine/support/setleader", {{"foId", foId}, {"moId", moId}});
}

void APIService::ShrineTaxChange(int tax) { Post("/shrine/tax/change", {{"tax", tax}}); }

void APIService::ShrineTitle() { Post("/shrine/title"); }

// The code comes first and the kingdom second, and both are sent on each change.
void APIService::ShrineTitleChange(int code, const std::string& targetKingdomId) {
  Post("/shrine/title/change", {{"code", code}, {"targetKingdomId", targetKingdomId}});
}

void APIService::ShrineBounty() { Post("/shrine/bounty"); }

void APIService::ShrineBountyHistory(int code) { Post("/shrine/bounty/history", {{"code", code}}); }

// The id is that of the receiving kingdom and travels as "targetKingdomId", the same key that
// ShrineTitleChange uses.
void APIService::ShrineBountyGive(int code, const std::string& id) {
  Post("/shrine/bounty/give", {{"code", code}, {"targetKingdomId", id}});
}

void APIService::ShrineSkill() { Post("/shrine/skill"); }

void APIService::ShrineSkillUse(int code) { Post("/shrine/skill/use", {{"code", code}}); }

void APIService::GetLimitPower() { Post("/shrine/getLimitPower"); }

// The idx argument is sent as "limitPowerCode" without conversion, so it must already be the value
// that this key expects.
void APIService::SetLimitPower(int idx) {
  Post("/shrine/setLimitPower", {{"limitPowerCode", idx}});
}

void APIService::BFEventList() { Post("/event/list/bf"); }

void APIService::BFOpen() { Post("/event/bf/open"); }

void APIService::GetBFDashboard() { Post("/event/bf/dashboard"); }

void APIService::EnterBF(int worldId) { Post("/event/bf/enter", {{"worldId", worldId}}); }

void APIService::LeaveBF() { Post("/event/bf/leave"); }

// A world of -1 means that none is chosen: the "bfWorldId" key stays in the body but holds an
// empty Json. World 5 is sent as 5.
void APIService::GetBFRanking(int bfWorldId) {
  Post("/event/bf/ranking", {{"bfWorldId", bfWorldId == -1 ? Json() : Json(bfWorldId)}});
}

void APIService::BFBuildingList() { Post("/event/bf/building/list"); }

void APIService::CvCEventList() { Post("/event/list/cvc"); }

void APIService::CVCOpen() { Post("/event/cvc/open"); }

void APIService::CVCDashboard() { Post("/event/cvc/dashboard"); }

void APIService::EnterCvC() { Post("/event/cvc/enter"); }

void APIService::LeaveCvC() { Post("/event/cvc/leave"); }

// This ranking is picked by event and period, while GetCvCRankingContinent replaces the period
// with a world. Both second arguments are ints, so the compiler cannot tell them apart.
void APIService::GetCvCRanking(const std::string& eventId, int cvcPeriod) {
  Post("/event/cvc/ranking", {{"eventId", eventId}, {"cvcPeriod", cvcPeriod}});
}

void APIService::GetCvCRankingContinent(const std::string& eventId, int worldId) {
  Post("/event/cvc/ranking/continent", {{"eventId", eventId}, {"worldId", worldId}});
}

// A reward is named by event, type and level together. The event id goes under "cvcEventId" here,
// not under "eventId" as in the rankings.
void APIService::ClaimCvCPointReward(const std::string& cvcEventId, int type, int level) {
  Post("/event/claim/cvc/point/reward",
       {{"cvcEventId", cvcEventId}, {"type", type}, {"level", level}});
}

// The target is named by its id on the field, sent as "foId". A kingdom id, as ShrineTitleChange
// takes, is a different value.
void APIService::CVCKingKick(const std::string& targetKingdomFoId) {
  Post("/field/cvc/king/kick", {{"foId", targetKingdomFoId}});
}

}  // namespace ostravel
