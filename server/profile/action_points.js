'use strict';
// Action points, which hunts cost and which regenerate with time. Dragons have their own.
const { actionPoint: FIRST } = require('../data/new_kingdom.json');
const { on } = require('../state/events');
const { refuse } = require('../services/refuse');
const { AbilityCode } = require('../content/codes');

const { fround } = Math;
const [MAX_POINTS, REGENERATION, REDUCTION] = [
  AbilityCode.max_action_point,
  AbilityCode.action_point_regen,
  AbilityCode.ap_reduce,
];
const DRAGON_RULES = { most: 100, growth: 1 / 600, way: 5 };

// The regenerated points, and since when the next one grows. Computed in single precision like in the client,
// so that a point that is shown there can be used.
function regeneratedState({ game }, { value, lastUpdated }, most, growth) {
  const since = Date.parse(lastUpdated);
  const each = fround(1 / growth);
  const more = Math.max(0, Math.floor(fround(fround((game.now() - since) / 1000) / each)));
  const isFull = value + more >= most;
  return {
    value: isFull ? Math.max(value, most) : value + more,
    lastUpdated: isFull ? game.isoNow() : new Date(since + more * each * 1000).toISOString(),
  };
}

const maxPoints = kingdom => Math.floor(kingdom.boosted([MAX_POINTS], 150));
const pointsPerSecond = kingdom => kingdom.boosted([REGENERATION], 1 / 300);
const currentState = kingdom =>
  regeneratedState(kingdom, kingdom.actionPoint, maxPoints(kingdom), pointsPerSecond(kingdom));
const currentPoints = kingdom => currentState(kingdom).value;

function setAndPushState(kingdom, state) {
  kingdom.actionPoint = state;
  kingdom.push('/actionPoint/update', state);
}

// Stores the points that have grown so far, before the bonuses change.
function accruePoints(kingdom) {
  const points = currentState(kingdom);
  if (points.value !== kingdom.actionPoint.value || points.value >= maxPoints(kingdom))
    setAndPushState(kingdom, points);
}

function changePoints(kingdom, points) {
  const { value, lastUpdated } = currentState(kingdom);
  setAndPushState(kingdom, { value: value + points, lastUpdated });
}

const huntCost = (kingdom, { action_point: points = 0 }) => Math.ceil(kingdom.boosted([REDUCTION], points));

// Action points of dragons, which marches to DOV springs cost
const currentDragonState = kingdom =>
  regeneratedState(kingdom, kingdom.dragoActionPoint, DRAGON_RULES.most, DRAGON_RULES.growth);
function accrueAndGetDragonState(kingdom) {
  const points = currentDragonState(kingdom);
  if (points.value !== kingdom.dragoActionPoint.value) kingdom.dragoActionPoint = points;
  return kingdom.dragoActionPoint;
}

function changeDragonPoints(kingdom, points) {
  const { value, lastUpdated } = currentDragonState(kingdom);
  kingdom.dragoActionPoint = { value: value + points, lastUpdated };
  kingdom.push('/dragoActionPoint/update', kingdom.dragoActionPoint);
}

// Takes the dragons' points for a march, and returns how many.
function payAndGetDragonMarchCost(kingdom) {
  if (accrueAndGetDragonState(kingdom).value < DRAGON_RULES.way) throw refuse('tired_dragons');
  changeDragonPoints(kingdom, -DRAGON_RULES.way);
  return DRAGON_RULES.way;
}

on({
  initKingdom(kingdom) {
    kingdom.actionPoint = { value: FIRST, lastUpdated: kingdom.game.isoNow() };
    kingdom.dragoActionPoint = { value: DRAGON_RULES.most, lastUpdated: kingdom.game.isoNow() };
  },
  kingdomRecordPart: kingdom => ({
    actionPoint: kingdom.actionPoint,
    dragoActionPoint: accrueAndGetDragonState(kingdom),
  }),
  boostsWillChange: accruePoints,
});

module.exports = {
  currentPoints,
  huntCost,
  changePoints,
  accrueAndGetDragonState,
  changeDragonPoints,
  payAndGetDragonMarchCost,
};
