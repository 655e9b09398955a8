'use strict';
// The effects of bonuses from research, buildings and treasures.
const test = require('node:test');
const assert = require('node:assert/strict');
const guest = require('./guest');
const chain = require('../../server/chain/chain');
const attacks = require('../../server/march/attacks');
const fights = require('../../server/march/fights');
const actionPoints = require('../../server/profile/action_points');
const { updatedResearchStoreAndShop } = require('../../server/alliance/alliance_research');
const { isMonster, isRareMonster } = require('../../server/state/map_codes');
const { tables } = require('../../server/state/tables');
const {
  AbilityCode,
  TroopCode,
  MarchType,
  BuildingCode,
  FoCode,
  AbilityType,
} = require('../../server/content/codes');
const rallies = require('../../server/march/rallies');
const { distance } = require('../../server/state/land');

const some = amount => [{ code: TroopCode.militia, amount }];

function playing(t) {
  const play = guest(t, { clock: '2026-05-01T12:00:00Z' });
  play.game.isQuiet = true;
  return play;
}
// Gives the kingdom only the bonus of this ability, at its highest level.
const best = (table, ability) => tables[table].findLast(row => row.ability_1 === ability);
function learn(kingdom, ability) {
  const { code, level } = best('research', ability);
  kingdom.setResearch(code, level);
}
// A second player without research
function attack({ kingdom, land }, amount) {
  const enemy = kingdom.world
    .neighboursWithCastleHere()
    .find(({ allianceId, level }) => !allianceId && level < 4);
  const march = land.marchControl.sendMarch(enemy, {
    marchType: MarchType.battle,
    target: land.object(`fo-${kingdom._id}`),
    troops: some(amount),
  });
  attacks.resolveAttackOrRefund(land.marchControl, march);
}

test('research that protects resources reduces what attackers take', t => {
  const play = playing(t);
  const { kingdom } = play;
  const safe = () => {
    kingdom.resources = Array(4).fill(100000);
    attack(play, 1e6);
    return 100000 - 10 * (100000 - kingdom.resources[0]);
  };
  const before = safe();
  learn(kingdom, AbilityCode.resource_protect);
  assert.ok(before > 1000);
  assert.equal(safe(), Math.round(before * 1.3));
  kingdom.resources = Array(4).fill(1e9);
  attack(play, 10000);
  const most = (10000 * tables.troop.find(({ code }) => code === TroopCode.militia).carry) / 4;
  const taken = 1e9 - kingdom.resources[0];
  assert.ok(taken > most / 2 && taken <= most, 'of great riches, what the enemy can carry');
});

