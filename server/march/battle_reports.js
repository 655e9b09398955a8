'use strict';
// Heralds bring every player word of what befell him: fights, hunts and harvests, and what scouts saw.
const { withDragonBonuses, guardRecords } = require('../chain/dragons');
const { ResourceCode, ItemCode, MailType, MailModType } = require('../content/codes');
const { textOf } = require('../services/texts');
const { countTroops, powerOf } = require('../state/map_codes');
const {
  battleParts,
  itemList,
  buildingRecord,
  mergeItems,
  lootParts,
  personRecord,
} = require('../social/mail_parts');
const { combatRecord } = require('../profile/combat_boosts');
const { look: lookAtWall } = require('./walls');

const GOODS = [ResourceCode.food, ResourceCode.wood, ResourceCode.stone, ResourceCode.gold];
const isPlayer = person => Boolean(person) && !person.isNeighbour;

const sumOf = spoils => code =>
  spoils.filter(([other]) => other === code).reduce((all, [, amount]) => all + amount, 0);
// The four resources, then everything else
const won = spoils =>
  lootParts(
    GOODS.map(sumOf(spoils)),
    spoils.filter(([code, amount]) => amount && !GOODS.includes(code)),
  );
// What the winners took, as its owner reads it
const robbed = winners => {
  const taken = winners.flatMap(({ spoils = [] }) => spoils);
  return lootParts([...GOODS, ResourceCode.crystal, ItemCode.dsa].map(sumOf(taken)), []).map(part => ({
    ...part,
    my: 1,
  }));
};
const wallPart = ([oldDurability, newDurability]) => ({
  type: MailModType.kingdom_wall_durability,
  oldDurability: { oldDurability, newDurability },
});
// What each of several won, if they won anything: a shrine, for example, brings no booty.
function shares(side) {
  const rallyItems = side.map(({ kingdom, spoils }) => ({
    kingdom,
    items: itemList(spoils.filter(([, amount]) => amount)),
  }));
  const isRich = side.length > 1 && rallyItems.some(({ items }) => items.length);
  return isRich ? [{ type: MailModType.item_in_rally, rallyItems }] : [];
}

// What the dragon that went along has learned, if there was one
const learnt = ({ flight }) => (flight ? [{ type: MailModType.drago_exp_level, dragoInfo: flight }] : []);

// Writes to all who fought, and to the `witnesses` of either side. Besides what reports show, a fighter
// has a `person`, the person's `spoils` and the `lesson` that he learned. `story(my, person)` returns the
// first parts of the mail.
function fought({ sides, isWon, losses, witnesses = [[], []] }, story) {
  const readers = sides.map((side, my) =>
    [...new Set([...side.map(({ person }) => person), ...witnesses[my]])].filter(isPlayer),
  );
  if (!readers.flat().length) return;
  const lords = sides.map(side => side[0]?.person).every(Boolean)
    ? sides.map(([{ person, dragos = [] }]) => combatRecord(withDragonBonuses(person, dragos)))
    : [];
  readers.forEach((people, my) => {
    for (const person of people) {
      const { type, subject, part: tale } = story(my, sides[my][0]?.person || person);
      const part = my && tale.kingdom ? { ...tale, kingdoms: [sides[0][0].kingdom, tale.kingdom] } : tale; // who came for the place
      const { spoils = [], lesson, flight, wall } = sides[my].find(one => one.person === person) || {};
      const isGood = isWon === (my === 0);
      person.mail(type, { battleResult: Number(isGood), my, ...subject }, [
        part,
        ...battleParts({ sides, won: isWon, lords }, my, losses),
        ...(my === 0 && isWon ? [...won(spoils), ...shares(sides[0])] : []),
        ...(isWon && person === sides[1][0]?.person ? robbed(sides[0]) : []),
        ...(lesson ? [{ type: MailModType.xp, xp: [lesson] }] : []),
        ...learnt({ flight }),
        ...(wall && wall[0] > wall[1] ? [wallPart(wall)] : []),
      ]);
    }
  });
}

// Writes to a lord why nothing came of his march: a title, and a reason with the name of whoever it is about,
// or else of the place. `points`: action points that he has back; `speed`: things that he gave for speed
function excuse(person, { code }, title, reason, name, { points, speed }) {
  if (!isPlayer(person)) return;
  const tell = (key, ...args) => textOf(person.user.language || 'en', key, ...args);
  const lines = [
    tell(reason, name || tell(`fo_${code}`)),
    ...(points ? [tell('march_points_back', points)] : []),
    ...(speed.length ? [tell('march_speed_back')] : []),
  ];
  person.mail(MailType.system, { subject: tell(title) }, [], { content: lines.join('\n\n') });
}
const cameTooLate = (person, target, [reason, lord], back) =>
  excuse(person, target, 'march_too_late_title', reason, lord, back);
