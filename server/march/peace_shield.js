'use strict';
// The peace that a shield gives a castle. Whoever attacks others can't hide behind it: it ends at once, and
// for a while there is no new one. At war shields rest, and nothing that happens there ends them.
const { on } = require('../state/events');
const { AbilityCode, BuffType, AbilityType } = require('../content/codes');
const { numberIn } = require('../services/ids');
const { HOUR } = require('../services/durations');

const [DAY, TURNS] = [24, 8]; // hours, days
const UNREST = {
  code: AbilityCode.ban_shield,
  duration: 600,
  ability_1: AbilityCode.ban_shield,
  ability_type_1: AbilityType.unlock,
  ability_value_1: 1,
};

const isShield = ({ ability }) => ability.some(([code]) => code === AbilityCode.kingdom_shield);

// Scouts, too, march only without a shield.
function endPeace(person) {
  if (person.isNeighbour || person.bf.status || !person.look.shield) return;
  person.setBuffs(person.buffs.filter(buff => !isShield(buff)));
}

function makeEnemies(person) {
  if (person.isNeighbour || person.bf.status) return;
  endPeace(person);
  person.addBuff(
    UNREST,
    BuffType.debuff,
    {},
    person.game.now() + (UNREST.duration * 1000) / person.game.fast,
  );
}

// Neighbours have peace in turn, each for a day out of eight. Whoever is at war waits until he is home.
function takeTurns(world) {
  const hour = Math.floor((world.game.now() - world.founded) / HOUR);
  for (const one of world.neighboursAtHome()) {
    const shield = Number((hour + 7 * numberIn(one)) % (TURNS * DAY) < DAY);
    if (one.look.shield === shield || (shield && one.marching)) continue;
    one.look.shield = shield;
    world.refreshCastle(one);
  }
}

on({ landReady: takeTurns });

module.exports = { endPeace, makeEnemies, takeTurns };
