'use strict';
// The lord's skills, which treasures lend. What a skill gives lasts a while, and then the skill rests.
const { BuffType } = require('../content/codes');
const { tables, abilities } = require('../state/tables');
const { refuse } = require('../services/refuse');

// What skills do at once, by their ability: (kingdom, value, row, id of the one whom it strikes). The others
// bless the kingdom for a while.
const effects = new Map();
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

module.exports = {
  effects,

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
    if (effects.has(power)) effects.get(power)(kingdom, value, row, ask.targetId);
    else if (lasts) kingdom.addBuff(row, BuffType.skill, { skillCode: ask.code }, game.now() + lasts);
    else throw game.reportMissingRule(`${path} ${ask.code}`);
    Object.assign(own, { end: game.now() + lasts, next: game.now() + (row.cooltime * 1000) / game.fast });
    return {};
  },
};
