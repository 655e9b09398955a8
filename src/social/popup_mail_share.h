// Shows a report to the alliance or to a friend, in the chat.
#pragma once

#include "profile/node_profile_img.h"
#include "state/social_records.h"
#include "ui/popup.h"

namespace ostravel {

class PopupMailShare : public BackPopup {
 public:
  Ptr<ListView> lstChannels;
  Ptr<Node> btnShare;
  List<Ref<ChannelData>> data;
  int selectedIdx = -1;
  std::string mailId, mailSubject;

  void SetInfo(const std::string& id, const std::string& subject);
  void Start() override;

 private:
  void OnChatChannels(const JSONObject& json);
  void OnSelect();
  void OnClickShare();
};

// A channel to choose, also where places are shared.
class NodeMailShare : public ItemOf<ChannelData> {
 public:
  Ptr<Text> txtName;
  Ptr<NodeProfileImg> nodeProfileImg;
  Ptr<Image> imgIcon;
  Ptr<Node> imgCheck;
  void Start() override;
  void Render() override;
};

}  // namespace ostravel
