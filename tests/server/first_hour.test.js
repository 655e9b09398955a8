'use strict';
// The first hour of simulated players: one follows the main quests, the other claims no gifts.
const test = require('node:test');
const assert = require('node:assert/strict');
const guest = require('./guest');
const { tables, abilitiesOf } = require('../../server/state/tables');
const {
  AbilityCode,
  BuildingCode,
  MarchType,
  FoCode,
  QuestType,
  TroopCode,
  TaskCode,
  ItemCode,
  QuestStatus,
  TaskStatus,
} = require('../../server/content/codes');
const { distance } = require('../../server/state/land');

const [HOURGLASS, HORN, HARVEST] = [ItemCode.hourglass_1m, ItemCode.horn_of_plenty, 10001];
const GATHERERS = 100; // troops that gather; the others hunt
const packs = [AbilityCode.food, AbilityCode.wood, AbilityCode.stone, AbilityCode.gold].map(gives =>
  tables.item.filter(row => abilitiesOf(row).some(([code]) => code === gives)),
);
const HOMES = [BuildingCode.arcademy, BuildingCode.barrack]; // buildings with tasks to claim
const FIELDS_AT_HOME = [
  BuildingCode.farm,
  BuildingCode.lumbercamp,
  BuildingCode.quarry,
  BuildingCode.goldmine,
];
const STEP = 5; // seconds between two taps

function player(t) {
  const { game, kingdom, land, ask: answer, advance } = guest(t, { clock: '2026-05-04T12:00:00Z' });
  const ask = (path, json) => {
    const reply = answer(path, json);
    if (reply === 'insufficient_resources') provide();
    return typeof reply === 'string' ? { refused: reply } : reply;
  };
  // Harvests, opens packs, and gathers the scarcest resource.
  function provide() {
    for (const { position, param } of kingdom.buildings)
      if (param?.prod) answer('/kingdom/resource/harvest', { position });
    const least = kingdom.resources.indexOf(Math.min(...kingdom.resources));
    for (const { code, canuse } of packs[least])
      if (canuse && kingdom.count(code)) answer('/item/use', { code, amount: kingdom.count(code) });
    if (!kingdom.marches().length)
      march(
        MarchType.gather,
        ({ code, occupied }) => code === FoCode.mine_food + least && !occupied?.id,
        GATHERERS,
      );
  }

  const free = () =>
    Array.from({ length: 16 }, (_, i) => 101 + i).find(position => !kingdom.buildingAt(position));
  const found = buildingCode => ask('/kingdom/building/build', { position: free(), buildingCode });
  // Upgrades required buildings first.
  function raise(code, level) {
    if (kingdom.highestLevel(code) >= level) return;
    const next = tables.building.find(
      row => row.code === code && row.level === kingdom.highestLevel(code) + 1,
    );
    for (const n of [1, 2])
      if (next[`building_${n}`] && kingdom.highestLevel(next[`building_${n}`]) < next[`building_level_${n}`])
        return void raise(next[`building_${n}`], next[`building_level_${n}`]);
    const own = kingdom.buildings.find(b => b.code === code && b.level === kingdom.highestLevel(code));
    if (own) ask('/kingdom/building/upgrade', { position: own.position });
    else found(code);
  }
  const train = troopCode =>
    ask('/kingdom/barrack/train', {
      troopCode,
      amount: Math.floor(kingdom.boosted([82, 87 + (Math.floor(troopCode / 100) % 10)], 0)),
    });
  function march(marchType, fits, most = Infinity) {
    if (kingdom.marches().length >= 2 || !kingdom.troopsAtHome().length) return;
    const far = ({ loc }) => distance(loc, kingdom.loc);
    const target = [...land.objects.values()].filter(fits).sort((a, b) => far(a) - far(b))[0];
    if (!target) return;
    const size = Math.floor(kingdom.boosted([12], 0));
    const marchTroops = kingdom
      .troopsAtHome()
      .slice(0, 1)
      .map(({ code, amount }) => ({ code, amount: Math.min(amount, size, most) }));
    ask('/field/march/start', { toLoc: target.loc, marchType, marchTroops });
  }

  const ways = {
    [QuestType.build_target]: ({ targetCode, targetValue }) => raise(targetCode, targetValue),
    [QuestType.build_multi_target]: ({ targetCode }) => found(targetCode),
    [QuestType.research_target]: ({ targetCode }) =>
      ask('/kingdom/arcademy/research', { researchCode: targetCode }),
    [QuestType.train]: () => train(TroopCode.militia),
    [QuestType.total_troops]: () => train(TroopCode.militia),
    [QuestType.train_target]: ({ targetCode }) => train(targetCode),
    [QuestType.alliance_join]: () =>
      ask('/alliance/join', { allianceId: kingdom.world.findOpenAlliance()._id }),
    [QuestType.change_profile_name]: () => ask('/kingdom/profile/change/name', { name: 'Aldric' }),
    [QuestType.help]: () => ask('/alliance/help/all'),
    [QuestType.monster_target]: ({ targetCode, targetCode2 }) =>
      march(
        MarchType.attack_monster,
        ({ code, level }) =>
          code === targetCode && level >= (targetCode2 || 1) && level <= (targetCode2 || 1) + 1,
      ),
    [QuestType.gathering_target]: ({ targetCode }) =>
      march(MarchType.gather, ({ code, occupied }) => code === targetCode + 10000100 && !occupied?.id),
    [QuestType.spy]: () =>
      march(MarchType.spy, ({ code, _id }) => code === FoCode.kingdom && _id !== `fo-${kingdom._id}`),
    [QuestType.equip_treasure]: () =>
      ask('/kingdom/treasure/equip', { itemId: `${kingdom._id}-${HORN}`, equip: true }),
    [QuestType.use_speedup_item]: () =>
      kingdom.tasks[0] &&
      ask('/kingdom/task/speedup', { taskId: kingdom.tasks[0]._id, code: HOURGLASS, amount: 1 }),
    [QuestType.buy_caravan]: () =>
      ask('/kingdom/caravan/list').caravan.items.some(
        ({ _id }) => ask('/kingdom/caravan/buy', { caravanItemId: _id, amount: 1 }).result,
      ),
  };
  function act() {
    for (const code of HOMES)
      ask('/kingdom/task/claim', { position: kingdom.buildings.find(b => b.code === code)?.position });
    for (const { code, status } of ask('/quest/list').sideQuests)
      if (status === QuestStatus.complete) ask('/quest/claim', { code });
    const { mainQuest } = ask('/quest/main');
    if (mainQuest.status === QuestStatus.complete) return void ask('/quest/claim', { code: mainQuest.code });
    ways[mainQuest.questType](mainQuest);
    // Starts tasks in the city while marches are under way.
    if (!kingdom.findTask(TaskCode.build)) raise(BuildingCode.castle, kingdom.level + 1);
    if (!kingdom.findTask(TaskCode.train)) train(TroopCode.militia);
    if (kingdom.actionPoint.value > 100)
      march(MarchType.attack_monster, ({ code, level }) => code === FoCode.monster_1 && level === 1);
    const long = kingdom.tasks.find(
      ({ status, expectedEnded }) =>
        status === TaskStatus.run && Date.parse(expectedEnded) - game.now() > 120e3,
    );
    if (long) ask('/kingdom/task/speedup', { taskId: long._id, code: HOURGLASS, amount: 1 });
  }
  // Uses only resources of two fields of each kind, of gatherers and of hunters.
  function liveAlone() {
    const few = FIELDS_AT_HOME.find(code => kingdom.buildings.filter(b => b.code === code).length < 2);
    ask('/kingdom/task/claim', {
      position: kingdom.buildings.find(b => b.code === BuildingCode.barrack)?.position,
    });
    if (!kingdom.highestLevel(BuildingCode.barrack)) found(BuildingCode.barrack);
    else if (!kingdom.findTask(TaskCode.build) && few) found(few);
    else if (!kingdom.findTask(TaskCode.build)) raise(BuildingCode.castle, kingdom.level + 1);
    if (kingdom.findTask(TaskCode.build) && !kingdom.findTask(TaskCode.train)) train(TroopCode.militia);
    if (kingdom.actionPoint.value > 10)
      march(MarchType.attack_monster, ({ code, level }) => code === FoCode.monster_1 && level === 1);
  }
  return {
    kingdom,
    ask,
    // Returns the longest time without construction, in minutes.
    play(minutes, live = act, step = STEP) {
      let [idle, most] = [0, 0];
      for (let s = 0; s < minutes * 60; s += step) {
        live();
        idle = kingdom.findTask(TaskCode.build) ? 0 : idle + step / 60;
        most = Math.max(most, idle);
        advance(step);
      }
      return most;
    },
    liveAlone,
  };
}

