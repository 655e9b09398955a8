'use strict';
// The first lessons, and the opening scene before them.
const { read } = require('../table');

const { lessons } = read('tutorial');
const { friends, gravelord, monsters, steps } = read('prologue');

const stepTypeCode = (types, name, table) => {
  if (!types[name]) throw new Error(`tables/${table}: there is no step "${name}"`);
  return types[name];
};

const STEPS = { talk: 2, press: 3, place: 4, prey: 5, monster: 6, play: 100, scene: 101 };
const order = [...new Set(lessons.map(({ lesson }) => lesson))];
const tutorial_v3 = order.flatMap((view, l) =>
  lessons
    .filter(({ lesson }) => lesson === view)
    .map(({ step, what, delay }, i) => ({
      code: (l + 1) * 100 + i + 1,
      view,
      type: stepTypeCode(STEPS, step, 'tutorial.js, lessons'),
      delay,
      param_1: step === 'place' ? `Canvas/Kingdom/panelBuilding/objBuilding_${what}` : what,
      param_2: step === 'press' ? '0' : '',
    })),
);

const ACTS = {
  zoom: 1,
  say: 2,
  arrive: 3,
  attack: 4,
  gather: 5,
  rally: 6,
  leave: 7,
  extinguish: 8,
  deathkar: 9,
};
const [FRIEND, GRAVELORD, MONSTER] = [1, 2, 3];

exports.tables = {
  tutorial: [],
  tutorial_v2: [],
  tutorial_v3,
  tutorial_acting_position: [
    ...friends.map(({ thing, x, y }) => ({ type: FRIEND, x, y, param_1: `${thing}` })),
    ...gravelord.map(({ x, y }) => ({ type: GRAVELORD, x, y })),
    ...monsters.map(({ monster, x, y }) => ({ type: MONSTER, x, y, param_1: `${monster}`, param_2: '1' })),
  ],
  tutorial_acting: steps.map(({ step, delay, first, second }, i) => ({
    code: i + 1,
    view: 'acting',
    type: stepTypeCode(ACTS, step, 'prologue.js, steps'),
    delay,
    param_1: `${first}`,
    param_2: `${second}`,
  })),
};
