'use strict';
// Marches, fights, rallies and scouting.
const test = require('node:test');
const assert = require('node:assert/strict');
const {
  BuildingCode,
  FoCode,
  MarchType,
  TroopCode,
  MarchState,
  ItemCode,
  MailType,
  MailModType,
  ReddotIdx,
  MemberRank,
  AbilityCode,
  AbilityType,
  A_SkillCode,
  AllyGiftCode,
  AllianceBuildingStatus,
} = require('../../server/content/codes');
const { damageAndBurnOrDestroy } = require('../../server/alliance/alliance_buildings');
const { sendVisitor } = require('../../server/march/visitors');
const { personalChannel } = require('../../server/social/chat');
const guest = require('./guest');
const { callHook } = require('../../server/testing/test_hooks');
const {
  isMonster,
  isRareMonster,
  isCharm,
  isField,
  isAllianceResource,
  tableRowOf,
} = require('../../server/state/map_codes');
const { emit } = require('../../server/state/events');
const { numberedColumns, findRow, tables } = require('../../server/state/tables');
const rallies = require('../../server/march/rallies');
const { rallyLimit } = require('../../server/march/setting_out');
const { removeAndRespawn } = require('../../server/march/renewal');
const { incomingMarches } = require('../../server/march/alarms');
const { storedResourcesOf } = require('../../server/march/castles');
const { distance } = require('../../server/state/land');

function playing(t, troops = {}) {
  const { game, kingdom, land, ask, advance } = guest(t, { clock: '2026-05-01T12:00:00Z' });
  const told = [];
  game.push = (to, channel, event, data) => told.push({ to: to._id, event, data: structuredClone(data) });
  for (const [code, amount] of Object.entries(troops)) kingdom.changeTroopCount(Number(code), amount);
  return {
    game,
    kingdom,
    land,
    told,
    ask,
    advance,
    near: fits =>
      [...land.objects.values()]
        .filter(fits)
        .sort((a, b) => distance(a.loc, kingdom.loc) - distance(b.loc, kingdom.loc))[0],
    beds: () =>
      kingdom.buildings
        .find(({ code }) => code === BuildingCode.hospital)
        .param.wounded.flat()
        .reduce((sum, { amount }) => sum + amount, 0),
  };
}
const some = (code, amount) => [{ code, amount }];

test("a hunt takes its time and brings the monster's loot home", t => {
  const { kingdom, land, told, ask, advance, near, beds } = playing(t);
  const orc = near(({ code, level }) => code === FoCode.monster_1 && level === 1);
  const { distance: cells, marchType, troops } = ask('/field/march/info', { toLoc: orc.loc });
  assert.deepEqual([marchType, troops], [MarchType.attack_monster, some(TroopCode.militia, 100)]);
  orc.param.value = 900;
  const order = { toLoc: orc.loc, marchType, marchTroops: troops };
  const refusals = [
    [{ marchTroops: [] }, 'no_troops'],
    [{ marchTroops: some(TroopCode.militia, 101) }, 'not_enough_troops'],
    [{ marchTroops: some(TroopCode.militia, -5) }, 'wrong_amount'],
    [{ marchTroops: [...some(TroopCode.militia, 60), ...some(TroopCode.militia, 60)] }, 'wrong_amount'],
    [{ marchType: MarchType.gather }, 'not_exist_fo'],
    [{ toLoc: [1, 3, 4] }, 'not_exist_fo'],
    [{ toLoc: [2, ...orc.loc.slice(1)] }, 'cant_move'],
  ];
  for (const [wrong, code] of refusals) assert.equal(ask('/field/march/start', { ...order, ...wrong }), code);
  const rested = kingdom.actionPoint;
  kingdom.actionPoint = { ...rested, value: 9 };
  assert.equal(ask('/field/march/start', order), 'insufficient_actionpoint');
  kingdom.actionPoint = rested;
  const { mo } = ask('/field/march/start', order);
  const way = Math.floor(cells / 0.22);
  assert.equal(mo.time, way);
  assert.deepEqual(
    [kingdom.troopsAtHome(), kingdom.troopList(), kingdom.actionPoint.value],
    [[], troops, 140],
  );
  assert.equal(ask('/field/march/start', order), 'not_enough_troops');
  assert.equal(
    ask('/kingdom/profile/troops/dismiss', { code: TroopCode.militia, amount: 1 }),
    'not_enough_troops',
  );
  advance(way + 5);
  assert.equal(land.object(orc._id), orc, 'they still fight');
  advance(2);
  assert.notEqual(land.object(orc._id), orc);
  // 900 against 1,050: 26 of 100 fall, of whom 21 are wounded.
  assert.deepEqual(
    [kingdom.troopList(), beds(), kingdom.count(ItemCode.wood_1k)],
    [some(TroopCode.militia, 74), 21, 5],
  );
  advance(way);
  assert.deepEqual(
    [kingdom.troopsAtHome(), kingdom.count(ItemCode.wood_1k), land.marches.has(mo._id), kingdom.fieldTasks],
    [some(TroopCode.militia, 74), 7, false, []],
  );
  assert.ok(kingdom.lord.xp > 0);
  const tasks = told
    .filter(({ event }) => event.startsWith('/task/'))
    .map(({ event, data }) => [event, data.code, data.status]);
  assert.deepEqual(tasks, [
    ['/task/new', 2, 1],
    ['/task/update', 5, 1],
    ['/task/update', 5, 3],
  ]);
});

test('fields and monsters around a castle are never used up by neighbours', t => {
  const { kingdom, land, advance } = playing(t);
  const { marchControl, world } = land;
  const near = fits =>
    [...land.objects.values()].filter(fo => fits(fo) && distance(fo.loc, kingdom.loc) < 20);
  const [goods, beasts] = [
    fo => isField(fo) && !isAllianceResource(fo),
    fo => isMonster(fo) && !isRareMonster(fo),
  ];
  const before = near(beasts).length;
  const neighbour = [...world.neighbours.values()].find(one => marchControl.isUnshieldedNeighbourHere(one));
  for (let visit = 0; visit < 30; visit++) {
    for (const beast of near(beasts)) removeAndRespawn(land, beast);
    for (const target of near(goods))
      marchControl.sendMarch(neighbour, {
        marchType: MarchType.gather,
        target,
        troops: some(TroopCode.militia, 10000),
        work: 60,
      });
    advance(3600);
  }
  const fields = near(goods);
  const full = fields.filter(fo => fo.param.value > tableRowOf(fo).production / 5);
  assert.ok(full.length > fields.length / 2, `${full.length} of ${fields.length} fields`);
  assert.ok(near(beasts).length > before * 0.7, `${near(beasts).length} of ${before} monsters`);
});

test('a monster keeps its damage after a lost attack, and causes heavy casualties', t => {
  const { kingdom, ask, advance, near, beds } = playing(t);
  const beast = near(fo => isMonster(fo) && !isRareMonster(fo) && fo.param.value > 3000);
  const life = beast.param.value;
  ask('/field/march/start', {
    toLoc: beast.loc,
    marchType: MarchType.attack_monster,
    marchTroops: some(TroopCode.militia, 100),
  });
  advance(600);
  assert.equal(beast.param.value, life - 1050);
  assert.deepEqual(
    [kingdom.troopList(), beds(), kingdom.actionCounts.defeat],
    [some(TroopCode.militia, 40), 48, 1],
  );
});

test('the Skybreaker loses one of five shields with each fifth of his health', t => {
  const { kingdom, land, ask, advance } = playing(t);
  const row = tables.field_monster.find(({ code }) => code === FoCode.monster_gargantua);
  const boss = land.spawnMonsterWithoutPush(
    ...land.findRandomPlaceNearby(...kingdom.loc.slice(1), row.code),
    row,
  );
  boss.param.value = row.hp * 0.4 + 1000;
  ask('/field/march/start', {
    toLoc: boss.loc,
    marchType: MarchType.attack_monster,
    marchTroops: some(TroopCode.militia, 100),
  });
  advance(600);
  const { value, shield } = land.object(boss._id).param;
  assert.deepEqual([value, shield], [row.hp * 0.4 - 50, [true, true, false, false, false]]);
});

test('defeated monsters respawn, and maps of older versions are refilled', t => {
  const { kingdom, land } = playing(t);
  const beasts = fits => [...land.objects.values()].filter(fo => isMonster(fo) && fits(fo));
  const kinds = () =>
    beasts(() => true)
      .map(({ code, level }) => `${code}/${level}`)
      .sort();
  const before = kinds();
  for (const beast of beasts(() => true).slice(0, 300)) removeAndRespawn(land, beast);
  assert.deepEqual(kinds(), before);

  const near = (fits, far) =>
    [...land.objects.values()].filter(fo => fits(fo) && distance(fo.loc, kingdom.loc) < far);
  const bosses = () => near(isRareMonster, 60);
  const game = () => near(fo => (isMonster(fo) && !isRareMonster(fo)) || isField(fo), 12);
  for (const { _id } of [...bosses(), ...game()]) land.remove(_id);
  for (let starts = 0; starts < 3; starts++) emit('mapLoaded', land);
  assert.ok(bosses().length > 5 && bosses().length < 20, `${bosses().length}`);
  assert.ok(game().length > 30 && game().length < 90, `${game().length}`);
});

test('Tailwind shortens a march by its value and then has a cooldown', t => {
  const { kingdom, ask, near } = playing(t);
  const tailwind = tables.askill.find(({ ability_1: power }) => power === AbilityCode.march_speedup);
  kingdom.skills.set(tailwind.code, { level: tailwind.level, next: 0, end: 0 });
  const { mo } = ask('/field/march/start', {
    toLoc: near(({ code, occupied }) => code === FoCode.mine_food && !occupied).loc,
    marchType: MarchType.gather,
    marchTroops: some(TroopCode.militia, 100),
  });
  const { time } = mo;
  const { crystal } = kingdom;
  ask('/field/march/boost', { moId: mo._id });
  assert.equal(mo.time, Math.round(time * (1 - tailwind.ability_value_1)));
  assert.equal(kingdom.crystal, crystal);
  ask('/field/march/boost', { moId: mo._id });
  assert.equal(kingdom.crystal, crystal - 100);
});

