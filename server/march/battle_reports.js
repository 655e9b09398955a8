'use strict';
// Heralds bring every player word of what befell him: fights, hunts and harvests, and what scouts saw.
const { find, abilities, A, R } = require('../state/tables');
const { word } = require('../services/texts');
const { count } = require('../state/map_codes');
const { MAIL, PART, fight, goods, together, loot } = require('../social/mail_parts');
const { prowess } = require('../profile/combat_boosts');
const { look: lookAtWall } = require('../kingdom/wall');

const WALL = 40100108;
const GOODS = [R.food, R.wood, R.stone, R.gold];
const isPlayer = person => Boolean(person) && !person.isNeighbour;

const sumOf = spoils => code =>
  spoils.filter(([other]) => other === code).reduce((all, [, amount]) => all + amount, 0);
// The four resources, then everything else
const won = spoils =>
  loot(
    GOODS.map(sumOf(spoils)),
    spoils.filter(([code, amount]) => amount && !GOODS.includes(code)),
  );
// What the winners took, as its owner reads it
const robbed = winners => {
  const taken = winners.flatMap(({ spoils = [] }) => spoils);
  return loot([...GOODS, R.crystal, R.dov].map(sumOf(taken)), []).map(part => ({ ...part, my: 1 }));
};
const wallPart = ([oldDurability, newDurability]) => ({
  type: PART.wall,
  oldDurability: { oldDurability, newDurability },
});
const shares = side =>
  side.length < 2
    ? []
    : [
        {
          type: PART.shares,
          rallyItems: side.map(({ kingdom, spoils }) => ({
            kingdom,
            items: goods(spoils.filter(([, amount]) => amount)),
          })),
        },
      ];

// Writes to all who fought, and to the `witnesses` of either side. Besides what reports show, a fighter
// has a `person`, the person's `spoils` and the `lesson` that he learned. `story(my, person)` returns the
// first parts of the mail.
function fought({ sides, isWon, losses, witnesses = [[], []] }, story) {
  const readers = sides.map((side, my) =>
    [...new Set([...side.map(({ person }) => person), ...witnesses[my]])].filter(isPlayer),
  );
  if (!readers.flat().length) return;
  const lords = sides.map(side => side[0]?.person).every(Boolean)
    ? sides.map(([{ person }]) => prowess(person))
    : [];
  readers.forEach((people, my) => {
    for (const person of people) {
      const { type, subject, part: tale } = story(my, sides[my][0]?.person || person);
      const part = my && tale.kingdom ? { ...tale, kingdoms: [sides[0][0].kingdom, tale.kingdom] } : tale; // who came for the place
      const { spoils = [], lesson, flight, wall } = sides[my].find(one => one.person === person) || {};
      const isGood = isWon === (my === 0);
      person.mail(type, { battleResult: Number(isGood), my, ...subject }, [
        part,
        ...fight({ sides, won: isWon, lords }, my, losses),
        ...(my === 0 && isWon ? [...won(spoils), ...shares(sides[0])] : []),
        ...(isWon && person === sides[1][0]?.person ? robbed(sides[0]) : []),
        ...(lesson ? [{ type: PART.lord, xp: [lesson] }] : []),
        ...(flight ? [{ type: PART.dragon, dragoInfo: flight }] : []),
        ...(wall && wall[0] > wall[1] ? [wallPart(wall)] : []),
      ]);
    }
  });
}

// Writes to a lord why nothing came of his march: a title, and a reason with the name of whoever it is about,
// or else of the place. `points`: action points that he has back; `speed`: things that he gave for speed
function excuse(person, { code }, title, reason, name, { points, speed }) {
  if (!isPlayer(person)) return;
  const tell = (key, ...args) => word(person.user.tongue || 'en', key, ...args);
  const lines = [
    tell(reason, name || tell(`fo_${code}`)),
    ...(points ? [tell('march_points_back', points)] : []),
    ...(speed.length ? [tell('march_speed_back')] : []),
  ];
  person.mail(MAIL.system, { subject: tell(title) }, [], { content: lines.join('\n\n') });
}
const cameTooLate = (person, target, [reason, lord], back) =>
  excuse(person, target, 'march_too_late_title', reason, lord, back);
const cameHome = (person, target, [reason, lord], back) =>
  excuse(person, target, 'march_home_title', reason, lord, back);
const calledOff = (person, target, back) =>
  excuse(person, target, 'rally_called_off_title', 'rally_called_off', target.occupied?.name, back);

