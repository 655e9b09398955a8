'use strict';
// Feasts, treasure hunt, wheel, puzzle, daily quests and events.
const test = require('node:test');
const assert = require('node:assert/strict');
const guest = require('./guest');
const puzzle = require('../../server/puzzle/puzzle');
const { currentSeason } = require('../../server/quest/seasons');
const { tables, rewardsOf } = require('../../server/state/tables');
const {
  AbilityCode,
  PieceCode,
  BuildingCode,
  EventMastCode,
  ResourceCode,
  MailType,
  ItemCode,
  QuestType,
  QuestStatus,
  MailCategory,
  ReddotIdx,
} = require('../../server/content/codes');

const DAY = 86400 * 1000;

// A new player at this time
function playing(t, time) {
  const { kingdom, ask, advance } = guest(t, { clock: time });
  kingdom.crystal = 1e6;
  return { kingdom, ask, advance: milliseconds => advance(milliseconds / 1000) };
}

test('the feast keeps its progress over the new year', t => {
  const { kingdom, ask, advance } = playing(t, '2026-12-31T23:00:00Z');
  kingdom.give(currentSeason(kingdom).piece, 30);
  ask('/event/gathering/use', { amount: 0 });
  const given = () => ask('/event/gathering/dashboard').dashboard.point;
  assert.equal(given(), 30);
  advance(2 * 3600 * 1000);
  kingdom.countAction('monster', 1);
  assert.equal(given(), 30);
  advance(31 * DAY);
  kingdom.countAction('monster', 1);
  assert.equal(given(), 0, 'the next feast');
});

test('remaining pieces count when a feast ends', t => {
  const { kingdom, ask, advance } = playing(t, '2026-01-31T12:00:00Z');
  const { piece } = currentSeason(kingdom);
  ask('/event/gathering/dashboard');
  kingdom.give(piece, 30);
  advance(DAY);
  ask('/event/list');
  assert.equal(kingdom.count(piece), 0);
  const { param } = kingdom.mails.find(({ subject }) => subject.event?.isRoot);
  assert.deepEqual(
    param.at(-1).items.map(({ code, amount }) => [code, amount]),
    [
      [ItemCode.hourglass_5m, 2],
      [PieceCode.normal, 3],
    ],
    'the gifts of two levels',
  );
});
test('a feast takes only the pieces that it needs, and counts all that were found', t => {
  const { kingdom, ask, advance } = playing(t, '2026-03-31T12:00:00Z');
  const { piece } = currentSeason(kingdom);
  const found = () => ask('/event/gathering/bonusRewards').point;
  kingdom.buildings.push(kingdom.newBuildingRecord(101, BuildingCode.barrack, 1));
  kingdom.refreshStats();
  const batch = kingdom.boosted([82], 0); // the number of troops that the barracks train at once
  assert.equal(found(), 0);
  kingdom.countAction('train', 5 * batch);
  assert.equal(found(), 10);
  kingdom.countAction('monster', 13);
  assert.deepEqual([found(), kingdom.count(piece)], [62, 62]);
  kingdom.items.set(piece, 10062);
  const { dashboard } = ask('/event/gathering/use', { amount: 0 });
  assert.deepEqual([dashboard.point, kingdom.count(piece)], [dashboard.total, 10062 - dashboard.total]);
  ask('/event/gathering/claim/all');
  advance(DAY);
  ask('/event/list');
  const { param } = kingdom.mails.find(
    ({ subject }) => subject.event?.mastCode === EventMastCode.valentine_piece && subject.event.isRoot,
  );
  assert.deepEqual(
    param.at(-1).items.map(({ code, amount }) => [code, amount]),
    [
      [ItemCode.hourglass_1h, 2],
      [ItemCode.food_5k, 3],
    ],
    'the box for sixty pieces',
  );
});

test('the red dot shows a waiting box of the feast until it is opened', t => {
  const { kingdom, ask } = playing(t, '2026-03-31T12:00:00Z');
  const { gathering } = currentSeason(kingdom);
  const waiting = () => ask('/event/list').events.find(({ mastCode }) => mastCode === gathering).reddot;
  kingdom.countAction('monster', 15); // for sixty pieces
  const before = waiting();
  const { _id: rootEventId } = ask('/event/list').events.find(({ mastCode }) => mastCode === gathering);
  const ready = ask('/event/info', { rootEventId }).eventKingdoms.map(
    ({ events }) => events.filter(({ status }) => status === QuestStatus.complete).length,
  );
  assert.deepEqual([ready, before], [[3, 1, 0, 0, 0], 5], 'nothing waits in a stage that is closed');
  const dot = kingdom.reddots[ReddotIdx.quest_event];
  ask('/event/gathering/bonusRewards/claim', { level: 1 });
  assert.deepEqual([waiting(), kingdom.reddots[ReddotIdx.quest_event]], [before - 1, dot - 1]);
});

