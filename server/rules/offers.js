'use strict';
// What the shop recommends, and what it has for a short time only.
const { tables, columns } = require('../tables');
const { refuse } = require('../refuse');

const POPUP = 8;
const TIMED = { 80800101: 'builder' }; // offer: its picture
const RECOMMENDED = { 80300101: 'crystals' };
const HOURS = 72; // after the kingdom's first day

function offer(kingdom, code, asset) {
  const row = tables.pkg.find(row => row.code === Number(code)),
    items = columns(row, 'item_code_#', 'item_amount_#').map(([code, amount]) => ({ code, amount }));
  return {
    _id: `${kingdom._id}-pkg${code}`, numRemain: 1, status: 0, todayClaimed: false,
    expired: new Date(kingdom.founded + (HOURS * 3600 * 1000) / kingdom.game.fast).toISOString(),
    package: { code: row.code, sku: `ostravel.${code}`, asset, type: Math.floor(code / 100000) % 100, sort: 1, costCode: row.cost_code, bonusRate: '100%', limit: 1, items },
  };
}

const offers = (kingdom, list) => Object.entries(list).map(([code, asset]) => offer(kingdom, code, asset));
const timed = kingdom => offers(kingdom, TIMED).filter(({ expired }) => Date.parse(expired) > kingdom.game.now());

module.exports = {
  '/pkg/recommend': ({ kingdom }) => ({ recommends: offers(kingdom, RECOMMENDED) }),

  '/pkg/list'({ kingdom, ask, game, path }) {
    if (ask.pkgType !== POPUP) throw game.noRule(`${path} ${ask.pkgType}`);
    return { pkgs: timed(kingdom) };
  },

  '/pkg/remains'({ ask }) {
    if (!tables.pkg.some(row => row.code === ask.pkgCode)) throw refuse('no_package');
    return { pkgCode: ask.pkgCode, totalInventory: 1000, salesAvail: 250 };
  },
};
