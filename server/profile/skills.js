'use strict';
// The lord's skills, which worn treasures provide. Each works for a while and then has a cooldown.
const { BuffType } = require('../content/codes');
const { tables, abilitiesOf } = require('../state/tables');
const { refuse } = require('../services/refuse');

// Immediate effects, by ability: (kingdom, value, row, id of the target). Skills without one give a buff.
const effects = new Map();
const findRow = (code, level) => tables.askill.find(row => row.code === code && row.level === level);

function skillRecord(kingdom, [code, { level, next, end }]) {
  const row = findRow(code, level);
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

  '/skill/list': ({ kingdom }) => ({ skills: [...kingdom.skills].map(entry => skillRecord(kingdom, entry)) }),

  // Returns the skill's record only while it can't be used yet.
  '/skill/check'({ kingdom, ask, game }) {
    const own = kingdom.skills.get(ask.code);
    if (!own) throw refuse('no_skill');
    return own.next > game.now() ? { skill: skillRecord(kingdom, [ask.code, own]) } : {};
  },

  '/skill/use'({ kingdom, ask, game, path }) {
    const own = kingdom.skills.get(ask.code);
    if (!own) throw refuse('no_skill');
    if (own.next > game.now()) throw refuse('not_cooltime_skill');
    const row = findRow(ask.code, own.level);
    const [[power, , value]] = abilitiesOf(row);
    const lasts = ((row.duration || 0) * 1000) / game.fast;
    if (effects.has(power)) effects.get(power)(kingdom, value, row, ask.targetId);
    else if (lasts) kingdom.addBuff(row, BuffType.skill, { skillCode: ask.code }, game.now() + lasts);
    else game.refuseMissingRule(`${path} ${ask.code}`);
    Object.assign(own, { end: game.now() + lasts, next: game.now() + (row.cooltime * 1000) / game.fast });
    return {};
  },
};
