'use strict';
// The calendar of seasons and their feasts.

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

function currentSeason({ game }) {
  const now = new Date(game.now());
  const [year, month] = [now.getUTCFullYear(), now.getUTCMonth()];
  const name = YEAR[month];
  let [first, last] = [month, month];
  while (YEAR[(first + 11) % 12] === name) first--;
  while (YEAR[(last + 1) % 12] === name) last++;
  const start = Date.UTC(year, first);
  return { ...FEASTS[name], key: `${name}${start}`, start, end: Date.UTC(year, last + 1) };
}

// For a feast that may have ended
const gatheringEventCode = ({ key }) => FEASTS[key.replace(/\d+/, '')].gathering;
const pieceOf = ({ key }) => FEASTS[key.replace(/\d+/, '')].piece;

// Seasons may last for months; their tasks and market are renewed each month.
function currentMonthBounds({ game }) {
  const now = new Date(game.now());
  const [year, month] = [now.getUTCFullYear(), now.getUTCMonth()];
  return [Date.UTC(year, month), Date.UTC(year, month + 1)];
}

// Turns a piece of a former season into one of the current season.
const PIECES = Object.values(FEASTS).map(({ piece }) => piece);
const withCurrentPiece = (kingdom, [code, amount]) => [
  PIECES.includes(code) ? currentSeason(kingdom).piece : code,
  amount,
];

module.exports = { currentSeason, currentMonthBounds, gatheringEventCode, pieceOf, withCurrentPiece };