test('a complete feast restarts in the next month, and an incomplete one continues', t => {
  const { kingdom, ask, advance } = playing(t, '2026-05-30T12:00:00Z');
  const { piece } = currentSeason(kingdom);
  const given = () => ask('/event/gathering/dashboard').dashboard.point;
  assert.equal(given(), 0);
  kingdom.countAction('monster', 130);
  kingdom.give(piece, 10);
  ask('/event/gathering/use', { amount: 0 });
  const all = given();
  ask('/event/gathering/claim/all');
  for (const level of [1, 2, 3]) ask('/event/gathering/bonusRewards/claim', { level });
  advance(2 * DAY);
  assert.equal(given(), all, 'a box waits for him');
  ask('/event/gathering/bonusRewards/claim', { level: 4 });
  assert.equal(given(), 0);
  kingdom.countAction('monster', 5);
  assert.equal(ask('/event/gathering/bonusRewards').point, 20);
  ask('/event/gathering/use', { amount: 0 });
  assert.notEqual(ask('/event/gathering/claim', { level: 1, slot: 0 }), 'not_complete');
  advance(30 * DAY);
  assert.ok(given() > 0 && given() < all);
});

test('seasons of several months have new tasks and a new market each month', t => {
  const { kingdom, ask, advance } = playing(t, '2026-05-30T12:00:00Z');
  const infoOf = mast => {
    const { _id: rootEventId } = ask('/event/list').events.find(({ mastCode }) => mastCode === mast);
    return ask('/event/info', { rootEventId });
  };
  const found = () => infoOf(EventMastCode.anniversary_piece).eventKingdoms[0].events[0].value;
  const hourglass = () => infoOf(606).eventKingdom.events[3].count;
  kingdom.countAction('monster', 4);
  kingdom.items.set(currentSeason(kingdom).piece, 26);
  ask('/event/claim', { eventId: infoOf(606).eventKingdom.eventId, code: 60600104, amount: 3 });
  assert.deepEqual([found(), hourglass()], [16, 3]);
  advance(2 * DAY);
  assert.deepEqual([found(), hourglass()], [0, 0]);
  kingdom.countAction('monster', 1);
  assert.equal(found(), 4);
});

test('rewards of an event that a newer version has shortened are mailed', t => {
  const { kingdom } = playing(t, '2026-05-30T12:00:00Z');
  kingdom.countAction('monster', 25);
  const { event } = kingdom.contests.find(({ event }) => event.mast === EventMastCode.anniversary_piece);
  Object.assign(event, { _id: 'event601085-1', period: currentSeason(kingdom).key, end: Date.UTC(2026, 8) });
  for (let turn = 0; turn < 2; turn++) kingdom.countAction('monster', 1);
  const came = kingdom.mails.filter(
    ({ subject }) => subject.event?.mastCode === EventMastCode.anniversary_piece,
  );
  assert.equal(came.length, 1);
  assert.ok(came[0].param.at(-1).items.length);
});

test('the next feast starts right after the last one', () => {
  const at = now => currentSeason({ game: { now: () => now } });
  const first = at(Date.UTC(2026, 5));
  let last = first;
  for (let i = 0; i < 4; i++, last = at(last.end)) {
    assert.equal(at(last.end - 1).key, last.key);
    assert.equal(at(last.end).start, last.end);
  }
  assert.equal(last.piece, first.piece, 'a year later');
});

test('the market takes its price for each exchange up to the limit', t => {
  const { kingdom, ask } = playing(t, '2026-03-11T12:00:00Z');
  const { _id: rootEventId } = ask('/event/list').events.find(({ mastCode }) => mastCode === 608);
  const { event } = ask('/event/info', { rootEventId });
  const {
    code,
    value,
    purpose,
    rewards: goods,
  } = event.events.filter(({ questType }) => questType === QuestType.recycle)[1];
  const { limit } = tables.events.find(row => row.code === code);
  const [piece] = purpose;
  kingdom.give(piece, 1e6);
  const [had, owned] = [piece, goods[0].code].map(thing => kingdom.count(thing));
  const buy = times => ask('/event/claim', { eventId: event._id, code, amount: times * value });
  assert.deepEqual(
    [buy(limit - 1).result, buy(2), buy(1).result, buy(1)],
    [true, 'few_left', true, 'sold_out'],
  );
  assert.deepEqual(
    [had - kingdom.count(piece), kingdom.count(goods[0].code) - owned],
    [limit * value, limit * goods[0].amount],
  );
});

