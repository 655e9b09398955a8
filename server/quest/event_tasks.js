'use strict';
// The progress of a kingdom in the targets of events.
const { QuestType, QuestStatus, EventType } = require('../content/codes');
const { on } = require('../state/events');
const { questProgress, eventPoints, allTimeCountGetter, findOrReplaceCounter } = require('./action_counts');
const { targetsOf, stageId } = require('./event_calendar');
const { countReadyBoxes } = require('./season_feast');

// The name of the period whose actions count for an event
const periodNameOf = ({ _id, mast, period = _id, ofWar: war }) => (war ? `event${mast}-${war._id}` : period);

function targetProgressRecord(kingdom, event, stage, row) {
  const id = `${stageId(event, stage)}/${row.code}`;
  const claims = kingdom.claims.get(id) || 0;
  const record = {
    _id: `${event.mast}-${row.code}`,
    code: row.code,
    questType: row.type,
    targetCode: row.purpose_1 || 0,
    targetValue: row.value,
    count: claims,
  };
  if (row.type === QuestType.recycle || event.start > kingdom.game.now())
    return { ...record, status: QuestStatus.run, value: 0 };
  if (event.isOver || (event.end <= kingdom.game.now() && kingdom.eventPoints.has(id)))
    // the saved points of an event that is over
    return {
      ...record,
      status: claims ? QuestStatus.claim : QuestStatus.run,
      value: kingdom.eventPoints.get(id) || 0,
    };
  const countOf =
    event.type === EventType.unlimited
      ? allTimeCountGetter(kingdom)
      : findOrReplaceCounter(kingdom, periodNameOf(event));
  const done =
    row.type === QuestType.event_point
      ? updateAndGetStagePoints(kingdom, event, stage)
      : questProgress[row.type](kingdom, row, countOf);
  // A target power stays reached when the kingdom loses troops later.
  if (row.type === QuestType.power_target && done >= row.value && !claims) kingdom.claims.set(id, 0);
  const isReached = done >= row.value || kingdom.claims.has(id);
  return {
    ...record,
    value: isReached ? row.value : done,
    status: claims ? QuestStatus.claim : isReached ? QuestStatus.complete : QuestStatus.run,
  };
}

// Updates the points of a stage while it is running, and returns them.
function updateAndGetStagePoints(kingdom, event, i) {
  const id = stageId(event, i);
  const [start, end] = event.stages[i];
  const now = kingdom.game.now();
  const code = targetsOf(event.mast, i)[0]?.purpose_1;
  if (start <= now && now < end && eventPoints[code])
    kingdom.eventPoints.set(id, eventPoints[code](kingdom, findOrReplaceCounter(kingdom, id)));
  return kingdom.eventPoints.get(id) || 0;
}

// The index of the current stage. Feasts open the next stage when all targets are complete, contests open one each day.
function currentStageIndex(kingdom, event) {
  const { stages } = event;
  if (event.byWork) {
    const open = stages.findIndex((_, i) =>
      targetsOf(event.mast, i).some(
        row => targetProgressRecord(kingdom, event, i, row).status === QuestStatus.run,
      ),
    );
    return open < 0 ? stages.length - 1 : open;
  }
  const now = kingdom.game.now();
  const i = stages.findIndex(([start, end]) => start <= now && now < end);
  return i < 0 ? stages.length - 1 : i;
}

// The indexes of stages with claimable targets: for feasts all up to the current one, for contests only that
function openStageIndexes(kingdom, event) {
  const last = currentStageIndex(kingdom, event);
  return event.byWork ? event.stages.map((_, i) => i).slice(0, last + 1) : [last];
}

// The number of claimable rewards, for the red dot
function countClaimable(kingdom, event) {
  if (event.isOver || event.type === EventType.monster_invade) return 0;
  const done = openStageIndexes(kingdom, event)
    .flatMap(i => targetsOf(event.mast, i).map(row => targetProgressRecord(kingdom, event, i, row)))
    .filter(({ status }) => status === QuestStatus.complete).length;
  return done + (event.byWork ? countReadyBoxes(kingdom) : 0);
}

on({
  initKingdom(kingdom) {
    kingdom.claims = new Map(); // how often each target was claimed, by 'EVENT/STAGE/TARGET'
    // 0 means reached, but not yet claimed
    kingdom.eventPoints = new Map();
  },
});

module.exports = {
  periodNameOf,
  targetProgressRecord,
  updateAndGetStagePoints,
  currentStageIndex,
  openStageIndexes,
  countClaimable,
};
