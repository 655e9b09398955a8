'use strict';
// The war of the continents, from its call until everybody is home.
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
const { weakenNeighbour } = require('../../server/march/castles');
const { sendVisitor } = require('../../server/march/visitors');
const { call } = require('../../server/testing/test_hooks');
const { distance } = require('../../server/state/land');

const MINUTE = 60;
const CLOCK = { clock: '2026-06-01T12:00:00Z' };

test('a war lasts an hour: its sites open and change hands, it sends everybody home, and the next begins a day later', t => {
  const { game, kingdom, ask, pass } = guest(t, CLOCK);
  const home = kingdom.loc;
  const followed = [];
  game.moveViewer = player => followed.push(player._id);
  const { cvcEvent } = ask('/event/cvc/open');
  assert.deepEqual(
    [cvcEvent.isOpen, cvcEvent.isOnline, Date.parse(cvcEvent.startDate) - game.now()],
    [true, false, 2 * MINUTE * 1000],
  );
  assert.equal(ask('/event/cvc/enter'), 'not_cooltime_enter_cvc');
  pass(2 * MINUTE + 1);
  const {
    dashboard: { cvc, schedule },
  } = ask('/event/cvc/dashboard');
  assert.deepEqual([schedule.length, schedule[0], schedule[27], cvc.time], [28, 1, 0, 60 * MINUTE]);

  const { fo } = ask('/event/cvc/enter');
  const sites = () =>
    ask('/field/worldmap/objects').objects.filter(({ type }) => type >= ObjectType.cvc_ancient_temple);
  const held = () => sites().filter(({ worldId }) => worldId).length;
  assert.equal(fo.loc[0], cvc.cvcWorldId);
  assert.equal(kingdom.land.world.neighboursAtHome().length, 8 * 14);
  assert.deepEqual([sites().length, held()], [17, 0]);
  pass(8 * MINUTE);
  assert.ok(held() > 3, String(held()));
  pass(40 * MINUTE);
  const before = sites().map(({ worldId }) => worldId);
  pass(12 * MINUTE - 5);
  assert.notDeepEqual(
    sites().map(({ worldId }) => worldId),
    before,
  );
  assert.ok(
    sites().find(({ type }) => type === ObjectType.cvc_ancient_temple).worldId,
    'nobody holds the temple',
  );

  pass(MINUTE + 10);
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
  pass((Date.parse(next.startDate) - game.now()) / 1000);
  assert.notEqual(ask('/event/cvc/open').cvcEvent._id, cvcEvent._id);
  assert.ok(ask('/event/cvc/enter').fo);
});

test('the schedule shows each round as on until its site has closed', t => {
  const { ask, pass } = guest(t, CLOCK);
  const shown = () => ask('/event/cvc/dashboard').dashboard.schedule.join('');
  const DAY = (60 * MINUTE) / 28;
  ask('/event/cvc/open');
  pass(2 * MINUTE + 1);
  assert.equal(shown(), '1'.padEnd(28, 0));
  pass(3.2 * DAY);
  assert.equal(shown(), '1111'.padEnd(28, 0));
  pass(0.4 * DAY);
  assert.equal(shown(), '2111'.padEnd(28, 0), 'the first gate has closed');
  pass(23 * DAY);
  assert.equal(shown().slice(-5), '21110', 'the temple is open, and the last fortress closed');
});

test('lords who have lost their last soldier before the war can still be beaten there', t => {
  const { game, kingdom, ask, pass } = guest(t, CLOCK);
  const { world } = kingdom;
  const all = [{ code: TroopCode.militia, amount: 1e9 }];
  for (const lord of world.neighboursAtHome()) weakenNeighbour(world, lord, all);
  ask('/event/cvc/open');
  pass(2 * MINUTE);
  const lords = game.continentWar.world.neighboursAtHome().filter(({ worldId }) => worldId === world.id);
  assert.equal(lords.length, 14);
  assert.ok(lords.every(lord => strengthOf(lord, troopsAtHome(lord)) > 0));
});

