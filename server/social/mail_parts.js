'use strict';
// Builders for the parts of mails and reports. In battle reports the first side attacked, and `my` is the
// reader's side.
const { countTroops } = require('../state/map_codes');
const { findRow } = require('../state/tables');

const { MailType, MailModType } = require('../content/codes');

const itemList = pairs => pairs.map(([code, amount]) => ({ code, amount }));
// Merges lists of [code, amount], with one entry for each code.
function mergeItems(lists) {
  const all = new Map();
  for (const [code, amount] of lists.flat()) all.set(code, (all.get(code) || 0) + amount);
  return itemList([...all]);
}

// Arguments of `kingdom.sendMail` for a delivered package
const packageMailArgs = (code, gains) => [
  MailType.system_package_purchase,
  { package: code },
  [
    { type: MailModType.package_purchase, package: code },
    { type: MailModType.obtain_item, items: itemList(gains) },
  ],
];

// --- battles. A participant is { kingdom, troops, hurt: [{ code, wounded, dead }], dragos, wall: [durability
// before, after], power: lost power, only for monsters }.

const withLosses = ({ troops, hurt = [] }) =>
  troops.map(({ code, amount }) => ({
    code,
    amount,
    wounded: 0,
    dead: 0,
    ...hurt.find(one => one.code === code),
  }));
const survivorsByKind = one =>
  withLosses(one).map(({ code, amount, wounded, dead }) => ({ code, amount: amount - wounded - dead }));
const powerLost = one =>
  one.power ??
  withLosses(one).reduce(
    (sum, { code, wounded, dead }) => sum + findRow('troop', code).power * (wounded + dead),
    0,
  );
const participantRecord = ({ kingdom, dragos = [] }, troops, durability) => ({
  kingdom,
  troops,
  numTotal: countTroops(troops),
  ...(dragos.length ? { dragos, drago: dragos[0] } : {}),
  ...(durability === undefined ? {} : { wallInfo: { durability } }),
});

function battleResultRecord({ sides, won }, my) {
  const mapParticipantsBySide = toRecord => sides.map(side => side.map(toRecord));
  return {
    my,
    winner: won ? 0 : 1,
    deltaPower: sides.map(side => side.reduce((sum, one) => sum + powerLost(one), 0)),
    deltaTroops: mapParticipantsBySide(one => participantRecord(one, withLosses(one))),
    before: mapParticipantsBySide(one => participantRecord(one, one.troops, one.wall?.[0])),
    after: mapParticipantsBySide(one => participantRecord(one, survivorsByKind(one), one.wall?.[1])),
  };
}

// The parts of a battle report. `lords`: { boosts, treasures, mastery: { level, groups } } for each side
function battleParts(battle, my, losses = MailModType.battle_troops) {
  const { sides, lords = [] } = battle;
  // the client can't show monsters as troops
  const hasMonsters = sides.flat().some(({ power }) => power !== undefined);
  const lordsPart = (type, name, valueOf) => (lords.length ? [{ type, my, [name]: lords.map(valueOf) }] : []);
  return [
    { type: losses, my, battleResult: battleResultRecord(battle, my) },
    ...(hasMonsters
      ? []
      : [
          {
            type: MailModType.battle_troops_info,
            my,
            troops: sides.map(side => side.map(one => participantRecord(one, one.troops))),
          },
        ]),
    ...lordsPart(MailModType.boosts, 'boosts', lord => lord.boosts.map(entry => [...entry])),
    ...lordsPart(MailModType.treasure_list, 'treasures', lord => lord.treasures),
    ...lordsPart(MailModType.mastery, 'masteries', lord => lord.mastery),
  ];
}

const personRecord = (world, person) => ({
  ...world.personSummary(person),
  level: person.level,
  loc: person.loc,
});

// A building's record with the power of its garrison
const buildingRecord = (param, power) =>
  structuredClone({ ...param, building: { ...param.building, power } });

const lootParts = (resources, items) => [
  ...(resources.some(Boolean) ? [{ type: MailModType.obtain_resource, transport: resources }] : []),
  ...(items.length ? [{ type: MailModType.obtain_item, items: itemList(items) }] : []),
];

module.exports = {
  itemList,
  mergeItems,
  packageMailArgs,
  battleParts,
  buildingRecord,
  lootParts,
  personRecord,
};
