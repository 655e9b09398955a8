// A row for friends who help in the city or are on their way; a tap shows their troops.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class NodeProfileImg;

class NodeSupportMarch : public ItemOf<MarchObject> {
 public:
  Ptr<Node> goLower;
  Ptr<ListView> lstTroop;
  Ptr<NodeProfileImg> nodeProfileImg;
  Ptr<Text> txtName, txtTroop, txtArrival;
  Ptr<Node> btnReturn;
  Ptr<Slider> barArrival;
  Ptr<Node> imgFold;

  void SetData(const Ref<Record>& record) override;
  void Select() override;
  void Start() override;
  void Render() override;

 private:
  void Tick();
  void OnClickReturn();
  bool open = false;
};

}  // namespace ostravel
