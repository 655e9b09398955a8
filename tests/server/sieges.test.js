'use strict';
// Sieges of shrines and other sites.
const test = require('node:test');
const assert = require('node:assert/strict');
const {
  TroopCode,
  FoCode,
  MarchType,
  MailType,
  ItemCode,
  AbilityType,
  AbilityCode,
} = require('../../server/content/codes');
const guest = require('./guest');
const sieges = require('../../server/contest/sieges');
const { textOf } = require('../../server/services/texts');
const rallies = require('../../server/march/rallies');

const SMALL = 402; // a free shrine near the castle
const some = amount => [{ code: TroopCode.dragoon, amount }];

function playing(t, code = SMALL) {
  const { game, kingdom, land, ask, advance } = guest(t, { clock: '2026-05-01T12:00:00Z' });
  const { world } = kingdom;
  const site = land.shrines().find(({ param }) => param.shrineCode === code);
  const siege = land.siegeOf(site);
  game.isQuiet = true;
  for (const b of kingdom.buildings) b.level = 10;
  kingdom.changeTroopCount(TroopCode.dragoon, 20000);
  world.joinAlliance(kingdom, world.findOpenAlliance()._id, 4);
  for (const other of land.sieges.values()) if (other.isHeldBy(kingdom)) other.setHolder('');
  kingdom.loc = land.findPlace(site.loc[1] + 12, site.loc[2], FoCode.kingdom);
  land.upsert(land.castleRecord(kingdom), { teleport: true });
  const go = (marchType, marchTroops, to = site) =>
    ask('/field/march/start', { toLoc: to.loc, marchType, marchTroops });
  return {
    game,
    world,
    kingdom,
    land,
    ask,
    advance,
    site,
    siege,
    go,
    until: phase => {
      while (siege.phase !== phase) advance(1);
    },
  };
}

test('a free shrine can be scouted and taken, gives medals, and keeps its guards', t => {
  const { kingdom, world, land, ask, advance, site, siege, go, until } = playing(t);
  const mails = () => kingdom.mails.map(({ type }) => type);
  const blessing = () =>
    kingdom.totalBoosts.find(
      ([code, type]) => code === AbilityCode.troops_defense && type === AbilityType.multi,
    )?.[2] || 0;
  assert.equal(go(MarchType.battle, some(5000)), 'protected_site');
  assert.equal(ask('/alliance/shrine/support/list', { foId: site._id }), 'other_hands');
  go(MarchType.spy, []);
  advance(60);
  assert.deepEqual(mails(), [MailType.report_spy]);
  until('open');
  const before = blessing();
  const medals = world.allianceOf(kingdom).medals || 0;
  const { mo } = go(MarchType.battle, some(5000));
  advance(mo.time + 7);
  assert.deepEqual(
    [siege.side, site.param.siege._id, mails()],
    [kingdom.allianceId, kingdom.allianceId, [MailType.report_shrine_battle, MailType.report_spy]],
  );
  assert.equal((blessing() - before).toFixed(2), '0.03');
  assert.ok(mo.troops[0].amount > 4800, 'against so few');
  const { deltaTroops } = kingdom.mails[0].param.find(({ battleResult }) => battleResult).battleResult;
  assert.equal(kingdom.actionCounts.kill, deltaTroops[1][0].troops[0].dead, 'guardians count as enemies');
  const { loc } = kingdom;
  const building = away => {
    kingdom.loc = [loc[0], site.loc[1] + away, site.loc[2] + away]; // a place in its territory
    kingdom.refreshStats();
    return kingdom.boosted([36], 1000);
  };
  const reach = parseInt(textOf('en', 'shrine_land_bonus').match(/\d+/)[0], 10);
  assert.equal(Math.round(building(reach) - building(reach + 1)), 15, 'as far as its window says');
  kingdom.loc = loc;
  kingdom.refreshStats();
  const {
    troops: [first],
    maxTroops,
  } = ask('/alliance/shrine/support/list', { foId: site._id });
  assert.deepEqual(
    [first.moId, first.status, maxTroops, kingdom.fieldTasks.map(({ code }) => code)],
    [mo._id, 1, 20000, [7]],
  );
  const heard = t.mock.method(kingdom, 'push');
  until('count');
  until('rest');
  assert.equal(world.allianceOf(kingdom).medals - medals, 9, 'the council takes a tenth');
  assert.ok(heard.mock.calls.some(({ arguments: [event] }) => event === '/alliance/medal/update'));
  const rival = [...world.alliances.keys()].find(id => id !== kingdom.allianceId);
  for (const side of [rival, kingdom.allianceId]) {
    siege.setHolder(side);
    until('count');
    until('rest');
  }
  advance(3600);
  assert.equal(world.allianceOf(kingdom).medals - medals, 9, 'once a day');
  world.alliances.get(rival).tag = 'NEXT';
  assert.deepEqual(
    ask('/field/shrine/history', { foId: site._id }).history.map(({ alliance }) => alliance.tag),
    [world.allianceOf(kingdom).tag, 'NEXT', world.allianceOf(kingdom).tag],
    'each who has won it, once, with the tag of today',
  );
  advance(30 * 3600);
  assert.ok(siege.presentAndApproachingGuards().includes(mo), 'also the next day');
  assert.equal(world.allianceOf(kingdom).medals - medals, 18);
  ask('/alliance/shrine/support/return', { moId: mo._id });
  advance(100);
  assert.ok(!siege.presentAndApproachingGuards().includes(mo));
});

