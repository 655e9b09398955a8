'use strict';
// A player's kingdom: resources, items, troops, buildings, bonuses and tasks. Each change is pushed to the client.
const { isDeepStrictEqual } = require('util');
const start = require('../data/new_kingdom.json');
const { emit, collect } = require('./events');
const { findRow, costsOf, abilitiesOf, priceOfSeveral, priceOfPacks } = require('./tables');
const {
  AbilityCode,
  ItemCode,
  ResourceCode,
  TaskCode,
  TaskStatus,
  AbilityType,
  BuildingState,
} = require('../content/codes');
const idOf = require('../services/ids');
const { Persistent, registerClass } = require('../services/persistent');
const { registerTimers } = require('../services/timers');
const { refuse } = require('../services/refuse');

const taskEffects = new Map(); // functions that run when a task is complete, by its code; the rules add them
// Stores of items that aren't in the bag: { owns(code), give(kingdom, code, amount), count(kingdom, code) }
const itemStores = [];
const findStoreOutsideBag = code => itemStores.find(({ owns }) => owns(code));
const { fround } = Math;
const TRAINING_COSTS = [
  AbilityCode.troops_training_cost,
  AbilityCode.infantry_training_cost,
  AbilityCode.ranged_training_cost,
  AbilityCode.cavalry_training_cost,
];

const amountMapFromJson = amounts =>
  new Map(Object.entries(amounts).map(([code, amount]) => [Number(code), amount]));

