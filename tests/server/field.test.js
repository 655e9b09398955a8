'use strict';
// The watchtower, invasions, attack skills and moves between worlds.
const test = require('node:test');
const assert = require('node:assert/strict');
const { isMonster } = require('../../server/state/map_codes');
const {
  FoCode,
  MarchType,
  MailType,
  TroopCode,
  ItemCode,
  EventMastCode,
  A_SkillCode,
  FireType,
  ResourceCode,
} = require('../../server/content/codes');
const { sendVisitor } = require('../../server/march/visitors');
const { hospitalizeAndGetLosses } = require('../../server/kingdom/hospital');
const { setOnFire, defenceStrength } = require('../../server/march/castles');
const walls = require('../../server/march/walls');
const { removeAndRespawn } = require('../../server/march/renewal');
const { troopsAtHome, strengthOf } = require('../../server/march/armies');
const guest = require('./guest');
const { CommonWorld } = require('../../server/contest/common_world');
const { distance } = require('../../server/state/land');
const { currentWeekNumber } = require('../../server/quest/action_counts');

test('a search of the watchtower mails the objects within its reach', t => {
  const { kingdom, ask, advance } = guest(t, { clock: '2026-01-01T00:00:00Z' });
  const [, x, y] = kingdom.loc;
  assert.equal(ask('/kingdom/watchtower/search', { searchType: 1, level: 6 }), 'not_enough_building');
  assert.equal(ask('/kingdom/watchtower/search', { searchType: 1, level: -1 }), 'not_enough_building');
  const { land } = kingdom;
  const [, farX, farY] = land.findPlace(x + 60, y, FoCode.monster_1);
  land.upsert(land.createWithoutPush(FoCode.monster_1, farX, farY, { level: 30, param: { value: 1 } }));
  const strength = strengthOf(kingdom, kingdom.troopList());
  const { newTask } = ask('/kingdom/watchtower/search', { searchType: 1, level: 0 });
  assert.deepEqual(newTask.param, { searchType: 1, level: 0 });
  assert.equal(ask('/kingdom/watchtower/search', { searchType: 0, level: 0 }), 'full_task');
  advance(newTask.time);
  const [
    {
      type,
      param: [{ objects }],
    },
  ] = kingdom.mails;
  assert.equal(type, 34);
  assert.ok(
    objects.length > 3 &&
      objects.every(fo => isMonster(fo) && Math.hypot(fo.loc[1] - x, fo.loc[2] - y) <= 32),
  );
  assert.ok(
    objects.every(({ loc: [, at, on] }) => land.objectAt(at, on).param.value < strength),
    'he can beat them',
  );
  kingdom.buildingAt(3).level = 4;
  kingdom.refreshStats();
  advance(ask('/kingdom/watchtower/search', { searchType: 1, level: 1 }).newTask.time);
  assert.ok(kingdom.mails[0].param[0].objects.length > objects.length, 'who is away longer finds more');
});

test('longer searches find better objects, also in zones that nobody has opened', t => {
  const { kingdom, land, ask, advance } = guest(t, { clock: '2026-01-01T00:00:00Z' });
  const known = new Set(land.zones.keys());
  kingdom.buildingAt(3).level = 25;
  kingdom.refreshStats();
  advance(ask('/kingdom/watchtower/search', { searchType: 0, level: 6 }).newTask.time);
  const [{ objects }] = kingdom.mails[0].param;
  assert.deepEqual([...new Set(objects.map(({ level }) => level))], [10]);
  assert.ok(objects.some(({ loc }) => !known.has(land.zoneOf(loc))));
});

