'use strict';
// Research, shop, buildings and fields of an alliance.
const test = require('node:test');
const assert = require('node:assert/strict');
const {
  ResourceCode,
  FoCode,
  TroopCode,
  MarchType,
  ReddotIdx,
  MemberRank,
  AllowType,
  ResearchStatus,
  TaskCode,
} = require('../../server/content/codes');
const guest = require('./guest');
const { isAllianceResource } = require('../../server/state/map_codes');
const { tables } = require('../../server/state/tables');
const { updatedResearchStoreAndShop } = require('../../server/alliance/alliance_research');
const sites = require('../../server/alliance/alliance_buildings');

const BREAD = 30201003; // a research that every alliance can start

function playing(t, isLeader) {
  const { game, kingdom, ask, advance } = guest(t, { clock: '2026-05-01T12:00:00Z' });
  if (isLeader) kingdom.world.createAlliance(kingdom, { tag: 'HALL', name: 'HallBuilders' });
  else kingdom.world.joinAlliance(kingdom, kingdom.world.findOpenAlliance()._id, 2);
  return { game, kingdom, ask, advance };
}

test('donations cost resources, are refilled over time, and advance the research', t => {
  const { kingdom, ask, advance } = playing(t, true);
  t.mock.method(Math, 'random', () => 0.9); // without a random bonus
  assert.equal(ask('/alliance/research/donateAll', { code: BREAD }), 'insufficient_resources');
  assert.deepEqual(kingdom.resources, [5000, 5000, 5000, 5000]);
  kingdom.resources = [1e6, 1e6, 1e6, 1e6];
  const { needs } = ask('/alliance/research/info', { researchCode: BREAD });
  const [{ code, amount }] = needs.items;
  assert.equal(ask('/alliance/research/donateAll', { code: BREAD }).gainRP, 200);
  assert.equal(kingdom.alliancePoint, 600);
  assert.equal(kingdom.resources[code - ResourceCode.food], 1e6 - 20 * amount);
  assert.equal(ask('/alliance/research/donate', { code: BREAD, method: 0 }), 'no_donation');
  advance(1800);
  assert.equal(kingdom.reddots[ReddotIdx.alliance_donate], 1, 'it calls him before he looks');
  assert.equal(ask('/alliance/research/list').numDonation, 1);
  advance(600);
  assert.equal(ask('/alliance/research/list').numDonation, 2);
  while (ask('/alliance/research/info', { researchCode: BREAD }).status === ResearchStatus.can_donation) {
    advance(24000);
    ask('/alliance/research/donateAll', { code: BREAD });
  }
  const health = () => kingdom.totalBoosts.find(([ability]) => ability === 65)?.[2] || 0;
  assert.equal(health(), 0);
  advance(ask('/alliance/research/list').task.time + 1);
  assert.equal(ask('/alliance/research/info', { researchCode: BREAD }).level, 2);
  assert.ok(health() > 0, 'members are better at it');
  assert.equal(ask('/alliance/research/donate', { code: 30201006 }), 'not_enough_condition');
});

test('donating all is refused without enough resources for every donation', t => {
  const { kingdom, ask } = playing(t, true);
  t.mock.method(Math, 'random', () => 0);
  const { needs, numDonation } = ask('/alliance/research/info', { researchCode: BREAD });
  const all = numDonation * needs.items[0].amount;
  const giveAll = has => {
    kingdom.resources = [has, has, has, has];
    return ask('/alliance/research/donateAll', { code: BREAD });
  };
  assert.equal(giveAll(all - 1), 'insufficient_resources');
  assert.equal(giveAll(all).result, true);
});

test('a research that waits for another one takes no donations', t => {
  const { ask } = playing(t);
  const locked = ask('/alliance/research/list').researches.filter(
    ({ code }) =>
      ask('/alliance/research/info', { researchCode: code }).status === ResearchStatus.not_enough_condition,
  );
  assert.ok(locked.length);
  assert.ok(locked.every(({ point }) => !point));
});

test('each donation for crystals costs more than the last, up to a hundred', t => {
  const { kingdom, ask } = playing(t, true);
  t.mock.method(Math, 'random', () => 0.9); // a random bonus would complete the research
  kingdom.crystal = 1e4;
  const costs = Array.from({ length: 12 }, () => {
    const before = kingdom.crystal;
    ask('/alliance/research/donate', { code: BREAD, method: 1 });
    return before - kingdom.crystal;
  });
  assert.deepEqual(costs, [10, 20, 30, 40, 50, 60, 70, 80, 90, 100, 100, 100]);
});

