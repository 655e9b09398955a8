'use strict';
// Purchases, and the money for them. The server delivers each purchase once, however often it is told of it.
const { randomBytes } = require('crypto');
const { sites } = require('../net/web_pages');
const { offers } = require('../content/formulas/shop');
const lands = require('../chain/lands');
const { PkgType } = require('../content/codes');
const { refuse } = require('../services/refuse');
const {
  PRICES,
  packagesByCode,
  purchaseStateOf,
  remaining,
  isOnSale,
  requirePackage,
  deliverPackage,
} = require('./packages');

const STORES = ['playstore', 'card', 'paypalpay'];
const ON_LAND = { __proto__: null, dai: 'token', osvaonland: 'osva' }; // these lie on its lands

// Purchases by their pay code, with the receipts of purchases that were delivered
const purchasesOf = kingdom => (purchaseStateOf(kingdom).purchases ||= new Map());
const receiptsOf = kingdom => (purchaseStateOf(kingdom).receipts ||= new Set());

// Vouchers are hundredths of a dollar, in the same single precision as in the game: 4.99 are 498.
const priceIn = (payment, price) =>
  payment === 'osvavoucher' ? Math.floor(Math.fround(Math.fround(price) * 100)) : price;

function balance(kingdom, payment) {
  if (ON_LAND[payment]) return lands.storedTokens(kingdom, ON_LAND[payment]);
  const { purse } = purchaseStateOf(kingdom);
  return Object.hasOwn(purse, payment) ? purse[payment] : Infinity; // a page takes the money
}
function spend(kingdom, payment, amount) {
  const { purse } = purchaseStateOf(kingdom);
  if (ON_LAND[payment]) lands.spendStoredTokens(kingdom, ON_LAND[payment], amount);
  else if (Object.hasOwn(purse, payment)) purse[payment] = Number((purse[payment] - amount).toFixed(2));
}
const POOR = { osvavoucher: 'no_osvavoucher', osvaonland: 'no_osva' };
const mustAfford = (kingdom, payment, amount) => {
  if (balance(kingdom, payment) < amount) throw refuse(POOR[payment] || 'no_dai');
};

// The page of a purchase outside the stores was opened. Tells how it is paid, if it is known.
function pay(game, payCode) {
  const purchase = [...game.kingdoms.values()]
    .map(kingdom => purchasesOf(kingdom).get(payCode))
    .find(Boolean);
  if (!purchase) return undefined;
  purchase.paid = true;
  bringPaid([...game.kingdoms.values()].find(kingdom => purchasesOf(kingdom).has(payCode)));
  game.requireSave();
  return purchase.payment;
}

// The device that opened a page asks for its purchase. When another login has followed, nobody may ever ask.
const loginOf = ({ user }) => user.session?.token.slice(0, 8);
function bringPaid(kingdom) {
  const login = loginOf(kingdom);
  for (const purchase of purchasesOf(kingdom).values()) {
    const { code, cost, payment, paid, done, page } = purchase;
    if (!login || !page || page === login || !paid || done || balance(kingdom, payment) < cost) continue;
    spend(kingdom, payment, cost);
    purchase.done = true;
    deliverPackage(kingdom, packagesByCode.get(code));
    kingdom.game.requireSave();
  }
}

// Whoever hears this forgets the purchase, so it must be kept by now.
function delivered({ game }) {
  game.requireSave();
  return refuse('duplicated_receipt');
}

function settle(kingdom, receipt, act) {
  if (!receipt) throw refuse('fail_verify');
  if ([...kingdom.game.kingdoms.values()].some(one => receiptsOf(one).has(receipt))) throw delivered(kingdom);
  act();
  receiptsOf(kingdom).add(receipt);
  kingdom.game.requireSave();
  return {};
}

sites({
  '/pay.html'(say, game, query) {
    const payment = pay(game, query.get('code'));
    const paid = ON_LAND[payment] ? 'page_paid_by_lands' : 'page_paid';
    return [say('page_payment'), say(payment ? paid : 'page_not_for_sale')];
  },
});

module.exports = {
  pay,
  bringPaid,

  '/pkg/payment': () => ({
    payments: ['playstore', 'card', 'dai', 'osvaonland', 'osvavoucher', 'ethereum'],
    usd2osva: 1,
  }),
  '/land/unclaimed': ({ kingdom }) => ({ unclaimed: balance(kingdom, 'dai') }),
  '/land/unclaimedOsva': ({ kingdom }) => ({ unclaimed: balance(kingdom, 'osvaonland') }),
  '/item/osvavoucher': ({ kingdom }) => ({ unclaimed: balance(kingdom, 'osvavoucher') }),

  '/pkg/purchase/start'({ kingdom, ask, game }) {
    const sold = requirePackage(kingdom, ask.kingdomPkgId);
    const cost = priceIn(ask.payment, PRICES[sold.costCode]);
    if (!sold.costCode || !isOnSale(kingdom, sold)) throw refuse('no_package');
    if (sold.type === PkgType.vip && kingdom.vip.level < sold.code % 100) throw refuse('vip_level_low');
    if (!remaining(kingdom, sold)) throw refuse('sold_out');
    mustAfford(kingdom, ask.payment, cost);
    const payCode = randomBytes(8).toString('hex') + String(sold.costCode).padStart(2, '0');
    const byPage = !STORES.includes(ask.payment) && !['osvaonland', 'osvavoucher'].includes(ask.payment);
    purchasesOf(kingdom).set(payCode, {
      code: sold.code,
      cost,
      payment: ask.payment,
      paid: !byPage,
      ...(byPage ? { page: loginOf(kingdom) } : {}),
    });
    game.requireSave();
    return { payCode, ...(byPage ? { url: `${game.address}/pay.html?code=${payCode}` } : {}) };
  },

  '/pkg/purchase/confirm'({ kingdom, ask }) {
    const purchase = purchasesOf(kingdom).get(ask.payCode);
    const sold = packagesByCode.get(purchase?.code);
    if (!sold || !purchase.paid || ask.costCode !== sold.costCode) throw refuse('fail_verify');
    if (purchase.done) throw delivered(kingdom);
    mustAfford(kingdom, purchase.payment, purchase.cost); // it may be collected meanwhile
    return settle(kingdom, ask.token, () => {
      spend(kingdom, purchase.payment, purchase.cost);
      purchase.done = true;
      deliverPackage(kingdom, sold);
    });
  },

  // The store knows of a purchase for which the game has no record any more.
  '/pkg/purchase/consume'({ kingdom, ask }) {
    const sold = offers.find(({ sku }) => sku === ask.sku);
    if (!sold || ask.costCode !== sold.costCode) throw refuse('fail_verify');
    return settle(kingdom, ask.token, () => deliverPackage(kingdom, sold));
  },
};
