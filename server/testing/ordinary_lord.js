'use strict';
// An ordinary lord who plays by himself, on a clock that is moved: how he settles, waits, marches and looks
// around, and the books that he keeps. What he does with his days stands in ordinary_day.js.
const { Game } = require('../game');
const { call } = require('./test_hooks');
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
const { unclaimedItems } = require('../social/mail_box');
const { distance } = require('../state/land');

const START = Date.parse('2026-05-04T00:00:00Z'); // a Monday
const [MINUTE, DAY] = [60e3, 86400e3];
const [ENEMIES, GUARD] = ['Enemies who come', 'Sites he guards'];
const [INVASION, WAR] = ['Monster Invasion', 'War of Continents'];
const PAYS = { [MailType.system_monster_invade_result]: INVASION, [MailType.system_cvc_reward]: WAR }; // letters with prizes

// Prices in crystals: of resources, and of a second of an hourglass, as the largest packs sell them
const BULK = new Map([
  ...[AbilityCode.food, AbilityCode.wood, AbilityCode.stone, AbilityCode.gold, AbilityCode.task_speedup].map(
    ability => [ability, priceOfPacks(ability, 1e8) / 1e8],
  ),
  [AbilityCode.crystal, 1],
]);
// What a thing is worth: what is in a pack, what soldiers need, or else what the shop asks for it. What nobody
// sells counts nothing.
function worth(code) {
  const [item, troop] = [findRow('item', code), findRow('troop', code)];
  const [[ability, , amount] = []] = abilitiesOf(item || {});
  if (code <= ResourceCode.crystal) return BULK.get(AbilityCode.food + code - ResourceCode.food);
  if (BULK.has(ability)) return BULK.get(ability) * amount;
  if (troop) return costsOf(troop).reduce((sum, [good, number]) => sum + number * worth(good), 0);
  return item?.cost ?? 0;
}