test('gatherers keep their load when recalled or sped up', t => {
  const { kingdom, land, ask, advance, near } = playing(t, { [TroopCode.stableman]: 50 });
  const field = near(({ code, occupied }) => code === FoCode.mine_food && !occupied);
  const { value } = field.param;
  const load = 100 * findRow('troop', TroopCode.militia).carry;
  const { mo } = ask('/field/march/start', {
    toLoc: field.loc,
    marchType: MarchType.gather,
    marchTroops: some(TroopCode.militia, 100),
  });
  const way = mo.time;
  advance(way / 2);
  assert.deepEqual(ask('/field/march/boost', { moId: mo._id }), { result: true });
  assert.equal(kingdom.crystal, 400);
  advance(way / 4 + 1);
  assert.deepEqual(
    [mo.state, field.occupied.id, field.occupied.targetValue],
    [MarchState.working, kingdom._id, load],
  );
  advance(mo.time / 2);
  const luck = t.mock.getter(land, 'roll', () => () => 0);
  const pieces = () =>
    [...kingdom.items].reduce((sum, [code, n]) => sum + (Math.floor(code / 100000) === 106 ? n : 0), 0);
  const found = pieces();
  ask('/field/march/return', { moId: mo._id });
  luck.mock.restore();
  assert.equal(ask('/field/march/return', { moId: mo._id }), 'gone_home');
  const got = value - field.param.value;
  assert.ok(got > load * 0.45 && got < load * 0.55 && !field.occupied?.id, `${got}`);
  assert.equal(kingdom.resources[0], 5000);
  advance(way);
  assert.deepEqual(
    [kingdom.resources[0], pieces()],
    [5000 + got, found],
    'who leaves early finds no treasure',
  );

  // The way back is as long as the way that was covered.
  const { mo: short } = ask('/field/march/start', {
    toLoc: field.loc,
    marchType: MarchType.gather,
    marchTroops: some(TroopCode.stableman, 50),
  });
  advance(short.time / 4);
  ask('/field/march/return', { moId: short._id });
  advance(short.time / 4 + 1);
  assert.equal(kingdom.marches().length, 0);
});

test('a march is limited in size, with a higher limit against monsters', t => {
  const { game, kingdom, land, ask } = playing(t, { [TroopCode.militia]: 20000 });
  const { marchLimit, marchSize } = ask('/kingdom/profile/troops').troops.info;
  const go = (marchType, { loc }, amount) =>
    ask('/field/march/start', { toLoc: loc, marchType, marchTroops: some(TroopCode.militia, amount) });
  const all = [...land.objects.values()];
  const fields = all.filter(({ code, occupied }) => code === FoCode.mine_food && !occupied);
  const orc = all.find(({ code }) => code === FoCode.monster_1);
  kingdom.addBuff(
    {
      code: 1,
      ability_1: AbilityCode.troops_size_when_monster,
      ability_type_1: AbilityType.plus,
      ability_value_1: 50,
    },
    2,
    {},
    game.now() + 60000,
  );
  const sizes = [1, 50, 51].map(more =>
    go(more > 1 ? MarchType.attack_monster : MarchType.gather, more > 1 ? orc : fields[0], marchSize + more),
  );
  assert.deepEqual(
    sizes.map(reply => reply.result || reply),
    ['exceed_limit_troops', true, 'exceed_limit_troops'],
  );
  for (let i = 1; i < marchLimit; i++)
    assert.ok(go(MarchType.gather, fields[i], 1).mo, `${i + 1} of ${marchLimit}`);
  assert.equal(go(MarchType.gather, fields[0], 1), 'full_task');
});

test('attack, defence and health all count in a fight', t => {
  const { game, kingdom, land, near } = playing(t);
  const target = near(({ code }) => code === FoCode.monster_1);
  const march = land.marchControl.sendMarch(kingdom, {
    marchType: MarchType.attack_monster,
    target,
    troops: some(TroopCode.militia, 100),
  });
  const { attack, defense, hp } = findRow('troop', TroopCode.militia);
  for (const [ability, value] of [
    [67, attack],
    [66, defense],
    [65, hp],
  ]) {
    kingdom.setBuffs([]);
    const before = land.marchControl.strengthOf(march);
    const row = { code: 1, ability_1: ability, ability_type_1: AbilityType.multi, ability_value_1: 1 };
    kingdom.addBuff(row, 2, {}, game.now() + 60000);
    assert.equal(Math.round(land.marchControl.strengthOf(march) - before), 25 * value);
  }
});

test('a rally has the speed of its slowest member', t => {
  const { kingdom, friend, land, near, advance } = three(t);
  kingdom.changeTroopCount(TroopCode.stableman, 10);
  const beast = near(isRareMonster);
  const order = { marchType: MarchType.attack_monster, target: beast, minutes: 5, most: 1000 };
  const rally = rallies.startRally(land.marchControl, kingdom, {
    ...order,
    troops: some(TroopCode.stableman, 10),
  });
  rallies.sendToRally(land.marchControl, friend, rally, { troops: some(TroopCode.militia, 10) });
  advance(301);
  assert.equal(rally.time, Math.floor(rally.distance / 0.22));
});

test('kingdoms can be scouted, attacked and supported', t => {
  const { kingdom, land, told, ask, advance, near } = playing(t, { [TroopCode.knight]: 400 });
  const castle = near(
    ({ code, occupied, level }) =>
      code === FoCode.kingdom && occupied.id !== kingdom._id && !occupied.shield && level < 4,
  );
  const attack = { toLoc: castle.loc, marchType: MarchType.battle, marchTroops: some(TroopCode.knight, 400) };
  ask('/field/march/start', { toLoc: castle.loc, marchType: MarchType.spy, marchTroops: [] });
  advance(300);
  assert.equal(told.findLast(({ event }) => event === '/mail/new').data.mailInbox.type, 24);
  castle.occupied.shield = 1;
  assert.equal(ask('/field/march/start', attack), 'in_shield');
  castle.occupied.shield = 0;
  kingdom.look.shield = 1;
  ask('/field/march/start', attack);
  assert.equal(kingdom.look.shield, 0, 'whoever attacks has no peace');
  kingdom.give(ItemCode.kingdom_shield_8h, 2);
  assert.equal(
    ask('/item/use', { code: ItemCode.kingdom_shield_8h, amount: 1 }),
    'shield_in_banshield',
    'nor gets it back at once',
  );
  const washing = { code: ItemCode.cleansing_water, amount: 1 };
  assert.equal(ask('/item/buyuse', washing), 'no_curse', 'nor can wash the unrest off');
  advance(900);
  assert.ok(
    kingdom.resources.every(amount => amount > 5000),
    `${kingdom.resources}`,
  );
  assert.ok(kingdom.actionCounts.kill > 0);
  assert.equal(typeof ask('/item/use', { code: ItemCode.kingdom_shield_8h, amount: 1 }), 'object');

  const { world } = kingdom;
  const friend = world.findPersonInAnyWorld(castle.occupied.id);
  if (!friend.allianceId) world.joinAlliance(friend, world.findOpenAlliance()._id);
  world.joinAlliance(kingdom, friend.allianceId);
  assert.equal(ask('/field/march/start', attack), 'same_side');
  assert.equal(ask('/field/rally/start', { ...attack, rallyTime: 5 }), 'same_side');
  const help = { toLoc: castle.loc, marchType: MarchType.support, marchTroops: some(TroopCode.knight, 50) };
  const { level } = friend;
  friend.level = 0.04; // a limit of 80 troops
  const { mo } = ask('/field/march/start', help);
  assert.equal(ask('/field/march/info', { toLoc: castle.loc }).numMaxTroops, 30);
  assert.equal(ask('/field/march/start', help), 'exceed_room');
  friend.level = level;
  advance(900);
  assert.deepEqual([friend.supports, kingdom.fieldTasks.map(({ code }) => code)], [[mo], [7]]);
  assert.equal(
    ask('/field/teleport', { loc: land.findPlace(1100, 1100, FoCode.kingdom), type: 0 }),
    'teleport_in_march',
  );
  ask('/field/march/return', { moId: mo._id });
  friend.level = 0.04;
  assert.equal(ask('/field/march/info', { toLoc: castle.loc }).numMaxTroops, 80, 'whoever leaves makes room');
  friend.level = level;
  advance(900);
  assert.deepEqual([friend.supports, kingdom.marches()], [[], []]);
});

test('a neighbour lacks the troops that a player has beaten, for some hours', t => {
  const { game, kingdom, land, ask, advance, near } = playing(t, { [TroopCode.knight]: 90000 });
  game.isQuiet = true;
  kingdom.buildings[0].level = 30; // at this level, the castle allows enough troops
  kingdom.refreshStats();
  const { occupied, loc } = near(
    ({ code, occupied, level }) =>
      code === FoCode.kingdom && occupied.id !== kingdom._id && !occupied.shield && level > 9,
  );
  const enemy = kingdom.world.findPersonInAnyWorld(occupied.id);
  const { power } = enemy;
  const fight = () => {
    ask('/field/march/start', {
      toLoc: loc,
      marchType: MarchType.battle,
      marchTroops: some(TroopCode.knight, 30000),
    });
    advance(1800);
    const { battleResult } = kingdom.mails[0].param.find(({ type }) => type === MailModType.battle_troops);
    return { lost: battleResult.deltaPower[1], met: battleResult.before[1][0].troops };
  };
  const first = fight();
  assert.equal(enemy.power, power - first.lost);
  const second = fight();
  assert.ok(
    second.met[0].amount < 0.8 * first.met[0].amount,
    `${first.met[0].amount}, ${second.met[0].amount}`,
  );
  advance(7 * 3600);
  assert.equal(enemy.power, power);
  assert.deepEqual(fight().met, first.met);

  advance(7 * 3600);
  const other = kingdom.world.neighboursWithCastleHere().find(one => one !== enemy);
  const order = { marchType: MarchType.battle, target: land.object(`fo-${enemy._id}`) };
  const { time } = land.marchControl.sendMarch(other, { ...order, troops: some(TroopCode.knight, 30000) });
  advance(time + 30);
  assert.deepEqual([enemy.fireType, enemy.power], [2, power], 'neighbours fight each other all day long');
});

