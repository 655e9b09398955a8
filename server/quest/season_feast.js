'use strict';
// The feast of the season. Players find its pieces when they hunt, gather, train and harvest, and give
// them to the feast, which has gifts for them, or trade them at its market.
const { refuse } = require('../services/refuse');
const { on, emit } = require('../state/events');
const { mailPrizes, claimRefusal } = require('../social/mail_box');
const { itemList } = require('../social/mail_parts');
const { abilitiesOf, findRow } = require('../state/tables');
const { AbilityCode, ResourceCode, BuildingCode, PieceCode, ItemCode } = require('../content/codes');
const { since } = require('./deeds');
const { season, listOf, pieceOf } = require('./seasons');

const done = deeds => ({
  hunts: deeds('monster'),
  goods: deeds('gather') + [1, 2, 3, 4].reduce((sum, kind) => sum + deeds(`harvest${10100000 + kind}`), 0),
  recruits: deeds('train'),
});

// Players find a piece for a monster, for what the kingdom's fields bring in an hour, and for as many
// troops as its barracks train at once. So a month of play buys what the market has, for small and great
// kingdoms alike.
const LEAST = 4 * abilitiesOf(findRow('building', BuildingCode.farm, 1))[0][2]; // what four young fields bring
const worth = kingdom => ({
  hunts: 4,
  goods:
    1 /
    Math.max(
      LEAST,
      kingdom.buildings.reduce((sum, { param }) => sum + (param?.prod || 0), 0),
    ),
  recruits: 2 / Math.max(1, kingdom.boosted([AbilityCode.troops_training_amount], 0)),
});

// --- its gifts

const LEVELS = Array.from({ length: 12 }, (_, i) => 10 + i * 6); // pieces from one level to the next
const MOST = LEVELS.reduce((a, b) => a + b, 0);
const road = LEVELS.map((_, i) => {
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
// More gifts for those who find many pieces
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

function reached({ given }) {
  let [level, left] = [0, given];
  while (level < LEVELS.length && left >= LEVELS[level]) left -= LEVELS[level++];
  return { level, left };
}

// What was reached of a feast, and nobody has taken
function leftovers(feast) {
  const { level } = reached(feast);
  const waits = (i, slot) => i < level && !feast.claimed.has(`${i + 1}/${slot}`);
  return [
    ...road.flatMap(([free, ...paid], i) => [
      ...(waits(i, 0) ? [free] : []),
      ...(feast.premium && waits(i, 1) ? paid : []),
    ]),
    ...BOXES.flatMap(([need, list], i) => (feast.paid >= need && !feast.boxes.has(i + 1) ? list : [])),
  ];
}

// When a feast is over, it takes the pieces that its guest still has.
function giveRest(kingdom, feast) {
  const piece = pieceOf(feast);
  const rest = Math.min(kingdom.count(piece), MOST - feast.given);
  if (rest <= 0) return;
  kingdom.give(piece, -rest);
  feast.given += rest;
}

// Some seasons last for months. Whoever has all gifts by then celebrates anew from the first of the next one.
function celebrateAnew(feast, month) {
  const { given, paid, earned = paid, boxes } = feast;
  if (feast.month === month || given < MOST || boxes.size < BOXES.length || leftovers(feast).length) return;
  const fresh = { given: 0, claimed: new Set(), premium: false, isUnseen: true, boxes: new Set() };
  Object.assign(feast, fresh, { month, paid: 0, earned: earned - paid });
}

// The player's feast. A new one begins as soon as its season does, whoever looks first.
function feastOf(kingdom) {
  const { key } = season(kingdom);
  const month = new Date(kingdom.game.now()).getUTCMonth();
  const deeds = since(kingdom, key);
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
      counted: done(deeds),
    };
    if (last) {
      giveRest(kingdom, last);
      mailPrizes(kingdom, { mastCode: listOf(last), isRoot: true }, leftovers(last));
    }
  }
  celebrateAnew(kingdom.feast, month);
  return kingdom.feast;
}

function payPieces(kingdom) {
  const feast = feastOf(kingdom);
  const { key, piece } = season(kingdom);
  const deeds = done(since(kingdom, key));
  const { counted = deeds, earned = feast.paid } = feast; // of a feast that began under older rules, only what is new counts
  const each = worth(kingdom);
  Object.assign(feast, {
    counted: deeds,
    earned: Object.keys(deeds).reduce(
      (sum, kind) => sum + (deeds[kind] - counted[kind]) * each[kind],
      earned,
    ),
  });
  const found = Math.floor(feast.earned) - feast.paid;
  if (found <= 0) return;
  feast.earned -= found; // until they are in the bag
  kingdom.give(piece, found);
}