/**
 * @typedef {object} Kingdom
 * @property {string} isA - state: class name, for saving
 * @property {object} game - state
 * @property {object} user - state: account and sessions
 * @property {number} id - state
 * @property {string} name - state
 * @property {number} faceCode - state: portrait
 * @property {number} worldId - state: home world
 * @property {number[]} loc - state: [world, x, y] of the castle, which may stand in a common world
 * @property {string} allianceId - state: '' without one
 * @property {string} leftId - state: the alliance that the player left last
 * @property {number} rank - state: MemberRank in the alliance
 * @property {object} look - state: shield, skin and title that others see on the castle
 * @property {number[]} resources - state: food, wood, stone and gold
 * @property {number} crystal - state
 * @property {Map<number, number>} items - state: the bag, amounts by code
 * @property {Map<number, number>} troops - state: all troops, also those on marches
 * @property {object[]} buildings - state
 * @property {object[]} researches - state
 * @property {object[]} tasks - state: running tasks, and complete ones that wait to be claimed
 * @property {object[]} buffs - state: bonuses for a limited time
 * @property {Array[]} totalBoosts - state: sums of all bonuses as [ability, type, value]
 * @property {number} shownPower - state: power at the last push
 * @property {number} shownLevel - state: castle level at the last push
 * @property {number} founded - state: time at which it was created
 * @property {number} lastActive - state: time of the last request
 * @property {{last: number, inRow: number}} days - state: last day of play, and how many in a row
 * @property {number[]} reddots - state: numbers of the red dots, by ReddotIdx
 * @property {object} actionCounts - quest: how often the player has done each kind of action
 * @property {Map<string, object>} periods - quest: copies of actionCounts from the start of days, weeks and events
 * @property {Set<number>} quests - quest: codes of claimed quests
 * @property {Set<number>} reached - quest: codes of complete quests that aren't claimed
 * @property {Map<number, string>} shownQuests - quest: quests as last pushed
 * @property {object} boards - quest: daily and weekly quests
 * @property {Map<string, number>} claims - quest: how often targets of events were claimed; 0: reached
 * @property {Map<string, number>} eventPoints - quest: points in the stages of events
 * @property {object[]} contests - quest: events that were running at the last check
 * @property {object} feast - quest: state of the season's feast
 * @property {object} hunt - quest: state of the treasure hunts
 * @property {object} wheel - quest: spins left today
 * @property {object} freeChest - quest: times of free chests
 * @property {object} puzzle - puzzle: stage, lives and boosts
 * @property {boolean} hasHunted - tutorial: the lesson's hunt has paid
 * @property {string[]} tutorials - tutorial: lessons that are still to come
 * @property {object} wall - kingdom: durability and fire
 * @property {object[]} supports - march: allies' marches that are stationed at the castle
 * @property {object[]} fieldTasks - march: the player's marches as tasks
 * @property {object[][]} savedTroops - march: presets for marches
 * @property {Set<string>} mutedAlarms - march: marches whose alarm is muted
 * @property {boolean} hasBattleTimer - march: the timer that starts battles of the alliance is running
 * @property {boolean} hasVisitorTimer - march: the timer that sends neighbours is running
 * @property {object} invasions - march: prizes and points against monsters this week
 * @property {object[]} bookmarks - field: marked places
 * @property {number} emigrated - field: time of the last move to another world
 * @property {object} bf - contest: the common world that the player has entered
 * @property {number[]} homeLoc - contest: the castle's place at home meanwhile
 * @property {object} warStanding - contest: points and claimed chests of the current war
 * @property {number} alliancePoint - alliance: currency of its shop
 * @property {string[]} applications - alliance: alliances to which the player has applied
 * @property {boolean} hasFirstInvitation - alliance: an alliance has invited the new player
 * @property {string[]} invitedBy - alliance: alliances with an open invitation
 * @property {object} lastDailyMedals - alliance: day of the last medal
 * @property {object} donations - alliance: donations left
 * @property {object} fellowship - alliance: state of gifts from members
 * @property {boolean} hasWelcomeGifts - alliance: the first gifts of neighbours were created
 * @property {object} lord - profile: the lord's level, experience and points
 * @property {number} highestPower - profile: highest power so far, which has paid experience
 * @property {object} actionPoint - profile: points for attacks on monsters
 * @property {object} dragoActionPoint - profile: the same for dragons
 * @property {Map<number, number>} mastery - profile: points by code
 * @property {Map<number, object>} skills - profile: level and cooldown of the lord's skills
 * @property {Map<number, object>} skillCooldowns - profile: cooldowns of skills, also of treasures that were taken off
 * @property {Map<number, object>} treasures - profile
 * @property {Array[]} treasurePages - profile: sets of worn treasures
 * @property {number} treasurePage - profile: the current set
 * @property {object[]} skins - profile: castle skins
 * @property {object} skin - profile: the current skin
 * @property {Set<string>} coupons - profile: used coupons
 * @property {object} option - profile: settings of notifications
 * @property {object[]} mails - social: the mail box
 * @property {object[]} sent - social: sent mails
 * @property {number} lastPrizeMail - social: time of the last mail with prizes
 * @property {string[]} blocked - social: ids of blocked people
 * @property {object[]} friends - social: neighbours who write to the player
 * @property {object} newsState - social: progress of the neighbours' letters
 * @property {boolean} hasWelcomeMail - social: the first mails were sent
 * @property {boolean} hasFirstLetter - social: the neighbours have greeted the player in the chat
 * @property {Map<string, object>} answersByNeighbour - social: replies in letters, by neighbour
 * @property {object} shop - shop: amounts bought in the item shop
 * @property {object} purchaseState - shop: packages bought, subscriptions, and balances of currencies
 * @property {object} vip - shop: level and points
 * @property {object} chain - chain: contents and activity of the wallet
 * @property {number} lastPackDay - chain: day of the last transfer of resources on Ethereum
 * @property {object} invitations - chain: invited friends
 * @property {number} mainLand - chain: plot that the player's profile shows
 * @property {object[]} unpledging - chain: pledged tokens on their way back
 */
