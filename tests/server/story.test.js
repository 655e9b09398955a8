'use strict';
// Main and side quests, their monsters and rewards at all castle levels.
const test = require('node:test');
const assert = require('node:assert/strict');
const {
  QuestType,
  ResourceCode,
  BuildingCode,
  FoCode,
  ItemCode,
  TroopCode,
  MarchType,
  QuestGroup,
  QuestStatus,
  AbilityCode,
  EventMastCode,
} = require('../../server/content/codes');
const { emit } = require('../../server/state/events');
const guest = require('./guest');
const { callHook } = require('../../server/testing/test_hooks');
const { phrase } = require('../../server/services/texts');
const start = require('../../server/data/new_kingdom.json');
const { currentSeason } = require('../../server/quest/seasons');
const { tables, costsOf, rewardsOf, abilitiesOf } = require('../../server/state/tables');
const { removeAndRespawn } = require('../../server/march/renewal');
const { distance } = require('../../server/state/land');

const WALL = 8; // position of the wall
const DRUM = ItemCode.recruiting_drum;
const HOURGLASSES = [
  AbilityCode.task_speedup,
  AbilityCode.task_build_speedup,
  AbilityCode.task_research_speedup,
  AbilityCode.task_training_speedup,
];
const CLOCK = '2026-05-01T12:00:00Z';
const story = tables.quest.filter(({ group }) => group === QuestGroup.main);

// Completes all main quests before the first one of this kind.
function reach(kingdom, type, fits = () => true) {
  const goal = story.find(row => row.type === type && fits(row));
  for (const { code } of story) if (code < goal.code) kingdom.quests.add(code);
  emit('progressChanged', kingdom);
  return goal;
}

test('main quests pay for the special items of their next step', () => {
  const bag = new Map();
  const levels = new Map();
  const put = (code, amount) => bag.set(code, (bag.get(code) || 0) + amount);
  for (const quest of story) {
    for (
      let level = (levels.get(quest.purpose_1) || 1) + 1;
      quest.type === QuestType.build_target && level <= quest.value;
      level++
    ) {
      levels.set(quest.purpose_1, level);
      const { name, ...row } = tables.building.find(
        row => row.code === quest.purpose_1 && row.level === level,
      );
      for (const [code, amount] of costsOf(row))
        if (code > ResourceCode.crystal) {
          put(code, -amount);
          assert.ok(bag.get(code) >= 0, `${name} ${level} lacks ${-bag.get(code)} of ${code}`);
        }
    }
    for (const reward of rewardsOf(quest)) put(...reward);
  }
});

test('from castle level 6 on, main quests pay less than half of what they require', () => {
  const goods = list =>
    list.reduce((sum, [code, amount]) => sum + (code <= ResourceCode.gold ? amount : 0), 0);
  const levels = new Map();
  let [given, asked] = [0, 0];
  for (const quest of story) {
    const { type, purpose_1: code, value } = quest;
    const isNew = row => row.code === code && row.level > (levels.get(code) || 1) && row.level <= value;
    given += goods(rewardsOf(quest));
    if (type !== QuestType.build_target) continue;
    for (const row of tables.building.filter(isNew)) asked += goods(costsOf(row));
    levels.set(code, Math.max(value, levels.get(code) || 1));
    if (code !== BuildingCode.castle) continue;
    assert.ok(value < 7 || given < asked / 2, `castle ${value}: ${given} of ${asked}`);
    [given, asked] = [0, 0];
  }
});

test('hourglasses from main quests save a relevant part of the time at high levels, too', () => {
  const castles = tables.building.filter(({ code }) => code === BuildingCode.castle);
  let level = 1;
  for (const quest of story) {
    if (quest.type === QuestType.build_target && quest.purpose_1 === BuildingCode.castle) level = quest.value;
    const next = castles[level] || castles.at(-1);
    for (const [code, amount] of rewardsOf(quest))
      for (const [ability, , seconds] of abilitiesOf(tables.item.find(row => row.code === code) || {}))
        if (HOURGLASSES.includes(ability))
          assert.ok(seconds * amount > next.time / 100, `${seconds} seconds for castle ${next.level}`);
  }
});

test('gathering millions pays accordingly', () => {
  const quests = tables.quest.filter(
    ({ group, type }) => group === QuestGroup.side && type === QuestType.gathering,
  );
  for (const quest of quests) {
    const goods = rewardsOf(quest).filter(([code]) => code < ResourceCode.crystal);
    const share = goods.reduce((sum, [, amount]) => sum + amount, 0) / quest.value;
    assert.ok(share > 0.05 && share < 0.2, `${share} of ${quest.value}`);
  }
});

