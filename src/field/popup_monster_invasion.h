// Opens the monsters' fortress at a chosen level.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupMonsterInvasion : public BackPopup {
 public:
  Ptr<Node> objTitle, panelTime;
  Ptr<Text> txtTime;
  List<Ptr<Node>> btnLimit;  // easy, normal, hard

  void Set(const Ref<FieldObject>& fortress);
  void OnClickTest(int idx);
  void Start() override;
  void Render() override;

 private:
  Ref<FieldObject> obj;
};

}  // namespace ostravel
