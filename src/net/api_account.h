// Requests about the login, the account and the device. `net/api.h` tells what they have in common.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

Sent Connect();
Sent SetDeviceInfo();
Sent CaptchaConfirm(const std::string& value);
Sent SocialLogin(const std::string& authType, const std::string& token);
Sent EmailLogin(const std::string& email, const std::string& password);
Sent Login(const std::string& authType, const std::string& userKey);
Sent Join(const std::string& authType, const std::string& userKey, const std::string& password);
Sent EmailJoin(const std::string& email, const std::string& password);
Sent EmailVerifyResend(const std::string& email);
Sent SocialLink(const std::string& authType, const std::string& token);
Sent CheckVersion(const std::string& platform);
Sent DeleteAccount();
Sent CallbackItemUpdate(const std::string& url, int itemCode, int amount);
Sent GetOption();
Sent SetOption(bool push, bool push_war, bool gift);
Sent ClaimCoupon(const std::string& coupon);
Sent Review();
Sent Suggest(const std::string& content);
// Errors are only logged on the device.
void LogCrash(const std::string& log);

}  // namespace ostravel::APIService
