'use strict';
// Packages: what is in them, how often each can be bought, and how it comes to the player.
const { on, emit } = require('../state/events');
const { tables, columns } = require('../state/tables');
const { offers, sales } = require('../content/formulas/shop');
const invitedFriends = require('../chain/invited_friends');
const { refuse } = require('../services/refuse');
const { season, renew } = require('../quest/seasons');
const { goods, delivery } = require('../social/mail_parts');
const { AllyGiftCode, PkgType, ReddotIdx, KingdomPackageStatus } = require('../content/codes');
const { giveToMembers } = require('../alliance/gifts');
const { HOUR, DAY } = require('../services/durations');
const { registerTimers } = require('../services/timers');

const SPECIAL = 72 * HOUR; // after the kingdom's first day
const PRICES = [0, 0.99, 4.99, 9.99, 19.99, 49.99, 99.99, 199.99, 299.99, 499.99];
const TREATS = { small: AllyGiftCode.bronze, large: AllyGiftCode.gold }; // for the buyer's friends

const byCode = new Map(offers.map(sold => [sold.code, sold]));
const contents = new Map(tables.pkg.map(row => [row.code, columns(row, 'item_code_#', 'item_amount_#')]));

// Purchases of a kingdom, and the money that it has
const PURSES = { osvavoucher: 2500 }; // what a new kingdom has there
const bookOf = kingdom => (kingdom.book ||= { bought: new Map(), running: new Map(), purse: { ...PURSES } });

// Some offers come again each day, after some days, or with each feast; others can be bought only so often
// in all.
const period = ({ daily, every }) => (every || (daily ? 1 : 0)) * DAY;
const begin = ({ every }) => (every === 7 ? 4 * DAY : 0); // weeks begin on Monday
function turnOf(kingdom, sold) {
  if (sold.type === PkgType._event) return season(kingdom).start;
  return period(sold) ? Math.floor((kingdom.game.now() - begin(sold)) / period(sold)) : 0;
}

function left(kingdom, sold) {
  const most = sold.every ? 1 : sold.daily || sold.limit;
  const { turn, times } = bookOf(kingdom).bought.get(sold.code) || {};
  return most ? Math.max(0, most - (turn === turnOf(kingdom, sold) ? times : 0)) : -1;
}

function expires(kingdom, sold) {
  if (sold.type === PkgType._event || sold.code === season(kingdom).offer) return season(kingdom).end;
  if (sales.get(sold.code) === 'first_days') return kingdom.founded + SPECIAL / kingdom.game.fast;
  return (turnOf(kingdom, sold) + 1) * (period(sold) || DAY) + begin(sold);
}

// A subscription's days count from its start.
function subscription(kingdom, sold) {
  const run = bookOf(kingdom).running.get(sold.code);
  const day = run ? Math.floor((kingdom.game.now() - run.started) / DAY) : 0;
  const due = run ? Math.min(day, run.days - 1) - run.claimed : 0; // days that wait, also those he missed
  const isOver = Boolean(run) && day >= run.days;
  const runs = Boolean(run) && (!isOver || due > 0);
  const goesOn = due > 0 || (runs && day < run.days - 1); // after the last part no other comes
  return {
    isOver,
    run,
    due,
    runs,
    nextUpdate: new Date(goesOn ? run.started + (day + 1) * DAY : 0).toISOString(),
    todayClaimed: runs && !due,
  };
}

// Offers that come and go pay KLAY, too.
const klayOf = ({ type, costCode }) => (type === PkgType.popup ? costCode * 500 : 0);

function offer(kingdom, sold) {
  const { code, type, asset, sort, tag, costCode, sku, crystals, bonus, daily, every, limit, days, sealed } =
    sold;
  const { nextUpdate, todayClaimed } = subscription(kingdom, sold);
  return {
    _id: `${kingdom._id}-pkg${code}`,
    numRemain: left(kingdom, sold),
    status: KingdomPackageStatus.normal,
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
      crystal2: type === PkgType.blueCrystal ? contents.get(code)[0][1] : crystals,
      bonusRate: bonus,
      limitDaily: daily || (every ? 1 : 0),
      limit,
      klay: klayOf(sold),
      duration: days,
      packageItemCode: sealed,
      items: goods(contents.get(code).map(gain => renew(kingdom, gain))),
    },
  };
}

// Whether it is on sale now, as its row in the tables says
function isOn(kingdom, sold) {
  const when = sales.get(sold.code);
  if (when === 'always' || when === 'unlisted') return true;
  if (when !== 'first_days' && sold.code !== season(kingdom).offer) return false;
  return expires(kingdom, sold) > kingdom.game.now();
}

function find(kingdom, id) {
  const sold = byCode.get(Number(String(id).split('-pkg')[1]));
  if (!sold || id !== `${kingdom._id}-pkg${sold.code}`) throw refuse('no_package');
  return sold;
}

function tellNews(kingdom) {
  const free = offers
    .filter(({ type, costCode }) => type === PkgType.limited && !costCode)
    .some(sold => left(kingdom, sold));
  const due = offers
    .filter(({ days }) => days)
    .filter(sold => {
      const { runs, todayClaimed } = subscription(kingdom, sold);
      return runs && !todayClaimed;
    }).length;
  kingdom.showDot(ReddotIdx.pkg_limited, Number(free));
  kingdom.showDot(ReddotIdx.pkg_subscription, due);
}

// A new season's offer comes to whoever plays as it begins. All others find it beside their city.
function offerSeason(kingdom) {
  const book = bookOf(kingdom);
  const { key, offer: code } = season(kingdom);
  const isNews = book.season && book.season !== key;
  book.season = key;
  if (isNews) kingdom.push('/pkg/new', offer(kingdom, byCode.get(code)));
}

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
  if (klayOf(sold)) invitedFriends.addKlay(kingdom, klayOf(sold));
  kingdom.push('/pkg/update', offer(kingdom, sold));
  emit('progressChanged', kingdom);
  if (sold.costCode) giveToMembers(kingdom, PRICES[sold.costCode] < 9 ? TREATS.small : TREATS.large);
  if (sold.costCode) kingdom.mail(...delivery(sold.code, gains));
}

registerTimers({ subscriptionPays: tellNews });
on({ progressChanged: tellNews });
on({ progressChanged: offerSeason });

module.exports = {
  PRICES,
  byCode,
  bookOf,
  left,
  offer,
  isOn,
  find,
  tellNews,
  deliver,
  subscribe,

  '/pkg/dailyFree/claim'({ kingdom, ask }) {
    const sold = find(kingdom, ask.pkgId);
    if (sold.type !== PkgType.limited || sold.costCode) throw refuse('no_package');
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
    if (klayOf(sold)) invitedFriends.addKlay(kingdom, klayOf(sold));
    const shown = offer(kingdom, sold);
    kingdom.push('/pkg/update', shown);
    tellNews(kingdom);
    const next = Date.parse(shown.nextUpdate);
    if (next) kingdom.game.schedule(next, 'subscriptionPays', kingdom);
    return { items: goods([[code, gain]]) };
  },
};
