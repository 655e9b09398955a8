'use strict';
// Purchases and payments. Each purchase is delivered once, even if the client reports it several times.
const { randomBytes } = require('crypto');
const { addPages } = require('../net/web_pages');
const { offers } = require('../content/formulas/shop');
const lands = require('../chain/lands');
const { PkgType } = require('../content/codes');
const { refuse } = require('../services/refuse');
const {
  PRICES,
  packagesByCode,
  savedPurchaseState,
  remainingPurchases,
  isInSalePeriod,
  requireExistingPackage,
  deliverPackageAndAllianceGifts,
} = require('./packages');

const STORES = ['playstore', 'card', 'paypalpay'];
const PLOT_TOKENS = { __proto__: null, dai: 'token', osvaonland: 'osva' }; // tokens on the player's plots

// Purchases by their pay code, and the receipts of delivered ones
const savedPurchasesByPayCode = kingdom => (savedPurchaseState(kingdom).purchases ||= new Map());
const receiptsOf = kingdom => (savedPurchaseState(kingdom).receipts ||= new Set());

// Vouchers are hundredths of a dollar. The client computes in single precision, in which 4.99 dollars are
// 498.
const priceInCurrency = (payment, price) =>
  payment === 'osvavoucher' ? Math.floor(Math.fround(Math.fround(price) * 100)) : price;

function balanceOrInfinity(kingdom, payment) {
  if (PLOT_TOKENS[payment]) return lands.storedTokens(kingdom, PLOT_TOKENS[payment]);
  const { purse } = savedPurchaseState(kingdom);
  // paid on a web page, whose balance is unknown
  return Object.hasOwn(purse, payment) ? purse[payment] : Infinity;
}
function deductBalanceUnchecked(kingdom, payment, amount) {
  const { purse } = savedPurchaseState(kingdom);
  if (PLOT_TOKENS[payment]) lands.spendStoredTokens(kingdom, PLOT_TOKENS[payment], amount);
  else if (Object.hasOwn(purse, payment)) purse[payment] = Number((purse[payment] - amount).toFixed(2));
}
const BALANCE_REFUSALS = { osvavoucher: 'no_osvavoucher', osvaonland: 'no_osva' };
const requireBalance = (kingdom, payment, amount) => {
  if (balanceOrInfinity(kingdom, payment) < amount) throw refuse(BALANCE_REFUSALS[payment] || 'no_dai');
};

// Marks a purchase as paid when its web page was opened. Returns its means of payment, or undefined for an
// unknown one.
function markPaidAndDeliverIfAbandoned(game, payCode) {
  const purchase = [...game.kingdoms.values()]
    .map(kingdom => savedPurchasesByPayCode(kingdom).get(payCode))
    .find(Boolean);
  if (!purchase) return undefined;
  purchase.paid = true;
  deliverAbandonedPurchases(
    [...game.kingdoms.values()].find(kingdom => savedPurchasesByPayCode(kingdom).has(payCode)),
  );
  game.delayReplyUntilSaved();
  return purchase.payment;
}

// The client confirms the purchases whose web page it has opened. After a login on another device no client
// would, so the server delivers these itself.
const loginTokenPrefix = ({ user }) => user.session?.token.slice(0, 8);
function deliverAbandonedPurchases(kingdom) {
  const login = loginTokenPrefix(kingdom);
  for (const purchase of savedPurchasesByPayCode(kingdom).values()) {
    const { code, cost, payment, paid, done, page } = purchase;
    if (!login || !page || page === login || !paid || done || balanceOrInfinity(kingdom, payment) < cost)
      continue;
    deductBalanceUnchecked(kingdom, payment, cost);
    purchase.done = true;
    deliverPackageAndAllianceGifts(kingdom, packagesByCode.get(code));
    kingdom.game.delayReplyUntilSaved();
  }
}

// The client deletes its copy of the purchase on this refusal, so the game is saved first.
function duplicateRefusalOnceSaved({ game }) {
  game.delayReplyUntilSaved();
  return refuse('duplicated_receipt');
}