test('each bonus changes the value that it promises', t => {
  const { game, kingdom, land, ask, advance } = playing(t);
  const [CASTLE, STORAGE, ACADEMY, BARRACK] = [1, 2, 5, 101];
  kingdom.buildings.push(kingdom.newBuildingRecord(BARRACK, BuildingCode.barrack, 1));
  for (const [position, level] of [
    [CASTLE, 30],
    [STORAGE, 20],
    [ACADEMY, 25],
  ])
    kingdom.buildingAt(position).level = level;
  kingdom.setResearch(30102001, 4);
  kingdom.resources = Array(4).fill(1e8);
  kingdom.setResearch(30101001, 2);
  assert.equal(ask('/kingdom/arcademy/research', { researchCode: 30101004 }), 'not_enough_research');
  kingdom.changeTroopCount(TroopCode.militia, 1000);
  const work = (path, order) => {
    const [food] = kingdom.resources;
    const { newTask } = ask(path, order);
    const cost = food - kingdom.resources[0];
    ask('/kingdom/task/cancel', { taskId: newTask._id });
    return { time: newTask.time, cost };
  };
  const recruits = () => work('/kingdom/barrack/train', { troopCode: TroopCode.militia, amount: 20 });
  const away = ({ loc }) => distance(loc, kingdom.loc);
  const far = fits => [...land.objects.values()].filter(fits).sort((a, b) => away(b) - away(a))[0];
  const orc = far(fo => isMonster(fo) && !isRareMonster(fo));
  const field = far(({ code, level, occupied }) => code === FoCode.mine_food && level > 2 && !occupied);
  const march = (marchType, target) => {
    kingdom.actionPoint.value = 100;
    const { mo } = ask('/field/march/start', { toLoc: target.loc, marchType, marchTroops: some(100) });
    const [way, points] = [mo.time, 100 - kingdom.actionPoint.value];
    if (marchType === MarchType.gather) advance(way + 1);
    const [time, load] = [mo.time, land.object(field._id).occupied?.targetValue];
    ask('/field/march/return', { moId: mo._id });
    land.marchControl.endMarch(mo);
    return { way, points, time, load };
  };
  const wounded = () => {
    const [{ wounded }] = fights.hospitalizeFallenAndGetLosses(kingdom, some(100), false);
    const [[{ time }]] = ask('/kingdom/hospital/wounded').wounded;
    kingdom.buildingAt(6).param.wounded = [];
    return { wounded, time };
  };
  for (const [name, more, measure, share] of [
    ['construction_speed', 0.5, () => work('/kingdom/building/upgrade', { position: STORAGE }).time, 2 / 3],
    ['research_speed', 0.5, () => work('/kingdom/arcademy/research', { researchCode: 30102001 }).time, 2 / 3],
    ['troops_training_speed', 0.5, () => recruits().time, 2 / 3],
    ['troops_training_cost', -0.9, () => recruits().cost, 1 / 5], // the lower limit
    ['troops_speed', 0.5, () => march(MarchType.gather, field).way, 2 / 3],
    ['inf_spd_when_onlyinf', 0.5, () => march(MarchType.gather, field).way, 2 / 3],
    ['troops_spd_when_monster', 0.5, () => march(MarchType.attack_monster, orc).way, 2 / 3],
    ['ap_reduce', -0.5, () => march(MarchType.attack_monster, orc).points, 1 / 2],
    ['troops_storage', 0.5, () => march(MarchType.gather, field).load, 3 / 2],
    ['gathering_speed', 0.5, () => march(MarchType.gather, field).time, 2 / 3],
    ['first_aid_rate', 0.1, () => wounded().wounded, 9 / 8],
    ['healing_time_reduced', 0.5, () => wounded().time, 2 / 3],
  ]) {
    kingdom.setBuffs([]);
    const before = measure();
    const row = {
      code: name,
      ability_1: AbilityCode[name],
      ability_type_1: AbilityType.multi,
      ability_value_1: more,
    };
    kingdom.addBuff(row, 2, {}, game.now() + 1e9);
    const after = measure();
    assert.ok(Math.abs(after / before - share) < 0.08, `${name}: ${before}, then ${after}`);
  }
});

test('an intact wall stops an enemy who beats a damaged one', t => {
  const play = playing(t);
  const { kingdom, ask } = play;
  kingdom.buildings.find(({ code }) => code === BuildingCode.wall).level = 30;
  kingdom.refreshStats();
  const holds = durability => {
    ask('/kingdom/wall/info');
    kingdom.wall.durability = durability;
    kingdom.troops = new Map([[TroopCode.militia, 10000]]);
    const { victory = 0 } = kingdom.actionCounts;
    attack(play, 11000);
    return (kingdom.actionCounts.victory || 0) > victory;
  };
  assert.deepEqual([holds(1e6), holds(0)], [true, false]);
});

test('a dragon strengthens an attack on a shrine', t => {
  const { kingdom, land, ask } = playing(t);
  chain.linkWallet(kingdom, 'trust');
  const drago = ask('/nft/drago/list').dragos.find(({ status }) => status);
  const siege = land.siegeOf(land.shrines()[1]);
  const strength = more =>
    siege.strengthOf([
      land.marchControl.sendMarch(kingdom, {
        marchType: MarchType.battle,
        target: siege.site,
        troops: some(100),
        ...more,
      }),
    ]);
  assert.ok(strength({ drago }) > strength({}));
});

test("a rally is faster with the leader's research", t => {
  const { kingdom, land } = playing(t);
  const target = land.shrines()[0];
  const way = () => {
    const rally = rallies.startRally(land.marchControl, kingdom, {
      marchType: MarchType.battle,
      target,
      troops: some(10),
      minutes: 5,
    });
    land.marchControl.endStage(rally);
    return rally.time;
  };
  const before = way();
  learn(kingdom, AbilityCode.troops_spd_when_rally);
  assert.equal(way(), Math.floor(before / 1.2));
});

test('research sets the number of members, and a lower limit removes nobody', t => {
  const { kingdom, game, ask } = playing(t);
  const { world } = kingdom;
  const { alliance } = ask('/alliance/create', { tag: 'MANY', name: 'Manyfold' });
  const own = world.alliances.get(alliance._id);
  const loners = [...world.neighbours.values()].filter(({ allianceId }) => !allianceId);
  for (const one of loners.slice(0, 19)) world.joinAlliance(one, own._id);
  assert.deepEqual([world.isFull(own), world.allianceRecord(own).maxMembers], [true, 20]);
  const { code, level, ability_value_1: more } = best('alliance_research', AbilityCode.alliance_size);
  updatedResearchStoreAndShop(own, game).researches.set(code, { code, level, point: 0 });
  assert.deepEqual([world.isFull(own), world.allianceRecord(own).maxMembers], [false, 20 + more]);
});