test('neighbours guard a shrine also while all of them have other marches', t => {
  const { world, siege, kingdom } = playing(t);
  const { members } = world.allianceOf(kingdom);
  for (const one of members) one.marching = 1;
  siege.setHolder(kingdom.allianceId);
  assert.ok(siege.callNeighboursAndGetGarrisonStrength() > 1000);
});

test("neighbours don't attack sites whose players are offline", t => {
  const { game, world, land, kingdom, siege, site, until, advance, go } = playing(t);
  const friend = game.addUserWithKingdom('guest', 'two').kingdom;
  const away = new Set();
  game.isConnected = one => !away.has(one);
  game.isOnlineAndActive = game.isConnected;
  world.joinAlliance(friend, kingdom.allianceId, 3);
  friend.changeTroopCount(TroopCode.dragoon, 9000);
  const enemy = [...world.neighbours.values()].find(
    one => one.allianceId && one.allianceId !== kingdom.allianceId,
  );
  const send = (person, marchType, amount) =>
    land.marchControl.sendMarch(person, { marchType, target: site, troops: some(amount), done: 0.999 });
  const stand = () =>
    [kingdom, friend].map(one =>
      siege.presentAndApproachingGuards().some(({ kingdomId }) => kingdomId === one._id),
    );
  siege.setHolder(kingdom.allianceId);
  const { mo } = go(MarchType.support, some(5000));
  advance(mo.time + 1);

  until('open');
  send(enemy, MarchType.battle, 20000);
  away.add(kingdom);
  advance(10);
  assert.deepEqual([siege.side, ...stand()], [kingdom.allianceId, true, false]);
  assert.deepEqual(
    kingdom.mails.filter(({ type }) => type === MailType.report_shrine_battle),
    [],
  );

  send(friend, MarchType.support, 9000);
  advance(2);
  send(enemy, MarchType.battle, 12000);
  advance(10);
  assert.deepEqual([siege.side, ...stand()], [kingdom.allianceId, true, true], 'together they hold it');
  const left = one =>
    siege.presentAndApproachingGuards().find(({ kingdomId }) => kingdomId === one._id).troops[0].amount;
  assert.deepEqual([left(kingdom), left(friend) < 9000], [5000, true], 'only who is there has losses');
});

test('attackers who arrive too late wait for the next siege and then fight', t => {
  const { advance, siege, go, until, kingdom } = playing(t);
  until('open');
  advance(115);
  const { mo } = go(MarchType.battle, some(5000));
  advance(mo.time + 5);
  assert.deepEqual([siege.phase, mo.state, siege.side, kingdom.fieldTasks[0].code], ['count', 2, '', 7]);
  until('open');
  advance(10);
  assert.equal(siege.side, kingdom.allianceId);
});

