// Goods, gifts, news and invitations: what letters bring besides reports.
#pragma once

#include "cards/node_drago.h"
#include "social/mail_rows.h"
#include "social/panel_mail_part.h"

namespace ostravel {

// What came home, what enemies took away, or what a scout has seen in somebody's stores.
class PanelMailResource : public PanelMailPart {
 public:
  Ptr<Text> txtTitle;
  List<Ptr<UIResource>> uiResources;
  void Render() override;
};

class PanelMailToken : public PanelMailPart {
 public:
  Ptr<Text> txtToken;
  void Render() override;
};

class PanelMailItem : public PanelMailPart {
 public:
  Ptr<ListView> lstItem;
  void Render() override;
};

class PanelMailPackagePurchase : public PanelMailPart {
 public:
  Ptr<Text> txtContent;
  void Render() override;
};

// A gift to take. When the player has taken it, the mail box shows the letter anew.
class PanelMailClaimItems : public PanelMailPart {
 public:
  Ptr<ListView> lstItems;
  Ptr<Node> btnClaim, goClaimed;
  Ptr<Text> txtTitle;
  void Start() override;
  void Render() override;

 private:
  void OnClickClaim();
};

class PanelMailAllianceInvite : public PanelMailPart {
 public:
  struct Status {
    static constexpr int open = 0, accepted = 1, declined = 2;
  };
  Ptr<NodeAllianceFlag> nodeFlag;
  Ptr<Text> txtInfo;
  Ptr<Node> btnAccept, btnDecline, nodeAction, nodeAccepted, nodeDeclined;
  void Start() override;
  void Render() override;

 private:
  void Accept();
  void Decline();
  void OnAnswer(const JSONObject& json);
};

class PanelMailEventReward : public PanelMailPart {
 public:
  Ptr<Text> txtContent;
  void Render() override;
};

class PanelMailMintNFT : public PanelMailPart {
 public:
  Ptr<Text> txtContent;
  void Render() override;
};

class PanelMailUseNFT : public PanelMailPart {
 public:
  Ptr<Text> txtContent;
  void Render() override;
};

// What a lord has learned from a battle, and how far it is to the next level.
class PanelMailXp : public PanelMailPart {
 public:
  Ptr<Node> imgLevelup;
  Ptr<Text> txtLordLevel, txtExp, txtGetExp;
  Ptr<Slider> slExp;
  void Render() override;

 protected:
  // `begin` and `end`: the experience at which this level and the next one begin.
  void ShowProgress(int xp, int begin, int end);
  void ShowFull();
};

class PanelMailDragoXp : public PanelMailXp {
 public:
  Ptr<NodeDrago> nodeDrago;
  void Render() override;
};

class PanelMailNotice : public PanelMailPart {
 public:
  Ptr<Image> imgBackground;
  Ptr<Node> btnConfirm;
  Ptr<Text> txtContent, txtConfirm;
  bool isTranslated = false;
  void Start() override;
  void Render() override;

 private:
  void OnClickConfirm();
};

// A picture from the web, with a way to the page behind it.
class PanelMailImage : public PanelMailPart {
 public:
  Ptr<Image> imgImage;
  Ptr<Node> panelAction;
  void Wake() override { SetVisible(imgImage, false); }
  void Start() override;
  void Render() override;

 private:
  void OnImage();
};

class PanelMailSearchResult : public PanelMailPart {
 public:
  Ptr<ListView> lstSearchResult;
  void Render() override;
};

class PanelMailCvcResult : public PanelMailPart {
 public:
  Ptr<ListView> lstCvcResult;
  void Render() override;
};

}  // namespace ostravel