test('only the king sends people of his continent home from the war, and they stay there', t => {
  const { game, kingdom, ask } = guest(t, CLOCK);
  const other = (path, json) => call(game, 'other', { who: 'two', path, ask: json });
  game.isQuiet = true;
  call(game, 'war', { phase: 'begun' });
  ask('/event/cvc/enter');
  const { fo } = other('/event/cvc/enter');
  assert.equal(ask('/field/cvc/king/kick', { foId: fo._id }), 'not_king');
  call(game, 'alliance', { rank: MemberRank.rank_leader });
  kingdom.world.reign.updateKing(kingdom.allianceId);
  assert.deepEqual(ask('/field/cvc/king/kick', { foId: fo._id }), { result: true });
  const { kingdom: sent, err } = other('/event/cvc/enter');
  assert.deepEqual([sent?.bf.status, err?.code], [undefined, 'sent_home']);
  assert.equal(ask('/field/cvc/king/kick', { foId: `fo-${kingdom._id}` }), 'cant_attack');
});

test('a player takes a gate for his continent, and comes home when the war is over', t => {
  const { game, kingdom, ask, pass } = guest(t, CLOCK);
  game.isQuiet = true;
  call(game, 'war', { phase: 'begun' });
  call(game, 'state', { troops: { [TroopCode.militia]: 90000 } });
  ask('/event/cvc/enter');
  const atHome = game.addUser('guest', 'at home').kingdom;
  const gate = [...kingdom.land.sieges.values()].find(({ isOpen }) => isOpen).site;
  const { mo } = ask('/field/march/start', {
    toLoc: gate.loc,
    marchType: MarchType.battle,
    marchTroops: [{ code: TroopCode.militia, amount: Math.floor(kingdom.boosted([12], 0)) }],
  });
  const way = mo.time;
  assert.ok(mo.isBF, 'on the map, all of his continent are friends');
  pass(50);
  assert.deepEqual([gate.param.siege.worldId, kingdom.land.siege(gate).guards().length], [1, 1]);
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
  pass(60);
  assert.equal(points() - before, 90, 'half as much again for each minute');
  ask('/field/march/return', { moId: mo._id });
  assert.equal(mo.time, Math.floor(way / 1.1), 'a gate makes the way home shorter, too');
  kingdom.land.siege(gate).setHolder(3);
  const again = ask('/field/march/start', {
    toLoc: gate.loc,
    marchType: MarchType.battle,
    marchTroops: [{ code: TroopCode.militia, amount: 100 }],
  });
  pass(again.mo.time + 7);
  assert.deepEqual(
    [gate.param.siege.worldId, kingdom.mails.filter(isFirst).length],
    [1, 1],
    'the first time',
  );
  assert.equal(ask('/event/cvc/leave'), 'teleport_in_march');
  // There are monsters, too, and comrades whom nobody attacks.
  const beast = kingdom.land.spawnMonster(380, 1790);
  const { fo } = call(game, 'other', { who: 'two', path: '/event/cvc/enter' });
  const march = (target, marchType) =>
    ask('/field/march/start', {
      toLoc: target.loc,
      marchType,
      marchTroops: [{ code: TroopCode.militia, amount: 100 }],
    });
  assert.equal(march(fo, 2), 'cant_attack');
  assert.ok(march(beast, 5).mo);
  call(game, 'war', { phase: 'closed' });
  pass(1);
  assert.deepEqual([kingdom.loc[0], kingdom.marches().length], [1, 0]);
  assert.equal(ask('/field/march/info', { toLoc: gate.loc }), 'no_event', 'he was still choosing troops');
});

test('at war no troops wait in reserve: whoever stands at a site holds it', t => {
  const { game, kingdom, ask, pass } = guest(t, CLOCK);
  game.isQuiet = true;
  call(game, 'war', { phase: 'begun' });
  call(game, 'state', { troops: { [TroopCode.militia]: 90000 } });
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
  pass(mo.time + 1);
  siege.rules.room = 100; // as when a large rally has taken it
  const { troops } = ask('/alliance/shrine/support/list', { foId: siege.site._id });
  assert.deepEqual(
    troops.map(({ status }) => status),
    [1, 1],
  );
  const points = () => game.continentWar.earned.get(`${kingdom._id}/0`) || 0;
  const before = points();
  pass(MINUTE);
  assert.equal(points() - before, 60, 'two armies guard no better than one');
});

