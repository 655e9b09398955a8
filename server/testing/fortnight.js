'use strict';
// node server/testing/fortnight.js [LEVELS] [DAYS], as in `5,10 14`: what becomes of ordinary lords. They
// have castles of these levels, live in an alliance of neighbours, and visit their game three times a day,
// on a clock that is moved. Of each thing that they do a line tells how often they tried and succeeded, what
// it cost and brought in crystals, at the prices of the shop, and why it failed. Whoever dies costs what
// others need to be trained; whoever is healed brings as much.
const { Worker, isMainThread } = require('worker_threads');
const { Game } = require('../game');
const { call } = require('./test_hooks');
const { tables, find, needs, columns, price, A, R } = require('../state/tables');
const { TYPE, STATE, KINGDOM, isField, isBeast, count } = require('../state/map_codes');
const { might, garrison } = require('../march/armies');
const { HOSPITAL } = require('../kingdom/hospital');
const { gifts } = require('../social/mail_box');
const { MAIL } = require('../social/mail_parts');

const START = Date.parse('2026-05-04T00:00:00Z');
const [MINUTE, PAUSE] = [60e3, 8 * 3600e3]; // from one visit to the next
const [CASTLE, BARRACKS, BOSS] = [40100101, 40100201, 20200200]; // monsters with higher codes are for several
const [BADGE, PILLAR] = [10104022, 10104029]; // great buildings need them: the story gave him some
const [BUILD, GATHER, HUNT] = [101, 106, 107]; // what the story asks for
const [WAR, WAVES] = ['war of continents', 'monster waves'];
const PRICES = [A.food, A.wood, A.stone, A.gold].map(pack => price(pack, 1e7) / 1e7);

// What things cost in crystals, and soldiers with all that they need
const worth = code =>
  PRICES[code - R.food] ??
  find('item', code)?.cost ??
  needs(find('troop', code) || {}).reduce((sum, [good, amount]) => sum + amount * worth(good), 0);
const value = things => things.reduce((sum, { code, amount }) => sum + amount * worth(code), 0);

// A lord with the buildings, studies and soldiers of somebody whose castle is so high
function settle(game, level) {
  const { kingdom } = game.addUser('guest', 'one');
  const most = Math.ceil(level * 0.8);
  const inside = kingdom.buildings.map(({ position, code }) => [position, code === CASTLE ? level : most]);
  const outside = Array.from({ length: 10 }, (_, i) => [101 + i, [BARRACKS + (i % 5), most]]);
  const learnt = tables.research.filter(row => Math.max(row.building_level_1, row.level) <= level / 2);
  const kinds = [1, 2, 3].map(kind => 50100000 + kind * 100 + Math.ceil(level / 7));
  game.login(kingdom.user);
  call(game, 'state', {
    buildings: Object.fromEntries([...inside, ...outside]),
    researches: Object.fromEntries(learnt.map(row => [row.code, row.level])),
    troops: Object.fromEntries(kinds.map(code => [code, Math.round(level ** 4 / 4)])),
    resources: Array(4).fill(level ** 4 * 10),
    items: { [BADGE]: 10 * level, [PILLAR]: level },
    lord: { level: 2 * level },
    alliance: true,
  });
  const story = tables.quest.filter(({ group }) => group === 1);
  const next = story.find(({ purpose_1: code, value: height }) => code === CASTLE && height > level);
  for (const { code, type } of story)
    if (code < next.code || ![BUILD, GATHER, HUNT].includes(type)) kingdom.quests.add(code);
  return kingdom;
}

