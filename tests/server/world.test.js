'use strict';
// The people of a world, and the objects on its map.
const test = require('node:test');
const assert = require('node:assert/strict');
const { AllowType, FoCode, ItemCode, MemberRank } = require('../../server/content/codes');
const guest = require('./guest');
const { isCharm } = require('../../server/state/map_codes');
const { emit } = require('../../server/state/events');
const { homes } = require('../../server/data/new_kingdom.json');
const { callHook } = require('../../server/testing/test_hooks');

const SIDE = {
  [FoCode.kingdom]: 2,
  [FoCode.monster_fortress]: 2,
  [FoCode.alliance_building_1]: 2,
  [FoCode.parliament]: 9,
  [FoCode.shrine_1]: 7,
  [FoCode.shrine_2]: 7,
  [FoCode.shrine_3]: 7,
};

function playing(t) {
  const player = guest(t);
  const told = [];
  player.game.pushToZones = (world, zones, event, data) => told.push({ event, zones, ...data });
  return { ...player, told };
}

test('every zone of the inhabited land has objects', t => {
  const { land, kingdom } = playing(t);
  const taken = new Map();
  const codes = new Set();
  for (const object of land.objects.values()) {
    const side = SIDE[object.code] || 1;
    const [, x, y] = object.loc;
    codes.add(object.code);
    assert.ok(object.level >= 1 && object._id, JSON.stringify(object));
    for (let i = 0; i < side * side; i++) {
      const cell = `${x - ((side - 1) >> 1) + (i % side)},${y - ((side - 1) >> 1) + Math.floor(i / side)}`;
      assert.equal(taken.get(cell), undefined, `${object._id} stands on ${taken.get(cell)} at ${cell}`);
      taken.set(cell, object._id);
    }
  }
  for (const code of [
    FoCode.mine_food,
    FoCode.mine_crystal,
    FoCode.monster_fortress,
    FoCode.monster_1,
    FoCode.monster_5,
    FoCode.parliament,
    FoCode.shrine_3,
    FoCode.charm_1,
    FoCode.alliance_building_3,
  ])
    assert.ok(codes.has(code), String(code));
  // Views of 14 by 8 cells around the player
  const [, x0, y0] = kingdom.loc;
  const poor = [];
  for (let x = x0 - 35; x <= x0 + 21; x += 7)
    for (let y = y0 - 32; y <= y0 + 16; y += 4) {
      const seen = [...land.objects.values()].filter(
        ({ loc }) => Math.abs(loc[1] - x) <= 7 && Math.abs(loc[2] - y) <= 4,
      ).length;
      if (seen < 12) poor.push([x, y, seen]);
    }
  assert.deepEqual(poor, []);
  assert.deepEqual(land.spawnOnceAndListObjects(5), { zone: 5, objects: [] });
  assert.ok(land.spawnOnceAndListObjects(4).objects.length > 10);
  assert.ok(land.startAndListMarches([land.zoneOf(kingdom.loc)]).length > 3);
});

test('new objects are pushed to viewers of neighbouring zones', t => {
  const { land, told } = playing(t);
  const numbers = Array.from({ length: 64 }, (_, i) => 64 * (i >> 3) + (i & 7)); // a corner in the wilderness
  const seen = new Set(
    numbers.flatMap(number => land.spawnOnceAndListObjects(number).objects.map(({ _id }) => _id)),
  );
  for (const { fo } of told) if (fo) seen.add(fo._id);
  const unseen = numbers.flatMap(number =>
    land.spawnOnceAndListObjects(number).objects.filter(({ _id }) => !seen.has(_id)),
  );
  assert.deepEqual(unseen, []);
});

test("a charm's level is its grade, also on maps of older versions", t => {
  const { land } = playing(t);
  const charms = [...land.objects.values()].filter(isCharm);
  const grades = charms.map(({ code }) => 1 + code - FoCode.charm_1);
  const levels = () => charms.map(({ level }) => level);
  assert.deepEqual(levels(), grades);
  for (const charm of charms) charm.level = 1;
  emit('mapLoaded', land);
  assert.deepEqual(levels(), grades);
});