test('members can join a rally against a shrine before it opens', t => {
  const { kingdom, world, land, ask, until, site } = playing(t);
  const leader = world.allianceOf(kingdom).members.find(({ isNeighbour }) => isNeighbour);
  until('open');
  const rally = rallies.startRally(land.marchControl, leader, {
    marchType: MarchType.battle,
    target: site,
    troops: some(10),
    minutes: 5,
    most: 9000,
  });
  until('count');
  assert.ok(ask('/field/rally/join', { rallyMoId: rally._id, marchTroops: some(100) }).mo);
});

test('supporting troops above the limit wait in reserve and replace fallen guards', t => {
  const { world, land, siege, site, until, advance, kingdom, ask } = playing(t);
  until('open');
  const holder = [...world.alliances.values()].find(({ _id }) => _id !== kingdom.allianceId);
  const [one, two] = holder.members.filter(({ isNeighbour }) => isNeighbour);
  siege.setHolder(holder._id);
  for (const friend of [one, two])
    land.marchControl.sendMarch(friend, {
      marchType: MarchType.support,
      target: site,
      troops: some(11000),
      done: 0.999,
    });
  advance(5);
  assert.deepEqual(
    siege.guardRecordsWithStatus().map(({ status }) => status),
    [1, 3],
  );
  // The attackers have three quarters of the strength of both guards together: they beat the first one, but not the
  // second.
  const order = { toLoc: site.loc, marchType: MarchType.battle, marchTroops: some(14000) };
  const { mo } = ask('/field/march/start', order);
  advance(mo.time + 8);
  assert.deepEqual(
    [siege.side, siege.guardRecordsWithStatus().map(({ kingdomId, status }) => [kingdomId, status])],
    [holder._id, [[two._id, 1]]],
  );
  const reports = kingdom.mails.filter(({ type }) => type === MailType.report_shrine_battle);
  assert.deepEqual(
    reports.map(({ subject: { battleResult, goesOn } }) => [battleResult, goesOn]),
    [
      [0, undefined],
      [1, true],
    ],
    'the first victory took no shrine',
  );
});

test("the leader of the guards sees attackers, but can't command them", t => {
  const { land, siege, site, until, advance, kingdom, world, ask, go } = playing(t);
  until('open');
  siege.setHolder(kingdom.allianceId);
  go(MarchType.support, some(5000));
  const { mo } = go(MarchType.support, some(5000));
  advance(mo.time + 1);
  const enemy = [...world.neighbours.values()].find(
    ({ allianceId }) => allianceId && allianceId !== kingdom.allianceId,
  );
  const comes = (marchType, done) =>
    land.marchControl.sendMarch(enemy, { marchType, target: site, troops: some(100), done });
  const tooLate = comes(MarchType.support, 0.1); // arrives after its side has lost the site
  const attack = comes(MarchType.battle, 0.999);
  for (const order of ['setleader', 'return'])
    for (const { _id } of [tooLate, attack])
      assert.equal(ask(`/alliance/shrine/support/${order}`, { moId: _id }), 'cant_find');
  const { troops } = ask('/alliance/shrine/support/list', { foId: site._id });
  assert.ok(!troops.some(({ kingdomId }) => kingdomId === enemy._id), 'his guards are friends');
  advance(10);
  const [
    {
      type,
      subject,
      param: [{ my, kingdoms }],
    },
  ] = kingdom.mails;
  assert.deepEqual(
    [type, subject.battleResult, my, kingdoms.map(({ _id }) => _id)],
    [MailType.report_shrine_battle, 1, 1, [enemy._id, kingdom._id]],
  );
  assert.equal(kingdom.actionCounts.victory, 1, 'one battle, though two of his armies fought');
  land.marchControl.sendMarch(enemy, { marchType: MarchType.spy, target: site, done: 0.999 });
  advance(10);
  assert.equal(kingdom.mails[0].subject.shrine.code, SMALL, 'it was not his castle that was scouted');
});

