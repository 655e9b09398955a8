'use strict';
// The player's tasks show the current stage of each march.
const { on } = require('../state/events');
const { isField, resourceIndex } = require('../state/map_codes');
const { MarchType, MarchState, TaskCode, TaskStatus } = require('../content/codes');

const isSupporting = ({ state, marchType }) =>
  state === MarchState.working && marchType === MarchType.support;

// `rally`: the rally that the march has joined; `rises`: the building task at its place
function taskCodeOf({ state, marchType }, rally, isLeader, buildTask) {
  switch (state) {
    case MarchState.returning:
    case MarchState.finished:
      return TaskCode.march_return;
    case MarchState.rally:
      return TaskCode.rally_joined;
    case MarchState.rally_joined:
      return [MarchState.march, MarchState.returning].includes(rally?.state)
        ? TaskCode.rally_march
        : TaskCode.rally_joined;
    case MarchState.working:
      if (buildTask) return TaskCode.build_alliance_building;
      return marchType === MarchType.gather ? TaskCode.gather : TaskCode.support;
    default:
      return isLeader ? TaskCode.rally_march : TaskCode.march;
  }
}

function updateMarchTask(marchControl, march) {
  const { person, target, rally, members } = marchControl.orderOf(march);
  if (person.isNeighbour) return;
  const { state, fromLoc, toLoc, drago } = march;
  const _id = `task-${march._id}`;
  const known = person.fieldTasks.some(task => task._id === _id);
  const joined = state === MarchState.rally_joined;
  const timing = joined ? rally : march;
  const rises = isSupporting(march) && target.param?.building?.buildTask;
  const task = {
    _id,
    code: taskCodeOf(march, rally, Boolean(members), rises),
    status: state === MarchState.finished ? TaskStatus.complete : TaskStatus.run,
    started: timing.startTime,
    expectedEnded: rises ? rises.expectedEnded : timing.endTime,
    time: rises ? rises.time : timing.time,
    param: {
      moId: march._id,
      marchType: joined ? rally.marchType : march.marchType,
      fromLoc: joined ? rally.fromLoc : fromLoc,
      toLoc: joined ? rally.toLoc : toLoc,
      targetCode: ((joined && marchControl.orderOf(rally)?.target) || target).code, // the client may not know it
      foLoc: target.loc,
      foId: target._id,
      ...(members || joined ? { rallyMoId: (rally || march)._id } : {}),
      ...(isField(target) && march.marchType === MarchType.gather
        ? { gatherType: resourceIndex(target) }
        : {}),
      ...(drago ? { drago: true } : {}),
    },
  };
  person.fieldTasks = [
    ...person.fieldTasks.filter(other => other._id !== _id),
    ...(task.status === TaskStatus.run ? [task] : []),
  ];
  person.push(known ? '/task/update' : '/task/new', task);
}

on({
  initKingdom(kingdom) {
    kingdom.fieldTasks = [];
  },
});

module.exports = { updateMarchTask };
