#include "net/api_service.h"

namespace ostravel {

void APIService::LandInfo(int landId) { Post("/land/info", {{"landId", landId}}); }

void APIService::Certify(const std::string& key, const std::string& id) {
  Post("/land/certify", {{"signedKey", key}, {"verifyId", id}});
}

void APIService::TxBuyLand(int landId) { Post("/contract/land/buy", {{"landId", landId}}); }

void APIService::BuyLand(int landId, const std::string& txHash) {
  Post("/land/buy", {{"landId", landId}, {"txHash", txHash}});
}

void APIService::LandUpdateProfile(int landId, const std::optional<std::string>& comment,
                                   const std::optional<std::string>& image, uint32_t color) {
  Post("/land/update/profile", {{"landId", landId},
                                {"comment", Given(comment)},
                                {"image", Given(image)},
                                {"color", color == 0 ? Json() : Json(int64_t(color))}});
}

void APIService::LandClaimToken(int landId) { Post("/land/claim/token", {{"landId", landId}}); }

void APIService::LandClaimResources(int landId) {
  Post("/land/claim/resources", {{"landId", landId}});
}

void APIService::LandClaimResourcesAll() { Post("/land/claim/resources/all"); }

void APIService::Contribute(int landId) { Post("/land/contribute", {{"landId", landId}}); }

void APIService::ContributeAll() { Post("/land/contribute/all"); }

void APIService::ClaimOsvaVoucherAll() { Post("/land/claim/osvavoucher/all"); }

void APIService::ClaimOsvaVoucher(const std::string& landId) {
  Post("/land/claim/osvavoucher", {{"landId", landId}});
}

void APIService::ResourceTake(const std::string& wallet, int itemCode) {
  Post("/land/resource/take", {{"wallet", wallet}, {"itemCode", itemCode}});
}

void APIService::ResourceTakeTx(const std::string& code, const std::string& txHash) {
  Post("/land/resource/take/tx", {{"code", code}, {"txHash", txHash}});
}

void APIService::ResourceUse(const std::string& wallet, int tokenId) {
  Post("/land/resource/use", {{"wallet", wallet}, {"tokenId", tokenId}});
}

void APIService::ResourceUseTx(int tokenId, const std::string& txHash) {
  Post("/land/resource/use/tx", {{"tokenId", tokenId}, {"txHash", txHash}});
}

void APIService::GetDragoLairList() { Post("/drago/lair/list"); }

void APIService::JoinDragoLair(const std::string& dragoId) {
  Post("/drago/lair/join", {{"dragoId", dragoId}});
}

void APIService::LeaveDragoLair(const std::string& dragoId) {
  Post("/drago/lair/leave", {{"dragoId", dragoId}});
}

void APIService::GetDragoInfo(const std::string& dragoId) {
  Post("/drago/info", {{"dragoId", dragoId}});
}

void APIService::DragoDefenseIn(const std::string& dragoId) {
  Post("/drago/lair/defense/in", {{"dragoId", dragoId}});
}

void APIService::DragoDefenseOut(const std::string& dragoId) {
  Post("/drago/lair/defense/out", {{"dragoId", dragoId}});
}

void APIService::DragoFusion(const std::string& dragoId) {
  Post("/drago/fusion", {{"dragoId", dragoId}});
}

}  // namespace ostravel
