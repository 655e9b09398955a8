'use strict';
// What comes up around a castle when its lord calls it: monsters (`lurk`) or fields (`grow`).
const { effects } = require('../profile/skills');
const { AbilityCode } = require('../content/codes');
const { collect } = require('../state/events');
const { strengthOf } = require('./watchtower');

const NEAR = 6; // cells around the castle
const MOST = 30; // that stay there: when others come, the first ones go

function call(kingdom, count, kind) {
  const { land } = kingdom;
  const [, x, y] = kingdom.loc;
  const some = () => land.roll(2 * NEAR + 1) - NEAR;
  const caller = { kingdomId: kingdom._id };
  const strength = strengthOf(kingdom);
  const sought = new Set(collect('marchTargets', land));
  const called = [...land.objects.values()].filter(({ param }) => param.caller?.kingdomId === kingdom._id);
  for (const one of called.slice(0, Math.max(0, called.length + count - MOST)))
    if (!sought.has(one)) land.remove(one._id);
  for (let i = 0; i < count; i++) {
    const place = [x + some(), y + some()];
    // Monsters are called to be hunted: none comes that is too strong for this lord.
    const came =
      kind === 'lurk'
        ? land.spawnMonster(...place, land.pickMonster(...place, strength))
        : land.spawnField(...place);
    land.upsert({ ...came, param: { ...came.param, caller } }, { summon: true }); // he is led there
  }
}
effects.set(AbilityCode.recall_monster, (kingdom, count) => call(kingdom, count, 'lurk'));

module.exports = { call };