test('unclaimed gifts of a feast are mailed when it ends', t => {
  const { kingdom, ask, advance } = playing(t, '2026-03-31T12:00:00Z');
  const { piece } = currentSeason(kingdom);
  const count = code => (code === ResourceCode.crystal ? kingdom.crystal : kingdom.count(code));
  kingdom.items.set(piece, 26); // enough for two levels
  ask('/event/gathering/use', { amount: 0 });
  ask('/event/gathering/unlock/premium');
  const { rewards, level } = ask('/event/gathering/dashboard').dashboard;
  assert.equal(level, 2);
  ask('/event/gathering/claim', { level: 1, slot: 0 });
  const due = [...rewards[0].items.slice(1), ...rewards[1].items];
  advance(DAY);
  assert.equal(ask('/event/gathering/claim', { level: 2, slot: 0 }), 'paid_by_mail');
  const [mail, ...others] = kingdom.mails.filter(({ type }) => type === MailType.system_event);
  assert.deepEqual([mail.subject.event.mastCode, others], [EventMastCode.valentine_piece, []]);
  const codes = [...new Set(due.map(({ code }) => code))];
  const before = codes.map(count);
  ask('/mail/claim/items', { mailId: mail._id });
  assert.deepEqual(
    codes.map((code, i) => count(code) - before[i]),
    codes.map(code => due.reduce((sum, one) => sum + (one.code === code ? one.amount : 0), 0)),
  );
  advance(31 * DAY);
  kingdom.countAction('monster', 1);
  assert.equal(
    kingdom.mails.filter(({ type }) => type === MailType.system_event).length,
    1,
    'only what was reached',
  );
});

test('only complete and open tasks of a feast are mailed', t => {
  const { kingdom, ask, advance } = playing(t, '2026-03-30T12:00:00Z');
  kingdom.countAction('monster', 25); // enough for the first stage and for two tasks of the next
  const CRYSTAL = ResourceCode.crystal;
  const done = tables.events.filter(({ code }) => code > 60108810 && code < 60108823);
  const due = done
    .flatMap(rewardsOf)
    .reduce((sum, [code, amount]) => sum + (code === CRYSTAL ? amount : 0), 0);
  advance(2 * DAY);
  ask('/event/list');
  const came = kingdom.mails
    .filter(({ subject }) => subject.event?.mastCode === EventMastCode.valentine_piece)
    .flatMap(({ param }) => param.at(-1).items)
    .filter(({ code }) => code === CRYSTAL);
  assert.deepEqual(came, [{ code: CRYSTAL, amount: due }]);
});

test("pieces from the market's mail are those of the next feast, which counts them", t => {
  const { kingdom, ask, advance } = playing(t, '2026-03-31T12:00:00Z');
  ask('/event/list');
  kingdom.countAction('monster', 5);
  advance(DAY);
  ask('/event/list');
  const [mail] = kingdom.mails.filter(({ subject }) => subject.event?.mastCode === 608);
  assert.deepEqual(mail.param.at(-1).items, [{ code: currentSeason(kingdom).piece, amount: 25 }]);
  const found = () => ask('/event/gathering/bonusRewards').point;
  const before = found();
  ask('/mail/claim/items', { mailId: mail._id });
  assert.equal(found() - before, 25);
});

test('payments for a feast are refused if the client still shows the last one', t => {
  const { kingdom, ask, advance } = playing(t, '2026-01-31T23:00:00Z');
  kingdom.countAction('monster', 1);
  const isOpen = () => ask('/event/gathering/dashboard').dashboard.unlock.premium;
  assert.ok(!isOpen());
  advance(2 * 3600 * 1000);
  const before = kingdom.crystal;
  assert.deepEqual([ask('/event/gathering/unlock/premium'), kingdom.crystal], ['no_event', before]);
  assert.ok(!isOpen());
  ask('/event/gathering/unlock/premium');
  assert.ok(isOpen());
  kingdom.countAction('monster', 1);
  assert.ok(isOpen(), 'after the first deed, too');
  assert.equal(ask('/event/gathering/unlock/premium'), 'already_open');
});

