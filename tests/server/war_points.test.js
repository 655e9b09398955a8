'use strict';
// Points, rankings and prizes of the war of the continents.
const test = require('node:test');
const assert = require('node:assert/strict');
const {
  EventMastCode,
  ItemCode,
  MailType,
  MailModType,
  ReddotIdx,
  MemberRank,
  QuestType,
} = require('../../server/content/codes');
const { emit } = require('../../server/state/events');
const guest = require('./guest');
const hooks = require('../../server/testing/test_hooks');
const { getWarOrAnnounceNext, PHASES } = require('../../server/contest/continent_war');
const { addPointsDuringWar } = require('../../server/contest/war_points');
const { mailUnclaimedChests } = require('../../server/contest/war_prizes');
const { tables, rewardsOf } = require('../../server/state/tables');

const CLOCK = '2026-05-01T12:00:00Z';
const WEEK = 900;
const [OVERVIEW, SUPPLIES] = [EventMastCode.season_of_war, EventMastCode.supplies_for_war];
const POINTS = EventMastCode.points_of_war;

function season(t, league = 1) {
  const one = guest(t, { clock: CLOCK });
  const { game, kingdom, ask } = one;
  game.isQuiet = true;
  const war = Object.assign(getWarOrAnnounceNext(game), { league });
  war.restartScheduleAt(PHASES.begun);
  emit('progressChanged', kingdom);
  const info = mast =>
    ask('/event/info', {
      rootEventId: ask('/event/list/cvc').events.find(({ mastCode }) => mastCode === mast)._id,
    });
  const week = (period, mast = EventMastCode.cvc_personal_ranking) =>
    ask('/event/cvc/ranking', { eventId: info(mast).event._id, cvcPeriod: period });
  return { ...one, war, info, week };
}

test('actions count for the war before the player opens its window', t => {
  const { kingdom, info } = season(t);
  kingdom.countAction('monster', 2);
  const hunted = () =>
    info(OVERVIEW).eventKingdom.events.find(({ questType }) => questType === QuestType.monster).value;
  assert.equal(hunted(), 2);
  kingdom.countAction('monster', 1);
  assert.equal(hunted(), 3);
});

test('supplies can be donated once the war has begun, and give points', t => {
  const { war, kingdom, info, ask } = season(t);
  const {
    _id: eventId,
    events: [{ code, purpose, value }],
  } = info(SUPPLIES).event;
  const [thing] = purpose;
  kingdom.give(thing, 2 * value);
  const give = (times = 1) => ask('/event/claim', { eventId, code, amount: times * value });
  war.restartScheduleAt(PHASES.called);
  assert.deepEqual([give(), kingdom.count(thing)], ['war_not_begun', 2 * value]);
  war.restartScheduleAt(PHASES.begun);
  assert.deepEqual([give().result, kingdom.count(thing)], [true, value]);
  assert.equal(info(POINTS).eventKingdom.cvcPoint, 50);
  kingdom.give(thing, value);
  assert.deepEqual([give(2).result, kingdom.count(thing)], [true, 0]);
  assert.equal(info(POINTS).eventKingdom.cvcPoint, 150);
});

test('each week counts other actions, and rankings change', t => {
  const { kingdom, info, week, advance } = season(t);
  kingdom.countAction('monsterLevel3', 2); // counts in the second week
  kingdom.countAction('gather10100001', 1000);
  kingdom.countAction('gather10100004', 2999); // gold counts double
  assert.deepEqual([week(0).myRanking.point, info(POINTS).eventKingdom.cvcPoint], [50, 50]);
  advance(WEEK / 2);
  const before = week(0).ranking;
  assert.deepEqual(
    before.map(({ rank }) => rank),
    before.map((_, i) => i + 1),
  );
  assert.ok(before.every(({ point }, i) => !i || point <= before[i - 1].point));
  advance(WEEK / 2 - 1);
  assert.notDeepEqual(
    week(0).ranking.map(({ kingdom }) => kingdom._id),
    before.map(({ kingdom }) => kingdom._id),
  );
  advance(1);
  kingdom.countAction('monsterLevel3', 2);
  const { eventKingdoms, idx } = info(EventMastCode.cvc_personal_ranking);
  assert.deepEqual([idx, ...eventKingdoms.map(({ point }) => point)], [1, 50, 600, 0, 0, 650]);
  assert.ok(eventKingdoms[1].rank > 0);
  advance(WEEK);
  kingdom.countAction('train50100101', 7);
  kingdom.countAction('train50100304', 7);
  assert.equal(week(2).myRanking.point, 7 + 7 * 8, 'better troops count more');
  const best = period =>
    week(period)
      .ranking.slice(0, 5)
      .map(({ kingdom }) => kingdom._id);
  assert.notDeepEqual(best(0), best(1), 'others lead each week');
});

