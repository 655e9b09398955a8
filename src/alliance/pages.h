// Shared by the pages of an alliance.
#pragma once

#include "ui/ui.h"

namespace ostravel {

struct AlliancePage {
  static std::string NameOf(const std::string& tag, const std::string& name);  // "[TAG]Name"
  static bool IsOwn(const std::string& allianceId);
  // Compares names for sorting: ignores case, and sorts letters with accents beside the plain ones.
  static bool SortsBefore(const std::string& a, const std::string& b);
  static int Utf16Length(const std::string& text);  // in UTF-16 units, as the server counts
  static void ShowProfile(const std::string& kingdom);
  // Drafts of a window, kept when the player leaves it for any reason.
  static List<std::string>& DraftFor(const std::string& window);
};

// The red number beside a menu entry.
class DotNumber {
 public:
  explicit DotNumber(int entry) : entry_(entry) {}
  bool ConsumeChange();  // true if it has changed since the last call

 private:
  int entry_, known_ = -1;
};

// The rules for an alliance's tag, name and texts. The dialogs stay open until the text is valid.
struct AllianceTexts {
  static bool CheckTagOrShowError(const std::string& text);
  static bool CheckNameOrShowError(const std::string& text);
  static bool CheckDescriptionLength(const std::string& text);
  static void EditTag(const std::string& now, Callback<std::string> then, int price);
  static void EditName(const std::string& now, Callback<std::string> then, int price);
  static void EditDescription(const std::string& now, Callback<std::string> then);
};

}  // namespace ostravel