test('map, chat and alliances show the same people, also after the player has joined', t => {
  const { game, kingdom, land, told, ask } = playing(t);
  const {
    chatLogs: [first],
  } = ask('/chat/logs', { chatChannel: 'w1' });
  const speaker = kingdom.world.findPersonInAnyWorld(first.fromId);
  const castle = land.object(`fo-${first.fromId}`);
  assert.deepEqual(
    [castle.occupied.name, castle.occupied.allianceTag, castle.level, castle.loc],
    [first.from, first.alliance.tag, speaker.level, speaker.loc],
  );
  const { members } = ask('/alliance/members/list', { allianceId: first.alliance._id });
  assert.ok(members.some(rank => rank.members.some(({ kingdomId }) => kingdomId === first.fromId)));
  assert.equal(kingdom.world.neighbours.size, 300);
  const all = ask('/alliance/search').alliances;
  const worth = all.map(({ option, power }) => power + (option.allowType === AllowType.always ? 1e12 : 0));
  assert.equal(all.length, 36);
  assert.deepEqual(
    worth,
    [...worth].sort((a, b) => b - a),
    'those first that take him at once, and the strongest of them',
  );
  assert.deepEqual(ask('/alliance/search', { page: 2 }).alliances, []);
  const { name, tag } = kingdom.world.findOpenAlliance();
  const spoken = `${name.replace(/\B[A-Z]/g, ' $&')} `; // with the spaces that phones add
  for (const keyword of [tag.toLowerCase(), `[${tag}]`, `[${tag}]${name}`, spoken])
    assert.equal(ask('/alliance/search', { keyword }).alliances[0]?.tag, tag, keyword);

  game.push = (to, channel, event, data) => told.push({ to: to._id, event, data });
  const open = kingdom.world.findOpenAlliance();
  const { alliance } = ask('/alliance/join', { allianceId: open._id });
  assert.equal(alliance._id, open._id);
  assert.equal(told.find(({ event }) => event === '/alliance/join').data.tag, open.tag);
  assert.equal(told.find(({ event }) => event === '/field/object/update').fo.occupied.allianceTag, open.tag);
  assert.equal(ask('/kingdom/enter').kingdom.alliance.name, open.name);
  assert.equal(ask('/alliance/join', { allianceId: open._id }), 'already_joined');
  assert.ok(
    ask('/alliance/building/list').buildings.every(
      ({ building }) => !building || building.alliance._id === open._id,
    ),
  );
  ask('/alliance/leave');
  assert.equal(land.object(`fo-${kingdom._id}`).occupied.allianceId, '');
});

test('no two alliances of a world have the same flag', t => {
  const flags = [...guest(t).kingdom.world.alliances.values()].map(({ flag }) => JSON.stringify(flag));
  assert.equal(new Set(flags).size, flags.length);
});