class Kingdom extends Persistent {
  constructor(game, id, name) {
    super();
    this.game = game;
    this.id = id;
    this.name = name;
    this.faceCode = start.faceCode;
    this.worldId = 1;
    this.loc = [1, ...(start.homes[id - 1] || [200 + ((id * 97) % 1600), 200 + ((id * 61) % 1600)])];
    this.allianceId = '';
    this.rank = 0;
    this.look = { shield: 0, skin: 0, skinGrade: 0, skinEnchantLevel: 0, titleCode: 0 };
    this.resources = [...start.resources];
    this.crystal = start.crystal;
    this.items = amountMapFromJson(start.items);
    this.troops = amountMapFromJson(start.troops);
    this.buildings = start.innerBuildings.map(position =>
      this.newBuildingRecord(position, 40100100 + position, 1),
    );
    this.researches = [];
    this.tasks = [];
    this.buffs = [];
    this.founded = game.now();
    this.actionCounts = {};
    this.reddots = Array(20).fill(0);
    this.days = { last: 0, inRow: 1 };
    this.totalBoosts = [];
    emit('initKingdom', this);
  }

  get _id() {
    return idOf('kingdom', this.id);
  }
  get level() {
    return this.buildingAt(1).level;
  }
  get kill() {
    return this.actionCounts.kill || 0;
  }
  get medal() {
    return this.count(ItemCode.alliance_medal);
  }
  // The home world, also while the castle stands in a common world
  get world() {
    return this.game.world(this.worldId);
  }
  // The map on which the castle stands
  get land() {
    return this.game.world(this.loc[0]).land;
  }
  // The castle's place in the home world, which stays reserved meanwhile
  get home() {
    return this.homeLoc || this.loc;
  }
  // The control of this march, which may be in the home world or in a common world
  marchControlOf(moId) {
    return [this.land, this.world.land]
      .map(({ marchControl }) => marchControl)
      .find(marchControl => marchControl.findMarch(moId));
  }
  get power() {
    const built = this.buildings
      .filter(b => b.level)
      .reduce((sum, b) => sum + (findRow('building', b.code, b.level).power || 0), 0);
    const learnt = this.researches.reduce(
      (sum, r) => sum + (findRow('research', r.code, r.level).power || 0),
      0,
    );
    return (
      built +
      learnt +
      [...this.troops].reduce((sum, [code, amount]) => sum + findRow('troop', code).power * amount, 0)
    );
  }

  newBuildingRecord(position, code, level) {
    const now = this.game.isoNow();
    const b = {
      _id: `${this._id}-${position}`,
      position,
      code,
      state: BuildingState.normal,
      level,
      builded: now,
      lastUpgraded: now,
      lastHarvested: now,
      harvested: 0,
    };
    emit('initBuilding', b);
    return b;
  }

  buildingAt(position) {
    return this.buildings.find(b => b.position === position);
  }
  highestLevel(code) {
    return Math.max(0, ...this.buildings.filter(b => b.code === code).map(b => b.level));
  }
  researchLevel(code) {
    return this.researches.find(r => r.code === code)?.level || 0;
  }
  setResearch(code, level) {
    const research = { _id: `${this._id}-${code}`, code, level };
    this.researches = [...this.researches.filter(r => r.code !== code), research];
    this.push('/research/update', research);
    this.refreshStats();
  }
  push(event, data, coding) {
    this.game.push(this, 'kingdom', event, data, coding);
  }

  // The sums of all bonuses, as [ability, type, value]
  computeBoostSums() {
    const sums = new Map();
    const rows = [
      ...this.buildings.filter(b => b.level).map(b => findRow('building', b.code, b.level)),
      ...this.researches.map(r => findRow('research', r.code, r.level)),
      ...this.buffs.map(buff => buff.row),
    ];
    for (const [code, type, value] of [
      ...rows.flatMap(abilitiesOf),
      ...collect('boosts', this),
      ...(this.game.world(this.loc[0]).loadedLand?.boosts(this) || []),
    ]) {
      const key = `${code}/${type}`;
      sums.set(key, [code, type, type > 2 ? value : (sums.get(key)?.[2] || 0) + value]);
    }
    return [...sums.values()].map(([code, type, value]) => [code, type, Number(value.toFixed(4))]);
  }

