'use strict';
// The treasure hunt: a board of chests each day, keys to a box, and gifts for those who open many in a week.
const { tables } = require('../state/tables');
const { ResourceCode, ItemCode, PkgCode, PkgType, KingdomPackageStatus } = require('../content/codes');
const { read } = require('../content/table');
const { refuse } = require('../services/refuse');
const { mailPrizes, claimRefusal } = require('../social/mail_box');
const { periodOf } = require('./deeds');
const { DAY } = require('../services/durations');
const { isoDate } = require('../services/dates');

const week = ({ game }) => periodOf('weekly', game.now()).end;
const roll = sides => Math.floor(Math.random() * sides);
const item = ([code, amount]) => ({ code, amount });

const NORMAL = 80802702;
const games = read('games');
const pairs = rows => rows.map(({ thing, amount }) => [thing, amount]);
const rowsOf = (table, name) => games[table].filter(({ hunt }) => hunt === name);
const huntNamed = name => {
  const [{ coin, price, price_again, keys, reset }] = rowsOf('hunts', name);
  return {
    coin,
    cost: price,
    again: price_again,
    keys,
    reset,
    prizes: pairs(rowsOf('prizes', name)),
    box: pairs(rowsOf('boxes', name)),
  };
};
const HUNTS = {
  [NORMAL]: { ...huntNamed('normal'), main: games.treasures.map(({ thing }) => thing) },
  [PkgCode.treasureHunt_platinum]: {
    ...huntNamed('platinum'),
    main: [0],
    gifts: rowsOf('gifts', 'platinum').map(({ chests, thing, amount }) => [chests, thing, amount]),
  },
};
const giftsOf = hunt =>
  hunt.gifts || tables.th_bonus_box.map(({ level, item, count }) => [level, item, count]);

// The treasure hunts that a player is shown. With blue crystals for a chest he sees the platinum hunt until
// its board is done and he has what he won there, and the usual hunt waits.
function huntOffers(kingdom) {
  const state = huntOf(kingdom);
  state.code = PkgCode.treasureHunt_platinum;
  if (
    kingdom.count(ItemCode.blue_crystal) < HUNTS[PkgCode.treasureHunt_platinum].cost &&
    !state.boards[PkgCode.treasureHunt_platinum].some(Boolean) &&
    !isDue(kingdom)
  )
    state.code = NORMAL;
  return [
    {
      _id: `${kingdom._id}-pkg${state.code}`,
      numRemain: 1,
      status: KingdomPackageStatus.normal,
      todayClaimed: false,
      expired: isoDate(week(kingdom)),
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
    },
  ];
}

const newBoard = code => HUNTS[code].prizes.map(() => null); // what was found, by chest

// The hunt that the player sees. Each hunt has a board of its own for a day.
function huntOf(kingdom) {
  const state = (kingdom.hunt ||= { code: NORMAL });
  state.weeks ||= {};
  state.done ||= new Set(); // hunts of which he has had a board today
  if (!state.boards || state.day !== kingdom.game.today()) {
    state.day = kingdom.game.today();
    state.boards = {
      [NORMAL]: newBoard(NORMAL),
      [PkgCode.treasureHunt_platinum]: newBoard(PkgCode.treasureHunt_platinum),
    };
    state.isUnseen = true;
    state.done.clear();
  }
  return state;
}
function layOut({ boards, done }, code) {
  boards[code] = newBoard(code);
  done.add(code);
}

// Keys, opened chests and gifts belong to one of the hunts, and to its week.
function weekOf(kingdom) {
  const { code, weeks } = huntOf(kingdom);
  return (weeks[code] ||= { end: week(kingdom), key: 0, spins: 0, gifts: [] });
}

const mainOf = ({ main }, end) => main[((end - 4 * DAY) / (7 * DAY) - 1) % main.length];
const openBox = ({ box }) => box[roll(box.length)];
const giftOf = (hunt, end, [, thing, amount]) => [hunt.gifts ? thing : mainOf(hunt, end) + 100000, amount];

// After its week, the boxes and gifts that a hunt has brought and nobody has fetched come by mail.
function endHunts(kingdom) {
  const { weeks } = huntOf(kingdom);
  for (const [code, { end, key, spins, gifts }] of Object.entries(weeks)) {
    if (end > kingdom.game.now()) continue;
    delete weeks[code];
    const hunt = HUNTS[code];
    const due = giftsOf(hunt).filter(([level], i) => spins >= level && !gifts[i]);
    mailPrizes(kingdom, { mastCode: Number(code), isRoot: true }, [
      ...Array.from({ length: Math.floor(key / hunt.keys) }, () => openBox(hunt)),
      ...due.map(gift => giftOf(hunt, end, gift)),
    ]);
  }
}

// Whether a box or a gift of the hunt waits for him
function isDue(kingdom) {
  const hunt = HUNTS[huntOf(kingdom).code];
  const { key, spins, gifts } = weekOf(kingdom);
  return key >= hunt.keys || giftsOf(hunt).some(([level], i) => spins >= level && !gifts[i]);
}

