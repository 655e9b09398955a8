'use strict';
// A simulated average player, for whom the test's clock is advanced: how he starts, waits and marches, and the record
// of his costs and gains. ordinary_day.js has his activities.
const { Game } = require('../game');
const { callHook } = require('./test_hooks');
const { tables, findRow, costsOf, abilitiesOf, priceOfPacks } = require('../state/tables');
const { troopsUnlock } = require('../content/abilities');
const {
  AbilityCode,
  ResourceCode,
  MarchType,
  MarchState,
  MailType,
  BuildingCode,
  ItemCode,
  QuestType,
  FoCode,
  QuestGroup,
  troopOf,
} = require('../content/codes');
const { isMonster, countTroops } = require('../state/map_codes');
const { strengthOf } = require('../march/armies');
const { allTroops } = require('../state/neighbour_troops');
const { textOf } = require('../services/texts');
const { unclaimedItemParts } = require('../social/mail_box');
const { distance } = require('../state/land');

const START = Date.parse('2026-05-04T00:00:00Z'); // a Monday
const [MINUTE, DAY] = [60e3, 86400e3];
const ATTACK_TIMERS = ['attackTarget', 'stormSite', 'monstersArrive']; // timers that start fights
const [ENEMIES, GUARD] = ['Enemies who come', 'Sites he guards'];
const [INVASION, WAR] = ['Monster Invasion', 'War of Continents'];
const PAYS = { [MailType.system_monster_invade_result]: INVASION, [MailType.system_cvc_reward]: WAR }; // mails with prizes

// Crystals for one unit of a resource or one second, at the price of the largest packs
const BULK = new Map([
  ...[AbilityCode.food, AbilityCode.wood, AbilityCode.stone, AbilityCode.gold, AbilityCode.task_speedup].map(
    ability => [ability, priceOfPacks(ability, 1e8) / 1e8],
  ),
  [AbilityCode.crystal, 1],
]);
// The value of an item in crystals: the content of a pack, the cost of troops, or the shop's price; 0 if it isn't sold.
function valueInCrystals(code) {
  const [item, troop] = [findRow('item', code), findRow('troop', code)];
  const [[ability, , amount] = []] = abilitiesOf(item || {});
  if (code <= ResourceCode.crystal) return BULK.get(AbilityCode.food + code - ResourceCode.food);
  if (BULK.has(ability)) return BULK.get(ability) * amount;
  if (troop) return costsOf(troop).reduce((sum, [good, number]) => sum + number * valueInCrystals(good), 0);
  return item?.cost ?? 0;
}

// Creates a player with what an average one has at this castle level.
function createAveragePlayer(game, level) {
  const { kingdom } = game.addUserWithKingdom('guest', 'one');
  const most = Math.ceil(level * 0.8);
  const inside = kingdom.buildings.map(({ position, code }) => [
    position,
    code === BuildingCode.castle ? level : most,
  ]);
  const outside = Array.from({ length: 10 }, (_, i) => [101 + i, [BuildingCode.barrack + (i % 5), most]]);
  const learnt = tables.research.filter(row => Math.max(row.building_level_1, row.level) <= level / 1.5);
  kingdom.founded -= level * DAY;
  game.replaceSession(kingdom.user);
  callHook(game, 'state', {
    buildings: Object.fromEntries([...inside, ...outside]),
    researches: Object.fromEntries(learnt.map(row => [row.code, row.level])),
    resources: Array(4).fill(level ** 4 * 10),
    items: { [ItemCode.alliance_badge]: 10 * level, [ItemCode.golden_pillar]: level },
    lord: { level: 2 * level },
    alliance: true,
  });
  const tier = [7, 6, 5, 4, 3, 2].find(one => kingdom.boosted([troopsUnlock(1, one)], 0) === 1) || 1;
  for (const kind of [1, 2, 3])
    kingdom.changeTroopCount(troopOf(kind, tier), Math.round((2 * level ** 3 + 100 * level) / 3));
  const story = tables.quest.filter(({ group }) => group === QuestGroup.main);
  const next = story.find(
    ({ purpose_1: code, value: height }) => code === BuildingCode.castle && height > level,
  );
  for (const { code, type } of story)
    if (
      !next ||
      code < next.code ||
      ![QuestType.build_target, QuestType.gathering_target, QuestType.monster_target].includes(type)
    )
      kingdom.quests.add(code);
  return kingdom;
}