on({
  // However a piece comes to the player, it is found: also one that is a prize, was bought or lay in a letter.
  itemsGained(kingdom, code, amount) {
    if (code !== season(kingdom).piece) return;
    const feast = feastOf(kingdom);
    feast.earned = (feast.earned ?? feast.paid) + amount;
    feast.paid += amount;
    kingdom.actionCounts[`find${code}`] = (kingdom.actionCounts[`find${code}`] || 0) + amount;
  },
});

const PREMIUM = 300; // what opens the better gifts

function feastBoard(kingdom) {
  const feast = Object.assign(feastOf(kingdom), { isUnseen: false });
  const { level, left } = reached(feast);
  const need = LEVELS[level] || 0;
  return {
    rootEventId: feast.key,
    total: MOST,
    point: feast.given,
    num: kingdom.count(season(kingdom).piece),
    level,
    totalNeed: need,
    need: need && need - left,
    unlock: { premium: feast.premium, cost: PREMIUM, package: false },
    rewards: road.map((items, i) => ({
      level: i + 1,
      items: itemList(items),
      claimed: [0, 1].map(slot => feast.claimed.has(`${i + 1}/${slot}`)),
      unlocked: feast.premium,
      status: i < level ? 0 : i === level ? 1 : 2,
    })),
  };
}

function takeGift(kingdom, level, slot) {
  const feast = feastOf(kingdom);
  const gift = `${level}/${slot}`;
  if (
    ![0, 1].includes(slot) ||
    !(level >= 1 && level <= reached(feast).level) ||
    feast.claimed.has(gift) ||
    (slot && !feast.premium)
  )
    return false;
  feast.claimed.add(gift);
  for (const prize of slot ? road[level - 1].slice(1) : road[level - 1].slice(0, 1)) kingdom.give(...prize);
  return true;
}

const foundPieces = kingdom => feastOf(kingdom).paid;
// How many boxes wait for who has found many pieces
const boxesReady = kingdom =>
  BOXES.filter(([need], i) => foundPieces(kingdom) >= need && !feastOf(kingdom).boxes.has(i + 1)).length;

module.exports = {
  payPieces,
  boxesReady,

  '/event/gathering/dashboard': ({ kingdom }) => ({ dashboard: feastBoard(kingdom) }),

  // Gives the feast one piece, or with an amount of 0 all pieces, as far as there are
  // levels left.
  '/event/gathering/use'({ kingdom, ask }) {
    const { piece } = season(kingdom);
    const { total, point, num } = feastBoard(kingdom);
    const amount = Math.min(ask.amount === 0 ? num : 1, total - point);
    if (point >= total) throw refuse('max_level');
    if (!num) throw refuse('insufficient_items', { insufficientItems: [{ code: piece, amount: 1 }] });
    kingdom.give(piece, -amount);
    feastOf(kingdom).given += amount;
    return { dashboard: feastBoard(kingdom) };
  },

  '/event/gathering/claim'({ kingdom, ask }) {
    if (!takeGift(kingdom, ask.level, ask.slot)) throw claimRefusal(kingdom, 'not_complete');
    return {};
  },

  '/event/gathering/claim/all'({ kingdom }) {
    const taken = road.flatMap((_, i) => [0, 1].map(slot => takeGift(kingdom, i + 1, slot)));
    if (!taken.some(Boolean)) throw claimRefusal(kingdom, 'not_complete');
    return {};
  },

  '/event/gathering/unlock/premium'({ kingdom }) {
    const feast = feastOf(kingdom);
    if (feast.premium) throw refuse('already_open');
    if (feast.isUnseen) throw refuse('no_event'); // he meant the last one
    kingdom.spend(PREMIUM);
    feast.premium = true;
    return {};
  },

  '/event/gathering/bonusRewards'({ kingdom }) {
    const point = foundPieces(kingdom);
    const { boxes } = feastOf(kingdom);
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
    const { boxes } = feastOf(kingdom);
    if (boxes.has(ask.level)) throw refuse('claimed');
    if (!box || foundPieces(kingdom) < box[0]) throw claimRefusal(kingdom, 'not_complete');
    boxes.add(ask.level);
    for (const prize of box[1]) kingdom.give(...prize);
    emit('progressChanged', kingdom);
    return { level: ask.level };
  },
};
