'use strict';
// The feast of the season. Players find its pieces when they hunt, gather, train and harvest, and give
// them to the feast or trade them at its market.
const { since } = require('./deeds');
const { award } = require('../social/mail_box');
const { abilities, find, A, R } = require('../state/tables');

const FARM = 40100202;

// By month: the feast's list of tasks, its market, and its piece
const FEASTS = {
  valentine: { gathering: 601088, market: 608, piece: 10104149, offer: 80803301 },
  birthday: { gathering: 601085, market: 606, piece: 10104139, offer: 80802201 },
  lanterns: { gathering: 601034, market: 603, piece: 10104131, offer: 80800601 },
  winter: { gathering: 601035, market: 604, piece: 10104132, offer: 80801601 },
};
const YEAR = [
  'winter',
  'valentine',
  'valentine',
  'birthday',
  'birthday',
  'birthday',
  'birthday',
  'birthday',
  'lanterns',
  'lanterns',
  'lanterns',
  'winter',
];

function season({ game }) {
  const now = new Date(game.now());
  const [year, month] = [now.getUTCFullYear(), now.getUTCMonth()];
  const name = YEAR[month];
  let [first, last] = [month, month];
  while (YEAR[(first + 11) % 12] === name) first--;
  while (YEAR[(last + 1) % 12] === name) last++;
  const start = Date.UTC(year, first);
  return { ...FEASTS[name], key: `${name}${start}`, start, end: Date.UTC(year, last + 1) };
}

const done = deeds => ({
  hunts: deeds('monster'),
  goods: deeds('gather') + [1, 2, 3, 4].reduce((sum, kind) => sum + deeds(`harvest${10100000 + kind}`), 0),
  recruits: deeds('train'),
});

// Players find a piece for a monster, for what the kingdom's fields bring in an hour, and for as many
// troops as its barracks train at once. So a month of play buys what the market has, for small and great
// kingdoms alike.
const LEAST = 4 * abilities(find('building', FARM, 1))[0][2]; // what four young fields bring
const worth = kingdom => ({
  hunts: 4,
  goods:
    1 /
    Math.max(
      LEAST,
      kingdom.buildings.reduce((sum, { param }) => sum + (param?.prod || 0), 0),
    ),
  recruits: 2 / Math.max(1, kingdom.boost([A.training_amount], 0)),
});

// --- its gifts

const LEVELS = Array.from({ length: 12 }, (_, i) => 10 + i * 6); // pieces from one level to the next
const road = LEVELS.map((_, i) => {
  const n = i + 1;
  return [
    [[10103002, 10104028, 10104024, 10103003][i % 4], i % 4 === 2 ? 1 + (i >> 2) : 2 + i],
    [R.crystal, 10 * n],
    [[10104024, 10103004, 10104025][i % 3], i % 3 === 2 ? 1 + (i >> 2) : 1 + (i >> 1)],
  ];
});
// More gifts for those who find many pieces
const BOXES = [
  [
    60,
    [
      [10103004, 2],
      [10101014, 3],
    ],
  ],
  [
    160,
    [
      [10104024, 5],
      [10102009, 1],
    ],
  ],
  [
    320,
    [
      [10104025, 3],
      [10103005, 1],
    ],
  ],
  [
    500,
    [
      [10104142, 1],
      [10104025, 3],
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

const listOf = ({ key }) => FEASTS[key.replace(/\d+/, '')].gathering;

// The player's feast. A new one begins as soon as its season does, whoever looks first.
function feastOf(kingdom) {
  const { key } = season(kingdom);
  const deeds = since(kingdom, key);
  const { feast: last } = kingdom;
  if (last?.key !== key) {
    kingdom.feast = {
      key,
      paid: 0,
      given: 0,
      claimed: new Set(),
      premium: false,
      isUnseen: true,
      boxes: new Set(),
      earned: 0,
      counted: done(deeds),
    };
    if (last) award(kingdom, { mastCode: listOf(last), isRoot: true }, leftovers(last));
  }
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
  feast.paid += found;
  kingdom.deeds[`find${piece}`] = (kingdom.deeds[`find${piece}`] || 0) + found;
  kingdom.give(piece, found);
}

// Pieces that are a prize count as found, too.
function give(kingdom, code, amount) {
  if (code !== season(kingdom).piece) return kingdom.give(code, amount);
  feastOf(kingdom).earned += amount;
  return payPieces(kingdom);
}

// What was bought for a feast that is over by now is good for the one that is on.
const PIECES = Object.values(FEASTS).map(({ piece }) => piece);
const renew = (kingdom, [code, amount]) => [PIECES.includes(code) ? season(kingdom).piece : code, amount];

module.exports = { season, feastOf, payPieces, give, renew, LEVELS, road, BOXES, reached };