test('troops return after every outcome of a fight', t => {
  const { kingdom, land, ask, advance, near } = playing(t, { [TroopCode.knight]: 300 });
  const beast = () => near(fo => isMonster(fo) && !isRareMonster(fo));
  const hunt = () =>
    ask('/field/march/start', {
      toLoc: beast().loc,
      marchType: MarchType.attack_monster,
      marchTroops: some(TroopCode.knight, 300),
    }).mo;
  const hurried = hunt();
  const way = hurried.time;
  advance(way + 1);
  ask('/field/march/boost', { moId: hurried._id });
  assert.deepEqual([hurried.attackTime, hurried.time], [6, 6 + Math.round(way / 2)]);
  advance(4);
  assert.equal(kingdom.homeCount(TroopCode.knight) + hurried.troops[0].amount, 300, 'they still fight');
  advance(1 + way / 2 + 1);
  assert.deepEqual([kingdom.marches(), kingdom.fieldTasks], [[], []]);
  assert.ok(kingdom.homeCount(TroopCode.knight) < 300, 'the fight was fought');

  kingdom.changeTroopCount(TroopCode.knight, 300 - kingdom.homeCount(TroopCode.knight));
  kingdom.actionPoint.value = 100;
  const called = hunt();
  advance(called.time + 1);
  land.marchControl.orderOf(called).turn++;
  land.marchControl.endMarch(called);
  advance(60);
  assert.deepEqual([kingdom.marches(), kingdom.homeCount(TroopCode.knight)], [[], 300]);
});

test('marches to DOV springs cost dragon points', t => {
  const { kingdom, ask, advance, near } = playing(t);
  const spring = near(({ code, occupied }) => code === FoCode.mine_dsa && !occupied);
  const points = () => ask('/kingdom/profile/my').profile.dragoActionPoint.value;
  const go = () =>
    ask('/field/march/start', {
      toLoc: spring.loc,
      marchType: MarchType.gather,
      marchTroops: some(TroopCode.militia, 1),
    });
  kingdom.dragoActionPoint.value = 7;
  ask('/field/march/return', { moId: go().mo._id });
  assert.equal(points(), 7, 'they turned back at once');
  const { mo } = go();
  assert.deepEqual([points(), kingdom.actionPoint.value], [2, 150]);
  advance(mo.time + 1);
  ask('/field/march/return', { moId: mo._id });
  advance(mo.time);
  assert.equal(go(), 'tired_dragons');
  advance(1800);
  const told = t.mock.method(kingdom, 'push', () => {});
  ask('/field/march/info', { fromId: kingdom.fieldObjectId, toLoc: spring.loc });
  const [, news] = told.mock.calls
    .map(call => call.arguments)
    .find(([event]) => event === '/dragoActionPoint/update');
  told.mock.restore();
  assert.deepEqual([news.value, points()], [5, 5], 'the window of the march says what his profile says');
  assert.ok(go().mo);
});

test("only members use the alliance's buildings and field", t => {
  const { kingdom, land, ask, advance, near } = playing(t, { [TroopCode.knight]: 300 });
  const { world } = kingdom;
  const field = near(isAllianceResource);
  const holder = structuredClone(field.occupied);
  const go = (marchType, { loc }) =>
    ask('/field/march/start', { toLoc: loc, marchType, marchTroops: some(TroopCode.knight, 100) });
  assert.equal(go(MarchType.gather, field), 'foreign_field');
  world.joinAlliance(kingdom, holder.allianceId);
  const { mo } = go(MarchType.gather, field);
  advance(mo.time + 1);
  assert.equal(field.occupied.moId, mo._id);
  assert.equal(go(MarchType.gather, field), 'own_field');
  const alliance = world.alliances.get(holder.allianceId);
  alliance.tag = 'NEWS';
  world.updateAllianceOnMap(alliance);
  ask('/field/march/return', { moId: mo._id });
  assert.deepEqual(field.occupied, { ...holder, allianceTag: 'NEWS' });
  advance(900);

  const village = near(
    ({ code, occupied }) => code === FoCode.alliance_building_1 && occupied.allianceId === holder.allianceId,
  );
  const { mo: guard } = go(MarchType.support, village);
  advance(guard.time + 1);
  assert.deepEqual([guard.state, kingdom.fieldTasks[0].code], [MarchState.working, 7]);
  assert.equal(ask('/item/use', { code: ItemCode.teleport_level_1, amount: 1 }), 'insufficient_items');
  for (const code of [ItemCode.random_teleport, ItemCode.teleport_level_1]) kingdom.give(code, 1);
  assert.equal(ask('/field/teleport'), 'teleport_in_march');
  assert.equal(ask('/item/use', { code: ItemCode.teleport_level_1, amount: 1 }), 'teleport_in_march');
  ask('/field/march/return', { moId: guard._id });
  advance(900);
  assert.deepEqual(kingdom.marches(), []);
  assert.ok(land.object(village._id));
});

test("scouting a field shows its gatherer, and removes the scout's shield", t => {
  const { game, kingdom, land, ask, advance, near } = playing(t);
  const other = game.addUserWithKingdom('guest', 'two').kingdom;
  const field = near(({ code, occupied }) => code === FoCode.mine_food && !occupied);
  other.changeTroopCount(TroopCode.knight, 700);
  const { time } = land.marchControl.sendMarch(other, {
    marchType: MarchType.gather,
    target: field,
    troops: some(TroopCode.knight, 700),
  });
  advance(time + 1);
  kingdom.give(ItemCode.kingdom_shield_8h, 1);
  ask('/item/use', { code: ItemCode.kingdom_shield_8h, amount: 1 });
  assert.ok(kingdom.boosted([111], 0) > 0);
  const { mo } = ask('/field/march/start', { toLoc: field.loc, marchType: MarchType.spy, marchTroops: [] });
  assert.deepEqual([kingdom.look.shield, kingdom.boosted([111], 0)], [0, 0]);
  advance(mo.time + 1);
  const { type, param } = kingdom.mails[0];
  assert.deepEqual(
    [type, param[0].fo.loc, param[1].troops[0][0].troops],
    [26, field.loc, some(TroopCode.knight, 700)],
  );
  assert.equal(other.mails[0].type, 28);
});

test('neighbours leave the weakest bosses to players', t => {
  const { kingdom, land } = playing(t);
  const { _id, members } = kingdom.world.findOpenAlliance();
  const small = tables.field_monster.find(isRareMonster);
  for (const { loc } of members) land.spawnMonsterWithoutPush(loc[1], loc[2], small);
  kingdom.world.joinAlliance(kingdom, _id);
  const hunt = [...land.marches.values()].find(
    ({ isRally, marchType }) => isRally && marchType === MarchType.attack_monster,
  );
  assert.ok(land.marchControl.targetOf(hunt).param.value > small.hp);
});

test('members join a rally, march together and return separately', t => {
  const { kingdom, land, ask, advance, near } = playing(t, { [TroopCode.knight]: 300 });
  assert.equal(
    ask('/field/rally/start', {
      toLoc: kingdom.loc,
      marchType: MarchType.attack_monster,
      marchTroops: [],
      rallyTime: 5,
    }),
    'not_in_alliance',
  );
  kingdom.world.joinAlliance(kingdom, kingdom.world.findOpenAlliance()._id);
  const theirs = ask('/alliance/battle/list/v2').battles.find(({ isRally }) => isRally);
  const { maxTroops, currentTroops, marchType } = ask('/field/march/info', {
    toLoc: theirs.leaderFO.loc,
    rallyMoId: theirs._id,
  });
  assert.deepEqual([marchType, theirs.numTroops, theirs.maxTroops], [8, currentTroops, maxTroops]);
  const { mo } = ask('/field/rally/join', {
    rallyMoId: theirs._id,
    marchTroops: some(TroopCode.knight, 100),
  });
  assert.equal(
    ask('/field/rally/join', { rallyMoId: theirs._id, marchTroops: some(TroopCode.knight, 100) }),
    'in_rally',
  );
  assert.equal(ask('/field/rally/cancel', { rallyMoId: theirs._id }), 'cant_find', 'only its leader does');
  advance(590);
  assert.equal(mo.state, MarchState.rally_joined);
  assert.equal(kingdom.fieldTasks[0].code, 10);
  advance(15);
  const [{ code, param }] = kingdom.fieldTasks;
  const prey = land.marchControl.targetOf(land.marchControl.findMarch(theirs._id));
  assert.deepEqual([code, param.marchType, param.targetCode], [11, theirs.marchType, prey.code]);
  assert.equal(
    ask('/field/rally/join', { rallyMoId: theirs._id, marchTroops: some(TroopCode.knight, 5) }),
    'rally_left',
  );
  advance(3000);
  assert.deepEqual(kingdom.marches(), []);

  // A member who leaves the rally gets no report and no loot.
  const next = ask('/alliance/battle/list/v2').battles.find(({ isRally }) => isRally);
  const { mo: late } = ask('/field/rally/join', {
    rallyMoId: next._id,
    marchTroops: some(TroopCode.knight, 10),
  });
  advance(late.time / 2);
  ask('/field/march/return', { moId: late._id });
  advance(late.time / 2 + 1);
  land.marchControl.recall(land.marchControl.findMarch(next._id));
  advance(3000);
  assert.deepEqual(kingdom.marches(), []);

  const boss = near(isRareMonster);
  const order = {
    toLoc: boss.loc,
    marchType: MarchType.attack_monster,
    marchTroops: some(TroopCode.knight, 100),
    rallyTime: 5,
    message: 'Come!',
  };
  ask('/field/rally/start', order);
  const [mine] = kingdom.marches();
  const { rallyTroops, message } = ask('/alliance/battle/info', { rallyMoId: mine._id }).battle;
  assert.equal(message, 'Come!');
  assert.ok(rallyTroops.length > 1);
  ask('/field/rally/dismiss', { rallyMoId: mine._id, moId: rallyTroops[1].moId });
  assert.equal(
    ask('/alliance/battle/info', { rallyMoId: mine._id }).battle.rallyTroops.length,
    rallyTroops.length - 1,
  );
  ask('/field/rally/cancel', { rallyMoId: mine._id });
  assert.deepEqual([kingdom.marches(), kingdom.fieldTasks], [[], []]);
  const { _id: rallyMoId } = ask('/field/rally/start', order).mo;
  advance(301);
  assert.equal(ask('/field/rally/cancel', { rallyMoId }), 'rally_left');
});

