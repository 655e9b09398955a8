'use strict';
// The bag. Using a thing takes it out of the bag; what it does depends on its ability.
const { tables, find, abilities, rewards, A } = require('../tables');
const { refuse } = require('../refuse');

const ITEM = 1; // where a buff comes from

// Action points come back with time, up to the most.
function rested(kingdom) {
  const { value, lastUpdated } = kingdom.actionPoint,
    most = Math.floor(kingdom.boost([100], 150)),
    passed = (kingdom.game.now() - Date.parse(lastUpdated)) / 1000;
  return value < most ? Math.min(most, value + Math.floor(passed * kingdom.boost([117], 1 / 300))) : value;
}

// ability: (kingdom, value of all used, item row, how many) => members of the reply
const effects = {
  [A.food]: (kingdom, value) => kingdom.give(10100001, value),
  [A.wood]: (kingdom, value) => kingdom.give(10100002, value),
  [A.stone]: (kingdom, value) => kingdom.give(10100003, value),
  [A.gold]: (kingdom, value) => kingdom.give(10100004, value),
  [A.crystal]: (kingdom, value) => kingdom.give(10100005, value),
  [A.action_point](kingdom, value) {
    kingdom.actionPoint = { value: rested(kingdom) + value, lastUpdated: kingdom.game.date() };
    kingdom.push('/actionPoint/update', kingdom.actionPoint);
  },
  [A.vip_point](kingdom, value) {
    const point = kingdom.vip.point + value,
      level = Math.max(kingdom.vip.level, ...tables.vip.filter(row => (row.point || 0) <= point).map(row => row.level));
    const rose = level > kingdom.vip.level;
    kingdom.vip = { ...kingdom.vip, point, level };
    kingdom.push('/vip/update', { delta: value, vip: kingdom.vip });
    if (rose) kingdom.grown();
  },
};

// A blessing works for its time; the same again makes it longer.
function bless(kingdom, row, count) {
  const { game } = kingdom,
    old = kingdom.buffs.find(buff => buff.row === row);
  const end = (old ? Date.parse(old.expiredDate) : game.now()) + (row.duration * 1000 * count) / game.fast;
  kingdom.bless(row, ITEM, { itemCode: row.code }, end);
}

function effectOf(row) {
  if (row.duration) return bless;
  const gains = rewards(row);
  if (gains.length) {
    return (kingdom, _, count) => {
      for (const [code, amount] of gains) kingdom.give(code, amount * count);
      return { gainItems: gains.map(([code, amount]) => ({ code, amount: amount * count })) };
    };
  }
  const known = abilities(row).filter(([code]) => effects[code]);
  if (!known.length) return null;
  return (kingdom, _, count) => { for (const [code, , value] of known) effects[code](kingdom, value * count); };
}

function use({ kingdom, ask, game, path }, buy) {
  const row = find('item', ask.code),
    { amount } = ask;
  if (!row || !Number.isInteger(amount) || amount < 1) throw refuse('wrong_amount');
  const effect = effectOf(row);
  if (!effect) throw game.noRule(`${path} ${ask.code}`);
  if (buy) {
    if (!row.shop) throw refuse('not_for_sale');
    kingdom.spend(row.cost * amount);
  } else if (kingdom.count(ask.code) < amount) throw refuse('insufficient_items', { insufficientItems: [{ code: ask.code, amount: amount - kingdom.count(ask.code) }] });
  else kingdom.give(ask.code, -amount);
  return effect(kingdom, row, amount) || {};
}

module.exports = {
  '/item/list': ({ kingdom }) => ({ items: kingdom.itemList() }),
  '/item/use': context => use(context, false),
  '/item/buyuse': context => use(context, true),

  '/kingdom/shop/items/buy'({ kingdom, ask: { code, amount } }) {
    const row = find('item', code);
    if (!row?.shop || !Number.isInteger(amount) || amount < 1) throw refuse('not_for_sale');
    kingdom.spend(row.cost * amount);
    kingdom.give(code, amount);
    return {};
  },
};

module.exports.rested = rested;
