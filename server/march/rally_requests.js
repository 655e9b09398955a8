'use strict';
// Rallies: friends gather at their leader's castle and march together.
const { refuse } = require('../services/refuse');
const { countTroops } = require('../state/map_codes');
const { MarchType, MarchState, RallyTime } = require('../content/codes');
const { explainCancel } = require('./in_vain');
const rallies = require('./rallies');
const { targetOf, purpose, hindrance } = require('./targets');
const { rallySize, troopsOf, dragonOf, checkLimit, prepareAttack } = require('./setting_out');

const rallyOf = ({ land }, ask) => {
  const rally = land.marshal.find(ask.rallyMoId);
  if (!rally?.isRally) throw refuse('cant_find');
  return rally;
};

const ledBy = (kingdom, ask) => {
  const rally = rallyOf(kingdom, ask);
  if (rally.kingdomId !== kingdom._id) throw refuse('cant_find');
  if (rally.state !== MarchState.rally) throw refuse('rally_left');
  return rally;
};

module.exports = {
  rallyOf,

  '/field/rally/start'({ kingdom, ask }) {
    const target = targetOf(kingdom, ask);
    const { marchType } = ask;
    const { marshal } = kingdom.land;
    if (!kingdom.allianceId) throw refuse('not_in_alliance');
    if (![MarchType.attack_monster, MarchType.battle].includes(marchType)) throw refuse('cant_attack');
    if (marchType !== purpose(kingdom, target)) throw refuse(hindrance(kingdom, target, marchType));
    if (!Object.values(RallyTime).includes(ask.rallyTime)) throw refuse('wrong_amount');
    const troops = troopsOf(kingdom, ask, marchType === MarchType.attack_monster);
    const more = dragonOf(kingdom, ask);
    checkLimit(kingdom);
    const rally = rallies.begin(marshal, kingdom, {
      marchType,
      target,
      troops,
      paid: { points: prepareAttack(kingdom, target, marchType) },
      ...more,
      minutes: ask.rallyTime,
      message: ask.message || '',
      most: rallySize(kingdom),
    });
    rallies.invite(marshal, rally);
    return { mo: rally };
  },

  '/field/rally/join'({ kingdom, ask }) {
    const rally = rallyOf(kingdom, ask);
    const { marshal } = kingdom.land;
    if (!kingdom.allianceId || rally.allianceId !== kingdom.allianceId) throw refuse('cant_find');
    if (rally.state !== MarchState.rally) throw refuse('rally_left');
    if (marshal.members(rally).some(({ kingdomId }) => kingdomId === kingdom._id)) throw refuse('in_rally');
    const troops = troopsOf(kingdom, ask, rally.marchType === MarchType.attack_monster);
    if (marshal.size(rally) + countTroops(troops) > marshal.order(rally).most) throw refuse('exceed_room');
    const more = dragonOf(kingdom, ask);
    checkLimit(kingdom);
    const paid = { points: prepareAttack(kingdom, marshal.target(rally), rally.marchType, true) };
    return { mo: rallies.reinforce(marshal, kingdom, rally, { troops, paid, ...more }) };
  },

  '/field/rally/cancel'({ kingdom, ask }) {
    const { marshal } = kingdom.land;
    const rally = ledBy(kingdom, ask);
    explainCancel(marshal, rally);
    marshal.recall(rally);
    return {};
  },
  '/field/rally/dismiss'({ kingdom, ask }) {
    const rally = ledBy(kingdom, ask);
    const { marshal } = kingdom.land;
    const member = marshal
      .members(rally)
      .slice(1)
      .find(({ _id }) => _id === ask.moId);
    if (!member) throw refuse('cant_find');
    marshal.recall(member, 'march_home_sent', kingdom);
    return {};
  },
};