test('the leader gets a mail when the alliance loses a shrine, but not for each defence', t => {
  const { land, siege, site, until, advance, kingdom, world } = playing(t);
  until('open');
  siege.setHolder(kingdom.allianceId);
  const lead = world.leaderOf(kingdom.allianceId);
  [lead.rank, kingdom.rank] = [kingdom.rank, lead.rank];
  const enemy = [...world.neighbours.values()].find(
    ({ allianceId }) => allianceId && allianceId !== kingdom.allianceId,
  );
  const comes = (person, marchType, amount) => {
    land.marchControl.sendMarch(person, { marchType, target: site, troops: some(amount), done: 0.999 });
    advance(10);
  };
  comes(lead, MarchType.support, 1000);
  comes(enemy, MarchType.battle, 100);
  assert.deepEqual([siege.side, kingdom.mails], [kingdom.allianceId, []]);
  comes(enemy, MarchType.battle, 5000);
  assert.deepEqual([siege.side, kingdom.mails[0]?.type], [enemy.allianceId, MailType.report_shrine_battle]);
});

test('all members of a rally guard the shrine that they have taken, and those who leave the alliance return', t => {
  const { game, kingdom, ask, advance, until, siege, site } = playing(t);
  until('open');
  game.isQuiet = false;
  ask('/field/rally/start', {
    toLoc: site.loc,
    marchType: MarchType.battle,
    rallyTime: 5,
    marchTroops: some(9000),
  });
  game.isQuiet = true;
  advance(900);
  const stand = siege.guardRecordsWithStatus().map(({ kingdomId }) => kingdomId);
  assert.deepEqual([siege.side, stand[0], stand.length > 2], [kingdom.allianceId, kingdom._id, true]);
  const report = kingdom.mails.find(({ type }) => type === MailType.report_shrine_battle);
  assert.ok(!report.param.some(part => part.rallyItems), 'there was no booty');
  ask('/alliance/leave');
  advance(100);
  assert.deepEqual([kingdom.marches(), siege.guardRecordsWithStatus().length], [[], stand.length - 1]);
});

test('leaving the alliance on the way to a shrine ends the march with a mail', t => {
  const { kingdom, ask, advance, until, go, siege } = playing(t);
  until('open');
  const { mo } = go(MarchType.battle, some(5000));
  ask('/alliance/leave');
  advance(mo.time + 10);
  assert.match(kingdom.mails[0].content, /^You aren't in your alliance any more/);
  assert.deepEqual([siege.side, kingdom.mails.length], ['', 1]);
});

test("continents fight for sites that alliances can't hold", t => {
  const { kingdom, land, advance, go } = playing(t);
  const gate = land.createWithoutPush(FoCode.cvc_gate_1, kingdom.loc[1] + 10, kingdom.loc[2], {});
  const siege = sieges.createSiege(land, gate, { kind: 'continents', room: 20000, side: 7 });
  assert.equal(go(MarchType.battle, some(100), gate), 'protected_site');
  siege.startRound({ open: 60 });
  const { mo } = go(MarchType.battle, some(100), gate);
  advance(mo.time + 7);
  assert.deepEqual([siege.side, gate.param.siege.worldId, gate.occupied.worldId], [1, 1, 1]);
  advance(60);
  assert.deepEqual([siege.phase, siege.isHeldBy(kingdom)], ['rest', true]);
});

test('a shrine sells its limited items for medals to those who hold it', t => {
  const { kingdom, ask, siege, site } = playing(t);
  const buy = () => ask('/field/shrine/medalshop/buy', { foId: site._id, code: ItemCode.target_teleport });
  kingdom.give(ItemCode.alliance_medal, 600);
  assert.equal(buy(), 'other_hands');
  siege.setHolder(kingdom.allianceId);
  const had = kingdom.count(ItemCode.target_teleport);
  assert.equal(buy().medal, 350);
  assert.deepEqual([buy(), kingdom.count(ItemCode.target_teleport) - had], ['sold_out', 1]);
});

test('the ways between shrines are straight', t => {
  const { land } = guest(t);
  const { tables } = require('../../server/state/tables');
  const loc = code => land.shrines().find(({ param }) => param.shrineCode === code).loc;
  for (const { code, attack_1: next } of tables.shrine.filter(row => row.attack_1)) {
    const [dx, dy] = [1, 2].map(i => Math.abs(loc(code)[i] - loc(next)[i]));
    assert.ok(Math.min(dx, dy) === 0 && Math.max(dx, dy) > 200, `${code} to ${next}: ${dx}, ${dy}`);
  }
});
