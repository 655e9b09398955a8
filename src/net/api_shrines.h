// Requests about shrines, and what the ruler may do. `net/api.h` tells what they have in common.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

Query FieldShrineInfo(const std::string& foId);
Query ShrineHistory(const std::string& foId);
Query ShrineMedalShopList(const std::string& foId);
Mutation ShrineMedalShopBuy(const std::string& foId, int code);
Query AllianceShrineList();
Query ShrineSupportList(const std::string& foId);
Mutation ShrineSupportTroopsReturn(const std::string& moId);
Mutation ShrineSupportSetLeader(const std::string& foId, const std::string& moId);
Mutation ShrineTaxChange(int tax);
Query ShrineTitle();
Mutation ShrineTitleChange(int code, const std::string& targetKingdomId);
Query ShrineBounty();
Query ShrineBountyHistory(int code);
Mutation ShrineBountyGive(int code, const std::string& id);
Query ShrineSkill();
Mutation ShrineSkillUse(int code);
Query GetLimitPower();
Mutation SetLimitPower(int idx);

}  // namespace ostravel::APIService
