// Finds web addresses in texts of players and notices, and opens texts in a window.
#pragma once

#include "ui/popup.h"

namespace ostravel {

struct WebLink {
  static List<std::string> In(const std::string& text);
  static bool Is(const std::string& address);    // http or https
  static void Open(const std::string& address);  // opens web addresses only
};

// Registers the window that shows a long text with its links.
class TextWindow {
 public:
  virtual ~TextWindow() = default;
  virtual void SetInfo(const std::string& text, const std::string& kingdomId,
                       const std::string& param) = 0;
};

// Opens the text of this object's label in the TextWindow when it is tapped.
class LinkText : public UI {
 public:
  Ptr<Text> text;
  std::string targetKingdomId, param;
  void SetInfo(const std::string& kingdomId, const std::string& parameter);
  void Start() override;

 private:
  void OpenTooltip();
};

}  // namespace ostravel