test('each treasure hunt counts its own chests for a week from Monday', t => {
  const { kingdom, ask, advance } = playing(t, '2026-03-11T12:00:00Z'); // a Wednesday
  const board = () => {
    ask('/pkg/list', { pkgType: 8 });
    return ask('/event/treasureHunt/dashboard').dashboard;
  };
  const openAll = () => ask('/event/treasureHunt/spinAll', { pkgCode: board().pkgCode });
  const count = () => {
    const { key, totalSpin } = board();
    return [key, totalSpin];
  };
  const { mainItemCode } = board();
  openAll();
  const fetch = () => ask('/event/treasureHunt/bonus', { pkgCode: board().pkgCode, bonusIdx: 0 });
  fetch();
  ask('/event/treasureHunt/spin', { pkgCode: board().pkgCode, idx: 4 });
  assert.deepEqual(count(), [3, 11]);
  kingdom.give(ItemCode.blue_crystal, 100);
  assert.deepEqual(count(), [0, 0], 'the platinum hunt');
  assert.equal(board().bonus.some(Boolean), false);
  openAll();
  kingdom.give(ItemCode.blue_crystal, 4 - kingdom.count(ItemCode.blue_crystal)); // too few for a chest
  assert.deepEqual(count(), [3, 10], 'until he has its gift');
  fetch();
  assert.deepEqual(count(), [3, 11]);
  assert.equal(board().openedItems.length, 1, 'as it was left');
  assert.equal(board().bonus[0], true);
  advance(2 * DAY);
  assert.deepEqual([board().mainItemCode, ...count()], [mainItemCode, 3, 11], 'on Friday');
  advance(3 * DAY);
  assert.deepEqual(count(), [0, 0], 'on Monday');
  assert.notEqual(board().mainItemCode, mainItemCode);
});

test('a box costs three keys, and further keys are kept', t => {
  const { kingdom, ask } = playing(t, '2026-03-11T12:00:00Z');
  const { pkgCode } = ask('/event/treasureHunt/dashboard').dashboard;
  for (let i = 0; i < 2; i++) ask('/event/treasureHunt/spinAll', { pkgCode });
  const open = () => ask('/event/treasureHunt/key', { pkgCode });
  assert.deepEqual([open().dashboard.key, open().dashboard.key, open()], [3, 0, 'not_complete']);
  assert.ok(kingdom.crystal < 1e6);
});

test('the first board of a day is cheaper', t => {
  const { kingdom, ask, advance } = playing(t, '2026-03-11T12:00:00Z');
  const costs = () => {
    const { pkgCode } = ask('/event/treasureHunt/dashboard').dashboard;
    const before = kingdom.crystal;
    t.mock.method(kingdom, 'give', () => {}); // ignores crystals from chests
    ask('/event/treasureHunt/spinAll', { pkgCode });
    kingdom.give.mock.restore();
    return before - kingdom.crystal;
  };
  const { pkgCode } = ask('/event/treasureHunt/dashboard').dashboard;
  ask('/event/treasureHunt/reset', { pkgCode }); // has no effect before a chest is open
  assert.deepEqual([costs(), costs(), costs()], [202, 810, 810]);
  advance(DAY);
  assert.equal(costs(), 202);
});

test('opening chests is refused if the client still shows the day before', t => {
  const { kingdom, ask, advance } = playing(t, '2026-03-11T23:00:00Z');
  const board = () => ask('/event/treasureHunt/dashboard').dashboard;
  const { pkgCode } = board();
  const openAll = () => ask('/event/treasureHunt/spinAll', { pkgCode });
  for (let idx = 0; idx < 8; idx++) ask('/event/treasureHunt/spin', { pkgCode, idx });
  assert.equal(board().allSpinCost, 45);
  advance(2 * 3600 * 1000);
  const before = kingdom.crystal;
  assert.deepEqual([openAll(), kingdom.crystal], ['no_event', before]);
  assert.equal(board().allSpinCost, 202);
  assert.equal(openAll().items.length, 10);
});

