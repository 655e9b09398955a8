// Texts for the first screens, before a language table is loaded. The game's own texts come from
// assets/text.
#pragma once

namespace ostravel {

struct StringTable {
  static constexpr const char *RESUME = "Resume", *CONFIRM = "Confirm", *CANCEL = "Cancel",
                              *END = "Quit", *NOT_USE_INPUT = "Includes inappropriate words.",
                              *INPUT_MAX = "제한 글자를 초과한 내용은 삭제됩니다.",
                              *INPUT_MIN = "Please enter at least 1 character.",
                              *VIEW_AD = "View AD", *PLEASE_INPUT_NAME = "Please input your name.",
                              *CONNECTING = "Connecting...", *CHANGE_NICK = "Change Nickname.",
                              *NEED_WEEK_TIME = "The nick can be changed once a week.",
                              *FAIL_TO_CHANGE_NICK = "Rename failed.",
                              *ALREADY_EXIST_NICK = "The same nick already exists.",
                              *GOOGLE_CONNECT = "Connect", *FAIL_TO_BUY = "Purchase failed.",
                              *FAIL_TO_AD = "Fail to load Ads. Please try later.",
                              *LACK_ENERGY = "It lacks energy. Do you want to charge?",
                              *LACK_COIN = "Not enough coins. Do you want to buy?",
                              *CHARGE_FROM_AD = "Coin charged.", *BUY_COMPLETE = "Buy completed.",
                              *BUY_FAIL = "Buy failed.";
};

}  // namespace ostravel
