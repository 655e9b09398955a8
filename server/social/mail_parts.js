'use strict';
// What mails are about, and the parts of which reports consist. Of two sides the first attacked, and
// `my` is the side of whoever reads.
const { count } = require('../state/map_codes');
const { find } = require('../state/tables');

const MAIL = {
  letter: 0,
  news: 1,
  invitation: 2,
  monstersCome: 3,
  system: 11,
  purchase: 12,
  event: 13,
  token: 14,
  notice: 15,
  welcome: 16,
  shrines: 18,
  warPrize: 19,
  invasion: 20,
  battle: 21,
  gather: 22,
  hunt: 23,
  spy: 24,
  curse: 25,
  spyField: 26,
  spied: 27,
  spiedField: 28,
  siege: 29,
  spiedShrine: 30,
  assault: 31,
  spiedBuilding: 32,
  found: 34,
  wave: 35,
  sentHome: 36,
  blessing: 39,
  strike: 40,
};
const PART = {
  resources: 1,
  coins: 2,
  items: 3,
  kingdoms: 4,
  losses: 5,
  troops: 7,
  boosts: 8,
  monster: 9,
  spied: 11,
  stores: 12,
  spiedTroops: 13,
  spiedBoosts: 14,
  purchase: 15,
  gift: 16,
  invitation: 17,
  curse: 18,
  prize: 19,
  minted: 20,
  used: 21,
  shares: 22,
  spiedField: 23,
  field: 24,
  shrine: 25,
  shrineLosses: 26,
  spiedShrine: 27,
  shrineTroops: 28,
  treasures: 29,
  lord: 30,
  masteries: 31,
  building: 32,
  buildingLosses: 33,
  spiedBuilding: 34,
  buildingTroops: 35,
  shrines: 36,
  confirm: 37,
  notice: 38,
  found: 39,
  war: 40,
  invasion: 42,
  picture: 43,
  shrineNews: 44,
  emptyMine: 45,
  dragon: 46,
  monstersCome: 47,
  wave: 48,
  blessing: 50,
  strike: 51,
  wall: 52,
};

const goods = list => list.map(([code, amount]) => ({ code, amount }));
// Several such lists in one, each thing once
function together(lists) {
  const all = new Map();
  for (const [code, amount] of lists.flat()) all.set(code, (all.get(code) || 0) + amount);
  return goods([...all]);
}

// --- fights. Who takes part: { kingdom, troops, hurt: [{ code, wounded, dead }], dragos, wall: [before,
// after], power: what is lost of it, for monsters }

const toll = ({ troops, hurt = [] }) =>
  troops.map(({ code, amount }) => ({
    code,
    amount,
    wounded: 0,
    dead: 0,
    ...hurt.find(one => one.code === code),
  }));
const left = one =>
  toll(one).map(({ code, amount, wounded, dead }) => ({ code, amount: amount - wounded - dead }));
const powerLost = one =>
  one.power ??
  toll(one).reduce((sum, { code, wounded, dead }) => sum + find('troop', code).power * (wounded + dead), 0);
const group = ({ kingdom, dragos = [] }, troops, durability) => ({
  kingdom,
  troops,
  numTotal: count(troops),
  ...(dragos.length ? { dragos, drago: dragos[0] } : {}),
  ...(durability === undefined ? {} : { wallInfo: { durability } }),
});

function outcome({ sides, won }, my) {
  const groups = show => sides.map(side => side.map(show));
  return {
    my,
    winner: won ? 0 : 1,
    deltaPower: sides.map(side => side.reduce((sum, one) => sum + powerLost(one), 0)),
    deltaTroops: groups(one => group(one, toll(one))),
    before: groups(one => group(one, one.troops, one.wall?.[0])),
    after: groups(one => group(one, left(one), one.wall?.[1])),
  };
}

// `lords`: of each side { boosts, treasures, mastery: { level, groups } }
function fight(battle, my, losses = PART.losses) {
  const { sides, lords = [] } = battle;
  const hasMonsters = sides.flat().some(({ power }) => power !== undefined); // whom no list of troops knows
  const each = (type, name, value) => (lords.length ? [{ type, my, [name]: lords.map(value) }] : []);
  return [
    { type: losses, my, battleResult: outcome(battle, my) },
    ...(hasMonsters
      ? []
      : [{ type: PART.troops, my, troops: sides.map(side => side.map(one => group(one, one.troops))) }]),
    ...each(PART.boosts, 'boosts', lord => lord.boosts.map(entry => [...entry])),
    ...each(PART.treasures, 'treasures', lord => lord.treasures),
    ...each(PART.masteries, 'masteries', lord => lord.mastery),
  ];
}

const loot = (resources, items) => [
  ...(resources.some(Boolean) ? [{ type: PART.resources, transport: resources }] : []),
  ...(items.length ? [{ type: PART.items, items: goods(items) }] : []),
];

module.exports = { MAIL, PART, goods, together, fight, loot };
