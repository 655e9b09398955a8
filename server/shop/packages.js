'use strict';
// Packages for money: what is on the shelves, how often it can be bought, and purchases. The server
// delivers each purchase once, however often it is told of it.
const { randomBytes } = require('crypto');
const { sites } = require('../net/web_pages');
const { tables, columns } = require('../state/tables');
const { offers } = require('../content/tables/shop');
const { earn } = require('../chain/invited_friends');
const lands = require('../chain/lands');
const { refuse } = require('../services/refuse');
const { season, renew } = require('../quest/seasons');
const { MAIL, PART, goods } = require('../social/mail_parts');
const { treat } = require('../alliance/gifts');
const { huntOffers } = require('../quest/treasure_hunt');

const SHELVES = [15, 2, 3, 4, 5, 6, 7, 9, 10, 13]; // the tabs of the shop
const BLUE = 13;
const RECOMMENDED = 80300101;
const TIMED = [80800101];
const HOURS = 72; // after the kingdom's first day
const DAY = 86400 * 1000;
const PRICES = [0, 0.99, 4.99, 9.99, 19.99, 49.99, 99.99, 199.99, 299.99, 499.99];
const STORES = ['playstore', 'card', 'paypalpay'];
const PURSES = { osvavoucher: 2500 }; // what a new kingdom has there
const ON_LAND = { __proto__: null, dai: 'token', osvaonland: 'osva' }; // these lie on its lands
const TREATS = { small: 10105001, large: 10105003 }; // for the buyer's friends
const NEWS = { subscription: 13, free: 17 }; // places of the red dots

const byCode = new Map(offers.map(sold => [sold.code, sold]));
const contents = new Map(tables.pkg.map(row => [row.code, columns(row, 'item_code_#', 'item_amount_#')]));

// What a kingdom has bought, and with what it can pay
const bookOf = kingdom => (kingdom.book ||= { bought: new Map(), running: new Map(), purse: { ...PURSES } });
// Purchases by their pay code, with the receipts of purchases that were delivered
const purchasesOf = kingdom => (bookOf(kingdom).purchases ||= new Map());
const receiptsOf = kingdom => (bookOf(kingdom).receipts ||= new Set());

// --- shelves

// Some offers come again each day, or after some days; others can be bought only so often in all.
const period = ({ daily, every }) => (every || (daily ? 1 : 0)) * DAY;
const begin = ({ every }) => (every === 7 ? 4 * DAY : 0); // weeks begin on Monday
const turnOf = (kingdom, sold) =>
  period(sold) ? Math.floor((kingdom.game.now() - begin(sold)) / period(sold)) : 0;

function left(kingdom, sold) {
  const most = sold.every ? 1 : sold.daily || sold.limit;
  const { turn, times } = bookOf(kingdom).bought.get(sold.code) || {};
  return most ? Math.max(0, most - (turn === turnOf(kingdom, sold) ? times : 0)) : -1;
}

function expires(kingdom, sold) {
  if (sold.code === season(kingdom).offer) return season(kingdom).end;
  if (TIMED.includes(sold.code)) return kingdom.founded + (HOURS * 3600 * 1000) / kingdom.game.fast;
  return (turnOf(kingdom, sold) + 1) * (period(sold) || DAY) + begin(sold);
}

// A subscription's days count from its start.
function subscription(kingdom, sold) {
  const run = bookOf(kingdom).running.get(sold.code);
  const day = run ? Math.floor((kingdom.game.now() - run.started) / DAY) : 0;
  const due = run ? Math.min(day, run.days - 1) - run.claimed : 0; // days that wait, also those he missed
  const isOver = Boolean(run) && day >= run.days;
  const runs = Boolean(run) && (!isOver || due > 0);
  return {
    isOver,
    run,
    due,
    runs,
    nextUpdate: new Date(runs ? run.started + (day + 1) * DAY : 0).toISOString(),
    todayClaimed: runs && !due,
  };
}

// Offers that come and go pay KLAY, too.
const klayOf = ({ type, costCode }) => (type === 8 ? costCode * 500 : 0);

function offer(kingdom, sold) {
  const { code, type, asset, sort, tag, costCode, sku, crystals, bonus, daily, every, limit, days, sealed } =
    sold;
  const { nextUpdate, todayClaimed } = subscription(kingdom, sold);
  return {
    _id: `${kingdom._id}-pkg${code}`,
    numRemain: left(kingdom, sold),
    status: 0,
    todayClaimed,
    nextUpdate,
    expired: new Date(expires(kingdom, sold)).toISOString(),
    package: {
      code,
      sku,
      asset,
      type,
      sort,
      tag,
      costCode,
      crystal2: type === BLUE ? contents.get(code)[0][1] : crystals,
      bonusRate: bonus,
      limitDaily: daily || (every ? 1 : 0),
      limit,
      klay: klayOf(sold),
      duration: days,
      packageItemCode: sealed,
      items: contents.get(code).map(([code, amount]) => ({ code, amount })),
    },
  };
}

