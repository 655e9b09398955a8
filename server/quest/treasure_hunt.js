'use strict';
// The treasure hunt: a daily board of chests, keys that open a box, and gifts for the number of chests opened in a
// week.
const { tables } = require('../state/tables');
const { ResourceCode, ItemCode, PkgCode, PkgType, KingdomPackageStatus } = require('../content/codes');
const { read } = require('../content/table');
const { refuse } = require('../services/refuse');
const { mailPrizes, paidByMailOrOtherRefusal } = require('../social/mail_box');
const { periodWithBounds } = require('./action_counts');
const { DAY } = require('../services/durations');
const { isoDate } = require('../services/dates');

const endOfWeek = ({ game }) => periodWithBounds('weekly', game.now()).end;
const randomBelow = sides => Math.floor(Math.random() * sides);
const itemRecord = ([code, amount]) => ({ code, amount });

const NORMAL = 80802702;
const games = read('games');
const thingAmountPairs = rows => rows.map(({ thing, amount }) => [thing, amount]);
const rowsOf = (table, name) => games[table].filter(({ hunt }) => hunt === name);
const readHunt = name => {
  const [{ coin, price, price_again, keys, reset }] = rowsOf('hunts', name);
  return {
    coin,
    cost: price,
    again: price_again,
    keys,
    reset,
    prizes: thingAmountPairs(rowsOf('prizes', name)),
    box: thingAmountPairs(rowsOf('boxes', name)),
  };
};
const HUNTS = {
  [NORMAL]: { ...readHunt('normal'), main: games.treasures.map(({ thing }) => thing) },
  [PkgCode.treasureHunt_platinum]: {
    ...readHunt('platinum'),
    main: [0],
    gifts: rowsOf('gifts', 'platinum').map(({ chests, thing, amount }) => [chests, thing, amount]),
  },
};
const giftRowsOf = hunt =>
  hunt.gifts || tables.th_bonus_box.map(({ level, item, count }) => [level, item, count]);

// The shop's record of the current hunt. Players with enough blue crystals get the platinum hunt, until its board is
// empty and everything is claimed.
function chooseHuntPackage(kingdom) {
  const state = todaysHuntState(kingdom);
  state.code = PkgCode.treasureHunt_platinum;
  if (
    kingdom.count(ItemCode.blue_crystal) < HUNTS[PkgCode.treasureHunt_platinum].cost &&
    !state.boards[PkgCode.treasureHunt_platinum].some(Boolean) &&
    !hasClaimable(kingdom)
  )
    state.code = NORMAL;
  return {
    _id: `${kingdom._id}-pkg${state.code}`,
    numRemain: 1,
    status: KingdomPackageStatus.normal,
    todayClaimed: false,
    expired: isoDate(endOfWeek(kingdom)),
    package: {
      code: state.code,
      type: PkgType.treasureHunt,
      asset: 'treasure',
      sort: 1,
      tag: 0,
      costCode: 0,
      limit: 0,
      items: [],
    },
  };
}

const closedBoard = code => HUNTS[code].prizes.map(() => null); // the prize of each opened chest

// The player's state in the hunts. Each hunt has its own board, which is renewed daily.
function todaysHuntState(kingdom) {
  const state = (kingdom.hunt ||= { code: NORMAL });
  state.weeks ||= {};
  state.done ||= new Set(); // hunts whose first board of the day is used up
  if (!state.boards || state.day !== kingdom.game.dayNumber()) {
    state.day = kingdom.game.dayNumber();
    state.boards = {
      [NORMAL]: closedBoard(NORMAL),
      [PkgCode.treasureHunt_platinum]: closedBoard(PkgCode.treasureHunt_platinum),
    };
    state.isUnseen = true;
    state.done.clear();
  }
  return state;
}
function resetBoardAtHigherPrice({ boards, done }, code) {
  boards[code] = closedBoard(code);
  done.add(code);
}