test('a spin of the wheel costs DOV, and sharing a link gives one free spin a day', t => {
  const { kingdom, ask, advance } = playing(t, '2026-03-11T12:00:00Z');
  const share = url => ask('/event/roulette/checkShare', { type: 'facebook', url });
  kingdom.give(ItemCode.dsa, 15000 - kingdom.count(ItemCode.dsa));
  const left = ['free', 'paid'].map(() => ask('/event/roulette/spin').dashboard.dsa);
  assert.deepEqual(
    [...left, kingdom.count(ItemCode.dsa), ask('/event/roulette/spin')],
    [15000, 5000, 5000, 'not_enough_dsa'],
  );
  assert.deepEqual(
    ['my post', 'https://example.org/1', 'https://example.org/2'].map(url => share(url).result || share(url)),
    ['roulette_link', true, 'roulette_share'],
  );
  assert.equal(ask('/event/roulette/spin').dashboard.dsa, 5000, 'free');
  const { next } = ask('/event/roulette/dashboard').dashboard;
  const { endDate, alarm } = ask('/event/roulette/open').event;
  assert.deepEqual([endDate, alarm], [next, false], 'its button counts to the same moment, and calls nobody');
  advance(DAY);
  assert.ok(ask('/event/roulette/open').event.alarm, 'a free spin');
  assert.ok(share('https://example.org/3').result, 'another day');
  // The main prize has a chance of 2 in 101.
  let luck = 0;
  t.mock.method(Math, 'random', () => (luck + 0.5) / 101);
  kingdom.give(ItemCode.dsa, 25000);
  const prizes = [1, 2, 100].map(number => {
    luck = number;
    return ask('/event/roulette/spin').target;
  });
  assert.deepEqual(prizes, [0, 1, 9]);
});

test('a new day resets the free chests and counts from its first action on', t => {
  const { kingdom, ask, advance } = playing(t, '2026-03-11T23:00:00Z');
  const taken = () => ask('/kingdom/enter').kingdom.freeChest.silver.num;
  const open = () => ask('/item/freechest', { type: 0 });
  open();
  assert.deepEqual([open(), taken()], ['no_free_chest', 1]);
  advance(300 * 1000);
  assert.ok(open().result);
  assert.equal(taken(), 2);
  const trained = () =>
    ask('/quest/list/daily').dailyQuest.quests.find(({ questType }) => questType === QuestType.train).value;
  kingdom.countAction('train', 1);
  assert.equal(trained(), 1);
  advance(2 * 3600 * 1000);
  kingdom.countAction('train', 2);
  assert.equal(trained(), 2);
  assert.equal(taken(), 0);
});

test('silver chests are limited per day, and weekly quests count separately from daily ones', t => {
  const { kingdom, ask, advance } = playing(t, '2026-03-11T06:00:00Z');
  const most = Math.floor(kingdom.boosted([AbilityCode.daily_free_chest], 0));
  const opened = Array.from({ length: most + 1 }, () => {
    advance(300 * 1000);
    return ask('/item/freechest', { type: 0 }).result;
  });
  assert.deepEqual([most > 1, opened.filter(Boolean).length], [true, most]);
  const codes = name => ask(`/quest/list/${name}`)[`${name}Quest`].quests.map(({ code }) => code);
  const [day, week] = [codes('daily'), codes('weekly')];
  assert.ok(day.length && week.length && !week.some(code => day.includes(code)));
});

test('the best players of each day of a contest are paid, also on the last day', t => {
  const { kingdom, ask, advance } = playing(t, '2026-03-11T12:00:00Z');
  const first = ask('/event/list').events.find(({ mastCode }) => mastCode === 605);
  const wins = act => {
    act();
    const before = kingdom.crystal;
    advance(DAY);
    kingdom.refreshStats();
    ask('/mail/claim/all', { category: MailCategory.system });
    return kingdom.crystal > before;
  };
  const hunt = () => kingdom.countAction('monsterLevel10', 1e6);
  advance(2 * DAY);
  kingdom.setResearch(30101001, 5); // the first action on the third day
  assert.ok(ask('/event/info', { rootEventId: first._id }).eventKingdom.point > 0);
  const paid = type =>
    ask('/event/ranking', { rootEventId: first._id, idx: 2, type }).ranking[0].rewards.length;
  assert.deepEqual([paid(0), paid(1)], [3, 0], 'alliances win honour');
  const ranking = idx => ask('/event/ranking', { rootEventId: first._id, idx, type: 0 }).ranking;
  assert.deepEqual(
    [0, 1, 2, 99].map(place => ranking(2)[place]?.rewards[0].amount),
    [1500, 1000, 700, 20],
  );
  const best = idx =>
    ranking(idx)
      .slice(0, 5)
      .map(({ kingdom }) => kingdom._id);
  assert.notDeepEqual(best(0), best(1), 'others lead each day');
  kingdom.world.joinAlliance(kingdom, kingdom.world.findOpenAlliance()._id);
  const own = type => ask('/event/ranking', { rootEventId: first._id, idx: 2, type }).myRanking.point;
  assert.ok(own(1) > own(0), 'all members earn them together');
  advance(DAY);
  assert.deepEqual([hunt, () => {}].map(wins), [true, false], 'the fourth and the fifth day');
  assert.deepEqual([hunt, () => {}].map(wins), [true, false], 'the last one, and after it');
});