// For a few days, or while the feast lasts
const isTimed = (kingdom, { code }) => TIMED.includes(code) || code === season(kingdom).offer;
const isOn = (kingdom, sold) =>
  sold.type !== 8 || (isTimed(kingdom, sold) && expires(kingdom, sold) > kingdom.game.now());
const shelf = (kingdom, type) =>
  offers
    .filter(sold => sold.type === type && isOn(kingdom, sold) && (type !== 8 || left(kingdom, sold)))
    .map(sold => offer(kingdom, sold));

function find(kingdom, id) {
  const sold = byCode.get(Number(String(id).split('-pkg')[1]));
  if (!sold || id !== `${kingdom._id}-pkg${sold.code}`) throw refuse('no_package');
  return sold;
}

function tellNews(kingdom) {
  const free = offers
    .filter(({ type, costCode }) => type === 15 && !costCode)
    .some(sold => left(kingdom, sold));
  const due = offers
    .filter(({ days }) => days)
    .filter(sold => {
      const { runs, todayClaimed } = subscription(kingdom, sold);
      return runs && !todayClaimed;
    }).length;
  kingdom.showDot(NEWS.free, Number(free));
  kingdom.showDot(NEWS.subscription, due);
}

// --- giving

function subscribe(kingdom, itemCode) {
  const sold = offers.find(({ sealed }) => sealed && sealed === itemCode);
  if (!sold) throw refuse('no_package');
  deliver(kingdom, sold);
}

function deliver(kingdom, sold) {
  const { bought, running } = bookOf(kingdom);
  const turn = turnOf(kingdom, sold);
  const old = bought.get(sold.code);
  const all = contents.get(sold.code);
  const gains = (sold.days ? all.slice(0, 1) : all) // the rest of a subscription comes day by day
    .map(gain => renew(kingdom, gain));
  bought.set(sold.code, { turn, times: (old?.turn === turn ? old.times : 0) + 1 });
  if (sold.days) {
    // A subscription that still runs goes on after the new one.
    const { run, due, isOver } = subscription(kingdom, sold);
    if (run && !isOver) run.days += sold.days;
    else running.set(sold.code, { started: kingdom.game.now(), days: sold.days, claimed: -1 - due });
  }
  for (const [code, amount] of gains) kingdom.give(code, amount);
  if (klayOf(sold)) earn(kingdom, klayOf(sold));
  kingdom.push('/pkg/update', offer(kingdom, sold));
  tellNews(kingdom);
  if (sold.costCode) treat(kingdom, PRICES[sold.costCode] < 9 ? TREATS.small : TREATS.large);
  if (sold.costCode)
    kingdom.mail(MAIL.purchase, { package: sold.code }, [
      { type: PART.purchase, package: sold.code },
      { type: PART.items, items: goods(gains) },
    ]);
}

// --- paying

// Vouchers are hundredths of a dollar, in the same single precision as in the game: 4.99 are 498.
const priceIn = (payment, price) =>
  payment === 'osvavoucher' ? Math.floor(Math.fround(Math.fround(price) * 100)) : price;

function balance(kingdom, payment) {
  if (ON_LAND[payment]) return lands.stored(kingdom, ON_LAND[payment]);
  const { purse } = bookOf(kingdom);
  return Object.hasOwn(purse, payment) ? purse[payment] : Infinity; // a page takes the money
}
function spend(kingdom, payment, amount) {
  const { purse } = bookOf(kingdom);
  if (ON_LAND[payment]) lands.spend(kingdom, ON_LAND[payment], amount);
  else if (Object.hasOwn(purse, payment)) purse[payment] = Number((purse[payment] - amount).toFixed(2));
}
const POOR = { osvavoucher: 'no_osvavoucher', osvaonland: 'no_osva' };
const mustAfford = (kingdom, payment, amount) => {
  if (balance(kingdom, payment) < amount) throw refuse(POOR[payment] || 'no_dai');
};

// The page of a purchase outside the stores was opened.
function pay(game, payCode) {
  const purchase = [...game.kingdoms.values()]
    .map(kingdom => purchasesOf(kingdom).get(payCode))
    .find(Boolean);
  if (!purchase) return false;
  purchase.paid = true;
  bringPaid([...game.kingdoms.values()].find(kingdom => purchasesOf(kingdom).has(payCode)));
  game.secure();
  return true;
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
    deliver(kingdom, byCode.get(code));
    kingdom.game.secure();
  }
}

