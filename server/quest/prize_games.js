'use strict';
// Games of chance and feasts: the treasure hunt, the wheel, free chests, and the season's gifts.
const { on } = require('../state/news');
const { tables, find, R, A } = require('../state/tables');
const { refuse } = require('../services/refuse');
const { season, feastOf, LEVELS, road, BOXES, reached } = require('./season_feast');
const { award } = require('../social/mail_box');
const { open } = require('./chests');

const DAY = 86400 * 1000;
const iso = time => new Date(time).toISOString();
const today = ({ game }) => Math.floor(game.now() / DAY);
const roll = sides => Math.floor(Math.random() * sides);
const item = ([code, amount]) => ({ code, amount });

// --- the treasure hunt

const [NORMAL, PLATINUM] = [80802702, 80802701];
const BLUE = 10104144;
const RESET = 100;
const HUNTS = {
  [NORMAL]: {
    cost: 25,
    keys: 3,
    coin: R.crystal,
    main: [10504013, 10504003, 10504010, 10504007],
    prizes: [
      [10103003, 2],
      [10101014, 3],
      [10101023, 3],
      [10104006, 1],
      [10104024, 2],
      [10103012, 4],
      [10101032, 3],
      [10104027, 2],
      [10102009, 1],
      [10104025, 1],
    ],
    box: [
      [10104025, 3],
      [10103005, 2],
      [10101003, 1],
      [10102011, 1],
      [10104008, 1],
      [10104142, 1],
    ],
  },
  [PLATINUM]: {
    cost: 5,
    keys: 5,
    coin: BLUE,
    main: [0],
    prizes: [
      [10104142, 1],
      [10103005, 2],
      [10104025, 3],
      [10104023, 2],
      [10102027, 1],
      [10101003, 1],
      [10103006, 1],
      [10104026, 5],
      [10104008, 2],
      [10104141, 1],
    ],
    box: [
      [10104123, 1],
      [10104142, 3],
      [10101004, 1],
      [10102028, 1],
      [10103007, 1],
    ],
    gifts: [
      [5, 10103005, 2],
      [15, 10104142, 1],
      [30, 10104142, 3],
      [50, 10104123, 1],
    ],
  },
};
const giftsOf = hunt =>
  hunt.gifts || tables.th_bonus_box.map(({ level, item, count }) => [level, item, count]);