test('main quests for alliances are skipped without one, and offered later', t => {
  const { game, kingdom, ask } = guest(t, { clock: CLOCK });
  const { code } = reach(kingdom, QuestType.alliance_join);
  const told = () => ask('/quest/main').mainQuest;
  assert.equal(told().code, code, 'first he is asked to find some');
  callHook(game, 'state', { buildings: { 1: 5 } });
  while (kingdom.quests.size < story.length) {
    const next = told();
    if (!next) break;
    assert.ok(![QuestType.alliance_join, QuestType.help].includes(next.questType));
    kingdom.quests.add(next.code);
  }
  assert.ok(kingdom.quests.has(story.at(-1).code));
  kingdom.world.joinAlliance(kingdom, kingdom.world.findOpenAlliance()._id);
  assert.deepEqual([told().code, ask('/quest/claim', { code }).questCode], [code, code]);
  assert.equal(told().questType, QuestType.help);
});

test('a side quest that the list had no room for appears when it is complete', t => {
  const { kingdom, ask } = guest(t, { clock: CLOCK });
  emit('progressChanged', kingdom);
  const told = t.mock.method(kingdom, 'push');
  const isOf = quest => quest.group === QuestGroup.side && quest.questType === QuestType.heal_troops;
  assert.ok(!ask('/quest/list').sideQuests.some(isOf));
  kingdom.countAction('heal', 100);
  assert.ok(told.mock.calls.some(({ arguments: [path, quest] }) => path === '/quest/update' && isOf(quest)));
});

test('a target power that was reached can be claimed after losses', t => {
  const { game, kingdom, ask } = guest(t, { clock: CLOCK });
  const army = amount => callHook(game, 'state', { troops: { [TroopCode.militia]: amount } });
  const ofPower = ({ questType }) => questType === QuestType.power_target;
  const weekly = () => {
    const { _id: rootEventId } = ask('/event/list').events.find(
      ({ mastCode }) => mastCode === EventMastCode.growing_power,
    );
    const { event, eventKingdom } = ask('/event/info', { rootEventId });
    return { event, work: eventKingdom.events[0] };
  };
  army(20000);
  assert.equal(weekly().work.status, QuestStatus.complete);
  army(0);
  const { event, work } = weekly();
  const { code } = ask('/quest/list').sideQuests.find(ofPower);
  assert.ok(kingdom.power < work.value);
  assert.equal(ask('/quest/claim', { code }).questCode, code);
  assert.ok(ask('/event/claim', { eventId: event._id, code: work.code }).eventKingdom);
  assert.equal(ask('/event/claim', { eventId: event._id, code: work.code }), 'claimed');
  assert.equal(ask('/quest/list').sideQuests.find(ofPower).status, QuestStatus.run);
});

test('help counts the number of helped members', t => {
  const { kingdom, ask } = guest(t, { clock: CLOCK });
  kingdom.world.joinAlliance(kingdom, kingdom.world.findOpenAlliance()._id);
  const asked = ask('/alliance/help/list').otherTasks.length;
  const { value } = reach(kingdom, QuestType.help);
  assert.ok(asked >= value, 'one evening has friends enough');
  for (let taps = 0; taps < 3; taps++) ask('/alliance/help/all');
  assert.equal(kingdom.actionCounts.help, asked);
  assert.equal(ask('/quest/main').mainQuest.status, 2);
});

test('gathered resources count while the troops are gathering', t => {
  const { kingdom, land, ask, advance } = guest(t, { clock: CLOCK });
  const { loc } = [...land.objects.values()].find(
    ({ code, occupied }) => code === FoCode.mine_food && !occupied?.id,
  );
  kingdom.changeTroopCount(TroopCode.militia, 200);
  const { mo } = ask('/field/march/start', {
    toLoc: loc,
    marchType: MarchType.gather,
    marchTroops: [{ code: TroopCode.militia, amount: 200 }],
  });
  advance(mo.time + 600);
  assert.ok(kingdom.actionCounts.gather > 0);
  advance(30 * 3600);
  const { gather, gather10100001: food } = kingdom.actionCounts;
  assert.deepEqual([gather, kingdom.marches().length], [food, 0]);
  assert.equal(kingdom.resources[0], start.resources[0] + food, 'and all of it once');
});