test('a player who follows the main quests rises steadily from the first hour on', t => {
  const { kingdom, ask, play } = player(t);
  play(15);
  assert.ok(kingdom.lord.level >= 3, `${kingdom.lord.xp} after a quarter of an hour`);
  play(45);
  assert.ok(kingdom.lord.level >= 6, `${kingdom.lord.xp} after an hour`);
  for (const code of [11001, 12001, 13001])
    for (let point = 1; point <= 5; point++)
      assert.ok(ask('/lord/mastery/train', { code }).result, `${code}: ${point}`);

  assert.ok(
    kingdom.actionCounts.pack > 5 && kingdom.actionCounts.harvest,
    'what the story gives is not enough',
  );
  assert.ok(kingdom.level >= 6, `castle ${kingdom.level}`);

  assert.ok(kingdom.actionCounts.treasure, 'the story asked for the horn');
  const harvests = kingdom.actionCounts.harvest;
  assert.ok(ask('/skill/use', { code: HARVEST }).result);
  assert.ok(kingdom.actionCounts.harvest > harvests, 'as if done by hand');

  ask('/item/use', { code: ItemCode.skin_chest, amount: kingdom.count(ItemCode.skin_chest) });
  const [own, ...others] = ask('/kingdom/skin/list').skins.map(({ _id }) => _id);
  assert.ok(ask('/kingdom/skin/equip', { itemId: own }).result);
  assert.equal(ask('/item/combine/skin/legends', { skinIds: others.slice(0, 3) }).skin.grade, 4);
});

test('a player who claims no gifts rises too, without long waits', t => {
  const { kingdom, play, liveAlone } = player(t);
  const idle = play(60, liveAlone, 20);
  assert.ok(idle < 15, `${idle} minutes`);
  assert.ok(kingdom.level >= 6, `castle ${kingdom.level}`);
});
