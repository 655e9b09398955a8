#include "net/api_account.h"

#include "services/version_info.h"
#include "state/data_manager.h"

namespace ostravel::APIService {

Sent Connect() {
  return Post("/auth/connect", {{"deviceInfo", DataManager::instance->deviceInfo}});
}

Sent SetDeviceInfo() {
  return Post("/auth/setDeviceInfo", {{"deviceInfo", DataManager::instance->deviceInfo}});
}

Sent CaptchaConfirm(const std::string& value) {
  return Post("/auth/captcha/confirm", {{"value", value}});
}

Sent SocialLogin(const std::string& authType, const std::string& token) {
  return Post("/auth/login", {{"authType", authType},
                              {"token", token},
                              {"deviceInfo", DataManager::instance->deviceInfo}});
}

Sent EmailLogin(const std::string& email, const std::string& password) {
  return Post("/auth/login", {{"authType", "email"},
                              {"email", email},
                              {"password", password},
                              {"deviceInfo", DataManager::instance->deviceInfo}});
}

Sent Login(const std::string& authType, const std::string& userKey) {
  return Post("/auth/login", {{"authType", authType},
                              {"userKey", userKey},
                              {"version", 2},
                              {"deviceInfo", DataManager::instance->deviceInfo}});
}

Sent Join(const std::string& authType, const std::string& userKey, const std::string& password) {
  return Post("/auth/join", {{"authType", authType},
                             {"userKey", userKey},
                             {"password", password},
                             {"deviceInfo", DataManager::instance->deviceInfo}});
}

Sent EmailJoin(const std::string& email, const std::string& password) {
  return Post("/auth/join", {{"authType", "email"},
                             {"email", email},
                             {"password", password},
                             {"version", 2},
                             {"deviceInfo", DataManager::instance->deviceInfo}});
}

Sent EmailVerifyResend(const std::string& email) {
  return Order("/auth/verify/resend",
               {{"email", email}, {"deviceInfo", DataManager::instance->deviceInfo}});
}

Sent SocialLink(const std::string& authType, const std::string& token) {
  return Post("/auth/link", {{"authType", authType},
                             {"token", token},
                             {"deviceInfo", DataManager::instance->deviceInfo}});
}

Sent CheckVersion(const std::string& platform) {
  return Post("/auth/check/version", {{"platform", platform},
                                      {"version", DataManager::instance->version->client},
                                      {"buildType", DataManager::instance->build}});
}

Sent DeleteAccount() { return Post("/auth/delete"); }

Sent CallbackItemUpdate(const std::string& url, int itemCode, int amount) {
  return Post("/auth/analytics",
              {{"url", url}, {"param", std::to_string(itemCode) + "|" + std::to_string(amount)}});
}

Sent GetOption() { return Post("/kingdom/option/get"); }

Sent SetOption(bool push, bool push_war, bool gift) {
  return Post("/kingdom/option/set",
              {{"push", push ? 1 : 0}, {"push_war", push_war ? 1 : 0}, {"gift", gift ? 1 : 0}});
}

Sent ClaimCoupon(const std::string& coupon) {
  return Post("/kingdom/coupon/claim", {{"coupon", coupon}});
}

Sent Review() { return Post("/kingdom/review"); }

Sent Suggest(const std::string& content) {
  return Post("/kingdom/suggest", {{"content", content}});
}

void LogCrash(const std::string&) {}

}  // namespace ostravel::APIService