test('the resources of a neighbour who was attacked are refilled the next day', t => {
  const { kingdom, land, advance } = playing(t);
  kingdom.game.isQuiet = true;
  const victim = [...kingdom.world.neighbours.values()].find(one => one.level === 8);
  const [full] = storedResourcesOf(land.marchControl, victim);
  const rob = () => {
    kingdom.changeTroopCount(TroopCode.knight, 15000);
    const before = kingdom.resources[0];
    const { time } = land.marchControl.sendMarch(kingdom, {
      marchType: MarchType.battle,
      target: land.object(`fo-${victim._id}`),
      troops: some(TroopCode.knight, 15000),
    });
    advance(3 * time);
    return kingdom.resources[0] - before;
  };
  assert.deepEqual([rob(), rob()], [full / 10, (full * 9) / 100]);
  advance(86400);
  assert.equal(rob(), full / 10);
});

test('each level of the Hall of Alliance increases the size of rallies', t => {
  const { game, kingdom } = guest(t);
  const { position } = kingdom.buildings.find(({ code }) => code === BuildingCode.hallofalliance);
  const rooms = [7, 8, 9, 10].map(level => {
    callHook(game, 'state', { buildings: { 1: 10, [position]: level } });
    return rallyLimit(kingdom);
  });
  assert.ok(
    rooms.every((room, i) => !i || room > rooms[i - 1]),
    `${rooms}`,
  );
});

test('neighbours support a player and join his rallies, even if they have other marches', t => {
  const { game, kingdom, ask, advance, near } = playing(t, { [TroopCode.knight]: 100 });
  game.isOnlineAndActive = () => true;
  kingdom.world.joinAlliance(kingdom, kingdom.world.findOpenAlliance()._id);
  advance(120);
  const { members } = kingdom.world.allianceOf(kingdom);
  const { marchControl } = kingdom.land;
  assert.ok(members.filter(one => marchControl.isIdleNeighbour(one)).length < 2, 'most are out');
  const there = ask('/alliance/members/list')
    .members.flatMap(rank => rank.members)
    .filter(one => one.logined);
  assert.ok(there.length >= members.length - 2, 'and whoever is out is there');
  assert.ok(
    members.every(() => sendVisitor(kingdom, MarchType.support)),
    'they come to help',
  );
  const boss = near(isRareMonster);
  const order = {
    toLoc: boss.loc,
    marchType: MarchType.attack_monster,
    marchTroops: some(TroopCode.knight, 10),
    rallyTime: 5,
  };
  const { mo } = ask('/field/rally/start', order);
  assert.equal(marchControl.rallyMarches(mo).length, 4);

  boss.param.value = 7;
  const gifts = () => ask('/alliance/gift/list').gifts.filter(({ fromName }) => fromName === kingdom.name);
  assert.deepEqual(gifts(), []);
  advance(3600);
  assert.deepEqual(
    gifts().map(({ item }) => item.code),
    [
      tables.field_monster.find(({ code, level }) => code === boss.code && level === boss.level)
        .alliance_gift_1,
    ],
    'it leaves the gift that its window promises',
  );
  const { battleResult } = kingdom.mails
    .find(({ type }) => type === MailType.report_monster)
    .param.find(part => part.battleResult);
  assert.equal(battleResult.deltaPower[1], 7, 'what was left of its strength');
});

test("a monster's loot matches its window, and players without an alliance get the shared part, too", t => {
  const { kingdom, land, ask, advance, near } = playing(t, { [TroopCode.knight]: 100 });
  const boss = near(fo => isMonster(fo) && tableRowOf(fo).alliance_gift_1 === AllyGiftCode.dragonLv1);
  boss.param.value = 7;
  const listed = numberedColumns(tableRowOf(boss), 'item_#', 'count_#');
  const had = listed.map(([code]) => kingdom.count(code));
  ask('/field/march/start', {
    toLoc: boss.loc,
    marchType: MarchType.attack_monster,
    marchTroops: some(TroopCode.knight, 100),
  });
  Object.defineProperty(land.marchControl, 'roll', { value: () => 0 }); // gives all possible loot
  advance(3600);
  assert.deepEqual(
    listed.map(([code], i) => [code, kingdom.count(code) - had[i]]),
    listed,
  );
  assert.equal(kingdom.count(ItemCode.silver_chest), 1);
});

test('the whistle brings one march home, but no rally', t => {
  const { kingdom, ask, advance, near } = playing(t, { [TroopCode.militia]: 1000 });
  const whistle = () => ask('/item/buyuse', { code: ItemCode.return_whistle, amount: 1 });
  const states = () => kingdom.marches().map(({ state }) => state);
  kingdom.crystal = 1000;
  assert.equal(whistle(), 'no_march');
  kingdom.world.joinAlliance(kingdom, kingdom.world.findOpenAlliance()._id);
  const beast = near(({ code }) => code === FoCode.monster_1);
  const rally = {
    toLoc: beast.loc,
    marchType: MarchType.attack_monster,
    marchTroops: some(TroopCode.militia, 100),
    rallyTime: 30,
  };
  assert.ok(ask('/field/rally/start', rally).mo);
  const { crystal } = kingdom;
  assert.deepEqual([whistle(), kingdom.crystal], ['during_rally', crystal]);

  const field = near(({ code, occupied }) => code === FoCode.mine_food && !occupied);
  const order = { toLoc: field.loc, marchType: MarchType.gather, marchTroops: some(TroopCode.militia, 100) };
  ask('/field/march/start', order);
  assert.deepEqual([whistle().result, states()], [true, [MarchState.rally]], 'from their way');
  const { mo } = ask('/field/march/start', order);
  advance(mo.time + 60);
  const before = kingdom.resources[0];
  assert.deepEqual([whistle().result, states()], [true, [MarchState.rally]], 'from the field');
  assert.ok(kingdom.resources[0] > before, 'with what they have gathered');
});

test('boots and whistles affect the march with the longest way', t => {
  const { kingdom, land, ask, advance } = playing(t, { [TroopCode.militia]: 100 });
  kingdom.crystal = 1000;
  const send = far => {
    const [, x, y] = kingdom.loc;
    const [, fx, fy] = land.findPlace(x + far, y, FoCode.mine_food);
    return land.marchControl.sendMarch(kingdom, {
      marchType: MarchType.gather,
      target: land.upsert(land.spawnResourceFieldWithoutPush(fx, fy)),
      troops: some(TroopCode.militia, 10),
    });
  };
  const [near, far] = [send(20), send(60)];
  advance(near.time - 3);
  ask('/item/buyuse', { code: ItemCode.swift_boots, amount: 1 });
  assert.deepEqual([near.useBoost, far.useBoost], [undefined, true]);
  for (const one of [near, far]) ask('/field/march/return', { moId: one._id });
  advance(near.time - 6);
  ask('/item/buyuse', { code: ItemCode.swift_boots, amount: 1 });
  ask('/item/buyuse', { code: ItemCode.return_whistle, amount: 1 });
  assert.deepEqual(kingdom.marches(), [near]);
});

test('members get a push when a rally is joined, left or cancelled', t => {
  const { kingdom, game, told, ask, advance, near } = playing(t, { [TroopCode.knight]: 300 });
  const friend = game.addUserWithKingdom('friend', 'two').kingdom;
  friend.changeTroopCount(TroopCode.knight, 100);
  const alliance = kingdom.world.findOpenAlliance();
  alliance.calm = true;
  for (const one of [kingdom, friend]) kingdom.world.joinAlliance(one, alliance._id);
  const heard = act => {
    told.length = 0;
    act();
    return told.filter(({ to, event }) => to === kingdom._id && event === '/alliance/rally/update').length;
  };
  const { marchControl } = kingdom.land;
  const boss = near(isRareMonster);
  const order = { marchType: MarchType.attack_monster, target: boss, troops: some(TroopCode.knight, 10) };
  const rally = rallies.startRally(marchControl, friend, { ...order, minutes: 30, most: 1000 });
  const numbers = () => ask('/alliance/battle/list/v2').battles.map(({ numTroops }) => numTroops);
  assert.deepEqual(numbers(), [10]);
  friend.changeTroopCount(TroopCode.knight, 100);
  const [{ leaderKingdom }] = ask('/alliance/battle/list/v2').battles;
  assert.equal(leaderKingdom.power, friend.power, 'as he is now');
  const join = () =>
    ask('/field/rally/join', { rallyMoId: rally._id, marchTroops: some(TroopCode.knight, 20) });
  assert.equal(heard(join), 1);
  assert.deepEqual(numbers(), [30]);
  assert.equal(
    heard(() => ask('/field/march/return', { moId: kingdom.marches()[0]._id })),
    1,
  );
  assert.deepEqual(numbers(), [10]);
  assert.equal(
    heard(() => marchControl.recall(rally)),
    1,
  );
  assert.deepEqual(numbers(), []);
  advance(3000);
});

test('attacks on moved or removed targets leave the list of battles', t => {
  const { kingdom, land, ask } = playing(t);
  kingdom.world.createAlliance(kingdom, { tag: 'ONE', name: 'Alone' });
  kingdom.world.allianceOf(kingdom).calm = true;
  const wars = () => [
    ask('/alliance/battle/list/v2').battles.length,
    kingdom.reddots[ReddotIdx.alliance_battle],
  ];
  const [, x, y] = land.findPlace(kingdom.loc[1] + 9, kingdom.loc[2], FoCode.alliance_building_2);
  ask('/alliance/building/build', { code: FoCode.alliance_building_2, loc: [1, x, y] });
  const tower = land.objectAt(x, y);
  const foe = [...kingdom.world.neighbours.values()].find(one => land.marchControl.isIdleNeighbour(one));
  land.marchControl.sendMarch(foe, {
    marchType: MarchType.battle,
    target: tower,
    troops: some(TroopCode.knight, 9),
  });
  assert.deepEqual(wars(), [1, 1]);
  ask('/alliance/building/destroy', { buildingId: tower._id });
  assert.deepEqual(wars(), [0, 0]);
  sendVisitor(kingdom, MarchType.battle);
  assert.deepEqual(wars(), [1, 1]);
  kingdom.give(ItemCode.target_teleport, 1);
  ask('/field/teleport', { loc: land.findPlace(x + 20, y, FoCode.kingdom) });
  assert.deepEqual(wars(), [0, 0]);
});

