'use strict';
// Packages: contents, purchase limits, subscriptions and delivery.
const { on, emit } = require('../state/events');
const { tables, numberedColumns } = require('../state/tables');
const { offers, sales } = require('../content/formulas/shop');
const invitedFriends = require('../chain/invited_friends');
const { refuse } = require('../services/refuse');
const { currentSeason, withCurrentPiece } = require('../quest/seasons');
const { itemList, packageMailArgs } = require('../social/mail_parts');
const { AllyGiftCode, PkgType, ReddotIdx, KingdomPackageStatus } = require('../content/codes');
const { giveGiftsToMembers } = require('../alliance/gifts');
const { HOUR, DAY } = require('../services/durations');
const { registerTimers } = require('../services/timers');

const FIRST_OFFERS_TIME = 72 * HOUR; // how long the first offers are on sale
const PRICES = [0, 0.99, 4.99, 9.99, 19.99, 49.99, 99.99, 199.99, 299.99, 499.99];
// gifts for the other players in the buyer's alliance
const ALLIANCE_GIFTS = { small: AllyGiftCode.bronze, large: AllyGiftCode.gold };

const packagesByCode = new Map(offers.map(sold => [sold.code, sold]));
const contents = new Map(
  tables.pkg.map(row => [row.code, numberedColumns(row, 'item_code_#', 'item_amount_#')]),
);

const FIRST_BALANCES = { osvavoucher: 2500 };
// The kingdom's purchases and its balance of vouchers
const savedPurchaseState = kingdom =>
  (kingdom.purchaseState ||= { bought: new Map(), running: new Map(), purse: { ...FIRST_BALANCES } });

// Limits count per period: a day, several days or a season. Limits of offers without a period count forever.
const periodInMs = ({ daily, every }) => (every || (daily ? 1 : 0)) * DAY;
const periodOffset = ({ every }) => (every === 7 ? 4 * DAY : 0); // Weeks start on Monday.
function limitPeriodNumber(kingdom, sold) {
  if (sold.type === PkgType._event) return currentSeason(kingdom).start;
  return periodInMs(sold) ? Math.floor((kingdom.game.now() - periodOffset(sold)) / periodInMs(sold)) : 0;
}

// -1 for packages without a limit
function remainingPurchases(kingdom, sold) {
  const most = sold.every ? 1 : sold.daily || sold.limit;
  const { turn, times } = savedPurchaseState(kingdom).bought.get(sold.code) || {};
  return most ? Math.max(0, most - (turn === limitPeriodNumber(kingdom, sold) ? times : 0)) : -1;
}

function expiryTime(kingdom, sold) {
  if (sold.type === PkgType._event || sold.code === currentSeason(kingdom).offer)
    return currentSeason(kingdom).end;
  if (sales.get(sold.code) === 'first_days') return kingdom.founded + FIRST_OFFERS_TIME / kingdom.game.fast;
  return (limitPeriodNumber(kingdom, sold) + 1) * (periodInMs(sold) || DAY) + periodOffset(sold);
}

// State of a subscription, whose days count from its start: `due` days can be claimed, including missed ones.
function subscriptionState(kingdom, sold) {
  const run = savedPurchaseState(kingdom).running.get(sold.code);
  const day = run ? Math.floor((kingdom.game.now() - run.started) / DAY) : 0;
  const due = run ? Math.min(day, run.days - 1) - run.claimed : 0;
  const isOver = Boolean(run) && day >= run.days;
  const runs = Boolean(run) && (!isOver || due > 0);
  const goesOn = due > 0 || (runs && day < run.days - 1); // there is nothing after the last day
  return {
    isOver,
    run,
    due,
    runs,
    nextUpdate: new Date(goesOn ? run.started + (day + 1) * DAY : 0).toISOString(),
    todayClaimed: runs && !due,
  };
}

const klayReward = ({ type, costCode }) => (type === PkgType.popup ? costCode * 500 : 0);

function packageRecord(kingdom, sold) {
  const { code, type, asset, sort, tag, costCode, sku, crystals, bonus, daily, every, limit, days, sealed } =
    sold;
  const { nextUpdate, todayClaimed } = subscriptionState(kingdom, sold);
  return {
    _id: `${kingdom._id}-pkg${code}`,
    numRemain: remainingPurchases(kingdom, sold),
    status: KingdomPackageStatus.normal,
    todayClaimed,
    nextUpdate,
    expired: new Date(expiryTime(kingdom, sold)).toISOString(),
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
      klay: klayReward(sold),
      duration: days,
      packageItemCode: sealed,
      items: itemList(contents.get(code).map(gain => withCurrentPiece(kingdom, gain))),
    },
  };
}

function isInSalePeriod(kingdom, sold) {
  const when = sales.get(sold.code);
  if (when === 'always' || when === 'unlisted') return true;
  if (when !== 'first_days' && sold.code !== currentSeason(kingdom).offer) return false;
  return expiryTime(kingdom, sold) > kingdom.game.now();
}