class OrdinaryLord {
  constructor(level) {
    this.game = new Game({ quiet: true, taught: true });
    this.game.clock = START;
    this.kingdom = createAveragePlayer(this.game, level);
    this.lines = new Map(); // activity → { outcomes, cost, gain }
    this.doing = '';
    this.had = this.possessions();
    this.trackEnemyAttacksSeparately();
  }

  // --- requests and time

  // The reply, or { refused: code }
  replyOrRefusal(path, json = {}) {
    try {
      return this.game.handleRequest(path, json, this.kingdom.user.session.token);
    } catch (refused) {
      if (!refused.reply) throw refused;
      return { refused: refused.reply.err.code };
    }
  }
  // true, or the refusal's code
  trueOrRefusalCode(path, json) {
    return this.replyOrRefusal(path, json).refused || true;
  }
  // Goes offline, and returns this number of days after the start.
  comeOnlineAt(daysAfterStart) {
    this.game.isConnected = () => false;
    this.game.runUntil(START + daysAfterStart * DAY);
    this.game.isConnected = () => true;
    this.replyOrRefusal('/kingdom/enter');
  }
  // Stays online, and sends a query each minute.
  waitWhile(isOn, maxMinutes = 120) {
    for (let left = maxMinutes; left > 0 && isOn(); left--) {
      this.game.runUntil(this.game.now() + MINUTE);
      this.replyOrRefusal('/quest/main');
    }
  }

  // --- costs and gains

  possessions() {
    const { kingdom } = this;
    const { wounded, cured } = kingdom.buildings.find(({ code }) => code === BuildingCode.hospital).param;
    const stores = kingdom.resources.map((amount, i) => ({ code: ResourceCode.food + i, amount }));
    const people = [kingdom.troopList(), wounded, cured].flat(2);
    const all = new Map([[ResourceCode.crystal, kingdom.crystal]]);
    for (const { code, amount } of [...stores, ...kingdom.itemList(), ...people])
      all.set(code, (all.get(code) || 0) + amount);
    return all;
  }
  activityRecord(name) {
    if (!this.lines.has(name)) this.lines.set(name, { outcomes: [], cost: 0, gain: 0 });
    return this.lines.get(name);
  }
  // Adds all changes since the last call to the costs and gains of this activity.
  recordChangesSinceLastCall(activity) {
    const has = this.possessions();
    for (const code of new Set([...this.had.keys(), ...has.keys()])) {
      const more = (has.get(code) || 0) - (this.had.get(code) || 0);
      if (more)
        this.activityRecord(activity)[more < 0 ? 'cost' : 'gain'] += Math.abs(more) * valueInCrystals(code);
    }
    this.had = has;
  }
  // `act` returns an outcome (true or a reason), a list of them, or nothing if there was nothing to do.
  doActivity(name, act) {
    this.doing = name;
    this.activityRecord(name).outcomes.push(...[act(this) ?? []].flat());
    this.recordChangesSinceLastCall(name);
  }
  // Counts attacks by others separately from the current activity.
  trackEnemyAttacksSeparately() {
    const { game, kingdom } = this;
    const runTimer = game.runTimer.bind(game);
    game.runTimer = timer => {
      if (!ATTACK_TIMERS.includes(timer.name)) return runTimer(timer);
      this.recordChangesSinceLastCall(this.doing);
      const known = new Set(kingdom.mails);
      runTimer(timer);
      const report = kingdom.mails.find(mail => !known.has(mail) && mail.subject.my === 1);
      if (!report) return undefined;
      const name =
        { [MailType.report_monster_invade_battle]: INVASION, [MailType.report_shrine_battle]: GUARD }[
          report.type
        ] || ENEMIES;
      const reason = this.hasMostTroopsAtHome() ? 'lost' : 'army was out';
      this.activityRecord(name).outcomes.push(report.subject.battleResult === 1 || reason);
      return this.recordChangesSinceLastCall(name);
    };
  }
  // Claims the items of all mails, and counts them for the event that has paid them.
  claimMails() {
    for (const { _id: mailId, type, subject } of this.kingdom.mails.filter(
      one => unclaimedItemParts(one).length,
    )) {
      const event = subject.event && textOf('en', `event_${subject.event.mastCode}`);
      this.replyOrRefusal('/mail/claim/items', { mailId });
      this.recordChangesSinceLastCall(/\bWar$/.test(event) ? WAR : PAYS[type] || event || 'Letters');
    }
  }