test('a research with all its points waits until no other one is running', t => {
  const { kingdom, game, ask, advance } = playing(t, true);
  const estate = updatedResearchStoreAndShop(kingdom.world.allianceOf(kingdom), game);
  const [first, second] = [BREAD, 30201001];
  for (const code of [first, second]) estate.addPointsAndStartIfFunded(code, 1e6);
  const learning = () => ask('/alliance/research/list').task?.param.current.code;
  assert.equal(learning(), first);
  advance(ask('/alliance/research/list').task.time + 1);
  assert.equal(learning(), second);
});

test('donations end when a research has all its points', t => {
  const { kingdom, ask } = playing(t, true);
  t.mock.method(Math, 'random', () => 0.9);
  kingdom.resources = [1e6, 1e6, 1e6, 1e6];
  const { needs } = ask('/alliance/research/info', { researchCode: BREAD });
  const estate = updatedResearchStoreAndShop(kingdom.world.allianceOf(kingdom), kingdom.game);
  estate.addPointsAndStartIfFunded(BREAD, needs.rp - 15);
  const given = ask('/alliance/research/donateAll', { code: BREAD });
  const { numDonation, task } = ask('/alliance/research/list');
  assert.deepEqual([given.gainRP, numDonation, task.param.current.code], [20, 18, BREAD]);
  const [{ code, amount }] = needs.items;
  assert.equal(kingdom.resources[code - ResourceCode.food], 1e6 - 2 * amount);
});

test('members buy in the alliance shop for points, and only leaders restock it', t => {
  const { kingdom, ask } = playing(t, false);
  const {
    allianceShopItems: [{ code, amount, ap_2: price }],
  } = ask('/alliance/shop/list');
  assert.equal(ask('/alliance/shop/buy', { code, amount: 1 }), 'not_enough_ap');
  kingdom.alliancePoint = price * 100;
  for (const [many, refused] of [
    [amount + 1, 'few_left'],
    [0, 'wrong_amount'],
    [-3, 'wrong_amount'],
    [0.5, 'wrong_amount'],
  ])
    assert.equal(ask('/alliance/shop/buy', { code, amount: many }), refused);
  ask('/alliance/shop/buy', { code, amount });
  assert.deepEqual([kingdom.count(code), kingdom.alliancePoint], [amount, price * (100 - amount)]);
  assert.ok(!ask('/alliance/shop/list').allianceShopItems.some(item => item.code === code));
  for (const [path, json] of [
    ['/alliance/shop/supply/list'],
    ['/alliance/shop/supply', { code, amount: 1 }],
    ['/alliance/building/build', { code, loc: kingdom.loc }],
    ['/alliance/research/recommend', { researchCode: code }],
  ])
    assert.equal(ask(path, json), 'no_alliance_auth');
  kingdom.rank = MemberRank.rank_4;
  const supplies = () => ask('/alliance/shop/supply/list').ap;
  const [before, { ap_1: cost }] = [supplies(), ask('/alliance/shop/supply/list').items[0]];
  ask('/alliance/shop/supply', { code: ask('/alliance/shop/supply/list').items[0].code, amount: 3 });
  assert.equal(before - supplies(), 3 * cost);
});

test('a neighbour who leads restocks the alliance shop on Monday', t => {
  const { kingdom, ask, advance } = playing(t, false);
  const wares = () => ask('/alliance/shop/list').allianceShopItems;
  const [{ code, amount }, ...others] = wares();
  kingdom.alliancePoint = 1e6;
  ask('/alliance/shop/buy', { code, amount });
  advance(2 * 86400); // until Sunday
  assert.deepEqual(wares(), others);
  advance(86400);
  assert.deepEqual(wares().find(ware => ware.code === code)?.amount, amount);
});

test('neighbours donate three times an hour, however often the list is queried', t => {
  const { game, kingdom } = playing(t, false);
  const { members } = kingdom.world.allianceOf(kingdom);
  const supplies = () => updatedResearchStoreAndShop(kingdom.world.allianceOf(kingdom), game).supplies;
  const before = supplies();
  for (let i = 0; i < 60; i++) {
    game.clock += 60 * 1000;
    supplies();
  }
  assert.equal(supplies() - before, 10 * 3 * members.filter(({ isNeighbour }) => isNeighbour).length);
});

