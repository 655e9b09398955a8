'use strict';
// Action points: hunts take them, time and waterskins bring them back.
const { actionPoint: FIRST } = require('../data/new_kingdom.json');
const { on } = require('../state/events');
const { refuse } = require('../services/refuse');
const { AbilityCode } = require('../content/codes');

const { fround } = Math;
const [MOST, GROWTH, CHEAPER] = [
  AbilityCode.max_action_point,
  AbilityCode.action_point_regen,
  AbilityCode.ap_reduce,
]; // abilities
const DRAGONS = { most: 100, growth: 1 / 600, way: 5 };

// The points that there are by now, and since when the next one grows. Whoever is full begins to rest only
// now. In single precision, as players' clients reckon: whoever reads that he has a point can use it.
function grown({ game }, { value, lastUpdated }, most, growth) {
  const since = Date.parse(lastUpdated);
  const each = fround(1 / growth);
  const more = Math.max(0, Math.floor(fround(fround((game.now() - since) / 1000) / each)));
  const isFull = value + more >= most;
  return {
    value: isFull ? Math.max(value, most) : value + more,
    lastUpdated: isFull ? game.date() : new Date(since + more * each * 1000).toISOString(),
  };
}

const most = kingdom => Math.floor(kingdom.boosted([MOST], 150));
const growth = kingdom => kingdom.boosted([GROWTH], 1 / 300);
const current = kingdom => grown(kingdom, kingdom.actionPoint, most(kingdom), growth(kingdom));
const rested = kingdom => current(kingdom).value;

function set(kingdom, points) {
  kingdom.actionPoint = points;
  kingdom.push('/actionPoint/update', points);
}

// Before his bonuses change: what has grown until now stays.
function settle(kingdom) {
  const points = current(kingdom);
  if (points.value !== kingdom.actionPoint.value || points.value >= most(kingdom)) set(kingdom, points);
}

function change(kingdom, points) {
  const { value, lastUpdated } = current(kingdom);
  set(kingdom, { value: value + points, lastUpdated });
}

// What a hunt for this monster takes
const effort = (kingdom, { action_point: points = 0 }) => Math.ceil(kingdom.boosted([CHEAPER], points));

// Dragons have points of their own, for the ways to the springs of DOV on which they lead troops.
const flown = kingdom => grown(kingdom, kingdom.dragoActionPoint, DRAGONS.most, DRAGONS.growth);
function dragons(kingdom) {
  const points = flown(kingdom);
  if (points.value !== kingdom.dragoActionPoint.value) kingdom.dragoActionPoint = points;
  return kingdom.dragoActionPoint;
}

function rouse(kingdom, points) {
  const { value, lastUpdated } = flown(kingdom);
  kingdom.dragoActionPoint = { value: value + points, lastUpdated };
  kingdom.push('/dragoActionPoint/update', kingdom.dragoActionPoint);
}

// Returns what the way takes.
function lead(kingdom) {
  if (dragons(kingdom).value < DRAGONS.way) throw refuse('tired_dragons');
  rouse(kingdom, -DRAGONS.way);
  return DRAGONS.way;
}

on({
  kingdomCreated(kingdom) {
    kingdom.actionPoint = { value: FIRST, lastUpdated: kingdom.game.date() };
    kingdom.dragoActionPoint = { value: DRAGONS.most, lastUpdated: kingdom.game.date() };
  },
  kingdomRecord: kingdom => ({ actionPoint: kingdom.actionPoint, dragoActionPoint: dragons(kingdom) }),
  boostsWillChange: settle,
});

module.exports = { rested, effort, change, dragons, rouse, lead };
