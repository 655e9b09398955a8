'use strict';
// What comes up around a castle when its lord calls it: monsters (`lurk`) or fields (`grow`).
const { effects } = require('../profile/skills');
const { AbilityCode } = require('../content/codes');

const NEAR = 6; // cells around the castle

function call(kingdom, count, kind) {
  const { land } = kingdom;
  const [, x, y] = kingdom.loc;
  const some = () => land.roll(2 * NEAR + 1) - NEAR;
  for (let i = 0; i < count; i++) {
    const came = land[kind](x + some(), y + some());
    land.put({ ...came, param: { ...came.param, caller: { kingdomId: kingdom._id } } }, { summon: true }); // he is led there
  }
}
effects.set(AbilityCode.recall_monster, (kingdom, count) => call(kingdom, count, 'lurk'));

module.exports = { call };