test('a neighbour who leads chooses the next research', t => {
  const { game, kingdom, ask, advance } = playing(t);
  const levels = () =>
    [...updatedResearchStoreAndShop(kingdom.world.allianceOf(kingdom), game).researches.values()].reduce(
      (sum, { level }) => sum + level,
      0,
    );
  const learned = [1, 2, 3].map(() => {
    for (let day = 0; day < 7; day++) {
      advance(86400);
      ask('/alliance/research/list');
    }
    return levels();
  });
  assert.ok(learned[0] < learned[1] && learned[1] < learned[2], String(learned));
});

test('donations of neighbours are enough for one research after the other while nobody is online', t => {
  const { ask, advance } = playing(t);
  advance(10 * 86400);
  assert.ok(ask('/alliance/research/list').task.param.next.length > 3);
});

test('research continues if a player who leads recommends none', t => {
  const { game, kingdom, advance } = playing(t, true);
  const { world } = kingdom;
  const loners = [...world.neighbours.values()].filter(({ allianceId }) => !allianceId);
  for (const friend of loners.slice(0, 10)) world.joinAlliance(friend, kingdom.allianceId);
  const learned = () =>
    updatedResearchStoreAndShop(world.allianceOf(kingdom), game).completedLevelRows().length;
  assert.equal(learned(), 0);
  advance(86400);
  learned(); // completes the research of a day
  advance(3600);
  assert.ok(learned() > 1);
});

test('the red dot for donations goes out when all research is complete', t => {
  const { game, kingdom, ask } = playing(t);
  const { researches } = updatedResearchStoreAndShop(kingdom.world.allianceOf(kingdom), game);
  const dot = () => ask('/alliance/research/list') && kingdom.reddots[ReddotIdx.alliance_donate];
  assert.equal(dot(), 20);
  for (const { code, level } of tables.alliance_research)
    if (!(researches.get(code)?.level > level)) researches.set(code, { code, level, point: 0 });
  assert.equal(dot(), 0);
});

test('a new alliance gets new applicants and candidates the next day', t => {
  const { kingdom, ask, advance } = playing(t, true);
  const callAll = () => {
    const { requestList } = ask('/alliance/request/list');
    for (const { _id } of requestList) ask('/alliance/request/accept', { kingdomId: _id });
    for (const { _id } of ask('/alliance/invite/list').inviteList)
      ask('/alliance/invite', { kingdomId: _id });
    advance(3600);
    return requestList.length;
  };
  assert.deepEqual([callAll(), callAll()], [3, 0]);
  advance(86400);
  assert.equal(callAll(), 3);
  assert.ok(kingdom.world.allianceOf(kingdom).members.length > 14);
});

test('applicants and candidates change daily, also after refusals', t => {
  const { ask, advance } = playing(t, true);
  const lists = () =>
    [ask('/alliance/request/list').requestList, ask('/alliance/invite/list').inviteList].map(list =>
      list.map(({ _id }) => _id),
    );
  const [[welcome, refused, ...unread], [friend, ...strangers]] = lists();
  ask('/alliance/request/accept', { kingdomId: welcome });
  ask('/alliance/request/deny', { kingdomId: refused });
  ask('/alliance/invite', { kingdomId: friend });
  advance(3600);
  assert.deepEqual(lists(), [unread, strangers]);
  advance(86400);
  const [requests, candidates] = lists();
  assert.deepEqual([requests.length, candidates.length], [3, 8]);
  assert.equal(new Set([...requests, ...candidates, ...unread, ...strangers]).size, 11, 'they still hope');
});

test('a new member starts without donations', t => {
  const { game, kingdom } = playing(t, true);
  const { world } = kingdom;
  const alliance = world.allianceOf(kingdom);
  const supplies = () => updatedResearchStoreAndShop(alliance, game).supplies;
  const before = supplies();
  game.clock += 86400 * 1000;
  supplies();
  world.joinAlliance(
    [...world.neighbours.values()].find(({ allianceId }) => !allianceId),
    alliance._id,
    1,
  );
  assert.equal(supplies(), before);
});