  // Applies the bonuses of these abilities to a value, in single precision as the client does
  boosted(codes, base) {
    let [plus, times, cheaper] = [0, 1, false];
    for (const [code, type, value] of this.totalBoosts) {
      if (!codes.includes(code)) continue;
      if (type === AbilityType.unlock) return 1;
      if (type === AbilityType.plus) plus = fround(plus + fround(value));
      else if (type === AbilityType.multi) times = fround(times + fround(value));
      else base = value;
      cheaper ||= TRAINING_COSTS.includes(code);
    }
    if (cheaper) times = Math.max(times, fround(0.2));
    const whole = fround(fround(base) + plus);
    return fround(whole ? whole * times : fround(plus + 1) * fround(times - 1));
  }

  // Recomputes and pushes bonuses and power. Call it after changes of levels, troops or bonuses.
  refreshStats() {
    emit('statsWillChange', this);
    this.storeTotalBoosts(this.computeBoostSums());
    this.push('/boost/update', this.totalBoosts);
    const power = this.power;
    this.push('/power/update', { delta: power - (this.shownPower ?? power), power });
    this.shownPower = power;
    if (this.level !== this.shownLevel) this.world.refreshCastle(this);
    this.shownLevel = this.level;
    emit('statsChanged', this);
    emit('progressChanged', this);
  }

  showDot(reddotIdx, count) {
    if (this.reddots[reddotIdx] === count) return;
    this.reddots[reddotIdx] = count;
    this.push('/reddot/update', { reddotIdx, count });
  }

  countAction(deed, times) {
    emit('progressChanged', this); // starts a new day's periods before the action counts
    this.actionCounts[deed] = (this.actionCounts[deed] || 0) + times;
    emit('progressChanged', this);
  }

  // Also updates the castle, which shows a peace shield to everybody.
  setBuffs(buffs) {
    this.buffs = buffs;
    this.look.shield = Number(
      buffs.some(({ ability }) => ability.some(([code]) => code === AbilityCode.kingdom_shield)),
    );
    this.push('/buff/list', this.buffList());
    this.refreshStats();
    this.world.refreshCastle(this);
  }

  // Adds the bonuses of a table's row until `end`. A buff of the same code is replaced.
  addBuff(row, buffType, param, end) {
    const buff = {
      _id: `${this._id}-buff${row.code}`,
      row,
      ability: abilitiesOf(row),
      buffType,
      param,
      expiredDate: new Date(end).toISOString(),
      time: Math.ceil((end - this.game.now()) / 1000),
    };
    this.setBuffs([...this.buffs.filter(other => other.row.code !== row.code), buff]);
    this.game.schedule(end, 'removeExpiredBuff', this, buff);
  }

  buffList() {
    return this.buffs.map(({ row, ...shown }) => shown);
  }

  // The missing part of a price: `short` has the missing amounts of the four resources, `wanted` the full amounts of
  // those that aren't enough, and `lacking` the missing items.
  shortfall(list) {
    const short = [0, 0, 0, 0];
    const wanted = [0, 0, 0, 0];
    for (const [code, amount] of list)
      if (code <= ResourceCode.gold) {
        const at = code - ResourceCode.food;
        short[at] = Math.max(0, amount - this.resources[at]);
        wanted[at] = short[at] && amount;
      }
    const lacking = list
      .filter(([code, amount]) => code > ResourceCode.gold && this.count(code) < amount)
      .map(([code, amount]) => ({ code, amount: amount - this.count(code) }));
    return { short, wanted, lacking };
  }

  requireAffordable(list) {
    const { short, wanted, lacking } = this.shortfall(list);
    if (short.some(Boolean)) throw refuse('insufficient_resources', { insufficientResources: wanted });
    if (lacking.length) throw refuse('insufficient_items', { insufficientItems: lacking });
  }