test('only a leader can start an invasion, whose waves attack his alliance', t => {
  const { kingdom, land, ask, advance } = guest(t, { clock: '2026-01-01T00:00:00Z' });
  const [fortress, other] = [...land.objects.values()].filter(({ code }) => code === FoCode.monster_fortress);
  const start = fo => ask('/field/monsterinvade/start', { fromId: fo._id, toLoc: fo.loc, difficulty: 1 });
  const info = ask('/field/march/info', { fromId: kingdom.fieldObjectId, toLoc: fortress.loc });
  assert.equal(info.fo._id, fortress._id); // the query of its window
  assert.equal(start(fortress), 'not_in_alliance');
  kingdom.world.joinAlliance(kingdom, kingdom.world.findOpenAlliance()._id);
  assert.equal(start(fortress), 'not_leader');
  kingdom.world.leaveAlliance(kingdom);
  kingdom.world.createAlliance(kingdom, { tag: 'NEW', name: 'Newcomers' });
  assert.equal(typeof start(fortress), 'object');
  assert.deepEqual([fortress.param.status, fortress.param.wave, fortress.param.maxWave], [1, 1, 5]);
  const horde = () =>
    [...land.marches.values()].find(
      ({ marchType, targetKingdomId }) =>
        marchType === MarchType.monster_invade && targetKingdomId === kingdom._id,
    ).troops;
  assert.ok(horde().length > 1 && horde().every(isMonster));
  assert.equal(ask('/alarm/list').alarms[0].param.wave, 1, 'he is warned');
  assert.equal(start(fortress), 'already_started_fortress');
  assert.equal(start(other), 'already_started_alliance');
  advance(3001);
  assert.equal(fortress.param.status, 0);
  assert.ok(![...land.marches.values()].some(({ marchType }) => marchType === MarchType.monster_invade));
  assert.equal(start(fortress), 'cooltime');
  const read = kingdom.mails.filter(({ type }) => [3, 20, 35].includes(type)).reverse();
  const won = read.filter(({ subject }) => subject.battleResult).length;
  assert.deepEqual(
    read.map(({ type, subject }) => subject.wave || type),
    [3, 1, 2, 3, 4, 5, 20],
  );
  assert.equal(read.at(-1).param[0].wave, won);
  assert.ok(won > 0 && won < 5, `${won}: first they are few, then too many for a young kingdom`);
  assert.deepEqual(
    [kingdom.actionCounts.victory, kingdom.actionCounts.defeat],
    [won, 5 - won],
    'in his statistics',
  );
});

test('prizes for invasions are limited per week', t => {
  const { kingdom, land, ask, advance } = guest(t, { clock: '2026-01-05T00:00:00Z' }); // a Monday
  const fortresses = [...land.objects.values()].filter(({ code }) => code === FoCode.monster_fortress);
  const start = i => ask('/field/monsterinvade/start', { fromId: fortresses[i]._id, difficulty: 3 });
  const gifts = () =>
    kingdom.mails
      .filter(({ type }) => type === MailType.system_monster_invade_result)
      .flatMap(({ param: [, gift] }) => gift?.items || []);
  kingdom.changeTroopCount(TroopCode.valkyrie, 60000);
  const won = i => {
    if (!kingdom.allianceId) ask('/alliance/create', { tag: `NEW${i}`, name: `Newcomers${i}` });
    const answer = start(i);
    if (typeof answer === 'string') return answer;
    advance(2 * 3600);
    return gifts().reduce((sum, { amount }) => sum + amount, 0);
  };
  assert.deepEqual([won(0), won(1)], [9, 'already_done']);
  ask('/alliance/destroy');
  assert.equal(won(2), 'already_done', 'in a new alliance, too');
  advance(7 * 86400);
  kingdom.invasions = { turn: currentWeekNumber(kingdom.game), prizes: 5, points: 0 };
  assert.equal(won(0), 18, 'each wave that he beats, though some of the week have come already');
});

test('harder invasions need more troops and bring more', t => {
  const SPEAR = TroopCode.militia;
  const [GOLD, PLATINUM] = [ItemCode.gold_chest, ItemCode.platinum_chest];
  for (const [soldiers, difficulty, waves, prize] of [
    [800, 1, 5, [GOLD, 5]],
    [800, 2, 1, [GOLD, 2]],
    [20000, 2, 7, [GOLD, 14]],
    [20000, 3, 2, [PLATINUM, 2]],
    [400000, 3, 9, [PLATINUM, 9]],
  ]) {
    const { kingdom, land, ask, advance } = guest(t, { clock: '2026-01-05T00:00:00Z' });
    kingdom.world.createAlliance(kingdom, { tag: 'NEW', name: 'Newcomers' });
    kingdom.changeTroopCount(SPEAR, soldiers);
    const fortress = [...land.objects.values()].find(({ code }) => code === FoCode.monster_fortress);
    ask('/field/monsterinvade/start', { fromId: fortress._id, difficulty });
    advance(2 * 3600);
    const [{ monster }, { battleResult }] = kingdom.mails.find(
      ({ type, subject }) => type === MailType.report_monster_invade_battle && subject.battleResult,
    ).param;
    assert.equal(battleResult.deltaPower[0], monster.power, 'a wave that has fallen has lost all its power');
    const [result, gift] = kingdom.mails.find(
      ({ type }) => type === MailType.system_monster_invade_result,
    ).param;
    const [{ code, amount } = {}] = gift?.items || [];
    assert.deepEqual([result.wave, code && [code, amount]], [waves, prize], `${soldiers}, ${difficulty}`);
    const { _id: rootEventId } = ask('/event/list').events.find(
      ({ mastCode }) => mastCode === EventMastCode.monster_invade,
    );
    const { myRanking } = ask('/event/ranking', { rootEventId, idx: 0, type: 1 });
    assert.equal(myRanking.point, result.point, 'and the event counts them');
  }
});

