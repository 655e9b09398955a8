// Shows something to others in the chat: the player chooses to whom.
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
  // What is said in the chosen channel.
  struct Line {
    int type;
    std::string text;
    Json param;
  };
  virtual Line Told() const = 0;

 private:
  void AskChannels();
  void OnChatNew();
  void OnChatChannels(const JSONObject& json);
  void OnSelect();
  void OnClickShare();
  void OnShared(const JSONObject& json);
  List<Ref<cRequest>> ResyncQueries() override;
  void OnResync() override;
  Line said;
  std::string where;  // the channel to which the player has sent it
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
