'use strict';
// Requests that start, join and cancel rallies.
const { refuse } = require('../services/refuse');
const { countTroops } = require('../state/map_codes');
const { MarchType, MarchState, RallyTime } = require('../content/codes');
const { refundAndMailRallyMembers } = require('./failed_marches');
const rallies = require('./rallies');
const { requireTarget, marchTypeFor, codeForWrongMarchType, requireAttackable } = require('./targets');
const {
  rallyLimit,
  requireTroops,
  requireAndGetRestingDragon,
  requireFreeMarch,
  dropShieldAndTakePoints,
} = require('./setting_out');

const requireRally = ({ land }, ask) => {
  const rally = land.marchControl.findMarch(ask.rallyMoId);
  if (!rally?.isRally) throw refuse('cant_find');
  return rally;
};

const requireOwnWaitingRally = (kingdom, ask) => {
  const rally = requireRally(kingdom, ask);
  if (rally.kingdomId !== kingdom._id) throw refuse('cant_find');
  if (rally.state !== MarchState.rally) throw refuse('rally_left');
  return rally;
};

module.exports = {
  requireRally,

  '/field/rally/start'({ kingdom, ask }) {
    const target = requireTarget(kingdom, ask);
    const { marchType } = ask;
    const { marchControl } = kingdom.land;
    if (!kingdom.allianceId) throw refuse('not_in_alliance');
    if (![MarchType.attack_monster, MarchType.battle].includes(marchType)) throw refuse('cant_attack');
    if (marchType !== marchTypeFor(kingdom, target))
      throw refuse(codeForWrongMarchType(kingdom, target, marchType));
    if (!Object.values(RallyTime).includes(ask.rallyTime)) throw refuse('wrong_amount');
    const troops = requireTroops(kingdom, ask, marchType === MarchType.attack_monster);
    const dragonPart = requireAndGetRestingDragon(kingdom, ask);
    requireFreeMarch(kingdom);
    if (marchType === MarchType.battle) requireAttackable(kingdom, target);
    const rally = rallies.startRally(marchControl, kingdom, {
      marchType,
      target,
      troops,
      paid: { points: dropShieldAndTakePoints(kingdom, target, marchType) },
      ...dragonPart,
      minutes: ask.rallyTime,
      message: ask.message || '',
      most: rallyLimit(kingdom),
    });
    rallies.sendNeighboursToRally(marchControl, rally);
    return { mo: rally };
  },

  '/field/rally/join'({ kingdom, ask }) {
    const rally = requireRally(kingdom, ask);
    const { marchControl } = kingdom.land;
    if (!kingdom.allianceId || rally.allianceId !== kingdom.allianceId) throw refuse('cant_find');
    if (rally.state !== MarchState.rally) throw refuse('rally_left');
    if (marchControl.rallyMarches(rally).some(({ kingdomId }) => kingdomId === kingdom._id))
      throw refuse('in_rally');
    const troops = requireTroops(kingdom, ask, rally.marchType === MarchType.attack_monster);
    if (marchControl.rallyTroopCount(rally) + countTroops(troops) > marchControl.orderOf(rally).most)
      throw refuse('exceed_room');
    const dragonPart = requireAndGetRestingDragon(kingdom, ask);
    requireFreeMarch(kingdom);
    const target = marchControl.targetOf(rally);
    if (rally.marchType === MarchType.battle) requireAttackable(kingdom, target, true);
    const paid = { points: dropShieldAndTakePoints(kingdom, target, rally.marchType) };
    return { mo: rallies.sendToRally(marchControl, kingdom, rally, { troops, paid, ...dragonPart }) };
  },

  '/field/rally/cancel'({ kingdom, ask }) {
    const { marchControl } = kingdom.land;
    const rally = requireOwnWaitingRally(kingdom, ask);
    refundAndMailRallyMembers(marchControl, rally);
    marchControl.recall(rally);
    return {};
  },
  '/field/rally/dismiss'({ kingdom, ask }) {
    const rally = requireOwnWaitingRally(kingdom, ask);
    const { marchControl } = kingdom.land;
    const member = marchControl
      .rallyMarches(rally)
      .slice(1)
      .find(({ _id }) => _id === ask.moId);
    if (!member) throw refuse('cant_find');
    marchControl.recall(member, 'march_home_sent', kingdom);
    return {};
  },
};
