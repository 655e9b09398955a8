'use strict';
// The feast of the season. Players get its pieces for hunting, gathering, training and harvesting. They use them up for
// levels with gifts, or exchange them at the market.
const { refuse } = require('../services/refuse');
const { on, emit } = require('../state/events');
const { mailPrizes, paidByMailOrOtherRefusal } = require('../social/mail_box');
const { itemList } = require('../social/mail_parts');
const { abilitiesOf, findRow } = require('../state/tables');
const { AbilityCode, ResourceCode, BuildingCode, PieceCode, ItemCode } = require('../content/codes');
const { findOrReplaceCounter } = require('./action_counts');
const { currentSeason, gatheringEventCode, pieceOf } = require('./seasons');

const feastActionTotals = countOf => ({
  hunts: countOf('monster'),
  goods:
    countOf('gather') + [1, 2, 3, 4].reduce((sum, kind) => sum + countOf(`harvest${10100000 + kind}`), 0),
  recruits: countOf('train'),
});

// The pieces for a harvest depend on the kingdom's production, and those for recruits on its barracks, so that a
// month of play is enough for the whole market in small and large kingdoms.
const LEAST = 4 * abilitiesOf(findRow('building', BuildingCode.farm, 1))[0][2]; // production of four fields of level 1
const piecesPerAction = kingdom => ({
  hunts: 4,
  goods:
    1 /
    Math.max(
      LEAST,
      kingdom.buildings.reduce((sum, { param }) => sum + (param?.prod || 0), 0),
    ),
  recruits: 2 / Math.max(1, kingdom.boosted([AbilityCode.troops_training_amount], 0)),
});

// --- gifts

const LEVELS = Array.from({ length: 12 }, (_, i) => 10 + i * 6); // pieces from one level to the next
const MOST = LEVELS.reduce((a, b) => a + b, 0);
const LEVEL_GIFTS = LEVELS.map((_, i) => {
  const n = i + 1;
  return [
    [
      [ItemCode.hourglass_5m, PieceCode.normal, ItemCode.silver_chest, ItemCode.hourglass_15m][i % 4],
      i % 4 === 2 ? 1 + (i >> 2) : 2 + i,
    ],
    [ResourceCode.crystal, 10 * n],
    [
      [ItemCode.silver_chest, ItemCode.hourglass_1h, ItemCode.gold_chest][i % 3],
      i % 3 === 2 ? 1 + (i >> 2) : 1 + (i >> 1),
    ],
  ];
});
// [number of pieces found in all, items]
const BOXES = [
  [
    60,
    [
      [ItemCode.hourglass_1h, 2],
      [ItemCode.food_5k, 3],
    ],
  ],
  [
    160,
    [
      [ItemCode.silver_chest, 5],
      [ItemCode.gathering_bell_8h, 1],
    ],
  ],
  [
    320,
    [
      [ItemCode.gold_chest, 3],
      [ItemCode.hourglass_3h, 1],
    ],
  ],
  [
    500,
    [
      [ItemCode.platinum_chest, 1],
      [ItemCode.gold_chest, 3],
    ],
  ],
];

function feastProgress({ given }) {
  let [level, left] = [0, given];
  while (level < LEVELS.length && left >= LEVELS[level]) left -= LEVELS[level++];
  return { level, left };
}

// The gifts of reached levels and boxes that weren't claimed
function unclaimedGifts(feast) {
  const { level } = feastProgress(feast);
  const isUnclaimed = (i, slot) => i < level && !feast.claimed.has(`${i + 1}/${slot}`);
  return [
    ...LEVEL_GIFTS.flatMap(([free, ...paid], i) => [
      ...(isUnclaimed(i, 0) ? [free] : []),
      ...(feast.premium && isUnclaimed(i, 1) ? paid : []),
    ]),
    ...BOXES.flatMap(([need, list], i) => (feast.paid >= need && !feast.boxes.has(i + 1) ? list : [])),
  ];
}

