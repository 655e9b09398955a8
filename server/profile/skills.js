'use strict';
// The lord's skills, which treasures lend. What a skill gives lasts a while, and then the skill rests.
const fights = require('../march/fights');
const { tables, abilities, A } = require('../state/tables');
const { makeEnemies } = require('../march/peace_shield');
const { refuse } = require('../services/refuse');
const { breach } = require('../kingdom/wall');
const heralds = require('../march/battle_reports');
const { powerOf } = require('../social/mail_parts');
const { call } = require('../shop/items');

const CURSE = 3;
const SKILL = 2;
const find = (code, level) => tables.askill.find(row => row.code === code && row.level === level);

function skill(kingdom, [code, { level, next, end }]) {
  const row = find(code, level);
  return {
    code,
    level,
    coolTime: row.cooltime,
    duration: row.duration || 0,
    nextSkillTime: new Date(next).toISOString(),
    endTime: new Date(end).toISOString(),
  };
}

// What stands on the fields, and what they would bear in some hours more
function harvest(kingdom, hours) {
  for (const b of kingdom.buildings) {
    if (!b.param?.prod) continue;
    const amount = kingdom.ready(b) + b.param.prod * hours;
    Object.assign(b, { harvested: 0, lastHarvested: kingdom.game.date() });
    kingdom.give(10100001 + b.code - 40100202, amount);
    kingdom.push('/building/update', b, 3);
    kingdom.did('harvest', 1);
    kingdom.did(`harvest${10100001 + b.code - 40100202}`, amount);
  }
}

// Lightning strikes so many troops, in proportion from each kind. Returns the troops that were hit.
function strike(victim, number, { marshal, world }) {
  const home = marshal.atHome(victim);
  const struck = fights.casualties(
    home,
    Math.min(
      1,
      number /
        Math.max(
          1,
          home.reduce((sum, { amount }) => sum + amount, 0),
        ),
    ),
  );
  const hurt = fights.lose(marshal, victim, struck);
  if (victim.isNeighbour) {
    const lost = powerOf(struck);
    victim.army -= lost;
    victim.power -= lost;
  }
  world.refresh(victim);
  return { kingdom: marshal.portrait(victim), troops: home, hurt };
}

// A star falls on somebody's wall, or a storm comes over his troops.
function curse(kingdom, row, targetId) {
  const { land, allianceId, _id } = kingdom;
  const { marshal, world } = land;
  const victim = world.person(targetId);
  if (!victim) throw refuse('no_from_kingdom');
  if (victim._id === _id || (allianceId && victim.allianceId === allianceId)) throw refuse('same_side');
  if (land.holder(victim).shield) throw refuse('in_shield');
  makeEnemies(kingdom);
  const [[power, , value]] = abilities(row);
  const struck = power === A.thunder && strike(victim, value, land);
  const wall = !struck && !victim.isNeighbour && breach(victim, value);
  if (!struck) fights.burn(marshal, victim);
  heralds.cursed([kingdom, victim], { code: row.code, level: row.level }, { struck, wall });
}

module.exports = {
  '/skill/list': ({ kingdom }) => ({ skills: [...kingdom.skills].map(entry => skill(kingdom, entry)) }),

  // Whether a skill can be used now, or else when
  '/skill/check'({ kingdom, ask, game }) {
    const own = kingdom.skills.get(ask.code);
    if (!own) throw refuse('no_skill');
    return own.next > game.now() ? { skill: skill(kingdom, [ask.code, own]) } : {};
  },

  '/skill/use'({ kingdom, ask, game, path }) {
    const own = kingdom.skills.get(ask.code);
    if (!own) throw refuse('no_skill');
    if (own.next > game.now()) throw refuse('not_cooltime_skill');
    const row = find(ask.code, own.level);
    const [[power, , value]] = abilities(row);
    const lasts = ((row.duration || 0) * 1000) / game.fast;
    if (row.type === CURSE) curse(kingdom, row, ask.targetId);
    else if (power === A.instant_harvest) harvest(kingdom, value);
    else if (power === A.recall_monster) call(kingdom, value, 'lurk');
    else if (lasts) kingdom.bless(row, SKILL, { skillCode: ask.code }, game.now() + lasts);
    else throw game.noRule(`${path} ${ask.code}`);
    Object.assign(own, { end: game.now() + lasts, next: game.now() + (row.cooltime * 1000) / game.fast });
    return {};
  },
};