// --- scouts

// A neighbour's wall is as high as his castle.
function wallOf(person) {
  if (isPlayer(person)) return lookAtWall(person, person.game);
  const durability =
    abilities(find('building', WALL, Math.min(30, person.level))).find(
      ([code]) => code === A.wall_durability,
    )?.[2] || 0;
  return { durability, maxDurability: durability, atkBuf: 0, defBuf: 0 };
}

// All troops at a place, whoever leads them: of each kind one number
function army(type, troops, dragos = []) {
  const kinds = together([troops.map(({ code, amount }) => [code, amount])]);
  return { type, troops: [[{ troops: kinds, numTotal: count(troops) }]], dragos };
}

// What one sees of a `place`: a castle, a field or an alliance's building
function scouted(scout, { victim, kingdom, place, troops, dragos, stock }) {
  const { code, level, loc, param } = place;
  const field = { code, level, loc };
  if (param.building) {
    return scout.mail(MAIL.spy, { spyResult: 1, enemy: kingdom, building: { code }, loc }, [
      { type: PART.spiedBuilding, isBF: false, building: param, leaderKingdom: kingdom },
      army(PART.buildingTroops, troops, dragos),
    ]);
  }
  if (!stock)
    return scout.mail(MAIL.spyField, { spyResult: 1, enemy: kingdom, fo: field }, [
      { type: PART.spiedField, kingdom, fo: field },
      army(PART.spiedTroops, troops, dragos),
    ]);
  const { maxDurability, durability, atkBuf, defBuf } = wallOf(victim);
  return scout.mail(MAIL.spy, { spyResult: 1, enemy: kingdom, loc }, [
    { type: PART.spied, kingdom: { ...kingdom, wall: { maxDurability, durability, atkBuf, defBuf } } },
    { type: PART.stores, resources: stock },
    army(PART.spiedTroops, troops, dragos),
    { type: PART.spiedBoosts, boosts: [prowess(victim).boosts] },
  ]);
}

// The scout wasn't caught: that is what his victim reads.
function noticed(victim, { enemy, kingdom, place: { code, level, loc, param }, inField }) {
  const field = { code, level, loc };
  const kingdoms = [enemy, kingdom];
  const [type, place, part] = param.building
    ? [MAIL.spiedBuilding, { loc }]
    : inField
      ? [MAIL.spiedField, { fo: field }, { type: PART.field, my: 1, kingdom, kingdoms, fo: field }]
      : [MAIL.spied, { loc: enemy.loc }];
  victim.mail(type, { spyResult: 0, enemy, ...place }, [part || { type: PART.kingdoms, my: 1, kingdoms }]);
}

// Who holds a shrine, and with whom; its guards hear of the scout.
function spied(scout, { shrine, building, isBF, lead, self, kingdom, troops, dragos, guardians }) {
  const {
    code,
    fo: { loc },
  } = shrine;
  const [title, type] = building
    ? [{ type: PART.spiedBuilding, building }, PART.buildingTroops]
    : [{ type: PART.spiedShrine, shrine }, PART.shrineTroops];
  if (isPlayer(scout)) {
    scout.did('spy', 1);
    scout.mail(MAIL.spy, { spyResult: 1, [building ? 'building' : 'shrine']: { code }, loc }, [
      { ...title, isBF, ...(lead ? { leaderKingdom: kingdom } : {}) },
      guardians ? { type, guardians } : army(type, troops, dragos),
    ]);
  }
  if (isPlayer(lead))
    lead.mail(MAIL.spiedShrine, { spyResult: 0, enemy: self, loc }, [
      { type: PART.kingdoms, my: 1, kingdoms: [self, kingdom] },
    ]);
}

// A skill that struck somebody's wall or troops: both lords read what it did.
function cursed([lord, victim], skill, { struck, wall }) {
  const { marshal } = lord.land;
  const kingdoms = [lord, victim].map(one => marshal.portrait(one));
  [lord, victim]
    .filter(isPlayer)
    .forEach((person, i) =>
      person.mail(MAIL.strike, { kingdoms, loc: kingdoms[1 - i].loc }, [
        { type: PART.strike, skill },
        ...(struck ? [fight({ sides: [[], [struck]], won: true }, Number(person === victim))[0]] : []),
        ...(wall ? [wallPart(wall)] : []),
      ]),
    );
}

module.exports = { calledOff, cameHome, cameTooLate, cursed, fought, scouted, noticed, spied, won };
