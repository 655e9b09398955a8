'use strict';
// Worlds in which several continents meet.
const test = require('node:test');
const assert = require('node:assert/strict');
const {
  FoCode,
  MarchType,
  TroopCode,
  ResourceCode,
  BFStatus,
  ObjectType,
} = require('../../server/content/codes');
const guest = require('./guest');
const chain = require('../../server/chain/chain');
const { CommonWorld } = require('../../server/contest/common_world');
const rallies = require('../../server/march/rallies');

test('entering a war moves the castle, keeps home and alliance, and leaving restores its place', t => {
  const { game, kingdom, ask } = guest(t);
  const home = kingdom.loc;
  const own = `fo-${kingdom._id}`;
  const friend = [...kingdom.world.neighbours.values()].find(({ allianceId }) => allianceId);
  kingdom.world.joinAlliance(kingdom, friend.allianceId);
  const war = new CommonWorld(game, 100001, { continents: [1, 2, 3], size: 2000, family: 207 });
  const stranger = [...game.world(3).neighbours.values()][0];
  const fo = war.enter(kingdom, [600, 600]);
  assert.deepEqual(
    [fo.loc[0], kingdom.land.size, kingdom.worldId, kingdom.kingdomRecord().bf],
    [100001, 2000, 1, { worldId: 100001, status: BFStatus.online }],
  );
  assert.equal(fo.occupied.allianceId, friend.allianceId);
  assert.equal(kingdom.world.land.object(own), undefined);
  assert.ok(!kingdom.world.land.isFree(home[1], home[2], FoCode.monster_1), 'his place is kept free');
  war.enter(friend, [604, 600]);
  war.enter(stranger, [608, 600]);
  assert.ok(
    ask('/field/worldmap/objects').objects.some(
      ({ type, loc }) => type === ObjectType.my && loc[0] === 100001,
    ),
  );
  // Marches start in the world in which the castle stands, and prevent leaving it.
  const target = war.land.spawnResourceFieldWithoutPush(620, 600);
  assert.ok(
    ask('/field/march/start', {
      toLoc: target.loc,
      marchType: MarchType.gather,
      marchTroops: [{ code: TroopCode.militia, amount: 10 }],
    }).mo,
  );
  assert.throws(() => war.leave(kingdom));
  const closed = [];
  game.pushWorldClosed = world => closed.push(world);
  war.close();
  assert.deepEqual(closed, [100001], 'visitors are told');
  assert.deepEqual(
    [kingdom.loc, kingdom.bf.status, kingdom.marches().length, game.world(100001)],
    [home, 0, 0, undefined],
  );
  assert.equal(kingdom.world.land.object(own).code, FoCode.kingdom);
  assert.equal(friend.loc[0], 1);
  assert.equal(game.world(3).land.object(`fo-${stranger._id}`).loc[0], 3);
});

test('marches end at home when a war ends, and none arrives later', t => {
  const { game, kingdom, advance } = guest(t, { clock: '2026-05-01T12:00:00Z' });
  const war = new CommonWorld(game, 100001, { continents: [1, 2], size: 2000, family: 207 });
  const lord = [...game.world(2).neighbours.values()][0];
  const troops = [{ code: TroopCode.militia, amount: 10 }];
  const [march] = [lord, kingdom, kingdom].map(one => {
    if (one.loc?.[0] !== war.id) war.enter(one, [600, 600]);
    return war.land.marchControl.sendMarch(one, {
      marchType: MarchType.gather,
      target: war.land.spawnResourceFieldWithoutPush(620, 600),
      troops,
    });
  });
  const friend = game.addUserWithKingdom('guest', 'two').kingdom;
  war.enter(friend, [700, 600]);
  const { marchControl } = war.land;
  const order = {
    marchType: MarchType.gather,
    target: war.land.spawnResourceFieldWithoutPush(620, 610),
    troops,
  };
  const rally = rallies.startRally(marchControl, kingdom, { ...order, minutes: 5, most: 1000 });
  marchControl.doubleSpeed(rallies.sendToRally(marchControl, friend, rally, { troops }), [
    ResourceCode.crystal,
    100,
  ]);
  const { crystal } = friend;
  for (const one of [kingdom, friend]) one.mails = [];
  war.close();
  for (const { mails } of [kingdom, friend])
    assert.deepEqual(
      mails.map(({ content }) => content.split('.')[0]),
      ['The war ended while your troops were still on their way'],
    );
  assert.equal(friend.crystal, crystal + 100, 'what he gave for speed');
  advance(march.time + 2);
  assert.equal(war.land.marches.size, 0);
});

