// A row for a task of the player's troops: a march, a gathering, support, a rally, or healing.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class PopupMessage;

class NodeFieldTask : public ItemOf<TaskData> {
 public:
  Ptr<Node> btnFocus, btnSpeedUp, btnSpeedUpBySkill, btnReturn, btnHealing, bgQueue;
  Ptr<Image> imgGauge, imgIcon, imgResource, imgdrago;
  Ptr<Text> txtLocation, txtTime, txtHealingCount, txtQueue;
  float totalTaskTime = 0;

  Ref<MarchObject> GetMarchObject() const;  // null if the map doesn't know the march
  void ShowQueueNumber(const std::string& text);  // "" for a row without a number
  void SetData(const Ref<Record>& record) override;
  void Start() override;
  void Render() override;

 private:
  void UpdateTime();
  void SetHeal();
  bool AreAllTroopsHealed() const;
  void RenderIcon();
  void RenderMarchIcon();
  void ShowSpeedUp(bool show);
  void ShowResourceIcon(int kind);
  void UpdateProgressBar();
  Sequence ShowMarchMenu(std::string moId);
  void OnClickFocus();
  void OnClickSpeedUp();
  void OnClickSpeedUpBySkill();
  void OnClickReturn();
  void OnClickHealing();
  void CloseWhenTaskMovesOn(const Ptr<PopupMessage>& question);
  void OnSkillCheck(const JSONObject& json);
  void OnRecover();
  std::string MoId(const char* key = "moId") const;
  bool onMap = false;  // whether the march was known when the row's picture was chosen
  std::string asked;   // the march whose skill is being checked
};

}  // namespace ostravel