test('continents get the points of their people and of the sites that they hold', t => {
  const { game, kingdom, ask, war, info, week, advance } = season(t);
  advance(10);
  const of = () =>
    new Map(
      info(EventMastCode.cvc_continent_ranking).eventKingdoms[4].ranking.map(({ worldId, point }) => [
        worldId,
        point,
      ]),
    );
  assert.deepEqual(
    info(EventMastCode.cvc_continent_ranking).eventKingdoms.map(({ rank }) => rank > 0),
    [true, false, false, false, true],
    'no place before the first point',
  );
  const before = of();
  addPointsDuringWar(war, 3, 1e7);
  const { cvcContinentPoint } = info(POINTS).eventKingdom;
  addPointsDuringWar(war, 1, 7000);
  assert.equal(info(POINTS).eventKingdom.cvcContinentPoint - cvcContinentPoint, 7000);
  assert.deepEqual(
    [
      before.size,
      of().get(3) - before.get(3),
      info(EventMastCode.cvc_continent_ranking).eventKingdoms[0].ranking[0].worldId,
    ],
    [8, 1e7, 3],
  );
  const { ranking, myRanking } = ask('/event/cvc/ranking/continent', { eventId: 'any', worldId: 2 });
  assert.ok(ranking.length && ranking.every(({ kingdom }) => kingdom.worldId === 2));
  assert.equal(myRanking.rank, 0);
  assert.equal(ask('/event/cvc/ranking/continent', { eventId: 'any', worldId: 3 }).rank, 1);
  const alliances = week(0, EventMastCode.cvc_alliance_ranking);
  assert.ok(alliances.ranking[0].alliance.name);
  assert.equal(alliances.myRanking.kingdom._id, kingdom._id);
  ask('/alliance/create', { tag: 'LATE', name: 'LateComers' });
  assert.deepEqual(
    [week(0, EventMastCode.cvc_alliance_ranking).myRanking].map(({ alliance, rank }) => [alliance.tag, rank]),
    [['LATE', 0]],
    'without points, too',
  );
  for (const wrong of [{ cvcPeriod: 5 }, { eventId: `${war._id}-1`, cvcPeriod: 0 }])
    assert.equal(
      ask('/event/cvc/ranking', { eventId: `${war._id}-${EventMastCode.cvc_personal_ranking}`, ...wrong }),
      'no_event',
    );
});

test('a chest opens once, and shared ones only for players with enough own points', t => {
  const { game, kingdom, ask, war } = season(t);
  const open = (type, level = 1) =>
    ask('/event/claim/cvc/point/reward', { cvcEventId: war._id, type, level });
  hooks.callHook(game, 'alliance', { rank: MemberRank.rank_1 });
  addPointsDuringWar(
    war,
    kingdom.world.allianceOf(kingdom).members.find(({ isNeighbour }) => isNeighbour),
    20000,
  );
  assert.deepEqual(
    [open(0), open(1), open(3), open(0, 11)],
    ['not_complete', 'need_cvc_point', 'no_event', 'no_event'],
  );
  kingdom.countAction('gather10100005', 10);
  const crystals = kingdom.crystal;
  assert.deepEqual([open(1).result, open(1), open(0)], [true, 'claimed', 'not_complete']);
  assert.equal(kingdom.crystal - crystals, tables.cvc_point_alliance_reward[0].reward_value_1);
  assert.equal(kingdom.reddots[ReddotIdx.quest_event_bf], 0);
  kingdom.countAction('gather10100005', 10);
  assert.equal(kingdom.reddots[ReddotIdx.quest_event_bf], 1);
  const marked = ask('/event/list/cvc').events.filter(({ reddot }) => reddot);
  assert.deepEqual(
    marked.map(({ mastCode, reddot }) => [mastCode, reddot]),
    [[POINTS, 1]],
  );
});