test('monsters for main quests stand near the castle, and higher levels count', t => {
  const { kingdom, land, ask } = guest(t, { clock: CLOCK });
  const near = () =>
    [...land.objects.values()].filter(
      ({ code, level, loc }) =>
        code === FoCode.monster_3 &&
        level === 10 &&
        Math.max(Math.abs(loc[1] - kingdom.loc[1]), Math.abs(loc[2] - kingdom.loc[2])) <= 16,
    );
  reach(
    kingdom,
    QuestType.monster_target,
    ({ purpose_1, purpose_2 }) => purpose_1 === FoCode.monster_3 && purpose_2 === 10,
  );
  assert.ok(near().length >= 5, `${near().length}`);
  // Defeated monsters are replaced, up to the number that the quest needs.
  const all = land.objects.size;
  for (let i = 0; i < 3; i++) {
    removeAndRespawn(land, near()[0]);
    kingdom.countAction(`monster${FoCode.monster_3}/12`, 1);
    kingdom.countAction(`monster${FoCode.monster_3}/9`, 1); // of a lower level than the quest asks for
  }
  assert.ok(near().length >= 5);
  assert.ok(land.objects.size <= all);
  assert.equal(ask('/quest/main').mainQuest.value, 3);
});

test('no quest monster is covered by a castle that has moved', t => {
  const { kingdom, land, ask } = guest(t, { clock: CLOCK });
  reach(kingdom, QuestType.monster_target, ({ purpose_2 }) => purpose_2 === 10); // only few monsters have this level
  for (const type of [0, undefined])
    for (let i = 0; i < 20; i++) {
      const [, x, y] = kingdom.loc;
      kingdom.give(type === 0 ? ItemCode.target_teleport : ItemCode.random_teleport, 1);
      ask('/field/teleport', type === 0 ? { type, loc: land.findPlace(x + 20, y, FoCode.kingdom) } : {});
      assert.notDeepEqual(kingdom.loc, [1, x, y]);
      const hidden = [...land.questMonsters.keys()].filter(fo => land.objectAt(fo.loc[1], fo.loc[2]) !== fo);
      assert.deepEqual(hidden, []);
    }
});

test('hunters who find their monster gone get a refund and a mail', t => {
  const { kingdom, land, ask, advance } = guest(t, { clock: CLOCK });
  const hunt = fits => {
    const beast = [...land.objects.values()]
      .filter(fits)
      .sort((a, b) => distance(a.loc, kingdom.loc) - distance(b.loc, kingdom.loc))[0];
    return [
      beast,
      ask('/field/march/start', {
        toLoc: beast.loc,
        marchType: MarchType.attack_monster,
        marchTroops: [{ code: TroopCode.militia, amount: 50 }],
      }).mo,
    ];
  };
  kingdom.actionPoint.value = 1000; // above the limit, so that none are refilled
  // The monster disappears before the arrival, or during the fight.
  for (const early of [1, -2]) {
    const [beast, { time }] = hunt(({ code, level }) => code === FoCode.monster_1 && level === 1);
    assert.equal(kingdom.actionPoint.value, 990);
    advance(time - early);
    land.remove(beast._id);
    advance(10);
    assert.equal(kingdom.actionPoint.value, 1000);
    advance(time);
    assert.equal(kingdom.homeCount(TroopCode.militia), 100);
  }
  const letters = kingdom.mails.filter(({ subject }) => subject.subject === 'Too Late');
  assert.equal(letters.length, 2);
  assert.match(letters[0].content, /^Bog Orc: .*\n\n.* 10 action points/);
});

