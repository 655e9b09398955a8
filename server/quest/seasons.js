'use strict';
// The seasons: each has its feast, with tasks, a market, an offer in the shop and a piece to find.

// The feast's list of tasks, its market, its piece and its offer
const { EventMastCode, ItemCode } = require('../content/codes');
const { offerOf } = require('../content/formulas/shop');
const FEASTS = {
  valentine: {
    gathering: EventMastCode.valentine_piece,
    market: EventMastCode.valentine,
    piece: ItemCode.valentines_chocolate,
    offer: offerOf('valentine'),
  },
  birthday: {
    gathering: EventMastCode.anniversary_piece,
    market: EventMastCode.anniversary,
    piece: ItemCode.anniversary_decoration,
    offer: offerOf('birthday'),
  },
  lanterns: {
    gathering: EventMastCode.halloween_piece,
    market: EventMastCode.halloween,
    piece: ItemCode.halloween_candy,
    offer: offerOf('lanterns'),
  },
  winter: {
    gathering: EventMastCode.christmas_piece,
    market: EventMastCode.christmas,
    piece: ItemCode.christmas_decoration,
    offer: offerOf('winter'),
  },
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

// The list of tasks and the piece of a season that may be over
const listOf = ({ key }) => FEASTS[key.replace(/\d+/, '')].gathering;
const pieceOf = ({ key }) => FEASTS[key.replace(/\d+/, '')].piece;

// Some seasons last for months, and have a new list of tasks and a new market in each of them.
function monthOf({ game }) {
  const now = new Date(game.now());
  const [year, month] = [now.getUTCFullYear(), now.getUTCMonth()];
  return [Date.UTC(year, month), Date.UTC(year, month + 1)];
}

// What was bought for a feast that is over by now is good for the one that is on.
const PIECES = Object.values(FEASTS).map(({ piece }) => piece);
const renew = (kingdom, [code, amount]) => [PIECES.includes(code) ? season(kingdom).piece : code, amount];

module.exports = { season, monthOf, listOf, pieceOf, renew };
