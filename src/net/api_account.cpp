#include "net/api_account.h"

#include "services/version_info.h"
#include "state/data_manager.h"

namespace ostravel::APIService {

Query Connect() { return SendQuery("/auth/connect", {{"deviceInfo", Data()->deviceInfo}}); }

Mutation SetDeviceInfo() {
  return SendMutation("/auth/setDeviceInfo", {{"deviceInfo", Data()->deviceInfo}},
                      cRequest::kRepeatable);
}

Mutation CaptchaConfirm(const std::string& value) {
  return SendMutation("/auth/captcha/confirm", {{"value", value}});
}

Mutation SocialLogin(const std::string& authType, const std::string& token) {
  return SendMutation(
      "/auth/login",
      {{"authType", authType}, {"token", token}, {"deviceInfo", Data()->deviceInfo}});
}

Mutation EmailLogin(const std::string& email, const std::string& password) {
  return SendMutation("/auth/login", {{"authType", "email"},
                                      {"email", email},
                                      {"password", password},
                                      {"deviceInfo", Data()->deviceInfo}});
}

Mutation Login(const std::string& authType, const std::string& userKey) {
  return SendMutation("/auth/login", {{"authType", authType},
                                      {"userKey", userKey},
                                      {"version", 2},
                                      {"deviceInfo", Data()->deviceInfo}});
}

Mutation Join(const std::string& authType, const std::string& userKey,
              const std::string& password) {
  return SendMutation("/auth/join", {{"authType", authType},
                                     {"userKey", userKey},
                                     {"password", password},
                                     {"deviceInfo", Data()->deviceInfo}});
}

Mutation EmailJoin(const std::string& email, const std::string& password) {
  return SendMutation("/auth/join", {{"authType", "email"},
                                     {"email", email},
                                     {"password", password},
                                     {"version", 2},
                                     {"deviceInfo", Data()->deviceInfo}});
}

Mutation EmailVerifyResend(const std::string& email) {
  return SendMutation("/auth/verify/resend",
                      {{"email", email}, {"deviceInfo", Data()->deviceInfo}});
}

Mutation SocialLink(const std::string& authType, const std::string& token) {
  return SendMutation(
      "/auth/link", {{"authType", authType}, {"token", token}, {"deviceInfo", Data()->deviceInfo}});
}

Query CheckVersion(const std::string& platform) {
  return SendQuery(
      "/auth/check/version",
      {{"platform", platform}, {"version", Data()->version->client}, {"buildType", Data()->build}});
}

Mutation DeleteAccount() { return SendMutation("/auth/delete"); }

Mutation CallbackItemUpdate(const std::string& url, int itemCode, int amount) {
  return SendMutation(
      "/auth/analytics",
      {{"url", url}, {"param", std::to_string(itemCode) + "|" + std::to_string(amount)}},
      cRequest::kRepeatable);
}

Query GetOption() { return SendQuery("/kingdom/option/get"); }

Mutation SetOption(bool push, bool push_war, bool gift) {
  return SendMutation(
      "/kingdom/option/set",
      {{"push", push ? 1 : 0}, {"push_war", push_war ? 1 : 0}, {"gift", gift ? 1 : 0}},
      cRequest::kRepeatable);
}

Mutation ClaimCoupon(const std::string& coupon) {
  return SendMutation("/kingdom/coupon/claim", {{"coupon", coupon}});
}

Mutation Review() { return SendMutation("/kingdom/review", {}, cRequest::kRepeatable); }

Mutation Suggest(const std::string& content) {
  return SendMutation("/kingdom/suggest", {{"content", content}});
}

void LogCrash(const std::string&) {}

}  // namespace ostravel::APIService
