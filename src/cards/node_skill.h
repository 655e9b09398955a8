// A skill of the lord: its icon, and the time until it can be used again.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class NodeSkill : public ItemOf<SkillData> {
 public:
  Ptr<Image> imgSkill, imgSkillCooltime, imgLevel;
  Ptr<Text> txtCooltime;
  Ptr<Node> useAnimation;
  Ref<JDASkill> jdSkill;

  void SetData(const Ref<Record>& record) override;
  bool Filter(const std::any& kind) override;  // 1: skills for the own kingdom; 2: curses
  void Start() override;
  void Render() override;

 private:
  void Tick();
};

}  // namespace ostravel
