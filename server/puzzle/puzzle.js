'use strict';
// The puzzle. Each stage costs a life, which a victory returns together with a prize. Lives also return with
// time. The last stage can be repeated for crystals, but without getting the life back.
const { ResourceCode } = require('../content/codes');
const { tables } = require('../state/tables');
const { MINUTE } = require('../services/durations');

const MAX_LIVES = 5;
// prize for repeating the last stage
const REPEAT_PRIZE = { reward_code_1: ResourceCode.crystal, reward_value_1: 10 };
const LIFE_INTERVAL = 30 * MINUTE;
// First boosts of a new player. The client counts them from then on.
const FIRST_BOOSTS = { ExtraMoves: 3, FreeMove: 3, ExplodeArea: 3, Bomb: 3, MulticolorCandy: 3 };

// Starting a stage again within this time costs no second life: the reply to the first start may have got
// lost.
const RESTART_TIME = 2 * MINUTE;

// Leaving a stage within this time returns the life.
const CANCEL_TIME = 10 * 1000;

function restoreLivesAndGetPuzzle(kingdom) {
  const { game } = kingdom;
  const wait = LIFE_INTERVAL / game.fast;
  kingdom.puzzle ||= { stageNum: 1, life: MAX_LIVES, next: game.now() };
  const p = kingdom.puzzle;
  while (p.life < MAX_LIVES && p.next <= game.now()) {
    p.life++;
    p.next += wait;
  }
  if (p.life >= MAX_LIVES) p.next = game.now() + wait;
  return p;
}

const hasJustStarted = ({ game, puzzle: { begun } }) => game.now() - begun < CANCEL_TIME / game.fast;
function refundLife(p) {
  p.life = Math.min(p.life + 1, MAX_LIVES);
  p.paid = p.paidBefore;
}

function stageOf({ stageNum, isMaster }) {
  const stage = tables.match3_stage[stageNum - 1];
  return isMaster ? { ...stage, ...REPEAT_PRIZE } : stage;
}

function puzzleReply(kingdom) {
  const p = restoreLivesAndGetPuzzle(kingdom);
  const { stageNum, life, next } = p;
  return {
    status: {
      stageNum,
      life,
      lifeMax: MAX_LIVES,
      regenTime: new Date(next).toISOString(),
      regenInterval: LIFE_INTERVAL / kingdom.game.fast,
    },
    stageInfo: stageOf(p),
  };
}

module.exports = {
  restoreLivesAndGetPuzzle,
  '/puzzle/enter': ({ kingdom }) => ({ ...puzzleReply(kingdom), boosts: FIRST_BOOSTS }),

  '/puzzle/start'({ kingdom }) {
    const p = restoreLivesAndGetPuzzle(kingdom);
    const now = kingdom.game.now();
    if (now - p.begun < RESTART_TIME) return puzzleReply(kingdom);
    if (p.life < 1) return { code: 'no_life' };
    if (kingdom.level < tables.match3_stage[p.stageNum - 1].level_limit) return { code: 'level_limit' };
    p.life--;
    p.begun = now;
    p.paidBefore = p.paid;
    p.paid = p.stageNum;
    return puzzleReply(kingdom);
  },

  // The client may report a victory days later, or twice when the reply got lost. It counts once for each
  // life paid, whatever happened in later attempts.
  '/puzzle/end'({ kingdom, ask: { isClear } }) {
    const p = restoreLivesAndGetPuzzle(kingdom);
    const stage = stageOf(p);
    if (isClear && isClear !== p.stageNum) return puzzleReply(kingdom);
    if (!isClear && hasJustStarted(kingdom)) refundLife(p);
    if (isClear && p.paid === p.stageNum) {
      kingdom.give(stage.reward_code_1, stage.reward_value_1);
      if (!p.isMaster) p.life = Math.min(p.life + 1, MAX_LIVES);
      if (p.stageNum < tables.match3_stage.length) p.stageNum++;
      else p.isMaster = true;
      p.paid = 0;
    }
    p.begun = 0;
    return puzzleReply(kingdom);
  },
};