test('a shared chest that others have filled is counted when the player opens the list', t => {
  const { game, kingdom, war, info, ask } = season(t);
  hooks.callHook(game, 'alliance', { rank: MemberRank.rank_1 });
  const { members } = kingdom.world.allianceOf(kingdom);
  const friend = members.find(({ isNeighbour }) => isNeighbour);
  const { _id } = info(POINTS).rootEvent;
  kingdom.countAction('gather10100005', 10);
  assert.equal(kingdom.reddots[ReddotIdx.quest_event_bf], 0);
  addPointsDuringWar(war, friend, 20000);
  ask('/event/info', { rootEventId: _id });
  assert.equal(kingdom.reddots[ReddotIdx.quest_event_bf], 1);
});

test("after the war, actions and donations don't count", t => {
  const { kingdom, info, ask, advance } = season(t);
  const { event } = info(OVERVIEW);
  const supplies = info(SUPPLIES).event;
  const shown = () => info(OVERVIEW).eventKingdom.events.map(({ status, value }) => [status, value]);
  const claim = ({ _id: eventId, events: [{ code }] }, more) =>
    ask('/event/claim', { eventId, code, ...more });
  const [HUNT, TRAIN] = ['monster', 'train'];
  kingdom.countAction(HUNT, 3);
  kingdom.countAction(TRAIN, 99);
  advance(4 * WEEK);
  const [hunt, train] = shown();
  assert.deepEqual(
    [hunt, train],
    [
      [3, 3],
      [1, 99],
    ],
    'the hunt is paid by mail',
  );
  kingdom.countAction(TRAIN, 100);
  assert.deepEqual([shown()[1], kingdom.reddots[ReddotIdx.quest_event_bf]], [train, 0]);
  advance(6); // the seconds in which a tap may still refer to the war
  assert.equal(claim({ ...event, events: event.events.slice(1) }), 'not_complete');
  const [thing] = supplies.events[0].purpose;
  kingdom.give(thing, 1);
  assert.deepEqual([claim(supplies, { amount: 1 }), kingdom.count(thing) > 0], ['no_event', true]);
});

test('unclaimed chests of a war are mailed', t => {
  const { game, kingdom, advance, war } = season(t);
  const gifts = () =>
    kingdom.mails
      .filter(({ subject, param }) => subject.event?.mastCode > 601000 && param.length === 1)
      .map(({ param }) => param[0].items);
  kingdom.countAction('monster', 3); // for a task of the war
  advance(4 * WEEK + 1);
  emit('progressChanged', kingdom);
  assert.equal(gifts().length, 1);
  mailUnclaimedChests(war);
  assert.equal(gifts().length, 1, 'no chest was reached');
  war.earned.set(`${kingdom._id}/0`, tables.cvc_point_reward[0].point);
  advance(86400);
  getWarOrAnnounceNext(game);
  emit('progressChanged', kingdom);
  const [{ reward_value_1: own }, { reward_value_1: common }] = [
    tables.cvc_point_reward,
    tables.cvc_point_continent_reward,
  ].map(([row]) => row);
  assert.deepEqual([gifts().length, gifts()[0][0].amount], [2, own + common]);
  assert.ok(kingdom.mails.some(({ subject }) => subject.event?.mastCode === POINTS));
});