const cameHome = (person, target, [reason, lord], back) =>
  excuse(person, target, 'march_home_title', reason, lord, back);
const calledOff = (person, target, back) =>
  excuse(person, target, 'rally_called_off_title', 'rally_called_off', target.occupied?.name, back);

// --- scouts

// All troops at a place, whoever leads them: of each kind one number
function army(type, troops, dragos = []) {
  const kinds = mergeItems([troops.map(({ code, amount }) => [code, amount])]);
  return { type, troops: [[{ troops: kinds, numTotal: countTroops(troops) }]], dragos };
}

// What one sees of a `place`: a castle, a field or an alliance's building
function scouted(scout, { victim, kingdom, place, troops, dragos, stock }) {
  const { code, level, loc, param } = place;
  const field = { code, level, loc };
  if (param.building) {
    return scout.mail(MailType.report_spy, { spyResult: 1, enemy: kingdom, building: { code }, loc }, [
      {
        type: MailModType.spy_building_title,
        isBF: false,
        building: buildingRecord(param, powerOf(troops)),
        leaderKingdom: kingdom,
      },
      army(MailModType.spy_building_troops, troops, dragos),
    ]);
  }
  if (!stock)
    return scout.mail(MailType.report_spy_resource, { spyResult: 1, enemy: kingdom, fo: field }, [
      { type: MailModType.spy_field_resource, kingdom, fo: field },
      army(MailModType.spy_troops_info, troops, dragos),
    ]);
  const { maxDurability, durability, atkBuf, defBuf } = lookAtWall(scout.game, victim);
  return scout.mail(MailType.report_spy, { spyResult: 1, enemy: kingdom, loc }, [
    { type: MailModType.spy, kingdom: { ...kingdom, wall: { maxDurability, durability, atkBuf, defBuf } } },
    { type: MailModType.spy_resource, resources: stock },
    army(MailModType.spy_troops_info, troops, dragos),
    {
      type: MailModType.spy_boosts,
      boosts: [combatRecord(withDragonBonuses(victim, guardRecords(victim))).boosts],
    },
  ]);
}

// The scout wasn't caught: that is what his victim reads.
function noticed(victim, { enemy, kingdom, place: { code, level, loc, param }, inField }) {
  const field = { code, level, loc };
  const kingdoms = [enemy, kingdom];
  const [type, place, part] = param.building
    ? [MailType.report_spied_building, { loc, building: { code } }]
    : inField
      ? [
          MailType.report_spied_resource,
          { fo: field },
          { type: MailModType.field_resource, my: 1, kingdom, kingdoms, fo: field },
        ]
      : [MailType.report_spied, { loc: enemy.loc }];
  victim.mail(type, { spyResult: 0, enemy, ...place }, [
    part || { type: MailModType.battle_title, my: 1, kingdoms },
  ]);
}

// Who holds a shrine, and with whom; its guards hear of the scout.
function spied(scout, { shrine, building, isBF, lead, self, kingdom, troops, dragos, guardians }) {
  const {
    code,
    fo: { loc },
  } = shrine;
  const [title, type] = building
    ? [{ type: MailModType.spy_building_title, building }, MailModType.spy_building_troops]
    : [{ type: MailModType.spy_shrine_title, shrine }, MailModType.spy_shrine_troops];
  const place = { [building ? 'building' : 'shrine']: { code }, loc };
  if (isPlayer(scout)) {
    scout.countAction('spy', 1);
    scout.mail(MailType.report_spy, { spyResult: 1, ...place }, [
      { ...title, isBF, ...(lead ? { leaderKingdom: kingdom } : {}) },
      guardians ? { type, guardians } : army(type, troops, dragos),
    ]);
  }
  if (isPlayer(lead))
    lead.mail(MailType.report_spied_shrine, { spyResult: 0, enemy: self, ...place }, [
      { type: MailModType.battle_title, my: 1, kingdoms: [self, kingdom] },
    ]);
}

// A skill that struck somebody's wall or troops: both lords read what it did.
function cursed([lord, victim], skill, { struck, wall }) {
  const kingdoms = [lord, victim].map(one => personRecord(lord.land.world, one));
  [lord, victim]
    .filter(isPlayer)
    .forEach((person, i) =>
      person.mail(MailType.report_atk_skill, { kingdoms, loc: kingdoms[1 - i].loc }, [
        { type: MailModType.skill_attack, skill },
        ...(struck ? [battleParts({ sides: [[], [struck]], won: true }, Number(person === victim))[0]] : []),
        ...(wall ? [wallPart(wall)] : []),
      ]),
    );
}

module.exports = { calledOff, cameHome, cameTooLate, cursed, fought, scouted, noticed, spied, learnt, won };