test("a castle's level limits the number of marches and troops", t => {
  const { kingdom, land, ask } = guest(t, { clock: CLOCK });
  const train = amount => ask('/kingdom/barrack/train', { troopCode: TroopCode.militia, amount, instant: 1 });
  kingdom.buildings.push(kingdom.newBuildingRecord(101, BuildingCode.barrack, 1));
  kingdom.refreshStats();
  kingdom.crystal = 1e5;
  const { numTroops, maxTroops } = ask('/kingdom/profile/troops').troops.info;
  kingdom.changeTroopCount(TroopCode.stableman, maxTroops - numTroops - 5);
  assert.equal(train(6), 'exceed_troops_limit');
  kingdom.give(DRUM, 1);
  assert.equal(ask('/item/use', { code: DRUM, amount: 1 }), 'exceed_troops_limit');
  assert.equal(kingdom.count(DRUM), 1);
  assert.ok(train(5).result);
  assert.equal(
    ask('/kingdom/barrack/train', { troopCode: TroopCode.militia, amount: 1 }),
    'exceed_troops_limit',
  );

  // At the highest castle level, the refusal doesn't suggest an upgrade.
  kingdom.buildings.find(({ code }) => code === BuildingCode.castle).level = 30;
  kingdom.refreshStats();
  kingdom.changeTroopCount(TroopCode.militia, ask('/kingdom/profile/troops').troops.info.maxTroops);
  assert.equal(train(1), 'exceed_room');
  assert.equal(ask('/item/use', { code: DRUM, amount: 1 }), 'exceed_room');
  const marchTroops = [{ code: TroopCode.militia, amount: kingdom.homeCount(TroopCode.militia) }];
  const { loc } = [...land.objects.values()].find(
    ({ code, occupied }) => code === FoCode.mine_food && !occupied,
  );
  const far = { marchType: MarchType.gather, toLoc: loc, marchTroops };
  assert.equal(ask('/field/march/start', far), 'exceed_march_size');
});

test('a day of play brings as many feast pieces in large as in small kingdoms', t => {
  const found = level => {
    const { kingdom } = guest(t, { clock: CLOCK });
    const { piece } = currentSeason(kingdom);
    for (const b of kingdom.buildings) b.level = level;
    for (let position = 101; position < 105; position++)
      kingdom.buildings.push(kingdom.newBuildingRecord(position, BuildingCode.farm, level));
    kingdom.buildings.push(kingdom.newBuildingRecord(110, BuildingCode.barrack, level));
    kingdom.refreshStats();
    const hour = kingdom.buildings.reduce((sum, { param }) => sum + (param?.prod || 0), 0);
    kingdom.countAction('monster', 10);
    for (let i = 0; i < 48; i++) kingdom.countAction('harvest10100001', hour / 2);
    kingdom.countAction('gather', 10 * hour);
    kingdom.countAction('train', 5 * kingdom.boosted([82], 0));
    return kingdom.count(piece);
  };
  const [hut, palace] = [1, 30].map(found);
  assert.ok(hut > 40 && Math.abs(hut - palace) <= 2, `${hut} and ${palace}`);
});

test('a repair restores a fifth of the wall', t => {
  const { kingdom, ask } = guest(t, { clock: '2026-05-01T12:00:00Z' });
  const { maxDurability } = ask('/kingdom/wall/info').wall;
  kingdom.wall.durability = 0;
  const { durability } = ask('/kingdom/wall/repair').wall;
  assert.equal(durability, Math.ceil(maxDurability / 5));
  assert.equal(ask('/kingdom/wall/repair'), 'wall_repair_time');
});

test('a wall keeps its damage in proportion when its durability changes', t => {
  const { kingdom, ask } = guest(t, { clock: CLOCK });
  const share = () => {
    const { durability, maxDurability } = ask('/kingdom/wall/info').wall;
    return durability / maxDurability;
  };
  const raise = () => {
    kingdom.buildingAt(WALL).level += 5;
    kingdom.refreshStats();
  };
  assert.equal(share(), 1);
  raise();
  assert.equal(share(), 1);
  kingdom.wall.durability /= 2;
  raise();
  assert.equal(share().toFixed(2), '0.50');
});

test("the first letter is in the player's language and uses his current name", t => {
  const { kingdom, ask, advance } = guest(t, { clock: CLOCK, taught: false });
  ask('/kingdom/enter');
  ask('/kingdom/profile/change/name', { name: 'Aldric' });
  ask('/kingdom/tutorial/finish', { code: 'prologue' });
  advance(120);
  const letter = kingdom.mails.find(({ from }) => from?._id);
  assert.match(letter.content, /Aldric/);
  assert.equal(letter.subject.subject, phrase('en', 'letterSubject', 0));
  assert.doesNotMatch(letter.content, /Lord 1/);
});

test('neighbours write different letters, and only to active players', t => {
  const { kingdom, ask, advance } = guest(t, { clock: CLOCK });
  const letters = () => kingdom.mails.flatMap(({ from, content }) => (from?._id ? content : []));
  for (let day = 0; day < 50; day++, advance(86400)) {
    ask('/kingdom/enter');
    if (day === 7) assert.ok(letters().length > 3, 'most in his first week');
  }
  const some = letters();
  assert.ok(some.length > 8 && new Set(some).size === some.length, some.join('\n'));
  advance(50 * 86400);
  assert.equal(letters().length, some.length);
});
