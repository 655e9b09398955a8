'use strict';
// The results of the first lessons, which the client shows before the server knows them.
const test = require('node:test');
const assert = require('node:assert/strict');
const { ItemCode, BuildingCode } = require('../../server/content/codes');
const guest = require('./guest');

const FARMING = 30102001;
const HUNTS = 71100003; // a daily quest

test("a lesson's result exists when it is reported, and only once", t => {
  const { kingdom, ask } = guest(t, { taught: false });
  const report = code => ask('/kingdom/tutorial/finish', { code });
  const wealth = () => [
    ...kingdom.resources,
    kingdom.count(ItemCode.builders_hourglass_1m),
    kingdom.count(ItemCode.hourglass_1m),
  ];
  const { tutorialType, tutorials } = ask('/kingdom/enter').kingdom;
  assert.deepEqual([tutorialType, tutorials], [2, ['prologue', 'first_farm', 'first_hunt']]);
  ask('/kingdom/profile/change/name', { name: 'Aldric' });
  assert.deepEqual(
    [kingdom.name, kingdom.crystal, kingdom.count(ItemCode.change_name)],
    ['Aldric', 500, 1],
    'the first name is free',
  );

  report('prologue');
  const [told, push] = [[], kingdom.push];
  kingdom.push = (event, data) => {
    if (event === '/power/update') told.push(data.power);
    push.call(kingdom, event, data);
  };
  report('first_farm');
  kingdom.push = push;
  assert.deepEqual(told, [kingdom.power], 'it never falls below what the lesson has shown');
  assert.deepEqual(
    [
      kingdom.highestLevel(BuildingCode.farm),
      kingdom.highestLevel(BuildingCode.barrack),
      kingdom.researchLevel(FARMING),
    ],
    [1, 1, 1],
  );
  assert.equal(ask('/quest/main').mainQuest.code, 70100004);
  assert.ok(kingdom.buildingAt(101).harvested > 0.05 * kingdom.buildingAt(101).param.cap, 'a harvest waits');
  const rich = wealth();
  report('first_farm');
  assert.deepEqual(wealth(), rich);

  const learned = kingdom.lord.xp;
  report('TutorialMonster');
  const loot = wealth();
  assert.notDeepEqual(loot, rich);
  report('TutorialMonster');
  assert.deepEqual(wealth(), loot);
  const hunts = ask('/quest/list/daily').dailyQuest.quests.find(({ code }) => code === HUNTS);
  assert.deepEqual([kingdom.lord.xp - learned, hunts.value], [5, 1], 'it counts like any other hunt');

  report('first_hunt');
  assert.deepEqual(ask('/kingdom/enter').kingdom.tutorials, []);
});
