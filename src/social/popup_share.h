// Base of windows that share something in a channel of the chat.
#pragma once

#include "cards/node_profile_img.h"
#include "state/social_records.h"
#include "ui/popup.h"

namespace ostravel {

class PopupShare : public BackPopup {
 public:
  Ptr<ListView> lstChannels;
  Ptr<Node> btnShare;
  List<Ref<ChannelData>> data;
  int selectedIdx = -1;

  void Start() override;

 protected:
  virtual bool Offers(const ChannelData&) const { return true; }
  // The message that is sent.
  struct Line {
    int type;
    std::string text;
    Json param;
  };
  virtual Line Message() const = 0;

 private:
  void OnChatNew();
  void OnChatChannels();
  void ScheduleChannelRetry();
  void OnSelect();
  void OnClickShare();
  List<APIService::Query> SendResyncQueries() override;
  void OnResync() override;
  Line said;
  std::string where;  // the channel to which it was sent
  Time since;
};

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
