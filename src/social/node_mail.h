// A row for a mail in the mail box.
#pragma once

#include "cards/node_alliance_flag.h"
#include "cards/node_profile_img.h"
#include "state/social_records.h"

namespace ostravel {

class NodeMail : public ItemOf<MailData> {
 public:
  Ptr<Text> txtTitle, txtContent, txtTime;
  Ptr<Image> imgSelected, imgDot, imgIcon, imgLine;
  Ptr<NodeProfileImg> nodeProfileImg;
  Ptr<NodeAllianceFlag> nodeAllyFlag;

  void Start() override;
  void Render() override;
  // For lists with all mails: the mail box itself loads one category at a time.
  bool Filter(const std::any& category) override;
  void Select() override;  // opens the mail, which marks it as read

 private:
  void OnClickProfile();
  void RenderPicture();
};

}  // namespace ostravel