// Uses up the remaining pieces when a feast has ended.
function handInRemainingPieces(kingdom, feast) {
  const piece = pieceOf(feast);
  const rest = Math.min(kingdom.count(piece), MOST - feast.given);
  if (rest <= 0) return;
  kingdom.give(piece, -rest);
  feast.given += rest;
}

// In seasons of several months, a player who has claimed all gifts starts over with the next month.
function restartInNewMonthIfComplete(feast, month) {
  const { given, paid, earned = paid, boxes } = feast;
  if (feast.month === month || given < MOST || boxes.size < BOXES.length || unclaimedGifts(feast).length)
    return;
  const fresh = { given: 0, claimed: new Set(), premium: false, isUnseen: true, boxes: new Set() };
  Object.assign(feast, fresh, { month, paid: 0, earned: earned - paid });
}

// The state of the current season's feast. Closes the last one when the season has changed.
function closePastFeastAndGetCurrent(kingdom) {
  const { key } = currentSeason(kingdom);
  const month = new Date(kingdom.game.now()).getUTCMonth();
  const countOf = findOrReplaceCounter(kingdom, key);
  const { feast: last } = kingdom;
  if (last?.key !== key) {
    kingdom.feast = {
      key,
      month,
      paid: 0,
      given: 0,
      claimed: new Set(),
      premium: false,
      isUnseen: true,
      boxes: new Set(),
      earned: 0,
      counted: feastActionTotals(countOf),
    };
    if (last) {
      handInRemainingPieces(kingdom, last);
      mailPrizes(kingdom, { mastCode: gatheringEventCode(last), isRoot: true }, unclaimedGifts(last));
    }
  }
  restartInNewMonthIfComplete(kingdom.feast, month);
  return kingdom.feast;
}

function giveEarnedPieces(kingdom) {
  const feast = closePastFeastAndGetCurrent(kingdom);
  const { key, piece } = currentSeason(kingdom);
  const actions = feastActionTotals(findOrReplaceCounter(kingdom, key));
  const { counted = actions, earned = feast.paid } = feast; // missing in older saved games: only new actions count
  const each = piecesPerAction(kingdom);
  Object.assign(feast, {
    counted: actions,
    earned: Object.keys(actions).reduce(
      (sum, kind) => sum + (actions[kind] - counted[kind]) * each[kind],
      earned,
    ),
  });
  const found = Math.floor(feast.earned) - feast.paid;
  if (found <= 0) return;
  feast.earned -= found; // the handler of itemsGained adds them again
  kingdom.give(piece, found);
}

// All pieces count as found, also bought ones and prizes.
function addGainedPiecesToFeast(kingdom, code, amount) {
  if (code !== currentSeason(kingdom).piece) return;
  const feast = closePastFeastAndGetCurrent(kingdom);
  feast.earned = (feast.earned ?? feast.paid) + amount;
  feast.paid += amount;
  kingdom.actionCounts[`find${code}`] = (kingdom.actionCounts[`find${code}`] || 0) + amount;
}

on({ itemsGained: addGainedPiecesToFeast });

const PREMIUM = 300; // crystals that unlock the premium gifts

function markSeenAndGetDashboard(kingdom) {
  const feast = Object.assign(closePastFeastAndGetCurrent(kingdom), { isUnseen: false });
  const { level, left } = feastProgress(feast);
  const need = LEVELS[level] || 0;
  return {
    rootEventId: feast.key,
    total: MOST,
    point: feast.given,
    num: kingdom.count(currentSeason(kingdom).piece),
    level,
    totalNeed: need,
    need: need && need - left,
    unlock: { premium: feast.premium, cost: PREMIUM, package: false },
    rewards: LEVEL_GIFTS.map((items, i) => ({
      level: i + 1,
      items: itemList(items),
      claimed: [0, 1].map(slot => feast.claimed.has(`${i + 1}/${slot}`)),
      unlocked: feast.premium,
      status: i < level ? 0 : i === level ? 1 : 2,
    })),
  };
}

