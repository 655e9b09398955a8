'use strict';
// Members give to the alliance's research, and earn points for its shop; leaders recommend what comes next.
const { refuse } = require('../services/refuse');
const { registerTimers } = require('../services/timers');
const { on } = require('../state/news');
const { tables, needs, abilities } = require('../state/tables');
const { ResourceCode, ReddotIdx, ResearchStatus } = require('../content/codes');
const { estateOf } = require('./alliance_research');
const { earn } = require('./alliance_shop');
const { own, leads } = require('../state/membership');
const { MINUTE, DAY } = require('../services/durations');

const [MOST, EVERY] = [20, 20 * MINUTE]; // gifts that a member has, and the time for one more
const [CRYSTALS, DEAREST] = [10, 100]; // for the first gift of a day and the tenth
const LUCK = [
  [2, 4],
  [10, 3],
  [30, 2],
  [100, 1],
]; // so many in a hundred are worth rp_4, or rp_3
const [EARNED, SUPPLIES] = [3, 10]; // for each point: to the giver, and to the alliance

const estateFor = kingdom => estateOf(own(kingdom), kingdom.game);
const date = time => new Date(time).toISOString();

// --- gifts to the research

function giftsOf(kingdom) {
  const now = kingdom.game.now();
  const day = Math.floor(now / DAY);
  const gifts = (kingdom.gifts ||= { left: MOST, since: now, day, today: 0, bought: 0 });
  const more = Math.floor((now - gifts.since) / EVERY);
  Object.assign(gifts, { left: Math.min(MOST, gifts.left + more), since: gifts.since + more * EVERY });
  if (gifts.day !== day) Object.assign(gifts, { day, today: 0, bought: 0 });
  showLeft(kingdom, gifts);
  return gifts;
}
// A red dot counts what he can give, while anything takes it.
function showLeft(kingdom, gifts) {
  kingdom.showDot(ReddotIdx.alliance_donate, estateFor(kingdom).openResearch ? gifts.left : 0);
  const next = gifts.since + EVERY;
  if (gifts.left === MOST || gifts.next === next) return;
  gifts.next = next;
  kingdom.game.schedule(next, 'oneMoreGift', kingdom);
}
registerTimers({
  oneMoreGift(kingdom) {
    if (kingdom.allianceId) giftsOf(kingdom);
  },
});
const shownGifts = ({ left, since, today }) => ({
  numDonation: left,
  lastDonationCheckTime: date(since),
  todayRP: today,
});
const crystalsFor = ({ bought }) => Math.min(DEAREST, CRYSTALS * (bought + 1));

// As many gifts as the way allows, but no more than the research still needs
function donate(kingdom, code, { most, pay }) {
  const estate = estateFor(kingdom);
  const gifts = giftsOf(kingdom);
  const row = estate.nextLevel(code);
  const state = estate.statusOf(code);
  if (state === ResearchStatus.in_learning) throw refuse('full_research');
  if (state !== ResearchStatus.can_donation) throw refuse(row ? 'not_enough_condition' : 'max_level');
  const missing = Math.max(1, row.need_rp - estate.researchOf(code).point);
  const atMost = Math.min(most(gifts), Math.ceil(missing / row.rp_1)); // without any luck
  let [count, gainRP] = [0, 0];
  for (; count < atMost && gainRP < missing; count++) {
    const chance = Math.random() * 100;
    gainRP += row[`rp_${LUCK.find(([below]) => chance < below)[1]}`];
  }
  pay(kingdom, needs(row), gifts, count, atMost);
  estate.addPoints(code, gainRP);
  showLeft(kingdom, gifts);
  estate.supplies += gainRP * SUPPLIES;
  estate.addExp(gainRP);
  gifts.today += gainRP;
  earn(kingdom, gainRP * EARNED);
  kingdom.did('donation', gainRP);
  return { allianceResearch: estate.researchOf(code), gainRP, crystal: crystalsFor(gifts) };
}

// --- ways to give

// Who can't pay for as many as it may take reads what is missing, and it is the same each time he tries.
function give(kingdom, price, gifts, count, atMost) {
  if (count < 1) throw refuse('no_donation');
  const each = kingdom.resources.map(
    (_, i) => (price.find(([code]) => code === ResourceCode.food + i) || [0, 0])[1],
  );
  if (each.some((amount, i) => amount * atMost > kingdom.resources[i]))
    throw refuse('insufficient_resources', { insufficientResources: each.map(amount => amount * atMost) });
  each.forEach((amount, i) => amount && kingdom.give(ResourceCode.food + i, -amount * count));
  gifts.left -= count;
}
function buy(kingdom, price, gifts) {
  kingdom.spend(crystalsFor(gifts));
  gifts.bought++;
}
const ONE = { most: ({ left }) => Math.min(1, left), pay: give };
const ALL = { most: ({ left }) => left, pay: give };
const BOUGHT = { most: () => 1, pay: buy };

on({ record: ({ gifts }) => ({ todayRP: gifts?.today || 0 }) });

module.exports = {
  remind: giftsOf,

  '/alliance/research/list'({ kingdom }) {
    const estate = estateFor(kingdom);
    return {
      researches: [...estate.researches.values()],
      recommendResearch: estate.favourite,
      task: estate.taskRecord(),
      ...shownGifts(giftsOf(kingdom)),
    };
  },
  '/alliance/research/info'({ kingdom, ask: { researchCode: code } }) {
    const estate = estateFor(kingdom);
    const gifts = giftsOf(kingdom);
    const { level, point } = estate.researchOf(code);
    const row =
      estate.nextLevel(code) ||
      tables.alliance_research.find(one => one.code === code && one.level === level);
    if (!row) throw refuse('cant_find');
    return {
      status: estate.statusOf(code),
      level: level + 1,
      point,
      recommend: estate.favourite === code,
      task: estate.taskRecord(),
      crystal: crystalsFor(gifts),
      ...shownGifts(gifts),
      needs: {
        items: needs(row).map(([item, amount]) => ({ code: item, amount })),
        pre: estate.prerequisites(row).map(([other, least]) => ({ code: other, level: least })),
        rp: row.need_rp,
        time: row.time,
        buildings: [],
      },
      abilities: abilities(row).map(([ability, type, value]) => ({ code: ability, type, value })),
    };
  },
  '/alliance/research/donate': ({ kingdom, ask }) =>
    donate(kingdom, ask.code, ask.method === 1 ? BOUGHT : ONE),
  '/alliance/research/donateAll': ({ kingdom, ask }) => donate(kingdom, ask.code, ALL),
  '/alliance/research/recommend'({ kingdom, ask }) {
    const estate = estateOf(leads(kingdom), kingdom.game);
    if (!estate.nextLevel(ask.researchCode)) throw refuse('max_level');
    estate.favourite = ask.researchCode;
    estate.addExp(0); // whoever looks at the research sees it at once
    return {};
  },
};