test('a building of the alliance needs a free place, costs its resources once, and takes its time', t => {
  const { kingdom, ask, advance } = playing(t, true);
  const { land } = kingdom.world;
  const loc = land.findPlace(kingdom.loc[1], kingdom.loc[2], FoCode.alliance_building_1);
  assert.equal(
    ask('/alliance/building/build', { code: FoCode.alliance_building_1, loc: kingdom.loc }),
    'cant_build',
  );
  assert.equal(
    ask('/alliance/building/build', { code: FoCode.alliance_building_1, loc: [1, 2047, 5] }),
    'cant_build',
  );
  ask('/alliance/building/build', { code: FoCode.alliance_building_1, loc });
  assert.deepEqual(ask('/alliance/building/list').alliance_resources, [0, 0, 0, 0]);
  assert.equal(
    ask('/alliance/building/build', {
      code: FoCode.alliance_building_1,
      loc: land.findPlace(loc[1] + 9, loc[2], FoCode.alliance_building_1),
    }),
    'has_building',
  );
  assert.equal(
    ask('/alliance/building/build', {
      code: FoCode.alliance_building_2,
      loc: land.findPlace(loc[1] + 9, loc[2], FoCode.alliance_building_2),
    }),
    'poor_alliance',
  );
  const [{ building }] = ask('/alliance/building/list').buildings;
  assert.equal(building.status, 0);
  advance(building.buildTask.time + 1);
  assert.equal(ask('/alliance/building/list').buildings[0].building.status, 1);
  const speed = () => kingdom.totalBoosts.find(([ability]) => ability === 68)?.[2];
  assert.equal(speed(), 0.1, 'troops are faster on its land');
  const heard = t.mock.method(kingdom, 'push', () => {});
  sites.setOnFire(land, land.object(building._id));
  assert.ok(heard.mock.calls.some(({ arguments: [event] }) => event === '/alliance/building/update'));
  heard.mock.restore();
  assert.equal(speed(), 0.1, 'its window promises that, burning or not');
  ask('/alliance/building/destroy', { buildingId: building._id });
  assert.equal(speed(), undefined);
  assert.equal(land.objectAt(loc[1], loc[2]), undefined);
});

test('an alliance may build on cells that are reserved for new players', t => {
  const { kingdom, ask } = playing(t, true);
  const { land } = kingdom.world;
  const next = () => land.findPlayerPlace('fo-newcomer');
  const loc = next();
  assert.equal(land.objectAt(loc[1], loc[2]), undefined);
  assert.ok(ask('/alliance/building/build', { code: FoCode.alliance_building_3, loc }).result);
  assert.notDeepEqual(next(), loc, 'they come elsewhere now');
});

test('neighbours guard the buildings of an alliance that a player has founded', t => {
  const { kingdom, ask } = playing(t, true);
  const { world } = kingdom;
  const loc = world.land.findPlace(...kingdom.loc.slice(1), FoCode.alliance_building_1);
  ask('/alliance/building/build', { code: FoCode.alliance_building_1, loc });
  const { _id: foId } = world.land.objectAt(loc[1], loc[2]);
  const guards = () => ask('/field/building/supports', { foId }).troops.length;
  assert.equal(guards(), 0, 'he has no friends yet');
  const loners = [...world.neighbours.values()].filter(({ allianceId }) => !allianceId);
  for (const friend of loners.slice(0, 6)) world.joinAlliance(friend, kingdom.allianceId);
  assert.ok(guards() > 0);
});

test('troops at a construction site see its progress, and guard it afterwards', t => {
  const { kingdom, ask, advance } = playing(t, true);
  const code = FoCode.alliance_building_1;
  ask('/alliance/building/build', { code, loc: kingdom.world.land.findPlace(...kingdom.loc.slice(1), code) });
  const [{ building }] = ask('/alliance/building/list').buildings;
  kingdom.changeTroopCount(TroopCode.militia, 100);
  ask('/field/march/start', {
    marchType: MarchType.support,
    toLoc: building.loc,
    marchTroops: [{ code: TroopCode.militia, amount: 50 }],
  });
  const { expectedEnded, time } = building.buildTask;
  advance(300);
  const task = () =>
    kingdom.fieldTasks.map(({ code, expectedEnded, time }) => [code, expectedEnded, time])[0];
  assert.deepEqual(task(), [TaskCode.build_alliance_building, expectedEnded, time]);
  advance(time);
  assert.equal(task()[0], TaskCode.support);
});

