// Parts of letters besides reports: goods, gifts, notices and invitations.
#pragma once

#include "cards/node_drago.h"
#include "social/mail_rows.h"
#include "social/panel_mail_part.h"

namespace ostravel {

// Resources that were gathered, stolen or scouted.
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

// A gift to claim. After that, the mail box reloads the letter.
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
  void ReopenAndRefetchInvitation();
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

// The experience that a lord has gained in a battle, and his progress to the next level.
class PanelMailXp : public PanelMailPart {
 public:
  Ptr<Node> imgLevelup;
  Ptr<Text> txtLordLevel, txtExp, txtGetExp;
  Ptr<Slider> slExp;
  void Render() override;

 protected:
  // `begin` and `end`: experience at which this level and the next one begin.
  void ShowProgress(int xp, int levelStart, int levelEnd);
  void ShowMaxLevel();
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
  void RunNoticeCommand();
};

// A picture from the web, with a link.
class PanelMailImage : public PanelMailPart {
 public:
  Ptr<Image> imgImage;
  Ptr<Node> panelAction;
  void Wake() override { SetVisible(imgImage, false); }
  void Start() override;
  void Render() override;

 private:
  void ShrinkImageIfTooWide();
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
