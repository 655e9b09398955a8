'use strict';
// Quests, and the boxes of the day.
const { QuestGroup, ResourceCode } = require('../codes');
const { read } = require('../table');
const { rewards, nice, curve, range } = require('../rows');
const { inPacks } = require('./items');

const { story, side, daily, weekly, boxes, boxGoods, kinds } = read('quests');
const [DAILY, WEEKLY] = [71100001, 71200001]; // codes of the first daily and weekly quest

const iconOf = kind => {
  const found = kinds.find(one => one.kind === kind);
  if (!found) throw new Error(`tables/quests.js, kinds: there is no picture for kind ${kind}`);
  return `icon_quest_${found.icon}`;
};
const questRow = ({ code, kind, target, amount, monster_level = 0, pays }, group, pre) => ({
  code,
  pre,
  group,
  type: kind,
  purpose_1: target,
  purpose_2: monster_level,
  value: amount,
  recommend: 0,
  asset: iconOf(kind),
  ...rewards(pays),
});

const resourceRewards = foodAmount => [
  [ResourceCode.food, foodAmount],
  [ResourceCode.wood, foodAmount],
  [ResourceCode.stone, nice(foodAmount * 0.7)],
  [ResourceCode.gold, nice(foodAmount * 0.5)],
];
const storyQuests = story.map((one, i) =>
  questRow(
    { ...one, pays: [...resourceRewards(one.goods), ...one.pays] },
    QuestGroup.main,
    i ? story[i - 1].code : 0,
  ),
);

const isContinuation = (one, last) => last && one.kind === last.kind && one.target === last.target;
const sideQuests = side.map((one, i) =>
  questRow({ ...one }, QuestGroup.side, isContinuation(one, side[i - 1]) ? side[i - 1].code : 0),
);

const periodicQuests = (list, group, first) =>
  list.map((one, i) => ({ ...questRow({ ...one, code: first + i }, group, 0), desc_value_1: one.points }));

// The resources of all boxes grow with the castle, at high levels as fast as the production of its fields.
const goods = curve(boxGoods);
const sum = boxes.reduce((all, { box }) => all + box, 0);
const daily_quest_reward = range(1, 30).flatMap(castle =>
  boxes.map(({ box, points, thing, pays }) => ({
    min: castle,
    max: castle,
    level: box,
    point: points,
    asset: `icon_box0${box}`,
    klay: 0,
    ...rewards([inPacks(thing, (goods(castle) * box) / sum), ...pays]),
  })),
);

exports.tables = {
  quest: [
    ...storyQuests,
    ...sideQuests,
    ...periodicQuests(daily, QuestGroup.daily, DAILY),
    ...periodicQuests(weekly, QuestGroup.weekly, WEEKLY),
  ],
  daily_quest_reward,
};