test('an invasion from a distant fortress ends when the last monsters have arrived', t => {
  const { kingdom, land, ask, advance } = guest(t, { clock: '2026-01-05T00:00:00Z' });
  kingdom.world.createAlliance(kingdom, { tag: 'NEW', name: 'Newcomers' });
  const near = [...land.objects.values()].find(({ code }) => code === FoCode.monster_fortress);
  const [, x, y] = kingdom.loc;
  const far = land.upsert({ ...near, _id: 'far', loc: land.findPlace(x + 900, y, near.code) });
  ask('/field/monsterinvade/start', { fromId: far._id, difficulty: 1 });
  advance(2 * 3600);
  const letters = kingdom.mails.filter(({ type }) => [20, 35].includes(type)).reverse();
  assert.deepEqual(
    letters.map(({ subject }) => subject.wave),
    [1, 2, 3, 4, 5, undefined],
  );
  const won = letters.filter(({ subject }) => subject.battleResult).length;
  assert.deepEqual([letters.at(-1).param[0].wave, far.param.status], [won, 0]);
});

test('a neighbour who leads starts one invasion a week for players who can withstand it', t => {
  const { kingdom, land, ask, advance } = guest(t, { clock: '2026-01-01T00:00:00Z' });
  const [called, over] = [3, 20].map(code => () => kingdom.mails.filter(({ type }) => type === code).length);
  const play = minutes => {
    for (let i = 0; i < minutes; i += 4) {
      ask('/kingdom/enter');
      advance(240);
    }
  };
  kingdom.world.joinAlliance(kingdom, kingdom.world.findOpenAlliance()._id);
  kingdom.changeTroopCount(TroopCode.knight, 200); // about as strong as the last wave
  play(40);
  assert.equal(called() + over(), 0, 'he is too weak yet');
  const best = [{ code: TroopCode.destroyer, amount: 450 }];
  kingdom.changeTroopCount(best[0].code, best[0].amount);
  const [field] = [...land.objects.values()]
    .filter(({ code, level, occupied }) => code === FoCode.mine_food && level > 1 && !occupied?.id)
    .sort((a, b) => distance(a.loc, kingdom.loc) - distance(b.loc, kingdom.loc));
  const { mo } = ask('/field/march/start', {
    toLoc: field.loc,
    marchType: MarchType.gather,
    marchTroops: best,
  });
  play(20);
  assert.equal(called() + over(), 0, 'his army gathers');
  ask('/field/march/return', { moId: mo._id });
  play(120);
  assert.deepEqual([called(), over()], [1, 1]);
  advance(7 * 86400);
  play(40);
  assert.equal(called() + over(), 3);
});