test('supporting troops move along with a castle and return from there', t => {
  const { kingdom, land, ask, advance } = playing(t, { [TroopCode.knight]: 100 });
  const isFar = ({ loc }) => distance(loc, kingdom.loc) > 50;
  const friend = [...kingdom.world.neighbours.values()].find(one => one.allianceId && isFar(one));
  kingdom.world.joinAlliance(kingdom, friend.allianceId);
  const castle = land.object(`fo-${friend._id}`);
  const help = { toLoc: castle.loc, marchType: MarchType.support, marchTroops: some(TroopCode.knight, 50) };
  const { mo } = ask('/field/march/start', help);
  const way = mo.time;
  advance(way + 1);
  const [, x, y] = kingdom.loc;
  friend.loc = land.findPlace(x + 8, y, FoCode.kingdom);
  land.upsert(land.castleRecord(friend), { teleport: true });
  assert.deepEqual([mo.toLoc, mo.state, friend.supports], [friend.loc, 2, [mo]]);
  assert.deepEqual(kingdom.fieldTasks[0].param.toLoc, friend.loc);
  ask('/field/march/return', { moId: mo._id });
  assert.ok(mo.time < way, `${mo.time} instead of ${way}`);
});

test('a player gets alarms about incoming marches, and the wall defends him', t => {
  const { kingdom, land, told, ask, advance, beds } = playing(t);
  const attack = sendVisitor(kingdom, MarchType.battle);
  const alarm = () => told.findLast(({ event }) => event === '/alarm/update').data;
  assert.deepEqual([alarm().count.attack, alarm().beep.attack], [1, true]);
  assert.equal(ask('/alarm/list').alarms[0]._id, attack._id);
  assert.equal(ask('/field/march/return', { moId: attack._id }), 'gone_home', 'it obeys its own lord');
  assert.equal(ask('/alarm/ignore', { alarmId: attack._id }).ignore, true);
  assert.deepEqual([alarm().count.attack, alarm().beep.attack], [1, false]);
  attack.troops = some(TroopCode.knight, 5000);
  advance(attack.time + 7);
  assert.equal(alarm().count.attack, 0);
  assert.deepEqual(
    [kingdom.troopList(), beds(), kingdom.wall.fireType],
    [some(TroopCode.militia, 80), 20, 2],
  );
  assert.equal(land.object(`fo-${kingdom._id}`).fireType, 2);
  advance(2000);
  assert.equal(land.object(`fo-${kingdom._id}`).fireType, 0);
  ask('/alarm/list');
  assert.equal(kingdom.mutedAlarms.size, 0, 'who is home again needs no silence');
});

test('the list of alarms begins with the first arrival', t => {
  const { kingdom, land, ask } = playing(t);
  const way = ({ loc }) => distance(loc, kingdom.loc);
  const lords = [...kingdom.world.neighbours.values()].sort((a, b) => way(a) - way(b));
  const [far, near] = [lords[20], lords[0]].map(lord =>
    land.marchControl.sendMarch(lord, {
      marchType: MarchType.battle,
      target: land.object(`fo-${kingdom._id}`),
      troops: some(TroopCode.knight, 10),
    }),
  );
  const comers = ask('/alarm/list').alarms.map(({ _id }) => _id);
  assert.deepEqual(comers, [near._id, far._id]);
});

test('a shield that is raised in time prevents an attack', t => {
  const { kingdom, land, ask, advance } = playing(t);
  const attack = sendVisitor(kingdom, MarchType.battle);
  attack.troops = some(TroopCode.knight, 5000);
  kingdom.give(ItemCode.kingdom_shield_8h, 1);
  ask('/item/use', { code: ItemCode.kingdom_shield_8h, amount: 1 });
  advance(2 * attack.time + 10);
  assert.deepEqual(
    [kingdom.troopList(), kingdom.resources[0], land.marchControl.findMarch(attack._id)],
    [some(TroopCode.militia, 100), 5000, undefined],
  );
});

test('gatherers get alarms about attacks on their field until they leave', t => {
  const { kingdom, land, told, ask, advance, near } = playing(t);
  const field = near(({ code, occupied }) => code === FoCode.mine_food && !occupied);
  const { mo } = ask('/field/march/start', {
    toLoc: field.loc,
    marchType: MarchType.gather,
    marchTroops: some(TroopCode.militia, 100),
  });
  const attacks = () => told.findLast(({ event }) => event === '/alarm/update').data.count.attack;
  advance(mo.time + 1);
  const enemy = [...kingdom.world.neighbours.values()].find(({ allianceId }) => allianceId);
  land.marchControl.sendMarch(enemy, {
    marchType: MarchType.battle,
    target: field,
    troops: some(TroopCode.knight, 10),
  });
  assert.deepEqual([attacks(), ask('/alarm/list').alarms.length], [1, 1]);
  ask('/field/march/return', { moId: mo._id });
  assert.equal(attacks(), 0);
});

test('the owner of a castle sees supporting troops and can send them home', t => {
  const { game, kingdom, friend, ask, advance, help } = three(t);
  const { token } = game.replaceSession(friend.user);
  const host = (path, order = {}) => game.handleRequest(path, order, token);
  const seen = () => host('/kingdom/support/troops').troops.map(({ _id, state }) => [_id, state]);
  const mo = help();
  assert.deepEqual(seen(), [[mo._id, MarchState.march]]);
  advance(mo.time + 1);
  assert.deepEqual(seen(), [[mo._id, MarchState.working]]);
  const late = help();
  for (const { _id } of [mo, late]) host('/kingdom/support/troops/return', { moId: _id });
  assert.deepEqual([seen(), mo.state, late.state], [[], MarchState.returning, MarchState.returning]);
  advance(mo.time + 1);
  assert.deepEqual(kingdom.marches(), []);
});

test('leaving an alliance recalls all mutual support and rallies', t => {
  const { game, kingdom, land, ask, advance } = playing(t);
  const friend = game.addUserWithKingdom('guest', 'two').kingdom;
  const { marchControl, world } = land;
  const target = land.object(
    `fo-${[...world.neighbours.values()].find(({ allianceId }) => !allianceId)._id}`,
  );
  const send = (from, to) =>
    marchControl.sendMarch(from, {
      marchType: MarchType.support,
      target: land.object(`fo-${to._id}`),
      troops: some(TroopCode.militia, 20),
    });
  const rally = leader =>
    rallies.startRally(marchControl, leader, {
      marchType: MarchType.battle,
      target,
      troops: some(TroopCode.militia, 20),
      minutes: 60,
      most: 1000,
    });
  for (const one of [kingdom, friend]) world.joinAlliance(one, world.findOpenAlliance()._id);
  const marches = [send(kingdom, friend), send(friend, kingdom), rally(kingdom), rally(friend)];
  advance(1000);
  marches.push(
    send(kingdom, friend),
    rallies.sendToRally(marchControl, kingdom, marches[3], { troops: some(TroopCode.militia, 20) }),
    rallies.sendToRally(marchControl, friend, marches[2], { troops: some(TroopCode.militia, 20) }),
  );
  const states = () => marches.map(({ state }) => state);
  assert.deepEqual(states(), [
    MarchState.working,
    MarchState.working,
    MarchState.rally,
    MarchState.rally,
    MarchState.march,
    MarchState.march,
    MarchState.march,
  ]);
  ask('/alliance/leave');
  assert.deepEqual(states(), [
    MarchState.returning,
    MarchState.returning,
    MarchState.finished,
    MarchState.rally,
    MarchState.returning,
    MarchState.returning,
    MarchState.returning,
  ]);
  assert.deepEqual(
    land.marchControl.marchesOf(kingdom).map(({ allianceId }) => allianceId),
    ['', '', ''],
    'old friends see a stranger march',
  );
  assert.deepEqual([kingdom.supports, friend.supports], [[], []]);
  advance(1000);
  assert.deepEqual([kingdom.marches(), friend.marches()], [[], [marches[3]]]);
});

test('attackers return when their target joins their alliance', t => {
  const { game, kingdom, land, told, advance } = playing(t, { [TroopCode.knight]: 400 });
  const other = game.addUserWithKingdom('guest', 'two').kingdom;
  const { marchControl, world } = land;
  const order = (marchType, troops) => ({
    marchType,
    target: land.object(`fo-${other._id}`),
    troops,
    minutes: 5,
    most: 1000,
  });
  const alarm = () =>
    told.findLast(({ to, event }) => to === other._id && event === '/alarm/update').data.count;
  world.joinAlliance(kingdom, world.findOpenAlliance()._id);
  const fighting = marchControl.sendMarch(kingdom, order(MarchType.battle, some(TroopCode.knight, 300)));
  advance(fighting.time + 1);
  const others = [
    marchControl.sendMarch(kingdom, order(MarchType.battle, some(TroopCode.knight, 50))),
    marchControl.sendMarch(kingdom, order(MarchType.spy, [])),
    rallies.startRally(marchControl, kingdom, order(MarchType.battle, some(TroopCode.knight, 50))),
  ];
  assert.deepEqual([fighting.attackTime, alarm().attack, alarm().spy], [6, 1, 1]);
  world.joinAlliance(other, kingdom.allianceId);
  assert.deepEqual(
    [others.map(({ state }) => state), alarm().attack, alarm().spy],
    [[MarchState.returning, MarchState.returning, MarchState.finished], 0, 0],
  );
  advance(1000);
  assert.deepEqual(
    [other.mails.filter(({ type }) => type > 20), kingdom.marches(), kingdom.homeCount(TroopCode.knight)],
    [[], [], 400],
  );
  const reads = kingdom.mails.filter(({ content = '' }) =>
    content.startsWith(`${other.name} is on your side`),
  );
  assert.equal(reads.length, 4);
});

test("gatherers are protected by their owner's shield, which the map shows", t => {
  const { game, kingdom, land, ask, advance, near } = playing(t);
  const other = game.addUserWithKingdom('guest', 'two').kingdom;
  const field = near(({ code, occupied }) => code === FoCode.mine_food && !occupied);
  const attack = () =>
    ask('/field/march/start', {
      toLoc: field.loc,
      marchType: MarchType.battle,
      marchTroops: some(TroopCode.militia, 50),
    });
  const { time } = land.marchControl.sendMarch(other, {
    marchType: MarchType.gather,
    target: field,
    troops: some(TroopCode.militia, 100),
  });
  advance(time + 1);
  other.addBuff(
    {
      code: 111,
      ability_1: AbilityCode.kingdom_shield,
      ability_type_1: AbilityType.unlock,
      ability_value_1: 1,
    },
    1,
    {},
    game.now() + 60000,
  );
  assert.deepEqual([attack(), field.occupied.shield, kingdom.marches()], ['in_shield', 1, []]);
  assert.equal(ask('/field/march/info', { toLoc: field.loc }), 'in_shield', 'before he chooses troops');
  advance(61);
  assert.ok(attack().mo);
});