test('a teleport needs a free place and costs its item', t => {
  const { kingdom, land, told, ask } = playing(t);
  const [, x, y] = kingdom.loc;
  const goal = land.findPlace(x + 12, y, FoCode.kingdom);
  const other = [...land.objects.values()].find(
    ({ code, occupied }) => code === FoCode.kingdom && occupied.id !== kingdom._id,
  );
  const far = land.findPlace(1700, 300, FoCode.kingdom);
  const cases = [
    [other.loc, 0, 'cant_move'],
    [[1, 2047, 5], 0, 'cant_move'],
    [[2, ...goal.slice(1)], 0, 'cant_move'],
    [['1; drop', 2, 3], 0, 'wrong_key'],
    [goal, 4, 'insufficient_items'],
    [goal, 1, 'no_skill'],
  ];
  for (const [loc, type, code] of cases) assert.equal(ask('/field/teleport', { loc, type }), code);
  assert.deepEqual(kingdom.loc, [1, x, y]);
  assert.deepEqual(ask('/field/teleport', { loc: far, type: 0 }).fo.loc, far);
  assert.equal(kingdom.count(ItemCode.target_teleport), 0);
  assert.deepEqual(
    told.map(({ event, zones, teleport }) => [event, zones, teleport]),
    [
      ['/field/object/remove', [land.zoneOf([1, x, y])], true],
      ['/field/object/update', [land.zoneOf(far)], true],
    ],
  );
  assert.equal(land.objectAt(x, y), undefined);
  assert.equal(land.objectAt(far[1] + 1, far[2] + 1)._id, `fo-${kingdom._id}`);

  // The alliance's teleport works only in its own territory.
  kingdom.give(ItemCode.alliance_teleport, 1);
  const house = [...land.objects.values()].find(
    ({ code, param }) => code === FoCode.alliance_building_1 && param.building.status,
  );
  const [, hx, hy] = house.loc;
  const beside = [
    [hx + 2, hy],
    [hx - 2, hy],
    [hx, hy + 2],
    [hx, hy - 2],
    [hx + 3, hy + 3],
    [hx - 3, hy - 3],
  ].find(([cx, cy]) => land.isFree(cx, cy, FoCode.kingdom));
  assert.ok(beside);
  const moved = () => ask('/field/teleport', { loc: [1, ...beside], type: 4 });
  assert.equal(moved(), 'cant_move');
  kingdom.world.joinAlliance(kingdom, house.param.building.alliance._id, 1);
  assert.equal(
    ask('/field/teleport', { loc: land.findPlace(1700, 400, FoCode.kingdom), type: 4 }),
    'cant_move',
  );
  assert.deepEqual(moved().fo.loc, [1, ...beside]);

  // The bonus applies within the territory that the map shows: twelve cells wide, with the building in its middle.
  const trained = x => land.boosts({ ...kingdom, loc: [1, x, hy] }).some(([, , value]) => value === 0.1);
  assert.deepEqual(
    [-6, -5, 6, 7].map(cells => trained(hx + cells)),
    [false, true, true, false],
  );
  kingdom.world.leaveAlliance(kingdom);

  kingdom.give(ItemCode.continent_teleport, 1);
  assert.equal(ask('/kingdom/world/change', { worldId: 99 }), 'cant_move');
  const { fo } = ask('/kingdom/world/change', { worldId: 3 });
  assert.deepEqual([fo.loc, kingdom.worldId, land.objectAt(far[1], far[2])], [kingdom.loc, 3, undefined]);
});

test('a new player gets another place if a castle was moved onto his', t => {
  const { game, kingdom, land } = playing(t);
  const next = [1, ...homes[kingdom.id]];
  kingdom.loc = next;
  kingdom.world.refreshCastle(kingdom);
  const other = game.addUserWithKingdom('guest', 'other').kingdom;
  assert.notDeepEqual(other.loc, next);
  for (const { _id, loc } of [kingdom, other]) assert.equal(land.objectAt(loc[1], loc[2])._id, `fo-${_id}`);
});

test('the hook `alliance` gives the player any rank', t => {
  const { game, kingdom, ask } = playing(t);
  const seat = members => callHook(game, 'alliance', members);
  const ranks = () => ask('/alliance/members/list', {}).members.map(({ members }) => members.length);
  for (const rank of [99, 4, 1]) {
    seat({ rank });
    assert.equal(ask('/alliance/info/my').alliance.my.rank, rank);
    assert.ok(
      ranks().every(count => count > 0),
      `${rank}: ${ranks()}`,
    );
    assert.equal(ranks()[0], 1);
  }
  seat({ rank: MemberRank.rank_leader, full: false });
  assert.deepEqual(ranks(), [1, 0, 0, 0, 0]);
  seat({ rank: MemberRank.rank_3, full: false });
  assert.deepEqual([ranks(), ask('/alliance/gift/list').gifts], [[1, 0, 1, 0, 0], []]);
  seat({ rank: 0 });
  assert.deepEqual([kingdom.allianceId, ask('/alliance/info/my')], ['', 'not_in_alliance']);
});

test('all neighbours have a place, also members of alliances that are older than the map', t => {
  const { game, kingdom } = guest(t);
  callHook(game, 'alliance', { rank: MemberRank.rank_2, full: false });
  assert.deepEqual(
    [...kingdom.world.neighbours.values()].filter(one => !kingdom.world.ensureMapAndGetCastleLoc(one)),
    [],
  );
});