// Keys, opened chests and gifts of the current hunt and week
function weekProgress(kingdom) {
  const { code, weeks } = todaysHuntState(kingdom);
  return (weeks[code] ||= { end: endOfWeek(kingdom), key: 0, spins: 0, gifts: [] });
}

const treasureOfWeek = ({ main }, end) => main[((end - 4 * DAY) / (7 * DAY) - 1) % main.length];
const drawBoxPrize = ({ box }) => box[randomBelow(box.length)];
const giftItemAndAmount = (hunt, weekEnd, [, thing, amount]) => [
  hunt.gifts ? thing : treasureOfWeek(hunt, weekEnd) + 100000,
  amount,
];

// Mails the unclaimed boxes and gifts of hunts whose week has ended.
function mailPrizesOfEndedHunts(kingdom) {
  const { weeks } = todaysHuntState(kingdom);
  for (const [code, { end, key, spins, gifts }] of Object.entries(weeks)) {
    if (end > kingdom.game.now()) continue;
    delete weeks[code];
    const hunt = HUNTS[code];
    const due = giftRowsOf(hunt).filter(([level], i) => spins >= level && !gifts[i]);
    mailPrizes(kingdom, { mastCode: Number(code), isRoot: true }, [
      ...Array.from({ length: Math.floor(key / hunt.keys) }, () => drawBoxPrize(hunt)),
      ...due.map(gift => giftItemAndAmount(hunt, end, gift)),
    ]);
  }
}

function hasClaimable(kingdom) {
  const hunt = HUNTS[todaysHuntState(kingdom).code];
  const { key, spins, gifts } = weekProgress(kingdom);
  return key >= hunt.keys || giftRowsOf(hunt).some(([level], i) => spins >= level && !gifts[i]);
}

function huntDashboard(kingdom) {
  const state = todaysHuntState(kingdom);
  const { key, spins, gifts } = weekProgress(kingdom);
  const hunt = HUNTS[state.code];
  const board = state.boards[state.code];
  const found = board.filter(Boolean);
  const left = board.length - found.length;
  const cost = state.done.has(state.code) ? hunt.again : hunt.cost;
  return {
    pkgCode: state.code,
    mainItemCode: treasureOfWeek(hunt, endOfWeek(kingdom)),
    started: isoDate(endOfWeek(kingdom) - 7 * DAY),
    ended: isoDate(endOfWeek(kingdom)),
    expired: isoDate((state.day + 1) * DAY),
    freeSpinTime: 0,
    treasures: board.map(prize =>
      prize ? { status: 1, ...itemRecord(prize) } : { status: 0, code: 0, amount: 0 },
    ),
    allItems: hunt.prizes.map(itemRecord),
    openedItems: found.map(itemRecord),
    key,
    spinCost: found.length ? cost : 0,
    allSpinCost: Math.floor((found.length ? left : left - 1) * cost * 0.9),
    totalSpin: spins,
    resetCost: found.length && hunt.reset, // free while no chest is open
    bonus: giftRowsOf(hunt).map((_, i) => Boolean(gifts[i])),
    keyRewards: hunt.box.map(itemRecord),
    blueCrystal: kingdom.count(ItemCode.blue_crystal),
    ...(hunt.gifts
      ? { bonusRewards: hunt.gifts.map(([level, item, count]) => ({ level, item, count })) }
      : {}),
  };
}

// Refuses if the client still shows the board of the day before.
function payInHuntCurrency(kingdom, price) {
  const { code, isUnseen } = todaysHuntState(kingdom);
  const { coin } = HUNTS[code];
  if (price && isUnseen) throw refuse('no_event');
  if (coin === ResourceCode.crystal) return kingdom.spend(price);
  if (coin === ItemCode.blue_crystal && kingdom.count(ItemCode.blue_crystal) < price)
    throw refuse('insufficient_blue_crystal');
  if (price) kingdom.pay([[coin, price]], 0, false);
}