test('prizes are mailed after each week and after the war, tokens by league', t => {
  for (const [league, factor] of [
    [1, 3],
    [4, 0.5],
    [7, 0],
  ]) {
    const { kingdom, war, week, ask, advance } = season(t, league);
    const gift = ({ param }) => param.at(-1).items;
    const tokens = mail => gift(mail).find(({ code }) => code === ItemCode.osva_token)?.amount || 0;
    addPointsDuringWar(war, kingdom, 1e6); // more than everybody else
    addPointsDuringWar(war, 5, 1e9); // more than all other continents
    advance(WEEK + 1);
    assert.deepEqual(
      kingdom.mails.map(({ type, param }) => [type, param[0].rank]),
      [[MailType.system_event, 1]],
    );
    const [own, common] = [EventMastCode.cvc_personal_ranking, EventMastCode.cvc_continent_ranking].map(
      mast => week(0, mast).myRanking.rank - 1,
    );
    assert.equal(
      gift(kingdom.mails[0])[0].amount,
      tables.cvc_personal_ranking[own].reward_value_1 + tables.cvc_continent_ranking[common].reward_value_1,
    );
    advance(3 * WEEK);
    const [prize, total] = [MailModType.event_reward, MailType.system_event].map(type =>
      kingdom.mails.find(mail => mail.type === type),
    );
    assert.equal(tokens(total), tables.cvc_personal_ranking_total[0].reward_value_5 * factor);
    const { rewards: best } = ask('/event/cvc/dashboard').dashboard.rewards.find(
      ({ code }) => code === 'osva_ranking',
    );
    assert.equal(
      best.find(({ code }) => code === ItemCode.osva_token)?.amount || 0,
      tokens(total),
      'as the rules say',
    );
    const { rank } = prize.param[0].cvcResults.find(({ worldId }) => worldId === 1);
    assert.equal(
      tokens(prize),
      Math.floor(tables.cvc_continent_kingdom_ranking[0][`ranking_${rank}`] * factor),
    );
  }
});

test('a mail with prizes is named after its ranking', t => {
  for (const [rank, own, ofFriend, mast] of [
    [MemberRank.rank_1, 1e6, 0, EventMastCode.cvc_personal_ranking],
    [MemberRank.rank_1, 500, 1e6, EventMastCode.cvc_alliance_ranking],
    [0, 500, 0, EventMastCode.cvc_continent_ranking],
  ]) {
    const { game, kingdom, war, advance } = season(t);
    hooks.callHook(game, 'alliance', { rank });
    addPointsDuringWar(war, kingdom, own);
    if (rank)
      addPointsDuringWar(
        war,
        kingdom.world.allianceOf(kingdom).members.find(one => one.isNeighbour),
        ofFriend,
      );
    advance(WEEK + 1);
    assert.deepEqual(
      kingdom.mails.map(({ subject }) => subject.event.mastCode),
      [mast],
    );
  }
});

test('only the first three places of a whole war bring platinum chests', () => {
  const PLATINUM = ItemCode.platinum_chest;
  for (const [name, places] of Object.entries(tables).filter(([one]) =>
    /^cvc_(personal|alliance|continent)_ranking/.test(one),
  ))
    assert.deepEqual(
      places.filter(row => rewardsOf(row).some(([code]) => code === PLATINUM)).map(({ rank }) => rank),
      /_total/.test(name) ? [1, 2, 3] : [],
      name,
    );
});

test('only participants are paid', t => {
  for (const [points, letters] of [
    [0, 0],
    [499, 0],
    [500, 3],
  ]) {
    const { game, kingdom, war, advance, info } = season(t);
    hooks.callHook(game, 'alliance', { rank: MemberRank.rank_1 });
    addPointsDuringWar(
      war,
      kingdom.world.allianceOf(kingdom).members.find(({ isNeighbour }) => isNeighbour),
      1e6,
    );
    addPointsDuringWar(war, kingdom, points);
    for (const mast of [EventMastCode.cvc_alliance_ranking, EventMastCode.cvc_continent_ranking])
      assert.equal(info(mast).eventKingdoms[0].cvcPoint, points, 'his share stands beside the prizes');
    advance(4 * WEEK + 1);
    assert.equal(kingdom.mails.length, letters, `${points} points`);
  }
});