// With what somebody has whose castle is so high, when he does what the story asks for and no more
function settle(game, level) {
  const { kingdom } = game.addUser('guest', 'one');
  const most = Math.ceil(level * 0.8);
  const inside = kingdom.buildings.map(({ position, code }) => [
    position,
    code === BuildingCode.castle ? level : most,
  ]);
  const outside = Array.from({ length: 10 }, (_, i) => [101 + i, [BuildingCode.barrack + (i % 5), most]]);
  const learnt = tables.research.filter(row => Math.max(row.building_level_1, row.level) <= level / 1.5);
  kingdom.founded -= level * DAY;
  game.login(kingdom.user);
  call(game, 'state', {
    buildings: Object.fromEntries([...inside, ...outside]),
    researches: Object.fromEntries(learnt.map(row => [row.code, row.level])),
    resources: Array(4).fill(level ** 4 * 10),
    items: { [ItemCode.alliance_badge]: 10 * level, [ItemCode.golden_pillar]: level },
    lord: { level: 2 * level },
    alliance: true,
  });
  const tier = [7, 6, 5, 4, 3, 2].find(one => kingdom.boosted([troopsUnlock(1, one)], 0) === 1) || 1;
  for (const kind of [1, 2, 3])
    kingdom.addTroops(troopOf(kind, tier), Math.round((2 * level ** 3 + 100 * level) / 3));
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
    this.kingdom = settle(this.game, level);
    this.lines = new Map(); // by what he does: { outcomes, cost, gain }
    this.doing = '';
    this.had = this.things();
    this.watchEnemies();
  }

  // --- his game

  // The reply, or what refused it
  ask(path, json = {}) {
    try {
      return this.game.handleRequest(path, json, this.kingdom.user.session.token);
    } catch (refused) {
      if (!refused.reply) throw refused;
      return { refused: refused.reply.err.code };
    }
  }
  // How it went: true, or the reason why it didn't
  tries(path, json) {
    return this.ask(path, json).refused || true;
  }
  // Leaves his game, and comes back so many days after the beginning.
  visitAt(days) {
    this.game.isConnected = () => false;
    this.game.runUntil(START + days * DAY);
    this.game.isConnected = () => true;
    this.ask('/kingdom/enter');
  }
  // Looks at his game each minute, so long as there is a reason.
  waitWhile(isOn, most = 120) {
    for (let left = most; left > 0 && isOn(); left--) {
      this.game.runUntil(this.game.now() + MINUTE);
      this.ask('/quest/main');
    }
  }

  // --- his books

  things() {
    const { kingdom } = this;
    const { wounded, cured } = kingdom.buildings.find(({ code }) => code === BuildingCode.hospital).param;
    const stores = kingdom.resources.map((amount, i) => ({ code: ResourceCode.food + i, amount }));
    const people = [kingdom.troopList(), wounded, cured].flat(2);
    const all = new Map([[ResourceCode.crystal, kingdom.crystal]]);
    for (const { code, amount } of [...stores, ...kingdom.itemList(), ...people])
      all.set(code, (all.get(code) || 0) + amount);
    return all;
  }
  line(name) {
    if (!this.lines.has(name)) this.lines.set(name, { outcomes: [], cost: 0, gain: 0 });
    return this.lines.get(name);
  }
  // What he has lost and won since he wrote something down stands on this line.
  book(name) {
    const has = this.things();
    for (const code of new Set([...this.had.keys(), ...has.keys()])) {
      const more = (has.get(code) || 0) - (this.had.get(code) || 0);
      if (more) this.line(name)[more < 0 ? 'cost' : 'gain'] += Math.abs(more) * worth(code);
    }
    this.had = has;
  }
  // `act` returns how it went, several times in a list, and nothing when there was nothing to do.
  does(name, act) {
    this.doing = name;
    this.line(name).outcomes.push(...[act(this) ?? []].flat());
    this.book(name);
  }
  // Fights at his walls, and for the fields where he gathers, aren't the doing of what he is busy with.
  watchEnemies() {
    const { game, kingdom } = this;
    const runTimer = game.runTimer.bind(game);
    game.runTimer = timer => {
      if (!/fight|arrive/i.test(timer.name)) return runTimer(timer);
      this.book(this.doing);
      const known = new Set(kingdom.mails);
      runTimer(timer);
      const report = kingdom.mails.find(mail => !known.has(mail) && mail.subject.my === 1);
      if (!report) return undefined;
      const name =
        { [MailType.report_monster_invade_battle]: INVASION, [MailType.report_shrine_battle]: GUARD }[
          report.type
        ] || ENEMIES;
      const reason = this.isReady() ? 'lost' : 'army was out';
      this.line(name).outcomes.push(report.subject.battleResult === 1 || reason);
      return this.book(name);
    };
  }
  // Takes what lies in his letters. They are called like the event that pays.
  openLetters() {
    for (const { _id: mailId, type, subject } of this.kingdom.mails.filter(
      one => unclaimedItems(one).length,
    )) {
      const event = subject.event && textOf('en', `event_${subject.event.mastCode}`);
      this.ask('/mail/claim/items', { mailId });
      this.book(/\bWar$/.test(event) ? WAR : PAYS[type] || event || 'Letters');
    }
  }

  // --- his troops

  // Some of all who are at home, as many as can march
  army(most = Infinity) {
    const home = this.kingdom.troopsAtHome();
    const share = Math.min(
      1,
      Math.min(most, this.kingdom.boosted([AbilityCode.march_size], 0)) / countTroops(home),
    );
    return home.map(({ code, amount }) => ({ code, amount: Math.floor(amount * share) }));
  }
  // Sends them out, and waits until they are home, or hold what they have won. A report says how it went.
  sends(target, marchType, marchTroops = this.army()) {
    return target
      ? this.follows('/field/march/start', { toLoc: target.loc, marchType, marchTroops })
      : 'no target';
  }
  follows(path, order) {
    const known = new Set(this.kingdom.mails);
    const { mo, refused } = this.ask(path, order);
    const letters = () => this.kingdom.mails.filter(mail => !known.has(mail));
    const isGuard = () => mo.state === MarchState.working && mo.marchType === MarchType.support;
    if (refused) return refused;
    this.waitWhile(() => this.kingdom.marchControlOf(mo._id) && !isGuard());
    const report = letters().find(({ subject }) => subject.my === 0 || subject.spyResult)?.subject;
    if (report) return Boolean(report.battleResult || report.spyResult) || 'lost';
    const excuse = letters().find(({ type }) => type === MailType.system)?.subject.subject;
    return excuse || (isGuard() ? 'friends were first' : 'no fight');
  }
  // Most of his people are at home.
  isReady() {
    return countTroops(this.kingdom.troopsAtHome()) > countTroops(this.kingdom.troopList()) / 2;
  }
  callHome() {
    for (const { _id: moId } of this.kingdom.marches()) this.ask('/field/march/return', { moId });
    this.waitWhile(() => this.kingdom.marches().length, 40);
  }

  // --- what he sees on the map

  // What fits there: high levels first, then what is near
  finds(fits, reach = 60) {
    const { land, loc } = this.kingdom;
    const way = fo => distance(fo.loc, loc);
    const found = [...land.objects.values()].filter(fo => way(fo) < reach && fits(fo));
    return found.sort((a, b) => b.level - a.level || way(a) - way(b));
  }
  // What his troops have to beat there
  guards(fo) {
    const { land, allianceId, worldId, bf } = this.kingdom;
    const siege = land.siege(fo);
    if (isMonster(fo)) return fo.param.value;
    if (siege) return siege.isOpen && !siege.isHeldBy(this.kingdom) ? siege.defenceStrength() : Infinity;
    const lord = fo.code === FoCode.kingdom && land.world.person(fo.occupied.id);
    const isFriend = lord.allianceId === allianceId || (bf.status && lord.worldId === worldId);
    return !lord || isFriend || fo.occupied.shield ? Infinity : strengthOf(lord, allTroops(lord));
  }
  // Whether he would win without losing many
  beats(fo) {
    return this.guards(fo) < strengthOf(this.kingdom, this.army()) * 0.8;
  }
  weakest(fits, reach) {
    const found = this.finds(fits, reach).map(fo => [fo, this.guards(fo)]);
    const [[best] = []] = found.filter(([, guards]) => guards < Infinity).sort((a, b) => a[1] - b[1]);
    return best;
  }
  prey(fits, reach) {
    return this.finds(fits, reach).find(fo => this.beats(fo));
  }
}

module.exports = { OrdinaryLord, WAR };
