'use strict';
// Peace shields protect a castle from attacks. Attacking others removes the shield and bans a new one for a while. In
// common worlds shields have no effect and aren't removed.
const { on } = require('../state/events');
const { AbilityCode, BuffType, AbilityType } = require('../content/codes');
const { numberIn } = require('../services/ids');
const { HOUR } = require('../services/durations');

const [DAY, TURNS] = [24, 8]; // hours; each neighbour has a shield on one day of eight
const UNREST = {
  code: AbilityCode.ban_shield,
  duration: 600,
  ability_1: AbilityCode.ban_shield,
  ability_type_1: AbilityType.unlock,
  ability_value_1: 1,
};

const isShield = ({ ability }) => ability.some(([code]) => code === AbilityCode.kingdom_shield);

function removeShield(person) {
  if (person.isNeighbour || person.bf.status || !person.look.shield) return;
  person.setBuffs(person.buffs.filter(buff => !isShield(buff)));
}

function removeAndBanShield(person) {
  if (person.isNeighbour || person.bf.status) return;
  removeShield(person);
  person.addBuff(
    UNREST,
    BuffType.debuff,
    {},
    person.game.now() + (UNREST.duration * 1000) / person.game.fast,
  );
}

// Gives the neighbours of a world shields in turn. Neighbours with marches get theirs when these are home.
function rotateNeighbourShields(world) {
  const hour = Math.floor((world.game.now() - world.founded) / HOUR);
  for (const one of world.neighboursWithCastleHere()) {
    const shield = Number((hour + 7 * numberIn(one)) % (TURNS * DAY) < DAY);
    if (one.look.shield === shield || (shield && one.marching)) continue;
    one.look.shield = shield;
    world.refreshCastle(one);
  }
}

on({ landReady: rotateNeighbourShields });

module.exports = { removeShield, removeAndBanShield, rotateNeighbourShields };