  // Takes a price, or nothing if a part is missing. With `instant`, crystals replace missing resources and the
  // `seconds` that the task would take.
  pay(list, seconds, instant) {
    for (const [code, amount] of list) this.checkShownPrice(code, amount);
    const items = list.filter(([code]) => code > ResourceCode.gold);
    let crystals = 0;
    if (instant) {
      const { short, lacking } = this.shortfall(list);
      const dear = lacking.filter(
        ({ code }) => ![ItemCode.alliance_badge, ItemCode.golden_pillar].includes(code),
      );
      if (dear.length) throw refuse('insufficient_items', { insufficientItems: dear });
      crystals =
        priceOfPacks(AbilityCode.task_speedup, seconds) +
        short.reduce((sum, amount, i) => sum + (amount ? priceOfPacks(AbilityCode.food + i, amount) : 0), 0);
      for (const { code, amount } of lacking) crystals += priceOfSeveral(findRow('item', code).cost, amount);
    } else this.requireAffordable(list);
    this.spend(crystals);
    for (const [code, amount] of list)
      if (code <= ResourceCode.gold)
        this.setResource(
          code - ResourceCode.food,
          Math.max(0, this.resources[code - ResourceCode.food] - amount),
        );
    for (const [code, amount] of items)
      if (this.count(code)) this.give(code, -Math.min(amount, this.count(code)));
  }

  // Refuses if the price is higher than the client has shown, as when a bonus has ended meanwhile.
  checkShownPrice(code, amount) {
    if (amount > this.game.shownPrice?.[code]) throw refuse('price_changed');
  }

  spend(crystals) {
    this.checkShownPrice(ResourceCode.crystal, crystals);
    if (crystals > this.crystal) throw refuse('insufficient_crystal');
    this.setCrystal(this.crystal - crystals);
  }

  setCrystal(value) {
    const delta = value - this.crystal;
    this.crystal = value;
    if (delta) this.push('/crystal/update', { delta, value, code: '' });
  }

  setResource(resourceIdx, value) {
    const delta = value - this.resources[resourceIdx];
    this.resources[resourceIdx] = value;
    const { dbTime } = this.game; // lets the client ignore the push if a newer reply was faster
    if (delta) this.push('/resource/update', { resourceIdx, delta, value, values: this.resources, dbTime });
  }

  count(code) {
    return findStoreOutsideBag(code)?.count(this, code) ?? (this.items.get(code) || 0);
  }
  itemRecord(code) {
    return { _id: `${this._id}-${code}`, code, amount: this.count(code) };
  }

  // Adds an amount of a resource, of crystals or of an item; a negative amount takes it.
  give(code, amount) {
    if (code <= ResourceCode.gold)
      return this.setResource(code - ResourceCode.food, this.resources[code - ResourceCode.food] + amount);
    if (code === ResourceCode.crystal) return this.setCrystal(this.crystal + amount);
    if (!amount) return;
    if (findStoreOutsideBag(code)) return void findStoreOutsideBag(code).give(this, code, amount);
    this.items.set(code, this.count(code) + amount);
    this.push('/item/update', { item: this.itemRecord(code), delta: amount });
    if (!this.count(code)) this.items.delete(code);
    if (amount > 0) emit('itemsGained', this, code, amount);
  }

  changeTroopCount(troopCode, delta) {
    const value = (this.troops.get(troopCode) || 0) + delta;
    this.troops.set(troopCode, value);
    this.push('/troop/update', { troopCode, delta, value });
  }

  troopsAtHome() {
    const away = new Map();
    for (const { code, amount } of this.marches().flatMap(({ troops }) => troops))
      away.set(code, (away.get(code) || 0) + amount);
    return this.troopList()
      .map(({ code, amount }) => ({ code, amount: amount - (away.get(code) || 0) }))
      .filter(({ amount }) => amount > 0);
  }
  homeCount(troopCode) {
    return this.troopsAtHome().find(({ code }) => code === troopCode)?.amount || 0;
  }
  marches() {
    return this.game.world(this.loc[0]).loadedLand?.marchesOf(this) || [];
  }

  sendMail(type, subject, param, more) {
    return collect('deliverMail', this, { type, subject, param, ...more })[0];
  }

  storeTotalBoosts(total) {
    if (isDeepStrictEqual(total, this.totalBoosts)) return;
    const then = collect('boostsWillChange', this);
    this.totalBoosts = total;
    for (const goOn of then.filter(Boolean)) goOn();
  }

  // --- tasks
  findTask(...codes) {
    return this.tasks.find(task => codes.includes(task.code));
  }

