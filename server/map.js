'use strict';
// The world map, made up zone by zone: the same zone of the same world always holds the same.
const { tables } = require('./tables');

const SIZE = 2048;
const ZONE = 32;
const ROW = SIZE / ZONE;
const KINGDOM = 20300101;

function dice(seed) {
  let state = seed >>> 0;
  return sides => {
    state = (Math.imul(state ^ (state >>> 15), 0x2c1b3c6d) + 0x9e3779b9) >>> 0;
    return ((state ^ (state >>> 13)) >>> 0) % sides;
  };
}

const kinds = [...tables.field_object.filter(row => row.code < 20100106), ...tables.field_monster].filter(row => row.level < 8);

function kingdomObject(kingdom) {
  return {
    _id: `fo-${kingdom._id}`, code: KINGDOM, level: kingdom.level, loc: kingdom.loc, state: 1, param: {}, fireType: 0,
    occupied: { id: kingdom._id, name: kingdom.name, worldId: kingdom.worldId, allianceId: '' },
  };
}

const zoneOf = ([, x, y]) => Math.floor(x / ZONE) + ROW * Math.floor(y / ZONE);

function zone(world, number, kingdoms) {
  const homes = [...kingdoms].filter(({ loc }) => loc[0] === world && zoneOf(loc) === number).map(kingdomObject),
    taken = new Set(homes.map(({ loc }) => `${loc[1]},${loc[2]}`));
  const roll = dice(world * 100003 + number * 7919),
    objects = [];
  // Every fifth zone is wilderness with nothing in it.
  for (let i = number % 5 ? 8 : 0; i > 0; i--) {
    const x = (number % ROW) * ZONE + roll(ZONE),
      y = Math.floor(number / ROW) * ZONE + roll(ZONE),
      row = kinds[roll(kinds.length)];
    if (taken.has(`${x},${y}`)) continue;
    taken.add(`${x},${y}`);
    objects.push({ _id: `fo-${world}-${x}-${y}`, code: row.code, level: row.level, loc: [world, x, y], state: 1, param: { value: row.production || row.amount || 0 }, fireType: 0 });
  }
  return { zone: number, objects: [...homes, ...objects] };
}

module.exports = { SIZE, zones: ROW * ROW, zone, kingdomObject };
