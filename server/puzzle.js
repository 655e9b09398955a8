'use strict';
// The puzzle: each stage takes a life, and lives come back with time. A new stage brings its prize.
const { tables } = require('./tables');

const MOST = 5;
const INTERVAL = 30 * 60 * 1000;

function account(kingdom) {
  const { game } = kingdom,
    wait = INTERVAL / game.fast;
  kingdom.puzzle ||= { stageNum: 1, life: MOST, next: game.now() };
  const p = kingdom.puzzle;
  while (p.life < MOST && p.next <= game.now()) {
    p.life++;
    p.next += wait;
  }
  if (p.life >= MOST) p.next = game.now() + wait;
  return p;
}

function state(kingdom) {
  const { stageNum, life, next } = account(kingdom);
  return {
    status: { stageNum, life, lifeMax: MOST, regenTime: new Date(next).toISOString(), regenInterval: INTERVAL / kingdom.game.fast },
    stageInfo: tables.match3_stage[stageNum - 1],
  };
}

module.exports = {
  '/puzzle/enter': state,

  '/puzzle/start'(kingdom) {
    const p = account(kingdom);
    if (p.life < 1) return { code: 'no_life' };
    p.life--;
    return state(kingdom);
  },

  '/puzzle/end'(kingdom, { isClear }) {
    const p = account(kingdom),
      stage = tables.match3_stage[p.stageNum - 1];
    if (isClear === p.stageNum) {
      kingdom.give(stage.reward_code_1, stage.reward_value_1);
      p.stageNum = Math.min(p.stageNum + 1, tables.match3_stage.length);
    }
    return state(kingdom);
  },
};
