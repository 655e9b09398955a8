'use strict';
// Buildings: they cost what the tables say, take their time, and then stand.
const { find, needs, goodsOf, R, A } = require('../state/tables');
const { effects } = require('../profile/skills');
const { refuse } = require('../services/refuse');
const { TASK, STATUS, ends } = require('../state/kingdom');

const HOME = { [TASK.research]: 40100105, [TASK.train]: 40100201 };
const OUTER = 101;
const LAST = 116;

function finish(kingdom, { position, level }) {
  const b = kingdom.at(position);
  Object.assign(b, { level, state: 1, lastUpgraded: kingdom.game.date() });
  if (level === 1) b.lastHarvested = kingdom.game.date();
  kingdom.grown();
  kingdom.push('/building/update', b, 3);
}
for (const code of [TASK.build, TASK.secondBuild]) ends.set(code, finish);

function construct(kingdom, b, instant, isNew) {
  const level = b.level + 1;
  const row = find('building', b.code, level);
  if (!row) throw refuse('max_level');
  for (const n of [1, 2])
    if (row[`building_${n}`] && kingdom.best(row[`building_${n}`]) < row[`building_level_${n}`])
      throw refuse('not_enough_building');
  const seconds = Math.ceil(Math.fround(row.time / kingdom.boost([A.construction_speed], 1)));
  const code = instant ? 0 : kingdom.builder();
  const cost = needs(row);
  const work = { position: b.position, buildingCode: b.code, level };
  kingdom.pay(cost, seconds, instant);
  if (isNew) kingdom.buildings.push(b);

  if (instant) {
    finish(kingdom, work);
    return { [isNew ? 'newBuilding' : 'updateBuilding']: b, resources: kingdom.resources };
  }
  const newTask = kingdom.start(code, seconds, work, cost);
  Object.assign(b, { state: 2, builded: newTask.expectedEnded });
  return { newTask, [isNew ? 'newBuilding' : 'updateBuilding']: b, resources: kingdom.resources };
}

function standing(kingdom, position) {
  const b = kingdom.at(position);
  if (!b) throw refuse('no_building');
  if (b.state !== 1) throw refuse('already_in_construct');
  return b;
}

function taskOf(kingdom, id) {
  const task = kingdom.tasks.find(task => task._id === id);
  if (!task) throw refuse('no_task');
  return task;
}

// What stands on the fields, and what they would bear in some hours more
function harvest(kingdom, hours) {
  for (const b of kingdom.buildings) {
    if (!b.param?.prod) continue;
    const amount = kingdom.ready(b) + b.param.prod * hours;
    Object.assign(b, { harvested: 0, lastHarvested: kingdom.game.date() });
    kingdom.give(goodsOf(b), amount);
    kingdom.push('/building/update', b, 3);
    kingdom.did('harvest', 1);
    kingdom.did(`harvest${goodsOf(b)}`, amount);
  }
}
effects.set(A.instant_harvest, harvest);

module.exports = {
  '/kingdom/building/upgrade'({ kingdom, ask }) {
    const b = standing(kingdom, ask.position);
    if (ask.level !== undefined && ask.level !== b.level) throw refuse('wrong_level');
    return construct(kingdom, b, Boolean(ask.instant), false);
  },

  '/kingdom/building/build'({ kingdom, ask }) {
    const { position, buildingCode } = ask;
    if (kingdom.at(position)) throw refuse('already_built');
    if (
      position < OUTER ||
      position > LAST ||
      !(buildingCode > 40100200 && find('building', buildingCode, 1))
    )
      throw refuse('wrong_position');
    return construct(kingdom, kingdom.building(position, buildingCode, 0), Boolean(ask.instant), true);
  },

  '/kingdom/building/demolish'({ kingdom, ask }) {
    const b = standing(kingdom, ask.position);
    if (b.position < OUTER) throw refuse('cannot_demolish');
    if (
      kingdom.tasks.some(task => HOME[task.code] === b.code) &&
      kingdom.buildings.filter(other => other.code === b.code).length === 1
    )
      throw refuse('building_is_busy');
    if (b.param?.prod) kingdom.give(goodsOf(b), kingdom.ready(b)); // what stands on its field
    kingdom.buildings = kingdom.buildings.filter(other => other !== b);
    kingdom.grown();
    return { position: b.position };
  },

  '/kingdom/resource/harvest'({ kingdom, ask, game }) {
    const b = kingdom.at(ask.position);
    if (!b?.param?.prod) throw refuse('no_building');
    const harvested = kingdom.ready(b);
    const lastHarvested = game.date();
    Object.assign(b, { harvested: 0, lastHarvested });
    kingdom.resources[goodsOf(b) - R.food] += harvested;
    return { harvested: [{ position: b.position, harvested, lastHarvested }], resources: kingdom.resources };
  },

  '/kingdom/task/all': ({ kingdom }) => ({ kingdomTasks: kingdom.tasks, fieldTasks: kingdom.fieldTasks }),

  // Half of the resources come back, and all the items.
  '/kingdom/task/cancel'({ kingdom, ask }) {
    const task = taskOf(kingdom, ask.taskId);
    if (task.status !== STATUS.run) throw refuse('no_task');
    const b = task.param.position && kingdom.at(task.param.position);
    const { paid } = kingdom.close(task, STATUS.cancel);
    for (const [code, amount] of paid) if (code > R.gold) kingdom.give(code, amount);
    for (const [code, amount] of paid)
      if (code <= R.gold) kingdom.resources[code - R.food] += Math.floor(amount / 2);
    if (task.param.fromCode) {
      kingdom.addTroops(task.param.fromCode, task.param.amount);
      kingdom.grown();
    }
    const reply = { task, resources: kingdom.resources };
    if (!b) return reply;
    b.state = 1;
    if (b.level) return { ...reply, updateBuilding: b };
    kingdom.buildings = kingdom.buildings.filter(other => other !== b);
    return { ...reply, position: b.position };
  },

  // Calls out the trained troops, or the scholars with the result of their research.
  '/kingdom/task/claim'({ kingdom, ask }) {
    const buildingCode = kingdom.at(ask.position)?.code;
    const tasks = kingdom.tasks.filter(({ code }) => HOME[code] === buildingCode);
    const task = tasks.find(({ status }) => status === STATUS.complete);
    if (!task) throw refuse(tasks.length ? 'not_complete' : 'no_task');
    kingdom.close(task, STATUS.claimed);
    return { task, buildingCode };
  },

  '/kingdom/task/speedup'({ kingdom, ask, game }) {
    const task = taskOf(kingdom, ask.taskId);
    if (task.status !== STATUS.run) throw refuse('no_task');
    const abilities = {
      [TASK.build]: A.build_speedup,
      [TASK.secondBuild]: A.build_speedup,
      [TASK.train]: A.training_speedup,
      [TASK.research]: A.research_speedup,
    };
    const seconds = game.hourglass(kingdom, ask, abilities[task.code]);
    task.expectedEnded = new Date(
      Date.parse(task.expectedEnded) - (seconds * 1000) / game.fast,
    ).toISOString();
    const b = task.param.position && kingdom.at(task.param.position);
    if (b) b.builded = task.expectedEnded;
    if (Date.parse(task.expectedEnded) <= game.now()) kingdom.finish(task);
    else kingdom.wait(task);
    return { task };
  },
};
