'use strict';
// Mails that report fights, hunts and scouting to the players who took part.
const { personWithDragonBonuses, guardRecords } = require('../chain/dragons');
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
const { combatBonusRecord } = require('../profile/combat_boosts');
const { wallState: lookAtWall } = require('./walls');

const GOODS = [ResourceCode.food, ResourceCode.wood, ResourceCode.stone, ResourceCode.gold];
const isPlayer = person => Boolean(person) && !person.isNeighbour;

const totalOf = (spoils, code) =>
  spoils.filter(([other]) => other === code).reduce((all, [, amount]) => all + amount, 0);
// The sections of a mail for loot: the four resources, then everything else
const lootSections = spoils =>
  lootParts(
    GOODS.map(code => totalOf(spoils, code)),
    spoils.filter(([code, amount]) => amount && !GOODS.includes(code)),
  );
// The section for resources that the winners took from the reader
const stolenSections = winners => {
  const taken = winners.flatMap(({ spoils = [] }) => spoils);
  return lootParts(
    [...GOODS, ResourceCode.crystal, ItemCode.dsa].map(code => totalOf(taken, code)),
    [],
  ).map(part => ({
    ...part,
    my: 1,
  }));
};
const wallSection = ([oldDurability, newDurability]) => ({
  type: MailModType.kingdom_wall_durability,
  oldDurability: { oldDurability, newDurability },
});
// The loot of each march of a rally; none if nobody got any, as from a shrine
function rallyLootSections(side) {
  const rallyItems = side.map(({ kingdom, spoils }) => ({
    kingdom,
    items: itemList(spoils.filter(([, amount]) => amount)),
  }));
  const isRich = side.length > 1 && rallyItems.some(({ items }) => items.length);
  return isRich ? [{ type: MailModType.item_in_rally, rallyItems }] : [];
}

// The experience that the dragon of a march has gained
const dragonXpSections = ({ dragonXpGain }) =>
  dragonXpGain ? [{ type: MailModType.drago_exp_level, dragoInfo: dragonXpGain }] : [];

// Mails a report to all players who fought, and to the `witnesses` of each side. Members of `sides` are fighter records
// (fights.js), with `lesson` for the experience of the lord. `story(my, person)` returns the mail's type, subject and
// first section.
function mailBattleReports({ sides, isWon, losses, witnesses = [[], []] }, story) {
  const readers = sides.map((side, my) =>
    [...new Set([...side.map(({ person }) => person), ...witnesses[my]])].filter(isPlayer),
  );
  if (!readers.flat().length) return;
  const lords = sides.map(side => side[0]?.person).every(Boolean)
    ? sides.map(([{ person, dragos = [] }]) => combatBonusRecord(personWithDragonBonuses(person, dragos)))
    : [];
  readers.forEach((people, my) => {
    for (const person of people) {
      const { type, subject, part: tale } = story(my, sides[my][0]?.person || person);
      // A defender's report also has the attacker's record.
      const part = my && tale.kingdom ? { ...tale, kingdoms: [sides[0][0].kingdom, tale.kingdom] } : tale;
      const { spoils = [], lesson, dragonXpGain, wall } = sides[my].find(one => one.person === person) || {};
      const isGood = isWon === (my === 0);
      person.sendMail(type, { battleResult: Number(isGood), my, ...subject }, [
        part,
        ...battleParts({ sides, won: isWon, lords }, my, losses),
        ...(my === 0 && isWon ? [...lootSections(spoils), ...rallyLootSections(sides[0])] : []),
        ...(isWon && person === sides[1][0]?.person ? stolenSections(sides[0]) : []),
        ...(lesson ? [{ type: MailModType.xp, xp: [lesson] }] : []),
        ...dragonXpSections({ dragonXpGain }),
        ...(wall && wall[0] > wall[1] ? [wallSection(wall)] : []),
      ]);
    }
  });
}

// Mails the reason why a march failed. `name` fills the text, or else the name of the target. `points` and `speed` are
// what was refunded: action points, and items that were used to speed up.
function mailFailure(person, { code }, title, reason, name, { points, speed }) {
  if (!isPlayer(person)) return;
  const textInPersonsLanguage = (key, ...args) => textOf(person.user.language || 'en', key, ...args);
  const lines = [
    textInPersonsLanguage(reason, name || textInPersonsLanguage(`fo_${code}`)),
    ...(points ? [textInPersonsLanguage('march_points_back', points)] : []),
    ...(speed.length ? [textInPersonsLanguage('march_speed_back')] : []),
  ];
  person.sendMail(MailType.system, { subject: textInPersonsLanguage(title) }, [], {
    content: lines.join('\n\n'),
  });
}
const mailTooLate = (person, target, [reason, lord], refund) =>
  mailFailure(person, target, 'march_too_late_title', reason, lord, refund);
