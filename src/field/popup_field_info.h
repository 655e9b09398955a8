// A window about a place on the map.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PanelLocationInfo;

class PopupFieldInfo : public MainPopup, public FocusPopup {
 public:
  Ptr<PanelLocationInfo> panelLocation;
  Ptr<Node> panelResource, panelEmpty, panelOccupy;
  Ref<FieldObject> obj;
  Ptr<Text> txtResourceTotal, txtResourceRemain, txtResourceTitle, txtTotalCount, txtPos;
  Ptr<Image> imgResourceIcon;
  Ptr<Node> goNoTroops, btnOk, goScrollView;

  void Set(const Ref<FieldObject>& object);
  int GetMarchTotal() const;
  void Start() override;
  void Render() override;
  void Hide() override;

 private:
  void OnFieldObjectInfo(const JSONObject& json);
  void CloseIfGone(const JSONObject& json);
  void UpdateFromMap();
  void RefetchIfNotOnMap();
  List<Ref<TroopsData>> datas;
};

}  // namespace ostravel