test("members gather at the alliance's field, which is renewed each day", t => {
  const { kingdom, ask, advance } = playing(t, true);
  const { land } = kingdom.world;
  const own = () =>
    [...land.objects.values()].filter(
      ({ code, occupied }) => isAllianceResource({ code }) && occupied.allianceId === kingdom.allianceId,
    );
  const store = () => ask('/alliance/building/list').alliance_resources.reduce((sum, amount) => sum + amount);
  ask('/alliance/building/build', {
    code: FoCode.alliance_building_3,
    loc: land.findPlace(...kingdom.loc.slice(1), FoCode.alliance_building_3),
  });
  assert.deepEqual(own(), []);
  const { buildings } = ask('/alliance/building/list');
  advance(buildings.find(({ code }) => code === FoCode.alliance_building_3).building.buildTask.time + 1);
  const [crop] = own();
  kingdom.changeTroopCount(TroopCode.militia, 100);
  const before = store();
  const { mo } = ask('/field/march/start', {
    toLoc: crop.loc,
    marchType: MarchType.gather,
    marchTroops: [{ code: TroopCode.militia, amount: 100 }],
  });
  advance(mo.time + 60);
  const [there, had] = [crop.param.value, store()];
  ask('/field/march/return', { moId: mo._id });
  assert.ok(had >= before);
  const taken = there - crop.param.value;
  assert.deepEqual([taken > 0, store() - had], [true, taken], 'the alliance has its share');
  advance(86400);
  assert.equal(own().length, 1);
  assert.notEqual(own()[0], crop);
  ask('/alliance/building/destroy', {
    buildingId: buildings.find(({ code }) => code === FoCode.alliance_building_3).building._id,
  });
  advance(86400);
  assert.deepEqual(own(), []);
});

test('a new flag shows on all objects of an alliance, and dissolving it removes them', t => {
  const { game, kingdom, ask, advance } = playing(t, true);
  const { land } = kingdom.world;
  const loc = land.findPlace(kingdom.loc[1] + 8, kingdom.loc[2], FoCode.alliance_building_1);
  const picture = Buffer.from('\x89PNG of our own', 'latin1');
  ask('/alliance/building/build', { code: FoCode.alliance_building_1, loc });
  kingdom.crystal = 99;
  ask('/alliance/change/flag', { backShape: 2, patternShape: 0, image: picture.toString('base64') });
  assert.equal(game.flags.size, 0, 'not paid');
  kingdom.crystal = 200;
  ask('/alliance/change/flag', { backShape: 2, patternShape: 0, image: picture.toString('base64') });
  assert.deepEqual(game.flags.get(kingdom.allianceId), picture);
  ask('/alliance/change/tag', { tag: 'NEWS' });
  assert.equal(land.objectAt(...loc.slice(1)).occupied.allianceTag, 'NEWS');
  kingdom.changeTroopCount(TroopCode.militia, 100);
  const { mo } = ask('/field/march/start', {
    toLoc: loc,
    marchType: MarchType.support,
    marchTroops: [{ code: TroopCode.militia, amount: 10 }],
  });
  advance(mo.time + 1);
  ask('/alliance/destroy');
  assert.equal(land.objectAt(...loc.slice(1)), undefined);
  advance(mo.time + 1);
  assert.deepEqual(kingdom.marches(), [], 'its guards are home');
});

test('invited neighbours join, and alliances with applications reply', t => {
  const { kingdom, ask, advance } = playing(t, true);
  const { world } = kingdom;
  const [first, second] = ask('/alliance/invite/list').inviteList.map(({ _id }) => _id);
  for (const kingdomId of [first, second]) ask('/alliance/invite', { kingdomId });
  ask('/alliance/invite/cancel', { kingdomId: second });
  advance(61);
  assert.deepEqual(
    [first, second].map(id => world.findPersonInAnyWorld(id).allianceId),
    [kingdom.allianceId, ''],
  );
  const alliance = world.allianceOf(kingdom);
  for (const one of world.neighbours.values())
    if (!world.isFull(alliance) && one._id !== second) world.joinAlliance(one, alliance._id);
  assert.equal(ask('/alliance/invite', { kingdomId: second }), 'full_alliance');
  world.leaveAlliance(kingdom);
  const strict = [...world.alliances.values()].find(
    ({ allowType, members }) => allowType === AllowType.request && members.length < 20,
  );
  assert.equal(ask('/alliance/join', { allianceId: strict._id }).alliance, undefined);
  advance(61);
  assert.equal(kingdom.allianceId, strict._id);
});