// Returns the lines, by what he did.
function live(level, days) {
  const game = new Game({ quiet: true, taught: true });
  game.clock = START;
  const kingdom = settle(game, level);
  const beds = kingdom.buildings.find(({ code }) => code === HOSPITAL).param;
  function ask(path, json = {}) {
    try {
      return game.answer(path, json, kingdom.user.session.token);
    } catch (refused) {
      if (!refused.reply) throw refused;
      return { refused: refused.reply.err.code };
    }
  }
  const asked = (path, json) => ask(path, json).refused || true;

  // --- the books: an outcome is true, or what went wrong
  const lines = {};
  const line = name => (lines[name] ||= { outcomes: [], cost: 0, gain: 0 });
  const stores = () => kingdom.resources.reduce((sum, n, i) => sum + n * PRICES[i], kingdom.crystal);
  const people = () => [kingdom.troopList(), ...beds.wounded, ...beds.cured].flat();
  const wealth = () => stores() + value([...kingdom.itemList(), ...people()]);
  let [had, doing] = [wealth(), ''];
  // What has changed since the last time stands on this line.
  function book(name) {
    const has = wealth();
    line(name)[has < had ? 'cost' : 'gain'] += Math.abs(has - had);
    had = has;
  }
  function does(name, act) {
    doing = name;
    line(name).outcomes.push(...[act()].flat());
    book(name);
  }

  // He looks at his game each minute. Enemies who come meanwhile have lines of their own.
  const letters = since => kingdom.mails.filter(mail => Date.parse(mail.receiveDate) > since);
  function stay(minutes) {
    for (let left = minutes; left > 0; left--) {
      const before = game.now();
      game.live(before + MINUTE);
      ask('/quest/main');
      const fights = letters(before).filter(({ subject }) => subject.my === 1);
      const name = fights.some(({ type }) => type === MAIL.wave) ? WAVES : 'enemies who come';
      for (const { subject } of fights) line(name).outcomes.push(subject.battleResult === 1 || 'lost');
      book(fights.length ? name : doing);
    }
  }
  // Waits until his troops are home, or hold what they have won. Their report says how it went.
  function follow({ mo, refused }) {
    if (refused) return refused;
    const begun = game.now();
    const report = () => letters(begun).find(({ subject }) => subject.my === 0 || subject.spyResult)?.subject;
    const isOut = () => kingdom.marshalOf(mo._id) && !(mo.state === STATE.working && report());
    for (let left = 120; isOut() && left; left--) stay(1);
    if (!report()) return 'no fight';
    return Boolean(report().battleResult || report().spyResult) || 'lost';
  }

  // Some of all who are at home, as many as can march
  function army(most = Infinity) {
    const home = kingdom.atHome();
    const share = Math.min(1, Math.min(most, kingdom.boost([A.march_size], 0)) / count(home));
    return home.map(({ code, amount }) => ({ code, amount: Math.floor(amount * share) }));
  }
  const send = (target, marchType, marchTroops = army()) =>
    target
      ? ask('/field/march/start', { toLoc: target.loc, marchType, marchTroops })
      : { refused: 'no target' };
  // What fits on the map: high levels first, then what is near
  function all(fits, reach = 60) {
    const far = ({ loc }) => kingdom.land.marshal.distance(loc, kingdom.loc);
    const found = [...kingdom.land.objects.values()].filter(fo => far(fo) < reach && fits(fo));
    return found.sort((a, b) => b.level - a.level || far(a) - far(b));
  }
  // What his troops have to beat there
  function guards(fo) {
    const siege = kingdom.land.siege(fo);
    const lord = kingdom.world.person(fo.occupied?.id);
    if (isBeast(fo)) return fo.param.value;
    if (siege) return siege.isOpen && !siege.isHeldBy(kingdom) ? siege.defence() : Infinity;
    return lord.allianceId === kingdom.allianceId || fo.occupied.shield
      ? Infinity
      : might(lord, garrison(lord));
  }
  function prey(fits, reach) {
    const force = might(kingdom, army());
    return all(fits, reach).find(fo => guards(fo) < force * 0.8);
  }

  // --- what he does

  // What a building needs comes first.
  function raise(code) {
    const own = kingdom.buildings.filter(b => b.code === code).sort((a, b) => b.level - a.level)[0];
    const needed = columns(find('building', code, own.level + 1), 'building_#', 'building_level_#');
    const missing = needed.find(([other, least]) => kingdom.best(other) < least);
    return missing ? raise(missing[0]) : asked('/kingdom/building/upgrade', { position: own.position });
  }
  function followStory() {
    const { code, status, questType, targetCode } = ask('/quest/main').mainQuest || {};
    if (status === 2) return asked('/quest/claim', { code });
    return questType === BUILD && !kingdom.busy(1) ? raise(targetCode) : [];
  }
  function keepHouse() {
    for (const { position } of kingdom.buildings)
      for (const what of ['resource/harvest', 'task/claim']) ask(`/kingdom/${what}`, { position });
    const [troopCode] = kingdom.troops.keys();
    const amount = Math.floor(kingdom.boost([A.training_amount], 0));
    return asked('/kingdom/barrack/train', { troopCode, amount });
  }
  function heal() {
    ask('/kingdom/hospital/wounded');
    line('healing').gain += value(beds.cured.flat());
    return beds.cured.length ? asked('/kingdom/hospital/recover') : [];
  }
  function joinRally() {
    const isOurs = one => one.state === STATE.rally && one.fromAlliance?._id === kingdom.allianceId;
    const calls = ask('/alliance/battle/list/v2').battles.filter(isOurs);
    const rally = calls.find(one => one.numTroops < one.maxTroops);
    if (!rally) return 'nobody calls';
    const marchTroops = army(rally.maxTroops - rally.numTroops);
    return follow(ask('/field/rally/join', { rallyMoId: rally._id, marchTroops }));
  }
  function callRally() {
    const bosses = all(fo => isBeast(fo) && fo.code > BOSS, 120).sort((a, b) => guards(a) - guards(b));
    const order = { toLoc: bosses[0]?.loc, marchType: TYPE.hunt, marchTroops: army(), rallyTime: 5 };
    return follow(ask('/field/rally/start', order));
  }
  function storm() {
    const site = () => prey(fo => kingdom.land.siege(fo), 1000);
    for (let left = 10; !site() && left; left--) stay(1); // magic protects most
    return follow(send(site(), TYPE.battle));
  }
  function goToWar() {
    ask('/event/cvc/open');
    for (let left = 60; ask('/event/cvc/enter').refused && left; left--) stay(1); // until it begins
    const outcomes = [];
    for (; kingdom.bf.status; stay(1)) outcomes.push(storm());
    return outcomes;
  }
  function gather() {
    const most = Math.floor(kingdom.boost([A.march_limit], 0)) - kingdom.marches().length;
    const share = Math.ceil(count(kingdom.atHome()) / most);
    const fields = all(fo => isField(fo) && !fo.occupied?.id).slice(0, most);
    return fields.map(field => send(field, TYPE.gather, army(share)).refused || true);
  }
  function comeHome() {
    for (const { _id: moId } of kingdom.marches()) ask('/field/march/return', { moId });
    for (let left = 40; kingdom.marches().length && left; left--) stay(1);
    return [];
  }
  function openBoxes() {
    for (const { code } of ask('/quest/list/daily').dailyQuest.quests) ask('/quest/claim/daily', { code });
    const { rewards } = ask('/quest/list/daily').dailyQuest;
    return rewards.map(({ level: box }) => asked('/quest/claim/daily/level', { level: box }));
  }
  function openLetters() {
    for (const mail of kingdom.mails.filter(one => gifts(one).length)) {
      ask('/mail/claim/items', { mailId: mail._id });
      book({ [MAIL.invasion]: WAVES, [MAIL.warPrize]: WAR }[mail.type] || 'other prizes');
    }
  }

  const isSmall = fo => isBeast(fo) && fo.code < BOSS;
  const isCastle = fo => fo.code === KINGDOM;
  for (let visit = 0; visit < days * 3; visit++) {
    const { medal } = kingdom;
    game.isConnected = () => false;
    game.live(START + visit * PAUSE);
    game.isConnected = () => true;
    ask('/kingdom/enter');
    does('gathering', comeHome);
    does('rallies of friends', joinRally);
    does('harvest, training', keepHouse);
    for (let i = 0; i < 5; i++) does('story', followStory);
    does('help', () => (ask('/alliance/help/list').otherTasks.length ? asked('/alliance/help/all') : 'none'));
    does('gifts', () => asked('/alliance/gift/claim/all'));
    const { recommendResearch: code } = ask('/alliance/research/list');
    does('donations', () => asked('/alliance/research/donateAll', { code }));
    does('free chests', () => asked('/item/freechest', { type: 0 }));
    for (let i = 0; i < 3; i++) does('hunts', () => follow(send(prey(isSmall), TYPE.hunt)));
    // once a day
    if (visit % 3 === 0) {
      does('medals', () => kingdom.medal > medal || 'none');
      does('rallies he calls', callRally);
      does('scouting', () => follow(send(prey(isCastle), TYPE.spy, [])));
      does('attacks', () => follow(send(prey(isCastle), TYPE.battle)));
      does('shrines', storm);
      comeHome();
      does(WAR, goToWar);
    }
    if (visit % 3 === 2) does('boxes of the day', openBoxes);
    openLetters();
    does('healing', heal);
    does('gathering', gather);
  }
  return lines;
}

// Each lord lives in a thread of his own.
const [levels = '5,10,15,20', days = '14'] = process.argv.slice(2);
const tally = list =>
  [...new Set(list)].map(one => `${one} ${list.filter(other => other === one).length}`).join(', ');
const say = cells => cells.map(cell => String(cell).padEnd(20)).join('');
if (isMainThread) for (const level of levels.split(',')) new Worker(__filename, { argv: [level, days] });
else {
  const rows = Object.entries(live(Number(levels), days)).map(([name, { outcomes, cost, gain }]) => {
    const failures = outcomes.filter(one => one !== true);
    const done = `${outcomes.length - failures.length} of ${outcomes.length}`;
    return [name, done, Math.round(cost), Math.round(gain), tally(failures)];
  });
  const head = [`castle ${levels}`, `${days} days`, 'cost', 'brought', 'failed'];
  console.log([head, ...rows, []].map(say).join('\n'));
}