// Whoever hears this forgets the purchase, so it must be kept by now.
function delivered({ game }) {
  game.secure();
  return refuse('duplicated_receipt');
}

function settle(kingdom, receipt, act) {
  if (!receipt) throw refuse('fail_verify');
  if ([...kingdom.game.kingdoms.values()].some(one => receiptsOf(one).has(receipt))) throw delivered(kingdom);
  act();
  receiptsOf(kingdom).add(receipt);
  kingdom.game.secure();
  return {};
}

sites({
  '/pay.html': (say, game, query) => [
    say('page_payment'),
    say(pay(game, query.get('code')) ? 'page_paid' : 'page_not_for_sale'),
  ],
});

module.exports = {
  pay,
  subscribe,

  '/pkg/type/list': () => ({ pkgTypes: SHELVES.map(pkgType => ({ pkgType })) }),

  '/pkg/recommend'({ kingdom }) {
    tellNews(kingdom);
    return { recommends: [offer(kingdom, byCode.get(RECOMMENDED))] };
  },

  '/pkg/list'({ kingdom, ask, game, path }) {
    if (!offers.some(({ type }) => type === ask.pkgType)) throw game.noRule(`${path} ${ask.pkgType}`);
    bringPaid(kingdom);
    return {
      pkgs:
        ask.pkgType === 8
          ? [...huntOffers(kingdom), ...shelf(kingdom, 8).reverse()]
          : shelf(kingdom, ask.pkgType),
    };
  },

  '/pkg/remains'({ ask }) {
    if (!byCode.has(ask.pkgCode)) throw refuse('no_package');
    return { pkgCode: ask.pkgCode, totalInventory: 1000, salesAvail: 250 };
  },

  '/pkg/payment': () => ({
    payments: ['playstore', 'card', 'dai', 'osvaonland', 'osvavoucher', 'ethereum'],
    usd2osva: 1,
  }),
  '/land/unclaimed': ({ kingdom }) => ({ unclaimed: balance(kingdom, 'dai') }),
  '/land/unclaimedOsva': ({ kingdom }) => ({ unclaimed: balance(kingdom, 'osvaonland') }),
  '/item/osvavoucher': ({ kingdom }) => ({ unclaimed: balance(kingdom, 'osvavoucher') }),

  '/pkg/purchase/start'({ kingdom, ask, game }) {
    const sold = find(kingdom, ask.kingdomPkgId);
    const cost = priceIn(ask.payment, PRICES[sold.costCode]);
    if (!sold.costCode || !isOn(kingdom, sold)) throw refuse('no_package');
    if (!left(kingdom, sold)) throw refuse('sold_out');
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
    game.secure();
    return { payCode, ...(byPage ? { url: `${game.address}/pay.html?code=${payCode}` } : {}) };
  },

  '/pkg/purchase/confirm'({ kingdom, ask }) {
    const purchase = purchasesOf(kingdom).get(ask.payCode);
    const sold = byCode.get(purchase?.code);
    if (!sold || !purchase.paid || ask.costCode !== sold.costCode) throw refuse('fail_verify');
    if (purchase.done) throw delivered(kingdom);
    mustAfford(kingdom, purchase.payment, purchase.cost); // it may be collected meanwhile
    return settle(kingdom, ask.token, () => {
      spend(kingdom, purchase.payment, purchase.cost);
      purchase.done = true;
      deliver(kingdom, sold);
    });
  },

  // The store knows of a purchase for which the game has no record any more.
  '/pkg/purchase/consume'({ kingdom, ask }) {
    const sold = offers.find(({ sku }) => sku === ask.sku);
    if (!sold || ask.costCode !== sold.costCode) throw refuse('fail_verify');
    return settle(kingdom, ask.token, () => deliver(kingdom, sold));
  },

  '/pkg/dailyFree/claim'({ kingdom, ask }) {
    const sold = find(kingdom, ask.pkgId);
    if (sold.type !== 15 || sold.costCode) throw refuse('no_package');
    if (!left(kingdom, sold)) throw refuse('sold_out');
    deliver(kingdom, sold);
    return {};
  },

  '/pkg/subscription/claim'({ kingdom, ask }) {
    const sold = find(kingdom, ask.pkgId);
    const { run, due, runs, todayClaimed } = subscription(kingdom, sold);
    if (todayClaimed) throw refuse('claimed');
    if (!runs) throw refuse(run ? 'no_package' : 'not_complete');
    run.claimed += due;
    const [, [code, amount]] = contents.get(sold.code);
    const gain = Math.floor(amount / sold.days) * due;
    kingdom.give(code, gain);
    if (klayOf(sold)) earn(kingdom, klayOf(sold));
    kingdom.push('/pkg/update', offer(kingdom, sold));
    tellNews(kingdom);
    return { items: goods([[code, gain]]) };
  },
};
