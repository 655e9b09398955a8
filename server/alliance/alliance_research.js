'use strict';
// An alliance's research, resource store and shop stock. The neighbours among its members donate to all
// three.
const { Persistent, registerClass } = require('../services/persistent');
const { registerTimers } = require('../services/timers');
const { currentWeekNumber } = require('../quest/action_counts');
const { on } = require('../state/events');
const { requireAlliance } = require('../state/membership');
const { AbilityCode, ResearchStatus, MemberRank, TaskCode, TaskStatus } = require('../content/codes');
const { tables, numberedColumns, abilitiesOf, priceOfSeveral } = require('../state/tables');
const { isoDate } = require('../services/dates');

// Each neighbour donates this many points at this interval.
const NEIGHBOUR_DONATION = { seconds: 1200, points: 10 };
const FIRST_LEVELS = tables.alliance_research.filter(({ level }) => level === 1);
const SHOP_ITEMS = tables.item.filter(({ ap_2: price }) => price);
// The goods with which a leading neighbour stocks the shop
const NEIGHBOUR_STOCK = SHOP_ITEMS.filter((_, i) => i % 9 === 2)
  .slice(0, 12)
  .map((row, i) => ({ ...row, amount: 3 + ((i * 5) % 11) }));
const rowsByLevel = new Map(tables.alliance_research.map(row => [`${row.code}/${row.level}`, row]));
// Research levels of an established alliance, by row and column of each tree
const ESTABLISHED_LEVELS = [
  [10, 7, 2],
  [6, 3, 0],
  [4, 0, 0],
];

class Estate extends Persistent {
  constructor(alliance, game) {
    super();
    Object.assign(this, {
      alliance,
      game,
      researches: new Map(),
      task: null,
      queue: [],
      favourite: 0,
      shelf: new Map(),
      tended: game.now(),
      filled: currentWeekNumber(game),
    });
    // Enough for a first building
    Object.assign(this, { store: [400000, 400000, 200000, 100000], supplies: 1000 });
    if (!alliance.isNew) this.prefillResearchStoreAndShop();
  }

  prefillResearchStoreAndShop() {
    Object.assign(this, {
      store: [861000, 742500, 398000, 187200],
      supplies: 12500,
      favourite: FIRST_LEVELS[2].code,
    });
    for (const { code, horizontal, vertical = 0 } of FIRST_LEVELS) {
      const level = ESTABLISHED_LEVELS[(2 - vertical) / 2][horizontal - 1];
      const research = { code, level, point: 0 };
      this.researches.set(code, research);
      // Only a research that accepts donations can start with some.
      if (this.researchStatusCode(code) === ResearchStatus.can_donation)
        research.point = Math.floor((this.nextLevelRow(code).need_rp * ((code * 7) % 10)) / 100) * 10;
    }
    this.startOrQueueResearch(FIRST_LEVELS[1].code, 0.4);
    this.startOrQueueResearch(FIRST_LEVELS[4].code);
    for (const { code, amount } of NEIGHBOUR_STOCK) this.shelf.set(code, amount);
  }

  // Applies the neighbours' donations since the last call.
  applyNeighbourDonationsAndPurchases() {
    const friends = this.alliance.members.filter(({ isNeighbour }) => isNeighbour).length;
    const donations = Math.floor(
      ((this.game.now() - this.tended) / 1000 / NEIGHBOUR_DONATION.seconds) * friends,
    );
    if (!friends) this.tended = this.game.now(); // A neighbour who joins later donates from then on.
    if (!donations) return this;
    this.tended += Math.floor((donations * NEIGHBOUR_DONATION.seconds * 1000) / friends);
    this.supplies += donations * NEIGHBOUR_DONATION.points;
    this.addExpAndPushLevel(donations * NEIGHBOUR_DONATION.points);
    this.store = this.store.map((amount, i) => Math.min(2e9, amount + donations * (800 - 150 * i)));
    this.letNeighbourLeaderBuyWeeklyStock();
    this.letNeighbourLeaderPickFavourite();
    for (let left = donations * NEIGHBOUR_DONATION.points; left > 0 && this.researchToFund;) {
      const missing =
        this.nextLevelRow(this.researchToFund).need_rp - this.researchOf(this.researchToFund).point;
      this.addPointsAndStartIfFunded(this.researchToFund, Math.min(left, missing));
      left -= missing; // The rest goes to the next research.
    }
    return this;
  }

  get isLedByNeighbour() {
    return Boolean(this.alliance.members.find(({ rank }) => rank === MemberRank.rank_leader)?.isNeighbour);
  }
  // First research that accepts donations
  get openResearch() {
    return FIRST_LEVELS.find(({ code }) => this.researchStatusCode(code) === ResearchStatus.can_donation);
  }
  // The recommended research if it accepts donations, else any that does
  get researchToFund() {
    return this.researchStatusCode(this.favourite) === ResearchStatus.can_donation
      ? this.favourite
      : this.openResearch?.code;
  }
  // Lets a leading neighbour recommend another research when the last one accepts no more donations.
  letNeighbourLeaderPickFavourite() {
    if (this.isLedByNeighbour) this.favourite = this.researchToFund ?? this.favourite;
  }
  // Lets a leading neighbour restock sold-out goods once a week, as long as the supply points last.
  letNeighbourLeaderBuyWeeklyStock() {
    if (!this.isLedByNeighbour || this.filled === currentWeekNumber(this.game)) return;
    this.filled = currentWeekNumber(this.game);
    for (const { code, amount, ap_1: each } of NEIGHBOUR_STOCK) {
      const price = priceOfSeveral(each, amount);
      if (this.shelf.has(code) || price > this.supplies) continue;
      this.supplies -= price;
      this.shelf.set(code, amount);
    }
  }

