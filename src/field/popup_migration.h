// Moves the kingdom to another world for crystals, if its king and the rules allow.
#pragma once

#include "state/expiry.h"
#include "ui/popup.h"

namespace ostravel {

class NodeCondition;

struct CheckMigration : Record {
  int64_t limitPower = 0;
  bool hasKing = false;
  int needCrystal = 0;
  Ref<ostravel::condition> condition;
};

class PopupMigration : public BackPopup {
 public:
  Ptr<Node> goMain, btnDisable, btnMigration;
  Ptr<Text> txtLimitPower, txtNeedCrystal;
  List<Ptr<NodeCondition>> lstNodConditions;
  Ref<CheckMigration> data;
  int worldId = 0;

  void Set(int world) { worldId = world; }
  void Start() override;
  void Render() override;

 private:
  void OnCheckMigration(const JSONObject& json);
  void RefetchConditions();
  void OnClickMigration();

  Expiry healing;
};

}  // namespace ostravel
