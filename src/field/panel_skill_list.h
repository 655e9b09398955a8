// The lord's skills over the city or map: those for his own kingdom, or those against another one.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class PanelSkillList : public UI {
 public:
  Ptr<Text> txtTitle;
  Ptr<ListView> lstSkills;
  int type = 1;
  Ref<FieldObject> targetFo;

  void ShowSKills(int kind, const Ref<FieldObject>& target);
  void HideSKills();
  bool IsVisible() const { return node()->active(); }
  void Start() override;

 private:
  void OnSkillList(const JSONObject& json);
  void OnSelect();
  void CloseOnTapOutside();
};

}  // namespace ostravel
