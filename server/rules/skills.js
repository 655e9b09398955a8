'use strict';
// The lord's skills: treasures lend them. What a skill gives lasts a while, then it rests.
const { tables, abilities, A } = require('../tables');
const { refuse } = require('../refuse');

const CURSE = 3;
const SKILL = 2;
const find = (code, level) => tables.askill.find(row => row.code === code && row.level === level);

function skill(kingdom, [code, { level, next, end }]) {
  const row = find(code, level);
  return { code, level, coolTime: row.cooltime, duration: row.duration || 0, nextSkillTime: new Date(next).toISOString(), endTime: new Date(end).toISOString() };
}

function harvest(kingdom) {
  for (const b of kingdom.buildings) {
    const amount = kingdom.ready(b);
    if (!amount) continue;
    Object.assign(b, { harvested: 0, lastHarvested: kingdom.game.date() });
    kingdom.give(10100001 + b.code - 40100202, amount);
    kingdom.push('/building/update', b, 3);
  }
}

module.exports = {
  '/skill/list': ({ kingdom }) => ({ skills: [...kingdom.skills].map(entry => skill(kingdom, entry)) }),

  // Whether it can be used now: else when
  '/skill/check'({ kingdom, ask, game }) {
    const own = kingdom.skills.get(ask.code);
    if (!own) throw refuse('no_skill');
    return own.next > game.now() ? { skill: skill(kingdom, [ask.code, own]) } : {};
  },

  '/skill/use'({ kingdom, ask, game, path }) {
    const own = kingdom.skills.get(ask.code);
    if (!own) throw refuse('no_skill');
    if (own.next > game.now()) throw refuse('not_cooltime_skill');
    const row = find(ask.code, own.level),
      lasts = ((row.duration || 0) * 1000) / game.fast;
    if (row.type === CURSE) throw game.noRule(`${path} ${ask.code}`);
    if (abilities(row).some(([code]) => code === A.instant_harvest)) harvest(kingdom);
    else if (lasts) kingdom.bless(row, SKILL, { skillCode: ask.code }, game.now() + lasts);
    else throw game.noRule(`${path} ${ask.code}`);
    Object.assign(own, { end: game.now() + lasts, next: game.now() + (row.cooltime * 1000) / game.fast });
    return {};
  },
};
