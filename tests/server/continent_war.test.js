'use strict';
// The war of the continents, from its announcement to its end.
const test = require('node:test');
const assert = require('node:assert/strict');
const {
  TroopCode,
  MarchType,
  MarchState,
  ItemCode,
  MemberRank,
  AbilityCode,
  AbilityType,
  ObjectType,
} = require('../../server/content/codes');
const guest = require('./guest');
const { CommonWorld } = require('../../server/contest/common_world');
const { troopsAtHome, strengthOf } = require('../../server/march/armies');
const { weakenNeighbourTemporarily } = require('../../server/march/castles');
const { sendVisitor } = require('../../server/march/visitors');
const { callHook } = require('../../server/testing/test_hooks');
const { distance } = require('../../server/state/land');

const MINUTE = 60;
const CLOCK = { clock: '2026-06-01T12:00:00Z' };

test('a war lasts an hour, its sites open and change hands, all castles return, and the next one begins a day later', t => {
  const { game, kingdom, ask, advance } = guest(t, CLOCK);
  const home = kingdom.loc;
  const followed = [];
  game.switchMapToCastleWorld = player => followed.push(player._id);
  const { cvcEvent } = ask('/event/cvc/open');
  assert.deepEqual(
    [cvcEvent.isOpen, cvcEvent.isOnline, Date.parse(cvcEvent.startDate) - game.now()],
    [true, false, 2 * MINUTE * 1000],
  );
  assert.equal(ask('/event/cvc/enter'), 'not_cooltime_enter_cvc');
  advance(2 * MINUTE + 1);
  const {
    dashboard: { cvc, schedule },
  } = ask('/event/cvc/dashboard');
  assert.deepEqual([schedule.length, schedule[0], schedule[27], cvc.time], [28, 1, 0, 60 * MINUTE]);

  const { fo } = ask('/event/cvc/enter');
  const sites = () =>
    ask('/field/worldmap/objects').objects.filter(({ type }) => type >= ObjectType.cvc_ancient_temple);
  const held = () => sites().filter(({ worldId }) => worldId).length;
  assert.equal(fo.loc[0], cvc.cvcWorldId);
  assert.equal(kingdom.land.world.neighboursWithCastleHere().length, 8 * 14);
  assert.deepEqual([sites().length, held()], [17, 0]);
  advance(8 * MINUTE);
  assert.ok(held() > 3, String(held()));
  advance(40 * MINUTE);
  const before = sites().map(({ worldId }) => worldId);
  advance(12 * MINUTE - 5);
  assert.notDeepEqual(
    sites().map(({ worldId }) => worldId),
    before,
  );
  assert.ok(
    sites().find(({ type }) => type === ObjectType.cvc_ancient_temple).worldId,
    'nobody holds the temple',
  );

  advance(MINUTE + 10);
  assert.deepEqual([kingdom.loc, kingdom.bf.status, followed], [home, 0, [kingdom._id]]);
  assert.ok([...kingdom.world.neighbours.values()].every(({ loc }) => loc[0] === 1));
  const next = ask('/event/cvc/open').cvcEvent;
  const day = Date.parse(next.startDate) - Date.parse(cvcEvent.startDate);
  assert.deepEqual(
    [next._id, day, ask('/event/cvc/enter')],
    [cvcEvent._id, 24 * 60 * MINUTE * 1000, 'not_cooltime_enter_cvc'],
  );
  assert.equal(ask('/event/cvc/dashboard').dashboard.cvc.started, next.startDate);
  assert.ok(ask('/event/list/cvc').events.length, 'how it ended can still be seen');
  advance((Date.parse(next.startDate) - game.now()) / 1000);
  assert.notEqual(ask('/event/cvc/open').cvcEvent._id, cvcEvent._id);
  assert.ok(ask('/event/cvc/enter').fo);
});

test('the schedule shows a round as running until its site has closed', t => {
  const { ask, advance } = guest(t, CLOCK);
  const shown = () => ask('/event/cvc/dashboard').dashboard.schedule.join('');
  const DAY = (60 * MINUTE) / 28;
  ask('/event/cvc/open');
  advance(2 * MINUTE + 1);
  assert.equal(shown(), '1'.padEnd(28, 0));
  advance(3.2 * DAY);
  assert.equal(shown(), '1111'.padEnd(28, 0));
  advance(0.4 * DAY);
  assert.equal(shown(), '2111'.padEnd(28, 0), 'the first gate has closed');
  advance(23 * DAY);
  assert.equal(shown().slice(-5), '21110', 'the temple is open, and the last fortress closed');
});