test('neighbours who write to a player never scout him, also after a move', t => {
  const { game, kingdom, ask, advance } = playing(t);
  ask('/kingdom/enter');
  emit('chatOpened', kingdom);
  advance(180);
  const [{ from }] = kingdom.mails.map(({ subject }) => subject).filter(({ from }) => from);
  const friends = [...kingdom.world.neighbours.values()].filter(
    ({ _id }) => _id === from._id || game.chat.lines(personalChannel(kingdom._id, _id)).length,
  );
  assert.equal(friends.length, 2);
  for (const friend of friends) {
    const [id, x, y] = friend.loc;
    kingdom.loc = [id, x - 7, y]; // others live nearer to this place
    const spies = Array.from({ length: 16 }, () => sendVisitor(kingdom, MarchType.spy)?.kingdom.name);
    assert.ok(!spies.includes(friend.name));
  }
});

test('attackers of a player have as many troops as their level allows, and about his strength', t => {
  const { kingdom, land } = playing(t);
  const count = troops => troops.reduce((sum, { amount }) => sum + amount, 0);
  for (const [amount, most] of [
    [100, 130],
    [80000, 40000],
  ]) {
    kingdom.changeTroopCount(TroopCode.militia, amount - kingdom.troops.get(TroopCode.militia));
    const {
      troops,
      kingdom: { power },
    } = sendVisitor(kingdom, MarchType.battle);
    assert.ok(
      count(troops) <= most &&
        troops.reduce((sum, one) => sum + one.amount * findRow('troop', one.code).power, 0) <= power,
      `${count(troops)} of ${power}`,
    );
  }
});

test('a march ends at the edge of a large object', t => {
  const { kingdom, land, ask } = playing(t);
  const shrine = land.shrines().find(({ occupied }) => occupied);
  kingdom.world.joinAlliance(kingdom, shrine.occupied.allianceId);
  assert.equal(
    ask('/field/march/start', {
      toLoc: shrine.loc,
      marchType: MarchType.support,
      marchTroops: some(TroopCode.militia, 10),
    }).mo.targetShrineId,
    shrine._id,
  );
});

test('a defeat during a repair leaves an alliance building what the repair has restored', t => {
  const { land, advance, near } = playing(t);
  const village = near(
    ({ code, param }) =>
      code === FoCode.alliance_building_2 && param.building.status === AllianceBuildingStatus.normal,
  );
  const { maxDurability } = village.param.building;
  damageAndBurnOrDestroy(land, village);
  while (village.param.building.status !== AllianceBuildingStatus.repair) advance(60);
  const before = village.param.building.durability;
  advance(600);
  damageAndBurnOrDestroy(land, village);
  const restored = village.param.building.durability + maxDurability / 20 - before;
  assert.ok(restored >= 600 && restored < 660, `${restored} points in ten minutes`);
});

test('alliances guard their buildings up to a limit, and lose them to stronger attackers', t => {
  const { kingdom, land, ask, advance, near } = playing(t, { [TroopCode.knight]: 9000 });
  const { world } = kingdom;
  const village = near(
    ({ code, param }) =>
      code === FoCode.alliance_building_2 && param.building.status === AllianceBuildingStatus.normal,
  );
  const { building, info } = village.param;
  const order = { toLoc: village.loc, marchTroops: some(TroopCode.knight, 100) };
  assert.equal(ask('/field/march/info', { toLoc: village.loc }).marchType, MarchType.battle);
  advance(2 * ask('/field/march/start', { toLoc: village.loc, marchType: MarchType.spy }).mo.time + 20);
  const guards = kingdom.mails[0].param
    .find(({ type }) => type === MailModType.spy_building_troops)
    .troops.flat();
  assert.ok(guards[0].numTotal > 0, 'a scout tells who holds it');
  const powerTold = () => kingdom.mails[0].param.find(part => part.building).building.building.power;
  assert.ok(powerTold() > 0, 'and how strong they are');
  const attack = () => {
    const { mo } = ask('/field/march/start', { ...order, marchType: MarchType.battle });
    advance(2 * mo.time + 20);
  };
  attack();
  assert.equal(village.param.building.status, 1, 'friends defend it');
  assert.ok(powerTold() > 0, 'and the report says how strong they were');
  for (const guard of land.marchControl.guardsHereAndOnTheWay(village))
    guard.troops = some(TroopCode.militia, 1);
  attack();
  assert.equal(village.param.building.status, 2, 'it burns');
  assert.ok(village.param.building.durability <= building.maxDurability * 0.95);

  world.joinAlliance(kingdom, building.alliance._id);
  const { maxTroops, currentTroops } = ask('/field/march/info', { toLoc: village.loc });
  assert.equal(maxTroops, info.troops);
  info.troops = currentTroops + 150;
  t.after(() => {
    info.troops = maxTroops;
  });
  assert.ok(ask('/field/march/start', { ...order, marchType: MarchType.support }).mo);
  assert.equal(ask('/field/march/start', { ...order, marchType: MarchType.support }), 'exceed_room');

  const field = near(fo => isAllianceResource(fo) && fo.occupied.allianceId);
  const kind = (field.code % 100) - 7;
  world.leaveAlliance(kingdom);
  world.joinAlliance(kingdom, field.occupied.allianceId);
  const stock = () => ask('/alliance/building/list').alliance_resources[kind];
  const before = stock();
  const { mo } = ask('/field/march/start', {
    toLoc: field.loc,
    marchType: MarchType.gather,
    marchTroops: some(TroopCode.knight, 100),
  });
  advance(mo.time + 60);
  ask('/field/march/return', { moId: mo._id });
  assert.ok(stock() > before, 'the store has its share');
});

test('a charm gives its bonus for a while and respawns a day later', t => {
  const { game, kingdom, land, ask, advance } = playing(t);
  const { code, duration } = tables.monster_buff[0];
  const [, x, y] = land.findPlace(kingdom.loc[1] + 8, kingdom.loc[2], FoCode.charm_1);
  const charm = land.upsert(land.createWithoutPush(FoCode.charm_1, x, y, { param: { charmCode: code } }));
  const { mo } = ask('/field/march/start', {
    toLoc: charm.loc,
    marchType: MarchType.gather,
    marchTroops: some(TroopCode.militia, 1),
  });
  advance(mo.time);
  const [{ expiredDate }] = kingdom.buffs;
  assert.equal(Date.parse(expiredDate) - game.now(), duration * 1000);
  assert.equal(land.object(charm._id), undefined);
  const charms = () => [...land.objects.values()].filter(isCharm).length;
  const left = charms();
  advance(86400);
  assert.equal(charms(), left + 1);
});

test('both sides get consistent reports of a fight, with correct numbers', t => {
  const { game, kingdom, land, ask, advance } = playing(t, { [TroopCode.knight]: 400 });
  const other = game.addUserWithKingdom('guest', 'two').kingdom;
  const lost = (who, code, before) => before - (who.troops.get(code) || 0);
  const part = ({ param }, kind) => param.find(({ type }) => type === kind);
  other.changeTroopCount(TroopCode.stableman, 60);
  const stock = [...kingdom.resources];
  const { mo } = ask('/field/march/start', {
    toLoc: other.loc,
    marchType: MarchType.battle,
    marchTroops: some(TroopCode.knight, 400),
  });
  advance(2 * mo.time + 20);
  const [ours, theirs] = [kingdom, other].map(({ mails }) => mails[0]);
  const { winner, deltaTroops } = part(ours, 5).battleResult;
  const toll = (side, code) => {
    const { wounded, dead } = deltaTroops[side][0].troops.find(one => one.code === code);
    return wounded + dead;
  };
  assert.deepEqual(
    [ours.subject.battleResult, ours.subject.my, theirs.subject.battleResult, theirs.subject.my, winner],
    [1, 0, 0, 1, 0],
  );
  assert.deepEqual(part(theirs, 5).battleResult, { ...part(ours, 5).battleResult, my: 1 });
  assert.deepEqual(
    [toll(0, TroopCode.knight), toll(1, TroopCode.stableman), toll(1, TroopCode.militia)],
    [
      lost(kingdom, TroopCode.knight, 400),
      lost(other, TroopCode.stableman, 60),
      lost(other, TroopCode.militia, 100),
    ],
  );
  assert.ok(toll(1, TroopCode.stableman) > 0);
  assert.deepEqual(
    kingdom.resources,
    stock.map((amount, i) => amount + part(ours, 1).transport[i]),
  );
  assert.deepEqual(part(theirs, 1), {
    type: MailModType.obtain_resource,
    my: 1,
    transport: [...part(ours, 1).transport, 0, 0],
  });
  const { oldDurability, newDurability } = part(theirs, 52).oldDurability;
  assert.ok(oldDurability > newDurability && other.wall.durability <= newDurability);

  const scout = ask('/field/march/start', { toLoc: other.loc, marchType: MarchType.spy, marchTroops: [] }).mo;
  advance(scout.time + 1);
  assert.equal(other.mails[0].subject.spyResult, 0, 'nobody caught the scout');
  assert.deepEqual(part(kingdom.mails[0], 12).resources, other.resources);
  assert.ok(land.object(`fo-${other._id}`));
});

// Two players of one alliance, and a third one without
function three(t) {
  const all = playing(t);
  const { game, kingdom } = all;
  const [friend, enemy] = ['two', 'three'].map(name => game.addUserWithKingdom('guest', name).kingdom);
  game.isQuiet = true;
  for (const one of [kingdom, friend]) one.world.joinAlliance(one, one.world.findOpenAlliance()._id);
  for (const one of [kingdom, friend, enemy]) one.changeTroopCount(TroopCode.knight, 1000);
  const help = () =>
    all.ask('/field/march/start', {
      toLoc: friend.loc,
      marchType: MarchType.support,
      marchTroops: some(TroopCode.knight, 10),
    }).mo;
  return { ...all, friend, enemy, help };
}
const losses = ({ param }) =>
  param.find(({ type }) => type === MailModType.battle_troops).battleResult.deltaTroops;

