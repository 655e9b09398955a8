// Asks for a language: that of the game, or that of an alliance.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

// Each language is called as its speakers do, and "all" as the player does.
std::string LanguageName(const std::string& code);

class PopupSelectLanguage : public BackPopup {
 public:
  Ptr<ListView> lstLanguage;
  Ptr<Node> btnConfirm;
  bool includeAll = false;
  std::string defaultLangCode;

  // The action gets the code of the chosen language, or "all", which players can choose where
  // `withAll` is set.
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
