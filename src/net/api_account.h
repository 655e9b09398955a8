// Requests about the login, the account and the device. `net/api.h` tells what they have in common.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

Query Connect();
Mutation SetDeviceInfo();
Mutation CaptchaConfirm(const std::string& value);
Mutation SocialLogin(const std::string& authType, const std::string& token);
Mutation EmailLogin(const std::string& email, const std::string& password);
Mutation Login(const std::string& authType, const std::string& userKey);
Mutation Join(const std::string& authType, const std::string& userKey, const std::string& password);
Mutation EmailJoin(const std::string& email, const std::string& password);
Mutation EmailVerifyResend(const std::string& email);
Mutation SocialLink(const std::string& authType, const std::string& token);
Query CheckVersion(const std::string& platform);
Mutation DeleteAccount();
Mutation CallbackItemUpdate(const std::string& url, int itemCode, int amount);
Query GetOption();
Mutation SetOption(bool push, bool push_war, bool gift);
Mutation ClaimCoupon(const std::string& coupon);
Mutation Review();
Mutation Suggest(const std::string& content);
// Errors are only logged on the device.
void LogCrash(const std::string& log);

}  // namespace ostravel::APIService