test('a higher trading post has more and cheaper offers', t => {
  const { kingdom, ask } = playing(t);
  const caravan = level => {
    kingdom.buildings.find(({ code }) => code === BuildingCode.tradingpost).level = level;
    kingdom.refreshStats();
    return ask('/kingdom/caravan/list').caravan.items;
  };
  const young = caravan(1);
  kingdom.crystal = young[0].cost;
  assert.ok(ask('/kingdom/caravan/buy', { caravanItemId: young[0]._id }).result);
  const old = caravan(30);
  assert.deepEqual([young.length, old.length], [8, 12]);
  assert.equal(old[0].amount, young[0].amount - 1);
  for (const [i, { code, cost }] of young.entries()) {
    assert.equal(old[i].code, code);
    assert.ok(old[i].cost < cost || cost < 9, `${old[i].cost} instead of ${cost}`);
  }
});

test('research of the alliance increases the time that help saves', t => {
  const { kingdom, game, ask, advance } = playing(t);
  const alliance = kingdom.world.findOpenAlliance();
  kingdom.world.joinAlliance(kingdom, alliance._id);
  const saved = task => {
    const { _id } = kingdom.startTask(task, 9000, { position: 1 });
    advance(20);
    return ask('/alliance/help/list').myTasks.find(one => one._id === _id).totalReductTime;
  };
  const { code, level } = best('alliance_research', AbilityCode.alliance_help_speedup);
  const estate = updatedResearchStoreAndShop(alliance, game);
  estate.researches.delete(code);
  kingdom.refreshStats();
  const before = saved(1);
  estate.researches.set(code, { code, level, point: 0 });
  kingdom.refreshStats();
  assert.equal(saved(8), Math.round(before * 1.3));
});

test('action points refill at a steady rate, however often some are spent', t => {
  const { kingdom, game, advance } = playing(t);
  const points = { value: 50, lastUpdated: game.isoNow() };
  Object.assign(kingdom, { actionPoint: points, dragoActionPoint: points });
  for (let i = 0; i < 15; i++) {
    advance(240);
    actionPoints.changePoints(kingdom, -1);
    actionPoints.changeDragonPoints(kingdom, -1);
  }
  assert.deepEqual([kingdom.actionPoint.value, kingdom.dragoActionPoint.value], [50 - 15 + 12, 50 - 15 + 6]);
});

test('resources and healing progress are kept when bonuses change', t => {
  const { kingdom, game, ask, advance } = playing(t);
  const points = () => {
    ask('/quest/main');
    return kingdom.actionPoint.value;
  };
  const bless = (code, ability, value, seconds) =>
    kingdom.addBuff(
      { code, ability_1: ability, ability_type_1: value < 1 ? 2 : 1, ability_value_1: value },
      2,
      {},
      game.now() + seconds * 1000,
    );
  kingdom.actionPoint = { value: 100, lastUpdated: game.isoNow() };
  bless(1, AbilityCode.max_action_point, 50, 100 * 300);
  advance(100 * 300 + 1);
  assert.equal(points(), 200, 'when it is over');
  advance(3600);
  bless(2, AbilityCode.max_action_point, 60, 300);
  assert.equal(points(), 200);
  advance(299);
  kingdom.refreshStats();
  assert.equal(points(), 200, 'he was full, and has rested no time yet');

  kingdom.changeTroopCount(TroopCode.militia, 10000);
  fights.hospitalizeFallenAndGetLosses(kingdom, some(1000));
  const left = () => {
    const [{ startTime, time }] = ask('/kingdom/hospital/wounded').wounded.flat();
    return (Date.parse(startTime) - game.now()) / 1000 / time + 1; // the part that is still to heal
  };
  const [{ time }] = ask('/kingdom/hospital/wounded').wounded.flat();
  bless(3, AbilityCode.healing_time_reduced, 0.3, time / 2);
  advance(time / 2 - 1);
  const before = left();
  advance(2);
  assert.ok(Math.abs(before - left()) < 0.01, `${before}, then ${left()}`);
  assert.ok(kingdom.buildings.find(({ code }) => code === BuildingCode.hospital).param.wounded.length);
});