test('monsters spare shielded, moved and absent castles, and the alarm ends', t => {
  const { game, kingdom, land, ask, advance } = guest(t, { clock: '2026-01-01T00:00:00Z' });
  const friend = game.addUserWithKingdom('guest', 'two').kingdom;
  const alliance = kingdom.world.createAlliance(kingdom, { tag: 'NEW', name: 'Newcomers' });
  kingdom.world.joinAlliance(friend, alliance._id);
  const shielded = game.addUserWithKingdom('guest', 'three').kingdom;
  kingdom.world.joinAlliance(shielded, alliance._id);
  shielded.give(ItemCode.kingdom_shield_8h, 1);
  game.handleRequest(
    '/item/use',
    { code: ItemCode.kingdom_shield_8h, amount: 1 },
    game.replaceSession(shielded.user).token,
  );
  const alarms = new Map();
  game.push = (to, channel, event, { count }) => event === '/alarm/update' && alarms.set(to, count.attack);
  const soldiers = [kingdom, friend].map(one => one.troopList());
  const fortress = [...land.objects.values()].find(({ code }) => code === FoCode.monster_fortress);
  ask('/field/monsterinvade/start', { fromId: fortress._id, difficulty: 1 });
  assert.deepEqual(
    [kingdom, friend, shielded].map(one => alarms.get(one)),
    [1, 1, undefined],
  );

  kingdom.loc = land.findPlace(kingdom.loc[1] + 30, kingdom.loc[2], FoCode.kingdom);
  land.upsert(land.castleRecord(kingdom), { teleport: true });
  const war = new CommonWorld(game, 100001, { continents: [1, 2], size: 2000, family: 207 });
  const enemy = [...game.world(2).neighbours.values()][0];
  for (const [i, one] of [friend, enemy].entries()) war.enter(one, [600 + 300 * i, 600]);
  assert.deepEqual([alarms.get(kingdom), alarms.get(friend)], [0, 0]);
  sendVisitor(friend, MarchType.battle);
  assert.equal(alarms.get(friend), 1);
  assert.ok(ask('/alliance/battle/list/v2').battles);
  const monsters = [...land.marches.values()].filter(
    ({ marchType }) => marchType === MarchType.monster_invade,
  );
  advance(Math.max(...monsters.map(({ time }) => time)));
  assert.equal(alarms.get(friend), 1, 'whatever comes to his old home');
  const now = [kingdom, friend].map(one => one.troopList());
  assert.deepEqual(now, soldiers);
  war.leave(friend, true);
  assert.equal(alarms.get(friend), 0);
});

test('supporting troops of offline players take no casualties from monsters', t => {
  const { game, kingdom, land, ask, advance } = guest(t, { clock: '2026-01-01T00:00:00Z' });
  const friend = game.addUserWithKingdom('guest', 'two').kingdom;
  game.isConnected = one => one === kingdom;
  kingdom.world.joinAlliance(
    friend,
    kingdom.world.createAlliance(kingdom, { tag: 'NEW', name: 'Newcomers' })._id,
  );
  friend.changeTroopCount(TroopCode.militia, 100);
  const march = land.marchControl.sendMarch(friend, {
    marchType: MarchType.support,
    target: land.object(`fo-${kingdom._id}`),
    troops: [{ code: TroopCode.militia, amount: 100 }],
    done: 0.999,
  });
  advance(10);
  const fortress = [...land.objects.values()].find(({ code }) => code === FoCode.monster_fortress);
  ask('/field/monsterinvade/start', { fromId: fortress._id, difficulty: 1 });
  advance(3001);
  assert.ok(kingdom.actionCounts.defeat);
  assert.deepEqual(march.troops, [{ code: TroopCode.militia, amount: 100 }]);
});

test('moving to another world takes the item, and refuses members of an alliance', t => {
  const { game, kingdom, land, ask } = guest(t);
  const own = `fo-${kingdom._id}`;
  assert.equal(ask('/kingdom/world/change', { worldId: 3 }), 'insufficient_items');
  kingdom.give(ItemCode.continent_teleport, 1);
  kingdom.world.joinAlliance(kingdom, kingdom.world.findOpenAlliance()._id);
  assert.equal(ask('/kingdom/world/change', { worldId: 3 }), 'leave_alliance');
  ask('/alliance/leave');
  assert.equal(ask('/kingdom/world/change', { worldId: 77 }), 'cant_move');
  const { fo } = ask('/kingdom/world/change', { worldId: 3 });
  assert.equal(fo.loc[0], 3);
  assert.equal(land.object(own), undefined);
  assert.equal(game.world(3).land.objectAt(fo.loc[1], fo.loc[2])._id, own);
  assert.equal(kingdom.count(ItemCode.continent_teleport), 0);
});

test('the list of worlds has the time of the next war, or that of the running one', t => {
  const { game, ask, advance } = guest(t, { clock: '2026-05-01T12:00:00Z' });
  const left = () => (Date.parse(ask('/kingdom/world/list').worlds[1].cvc.next) - game.clock) / 1000;
  const wait = left();
  assert.ok(wait > 0);
  advance(wait);
  const during = left();
  advance(1800);
  assert.deepEqual([during, left()], [0, -1800]);
  advance(1800);
  assert.ok(left() > 0);
});

