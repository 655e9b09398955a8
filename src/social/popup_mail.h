// The mail box: letters and reports by their kind, and the mail that is being read.
#pragma once

#include "state/social_records.h"
#include "ui/popup.h"

namespace ostravel {

class ListView;
class PanelMailMain;

class PopupMail : public MainPopup {
 public:
  List<Ref<MailData>> mailList;  // what the list shows
  Ptr<ListView> lstMail, lstTab;
  Ptr<Node> btnReadAll, btnDeleteAll, btnTranslate, btnWrite, btnReply, btnDelete, btnReport,
      btnShare, goNoMail;
  Ptr<PanelMailMain> panelMailMain;
  Ptr<Text> txtNoneMail, txtTranslate, txtReadAll;
  Ptr<Image> imgReadAll;
  int selectedMailIdx = -1;
  bool isTranslated = false;
  Ref<MailData> currentMailData;  // the mail that was read last
  bool isWaitNewMail = false;     // a new mail has come: the list will be asked for soon
  bool isWaitMailList = false;    // the list has been asked for
  // The open letter shows old data, and is read again if the list still has it.
  bool isOld = false;

  void Start() override;
  void OnTab();
  void OnSelect();
  void SelectFirst();
  void ShowMail(const Ref<MailData>& mail, bool translated);
  void ReadAgain();
  void OnAll();  // marks all, or none when all are marked
  bool GetCurrentCheck() const;
  static int GetMailCategory(int tab) { return tab; }

 private:
  void OnDelete();
  void OnDeleteAll();
  void OnReadAll();
  void OnReply();
  void OnTranslate();
  void OnReport();
  void OnShare();

  void OnMailListCheck(const JSONObject& json);
  void OnMailList(const JSONObject& json);
  void OnMailRenewed(const JSONObject& json);
  void OnMailRead(const JSONObject& json);
  void OnMailDelete(const JSONObject& json);
  void OnTranslateMail(const JSONObject& json);
  void OnReported(const JSONObject& json);
  void OnMailsChanged(const JSONObject& json);
  void OnClaimed(const JSONObject& json);  // shows what came
  void OnMailNew();
  void OnMailNewV2();
  void OnList();
  void OnResync() override;
  void AskForNews();

  int Tab() const;
  std::string Chosen() const;
  int PlaceOf(const std::string& id) const;
  void AskList();
  void AskLetter(const std::string& id, float alpha);
  void Renew();
  void Forget();
  void Drop(const List<std::string>& gone);
  void ShowButtons();
  void ShowForAll();
  void TakeMails();
  bool IsReading() const;
};

}  // namespace ostravel