test('a player who starts in the evening has the next day for the first stage, too', t => {
  const { ask, advance } = playing(t, '2026-03-11T23:05:00Z');
  const days = () => {
    const { _id: rootEventId } = ask('/event/list').events.find(({ mastCode }) => mastCode === 605);
    const { idx, events, rootEvent } = ask('/event/info', { rootEventId });
    return [idx, events[idx].endDate, rootEvent.endDate].map(String);
  };
  const last = '2026-03-18T00:00:00.000Z';
  assert.deepEqual(days(), ['0', '2026-03-13T00:00:00.000Z', last]);
  advance(DAY);
  assert.deepEqual(days(), ['0', '2026-03-13T00:00:00.000Z', last]);
  advance(DAY);
  assert.deepEqual(days(), ['1', '2026-03-14T00:00:00.000Z', last]);
});

test("a player's contest points don't depend on another player who views the ranking", t => {
  const { kingdom, ask, advance } = playing(t, '2026-03-11T12:00:00Z');
  advance(DAY);
  const late = kingdom.game.addUserWithKingdom('guest', 'two').kingdom;
  const points = () => [...late.eventPoints].filter(([id]) => id.startsWith('event605'));
  late.buildingAt(1).level = 6;
  late.refreshStats();
  const before = points();
  assert.ok(before[0][1] > 0);
  const { _id: rootEventId } = ask('/event/list').events.find(({ mastCode }) => mastCode === 605);
  ask('/event/info', { rootEventId });
  late.refreshStats();
  assert.deepEqual(points(), before);
});

test('unclaimed rewards of weekly events are mailed on Monday', t => {
  const { kingdom, ask, advance } = playing(t, '2026-03-11T12:00:00Z'); // a Wednesday
  kingdom.countAction('monster', 25); // for two rewards of the hunting event
  const { _id: rootEventId } = ask('/event/list').events.find(
    ({ mastCode }) => mastCode === EventMastCode.master_hunter,
  );
  const { events, _id: eventId } = ask('/event/info', { rootEventId }).event;
  ask('/event/claim', { eventId, code: events[0].code });
  const hunt = () => ask('/event/treasureHunt/dashboard').dashboard;
  for (let i = 0; i < 2; i++) ask('/event/treasureHunt/spinAll', { pkgCode: hunt().pkgCode });
  const [treasure, level] = [hunt().mainItemCode + 100000, tables.th_bonus_box[0]];
  assert.deepEqual([hunt().key, hunt().totalSpin >= level.level], [6, true]);
  const letters = () =>
    kingdom.mails
      .filter(({ type }) => type === MailType.system_event)
      .map(({ subject, param }) => [subject.event.mastCode, param.at(-1).items]);
  advance(4 * DAY);
  assert.deepEqual(letters(), [], 'on Sunday');
  advance(DAY);
  const luck = t.mock.method(Math, 'random', () => 0); // each box has three gold chests then
  ask('/event/list'); // the first query of the new week
  luck.mock.restore();
  const came = new Map(letters());
  assert.deepEqual(came.get(EventMastCode.master_hunter), events[1].rewards, 'only what he had not claimed');
  const gifts = came.get(hunt().pkgCode);
  const due = tables.th_bonus_box.filter(row => row.level <= 20).reduce((sum, { count }) => sum + count, 0);
  assert.equal(gifts.find(({ code }) => code === treasure).amount, due);
  assert.equal(
    gifts.find(({ code }) => code === ItemCode.gold_chest).amount,
    6,
    'and two boxes for six keys',
  );
  advance(7 * DAY);
  ask('/event/list');
  assert.equal(
    letters().filter(([code]) => [EventMastCode.master_hunter, hunt().pkgCode].includes(code)).length,
    2,
    'once',
  );
});

