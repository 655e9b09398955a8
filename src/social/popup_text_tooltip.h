// Shows a long text with its links, and buttons to copy, share, translate or report it.
#pragma once

#include "ui/link_text.h"
#include "ui/list_view.h"

namespace ostravel {

class PopupTextTooltip : public BackPopup, public TextWindow {
 public:
  Ptr<Text> txtTitle, txt, txtTranslate;
  Ptr<ListView> lstLinks;
  Ptr<Node> btnCopyAll, btnSnsShare, btnTranslate, btnReport;

  void SetInfo(const std::string& text, const std::string& kingdomId,
               const std::string& param) override;
  List<std::string> GetLinks() const;  // at most three
  void Start() override;

 private:
  void OnClickCopy();
  void OnClickSnsShare();
  void OnClickTranslate();
  void OnClickReport();
  void OnReport();
  void OnTranslateText(const JSONObject& json);
  void Show(const std::string& text, bool translated);
  bool isTranslated = false;
  std::string originalText, targetKingdomId, param;
};

}  // namespace ostravel
