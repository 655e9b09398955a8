'use strict';
// Requests about the alliance's research. Members donate to it and earn points for the alliance's shop;
// leaders recommend a research.
const { refuse } = require('../services/refuse');
const { registerTimers } = require('../services/timers');
const { on } = require('../state/events');
const { tables, costsOf, abilitiesOf } = require('../state/tables');
const { ResourceCode, ReddotIdx, ResearchStatus } = require('../content/codes');
const { updatedResearchStoreAndShop, requireResearchStoreAndShop } = require('./alliance_research');
const { giveShopPoints } = require('./alliance_shop');
const { requireAllianceWithRank } = require('../state/membership');
const { MINUTE, DAY } = require('../services/durations');
const { isoDate } = require('../services/dates');

// A member can save up 20 donations and gets one back every 20 minutes.
const [MAX_DONATIONS, REFILL_TIME] = [20, 20 * MINUTE];
// Price of a donation for crystals: of the first one of a day, and of the tenth and later ones
const [FIRST_PRICE, MAX_PRICE] = [10, 100];
const VALUE_CHANCES = [
  [2, 4],
  [10, 3],
  [30, 2],
  [100, 1],
]; // [percent, column]: the cumulative chance that a donation is worth `rp_4`, `rp_3` ...
// For each research point: shop points of the member, and supply points of the alliance
const [SHOP_POINTS, SUPPLY_POINTS] = [3, 10];

// --- donations

function refreshAndGetDonations(kingdom) {
  const now = kingdom.game.now();
  const day = Math.floor(now / DAY);
  const donations = (kingdom.donations ||= { left: MAX_DONATIONS, since: now, day, today: 0, bought: 0 });
  const more = Math.floor((now - donations.since) / REFILL_TIME);
  Object.assign(donations, {
    left: Math.min(MAX_DONATIONS, donations.left + more),
    since: donations.since + more * REFILL_TIME,
  });
  if (donations.day !== day) Object.assign(donations, { day, today: 0, bought: 0 });
  updateDotAndRefillTimer(kingdom, donations);
  return donations;
}
// The red dot counts the donations left, while any research accepts them.
function updateDotAndRefillTimer(kingdom, donations) {
  kingdom.showDot(
    ReddotIdx.alliance_donate,
    requireResearchStoreAndShop(kingdom).openResearch ? donations.left : 0,
  );
  const next = donations.since + REFILL_TIME;
  if (donations.left === MAX_DONATIONS || donations.next === next) return;
  donations.next = next;
  kingdom.game.schedule(next, 'refillDonations', kingdom);
}
registerTimers({
  refillDonations(kingdom) {
    if (kingdom.allianceId) refreshAndGetDonations(kingdom);
  },
});
const donationRecord = ({ left, since, today }) => ({
  numDonation: left,
  lastDonationCheckTime: isoDate(since),
  todayRP: today,
});
const crystalPrice = ({ bought }) => Math.min(MAX_PRICE, FIRST_PRICE * (bought + 1));

// Donates `mostAtOnce` times, but no more than the research still needs, and no more than the player has left, unless he
// buys an additional donation.
function donate(kingdom, code, { mostAtOnce, isBought = false, pay }) {
  const estate = requireResearchStoreAndShop(kingdom);
  const donations = refreshAndGetDonations(kingdom);
  const row = estate.nextLevelRow(code);
  const state = estate.researchStatusCode(code);
  if (state === ResearchStatus.in_learning) throw refuse('full_research');
  if (state !== ResearchStatus.can_donation) throw refuse(row ? 'not_enough_condition' : 'max_level');
  const missing = Math.max(1, row.need_rp - estate.researchOf(code).point);
  const available = isBought ? mostAtOnce : Math.min(mostAtOnce, donations.left);
  const atMost = Math.min(available, Math.ceil(missing / row.rp_1)); // if each is worth the least
  let [count, gainRP] = [0, 0];
  for (; count < atMost && gainRP < missing; count++) {
    const chance = Math.random() * 100;
    gainRP += row[`rp_${VALUE_CHANCES.find(([below]) => chance < below)[1]}`];
  }
  pay(kingdom, costsOf(row), donations, count, atMost);
  estate.addPointsAndStartIfFunded(code, gainRP);
  updateDotAndRefillTimer(kingdom, donations);
  estate.supplies += gainRP * SUPPLY_POINTS;
  estate.addExpAndPushLevel(gainRP);
  donations.today += gainRP;
  giveShopPoints(kingdom, gainRP * SHOP_POINTS);
  kingdom.countAction('donation', gainRP);
  return { allianceResearch: estate.researchOf(code), gainRP, crystal: crystalPrice(donations) };
}

