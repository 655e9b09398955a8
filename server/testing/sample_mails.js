'use strict';
// Samples of every kind of mail, for tests and for work on their screens, with people and places of the player's world.
// Reports with two sides have a second sample without the other side.
const { tables } = require('../state/tables');
const mailBox = require('../social/mail_box');
const { combatBonusRecord } = require('../profile/combat_boosts');
const { personRecord } = require('../social/mail_parts');
const { MailType, MailModType, TroopCode, ItemCode } = require('../content/codes');
const { recordInvitation } = require('../alliance/joining');
const { letterSamples } = require('./sample_letters');
const { battleSamples } = require('./sample_battles');

function sampleFacts(kingdom) {
  const { world } = kingdom;
  const { land } = world;
  const strangers = [...world.neighbours.values()]
    .filter(({ allianceId }) => allianceId && allianceId !== kingdom.allianceId)
    .sort((a, b) => b.power - a.power);
  const [foe, friend] = [strangers[5], strangers[20]];
  const loner = [...world.neighbours.values()].find(({ allianceId }) => !allianceId);
  const [me, enemy, ally, hermit] = [kingdom, foe, friend, loner].map(one => personRecord(world, one));
  const sampleDragon = (tokenId, level) => ({
    _id: `drago${tokenId}`,
    tokenId,
    level,
    grade: 3,
    fusion: 2,
    xp: tables.drago_level.find(row => row.level === level).xp + 50,
    parts: Array.from({ length: 7 }, (_, i) => ({ code: 1, attr: i % 5, grade: 1 + (i % 2) })),
  });
  const army = (scale, ...codes) => codes.map((code, i) => ({ code, amount: scale * (codes.length - i) }));
  const lossesOf = (troops, lossShare) =>
    troops.map(({ code, amount }) => ({
      code,
      wounded: Math.round(amount * lossShare * 0.8),
      dead: Math.round(amount * lossShare * 0.2),
    }));
  const participant = (kingdom, troops, lossShare, more = {}) => ({
    kingdom,
    troops,
    hurt: lossesOf(troops, lossShare),
    ...more,
  });
  return {
    kingdom,
    world,
    land,
    foe,
    me,
    enemy,
    ally,
    hermit,
    dragons: [sampleDragon(10007, 12), sampleDragon(23, 3), sampleDragon(24, 1)],
    mySide: lossShare => [
      participant(me, army(1200, TroopCode.knight, TroopCode.longbowman, TroopCode.horseman), lossShare, {
        dragos: [sampleDragon(10007, 12), sampleDragon(23, 3)],
      }),
    ],
    mySideWithAllies: lossShare => [
      participant(me, army(900, TroopCode.knight, TroopCode.longbowman), lossShare),
      participant(ally, army(700, TroopCode.guardian, TroopCode.dragoon), lossShare, {
        dragos: [sampleDragon(24, 1)],
      }),
      participant(hermit, army(300, TroopCode.hunter), lossShare),
    ],
    enemySide: lossShare => [
      participant(
        enemy,
        army(1100, TroopCode.guardian, TroopCode.ranger, TroopCode.heavycavalry, TroopCode.crusader),
        lossShare,
        {
          dragos: [sampleDragon(10011, 20)],
        },
      ),
    ],
    lords: [kingdom, foe].map(combatBonusRecord),
    xp: {
      type: MailModType.xp,
      xp: [
        {
          kingdomId: me._id,
          oldLevel: 4,
          newLevel: 5,
          xp: tables.lord_level.find(({ level }) => level === 5).xp + 40,
          incXP: 380,
        },
      ],
    },
    fire: {
      type: MailModType.drago_exp_level,
      dragoInfo: { drago: sampleDragon(10007, 12), incXP: 120, oldLevel: 11, newLevel: 12 },
    },
  };
}

const SIDES = ['kingdoms', 'troops', 'boosts', 'treasures', 'masteries'];
const hasTwoSides = part => part.my !== undefined && (part.battleResult || SIDES.some(name => part[name]));

// A section of a report without the data of the other side
function withoutOtherSide(part) {
  if (!hasTwoSides(part)) return part;
  const ownSideOnly = bothSides => (part.my ? [null, bothSides[1]] : bothSides.slice(0, 1));
  const withOwnSideOnly = record =>
    Object.fromEntries(
      Object.entries(record).map(([name, value]) => [
        name,
        [...SIDES, 'deltaPower', 'deltaTroops', 'before', 'after'].includes(name)
          ? ownSideOnly(value)
          : value,
      ]),
    );
  return {
    ...withOwnSideOnly(part),
    ...(part.battleResult ? { battleResult: withOwnSideOnly(part.battleResult) } : {}),
  };
}

const odd = {
  type: MailType.report_spy,
  subject: { spyResult: 1 },
  param: [
    { type: 99 },
    { type: -1 },
    { type: 'seven' },
    null,
    'text',
    ...Array.from({ length: 54 }, (_, type) => ({ type })),
    { type: MailModType.spy_troops_info, troops: [[]] },
    { type: MailModType.spy_resource, resources: [5] },
    { type: MailModType.obtain_item, items: [{ code: ItemCode.hourglass_15m, amount: 5 }] },
  ],
};

function allSamples(kingdom) {
  const known = sampleFacts(kingdom);
  const whole = Object.entries({ ...letterSamples(known), ...battleSamples(known) }).map(
    ([kind, [type, subject, param, more]]) => ({ kind, type, subject, param, ...more }),
  );
  const halves = whole
    .filter(({ param }) => param?.some(hasTwoSides))
    .map(mail => ({ ...mail, kind: `${mail.kind}Alone`, param: mail.param.map(withoutOtherSide) }));
  return [...whole, ...halves, { kind: 'odd', ...odd }];
}

// Writes the player a mail of each kind, or of `kinds`. Returns the mails.
function addSampleMails(kingdom, kinds) {
  const all = allSamples(kingdom);
  const unknown = kinds?.find(name => !all.some(({ kind }) => kind === name));
  if (unknown) throw new Error(`no mail ${unknown}`);
  return all
    .filter(({ kind }) => !kinds || kinds.includes(kind))
    .map(mail => {
      if (mail.kind === 'invitation') recordInvitation(kingdom, mail.param[0].alliance);
      return mailBox.addMail(kingdom, mail);
    });
}

module.exports = { addSampleMails };

// node server/testing/sample_mails.js [kind...]: prints them as JSON
if (require.main === module) {
  const { Game } = require('../game');
  const game = new Game({ quiet: true });
  const kinds = process.argv.slice(2);
  game.address = 'http://127.0.0.1:8080';
  console.log(
    JSON.stringify(
      addSampleMails(game.addUserWithKingdom('guest', 'one').kingdom, kinds.length ? kinds : undefined),
      null,
      1,
    ),
  );
  game.reset();
}
