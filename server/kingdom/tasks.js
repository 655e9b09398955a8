'use strict';
// Running tasks of the city, such as construction, training and research: cancel, speed up, claim.
const { takeHourglassesAndGetSeconds } = require('./hourglass');
const {
  ResourceCode,
  AbilityCode,
  TaskCode,
  TaskStatus,
  BuildingCode,
  BuildingState,
} = require('../content/codes');
const { refuse } = require('../services/refuse');

const BUILDING_OF_TASK = {
  [TaskCode.research]: BuildingCode.arcademy,
  [TaskCode.train]: BuildingCode.barrack,
};

function requireTask(kingdom, id) {
  const task = kingdom.tasks.find(task => task._id === id);
  if (!task) throw refuse('no_task');
  return task;
}

module.exports = {
  BUILDING_OF_TASK,

  '/kingdom/task/all': ({ kingdom }) => ({ kingdomTasks: kingdom.tasks, fieldTasks: kingdom.fieldTasks }),

  // Refunds half of the resources and all items.
  '/kingdom/task/cancel'({ kingdom, ask }) {
    const task = requireTask(kingdom, ask.taskId);
    if (task.status !== TaskStatus.run) throw refuse('no_task');
    const b = task.param.position && kingdom.buildingAt(task.param.position);
    const { paid } = kingdom.removeTask(task, TaskStatus.cancel);
    for (const [code, amount] of paid) if (code > ResourceCode.gold) kingdom.give(code, amount);
    for (const [code, amount] of paid)
      if (code <= ResourceCode.gold) kingdom.resources[code - ResourceCode.food] += Math.floor(amount / 2);
    if (task.param.fromCode) {
      kingdom.changeTroopCount(task.param.fromCode, task.param.amount);
      kingdom.refreshStats();
    }
    const reply = { task, resources: kingdom.resources };
    if (!b) return reply;
    b.state = BuildingState.normal;
    if (b.level) return { ...reply, updateBuilding: b };
    kingdom.buildings = kingdom.buildings.filter(other => other !== b);
    return { ...reply, position: b.position };
  },

  // Collects trained troops, or the result of a research.
  '/kingdom/task/claim'({ kingdom, ask }) {
    const buildingCode = kingdom.buildingAt(ask.position)?.code;
    const tasks = kingdom.tasks.filter(({ code }) => BUILDING_OF_TASK[code] === buildingCode);
    const task = tasks.find(({ status }) => status === TaskStatus.complete);
    if (!task) throw refuse(tasks.length ? 'not_complete' : 'no_task');
    kingdom.applyAndRemoveTask(task, TaskStatus.claimed);
    return { task, buildingCode };
  },

  '/kingdom/task/speedup'({ kingdom, ask, game }) {
    const task = requireTask(kingdom, ask.taskId);
    if (task.status !== TaskStatus.run) throw refuse('no_task');
    const abilities = {
      [TaskCode.build]: AbilityCode.task_build_speedup,
      [TaskCode.adv_build]: AbilityCode.task_build_speedup,
      [TaskCode.train]: AbilityCode.task_training_speedup,
      [TaskCode.research]: AbilityCode.task_research_speedup,
    };
    const seconds = takeHourglassesAndGetSeconds(kingdom, ask, abilities[task.code]);
    task.expectedEnded = new Date(
      Date.parse(task.expectedEnded) - (seconds * 1000) / game.fast,
    ).toISOString();
    const b = task.param.position && kingdom.buildingAt(task.param.position);
    if (b) b.builded = task.expectedEnded;
    if (Date.parse(task.expectedEnded) <= game.now()) kingdom.endTaskOrAwaitClaim(task);
    else kingdom.scheduleEnd(task);
    return { task };
  },
};
