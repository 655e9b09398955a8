// The mail box: letters and reports by category, and the open letter.
#pragma once

#include "state/social_records.h"
#include "ui/popup.h"

namespace ostravel {

class ListView;
class PanelMailMain;

class PopupMail : public MainPopup {
 public:
  List<Ref<MailData>> mailList;  // in the list
  Ptr<ListView> lstMail, lstTab;
  Ptr<Node> btnReadAll, btnDeleteAll, btnTranslate, btnWrite, btnReply, btnDelete, btnReport,
      btnShare, goNoMail;
  Ptr<PanelMailMain> panelMailMain;
  Ptr<Text> txtNoneMail, txtTranslate, txtReadAll;
  Ptr<Image> imgReadAll;
  int selectedMailIdx = -1;
  bool isTranslated = false;
  Ref<MailData> currentMailData;  // the last opened mail
  bool isWaitNewMail = false;     // the list will be refetched soon
  bool isWaitMailList = false;    // the list is being fetched
  // The open letter is stale, and is refetched if it is still in the list.
  bool isOld = false;

  void Start() override;
  void OnTab();
  void OnSelect();
  void SelectFirst();
  void ShowMail(const Ref<MailData>& mail, bool translated);
  void RefetchLetter();
  void OnAll();  // selects all, or none if all are selected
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

  void SelectSuggestedTabIfNone(const JSONObject& json);
  void OnMailList(const JSONObject& json);
  void ScheduleListRetry();
  void OnListRefetched();
  void AllowRefetch() { isWaitMailList = false; }
  void OnMailRead(const JSONObject& json, const Ref<cRequest>& request);
  void OnLetterRefused(const JSONObject& json, const Ref<cRequest>& request);
  void OnMailDelete(const JSONObject& json);
  void OnTranslateMail(const JSONObject& json);
  void ToastReportedAndRefetch();
  void OnClaimed(const JSONObject& json);  // shows the gains
  void OnMailNew();
  void OnMailNewV2();
  void RefetchIfOtherCategory(const JSONObject&, const Ref<cRequest>& request);
  void OnResync() override;
  void RefetchUnlessPending();

  int SelectedCategory() const;
  std::string SelectedMailId() const;
  int IndexOfMail(const std::string& id) const;
  void FetchList();
  void FetchLetter(const std::string& id, float contentAlpha);
  void Renew();
  void ClearLetterPanel();
  void RemoveMailsAndSelectFirst(const List<std::string>& gone);
  void ShowButtons();
  void ShowButtonsForAll();
  void LoadMailsWithoutBlockedSenders();
  bool IsSelectedLetterLoaded() const;
};

}  // namespace ostravel
