// Parts of reports about monsters: a hunt, or an invasion.
#pragma once

#include "social/mail_sides.h"

namespace ostravel {

class PanelMailMonster : public PanelMailPart {
 public:
  Ptr<PanelMailKingdomSide> user;
  Ptr<PanelMailMonsterSide> monster;
  void Render() override;
};

class PanelMailMonsterInvasionWaveResult : public PanelMailPart {
 public:
  Ptr<PanelMailKingdomSide> user;
  Ptr<PanelMailInvationMonsterSide> monster;
  void Render() override;
};

class PanelMailMonsterInvasionResult : public PanelMailPart {
 public:
  Ptr<Text> txtMyRank, txtLevelOfDifficult, txtPoint, txtResult;
  void Render() override;
};

class PanelMailMonsterInvasionStart : public PanelMailPart {};  // the template has the whole text

}  // namespace ostravel