  // --- troops

  // Troops of all kinds at home, up to the size of a march
  troopsForMarch(most = Infinity) {
    const home = this.kingdom.troopsAtHome();
    const share = Math.min(
      1,
      Math.min(most, this.kingdom.boosted([AbilityCode.march_size], 0)) / countTroops(home),
    );
    return home.map(({ code, amount }) => ({ code, amount: Math.floor(amount * share) }));
  }
  // Starts a march and waits until it has returned or holds its target. Returns the outcome from the mailed report.
  marchAndAwaitOutcome(target, marchType, marchTroops = this.troopsForMarch()) {
    return target
      ? this.requestMarchAndAwaitOutcome('/field/march/start', { toLoc: target.loc, marchType, marchTroops })
      : 'no target';
  }
  requestMarchAndAwaitOutcome(path, order) {
    const known = new Set(this.kingdom.mails);
    const { mo, refused } = this.replyOrRefusal(path, order);
    const mailsSinceMarchStart = () => this.kingdom.mails.filter(mail => !known.has(mail));
    const isMarchGuarding = () => mo.state === MarchState.working && mo.marchType === MarchType.support;
    if (refused) return refused;
    this.waitWhile(() => this.kingdom.marchControlOf(mo._id) && !isMarchGuarding());
    const report = mailsSinceMarchStart().find(
      ({ subject }) => subject.my === 0 || subject.spyResult,
    )?.subject;
    if (report) return Boolean(report.battleResult || report.spyResult) || 'lost';
    const excuse = mailsSinceMarchStart().find(({ type }) => type === MailType.system)?.subject.subject;
    return excuse || (isMarchGuarding() ? 'friends were first' : 'no fight');
  }
  hasMostTroopsAtHome() {
    return countTroops(this.kingdom.troopsAtHome()) > countTroops(this.kingdom.troopList()) / 2;
  }
  recallAllAndWait() {
    for (const { _id: moId } of this.kingdom.marches()) this.replyOrRefusal('/field/march/return', { moId });
    this.waitWhile(() => this.kingdom.marches().length, 40);
  }

  // --- the map

  // Objects that match, those of high levels first, then the nearest
  findObjects(fits, reach = 60) {
    const { land, loc } = this.kingdom;
    const distanceTo = fo => distance(fo.loc, loc);
    const found = [...land.objects.values()].filter(fo => distanceTo(fo) < reach && fits(fo));
    return found.sort((a, b) => b.level - a.level || distanceTo(a) - distanceTo(b));
  }
  // The strength of the defence; Infinity if he can't attack
  defenceOrInfinity(fo) {
    const { land, allianceId, worldId, bf } = this.kingdom;
    const siege = land.siegeOf(fo);
    if (isMonster(fo)) return fo.param.value;
    if (siege)
      return siege.isOpen && !siege.isHeldBy(this.kingdom)
        ? siege.callNeighboursAndGetGarrisonStrength()
        : Infinity;
    const lord = fo.code === FoCode.kingdom && land.world.findPersonInAnyWorld(fo.occupied.id);
    const isFriend = lord.allianceId === allianceId || (bf.status && lord.worldId === worldId);
    return !lord || isFriend || fo.occupied.shield ? Infinity : strengthOf(lord, allTroops(lord));
  }
  // Whether he would win with few losses
  canBeat(fo) {
    return this.defenceOrInfinity(fo) < strengthOf(this.kingdom, this.troopsForMarch()) * 0.8;
  }
  findWeakest(fits, reach) {
    const found = this.findObjects(fits, reach).map(fo => [fo, this.defenceOrInfinity(fo)]);
    const [[best] = []] = found.filter(([, guards]) => guards < Infinity).sort((a, b) => a[1] - b[1]);
    return best;
  }
  findHighestBeatableObject(fits, reach) {
    return this.findObjects(fits, reach).find(fo => this.canBeat(fo));
  }
}

module.exports = { OrdinaryLord, WAR };