function drawAndGiveChestPrize(kingdom, i) {
  const state = todaysHuntState(kingdom);
  const { code, boards } = state;
  const opened = weekProgress(kingdom);
  const found = boards[code].map(prize => prize?.[0]);
  const left = HUNTS[code].prizes.filter(([thing]) => !found.includes(thing));
  const prize = left[randomBelow(left.length)];
  boards[code][i] = prize;
  opened.spins++;
  if (opened.spins % 3 === 0) opened.key++; // every third chest hides a key
  kingdom.give(...prize);
  if (!boards[code].includes(null)) resetBoardAtHigherPrice(state, code);
  return itemRecord(prize);
}

// The normal hunt may still be open in the client when the player gets blue crystals.
function switchHuntAndGetState(kingdom, { pkgCode }) {
  const state = todaysHuntState(kingdom);
  if (pkgCode !== NORMAL && pkgCode !== state.code) throw refuse('no_event');
  state.code = pkgCode;
  return state;
}

module.exports = {
  chooseHuntPackage,
  mailPrizesOfEndedHunts,

  '/event/treasureHunt/dashboard'({ kingdom }) {
    todaysHuntState(kingdom).isUnseen = false;
    return { dashboard: huntDashboard(kingdom) };
  },

  '/event/treasureHunt/spin'({ kingdom, ask }) {
    const { code, boards } = switchHuntAndGetState(kingdom, ask);
    if (boards[code][ask.idx]) throw refuse('already_open');
    if (boards[code][ask.idx] !== null) throw refuse('no_event');
    payInHuntCurrency(kingdom, huntDashboard(kingdom).spinCost);
    const prize = drawAndGiveChestPrize(kingdom, ask.idx);
    return { item: prize, dashboard: huntDashboard(kingdom) };
  },

  '/event/treasureHunt/spinAll'({ kingdom, ask }) {
    const { code, boards } = switchHuntAndGetState(kingdom, ask);
    payInHuntCurrency(kingdom, huntDashboard(kingdom).allSpinCost);
    const closed = boards[code].flatMap((prize, i) => (prize ? [] : [i]));
    return { items: closed.map(i => drawAndGiveChestPrize(kingdom, i)), dashboard: huntDashboard(kingdom) };
  },

  '/event/treasureHunt/reset'({ kingdom, ask }) {
    const state = switchHuntAndGetState(kingdom, ask);
    payInHuntCurrency(kingdom, huntDashboard(kingdom).resetCost);
    // An untouched board stays, since the first board of the day is cheaper.
    if (state.boards[state.code].some(Boolean)) resetBoardAtHigherPrice(state, state.code);
    return { dashboard: huntDashboard(kingdom) };
  },

  '/event/treasureHunt/key'({ kingdom, ask }) {
    const hunt = HUNTS[switchHuntAndGetState(kingdom, ask).code];
    const opened = weekProgress(kingdom);
    if (opened.key < hunt.keys) throw paidByMailOrOtherRefusal(kingdom, 'not_complete');
    opened.key -= hunt.keys;
    const prize = drawBoxPrize(hunt);
    kingdom.give(...prize);
    return { item: itemRecord(prize), dashboard: huntDashboard(kingdom) };
  },

  '/event/treasureHunt/bonus'({ kingdom, ask }) {
    const hunt = HUNTS[switchHuntAndGetState(kingdom, ask).code];
    const { end, spins, gifts } = weekProgress(kingdom);
    const gift = giftRowsOf(hunt)[ask.bonusIdx];
    if (gifts[ask.bonusIdx]) throw refuse('claimed');
    if (!gift || spins < gift[0]) throw paidByMailOrOtherRefusal(kingdom, 'not_complete');
    gifts[ask.bonusIdx] = true;
    const prize = giftItemAndAmount(hunt, end, gift);
    kingdom.give(...prize);
    return { item: itemRecord(prize), dashboard: huntDashboard(kingdom) };
  },
};
