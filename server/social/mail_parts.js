'use strict';
// What mails are about, and the parts of which reports consist. Of two sides the first attacked, and
// `my` is the side of whoever reads.
const { count } = require('../state/map_codes');
const { find } = require('../state/tables');

const { MailType, MailModType } = require('../content/codes');

const goods = list => list.map(([code, amount]) => ({ code, amount }));
// Several such lists in one, each thing once
function together(lists) {
  const all = new Map();
  for (const [code, amount] of lists.flat()) all.set(code, (all.get(code) || 0) + amount);
  return goods([...all]);
}

// The letter that comes with a package, for `kingdom.mail`
const delivery = (code, gains) => [
  MailType.system_package_purchase,
  { package: code },
  [
    { type: MailModType.package_purchase, package: code },
    { type: MailModType.obtain_item, items: goods(gains) },
  ],
];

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
function fight(battle, my, losses = MailModType.battle_troops) {
  const { sides, lords = [] } = battle;
  const hasMonsters = sides.flat().some(({ power }) => power !== undefined); // whom no list of troops knows
  const each = (type, name, value) => (lords.length ? [{ type, my, [name]: lords.map(value) }] : []);
  return [
    { type: losses, my, battleResult: outcome(battle, my) },
    ...(hasMonsters
      ? []
      : [
          {
            type: MailModType.battle_troops_info,
            my,
            troops: sides.map(side => side.map(one => group(one, one.troops))),
          },
        ]),
    ...each(MailModType.boosts, 'boosts', lord => lord.boosts.map(entry => [...entry])),
    ...each(MailModType.treasure_list, 'treasures', lord => lord.treasures),
    ...each(MailModType.mastery, 'masteries', lord => lord.mastery),
  ];
}

// Somebody as reports show him
const portrait = (world, person) => ({ ...world.brief(person), level: person.level, loc: person.loc });

// A building as reports show it, with the power of those who hold it
const guarded = (param, power) => structuredClone({ ...param, building: { ...param.building, power } });

const loot = (resources, items) => [
  ...(resources.some(Boolean) ? [{ type: MailModType.obtain_resource, transport: resources }] : []),
  ...(items.length ? [{ type: MailModType.obtain_item, items: goods(items) }] : []),
];

module.exports = { goods, together, delivery, fight, guarded, loot, portrait };