test("all members of a rally get reports and share a gatherer's load", t => {
  const { friend, enemy, kingdom, land, near, advance } = three(t);
  const { marchControl } = land;
  const field = near(({ code, level, occupied }) => code === FoCode.mine_food && level > 2 && !occupied);
  const full = field.param.value;
  const gatherer = marchControl.sendMarch(enemy, {
    marchType: MarchType.gather,
    target: field,
    troops: some(TroopCode.knight, 400),
  });
  advance(gatherer.time + 600);
  const rally = rallies.startRally(marchControl, kingdom, {
    marchType: MarchType.battle,
    target: field,
    troops: some(TroopCode.knight, 600),
    minutes: 5,
    most: 9000,
  });
  rallies.sendToRally(marchControl, friend, rally, { troops: some(TroopCode.knight, 300) });
  advance(3000);
  const [ours, theirs] = [kingdom, friend].map(({ mails }) =>
    mails.find(({ type }) => type === MailType.report_battle),
  );
  const food = ({ param }) => param.find(({ type }) => type === MailModType.obtain_resource).transport[0];
  assert.deepEqual(
    losses(theirs)[0].map(one => one.kingdom._id),
    [kingdom._id, friend._id],
  );
  assert.ok(food(ours) > food(theirs) && food(theirs) > 0);
  assert.deepEqual(
    [kingdom, friend].map(({ resources }) => resources[0] - 5000),
    [food(ours), food(theirs)],
  );
  const [lost, saved] = [21, 22].map(kind => enemy.mails.find(({ type }) => type === kind));
  assert.equal(food(lost), food(ours) + food(theirs));
  const rest = enemy.resources[0] - 5000;
  assert.equal(saved ? food(saved) : 0, rest);
  assert.equal(
    food(lost) + rest,
    full - land.object(field._id).param.value,
    'he has brought home only the rest',
  );
});

test("supporting troops share the defender's casualties and reports, and return when he enters a war", t => {
  const { friend, enemy, kingdom, land, advance, ask, game } = three(t);
  const { marchControl } = land;
  const castle = land.object(`fo-${kingdom._id}`);
  const help = () =>
    marchControl.sendMarch(friend, {
      marchType: MarchType.support,
      target: castle,
      troops: some(TroopCode.knight, 500),
    });
  const stays = help();
  advance(900);
  marchControl.sendMarch(enemy, {
    marchType: MarchType.battle,
    target: castle,
    troops: some(TroopCode.knight, 1000),
  });
  advance(900);
  const [, { kingdom: shown, troops }] = losses(
    friend.mails.find(({ type }) => type === MailType.report_battle),
  )[1];
  const [{ wounded, dead }] = troops;
  assert.deepEqual(
    [shown._id, 500 - stays.troops[0].amount, 1000 - friend.troops.get(TroopCode.knight)],
    [friend._id, wounded + dead, wounded + dead],
  );
  assert.ok(wounded + dead > 0);
  const fallen = 1000 - enemy.troops.get(TroopCode.knight);
  assert.ok(
    Math.abs(kingdom.actionCounts.kill + friend.actionCounts.kill - fallen) < 2,
    'they share the victory, too',
  );

  const late = help();
  callHook(game, 'war', { phase: 'begun' });
  assert.ok(ask('/event/cvc/enter').fo);
  assert.deepEqual(
    [stays.state, late.state, kingdom.supports],
    [MarchState.returning, MarchState.returning, []],
  );
});

test('a hunt that finds no monster costs nothing', t => {
  const { friend, kingdom, game, ask, near, advance } = three(t);
  const orc = near(({ code, level }) => code === FoCode.monster_1 && level === 1);
  const order = {
    toLoc: orc.loc,
    marchType: MarchType.attack_monster,
    marchTroops: some(TroopCode.knight, 100),
  };
  const points = () => [kingdom, friend].map(({ actionPoint }) => actionPoint.value);
  const { token } = game.replaceSession(friend.user);
  ask('/field/march/return', { moId: ask('/field/march/start', order).mo._id });
  assert.deepEqual(points(), [150, 150]);
  for (const one of [kingdom, friend]) one.actionPoint = { value: 90, lastUpdated: game.isoNow() };
  advance(3000); // refills ten points
  ask('/field/march/return', { moId: ask('/field/march/start', order).mo._id });
  assert.deepEqual(points(), [100, 90]);
  advance(20000);
  ask('/field/march/return', { moId: ask('/field/march/start', order).mo._id });
  const { mo } = ask('/field/rally/start', { ...order, rallyTime: 5 });
  game.handleRequest(
    '/field/rally/join',
    { rallyMoId: mo._id, marchTroops: some(TroopCode.knight, 100) },
    token,
  );
  assert.deepEqual(points(), [140, 140]);
  ask('/field/rally/cancel', { rallyMoId: mo._id });
  advance(900);
  assert.deepEqual(points(), [150, 150]);
});

test('items for speed are refunded when others have made a march pointless', t => {
  const { game, kingdom, friend, enemy, land, ask, advance, help } = three(t);
  const { marchControl } = land;
  const boots = ItemCode.swift_boots;
  const far = land.findPlace(kingdom.loc[1] + 300, kingdom.loc[2], FoCode.kingdom);
  friend.loc = far;
  land.upsert(land.castleRecord(friend), { teleport: true });
  const lead = () =>
    rallies.startRally(marchControl, friend, {
      marchType: MarchType.battle,
      target: land.object(`fo-${enemy._id}`),
      troops: some(TroopCode.knight, 10),
      minutes: 5,
      most: 1000,
    });
  const join = rally =>
    ask('/field/rally/join', { rallyMoId: rally._id, marchTroops: some(TroopCode.knight, 10) }).mo;
  const { token } = game.replaceSession(friend.user);
  const cases = [
    ['too late', () => join(lead()), () => advance(301), true],
    [
      'cancelled',
      () => join(lead()),
      ({ _id }) => {
        const { rally } = marchControl.orderOf(marchControl.findMarch(_id));
        game.handleRequest('/field/rally/cancel', { rallyMoId: rally._id }, token);
      },
      true,
    ],
    ['turned back by himself', help, ({ _id }) => ask('/field/march/return', { moId: _id }), false],
    [
      'sent home after his help',
      help,
      ({ _id }) => (
        advance(9000),
        game.handleRequest('/kingdom/support/troops/return', { moId: _id }, token)
      ),
      false,
    ],
  ];
  for (const [how, send, happens, isBack] of cases) {
    Object.assign(kingdom, { crystal: 1000, mails: [] });
    kingdom.give(boots, 1 - kingdom.count(boots));
    const march = send();
    ask('/field/march/boost', { moId: march._id });
    ask('/item/use', { code: boots, amount: 1 });
    const { crystal } = kingdom;
    happens(march);
    assert.deepEqual([kingdom.crystal - crystal, kingdom.count(boots)], isBack ? [100, 1] : [0, 0], how);
    const reads = kingdom.mails.some(({ content }) => content?.includes('what you paid for their speed'));
    assert.equal(reads, isBack, how);
    advance(20000);
  }
});

test('nobody can attack his own troops, also without an alliance', t => {
  const { kingdom, enemy, land, ask, advance, near } = three(t);
  kingdom.world.leaveAlliance(kingdom);
  const field = near(({ code, occupied }) => code === FoCode.mine_food && !occupied);
  const order = { toLoc: field.loc, marchTroops: some(TroopCode.knight, 100) };
  const rival = land.marchControl.sendMarch(enemy, {
    marchType: MarchType.gather,
    target: field,
    troops: some(TroopCode.knight, 10),
  });
  advance(rival.time + 1);
  const { mo: attack } = ask('/field/march/start', { ...order, marchType: MarchType.battle });
  land.marchControl.recall(rival);
  const { mo: own } = ask('/field/march/start', { ...order, marchType: MarchType.gather });
  land.marchControl.endStage(own); // arrives before the attackers
  advance(attack.time + 10);
  assert.deepEqual(
    [own.state, own.troops, attack.troops],
    [MarchState.working, some(TroopCode.knight, 100), some(TroopCode.knight, 100)],
  );
  assert.match(kingdom.mails[0].content, /^Some of your troops were there already/);
  for (const marchType of [MarchType.battle, MarchType.spy])
    assert.equal(ask('/field/march/start', { ...order, marchType }), 'same_side');
  assert.ok(ask('/field/march/return', { moId: own._id }).result);
});

test('scouting a castle counts supporting troops and dragons, but not those that are away', t => {
  const { kingdom, friend, enemy, land, near, advance } = three(t);
  const castle = land.object(`fo-${friend._id}`);
  const field = near(({ code, level, occupied }) => code === FoCode.mine_food && level > 5 && !occupied);
  land.marchControl.sendMarch(friend, {
    marchType: MarchType.gather,
    target: field,
    troops: some(TroopCode.knight, 300),
  });
  const drago = { _id: 'dragon1', parts: [], bonus: [] };
  land.marchControl.sendMarch(kingdom, {
    marchType: MarchType.support,
    target: castle,
    troops: some(TroopCode.knight, 700),
    drago,
  });
  advance(900);
  land.marchControl.sendMarch(enemy, { marchType: MarchType.spy, target: castle });
  advance(900);
  const seen = enemy.mails[0].param.find(({ type }) => type === MailModType.spy_troops_info);
  assert.deepEqual(seen.troops, [
    [{ troops: [...some(TroopCode.militia, 100), ...some(TroopCode.knight, 1400)], numTotal: 1500 }],
  ]);
  assert.deepEqual(seen.dragos, [drago]);
});

test("a shield can't be raised during an attack, and attackers lose theirs", t => {
  const { kingdom, friend, enemy, land, ask, advance } = three(t);
  const raise = () => {
    kingdom.give(ItemCode.kingdom_shield_8h, 1);
    return ask('/item/use', { code: ItemCode.kingdom_shield_8h, amount: 1 });
  };
  const castle = land.object(`fo-${enemy._id}`);
  const rally = ask('/field/rally/start', {
    toLoc: castle.loc,
    marchType: MarchType.battle,
    marchTroops: some(TroopCode.knight, 200),
    rallyTime: 30,
  }).mo;
  rallies.sendToRally(land.marchControl, friend, rally, { troops: some(TroopCode.knight, 100) });
  advance(1700);
  const { crystal } = kingdom;
  const buy = () => ask('/item/buyuse', { code: ItemCode.kingdom_shield_8h, amount: 1 });
  assert.equal(buy(), 'shield_in_attacking', 'while they gather');
  advance(101);
  advance(rally.time + 2);
  assert.deepEqual(
    [buy(), kingdom.crystal],
    ['shield_in_attacking', crystal],
    'in the fight, and for nothing',
  );
  advance(5);
  assert.deepEqual([kingdom.look.shield, raise()], [0, 'shield_in_banshield']);
  assert.equal(friend.buffs.length, 1, 'nor can his friend hide');

  advance(700);
  assert.ok(raise().result);
  kingdom.skills.set(10036, { level: 1, next: 0, end: 0 });
  const strike = () => ask('/skill/use', { code: A_SkillCode.HeavensJudgment, targetId: enemy._id });
  kingdom.bf.status = 1;
  assert.ok(strike().result);
  assert.equal(kingdom.look.shield, 1, 'at war shields rest');
  kingdom.bf.status = 0;
  advance(90 * 3600);
  assert.ok(raise().result);
  assert.ok(strike().result);
  assert.equal(kingdom.look.shield, 0);
});

