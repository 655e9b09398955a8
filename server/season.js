'use strict';
// The feast of the season. Players find its pieces when they hunt, gather, train and harvest, and give
// them to the feast or trade them at its market.
const { since } = require('./deeds');
const { MAIL, PART, together } = require('./reports');
const { abilities, find, A } = require('./tables');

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

// `of(feast)`: the gifts that were reached and that nobody has taken. What they are, `rules/games.js` says.
const leftovers = {};

// They come by mail when the feast is over, also those that were paid for.
function send(kingdom, feast) {
  const items = together([leftovers.of(feast)]);
  const [, { gathering }] = Object.entries(FEASTS).find(([name]) => feast.key.startsWith(name));
  if (items.length)
    kingdom.mail(MAIL.event, { event: { mastCode: gathering, isRoot: true, idx: 0 } }, [
      { type: PART.gift, items, claimed: false },
    ]);
}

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
      boxes: new Set(),
      earned: 0,
      counted: done(deeds),
    };
    if (last) send(kingdom, last);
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

module.exports = { season, feastOf, payPieces, give, leftovers };