function dashboard(kingdom) {
  const state = huntOf(kingdom);
  const { key, spins, gifts } = weekOf(kingdom);
  const hunt = HUNTS[state.code];
  const board = state.boards[state.code];
  const found = board.filter(Boolean);
  const left = board.length - found.length;
  const cost = state.done.has(state.code) ? hunt.again : hunt.cost;
  return {
    pkgCode: state.code,
    mainItemCode: mainOf(hunt, week(kingdom)),
    started: isoDate(week(kingdom) - 7 * DAY),
    ended: isoDate(week(kingdom)),
    expired: isoDate((state.day + 1) * DAY),
    freeSpinTime: 0,
    treasures: board.map(prize =>
      prize ? { status: 1, ...item(prize) } : { status: 0, code: 0, amount: 0 },
    ),
    allItems: hunt.prizes.map(item),
    openedItems: found.map(item),
    key,
    spinCost: found.length ? cost : 0,
    allSpinCost: Math.floor((found.length ? left : left - 1) * cost * 0.9),
    totalSpin: spins,
    resetCost: found.length && hunt.reset, // nothing changes before
    bonus: giftsOf(hunt).map((_, i) => Boolean(gifts[i])),
    keyRewards: hunt.box.map(item),
    blueCrystal: kingdom.count(ItemCode.blue_crystal),
    ...(hunt.gifts
      ? { bonusRewards: hunt.gifts.map(([level, item, count]) => ({ level, item, count })) }
      : {}),
  };
}

// Nobody pays for a board that came while his finger was on its way to the last one.
function payCoin(kingdom, amount) {
  const { code, isUnseen } = huntOf(kingdom);
  const { coin } = HUNTS[code];
  if (amount && isUnseen) throw refuse('no_event');
  if (coin === ResourceCode.crystal) return kingdom.spend(amount);
  if (coin === ItemCode.blue_crystal && kingdom.count(ItemCode.blue_crystal) < amount)
    throw refuse('insufficient_blue_crystal');
  if (amount) kingdom.pay([[coin, amount]], 0, false);
}

function openChest(kingdom, i) {
  const state = huntOf(kingdom);
  const { code, boards } = state;
  const opened = weekOf(kingdom);
  const found = boards[code].map(prize => prize?.[0]);
  const left = HUNTS[code].prizes.filter(([thing]) => !found.includes(thing));
  const prize = left[roll(left.length)];
  boards[code][i] = prize;
  opened.spins++;
  if (opened.spins % 3 === 0) opened.key++; // every third chest hides a key
  kingdom.give(...prize);
  if (!boards[code].includes(null)) layOut(state, code);
  return item(prize);
}

// The usual hunt may still be open when blue crystals come.
function asked(kingdom, ask) {
  const state = huntOf(kingdom);
  if (ask.pkgCode !== NORMAL && ask.pkgCode !== state.code) throw refuse('no_event');
  state.code = ask.pkgCode;
  return state;
}

module.exports = {
  huntOffers,
  endHunts,

  '/event/treasureHunt/dashboard'({ kingdom }) {
    huntOf(kingdom).isUnseen = false;
    return { dashboard: dashboard(kingdom) };
  },

  '/event/treasureHunt/spin'({ kingdom, ask }) {
    const { code, boards } = asked(kingdom, ask);
    if (boards[code][ask.idx]) throw refuse('already_open');
    if (boards[code][ask.idx] !== null) throw refuse('no_event');
    payCoin(kingdom, dashboard(kingdom).spinCost);
    const prize = openChest(kingdom, ask.idx);
    return { item: prize, dashboard: dashboard(kingdom) };
  },

  '/event/treasureHunt/spinAll'({ kingdom, ask }) {
    const { code, boards } = asked(kingdom, ask);
    payCoin(kingdom, dashboard(kingdom).allSpinCost);
    const closed = boards[code].flatMap((prize, i) => (prize ? [] : [i]));
    return { items: closed.map(i => openChest(kingdom, i)), dashboard: dashboard(kingdom) };
  },

  '/event/treasureHunt/reset'({ kingdom, ask }) {
    const state = asked(kingdom, ask);
    payCoin(kingdom, dashboard(kingdom).resetCost);
    // A board that nobody has touched stays, and with it the price of a day's first one.
    if (state.boards[state.code].some(Boolean)) layOut(state, state.code);
    return { dashboard: dashboard(kingdom) };
  },

  '/event/treasureHunt/key'({ kingdom, ask }) {
    const hunt = HUNTS[asked(kingdom, ask).code];
    const opened = weekOf(kingdom);
    if (opened.key < hunt.keys) throw claimRefusal(kingdom, 'not_complete');
    opened.key -= hunt.keys;
    const prize = openBox(hunt);
    kingdom.give(...prize);
    return { item: item(prize), dashboard: dashboard(kingdom) };
  },

  '/event/treasureHunt/bonus'({ kingdom, ask }) {
    const hunt = HUNTS[asked(kingdom, ask).code];
    const { end, spins, gifts } = weekOf(kingdom);
    const gift = giftsOf(hunt)[ask.bonusIdx];
    if (gifts[ask.bonusIdx]) throw refuse('claimed');
    if (!gift || spins < gift[0]) throw claimRefusal(kingdom, 'not_complete');
    gifts[ask.bonusIdx] = true;
    const prize = giftOf(hunt, end, gift);
    kingdom.give(...prize);
    return { item: item(prize), dashboard: dashboard(kingdom) };
  },
};
