'use strict';
// What an alliance owns together: its research, its store, and its shop. The neighbours among its members
// donate to research, store and shop on their own.
const { Persistent, registerClass } = require('../services/persistent');
const { registerTimers } = require('../services/timers');
const { weekOf } = require('../quest/deeds');
const { on } = require('../state/news');
const { AbilityCode, ResearchStatus, MemberRank, TaskCode, TaskStatus } = require('../content/codes');
const { tables, columns, abilities, priceOfSeveral } = require('../state/tables');

const GIFT = { seconds: 1200, points: 10 }; // each neighbour's
const FIRST = tables.alliance_research.filter(({ level }) => level === 1);
const GOODS = tables.item.filter(({ ap_2: price }) => price);
// What neighbours who lead put into the shop, and how many of it
const WARES = GOODS.filter((_, i) => i % 9 === 2)
  .slice(0, 12)
  .map((row, i) => ({ ...row, amount: 3 + ((i * 5) % 11) }));
const rows = new Map(tables.alliance_research.map(row => [`${row.code}/${row.level}`, row]));
// How far an old alliance is, by line and column of each tree
const LEARNED = [
  [10, 7, 2],
  [6, 3, 0],
  [4, 0, 0],
];
const date = time => new Date(time).toISOString();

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
      filled: weekOf(game),
    });
    // The founder can build at once.
    Object.assign(this, { store: [400000, 400000, 200000, 100000], supplies: 1000 });
    if (!alliance.isNew) this.age();
  }

  age() {
    Object.assign(this, {
      store: [861000, 742500, 398000, 187200],
      supplies: 12500,
      favourite: FIRST[2].code,
    });
    for (const { code, horizontal, vertical = 0 } of FIRST) {
      const level = LEARNED[(2 - vertical) / 2][horizontal - 1];
      const research = { code, level, point: 0 };
      this.researches.set(code, research);
      // Nobody could give to what waits for another research.
      if (this.state(code) === ResearchStatus.can_donation)
        research.point = Math.floor((this.next(code).need_rp * ((code * 7) % 10)) / 100) * 10;
    }
    this.begin(FIRST[1].code, 0.4);
    this.begin(FIRST[4].code);
    for (const { code, amount } of WARES) this.shelf.set(code, amount);
  }

  // What the neighbours gave since somebody last looked
  tend() {
    const friends = this.alliance.members.filter(({ isNeighbour }) => isNeighbour).length;
    const gifts = Math.floor(((this.game.now() - this.tended) / 1000 / GIFT.seconds) * friends);
    if (!friends) this.tended = this.game.now(); // whoever joins gives from then on
    if (!gifts) return this;
    this.tended += Math.floor((gifts * GIFT.seconds * 1000) / friends);
    this.supplies += gifts * GIFT.points;
    this.grow(gifts * GIFT.points);
    this.store = this.store.map((amount, i) => Math.min(2e9, amount + gifts * (800 - 150 * i)));
    this.fillShop();
    this.choose();
    for (let left = gifts * GIFT.points; left > 0 && this.wanted;) {
      const missing = this.next(this.wanted).need_rp - this.have(this.wanted).point;
      this.add(this.wanted, Math.min(left, missing));
      left -= missing; // for the next one
    }
    return this;
  }

  get isLedByNeighbour() {
    return Boolean(this.alliance.members.find(({ rank }) => rank === MemberRank.rank_leader)?.isNeighbour);
  }
  // A research that takes gifts, if there is one left
  get open() {
    return FIRST.find(({ code }) => this.state(code) === ResearchStatus.can_donation);
  }
  // What its leader recommends; when that takes no gifts, or he has named nothing, whatever does
  get wanted() {
    return this.state(this.favourite) === ResearchStatus.can_donation ? this.favourite : this.open?.code;
  }
  // A neighbour who leads recommends another research when the last one takes no more gifts.
  choose() {
    if (this.isLedByNeighbour) this.favourite = this.wanted ?? this.favourite;
  }
  // On Mondays he brings what was sold out, as far as the supplies pay for it.
  fillShop() {
    if (!this.isLedByNeighbour || this.filled === weekOf(this.game)) return;
    this.filled = weekOf(this.game);
    for (const { code, amount, ap_1: each } of WARES) {
      const price = priceOfSeveral(each, amount);
      if (this.shelf.has(code) || price > this.supplies) continue;
      this.supplies -= price;
      this.shelf.set(code, amount);
    }
  }

  // Points that members bring lift the alliance to its next level.
  grow(points) {
    const { alliance } = this;
    alliance.exp += points;
    while (
      tables.alliance_level.some(({ level, point }) => level === alliance.level + 1 && point <= alliance.exp)
    )
      alliance.level++;
    for (const member of alliance.members)
      member.push?.('/alliance/level/update', { id: alliance._id, level: alliance.level, exp: alliance.exp });
  }

  // What members bring from the alliance's own fields
  fill(kind, amount) {
    if (kind in this.store) this.store[kind] = Math.min(2e9, this.store[kind] + amount);
  }

  // --- research
  have(code) {
    return this.researches.get(code) || { code, level: 0, point: 0 };
  }
  next(code) {
    return rows.get(`${code}/${this.have(code).level + 1}`);
  }
  before(row) {
    return columns(row, 'pre_#', 'pre_#_level');
  }
  // What its members can do better
  learned() {
    return [...this.researches.values()]
      .filter(({ level }) => level)
      .map(({ code, level }) => rows.get(`${code}/${level}`));
  }

  state(code) {
    const row = this.next(code);
    if (!row) return ResearchStatus.max_level;
    if (this.task?.code === code || this.queue.includes(code)) return ResearchStatus.in_learning;
    return this.before(row).some(([other, least]) => this.have(other).level < least)
      ? ResearchStatus.not_enough_condition
      : ResearchStatus.can_donation;
  }

  add(code, points) {
    const research = this.have(code);
    const point = research.point + points;
    if (point < this.next(code).need_rp) return void this.researches.set(code, { ...research, point });
    this.begin(code);
    this.choose();
  }

  // Begins a research that has all its points. While the scholars are busy with another one, it waits its
  // turn.
  begin(code, done = 0) {
    const { need_rp: point, time } = this.next(code);
    const { fast } = this.game;
    this.researches.set(code, { ...this.have(code), point });
    if (this.task) return void this.queue.push(code);
    const start = this.game.now() - (done * time * 1000) / fast;
    this.task = {
      _id: this.game.newId('task'),
      code,
      start,
      end: start + (time * 1000) / fast,
      time: Math.ceil(time / fast),
    };
    this.game.schedule(this.task.end, 'scholarsFinish', this);
  }

  finish() {
    const { code } = this.task;
    this.researches.set(code, { code, level: this.have(code).level + 1, point: 0 });
    this.task = null;
    if (this.queue.length) this.begin(this.queue.shift());
    for (const member of this.alliance.members) member.grown?.();
  }

  shownTask() {
    if (!this.task) return null;
    const { _id, code, start, end, time } = this.task;
    const shown = one => ({ code: one, level: this.have(one).level + 1 });
    return {
      _id,
      code: TaskCode.alliance_research,
      status: TaskStatus.run,
      started: date(start),
      expectedEnded: date(end),
      time,
      param: { current: shown(code), next: this.queue.map(shown) },
    };
  }
}

registerTimers({ scholarsFinish: estate => estate.finish() });

function estateOf(alliance, game) {
  return (alliance.estate ||= new Estate(alliance, game)).tend();
}

on({
  room: (alliance, game) =>
    estateOf(alliance, game)
      .learned()
      .flatMap(abilities)
      .filter(([ability]) => ability === AbilityCode.alliance_size)
      .map(([, , more]) => more),
  boosts({ world, allianceId, game }) {
    const alliance = world.alliances.get(allianceId);
    return alliance ? estateOf(alliance, game).learned().flatMap(abilities) : [];
  },
});

const forget = alliance => delete alliance.estate;

registerClass(Estate);

module.exports = { estateOf, forget, GOODS };