const mailEarlyReturn = (person, target, [reason, lord], refund) =>
  mailFailure(person, target, 'march_home_title', reason, lord, refund);
const mailRallyCancelled = (person, target, refund) =>
  mailFailure(person, target, 'rally_called_off_title', 'rally_called_off', target.occupied?.name, refund);

// --- scouts

// The section for all troops at a place, summed up by kind
function troopsSection(sectionType, troops, dragos = []) {
  const kinds = mergeItems([troops.map(({ code, amount }) => [code, amount])]);
  return { type: sectionType, troops: [[{ troops: kinds, numTotal: countTroops(troops) }]], dragos };
}

// Mails the scout's owner a report about a castle, a field or a building of an alliance.
function mailScoutReport(scout, { victim, kingdom, place, troops, dragos, stock }) {
  const { code, level, loc, param } = place;
  const field = { code, level, loc };
  if (param.building) {
    return scout.sendMail(MailType.report_spy, { spyResult: 1, enemy: kingdom, building: { code }, loc }, [
      {
        type: MailModType.spy_building_title,
        isBF: false,
        building: buildingRecord(param, powerOf(troops)),
        leaderKingdom: kingdom,
      },
      troopsSection(MailModType.spy_building_troops, troops, dragos),
    ]);
  }
  if (!stock)
    return scout.sendMail(MailType.report_spy_resource, { spyResult: 1, enemy: kingdom, fo: field }, [
      { type: MailModType.spy_field_resource, kingdom, fo: field },
      troopsSection(MailModType.spy_troops_info, troops, dragos),
    ]);
  const { maxDurability, durability, atkBuf, defBuf } = lookAtWall(scout.game, victim);
  return scout.sendMail(MailType.report_spy, { spyResult: 1, enemy: kingdom, loc }, [
    { type: MailModType.spy, kingdom: { ...kingdom, wall: { maxDurability, durability, atkBuf, defBuf } } },
    { type: MailModType.spy_resource, resources: stock },
    troopsSection(MailModType.spy_troops_info, troops, dragos),
    {
      type: MailModType.spy_boosts,
      boosts: [combatBonusRecord(personWithDragonBonuses(victim, guardRecords(victim))).boosts],
    },
  ]);
}

// Mails the victim that he was scouted.
function mailScoutedNotice(victim, { enemy, kingdom, place: { code, level, loc, param }, inField }) {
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
  victim.sendMail(type, { spyResult: 0, enemy, ...place }, [
    part || { type: MailModType.battle_title, my: 1, kingdoms },
  ]);
}

// Scouting a shrine or another site: mails a report to the scout's owner, and a notice to the leader of the defenders.
function mailSiteScoutReportAndNotice(
  scout,
  { shrine, building, isBF, lead, self, kingdom, troops, dragos, guardians },
) {
  const {
    code,
    fo: { loc },
  } = shrine;
  const [title, type] = building
    ? [{ type: MailModType.spy_building_title, building }, MailModType.spy_building_troops]
    : [{ type: MailModType.spy_shrine_title, shrine }, MailModType.spy_shrine_troops];
  const place = { [building ? 'building' : 'shrine']: { code }, loc };
  if (isPlayer(scout))
    scout.sendMail(MailType.report_spy, { spyResult: 1, ...place }, [
      { ...title, isBF, ...(lead ? { leaderKingdom: kingdom } : {}) },
      guardians ? { type, guardians } : troopsSection(type, troops, dragos),
    ]);
  if (isPlayer(lead))
    lead.sendMail(MailType.report_spied_shrine, { spyResult: 0, enemy: self, ...place }, [
      { type: MailModType.battle_title, my: 1, kingdoms: [self, kingdom] },
    ]);
}

// Mails both players the effect of an attack skill on troops or a wall.
function mailSkillReports([lord, victim], skill, { struck, wall }) {
  const kingdoms = [lord, victim].map(one => personRecord(lord.land.world, one));
  [lord, victim]
    .filter(isPlayer)
    .forEach((person, i) =>
      person.sendMail(MailType.report_atk_skill, { kingdoms, loc: kingdoms[1 - i].loc }, [
        { type: MailModType.skill_attack, skill },
        ...(struck ? [battleParts({ sides: [[], [struck]], won: true }, Number(person === victim))[0]] : []),
        ...(wall ? [wallSection(wall)] : []),
      ]),
    );
}

module.exports = {
  mailRallyCancelled,
  mailEarlyReturn,
  mailTooLate,
  mailSkillReports,
  mailBattleReports,
  mailScoutReport,
  mailScoutedNotice,
  mailSiteScoutReportAndNotice,
  dragonXpSections,
  lootSections,
};
