'use strict';
// How far a kingdom is with what events ask for.
const { QuestType, QuestStatus, EventType } = require('../content/codes');
const { on } = require('../state/events');
const { count, points, ever, since } = require('./deeds');
const { targetsOf, stageId } = require('./event_calendar');
const { boxesReady } = require('./season_feast');

// The name under which an event's deeds are counted
const periodOf = ({ _id, mast, period = _id, ofWar: war }) => (war ? `event${mast}-${war._id}` : period);

function target(kingdom, event, i, row) {
  const id = `${stageId(event, i)}/${row.code}`;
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
    // a week or a war that is over can still be looked at
    return {
      ...record,
      status: claims ? QuestStatus.claim : QuestStatus.run,
      value: kingdom.eventPoints.get(id) || 0,
    };
  const deeds = event.type === EventType.unlimited ? ever(kingdom) : since(kingdom, periodOf(event));
  const done =
    row.type === QuestType.event_point ? pointsOf(kingdom, event, i) : count[row.type](kingdom, row, deeds);
  // A power that was reached can be claimed, though the kingdom may lose troops before.
  if (row.type === QuestType.power_target && done >= row.value && !claims) kingdom.claims.set(id, 0);
  const isReached = done >= row.value || kingdom.claims.has(id);
  return {
    ...record,
    value: isReached ? row.value : done,
    status: claims ? QuestStatus.claim : isReached ? QuestStatus.complete : QuestStatus.run,
  };
}

// The points of a stage. They stand still once the stage is over.
function pointsOf(kingdom, event, i) {
  const id = stageId(event, i);
  const [start, end] = event.stages[i];
  const now = kingdom.game.now();
  const code = targetsOf(event.mast, i)[0]?.purpose_1;
  if (start <= now && now < end && points[code])
    kingdom.eventPoints.set(id, points[code](kingdom, since(kingdom, id)));
  return kingdom.eventPoints.get(id) || 0;
}

// The stage that runs. A feast opens its next stage when the last is done, a contest opens one each day.
function current(kingdom, event) {
  const { stages } = event;
  if (event.byWork) {
    const open = stages.findIndex((_, i) =>
      targetsOf(event.mast, i).some(row => target(kingdom, event, i, row).status === QuestStatus.run),
    );
    return open < 0 ? stages.length - 1 : open;
  }
  const now = kingdom.game.now();
  const i = stages.findIndex(([start, end]) => start <= now && now < end);
  return i < 0 ? stages.length - 1 : i;
}

// Where something can be claimed: of a feast also the stages that are done, of a contest only what the day asks
function openStages(kingdom, event) {
  const last = current(kingdom, event);
  return event.byWork ? event.stages.map((_, i) => i).slice(0, last + 1) : [last];
}

// How much can be claimed, of a feast also its further gifts. The invasion's prizes come by themselves.
function ready(kingdom, event) {
  if (event.isOver || event.type === EventType.monster_invade) return 0;
  const done = openStages(kingdom, event)
    .flatMap(i => targetsOf(event.mast, i).map(row => target(kingdom, event, i, row)))
    .filter(({ status }) => status === QuestStatus.complete).length;
  return done + (event.byWork ? boxesReady(kingdom) : 0);
}

on({
  kingdomCreated(kingdom) {
    kingdom.claims = new Map(); // of events' targets
    kingdom.eventPoints = new Map();
  },
});

module.exports = { periodOf, target, pointsOf, current, openStages, ready };
