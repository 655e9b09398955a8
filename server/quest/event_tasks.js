'use strict';
// How far a kingdom is with what events ask for.
const { on } = require('../state/news');
const { count, points, ever, since } = require('./deeds');
const { TYPE, targetsOf, stageId } = require('./event_calendar');

const [RUN, COMPLETE, CLAIMED] = [1, 2, 3];
const [EXCHANGE, POINTS] = [148, 139];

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
  const isOn = !event.isOver && event.start <= kingdom.game.now();
  if (row.type === EXCHANGE || !isOn) return { ...record, status: RUN, value: 0 };
  if (event.end <= kingdom.game.now() && kingdom.eventPoints.has(id))
    // a war that is over can still be looked at
    return { ...record, status: claims ? CLAIMED : RUN, value: kingdom.eventPoints.get(id) };
  const deeds = event.type === TYPE.unlimited ? ever(kingdom) : since(kingdom, periodOf(event));
  const done = row.type === POINTS ? pointsOf(kingdom, event, i) : count[row.type](kingdom, row, deeds);
  return {
    ...record,
    value: Math.min(done, row.value),
    status: claims ? CLAIMED : done >= row.value ? COMPLETE : RUN,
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
      targetsOf(event.mast, i).some(row => target(kingdom, event, i, row).status === RUN),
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

// How much can be claimed. The invasion's prizes come by themselves.
function ready(kingdom, event) {
  if (event.isOver || event.type === TYPE.invasion) return 0;
  return openStages(kingdom, event)
    .flatMap(i => targetsOf(event.mast, i).map(row => target(kingdom, event, i, row)))
    .filter(({ status }) => status === COMPLETE).length;
}

on({
  newKingdom(kingdom) {
    kingdom.claims = new Map(); // of events' targets
    kingdom.eventPoints = new Map();
  },
});

module.exports = { RUN, COMPLETE, CLAIMED, EXCHANGE, periodOf, target, pointsOf, current, openStages, ready };