function deliverOncePerReceipt(kingdom, receipt, deliver) {
  if (!receipt) throw refuse('fail_verify');
  if ([...kingdom.game.kingdoms.values()].some(one => receiptsOf(one).has(receipt)))
    throw duplicateRefusalOnceSaved(kingdom);
  deliver();
  receiptsOf(kingdom).add(receipt);
  kingdom.game.delayReplyUntilSaved();
  return {};
}

addPages({
  '/pay.html'(say, game, query) {
    const payment = markPaidAndDeliverIfAbandoned(game, query.get('code'));
    const paid = PLOT_TOKENS[payment] ? 'page_paid_by_lands' : 'page_paid';
    return [say('page_payment'), say(payment ? paid : 'page_not_for_sale')];
  },
});

module.exports = {
  markPaidAndDeliverIfAbandoned,
  deliverAbandonedPurchases,

  '/pkg/payment': () => ({
    payments: ['playstore', 'card', 'dai', 'osvaonland', 'osvavoucher', 'ethereum'],
    usd2osva: 1,
  }),
  '/land/unclaimed': ({ kingdom }) => ({ unclaimed: balanceOrInfinity(kingdom, 'dai') }),
  '/land/unclaimedOsva': ({ kingdom }) => ({ unclaimed: balanceOrInfinity(kingdom, 'osvaonland') }),
  '/item/osvavoucher': ({ kingdom }) => ({ unclaimed: balanceOrInfinity(kingdom, 'osvavoucher') }),

  '/pkg/purchase/start'({ kingdom, ask, game }) {
    const sold = requireExistingPackage(kingdom, ask.kingdomPkgId);
    const cost = priceInCurrency(ask.payment, PRICES[sold.costCode]);
    if (!sold.costCode || !isInSalePeriod(kingdom, sold)) throw refuse('no_package');
    if (sold.type === PkgType.vip && kingdom.vip.level < sold.code % 100) throw refuse('vip_level_low');
    if (!remainingPurchases(kingdom, sold)) throw refuse('sold_out');
    requireBalance(kingdom, ask.payment, cost);
    const payCode = randomBytes(8).toString('hex') + String(sold.costCode).padStart(2, '0');
    const byPage = !STORES.includes(ask.payment) && !['osvaonland', 'osvavoucher'].includes(ask.payment);
    savedPurchasesByPayCode(kingdom).set(payCode, {
      code: sold.code,
      cost,
      payment: ask.payment,
      paid: !byPage,
      ...(byPage ? { page: loginTokenPrefix(kingdom) } : {}),
    });
    game.delayReplyUntilSaved();
    return { payCode, ...(byPage ? { url: `${game.address}/pay.html?code=${payCode}` } : {}) };
  },

  '/pkg/purchase/confirm'({ kingdom, ask }) {
    const purchase = savedPurchasesByPayCode(kingdom).get(ask.payCode);
    const sold = packagesByCode.get(purchase?.code);
    if (!sold || !purchase.paid || ask.costCode !== sold.costCode) throw refuse('fail_verify');
    if (purchase.done) throw duplicateRefusalOnceSaved(kingdom);
    // the tokens may have been collected since the start
    requireBalance(kingdom, purchase.payment, purchase.cost);
    return deliverOncePerReceipt(kingdom, ask.token, () => {
      deductBalanceUnchecked(kingdom, purchase.payment, purchase.cost);
      purchase.done = true;
      deliverPackageAndAllianceGifts(kingdom, sold);
    });
  },

  // Delivers a purchase that only the store knows: the client has lost its pay code.
  '/pkg/purchase/consume'({ kingdom, ask }) {
    const sold = offers.find(({ sku }) => sku === ask.sku);
    if (!sold || ask.costCode !== sold.costCode) throw refuse('fail_verify');
    return deliverOncePerReceipt(kingdom, ask.token, () => deliverPackageAndAllianceGifts(kingdom, sold));
  },
};
