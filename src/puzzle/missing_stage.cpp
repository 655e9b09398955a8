// What the stage's screen still lacks: each body moves to its own file when it is written.
#include "puzzle/boost_icon.h"
#include "puzzle/pv_panel_ui.h"

namespace ostravel {

// Gives the boost buttons, the monster's panel, the light of a hit and the combo word bodies
// without effect, so that a stage can call them in any order. Nothing is drawn or stored here, and
// the methods that return a value give a fixed one.
FIELDS(BoostIcon, UI, type, imgIcon, imgCheck, objIndicator, objPlus, objLock, txtCount)
FIELDS(PVPanelUI, UI, txtStage, txtMonsterName, txtHp, txtMatchDamageValue, txtTurn, txtLife,
       txtRegenTime, slRegenTime, imgBg, imgGauge, imgMonster, spineHit, panelBuff, panelNuff,
       imgBuff, imgNuff)
FIELDS(objHitLight, UI, spineAni)
FIELDS(ComboWord, UI, imgNum)

void BoostIcon::Start() {}
void BoostIcon::Render() {}
void BoostIcon::LockBoost() {}
void BoostIcon::UnLockBoost() {}
void BoostIcon::Check(bool) {}
void BoostIcon::ActivateBoost() {}
// The count is 0 for each type and Spend doesn't change it, so a caller sees no boost to use.
int BoostIcon::Count(BoostType) { return 0; }
void BoostIcon::Spend(BoostType) {}
const char* BoostIcon::NameOf(BoostType) { return ""; }

void PVPanelUI::Start() {}
void PVPanelUI::Enabled() {}
void PVPanelUI::Render() {}
void PVPanelUI::FixedFrame() {}
void PVPanelUI::HpReduce() {}
void PVPanelUI::CheckTurn() {}
void PVPanelUI::StartHitMoving() {}
void PVPanelUI::StartHitEffect() {}
std::string PVPanelUI::GetAttributeImg(int) { return {}; }
void objHitLight::Launch(Vec3, int) {}
void ComboWord::Show() {}
void ComboWord::OnFinished() {}

}  // namespace ostravel