test('a rally is cancelled when its target moves, and all members get a mail', t => {
  const { kingdom, friend, enemy, land, ask, advance } = three(t);
  const troops = [kingdom, friend].map(one => one.troopsAtHome());
  const order = { toLoc: enemy.loc, marchType: MarchType.battle, marchTroops: some(TroopCode.knight, 100) };
  const rally = ask('/field/rally/start', { ...order, rallyTime: 30 }).mo;
  const here = rallies.sendToRally(land.marchControl, friend, rally, { troops: some(TroopCode.knight, 100) });
  advance(here.time + 1);
  const late = rallies.sendToRally(land.marchControl, friend, rally, { troops: some(TroopCode.knight, 50) });
  assert.deepEqual([here.state, late.state], [MarchState.rally_joined, MarchState.march]);
  enemy.loc = land.findPlace(1100, 1100, FoCode.kingdom);
  land.upsert(land.castleRecord(enemy), { teleport: true });
  assert.deepEqual(
    [rally, here, late].map(({ state }) => state),
    [MarchState.finished, MarchState.returning, MarchState.returning],
  );
  assert.equal(
    ask('/field/rally/join', { rallyMoId: rally._id, marchTroops: some(TroopCode.knight, 10) }),
    'cant_find',
  );
  for (const one of [kingdom, friend])
    assert.match(one.mails[0].content, new RegExp(`^${enemy.name} isn't there any more, so the rally`));
  advance(900);
  assert.deepEqual(
    [kingdom, friend].map(one => one.troopsAtHome()),
    troops,
  );
});

test('a mail tells the owner why his march found nothing to do', t => {
  const { kingdom, enemy, land, ask, advance, near } = three(t);
  const go = (person, marchType, target) =>
    land.marchControl.sendMarch(person, { marchType, target, troops: some(TroopCode.knight, 100) });
  const field = near(({ code, occupied }) => code === FoCode.mine_food && !occupied);
  const castle = land.object(`fo-${enemy._id}`);
  const reads = (meanwhile, marchType, target) => {
    const march = go(kingdom, marchType, target);
    meanwhile();
    advance(2 * march.time + 10);
    return kingdom.mails[0].content.split('.')[0];
  };
  const gatherers = [];
  const gather = () => {
    gatherers.push(go(enemy, MarchType.gather, field));
    land.marchControl.endStage(gatherers.at(-1));
  };
  assert.equal(
    reads(gather, MarchType.gather, field),
    `The troops of ${enemy.name} are gathering there already`,
  );
  assert.equal(
    reads(() => land.marchControl.recall(gatherers[0]), MarchType.battle, field),
    `The troops of ${enemy.name} had left before yours came`,
  );
  gather();
  const leave = () => land.marchControl.recall(gatherers[1]);
  assert.equal(reads(leave, MarchType.spy, field), `${enemy.name}: there is nothing left to scout there`);
  const shield = {
    code: 111,
    ability_1: AbilityCode.kingdom_shield,
    ability_type_1: AbilityType.unlock,
    ability_value_1: 1,
  };
  const hide = () => enemy.addBuff(shield, 1, {}, land.game.now() + 3600000);
  assert.equal(reads(hide, MarchType.battle, castle), `${enemy.name} is under a peace shield now`);
  const move = () => {
    enemy.loc = land.findPlace(1100, 1100, FoCode.kingdom);
    land.upsert(land.castleRecord(enemy), { teleport: true });
  };
  assert.equal(reads(move, MarchType.battle, castle), `${enemy.name} doesn't live there any more`);

  // The troops are recalled before they have gathered anything.
  const { mo } = ask('/field/march/start', {
    toLoc: field.loc,
    marchType: MarchType.gather,
    marchTroops: some(TroopCode.knight, 9),
  });
  land.marchControl.endStage(mo);
  ask('/field/march/return', { moId: mo._id });
  assert.deepEqual(kingdom.mails[0].param, [{ type: MailModType.fail_dsa_mine }]);
});

test('a mail tells the owner why his troops were sent home', t => {
  const { game, kingdom, friend, enemy, land, ask, advance } = three(t);
  const { marchControl, world } = land;
  const { allianceId } = kingdom;
  const troops = some(TroopCode.knight, 10);
  const { token } = game.replaceSession(friend.user);
  const friendAsks = (path, json) => game.handleRequest(path, json, token);
  const help = seconds => {
    const march = marchControl.sendMarch(kingdom, {
      marchType: MarchType.support,
      target: land.object(`fo-${friend._id}`),
      troops,
    });
    advance(seconds);
    return march;
  };
  const rally = (leader, follower, after = 0) => {
    const march = rallies.startRally(marchControl, leader, {
      marchType: MarchType.battle,
      target: land.object(`fo-${enemy._id}`),
      troops,
      minutes: 5,
      most: 1000,
    });
    advance(after);
    rallies.sendToRally(marchControl, follower, march, { troops });
    return march;
  };
  const raider = [...world.neighbours.values()].find(one => one.allianceId !== allianceId);
  const raid = (target = land.object(`fo-${friend._id}`)) => {
    advance(marchControl.sendMarch(kingdom, { marchType: MarchType.support, target, troops }).time);
    game.isConnected = one => one === friend;
    advance(marchControl.sendMarch(raider, { marchType: MarchType.battle, target, troops }).time + 7);
    game.isConnected = () => true;
  };
  const tower = [...land.objects.values()].find(
    ({ code, occupied }) => code === FoCode.alliance_building_2 && occupied.allianceId === allianceId,
  );
  const cases = [
    [`${raider.name} attacked while you were away`, () => raid()],
    [`${raider.name} attacked while you were away`, () => raid(tower)],
    [
      'Lord 2 has sent your troops home',
      () => friendAsks('/kingdom/support/troops/return', { moId: help(200)._id }),
    ],
    [
      'Lord 2 has cancelled the rally',
      () => friendAsks('/field/rally/cancel', { rallyMoId: rally(friend, kingdom)._id }),
    ],
    ['The troops of Lord 2 had left before yours came', () => (rally(friend, kingdom, 299), advance(2))],
    [
      'Lord 2 has cancelled the rally',
      () => (rally(friend, kingdom, 290), advance(5), marchControl.endAllMarches(friend)),
    ],
    ["You aren't in your alliance any more", () => (help(200), ask('/alliance/leave'))],
    ["Lord 2 isn't in your alliance any more", () => (help(10), world.leaveAlliance(friend))],
    ["Lord 2 isn't in your alliance any more", () => (rally(friend, kingdom), world.leaveAlliance(friend))],
    ["Lord 2 doesn't live there any more", () => (help(200), land.remove(`fo-${friend._id}`, true))],
  ];
  for (const [reason, happens] of cases) {
    for (const one of [kingdom, friend]) world.joinAlliance(one, allianceId);
    kingdom.mails = [];
    happens();
    assert.deepEqual(
      kingdom.mails.map(({ content }) => content.split('.')[0]),
      [reason],
    );
    assert.ok(kingdom.marches().every(({ state }) => state === MarchState.returning));
    advance(2000);
    assert.deepEqual([kingdom.marches(), kingdom.homeCount(TroopCode.knight)], [[], 1000], reason);
  }
});

test('marches show the current name, portrait and alliance of their owner', t => {
  const { kingdom, enemy, land, ask } = three(t);
  kingdom.setCrystal(1000);
  kingdom.rank = MemberRank.rank_leader;
  const target = land.object(`fo-${enemy._id}`);
  land.marchControl.sendMarch(kingdom, {
    marchType: MarchType.battle,
    target,
    troops: some(TroopCode.knight, 10),
  });
  assert.ok(ask('/kingdom/profile/change/name', { name: 'Roland' }).profile);
  assert.ok(ask('/alliance/change/tag', { tag: 'NEWS' }).alliance);
  assert.ok(ask('/kingdom/profile/change/face', { faceCode: 7 }).profile);
  const [{ kingdom: comes }] = incomingMarches(enemy);
  assert.deepEqual([comes.name, comes.faceCode, comes.alliance.tag], ['Roland', 7, 'NEWS']);
});

test('the red dot of battles is updated without opening the list', t => {
  const { game, kingdom, land, ask, advance } = playing(t, { [TroopCode.knight]: 300 });
  const alliance = kingdom.world.findOpenAlliance();
  const [friend, enemy] = ['two', 'three'].map(name => game.addUserWithKingdom('guest', name).kingdom);
  const shown = () => kingdom.reddots[ReddotIdx.alliance_battle];
  const isTrue = () => assert.equal(ask('/alliance/battle/list/v2').battles.length, shown());
  kingdom.world.joinAlliance(kingdom, alliance._id);
  assert.ok(shown(), 'friends are at war already');
  isTrue();
  game.isQuiet = true;
  const before = shown();
  kingdom.world.joinAlliance(friend, alliance._id);
  const order = {
    marchType: MarchType.battle,
    target: land.object(`fo-${enemy._id}`),
    troops: some(TroopCode.militia, 50),
  };
  const rally = rallies.startRally(land.marchControl, friend, { ...order, minutes: 30, most: 1000 });
  land.marchControl.sendMarch(enemy, { ...order, target: land.object(`fo-${friend._id}`) });
  assert.equal(shown(), before + 2);
  isTrue();
  land.marchControl.recall(rally);
  assert.equal(shown(), before + 1);
  kingdom.world.leaveAlliance(friend); // ends the battle for the alliance
  assert.equal(shown(), before);
  advance(24 * 3600);
  assert.equal(shown(), 0);
  game.isQuiet = false;
  ask('/kingdom/enter');
  assert.ok(shown());
  isTrue();
  ask('/alliance/leave');
  assert.equal(shown(), 0);
});
