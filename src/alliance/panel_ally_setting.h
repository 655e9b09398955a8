// Settings of the alliance: name, texts, language, who may join, and the welcome text.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class NodeAllianceFlag;

class PanelAllySetting : public UI {
 public:
  Ptr<Text> txtTag, txtName, txtDesc, txtCondition, txtLanguage, txtNft;
  Ptr<Node> btnTag, btnName, btnDesc, btnCondition, btnLanguage, btnDisband, btnEditWelcome, btnNft,
      btnMark;
  Ptr<NodeAllianceFlag> nodeFlag;
  Ref<AllianceInfoData> myAllianceInfo;
  int selectedIdx = 0;

  void SetFlag(const Ref<AllianceFlagData>& flag);
  void Start() override;
  void Render() override;

 private:
  void OnClickMark();
  void OnClickLanguage();
  void ChooseNftCollectionForPortraitBonus();
  void OnClickDisband();
  void Change(const std::function<APIService::Mutation()>& what);
  void ShowCurrentSettings();
  void CloseAllianceWindow();
  void FetchAlliance();
};

class PopupEditWelcome : public BackPopup {
 public:
  Ptr<Node> btnSend;
  Ptr<Input> txtContent;
  Ptr<Text> txtNum;
  int numMax = 3000;
  void Start() override;
  void NoAniHide() override;

 private:
  std::string saved;
  void ShowTextLength();
  void FillWelcomeTextIfEmpty(const JSONObject& json);
  void OnResync() override {}  // keeps the player's text
};

}  // namespace ostravel
