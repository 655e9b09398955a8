#include "net/api_service.h"
#include "services/version_info.h"
#include "state/data_manager.h"

namespace ostravel {

void APIService::Connect() {
  Post("/auth/connect", {{"deviceInfo", DataManager::instance->deviceInfo}});
}

void APIService::SetDeviceInfo() {
  Post("/auth/setDeviceInfo", {{"deviceInfo", DataManager::instance->deviceInfo}});
}

void APIService::CaptchaConfirm(const std::string& value) {
  Post("/auth/captcha/confirm", {{"value", value}});
}

void APIService::SocialLogin(const std::string& authType, const std::string& token) {
  Post("/auth/login", {{"authType", authType},
                       {"token", token},
                       {"deviceInfo", DataManager::instance->deviceInfo}});
}

void APIService::EmailLogin(const std::string& email, const std::string& password) {
  Post("/auth/login", {{"authType", "email"},
                       {"email", email},
                       {"password", password},
                       {"deviceInfo", DataManager::instance->deviceInfo}});
}

void APIService::Login(const std::string& authType, const std::string& userKey) {
  Post("/auth/login", {{"authType", authType},
                       {"userKey", userKey},
                       {"version", 2},
                       {"deviceInfo", DataManager::instance->deviceInfo}});
}

void APIService::Join(const std::string& authType, const std::string& userKey,
                      const std::string& password) {
  Post("/auth/join", {{"authType", authType},
                      {"userKey", userKey},
                      {"password", password},
                      {"deviceInfo", DataManager::instance->deviceInfo}});
}

void APIService::EmailJoin(const std::string& email, const std::string& password) {
  Post("/auth/join", {{"authType", "email"},
                      {"email", email},
                      {"password", password},
                      {"version", 2},
                      {"deviceInfo", DataManager::instance->deviceInfo}});
}

void APIService::EmailVerifyResend(const std::string& email) {
  Post("/auth/verify/resend",
       {{"email", email}, {"deviceInfo", DataManager::instance->deviceInfo}});
}

void APIService::SocialLink(const std::string& authType, const std::string& token) {
  Post("/auth/link", {{"authType", authType},
                      {"token", token},
                      {"deviceInfo", DataManager::instance->deviceInfo}});
}

void APIService::KlipLinkPrepare() { Post("/auth/klip/link/prepare"); }

void APIService::KlipLink(const std::string& requestKey) {
  Post("/auth/klip/link", {{"requestKey", requestKey}});
}

void APIService::WalletLink(const std::string& wallet) {
  Post("/auth/wallet/verify", {{"wallet", wallet}, {"platform", "android"}});
}

void APIService::GetWalletVerifyKey() { Post("/auth/wallet/verify/key"); }

void APIService::WalletCertify(const std::string& key, const std::string& id) {
  Post("/auth/wallet/certify", {{"signedKey", key}, {"verifyId", id}});
}

void APIService::GetWalletInfo() { Post("/auth/wallet/info"); }

void APIService::ChangeWalletNetwork(const std::string& strNetwork) {
  Post("/auth/wallet/network/change", {{"network", strNetwork}});
}

void APIService::CheckVersion(const std::string& platform) {
  Post("/auth/check/version", {{"platform", platform},
                               {"version", DataManager::instance->version->client},
                               {"buildType", DataManager::instance->build}});
}

void APIService::DeleteAccount() { Post("/auth/delete"); }

void APIService::CallbackItemUpdate(const std::string& url, int itemCode, int amount) {
  Post("/auth/analytics",
       {{"url", url}, {"param", std::to_string(itemCode) + "|" + std::to_string(amount)}});
}

}  // namespace ostravel
