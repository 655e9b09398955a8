// The ZOD in the wallet, and their exchange for DOV.
#pragma once

#include "ui/ui.h"

namespace ostravel {

class PanelNFTDST : public UI {
 public:
  Ptr<Text> txtHaveDst, txtGet;
  Ptr<Input> inputField;
  Ptr<Node> btnExchange, btnRefresh;
  std::string wallet;
  int64_t haveValue = 0, value = 0;  // whole ZOD

  void Start() override;
  void Enabled() override;
  void Disabled() override { HideAllLoading(); }

 private:
  void Load();
  void PreviewExchange();  // for the typed amount
  void OnBalance(const JSONObject& json);
  void AskToExchange();
};

}  // namespace ostravel
