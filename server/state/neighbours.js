'use strict';
// Creates the neighbours and alliances of a new world.
const { AllowType, MemberRank, FireType } = require('../content/codes');
const { alliances, names, ladies } = require('../data/neighbours.json');
const dice = require('../services/dice');
const idOf = require('../services/ids');
const { tables } = require('./tables');
const { HOUR } = require('../services/durations');

const COUNT = 300;
// Numbers of portraits
const LADIES = [2, 4, 7, 9, 11];
const LORDS = [1, 3, 5, 6, 8, 10, 12, 13];
const LOOKS = tables.skin.map(({ code }) => code);

// The points of an alliance at this level that has covered the given share of the way to the next one
function allianceExpAt(level, levelProgress) {
  const pointsNeededFor = allianceLevel =>
    tables.alliance_level.find(row => row.level === allianceLevel).point ?? 0; // tables omit zeros
  const [from, to] = [pointsNeededFor(level), pointsNeededFor(level + 1)];
  return Math.floor(from + (to - from) * levelProgress);
}

// The power of a neighbour with this castle level. `luck`: 0 to 59
const powerOfLevel = (level, luck) => Math.round(level ** 2.6 * (60 + luck));
// Half of a neighbour's power are his troops. `zeal`, his strength in contests, never changes, so that results of past
// contests stay the same.
const initialPowerAndArmy = power => ({
  power,
  army: power / 2,
  zeal: Math.sqrt(power),
  gathered: 3 * power,
});

function addNeighbourToWorldAndAlliance(world, name, i, roll) {
  const faces = ladies.includes(name) ? LADIES : LORDS;
  const level = 2 + Math.floor((roll(100) * roll(100)) / 357);
  const neighbour = {
    _id: idOf('neighbour', world.id * 1000 + i + 1),
    name,
    faceCode: faces[roll(faces.length)],
    worldId: world.id,
    level,
    ...initialPowerAndArmy(powerOfLevel(level, roll(60))),
    kill: level * level * roll(900),
    rank: 0,
    medal: roll(50),
    allianceId: '',
    vip: { level: roll(10) },
    lord: { level: Math.min(50, level * 2) },
    lastLogined: new Date(world.founded - roll(72) * HOUR).toISOString(),
    isNeighbour: true,
    look: { shield: 0, skin: 0, skinGrade: 0, skinEnchantLevel: 0, titleCode: 0 },
    fireType: roll(18) ? FireType.none : FireType.small_fire,
  };
  if (!roll(7))
    Object.assign(neighbour.look, {
      skin: LOOKS[roll(LOOKS.length)],
      skinGrade: 3 + roll(3),
      skinEnchantLevel: roll(4),
    });
  world.neighbours.set(neighbour._id, neighbour);
  // One in ten has no alliance.
  if (i % 10 === 9) return;
  const alliance = [...world.alliances.values()][i % alliances.length];
  neighbour.allianceId = alliance._id;
  alliance.members.push(neighbour);
}

function createNeighboursAndAlliances(world) {
  const { id } = world;
  const roll = dice(id * 100003);
  alliances.forEach(([tag, name], i) => {
    const _id = `alliance${id * 1000 + i + 1}`;
    const level = 1 + roll(6);
    world.alliances.set(_id, {
      _id,
      worldId: id,
      tag,
      name,
      description: ['speak', 'motto', tag],
      members: [],
      // Different for each alliance, from 15 shapes and 15 patterns
      flag: { backShape: ((i * 7) % 15) + 1, patternShape: ((i * 4 + Math.floor(i / 15)) % 15) + 1 },
      langCode: 'en',
      allowType: i % 3 ? AllowType.always : AllowType.request,
      level,
      exp: allianceExpAt(level, roll(4000) / 4000),
    });
  });
  for (let i = 0; i < COUNT; i++) addNeighbourToWorldAndAlliance(world, names[i], i, roll);
  for (const alliance of world.alliances.values()) {
    alliance.members.sort((a, b) => b.level - a.level);
    alliance.members.forEach((member, i) => {
      member.rank = i ? Math.max(1, 5 - i) : MemberRank.rank_leader;
    });
  }
}

module.exports = { createNeighboursAndAlliances, powerOfLevel };
