// A whole letter: title, text, and the parts of a report.
#pragma once

#include "social/panel_mail_part.h"

namespace ostravel {

class PanelMailTitle : public UI {
 public:
  Ref<MailData> data;
  bool isTranslated = false, isShare = false;
  Ptr<Text> txtTitle, txtSubtitle, txtTime, txtLocation;
  Ptr<Image> imgBg, imgMail, imgIcon;
  Ptr<Node> btnFavorite, goStar;

  void SetData(const Ref<MailData>& mail, bool translated, bool share);
  void Start() override;
  void Render() override;

 private:
  void OnClickFavorite();
  void UndoFavorite();
  void FitHeightToText();
  List<int> GetLocation() const;
};

class PanelMailContent : public UI {
 public:
  Ref<MailData> data;
  bool isTranslated = false;
  Ptr<Text> txtContent;

  void SetData(const Ref<MailData>& mail, bool translated);
  void Render() override;
};

class PanelMailMain : public UI {
 public:
  Ptr<Node> contents;
  Ref<MailData> currentMailData;
  bool isTranslated = false;
  bool share = false;  // another player's mail, which can't be saved

  void SetMail(const Ref<MailData>& mail, bool translated, bool shared);
  void ShowMail(const Ref<MailData>& mail, bool translated);
  void ClearContents();

 private:
  void CreateTitle(const Ref<MailData>& mail, bool translated);
  void CreateContent(const Ref<MailData>& mail, bool translated);
  void RenderParts(const Ref<MailData>& mail, bool translated);
  void CreatePart(const std::string& id, const Ref<MailParam>& param);
  void ResetContents();
  template <class T>
  Ptr<T> InstantPart(const std::string& templateName);
};

// Parts without any data.
class PanelMailConfirm : public PanelMailPart {};
class PanelMailFailDsaMine : public PanelMailPart {};

}  // namespace ostravel