  requireFreeBuilderCode() {
    if (!this.findTask(TaskCode.build)) return TaskCode.build;
    if (!this.boosted([AbilityCode.advanced_construction], 0) || this.findTask(TaskCode.adv_build))
      throw refuse('full_task', { param: { code: TaskCode.build } });
    return TaskCode.adv_build;
  }

  // `taskEffects` has the function that runs when the task is complete. `paid`: the price, for a refund.
  startTask(code, seconds, param, paid) {
    const started = this.game.now();
    const end = started + (seconds * 1000) / this.game.fast;
    const task = {
      _id: this.game.newId('task'),
      code,
      status: TaskStatus.run,
      started: new Date(started).toISOString(),
      expectedEnded: new Date(end).toISOString(),
      time: Math.ceil(seconds / this.game.fast),
      param,
    };
    this.tasks.push(task);
    this.game.taskRecords.set(task._id, { kingdom: this, task, paid });
    this.scheduleEnd(task);
    return task;
  }

  scheduleEnd(task) {
    this.game.schedule(Date.parse(task.expectedEnded), 'endTaskOrAwaitClaim', this, task);
  }

  endTaskOrAwaitClaim(task) {
    Object.assign(task, { status: TaskStatus.complete, ended: this.game.isoNow() });
    // Trained troops and results of research wait until the player claims them.
    if (![TaskCode.train, TaskCode.research].includes(task.code))
      return void this.applyAndRemoveTask(task, TaskStatus.complete);
    this.push('/task/update', task);
    emit('tasksChanged', this);
  }

  applyAndRemoveTask(task, status) {
    this.removeTask(task, status, () => taskEffects.get(task.code)(this, task.param));
  }

  // Returns the task's record with the price that was paid.
  removeTask(task, status, applyEffect = () => {}) {
    const work = this.game.taskRecords.get(task._id);
    this.game.taskRecords.delete(task._id);
    this.tasks = this.tasks.filter(other => other !== task);
    task.status = status;
    applyEffect();
    this.push('/task/update', task);
    emit('tasksChanged', this);
    return work;
  }

  // Called with each request. Counts days of play in a row.
  updateLastActiveAndLoginStreak() {
    this.lastActive = this.game.now();
    const day = this.game.dayNumber();
    if (this.days.last === day) return;
    this.days = { last: day, inRow: this.days.last === day - 1 ? this.days.inRow + 1 : 1 };
    emit('progressChanged', this); // closes the boards and events of the day before
  }

  kingdomRecord() {
    const alliance = this.world.allianceOf(this);
    return {
      ...(alliance ? { allianceId: this.allianceId, alliance: this.world.allianceRecord(alliance) } : {}),
      _id: this._id,
      userId: this.user._id,
      name: this.name,
      faceCode: this.faceCode,
      worldId: this.worldId,
      loc: this.loc,
      fieldObjectId: `fo-${this._id}`,
      level: this.level,
      power: this.power,
      resources: this.resources,
      crystal: this.crystal,
      buildings: this.buildings,
      researches: this.researches,
      troops: this.troopList(),
      boost: { total: this.totalBoosts },
      numSeriesLogin: this.days.inRow,
      todayHP: 0,
      congressTitle: this.look.titleCode,
      tutorialType: 2,
      logging: false,
      ...Object.assign({}, ...collect('kingdomRecordPart', this)),
    };
  }

  troopList() {
    return [...this.troops].filter(([, amount]) => amount).map(([code, amount]) => ({ code, amount }));
  }
  itemList() {
    return [...[...this.items.keys()].map(code => this.itemRecord(code)), ...collect('storedItems', this)];
  }
}

registerTimers({
  endTaskOrAwaitClaim(kingdom, task) {
    if (task.status === TaskStatus.run) kingdom.endTaskOrAwaitClaim(task);
  },
  removeExpiredBuff(kingdom, buff) {
    if (kingdom.buffs.includes(buff)) kingdom.setBuffs(kingdom.buffs.filter(other => other !== buff));
  },
});

registerClass(Kingdom);

module.exports = { Kingdom, taskEffects, itemStores, costsOf };