// The treasure hunts that a player is shown. With blue crystals he sees the platinum hunt until its board
// is done and he has what he won there, and the usual hunt waits.
function huntOffers(kingdom) {
  const state = huntOf(kingdom);
  state.code = PLATINUM;
  if (!kingdom.count(BLUE) && !state.boards[PLATINUM].some(Boolean) && !isDue(kingdom)) state.code = NORMAL;
  return [
    {
      _id: `${kingdom._id}-pkg${state.code}`,
      numRemain: 1,
      status: 0,
      todayClaimed: false,
      expired: iso(week(kingdom)),
      package: {
        code: state.code,
        type: 11,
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

const week = kingdom => (Math.floor((today(kingdom) - 4) / 7) + 1) * 7 * DAY + 4 * DAY;

const newBoard = code => HUNTS[code].prizes.map(() => null); // what was found, by chest

// The hunt that the player sees. Each hunt has a board of its own for a day.
function huntOf(kingdom) {
  const state = (kingdom.hunt ||= { code: NORMAL });
  state.weeks ||= {};
  if (!state.boards || state.day !== today(kingdom)) {
    state.day = today(kingdom);
    state.boards = { [NORMAL]: newBoard(NORMAL), [PLATINUM]: newBoard(PLATINUM) };
    state.isUnseen = true;
  }
  return state;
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
    award(kingdom, { mastCode: Number(code), isRoot: true }, [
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
  return {
    pkgCode: state.code,
    mainItemCode: mainOf(hunt, week(kingdom)),
    started: iso(week(kingdom) - 7 * DAY),
    ended: iso(week(kingdom)),
    expired: iso((state.day + 1) * DAY),
    freeSpinTime: 0,
    treasures: board.map(prize =>
      prize ? { status: 1, ...item(prize) } : { status: 0, code: 0, amount: 0 },
    ),
    allItems: hunt.prizes.map(item),
    openedItems: found.map(item),
    key,
    spinCost: found.length ? hunt.cost : 0,
    allSpinCost: Math.floor((found.length ? left : left - 1) * hunt.cost * 0.9),
    totalSpin: spins,
    resetCost: found.length && (hunt.coin === R.crystal ? RESET : RESET / 10), // nothing changes before
    bonus: giftsOf(hunt).map((_, i) => Boolean(gifts[i])),
    keyRewards: hunt.box.map(item),
    blueCrystal: kingdom.count(BLUE),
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
  if (coin === R.crystal) return kingdom.spend(amount);
  if (coin === BLUE && kingdom.count(BLUE) < amount) throw refuse('insufficient_blue_crystal');
  if (amount) kingdom.pay([[coin, amount]], 0, false);
}

function openChest(kingdom, i) {
  const { code, boards } = huntOf(kingdom);
  const opened = weekOf(kingdom);
  const found = boards[code].map(prize => prize?.[0]);
  const left = HUNTS[code].prizes.filter(([thing]) => !found.includes(thing));
  const prize = left[roll(left.length)];
  boards[code][i] = prize;
  opened.spins++;
  if (opened.spins % 3 === 0) opened.key++; // every third chest hides a key
  kingdom.give(...prize);
  if (!boards[code].includes(null)) boards[code] = newBoard(code);
  return item(prize);
}

// The usual hunt may still be open when blue crystals come.
function asked(kingdom, ask) {
  const state = huntOf(kingdom);
  if (ask.pkgCode !== NORMAL && ask.pkgCode !== state.code) throw refuse('no_event');
  state.code = ask.pkgCode;
  return state;
}

// --- the feast of the season

const PREMIUM = 300; // what opens the better gifts

function feastBoard(kingdom) {
  const feast = Object.assign(feastOf(kingdom), { isUnseen: false });
  const { level, left } = reached(feast);
  const need = LEVELS[level] || 0;
  return {
    rootEventId: feast.key,
    total: LEVELS.reduce((a, b) => a + b, 0),
    point: feast.given,
    num: kingdom.count(season(kingdom).piece),
    level,
    totalNeed: need,
    need: need && need - left,
    unlock: { premium: feast.premium, cost: PREMIUM, package: false },
    rewards: road.map((items, i) => ({
      level: i + 1,
      items: items.map(item),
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

// --- the wheel: the prizes as they are painted, clockwise from the top. The first is the great one.

const WHEEL = [
  [10104142, 1, 2],
  [10101002, 1, 10],
  [10104024, 3, 14],
  [10103004, 1, 14],
  [10104025, 1, 10],
  [10101014, 1, 12],
  [10101004, 1, 3],
  [10103003, 1, 16],
  [10102026, 1, 8],
  [10101023, 1, 12],
];
const [DOV, SPIN] = [10104137, 10000]; // how many a spin takes
const SPINS = 5; // paid ones a day
const SHARES = ['facebook', 'twitter', 'follow', 'discord'];

function wheelOf(kingdom) {
  const state = (kingdom.wheel ||= { shared: new Set() });
  if (state.day !== today(kingdom)) Object.assign(state, { day: today(kingdom), free: 1, left: SPINS });
  return state;
}
const wheelBoard = kingdom => {
  const { free, left, day } = wheelOf(kingdom);
  return {
    remain: free + left,
    next: iso((day + 1) * DAY),
    freePickRemain: free > 0,
    dsa: kingdom.count(DOV),
  };
};

function spin(kingdom) {
  const state = wheelOf(kingdom);
  if (state.free) state.free--;
  else if (!state.left) throw refuse('no_roulette_spin');
  else if (kingdom.count(DOV) < SPIN) throw refuse('not_enough_dsa');
  else {
    state.left--;
    kingdom.give(DOV, -SPIN);
  }
  let weight = roll(WHEEL.reduce((sum, [, , chance]) => sum + chance, 0));
  const target = WHEEL.findIndex(([, , chance]) => (weight -= chance) < 0);
  const prize = WHEEL[target];
  kingdom.give(prize[0], prize[1]);
  return { target, item: item(prize), dashboard: wheelBoard(kingdom) };
}

// --- free chests

const CHESTS = [
  ['silver', 10104024, 300 * 1000],
  ['gold', 10104025, 2 * DAY],
  ['platinum', 10104142, 7 * DAY],
];
const FIRST_TREASURE = [10503001, 1];

// They are counted by the day.
function freeChests({ freeChest, game }) {
  const day = Math.floor(game.now() / DAY);
  for (const state of Object.values(freeChest)) if (state.day !== day) Object.assign(state, { day, num: 0 });
  return freeChest;
}
on({
  newKingdom(kingdom) {
    kingdom.freeChest = { silver: { num: 0 }, gold: { num: 0 }, platinum: { num: 0 } };
  },
  record: kingdom => ({ freeChest: freeChests(kingdom) }),
});

function openFree(kingdom, type) {
  const [name, code, pause] = CHESTS[type] || [];
  const state = freeChests(kingdom)[name];
  if (!state) throw refuse('no_free_chest');
  if (
    Date.parse(state.next) > kingdom.game.now() ||
    (name === 'silver' && state.num >= Math.floor(kingdom.boost([A.free_chest], 0)))
  )
    throw refuse('no_free_chest');
  const isFirst = !state.next;
  const gains = new Map(name === 'gold' && isFirst ? [FIRST_TREASURE] : []);
  while (gains.size < 3)
    for (const [thing, amount] of open(code, 1, kingdom.level))
      if (gains.size < 5 || gains.has(thing)) gains.set(thing, (gains.get(thing) || 0) + amount);
  Object.assign(state, { num: state.num + 1, next: iso(kingdom.game.now() + pause / kingdom.game.fast) });
  for (const gain of gains) kingdom.give(...gain);
  return { gainItems: [...gains].map(item), freeChest: kingdom.freeChest };
}

const openThisWeek = ({ kingdom }) => ({
  event: {
    isOpen: true,
    isOnline: true,
    startDate: iso(week(kingdom) - 7 * DAY),
    endDate: iso(week(kingdom)),
    time: 0,
    alarm: false,
  },
});

module.exports = {
  huntOffers,
  endHunts,

  '/event/treasureHunt/open': openThisWeek,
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
    const { code, boards } = asked(kingdom, ask);
    payCoin(kingdom, dashboard(kingdom).resetCost);
    boards[code] = newBoard(code);
    return { dashboard: dashboard(kingdom) };
  },

  '/event/treasureHunt/key'({ kingdom, ask }) {
    const hunt = HUNTS[asked(kingdom, ask).code];
    const opened = weekOf(kingdom);
    if (opened.key < hunt.keys) throw refuse('not_complete');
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
    if (!gift || spins < gift[0]) throw refuse('not_complete');
    gifts[ask.bonusIdx] = true;
    const prize = giftOf(hunt, end, gift);
    kingdom.give(...prize);
    return { item: item(prize), dashboard: dashboard(kingdom) };
  },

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
    if (!takeGift(kingdom, ask.level, ask.slot)) throw refuse('not_complete');
    return {};
  },

  '/event/gathering/claim/all'({ kingdom }) {
    const taken = road.flatMap((_, i) => [0, 1].map(slot => takeGift(kingdom, i + 1, slot)));
    if (!taken.some(Boolean)) throw refuse('not_complete');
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
      bonusRewards: BOXES.map(([need, list], i) => ({ level: i + 1, need, rewards: list.map(item) })),
      rewardPoints: BOXES.map(([need, list], i) => ({
        level: i + 1,
        point: need,
        status: boxes.has(i + 1) ? 3 : point >= need ? 2 : 1,
        rewards: list.map(item),
      })),
    };
  },

  '/event/gathering/bonusRewards/claim'({ kingdom, ask }) {
    const box = BOXES[ask.level - 1];
    const { boxes } = feastOf(kingdom);
    if (boxes.has(ask.level)) throw refuse('claimed');
    if (!box || foundPieces(kingdom) < box[0]) throw refuse('not_complete');
    boxes.add(ask.level);
    for (const prize of box[1]) kingdom.give(...prize);
    return { level: ask.level };
  },

  '/event/roulette/open': openThisWeek,
  '/event/roulette/dashboard': ({ kingdom }) => ({ dashboard: wheelBoard(kingdom) }),
  '/event/roulette/spin': ({ kingdom }) => spin(kingdom),
  '/event/roulette/checkShare'({ kingdom, ask }) {
    const state = wheelOf(kingdom);
    const needsAddress = ['facebook', 'twitter'].includes(ask.type);
    const share = `${state.day}/${ask.type}`;
    if (needsAddress && !/^https?:\/\/\S+$/.test(ask.url)) throw refuse('roulette_link');
    if (!SHARES.includes(ask.type) || state.shared.has(share)) throw refuse('roulette_share');
    state.shared.add(share);
    state.free++;
    return { dashboard: wheelBoard(kingdom) };
  },

  '/item/freechest': ({ kingdom, ask }) => openFree(kingdom, ask.type),
};
