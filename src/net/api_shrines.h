// Requests about shrines, and what the ruler may do. `net/api.h` tells what they have in common.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

Sent FieldShrineInfo(const std::string& foId);
Sent ShrineHistory(const std::string& foId);
Sent ShrineMedalShopList(const std::string& foId);
Sent ShrineMedalShopBuy(const std::string& foId, int code);
Sent AllianceShrineList();
Sent ShrineSupportList(const std::string& foId);
Sent ShrineSupportTroopsReturn(const std::string& moId);
Sent ShrineSupportSetLeader(const std::string& foId, const std::string& moId);
Sent ShrineTaxChange(int tax);
Sent ShrineTitle();
Sent ShrineTitleChange(int code, const std::string& targetKingdomId);
Sent ShrineBounty();
Sent ShrineBountyHistory(int code);
Sent ShrineBountyGive(int code, const std::string& id);
Sent ShrineSkill();
Sent ShrineSkillUse(int code);
Sent GetLimitPower();
Sent SetLimitPower(int idx);

}  // namespace ostravel::APIService