function requireExistingPackage(kingdom, id) {
  const sold = packagesByCode.get(Number(String(id).split('-pkg')[1]));
  if (!sold || id !== `${kingdom._id}-pkg${sold.code}`) throw refuse('no_package');
  return sold;
}

function updateDots(kingdom) {
  const hasFree = offers
    .filter(({ type, costCode }) => type === PkgType.limited && !costCode)
    .some(sold => remainingPurchases(kingdom, sold));
  const due = offers
    .filter(({ days }) => days)
    .filter(sold => {
      const { runs, todayClaimed } = subscriptionState(kingdom, sold);
      return runs && !todayClaimed;
    }).length;
  kingdom.showDot(ReddotIdx.pkg_limited, Number(hasFree));
  kingdom.showDot(ReddotIdx.pkg_subscription, due);
}

// Pushes the offer of a new season to players who are online when it starts. Others find it in the city.
function pushOfferIfNewSeason(kingdom) {
  const book = savedPurchaseState(kingdom);
  const { key, offer: code } = currentSeason(kingdom);
  const isNews = book.season && book.season !== key;
  book.season = key;
  if (isNews) kingdom.push('/pkg/new', packageRecord(kingdom, packagesByCode.get(code)));
}

// Schedules the red dot for the next part of a subscription.
function scheduleSubscriptionDot(kingdom, sold) {
  const next = Date.parse(subscriptionState(kingdom, sold).nextUpdate);
  if (next) kingdom.game.schedule(next, 'subscriptionDue', kingdom);
}

function startSubscriptionFromItem(kingdom, itemCode) {
  const sold = offers.find(({ sealed }) => sealed && sealed === itemCode);
  if (!sold) throw refuse('no_package');
  deliverPackageAndAllianceGifts(kingdom, sold);
}

function deliverPackageAndAllianceGifts(kingdom, sold) {
  const { bought, running } = savedPurchaseState(kingdom);
  const turn = limitPeriodNumber(kingdom, sold);
  const old = bought.get(sold.code);
  const all = contents.get(sold.code);
  const gains = (sold.days ? all.slice(0, 1) : all) // a subscription pays the rest day by day
    .map(gain => withCurrentPiece(kingdom, gain));
  bought.set(sold.code, { turn, times: (old?.turn === turn ? old.times : 0) + 1 });
  if (sold.days) {
    // Extends an active subscription.
    const { run, due, isOver } = subscriptionState(kingdom, sold);
    if (run && !isOver) run.days += sold.days;
    else running.set(sold.code, { started: kingdom.game.now(), days: sold.days, claimed: -1 - due });
    scheduleSubscriptionDot(kingdom, sold); // nothing was scheduled after the last part's claim
  }
  for (const [code, amount] of gains) kingdom.give(code, amount);
  if (klayReward(sold)) invitedFriends.addUnclaimedKlay(kingdom, klayReward(sold));
  kingdom.push('/pkg/update', packageRecord(kingdom, sold));
  emit('progressChanged', kingdom);
  if (sold.costCode)
    giveGiftsToMembers(kingdom, PRICES[sold.costCode] < 9 ? ALLIANCE_GIFTS.small : ALLIANCE_GIFTS.large);
  if (sold.costCode) kingdom.sendMail(...packageMailArgs(sold.code, gains));
}

registerTimers({ subscriptionDue: updateDots });
on({ progressChanged: updateDots });
on({ progressChanged: pushOfferIfNewSeason });

module.exports = {
  PRICES,
  packagesByCode,
  savedPurchaseState,
  remainingPurchases,
  packageRecord,
  isInSalePeriod,
  requireExistingPackage,
  updateDots,
  deliverPackageAndAllianceGifts,
  startSubscriptionFromItem,

  '/pkg/dailyFree/claim'({ kingdom, ask }) {
    const sold = requireExistingPackage(kingdom, ask.pkgId);
    if (sold.type !== PkgType.limited || sold.costCode) throw refuse('no_package');
    if (!remainingPurchases(kingdom, sold)) throw refuse('sold_out');
    deliverPackageAndAllianceGifts(kingdom, sold);
    return {};
  },

  '/pkg/subscription/claim'({ kingdom, ask }) {
    const sold = requireExistingPackage(kingdom, ask.pkgId);
    const { run, due, runs, todayClaimed } = subscriptionState(kingdom, sold);
    if (todayClaimed) throw refuse('claimed');
    if (!runs) throw refuse(run ? 'no_package' : 'not_complete');
    run.claimed += due;
    const [, [code, amount]] = contents.get(sold.code);
    const gain = Math.floor(amount / sold.days) * due;
    kingdom.give(code, gain);
    if (klayReward(sold)) invitedFriends.addUnclaimedKlay(kingdom, klayReward(sold));
    kingdom.push('/pkg/update', packageRecord(kingdom, sold));
    updateDots(kingdom);
    scheduleSubscriptionDot(kingdom, sold);
    return { items: itemList([[code, gain]]) };
  },
};
