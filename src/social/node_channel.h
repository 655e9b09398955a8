// A row for a channel.
#pragma once

#include "cards/node_alliance_flag.h"
#include "cards/node_profile_img.h"
#include "state/social_records.h"

namespace ostravel {

class NodeChannel : public ItemOf<ChannelData> {
 public:
  Ptr<Text> txtTitle, txtTime;
  Ptr<Node> imgSelected, goReddot;
  Ptr<Image> imgIcon;
  Ptr<NodeAllianceFlag> nodeFlag;
  Ptr<NodeProfileImg> nodeProfileImg;

  void Start() override;
  void Render() override;
  void checkTime();  // updates the time of the last message and the mark for unread ones
};

}  // namespace ostravel