  // Adds experience, which may raise the alliance's level.
  addExpAndPushLevel(points) {
    const { alliance } = this;
    alliance.exp += points;
    while (
      tables.alliance_level.some(({ level, point }) => level === alliance.level + 1 && point <= alliance.exp)
    )
      alliance.level++;
    for (const member of alliance.members)
      member.push?.('/alliance/level/update', { id: alliance._id, level: alliance.level, exp: alliance.exp });
  }

  // Adds what members gathered on the alliance's own fields.
  storeResource(resourceIndex, amount) {
    if (resourceIndex in this.store)
      this.store[resourceIndex] = Math.min(2e9, this.store[resourceIndex] + amount);
  }

  // --- research
  researchOf(code) {
    return this.researches.get(code) || { code, level: 0, point: 0 };
  }
  nextLevelRow(code) {
    return rowsByLevel.get(`${code}/${this.researchOf(code).level + 1}`);
  }
  prerequisites(row) {
    return numberedColumns(row, 'pre_#', 'pre_#_level');
  }
  // Table rows of all completed levels
  completedLevelRows() {
    return [...this.researches.values()]
      .filter(({ level }) => level)
      .map(({ code, level }) => rowsByLevel.get(`${code}/${level}`));
  }

  researchStatusCode(code) {
    const row = this.nextLevelRow(code);
    if (!row) return ResearchStatus.max_level;
    if (this.task?.code === code || this.queue.includes(code)) return ResearchStatus.in_learning;
    return this.prerequisites(row).some(([other, least]) => this.researchOf(other).level < least)
      ? ResearchStatus.not_enough_condition
      : ResearchStatus.can_donation;
  }

  addPointsAndStartIfFunded(code, points) {
    const research = this.researchOf(code);
    const point = research.point + points;
    if (point < this.nextLevelRow(code).need_rp)
      return void this.researches.set(code, { ...research, point });
    this.startOrQueueResearch(code);
    this.letNeighbourLeaderPickFavourite();
  }

  // Starts a research that has all its points, or queues it while another one is running.
  startOrQueueResearch(code, doneShare = 0) {
    const { need_rp: point, time } = this.nextLevelRow(code);
    const { fast } = this.game;
    this.researches.set(code, { ...this.researchOf(code), point });
    if (this.task) return void this.queue.push(code);
    const start = this.game.now() - (doneShare * time * 1000) / fast;
    this.task = {
      _id: this.game.newId('task'),
      code,
      start,
      end: start + (time * 1000) / fast,
      time: Math.ceil(time / fast),
    };
    this.game.schedule(this.task.end, 'completeAllianceResearch', this);
  }

  completeResearchAndStartNext() {
    const { code } = this.task;
    this.researches.set(code, { code, level: this.researchOf(code).level + 1, point: 0 });
    this.task = null;
    if (this.queue.length) this.startOrQueueResearch(this.queue.shift());
    for (const member of this.alliance.members) member.refreshStats?.();
  }

  researchTaskRecord() {
    if (!this.task) return null;
    const { _id, code, start, end, time } = this.task;
    const codeAndNextLevel = research => ({ code: research, level: this.researchOf(research).level + 1 });
    return {
      _id,
      code: TaskCode.alliance_research,
      status: TaskStatus.run,
      started: isoDate(start),
      expectedEnded: isoDate(end),
      time,
      param: { current: codeAndNextLevel(code), next: this.queue.map(codeAndNextLevel) },
    };
  }
}

registerTimers({ completeAllianceResearch: estate => estate.completeResearchAndStartNext() });

function updatedResearchStoreAndShop(alliance, game) {
  return (alliance.estate ||= new Estate(alliance, game)).applyNeighbourDonationsAndPurchases();
}
const requireResearchStoreAndShop = kingdom =>
  updatedResearchStoreAndShop(requireAlliance(kingdom), kingdom.game);

function researchBonuses({ world, allianceId, game }) {
  const alliance = world.alliances.get(allianceId);
  return alliance
    ? updatedResearchStoreAndShop(alliance, game).completedLevelRows().flatMap(abilitiesOf)
    : [];
}

on({
  extraMemberSlots: (alliance, game) =>
    updatedResearchStoreAndShop(alliance, game)
      .completedLevelRows()
      .flatMap(abilitiesOf)
      .filter(([ability]) => ability === AbilityCode.alliance_size)
      .map(([, , more]) => more),
  boosts: researchBonuses,
});

const resetResearchStoreAndShop = alliance => delete alliance.estate;

registerClass(Estate);

module.exports = {
  updatedResearchStoreAndShop,
  requireResearchStoreAndShop,
  resetResearchStoreAndShop,
  SHOP_ITEMS,
};
