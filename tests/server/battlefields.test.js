'use strict';
// The tournament of the continents.
const test = require('node:test');
const assert = require('node:assert/strict');
const guest = require('./guest');
const { AbilityCode, ItemCode, FoCode } = require('../../server/content/codes');

const DAY = 24 * 3600;
const play = t => guest(t, { clock: '2026-05-01T12:00:00Z' });
const score = ({ ask }, id = 10101) => ask('/event/bf/ranking', { bfWorldId: id }).ranking;

test('winners of a day advance, and the last one wins the tournament', t => {
  const { ask, advance } = play(t);
  const fixtures = () =>
    new Map(ask('/event/bf/dashboard').dashboard.fixtures.map(one => [one.bfWorldId, one]));
  const known = () => [...fixtures().values()].map(({ worlds }) => worlds.length).join('');
  assert.equal(known(), '2211011000');
  for (const [days, meets] of [
    [1, '2222211000'],
    [1, '2222222200'],
    [2, '2222222222'],
  ]) {
    advance(days * DAY);
    assert.equal(known(), meets);
  }
  advance(2 * DAY);
  const all = fixtures();
  for (const { result } of all.values())
    assert.equal(Math.max(...result.points), result.points[result.winner]);
  const [won, lost] = [0, 1].map(place => id => {
    const {
      worlds,
      result: { winner },
    } = all.get(id);
    return worlds[place ? 1 - winner : winner];
  });
  assert.deepEqual(all.get(10401).worlds, [won(10301), won(10302)]);
  assert.deepEqual(all.get(10203).worlds, [lost(10101), lost(10102)]);
  assert.equal(new Set([10401, 10402, 10303, 10203].flatMap(id => all.get(id).worlds)).size, 8);
});

test('tournaments have different winners', t => {
  const { ask, advance } = play(t);
  const winners = () =>
    ask('/event/bf/dashboard').dashboard.fixtures.map(({ worlds, result }) => worlds[result.winner]);
  const all = [1, 2, 3].map(() => {
    ask('/event/bf/dashboard');
    advance(6 * DAY);
    const won = winners();
    advance(2 * DAY);
    return String(won);
  });
  assert.equal(new Set(all).size, 3);
});

test('players enter a battlefield only while their continent fights there, and can always leave', t => {
  const { ask, advance, kingdom } = play(t);
  const home = kingdom.loc;
  for (const worldId of [10102, 10201, 1, 0])
    assert.equal(ask('/event/bf/enter', { worldId }), 'cant_move', worldId);
  assert.equal(ask('/event/bf/leave'), 'cant_move');
  assert.equal(ask('/event/bf/enter', { worldId: 10101 }).fo.loc[0], 10101);
  assert.equal(ask('/event/bf/enter', { worldId: 10101 }), 'cant_move');
  // Castles may move to places near their citadel.
  kingdom.give(ItemCode.alliance_teleport, 2);
  const spot = (x, y) => kingdom.land.findPlace(x, y, FoCode.kingdom);
  assert.deepEqual(ask('/field/teleport', { type: 4, loc: spot(512, 512 + 30) }), 'cant_move');
  assert.equal(ask('/field/teleport', { type: 4, loc: spot(200, 530) }).fo.loc[0], 10101);
  const isOpen = bfWorldId => ask('/event/bf/ranking', { bfWorldId }).bfEventOpenData.isOpen;
  assert.equal(isOpen(10101), true);
  advance(1.5 * DAY);
  assert.deepEqual(
    [ask('/event/bf/dashboard').bfEventOpenData.isOpen, isOpen(10101), isOpen(10202)],
    [true, false, true],
    'each battle has its own time',
  );
  assert.equal(ask('/event/bf/dashboard').bfEventOpenData.isOnline, true);
  assert.deepEqual(ask('/event/bf/leave').fo.loc, home);
  assert.equal(ask('/event/bf/enter', { worldId: 10101 }), 'cant_move');
});

test('the next tournament starts on time, also for players who are still viewing the last one', t => {
  const { game, ask, advance, kingdom } = play(t);
  const first = () => ask('/event/bf/dashboard').bfEventOpenData._id;
  const ended = first();
  const home = kingdom.loc;
  assert.ok(ask('/field/worldmap/objects', { worldId: 10102 }).objects.length);
  assert.ok(ask('/event/bf/enter', { worldId: 10101 }).fo);
  advance(8 * DAY);
  assert.notEqual(first(), ended);
  assert.deepEqual([kingdom.loc, kingdom.bf.status], [home, 0]);
  assert.deepEqual(
    [...game.worlds.keys()].filter(id => id > 10000),
    [],
  );
});

test('taking a site on a battlefield gives points at once, and holding it each minute', t => {
  const one = play(t);
  const { ask, advance, kingdom, game } = one;
  game.isQuiet = true;
  kingdom.countAction('monster', 50); // on the home map, which doesn't count
  ask('/event/bf/enter', { worldId: 10101 });
  const [first] = score(one);
  const post = [...kingdom.land.sieges.values()].find(({ site }) => site.code === FoCode.bf_tower);
  kingdom.countAction('monster', 2);
  post.setHolder(1);
  const [after, other] = score(one);
  assert.deepEqual([after.monster - first.monster, after.siege - first.siege], [1000, 500]);
  advance(600);
  const [later, enemy] = score(one);
  assert.deepEqual([later.siege - after.siege, enemy.siege - other.siege], [50, 0]);
  const shrine = [...kingdom.land.sieges.values()].find(({ site }) => site.code === FoCode.bf_shrine_3);
  const health = () => Math.round(kingdom.boosted([AbilityCode.troops_hp], 100));
  const before = health();
  shrine.setHolder(1);
  assert.equal(health(), before + 5, 'for all of the continent');
  shrine.setHolder(2);
  assert.equal(health(), before);
  shrine.setHolder(1);
  assert.ok(ask('/field/shrine/medalshop/list', { foId: shrine.site._id }).owner);
  assert.deepEqual(ask('/field/building/info', { foId: post.site._id }).building.building.siege, {
    worldId: 1,
    started: '2026-05-01T12:00:00.000Z',
    until: '2026-05-02T11:00:00.000Z',
    isBase: false,
  });

  const valor = [...kingdom.land.sieges.values()].find(({ site }) => site.code === FoCode.bf_shrine_1);
  valor.setHolder(1);
  const [strong] = score(one);
  advance(60);
  assert.equal(score(one)[0].siege - strong.siege, 270, 'a tenth more for 200, 40 and 5');
  ask('/event/bf/leave');
  kingdom.countAction('monster', 10);
  const [home] = score(one);
  ask('/event/bf/enter', { worldId: 10101 });
  kingdom.countAction('monster', 1);
  assert.equal(score(one)[0].monster - home.monster, 500);

  advance(DAY);
  const final = score(one);
  valor.setHolder(2);
  assert.deepEqual(score(one), final, 'the battle is over');
});

test('a neighbour takes part in the war of the continents or in a battlefield, never in both', t => {
  const { game, ask } = play(t);
  ask('/event/cvc/open');
  game.isQuiet = false;
  game.continentWar.restartScheduleAt(120);
  ask('/event/bf/enter', { worldId: 10101 });
  for (const world of [game.continentWar.world, game.worlds.get(10101)]) {
    assert.ok(world.neighboursWithCastleHere().length > 20);
    assert.ok(world.neighboursWithCastleHere().every(({ loc }) => loc[0] === world.id));
  }
});
