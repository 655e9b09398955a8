// A plain row for a mail with marks for favourites and selection, and a window for a single letter.
#pragma once

#include "state/social_records.h"
#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class UIMailboxItem : public ItemOf<MailData> {
 public:
  Ptr<Node> goNew, imgCheck, btnCheck, btnRead, btnBookmark;
  Ptr<Image> imgBookmark;
  Ptr<Text> txtSubject, txtContent;
  bool Filter(const std::any& category) override;
  void Start() override;
  void Render() override;
};

class UIMailNormalDetail : public BackPopup {
 public:
  Ref<MailData> data;
  Ptr<Text> txtContent;
  void Set(const Ref<MailData>& mail);
};

}  // namespace ostravel
