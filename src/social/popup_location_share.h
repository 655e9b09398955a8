// Tells others in the chat about a place on the map.
#pragma once

#include "state/social_records.h"
#include "ui/popup.h"

namespace ostravel {

class ListView;

class PopupLocationShare : public BackPopup {
 public:
  Ptr<ListView> lstChannels;
  Ptr<Node> btnShare;
  List<Ref<ChannelData>> data;
  int selectedIdx = -1;
  std::string strName;  // what stands there, as the chat's rows read it
  List<int> loc;        // world, x, y

  void SetInfo(const Ref<FieldObject>& fo);
  void Start() override;

 private:
  void OnChatChannels(const JSONObject& json);
  void OnSelect();
  void OnClickShare();
};

}  // namespace ostravel