for (const [how, end, letters] of [
  ['when a war ends', (war, person) => war.close(), 0],
  ['when he is sent home', (war, person) => war.leave(person, true), 1],
])
  test(`gatherers bring home what they have, and nobody keeps friends' troops, ${how}`, t => {
    const { game, kingdom, advance } = guest(t, { clock: '2026-05-01T12:00:00Z' });
    const friend = game.addUserWithKingdom('guest', 'two').kingdom;
    const { _id } = kingdom.world.createAlliance(kingdom, { tag: 'KEPT', name: 'Keepers' });
    kingdom.world.joinAlliance(friend, _id);
    const war = new CommonWorld(game, 100001, { continents: [1, 2], size: 2000, family: 207 });
    const { land } = war;
    const troops = [{ code: TroopCode.militia, amount: 100 }];
    for (const [i, one] of [kingdom, friend].entries()) war.enter(one, [600 + 6 * i, 600]);
    const field = land.createWithoutPush(FoCode.cvc_mine_food, 610, 605, { level: 1, param: { value: 1e6 } });
    land.marchControl.sendMarch(kingdom, { marchType: MarchType.gather, target: field, troops, work: 7200 });
    for (const [one, other] of [
      [kingdom, friend],
      [friend, kingdom],
    ])
      land.marchControl.sendMarch(one, {
        marchType: MarchType.support,
        target: land.object(`fo-${other._id}`),
        troops,
      });
    advance(3600);
    assert.deepEqual([kingdom.supports.length, friend.supports.length], [1, 1]);
    friend.mails = [];
    const before = kingdom.resources.reduce((sum, one) => sum + one);
    end(war, kingdom);
    assert.deepEqual([kingdom.supports, friend.supports, kingdom.marches()], [[], [], []]);
    assert.equal(friend.mails.length, letters, 'he reads why his troops come back, and only then');
    assert.ok(kingdom.resources.reduce((sum, one) => sum + one) > before + 100);
  });

test('in a war, players can still lead their alliance and own plots at home', t => {
  const { game, kingdom, ask, advance } = guest(t, { clock: '2026-05-01T12:00:00Z' });
  const { land } = kingdom.world;
  const home = kingdom.loc;
  game.isQuiet = true;
  const friend = game.addUserWithKingdom('guest', 'two').kingdom;
  const alliance = [...kingdom.world.alliances.values()].find(({ _id }) =>
    [...land.objects.values()].some(({ param }) => param.building?.alliance?._id === _id),
  );
  kingdom.world.joinAlliance(friend, alliance._id, 1);
  kingdom.world.joinAlliance(kingdom, alliance._id, 4);
  const target = [...land.objects.values()].find(
    ({ param }) => param.building?.alliance?._id === alliance._id,
  );
  const troops = [{ code: TroopCode.militia, amount: 10 }];
  const march = land.marchControl.sendMarch(friend, { marchType: MarchType.support, target, troops });
  advance(3600);
  const war = new CommonWorld(game, 100001, { continents: [1, 2], size: 2000, family: 207 });
  war.enter(kingdom, [600, 600]);
  const order = { foId: target._id, moId: march._id };
  assert.equal(ask('/field/march/detail', { moId: march._id }).kingdom._id, friend._id);
  assert.equal(ask('/alliance/shrine/support/setleader', order).result, true);
  assert.equal(ask('/alliance/shrine/support/return', { moId: march._id }).result, true);
  assert.equal(march.state, 3);
  chain.linkWallet(kingdom, 'trust');
  const [{ landId }] = ask('/land/mylands').myLands;
  const [x, y] = [(landId - 100000) % 256, Math.floor((landId - 100000) / 256)].map(cell => cell * 8);
  assert.ok(Math.hypot(x - home[1], y - home[2]) < 60, 'around his castle at home');
});
