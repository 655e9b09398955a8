// Asks for a language: the game's, or the one that an alliance speaks.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class PopupSelectLanguage : public BackPopup {
 public:
  Ptr<ListView> lstLanguage;
  Ptr<Node> btnConfirm;
  bool includeAll = false;
  std::string defaultLangCode;

  // The action gets the chosen code, "all" among them where that is offered.
  void Set(Callback<std::string> h, const std::string& code, bool withAll);
  void Confirm();
  void Start() override;

 private:
  const List<std::string>& Names() const;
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
