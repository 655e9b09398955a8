'use strict';
// The puzzle: each stage takes a life. The life comes back with a victory, which also brings a prize, or
// with time. Who wins the last stage once more has his life back only with time: crystals are dear.
const { ResourceCode } = require('../content/codes');
const { tables } = require('../state/tables');
const { MINUTE } = require('../services/durations');

const MOST = 5;
const AGAIN = { reward_code_1: ResourceCode.crystal, reward_value_1: 10 }; // whoever has won the last stage wins this there
const INTERVAL = 30 * MINUTE;
// What newcomers find below the board. Their device counts it from then on.
const BOOSTS = { ExtraMoves: 3, FreeMove: 3, ExplodeArea: 3, Bomb: 3, MulticolorCandy: 3 };

// When a stage is begun again within this time, it is the same stage and costs no second life: the first
// answer may have come too late.
const SAME = 2 * MINUTE;

// Whoever leaves so soon has come by mistake, and keeps his life.
const GLANCE = 10 * 1000;

function account(kingdom) {
  const { game } = kingdom;
  const wait = INTERVAL / game.fast;
  kingdom.puzzle ||= { stageNum: 1, life: MOST, next: game.now() };
  const p = kingdom.puzzle;
  while (p.life < MOST && p.next <= game.now()) {
    p.life++;
    p.next += wait;
  }
  if (p.life >= MOST) p.next = game.now() + wait;
  return p;
}

const hasJustBegun = ({ game, puzzle: { begun } }) => game.now() - begun < GLANCE / game.fast;
function giveBack(p) {
  p.life = Math.min(p.life + 1, MOST);
  p.paid = p.paidBefore;
}

function stageOf({ stageNum, isMaster }) {
  const stage = tables.match3_stage[stageNum - 1];
  return isMaster ? { ...stage, ...AGAIN } : stage;
}

function state(kingdom) {
  const p = account(kingdom);
  const { stageNum, life, next } = p;
  return {
    status: {
      stageNum,
      life,
      lifeMax: MOST,
      regenTime: new Date(next).toISOString(),
      regenInterval: INTERVAL / kingdom.game.fast,
    },
    stageInfo: stageOf(p),
  };
}

module.exports = {
  account,
  '/puzzle/enter': ({ kingdom }) => ({ ...state(kingdom), boosts: BOOSTS }),

  '/puzzle/start'({ kingdom }) {
    const p = account(kingdom);
    const now = kingdom.game.now();
    if (now - p.begun < SAME) return state(kingdom);
    if (p.life < 1) return { code: 'no_life' };
    if (kingdom.level < tables.match3_stage[p.stageNum - 1].level_limit) return { code: 'level_limit' };
    p.life--;
    p.begun = now;
    p.paidBefore = p.paid;
    p.paid = p.stageNum;
    return state(kingdom);
  },

  // A victory may be told days later, or once more when its answer got lost. It counts once for each life,
  // whatever became of later tries at the stage.
  '/puzzle/end'({ kingdom, ask: { isClear } }) {
    const p = account(kingdom);
    const stage = stageOf(p);
    if (isClear && isClear !== p.stageNum) return state(kingdom);
    if (!isClear && hasJustBegun(kingdom)) giveBack(p);
    if (isClear && p.paid === p.stageNum) {
      kingdom.give(stage.reward_code_1, stage.reward_value_1);
      if (!p.isMaster) p.life = Math.min(p.life + 1, MOST);
      if (p.stageNum < tables.match3_stage.length) p.stageNum++;
      else p.isMaster = true;
      p.paid = 0;
    }
    p.begun = 0;
    return state(kingdom);
  },
};
