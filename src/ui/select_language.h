// A window to choose the language of the game, or of an alliance.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

// The language's own name for itself; "all" is translated.
std::string LanguageName(const std::string& code);

class PopupSelectLanguage : public BackPopup {
 public:
  Ptr<ListView> lstLanguage;
  Ptr<Node> btnConfirm;
  bool includeAll = false;
  std::string defaultLangCode;

  // Calls `h` with the chosen code. With `withAll`, "all" can be chosen, too.
  void Set(Callback<std::string> h, const std::string& code, bool withAll);
  void Confirm();
  void Start() override;

 private:
  const List<std::string>& Codes() const;
  Callback<std::string> handler;
};

class NodeLanguage : public ItemOf<Value> {
 public:
  Ptr<Text> txtValue;
  Ptr<Image> imgSelected;
  void Render() override;
  void Start() override;
};

}  // namespace ostravel