test("the events of the last week are still listed, with the player's progress", t => {
  const { kingdom, ask, advance } = playing(t, '2026-03-11T12:00:00Z'); // a Wednesday
  const hunters = path => {
    const { _id: rootEventId, startDate } = ask(path).events.find(
      ({ mastCode }) => mastCode === EventMastCode.master_hunter,
    );
    const { event, eventKingdom } = ask('/event/info', { rootEventId });
    const done = eventKingdom.events.slice(0, 3).map(({ status, value }) => [status, value]);
    return { event, shown: [startDate.slice(0, 10), ...done] };
  };
  kingdom.countAction('monster', 30);
  const { event } = hunters('/event/list');
  ask('/event/claim', { eventId: event._id, code: event.events[0].code });
  advance(7 * DAY);
  kingdom.countAction('monster', 6); // counts for the new week
  const last = hunters('/event/list/closed');
  assert.deepEqual(last.shown, ['2026-03-09', [3, 5], [3, 25], [1, 30]]);
  assert.equal(ask('/event/claim', { eventId: last.event._id, code: event.events[1].code }), 'paid_by_mail');
  advance(7 * DAY);
  assert.deepEqual(hunters('/event/list/closed').shown, ['2026-03-16', [3, 5], [1, 6], [1, 6]]);
  assert.ok(![...kingdom.claims.keys()].some(id => id.startsWith(event._id)), 'older weeks are forgotten');
});

test('unclaimed rewards of daily quests are mailed', t => {
  const { kingdom, ask, advance } = playing(t, '2026-03-11T23:59:00Z');
  const [HUNT, TRAIN, SPY] = [71100003, 71100002, 71100010];
  kingdom.countAction('train', 100);
  ask('/quest/claim/daily', { code: TRAIN }); // 15 points each for this quest and the hunt; a box opens at 20
  kingdom.countAction('monster', 3);
  advance(120 * 1000);
  kingdom.countAction('spy', 1);
  advance(3 * DAY);
  ask('/kingdom/enter');
  const letters = kingdom.mails
    .filter(({ subject }) => subject.event?.mastCode === 11)
    .map(({ param }) => param.at(-1).items.map(({ code, amount }) => [code, amount]));
  const due = codes => {
    const all = codes.flatMap(code => rewardsOf(tables.quest.find(row => row.code === code)));
    return all.map(([code, amount]) => [code, amount]);
  };
  const [[box]] = [tables.daily_quest_reward];
  const sum = list => [
    ...list.reduce((map, [code, n]) => map.set(code, (map.get(code) || 0) + n), new Map()),
  ];
  assert.deepEqual(letters, [due([SPY]), sum([...due([HUNT]), ...rewardsOf(box)])]);
});

test('claiming a reward that was just mailed is refused with a hint', t => {
  const { kingdom, ask, advance } = playing(t, '2026-03-11T23:59:59Z');
  const claim = () => ask('/quest/claim/daily', { code: 71100003 });
  kingdom.countAction('monster', 3);
  advance(2000);
  assert.equal(claim(), 'paid_by_mail');
  advance(60 * 1000);
  assert.equal(claim(), 'not_complete');
});

test('weekly quests are mailed only to players who have opened their list', t => {
  const { kingdom, ask, advance } = playing(t, '2026-03-09T12:00:00Z'); // a Monday
  const letters = look => {
    look();
    kingdom.countAction('train', 2000);
    advance(7 * DAY);
    ask('/kingdom/enter');
    return kingdom.mails.filter(({ subject }) => subject.event?.mastCode === 12).length;
  };
  assert.deepEqual([() => {}, () => ask('/quest/list/weekly')].map(letters), [0, 1]);
});

test("unclaimed rewards of a contest's day are mailed", t => {
  const { kingdom, ask, advance } = playing(t, '2026-03-11T12:00:00Z');
  const waiting = () => ask('/event/list').events.find(({ mastCode }) => mastCode === 605).reddot;
  kingdom.buildingAt(1).level = 8;
  kingdom.refreshStats();
  assert.ok(waiting() > 0);
  advance(DAY);
  kingdom.refreshStats();
  assert.equal(waiting(), 0);
  const before = kingdom.count(ItemCode.small_waterskin);
  ask('/mail/claim/all', { category: MailCategory.system });
  assert.ok(kingdom.count(ItemCode.small_waterskin) > before);
});

