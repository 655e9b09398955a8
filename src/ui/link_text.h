// Addresses of the web in what players and notices write, and texts that open in a window.
#pragma once

#include "ui/popup.h"

namespace ostravel {

struct WebLink {
  static List<std::string> In(const std::string& text);
  static bool Is(const std::string& address);    // http or https
  static void Open(const std::string& address);  // does nothing with any other
};

// The window that shows a text whole, with what can be done about it.
class TextWindow {
 public:
  virtual ~TextWindow() = default;
  virtual void SetInfo(const std::string& text, const std::string& kingdomId,
                       const std::string& param) = 0;
};

// Makes the label on its object open in that window.
class LinkText : public UI {
 public:
  Ptr<Text> text;
  std::string targetKingdomId, param;
  void SetInfo(const std::string& kingdomId, const std::string& parameter);
  void Start() override;

 private:
  void Open();
};

}  // namespace ostravel