function tryClaimGift(kingdom, level, slot) {
  const feast = closePastFeastAndGetCurrent(kingdom);
  const gift = `${level}/${slot}`;
  if (
    ![0, 1].includes(slot) ||
    !(level >= 1 && level <= feastProgress(feast).level) ||
    feast.claimed.has(gift) ||
    (slot && !feast.premium)
  )
    return false;
  feast.claimed.add(gift);
  for (const prize of slot ? LEVEL_GIFTS[level - 1].slice(1) : LEVEL_GIFTS[level - 1].slice(0, 1))
    kingdom.give(...prize);
  return true;
}

const foundPieceCount = kingdom => closePastFeastAndGetCurrent(kingdom).paid;
const countReadyBoxes = kingdom =>
  BOXES.filter(
    ([need], i) => foundPieceCount(kingdom) >= need && !closePastFeastAndGetCurrent(kingdom).boxes.has(i + 1),
  ).length;

module.exports = {
  giveEarnedPieces,
  countReadyBoxes,

  '/event/gathering/dashboard': ({ kingdom }) => ({ dashboard: markSeenAndGetDashboard(kingdom) }),

  // Uses one piece, or with an amount of 0 all that the remaining levels need.
  '/event/gathering/use'({ kingdom, ask }) {
    const { piece } = currentSeason(kingdom);
    const { total, point, num } = markSeenAndGetDashboard(kingdom);
    const amount = Math.min(ask.amount === 0 ? num : 1, total - point);
    if (point >= total) throw refuse('max_level');
    if (!num) throw refuse('insufficient_items', { insufficientItems: [{ code: piece, amount: 1 }] });
    kingdom.give(piece, -amount);
    closePastFeastAndGetCurrent(kingdom).given += amount;
    return { dashboard: markSeenAndGetDashboard(kingdom) };
  },

  '/event/gathering/claim'({ kingdom, ask }) {
    if (!tryClaimGift(kingdom, ask.level, ask.slot)) throw paidByMailOrOtherRefusal(kingdom, 'not_complete');
    return {};
  },

  '/event/gathering/claim/all'({ kingdom }) {
    const taken = LEVEL_GIFTS.flatMap((_, i) => [0, 1].map(slot => tryClaimGift(kingdom, i + 1, slot)));
    if (!taken.some(Boolean)) throw paidByMailOrOtherRefusal(kingdom, 'not_complete');
    return {};
  },

  '/event/gathering/unlock/premium'({ kingdom }) {
    const feast = closePastFeastAndGetCurrent(kingdom);
    if (feast.premium) throw refuse('already_open');
    if (feast.isUnseen) throw refuse('no_event'); // the client still shows the last feast
    kingdom.spend(PREMIUM);
    feast.premium = true;
    return {};
  },

  '/event/gathering/bonusRewards'({ kingdom }) {
    const point = foundPieceCount(kingdom);
    const { boxes } = closePastFeastAndGetCurrent(kingdom);
    return {
      point,
      maxPoint: BOXES.at(-1)[0],
      bonusRewards: BOXES.map(([need, list], i) => ({ level: i + 1, need, rewards: itemList(list) })),
      rewardPoints: BOXES.map(([need, list], i) => ({
        level: i + 1,
        point: need,
        status: boxes.has(i + 1) ? 3 : point >= need ? 2 : 1,
        rewards: itemList(list),
      })),
    };
  },

  '/event/gathering/bonusRewards/claim'({ kingdom, ask }) {
    const box = BOXES[ask.level - 1];
    const { boxes } = closePastFeastAndGetCurrent(kingdom);
    if (boxes.has(ask.level)) throw refuse('claimed');
    if (!box || foundPieceCount(kingdom) < box[0]) throw paidByMailOrOtherRefusal(kingdom, 'not_complete');
    boxes.add(ask.level);
    for (const prize of box[1]) kingdom.give(...prize);
    emit('progressChanged', kingdom);
    return { level: ask.level };
  },
};