test('the event for the own castle is in two lists and pays once', t => {
  const { kingdom, ask } = playing(t, '2026-03-11T12:00:00Z');
  kingdom.buildingAt(1).level = 4;
  kingdom.refreshStats();
  const claims = ['/event/list', '/event/klaytn/list'].map(path => {
    const { _id: rootEventId } = ask(path).events.find(
      ({ mastCode }) => mastCode === EventMastCode.growing_castle,
    );
    const { event } = ask('/event/info', { rootEventId });
    return ask('/event/claim', { eventId: event._id, code: event.events[0].code });
  });
  assert.deepEqual([claims[0].result, claims[1]], [true, 'claimed']);
});

test('red dots of the day before are cleared at the first request', t => {
  const { kingdom, ask, advance } = playing(t, '2026-03-11T12:00:00Z');
  const DAILY = 1;
  kingdom.countAction('monster', 100);
  assert.ok(kingdom.reddots[DAILY]);
  advance(DAY);
  ask('/kingdom/enter');
  assert.equal(kingdom.reddots[DAILY], 0);
});

test('login days in a row are counted until one is missed', t => {
  const { ask, advance } = playing(t, '2026-03-11T12:00:00Z');
  const days = () => ask('/kingdom/enter').kingdom.numSeriesLogin;
  assert.deepEqual(
    [0, DAY, DAY, 2 * DAY].map(time => (advance(time), days())),
    [1, 2, 3, 1],
  );
  advance(DAY);
  ask('/item/list'); // a request on the first day, the login only on the next
  advance(DAY);
  assert.equal(days(), 3);
});

test('leaving the puzzle at once keeps the life and wins nothing', t => {
  const { kingdom, advance } = playing(t, '2026-03-11T12:00:00Z');
  const end = isClear => puzzle['/puzzle/end']({ kingdom, ask: { isClear } }).status;
  for (const [seconds, life] of [
    [5, 5],
    [30, 4],
  ]) {
    assert.equal(puzzle['/puzzle/start']({ kingdom }).status.life, 4);
    advance(seconds * 1000);
    assert.deepEqual([end(0).life, end(0).life], [life, life], `after ${seconds} s, told twice`);
    if (life === 5) assert.equal(end(1).stageNum, 1);
  }
});

test('a victory in the puzzle counts once for each life, however late it is reported', t => {
  const { kingdom, advance } = playing(t, '2026-03-11T12:00:00Z');
  const told = isClear => puzzle['/puzzle/end']({ kingdom, ask: { isClear } }).status.stageNum;
  const last = tables.match3_stage.length;
  kingdom.buildingAt(1).level = 30;
  for (const [stage, next] of [
    [1, 2],
    [last, last],
  ]) {
    Object.assign(puzzle.restoreLivesAndGetPuzzle(kingdom), { stageNum: stage, life: 5 });
    assert.equal(told(stage), stage, 'no life was paid');
    puzzle['/puzzle/start']({ kingdom });
    advance(60 * 1000);
    assert.equal(told(0), stage, 'another try is lost before the victory is told');
    const { reward_code_1: prize, reward_value_1: amount } = tables.match3_stage[stage - 1];
    const before = kingdom.count(prize);
    assert.deepEqual([told(stage), told(stage)], [next, next]);
    assert.equal(kingdom.count(prize), before + amount);
  }
  puzzle['/puzzle/start']({ kingdom });
  const { stageInfo } = puzzle['/puzzle/enter']({ kingdom });
  const [crystal, chests] = [kingdom.crystal, kingdom.count(ItemCode.platinum_chest)];
  told(last);
  assert.equal(kingdom.crystal, crystal + stageInfo.reward_value_1, 'a small prize, as it was named');
  assert.equal(kingdom.count(ItemCode.platinum_chest), chests, 'the great one is won once');
  for (let i = 0; i < 100; i++) {
    puzzle['/puzzle/start']({ kingdom });
    told(last);
  }
  assert.ok(kingdom.crystal <= crystal + 5 * stageInfo.reward_value_1, 'one for each life, however often');

  Object.assign(puzzle.restoreLivesAndGetPuzzle(kingdom), { stageNum: 3, life: 5 });
  puzzle['/puzzle/start']({ kingdom });
  told(2);
  assert.equal(told(3), 4, 'an old victory that is told again ends no stage');
});
