// Addresses of the web in what players and notices write, and texts that open in a window.
#pragma once

#include "ui/popup.h"

namespace ostravel {

struct WebLink {
  static List<std::string> In(const std::string& text);
  static bool Is(const std::string& address);    // http or https
  static void Open(const std::string& address);  // opens web addresses only
};

// The window that shows a long text whole, with links to open and words to copy.
class TextWindow {
 public:
  virtual ~TextWindow() = default;
  virtual void SetInfo(const std::string& text, const std::string& kingdomId,
                       const std::string& param) = 0;
};

// A tap on the label of this object opens its text in the TextWindow.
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
