// What the pages of an alliance have in common.
#pragma once

#include "ui/ui.h"

namespace ostravel {

struct AlliancePage {
  static std::string NameOf(const std::string& tag, const std::string& name);  // "[TAG]Name"
  static bool IsOwn(const std::string& alliance);
  // The order of names in a list: capitals don't count, and letters with accents stand beside the
  // plain letters.
  static bool Before(const std::string& a, const std::string& b);
  static int Length(const std::string& text);  // as the server counts letters, in units of 16 bits
  static void ShowProfile(const std::string& kingdom);
  // What the player was writing in a window when he was led elsewhere, as by a broken line
  static List<std::string>& Draft(const std::string& window);
};

// The red number beside a menu entry, which tells of something new on its page.
class NewsCount {
 public:
  explicit NewsCount(int entry) : entry_(entry) {}
  bool Changes();  // since the last call

 private:
  int entry_, known_ = -1;
};

// The rules for an alliance's tag, name and texts. A dialog that asks for one stays open until the
// player's text fits.
struct AllianceTexts {
  static bool IsTag(const std::string& text);
  static bool IsName(const std::string& text);
  static bool IsDesc(const std::string& text);
  static void AskTag(const std::string& now, Callback<std::string> then, int price);
  static void AskName(const std::string& now, Callback<std::string> then, int price);
  static void AskDesc(const std::string& now, Callback<std::string> then);
};

}  // namespace ostravel