test('moving for crystals is possible once a week, with the item at any time', t => {
  const { kingdom, ask, advance } = guest(t, { clock: '2026-01-01T00:00:00Z' });
  kingdom.crystal = 20000;
  kingdom.give(ItemCode.continent_teleport, 1);
  const move = worldId => ask('/kingdom/world/immigration', { worldId });
  const rested = () => ask('/kingdom/check/immigration', { worldId: 4 }).condition.limit_time;
  const cheaper = { [ResourceCode.crystal]: 1 };
  assert.equal(ask('/kingdom/world/immigration', { worldId: 2 }, cheaper), 'price_changed');
  assert.equal(kingdom.worldId, 1, 'not for a price that he was not shown');
  assert.equal(move(2).fo.loc[0], 2);
  assert.deepEqual([rested(), move(1)], [false, 'not_enough_condition']);
  assert.equal(ask('/kingdom/world/change', { worldId: 3 }).fo.loc[0], 3);
  advance(7 * 86400 - 1);
  assert.equal(rested(), false);
  advance(1);
  assert.equal(move(4).fo.loc[0], 4);
});

test("cured troops that weren't collected don't prevent a move", t => {
  const { kingdom, ask, advance } = guest(t, { clock: '2026-01-01T00:00:00Z' });
  kingdom.crystal = 20000;
  kingdom.changeTroopCount(TroopCode.militia, 100);
  hospitalizeAndGetLosses(kingdom, [{ code: TroopCode.militia, amount: 100 }], true);
  const move = () => ask('/kingdom/world/immigration', { worldId: 2 });
  assert.equal(move(), 'not_enough_condition');
  advance(86400);
  assert.equal(move().fo.loc[0], 2);
});

test('moving to another world ends alarms about enemies of the old one', t => {
  const { game, kingdom, land, ask } = guest(t);
  const alarms = [];
  game.push = (to, channel, event, data) => event === '/alarm/update' && alarms.push(data.count.attack);
  sendVisitor(kingdom, MarchType.battle);
  kingdom.give(ItemCode.continent_teleport, 1);
  ask('/kingdom/world/change', { worldId: 3 });
  assert.deepEqual(alarms, [1, 0]);
});

test("the falling star damages an enemy's wall, but is refused against allies", t => {
  const { kingdom, land, ask } = guest(t);
  const { neighbours } = kingdom.world;
  kingdom.world.joinAlliance(kingdom, kingdom.world.findOpenAlliance()._id);
  kingdom.skills.set(10035, { level: 1, next: 0, end: 0 });
  const others = [...neighbours.values()].filter(({ look }) => !look.shield);
  const friend = others.find(({ allianceId }) => allianceId === kingdom.allianceId);
  const enemy = others.find(({ allianceId }) => allianceId !== kingdom.allianceId);
  land.upsert(land.castleRecord(Object.assign(enemy, { fireType: FireType.none })));
  for (const [targetId, code] of [
    [friend._id, 'same_side'],
    [kingdom._id, 'same_side'],
    ['nobody', 'no_from_kingdom'],
  ])
    assert.equal(ask('/skill/use', { code: A_SkillCode.meteorStrike, targetId }), code);
  land.upsert(land.castleRecord(Object.assign(enemy, { look: { ...enemy.look, shield: 1 } })));
  assert.equal(ask('/skill/use', { code: A_SkillCode.meteorStrike, targetId: enemy._id }), 'in_shield');
  land.remove(`fo-${enemy._id}`);
  assert.equal(
    ask('/skill/use', { code: A_SkillCode.meteorStrike, targetId: enemy._id }),
    'no_from_kingdom',
    'his castle stands elsewhere',
  );
  land.upsert(land.castleRecord(Object.assign(enemy, { look: { ...enemy.look, shield: 0 } })));
  assert.equal(typeof ask('/skill/use', { code: A_SkillCode.meteorStrike, targetId: enemy._id }), 'object');
  assert.equal(land.object(`fo-${enemy._id}`).fireType, 2);
  assert.deepEqual(
    kingdom.mails[0].subject.kingdoms.map(({ _id }) => _id),
    [kingdom._id, enemy._id],
  );
  assert.equal(
    ask('/skill/use', { code: A_SkillCode.meteorStrike, targetId: enemy._id }),
    'not_cooltime_skill',
  );
});

