#include "net/api_account.h"

#include "services/version_info.h"
#include "state/data_manager.h"

namespace ostravel::APIService {

Query Connect() { return PostQuery("/auth/connect", {{"deviceInfo", Data()->deviceInfo}}); }

Mutation SetDeviceInfo() {
  return PostMutation("/auth/setDeviceInfo", {{"deviceInfo", Data()->deviceInfo}},
                      cRequest::kRepeatable);
}

Mutation CaptchaConfirm(const std::string& value) {
  return PostMutation("/auth/captcha/confirm", {{"value", value}});
}

Mutation SocialLogin(const std::string& authType, const std::string& token) {
  return PostMutation(
      "/auth/login",
      {{"authType", authType}, {"token", token}, {"deviceInfo", Data()->deviceInfo}});
}

Mutation EmailLogin(const std::string& email, const std::string& password) {
  return PostMutation("/auth/login", {{"authType", "email"},
                                      {"email", email},
                                      {"password", password},
                                      {"deviceInfo", Data()->deviceInfo}});
}

Mutation Login(const std::string& authType, const std::string& userKey) {
  return PostMutation("/auth/login", {{"authType", authType},
                                      {"userKey", userKey},
                                      {"version", 2},
                                      {"deviceInfo", Data()->deviceInfo}});
}

Mutation Join(const std::string& authType, const std::string& userKey,
              const std::string& password) {
  return PostMutation("/auth/join", {{"authType", authType},
                                     {"userKey", userKey},
                                     {"password", password},
                                     {"deviceInfo", Data()->deviceInfo}});
}

Mutation EmailJoin(const std::string& email, const std::string& password) {
  return PostMutation("/auth/join", {{"authType", "email"},
                                     {"email", email},
                                     {"password", password},
                                     {"version", 2},
                                     {"deviceInfo", Data()->deviceInfo}});
}

Mutation EmailVerifyResend(const std::string& email) {
  return PostMutation("/auth/verify/resend",
                      {{"email", email}, {"deviceInfo", Data()->deviceInfo}});
}

Mutation SocialLink(const std::string& authType, const std::string& token) {
  return PostMutation(
      "/auth/link", {{"authType", authType}, {"token", token}, {"deviceInfo", Data()->deviceInfo}});
}

Query CheckVersion(const std::string& platform) {
  return PostQuery(
      "/auth/check/version",
      {{"platform", platform}, {"version", Data()->version->client}, {"buildType", Data()->build}});
}

Mutation DeleteAccount() { return PostMutation("/auth/delete"); }

Mutation CallbackItemUpdate(const std::string& url, int itemCode, int amount) {
  return PostMutation(
      "/auth/analytics",
      {{"url", url}, {"param", std::to_string(itemCode) + "|" + std::to_string(amount)}},
      cRequest::kRepeatable);
}

Query GetOption() { return PostQuery("/kingdom/option/get"); }

Mutation SetOption(bool push, bool push_war, bool gift) {
  return PostMutation(
      "/kingdom/option/set",
      {{"push", push ? 1 : 0}, {"push_war", push_war ? 1 : 0}, {"gift", gift ? 1 : 0}},
      cRequest::kRepeatable);
}

Mutation ClaimCoupon(const std::string& coupon) {
  return PostMutation("/kingdom/coupon/claim", {{"coupon", coupon}});
}

Mutation Review() { return PostMutation("/kingdom/review", {}, cRequest::kRepeatable); }

Mutation Suggest(const std::string& content) {
  return PostMutation("/kingdom/suggest", {{"content", content}});
}

void LogCrash(const std::string&) {}

}  // namespace ostravel::APIService