test('at war an army that comes too late waits, but not before a gate that opens no more', t => {
  const { game, kingdom, ask, pass } = guest(t, CLOCK);
  game.isQuiet = true;
  call(game, 'war', { phase: 'begun' });
  call(game, 'state', { alliance: true, troops: { [TroopCode.militia]: 2000 } });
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
  call(game, 'siege', { foId: site._id, phase: 'count', seconds: mo.time + 5 });
  pass(mo.time + 1);
  assert.equal(mo.state, MarchState.working, 'who has won is being counted');
  pass(15);
  assert.equal(site.param.siege.worldId, 1, 'it has opened again');
  ask('/field/march/return', { moId: mo._id });
  pass(mo.time + 1);

  call(game, 'war', { phase: 2365 }); // the gate closes in five seconds, for the last time
  call(game, 'siege', { foId: site._id, side: 3 });
  const late = ask('/field/march/start', army).mo;
  assert.ok(late.time > 15, 'he comes too late');
  pass(2 * late.time + 1);
  assert.equal(kingdom.marches().length, 0);
  assert.ok(kingdom.mails.some(({ subject }) => subject.subject === 'Too Late'));
  assert.equal(ask('/field/rally/start', { ...army, rallyTime: 5 }), 'protected_site');
});

test('at war everybody, weak or mighty, finds enemies near him whom he can beat, and his friends', t => {
  const { game, kingdom, ask, pass } = guest(t, CLOCK);
  kingdom.world.joinAlliance(kingdom, kingdom.world.findOpenAlliance()._id);
  call(game, 'war', { phase: 'begun' });
  ask('/event/cvc/enter');
  const { marchControl, world } = kingdom.land;
  const near = world.neighboursAtHome().filter(({ loc }) => distance(loc, kingdom.loc) < 80);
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
  pass(3700);
  assert.ok(kingdom.world.allianceOf(kingdom).members.every(({ loc }) => loc[0] === 1));
});

test('at war nobody marches on lords of his own continent', t => {
  const { game, kingdom, ask } = guest(t, CLOCK);
  call(game, 'war', { phase: 'begun' });
  ask('/event/cvc/enter');
  game.isQuiet = false;
  const { neighbourMarches, marches, world } = kingdom.land;
  for (const lord of world.neighboursAtHome()) neighbourMarches.sendSomewhere(lord, 0);
  const continent = id => world.person(id)?.worldId;
  const betrayals = [...marches.values()].filter(
    ({ marchType, kingdomId, targetKingdomId }) =>
      [MarchType.battle, MarchType.spy].includes(marchType) &&
      continent(kingdomId) === continent(targetKingdomId),
  );
  assert.equal(betrayals.length, 0);
});

test('whoever meets an alliance of another world at war may look at it, but not join it', t => {
  const { game, ask } = guest(t, CLOCK);
  new CommonWorld(game, 100001, { continents: [1, 2], size: 2000, family: 207 });
  const [{ _id: allianceId, members }] = game.world(6).alliances.values();
  const { alliance } = ask('/alliance/info', { allianceId });
  assert.deepEqual([alliance._id, alliance.worldId, alliance.numMembers], [allianceId, 6, members.length]);
  const ranks = ask('/alliance/members/list', { allianceId }).members;
  assert.equal(ranks.flatMap(rank => rank.members).length, members.length);
  assert.equal(ask('/alliance/join', { allianceId }), 'cant_find');
});

test('at war peace shields rest: they protect nobody, and no attack ends them', t => {
  const { game, kingdom, ask } = guest(t, CLOCK);
  const [SHIELD, BAN, SPY, BATTLE] = [ItemCode.kingdom_shield_8h, 127, 6, 2];
  call(game, 'war', { phase: 'begun' });
  call(game, 'state', { troops: { [TroopCode.militia]: 900 } });
  kingdom.give(SHIELD, 1);
  ask('/item/use', { code: SHIELD, amount: 1 });
  const { fo } = ask('/event/cvc/enter');
  const { land } = kingdom;
  const enemy = land.world.neighboursAtHome().find(({ worldId }) => worldId !== kingdom.worldId);
  enemy.look.shield = 1;
  const { loc: toLoc, occupied } = land.upsert(land.castle(enemy));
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