test('a damaged wall weakens the defence until it is repaired', t => {
  const { game, kingdom, land, ask, advance } = guest(t, { clock: '2026-06-01T12:00:00Z' });
  const enemy = [...kingdom.world.neighbours.values()].find(({ look, level }) => !look.shield && level > 9);
  const strength = () => defenceStrength(land.marchControl, enemy, troopsAtHome(enemy));
  const whole = strength();
  const seen = walls.wallState(game, enemy);
  assert.ok(seen.atkBuf > 0.02 && seen.defBuf > 0.02, 'scouts tell how much it helps');
  kingdom.skills.set(10035, { level: 3, next: 0, end: 0 });
  assert.ok(ask('/skill/use', { code: 10035, targetId: enemy._id }).result);
  const { oldDurability, newDurability } = kingdom.mails[0].param.find(
    ({ type }) => type === 52,
  ).oldDurability;
  assert.equal(oldDurability - newDurability, 2000, 'as the skill says');
  assert.ok(strength() < 0.98 * whole, `${whole}, then ${strength()}`);
  const struck = walls.wallState(game, enemy);
  assert.equal(struck.durability, newDurability, 'what a scout sees');
  assert.ok(struck.defBuf < seen.defBuf);
  advance(3 * 3600);
  assert.equal(walls.wallState(game, enemy).durability, oldDurability);
});

test('lightning hits troops but not the wall, and a new fire burns for its full time', t => {
  const { kingdom, land, ask, advance } = guest(t, { clock: '2026-06-01T12:00:00Z' });
  const { marchControl } = land;
  const [enemy, other] = [...kingdom.world.neighbours.values()].filter(
    ({ look, fireType }) => !look.shield && !fireType,
  );
  const count = () => troopsAtHome(enemy).reduce((sum, { amount }) => sum + amount, 0);
  const before = count();
  kingdom.skills.set(10036, { level: 1, next: 0, end: 0 });
  assert.equal(
    typeof ask('/skill/use', { code: A_SkillCode.HeavensJudgment, targetId: enemy._id }),
    'object',
  );
  assert.ok(Math.abs(before - Math.min(before, 500) - count()) < 20, `${before} ${count()}`);
  assert.ok(kingdom.actionCounts.kill > 0, 'they are beaten as in a battle');
  assert.equal(enemy.fireType, 0);
  setOnFire(marchControl, other);
  advance(40);
  setOnFire(marchControl, other);
  advance(40);
  assert.equal(other.fireType, 2);
  advance(30);
  assert.equal(other.fireType, 0);
});

test('summoned monsters are pushed with the flag that moves the map to them', t => {
  const { game, kingdom, ask } = guest(t);
  const seen = [];
  game.pushToZones = (world, zones, event, { fo, summon }) => {
    if (summon) seen.push(fo.param.caller.kingdomId);
  };
  kingdom.give(ItemCode.hunting_horn, 1);
  ask('/item/use', { code: ItemCode.hunting_horn, amount: 1 });
  assert.deepEqual(seen, Array(3).fill(kingdom._id));
});

test('only monsters that the player can beat are summoned', t => {
  const { game, kingdom, ask } = guest(t);
  const strengths = [];
  game.pushToZones = (world, zones, event, { fo, summon }) => {
    if (summon) strengths.push(fo.param.value);
  };
  const most = strengthOf(kingdom, kingdom.troopList());
  kingdom.give(ResourceCode.crystal, 1e4);
  for (let i = 0; i < 30; i++) ask('/item/buyuse', { code: ItemCode.hunting_horn, amount: 1 });
  assert.equal(strengths.length, 90);
  assert.ok(Math.max(...strengths) < most, `${Math.max(...strengths)} for ${most}`);
});

test('summoned monsters replace the oldest ones above the limit', t => {
  const { kingdom, land, ask } = guest(t);
  land.spawnOnceAndListObjects(land.zoneOf(kingdom.loc));
  const called = () => [...land.objects.values()].filter(({ param }) => param.caller);
  const count = () => land.objects.size;
  const before = count();
  kingdom.give(ResourceCode.crystal, 1e4);
  for (let i = 0; i < 50; i++) ask('/item/buyuse', { code: ItemCode.hunting_horn, amount: 1 });
  assert.ok(called().length > 9 && called().length < 50, `${called().length} stay`);
  for (const beast of called()) removeAndRespawn(land, beast);
  assert.equal(count(), before, 'who has fallen is replaced by nobody');
});

test('a place has one bookmark, which can be removed on its own', t => {
  const { kingdom, ask } = guest(t);
  const mark = (name, y) => ask('/kingdom/bookmark/add', { name, loc: [1, 100, y], mark: 1 });
  mark('Inn', 101);
  mark('Mill', 102);
  mark('Tavern', 101);
  ask('/kingdom/bookmark/remove', { loc: [1, 100, 102] });
  assert.deepEqual(
    kingdom.bookmarks.map(({ name }) => name),
    ['Tavern'],
  );
});
