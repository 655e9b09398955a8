'use strict';
// Skills and items that summon monsters or fields near the player's castle.
const { effects } = require('../profile/skills');
const { AbilityCode } = require('../content/codes');
const { collect } = require('../state/events');
const { maxHuntStrength } = require('./watchtower');

const NEAR = 6; // cells around the castle
const MOST = 30; // summoned objects of a player; new ones replace the oldest

function summonMonstersOrFields(kingdom, count, kind) {
  const { land } = kingdom;
  const [, x, y] = kingdom.loc;
  const randomOffset = () => land.roll(2 * NEAR + 1) - NEAR;
  const caller = { kingdomId: kingdom._id };
  const strength = maxHuntStrength(kingdom);
  const sought = new Set(collect('marchTargets', land));
  const called = [...land.objects.values()].filter(({ param }) => param.caller?.kingdomId === kingdom._id);
  for (const one of called.slice(0, Math.max(0, called.length + count - MOST)))
    if (!sought.has(one)) land.remove(one._id);
  for (let i = 0; i < count; i++) {
    const place = [x + randomOffset(), y + randomOffset()];
    // Only monsters that the player can beat
    const came =
      kind === 'lurk'
        ? land.spawnMonsterWithoutPush(...place, land.pickMonsterRow(...place, strength))
        : land.spawnResourceFieldWithoutPush(...place);
    land.upsert({ ...came, param: { ...came.param, caller } }, { summon: true }); // the client moves the map there
  }
}
effects.set(AbilityCode.recall_monster, (kingdom, count) => summonMonstersOrFields(kingdom, count, 'lurk'));

module.exports = { summonMonstersOrFields };
