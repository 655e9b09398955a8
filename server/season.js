'use strict';
// The feast of the season. Hunting, gathering, training and harvesting find its pieces; they are given to
// the feast, or traded at its market.
const { since } = require('./deeds');

// month: the feast's list of tasks, its market, and its piece
const FEASTS = {
  valentine: { gathering: 601088, market: 608, piece: 10104149, offer: 80803301 },
  birthday: { gathering: 601085, market: 606, piece: 10104139, offer: 80802201 },
  lanterns: { gathering: 601034, market: 603, piece: 10104131, offer: 80800601 },
  winter: { gathering: 601035, market: 604, piece: 10104132, offer: 80801601 },
};
const YEAR = ['winter', 'valentine', 'valentine', 'birthday', 'birthday', 'birthday', 'birthday', 'birthday', 'lanterns', 'lanterns', 'lanterns', 'winter'];

function season({ game }) {
  const now = new Date(game.now()),
    [year, month] = [now.getUTCFullYear(), now.getUTCMonth()],
    name = YEAR[month];
  let [first, last] = [month, month];
  while (YEAR[(first + 11) % 12] === name) first--;
  while (YEAR[(last + 1) % 12] === name) last++;
  const start = Date.UTC(year, first);
  return { ...FEASTS[name], key: `${name}${start}`, start, end: Date.UTC(year, last + 1) };
}

// Pieces for what was done since the feast began
const earned = deeds => Math.floor(
  deeds('monster') * 20 + deeds('gather') / 400 + deeds('train') / 5 + [1, 2, 3, 4].reduce((sum, kind) => sum + deeds(`harvest${10100000 + kind}`), 0) / 100);

function payPieces(kingdom) {
  const { key, piece } = season(kingdom),
    deeds = since(kingdom, key);
  if (kingdom.feast?.key !== key) kingdom.feast = { key, paid: 0, given: 0, claimed: new Set(), premium: false, boxes: new Set() };
  const found = earned(deeds) - kingdom.feast.paid;
  if (found <= 0) return;
  kingdom.feast.paid += found;
  kingdom.deeds[`find${piece}`] = (kingdom.deeds[`find${piece}`] || 0) + found;
  kingdom.give(piece, found);
}

module.exports = { season, payPieces };
