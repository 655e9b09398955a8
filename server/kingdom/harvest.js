'use strict';
// What the fields in the city bear, one by one or, with a skill, all at once.
const { goodsOf, R, A } = require('../state/tables');
const { effects } = require('../profile/skills');
const { refuse } = require('../services/refuse');

// What stands on the fields, and what they would bear in some hours more
function harvest(kingdom, hours) {
  for (const b of kingdom.buildings) {
    if (!b.param?.prod) continue;
    const amount = kingdom.ready(b) + b.param.prod * hours;
    Object.assign(b, { harvested: 0, lastHarvested: kingdom.game.date() });
    kingdom.give(goodsOf(b), amount);
    kingdom.push('/building/update', b, 3);
    kingdom.did('harvest', 1);
    kingdom.did(`harvest${goodsOf(b)}`, amount);
  }
}
effects.set(A.instant_harvest, harvest);

module.exports = {
  '/kingdom/resource/harvest'({ kingdom, ask, game }) {
    const b = kingdom.at(ask.position);
    if (!b?.param?.prod) throw refuse('no_building');
    const harvested = kingdom.ready(b);
    const lastHarvested = game.date();
    Object.assign(b, { harvested: 0, lastHarvested });
    kingdom.resources[goodsOf(b) - R.food] += harvested;
    return { harvested: [{ position: b.position, harvested, lastHarvested }], resources: kingdom.resources };
  },
};