test('neighbours without any troops can be attacked in the war', t => {
  const { game, kingdom, ask, advance } = guest(t, CLOCK);
  const { world } = kingdom;
  const all = [{ code: TroopCode.militia, amount: 1e9 }];
  for (const lord of world.neighboursWithCastleHere()) weakenNeighbourTemporarily(world, lord, all);
  ask('/event/cvc/open');
  advance(2 * MINUTE);
  const lords = game.continentWar.world
    .neighboursWithCastleHere()
    .filter(({ worldId }) => worldId === world.id);
  assert.equal(lords.length, 14);
  assert.ok(lords.every(lord => strengthOf(lord, troopsAtHome(lord)) > 0));
});

test("only the king can send people of his continent home, and they can't return", t => {
  const { game, kingdom, ask } = guest(t, CLOCK);
  const other = (path, json) => callHook(game, 'other', { who: 'two', path, ask: json });
  game.isQuiet = true;
  callHook(game, 'war', { phase: 'begun' });
  ask('/event/cvc/enter');
  const { fo } = other('/event/cvc/enter');
  assert.equal(ask('/field/cvc/king/kick', { foId: fo._id }), 'not_king');
  callHook(game, 'alliance', { rank: MemberRank.rank_leader });
  kingdom.world.reign.updateKingAndTitles(kingdom.allianceId);
  assert.deepEqual(ask('/field/cvc/king/kick', { foId: fo._id }), { result: true });
  const { kingdom: sent, err } = other('/event/cvc/enter');
  assert.deepEqual([sent?.bf.status, err?.code], [undefined, 'sent_home']);
  assert.equal(ask('/field/cvc/king/kick', { foId: `fo-${kingdom._id}` }), 'cant_attack');
});

test('a player takes a gate for his continent and returns home at the end', t => {
  const { game, kingdom, ask, advance } = guest(t, CLOCK);
  game.isQuiet = true;
  callHook(game, 'war', { phase: 'begun' });
  callHook(game, 'state', { troops: { [TroopCode.militia]: 90000 } });
  ask('/event/cvc/enter');
  const atHome = game.addUserWithKingdom('guest', 'at home').kingdom;
  const gate = [...kingdom.land.sieges.values()].find(({ isOpen }) => isOpen).site;
  const { mo } = ask('/field/march/start', {
    toLoc: gate.loc,
    marchType: MarchType.battle,
    marchTroops: [{ code: TroopCode.militia, amount: Math.floor(kingdom.boosted([12], 0)) }],
  });
  const way = mo.time;
  assert.ok(mo.isBF, 'on the map, all of his continent are friends');
  advance(50);
  assert.deepEqual(
    [gate.param.siege.worldId, kingdom.land.siegeOf(gate).presentAndApproachingGuards().length],
    [1, 1],
  );
  assert.equal(kingdom.boosted([68], 100), 110);
  const isFirst = ({ subject }) => subject.subTitle === 'First conquest bonus' && subject.code === gate.code;
  assert.ok(kingdom.mails.some(isFirst));
  assert.ok(!atHome.mails.some(isFirst), 'he has not fought for it');
  const { earned } = game.continentWar;
  const points = () => earned.get(`${kingdom._id}/0`) || 0;
  const before = points();
  kingdom.addBuff(
    {
      code: 1,
      ability_1: AbilityCode.guard_points,
      ability_type_1: AbilityType.plus,
      ability_value_1: 0.5,
    },
    2,
    {},
    game.now() + 1e6,
  );
  advance(60);
  assert.equal(points() - before, 90, 'half as much again for each minute');
  ask('/field/march/return', { moId: mo._id });
  assert.equal(mo.time, Math.floor(way / 1.1), 'a gate makes the way home shorter, too');
  kingdom.land.siegeOf(gate).setHolder(3);
  const again = ask('/field/march/start', {
    toLoc: gate.loc,
    marchType: MarchType.battle,
    marchTroops: [{ code: TroopCode.militia, amount: 100 }],
  });
  advance(again.mo.time + 7);
  assert.deepEqual(
    [gate.param.siege.worldId, kingdom.mails.filter(isFirst).length],
    [1, 1],
    'the first time',
  );
  assert.equal(ask('/event/cvc/leave'), 'teleport_in_march');
  // The player can attack monsters in the war, but not people of his own continent.
  const beast = kingdom.land.spawnMonsterWithoutPush(380, 1790);
  const { fo } = callHook(game, 'other', { who: 'two', path: '/event/cvc/enter' });
  const march = (target, marchType) =>
    ask('/field/march/start', {
      toLoc: target.loc,
      marchType,
      marchTroops: [{ code: TroopCode.militia, amount: 100 }],
    });
  assert.equal(march(fo, 2), 'cant_attack');
  assert.ok(march(beast, 5).mo);
  callHook(game, 'war', { phase: 'closed' });
  advance(1);
  assert.deepEqual([kingdom.loc[0], kingdom.marches().length], [1, 0]);
  assert.equal(ask('/field/march/info', { toLoc: gate.loc }), 'no_event', 'he was still choosing troops');
});