// --- ways to pay

// Refuses unless the player can afford `countToAfford` donations, since `count` depends on luck: the refusal names
// the same amounts each time.
function payResourcesAndUseDonations(kingdom, price, donations, count, countToAfford) {
  if (count < 1) throw refuse('no_donation');
  const each = kingdom.resources.map(
    (_, i) => (price.find(([code]) => code === ResourceCode.food + i) || [0, 0])[1],
  );
  if (each.some((amount, i) => amount * countToAfford > kingdom.resources[i]))
    throw refuse('insufficient_resources', {
      insufficientResources: each.map(amount => amount * countToAfford),
    });
  each.forEach((amount, i) => amount && kingdom.give(ResourceCode.food + i, -amount * count));
  donations.left -= count;
}
function payOneWithCrystals(kingdom, price, donations) {
  kingdom.spend(crystalPrice(donations));
  donations.bought++;
}
const ONE = { mostAtOnce: 1, pay: payResourcesAndUseDonations };
const ALL = { mostAtOnce: MAX_DONATIONS, pay: payResourcesAndUseDonations };
const BOUGHT = { mostAtOnce: 1, isBought: true, pay: payOneWithCrystals };

on({ kingdomRecordPart: ({ donations: { today = 0 } = {} }) => ({ todayRP: today }) });

module.exports = {
  updateDots: refreshAndGetDonations,

  '/alliance/research/list'({ kingdom }) {
    const estate = requireResearchStoreAndShop(kingdom);
    return {
      researches: [...estate.researches.values()],
      recommendResearch: estate.favourite,
      task: estate.researchTaskRecord(),
      ...donationRecord(refreshAndGetDonations(kingdom)),
    };
  },
  '/alliance/research/info'({ kingdom, ask: { researchCode: code } }) {
    const estate = requireResearchStoreAndShop(kingdom);
    const donations = refreshAndGetDonations(kingdom);
    const { level, point } = estate.researchOf(code);
    const row =
      estate.nextLevelRow(code) ||
      tables.alliance_research.find(one => one.code === code && one.level === level);
    if (!row) throw refuse('cant_find');
    return {
      status: estate.researchStatusCode(code),
      level: level + 1,
      point,
      recommend: estate.favourite === code,
      task: estate.researchTaskRecord(),
      crystal: crystalPrice(donations),
      ...donationRecord(donations),
      needs: {
        items: costsOf(row).map(([item, amount]) => ({ code: item, amount })),
        pre: estate.prerequisites(row).map(([other, least]) => ({ code: other, level: least })),
        rp: row.need_rp,
        time: row.time,
        buildings: [],
      },
      abilities: abilitiesOf(row).map(([ability, type, value]) => ({ code: ability, type, value })),
    };
  },
  '/alliance/research/donate': ({ kingdom, ask }) =>
    donate(kingdom, ask.code, ask.method === 1 ? BOUGHT : ONE),
  '/alliance/research/donateAll': ({ kingdom, ask }) => donate(kingdom, ask.code, ALL),
  '/alliance/research/recommend'({ kingdom, ask }) {
    const estate = updatedResearchStoreAndShop(requireAllianceWithRank(kingdom), kingdom.game);
    if (!estate.nextLevelRow(ask.researchCode)) throw refuse('max_level');
    estate.favourite = ask.researchCode;
    estate.addExpAndPushLevel(0); // pushes a level update, on which clients refetch the research
    return {};
  },
};