test('sites of the war have no reserve: supporting troops guard them at once', t => {
  const { game, kingdom, ask, advance } = guest(t, CLOCK);
  game.isQuiet = true;
  callHook(game, 'war', { phase: 'begun' });
  callHook(game, 'state', { troops: { [TroopCode.militia]: 90000 } });
  ask('/event/cvc/enter');
  const siege = [...kingdom.land.sieges.values()].find(({ isOpen }) => isOpen);
  siege.setHolder(kingdom.worldId);
  siege.rules.room = 150;
  const help = amount =>
    ask('/field/march/start', {
      toLoc: siege.site.loc,
      marchType: MarchType.support,
      marchTroops: [{ code: TroopCode.militia, amount }],
    });
  help(100);
  const { mo } = help(100);
  assert.ok(mo, 'who still finds room brings his whole army');
  assert.equal(help(1), 'exceed_room');
  advance(mo.time + 1);
  siege.rules.room = 100; // as after a large rally
  const { troops } = ask('/alliance/shrine/support/list', { foId: siege.site._id });
  assert.deepEqual(
    troops.map(({ status }) => status),
    [1, 1],
  );
  const points = () => game.continentWar.earned.get(`${kingdom._id}/0`) || 0;
  const before = points();
  advance(MINUTE);
  assert.equal(points() - before, 60, 'two armies guard no better than one');
});

test('attackers who arrive after closing wait for the next round, unless there is none', t => {
  const { game, kingdom, ask, advance } = guest(t, CLOCK);
  game.isQuiet = true;
  callHook(game, 'war', { phase: 'begun' });
  callHook(game, 'state', { alliance: true, troops: { [TroopCode.militia]: 2000 } });
  ask('/event/cvc/enter');
  const { site } = [...kingdom.land.sieges.values()]
    .filter(({ isOpen }) => isOpen)
    .sort((a, b) => distance(a.site.loc, kingdom.loc) - distance(b.site.loc, kingdom.loc))[0];
  const army = {
    toLoc: site.loc,
    marchType: MarchType.battle,
    marchTroops: [{ code: TroopCode.militia, amount: 500 }],
  };
  const { mo } = ask('/field/march/start', army);
  callHook(game, 'siege', { foId: site._id, phase: 'count', seconds: mo.time + 5 });
  advance(mo.time + 1);
  assert.equal(mo.state, MarchState.working, 'who has won is being counted');
  advance(15);
  assert.equal(site.param.siege.worldId, 1, 'it has opened again');
  ask('/field/march/return', { moId: mo._id });
  advance(mo.time + 1);

  callHook(game, 'war', { phase: 2365 }); // five seconds before the gate's last closing
  callHook(game, 'siege', { foId: site._id, side: 3 });
  const late = ask('/field/march/start', army).mo;
  assert.ok(late.time > 15, 'he comes too late');
  advance(2 * late.time + 1);
  assert.equal(kingdom.marches().length, 0);
  assert.ok(kingdom.mails.some(({ subject }) => subject.subject === 'Too Late'));
  assert.equal(ask('/field/rally/start', { ...army, rallyTime: 5 }), 'protected_site');
});

test('players of any strength find beatable enemies and allies nearby in the war', t => {
  const { game, kingdom, ask, advance } = guest(t, CLOCK);
  kingdom.world.joinAlliance(kingdom, kingdom.world.findOpenAlliance()._id);
  callHook(game, 'war', { phase: 'begun' });
  ask('/event/cvc/enter');
  const { marchControl, world } = kingdom.land;
  const near = world.neighboursWithCastleHere().filter(({ loc }) => distance(loc, kingdom.loc) < 80);
  const levels = near.filter(({ worldId }) => worldId !== kingdom.worldId).map(({ level }) => level);
  assert.ok(Math.min(...levels) < 5 && Math.max(...levels) > 15, String(levels));
  const gate = [...kingdom.land.sieges.values()].find(({ isOpen }) => isOpen).site;
  const marchTroops = [{ code: TroopCode.militia, amount: 10 }];
  const { mo } = ask('/field/rally/start', {
    toLoc: gate.loc,
    marchType: MarchType.battle,
    rallyTime: 5,
    marchTroops,
  });
  assert.equal(marchControl.rallyMarches(mo).length, 4);
  const { targetShrine } = ask('/alliance/battle/info', { rallyMoId: mo._id }).battle;
  assert.equal(targetShrine.fo.code, gate.code, 'friends find it among the sites');
  for (const type of [MarchType.battle, MarchType.spy, MarchType.battle])
    assert.ok(sendVisitor(kingdom, type).time < 10 * MINUTE, 'who attacks him comes before all is over');
  advance(3700);
  assert.ok(kingdom.world.allianceOf(kingdom).members.every(({ loc }) => loc[0] === 1));
});

test("people of one continent can't attack each other in the war", t => {
  const { game, kingdom, ask } = guest(t, CLOCK);
  callHook(game, 'war', { phase: 'begun' });
  ask('/event/cvc/enter');
  game.isQuiet = false;
  const { neighbourMarches, marches, world } = kingdom.land;
  for (const lord of world.neighboursWithCastleHere()) neighbourMarches.sendToRandomTarget(lord, 0);
  const continent = id => world.findPersonInAnyWorld(id)?.worldId;
  const betrayals = [...marches.values()].filter(
    ({ marchType, kingdomId, targetKingdomId }) =>
      [MarchType.battle, MarchType.spy].includes(marchType) &&
      continent(kingdomId) === continent(targetKingdomId),
  );
  assert.equal(betrayals.length, 0);
});

test('alliances of other worlds can be viewed but not joined', t => {
  const { game, ask } = guest(t, CLOCK);
  new CommonWorld(game, 100001, { continents: [1, 2], size: 2000, family: 207 });
  const [{ _id: allianceId, members }] = game.world(6).alliances.values();
  const { alliance } = ask('/alliance/info', { allianceId });
  assert.deepEqual([alliance._id, alliance.worldId, alliance.numMembers], [allianceId, 6, members.length]);
  const ranks = ask('/alliance/members/list', { allianceId }).members;
  assert.equal(ranks.flatMap(rank => rank.members).length, members.length);
  assert.equal(ask('/alliance/join', { allianceId }), 'cant_find');
});

test('peace shields neither protect in the war nor end there', t => {
  const { game, kingdom, ask } = guest(t, CLOCK);
  const [SHIELD, BAN, SPY, BATTLE] = [ItemCode.kingdom_shield_8h, 127, 6, 2];
  callHook(game, 'war', { phase: 'begun' });
  callHook(game, 'state', { troops: { [TroopCode.militia]: 900 } });
  kingdom.give(SHIELD, 1);
  ask('/item/use', { code: SHIELD, amount: 1 });
  const { fo } = ask('/event/cvc/enter');
  const { land } = kingdom;
  const enemy = land.world.neighboursWithCastleHere().find(({ worldId }) => worldId !== kingdom.worldId);
  enemy.look.shield = 1;
  const { loc: toLoc, occupied } = land.upsert(land.castleRecord(enemy));
  assert.deepEqual([fo.occupied.shield, occupied.shield], [0, 0]);
  kingdom.give(SHIELD, 1);
  assert.equal(ask('/item/use', { code: SHIELD, amount: 1 }), 'at_war');
  for (const [marchType, marchTroops] of [
    [SPY, []],
    [BATTLE, [{ code: TroopCode.militia, amount: 50 }]],
  ])
    assert.ok(ask('/field/march/start', { toLoc, marchType, marchTroops }).mo);
  assert.deepEqual([kingdom.look.shield, kingdom.boosted([BAN], 0)], [1, 0]);
  game.world(fo.loc[0]).leave(kingdom, true);
  assert.equal(kingdom.world.land.object(fo._id).occupied.shield, 1, 'at home it protects again');
});
