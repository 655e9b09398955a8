'use strict';
// Action points: hunts take them, time and waterskins bring them back.
const { actionPoint: FIRST } = require('../data/new_kingdom.json');
const { on } = require('../state/news');
const { refuse } = require('../services/refuse');
const { A } = require('../state/tables');

const [MOST, GROWTH, CHEAPER] = [A.max_action_point, A.action_point_regen, A.ap_reduce]; // abilities
const DRAGONS = { most: 100, growth: 1 / 600, way: 5 };

function grown({ game }, { value, lastUpdated }, most, growth) {
  const passed = Math.max(0, game.now() - Date.parse(lastUpdated)) / 1000;
  return value < most ? Math.min(most, value + Math.floor(passed * growth)) : value;
}

const most = kingdom => Math.floor(kingdom.boost([MOST], 150));
const growth = kingdom => kingdom.boost([GROWTH], 1 / 300);
const rested = kingdom => grown(kingdom, kingdom.actionPoint, most(kingdom), growth(kingdom));

// Before his bonuses change: what has grown until now stays, and whoever was full begins to rest only now.
function settle(kingdom) {
  const { game, actionPoint } = kingdom;
  const value = rested(kingdom);
  const isFull = value >= most(kingdom);
  if (value === actionPoint.value && !isFull) return;
  const time = isFull
    ? game.now()
    : Date.parse(actionPoint.lastUpdated) + ((value - actionPoint.value) / growth(kingdom)) * 1000;
  kingdom.actionPoint = { value, lastUpdated: new Date(time).toISOString() };
  kingdom.push('/actionPoint/update', kingdom.actionPoint);
}

function change(kingdom, points) {
  kingdom.actionPoint = { value: rested(kingdom) + points, lastUpdated: kingdom.game.date() };
  kingdom.push('/actionPoint/update', kingdom.actionPoint);
}

// What a hunt for this monster takes
const effort = (kingdom, { action_point: points = 0 }) => Math.ceil(kingdom.boost([CHEAPER], points));

// Dragons have points of their own, for the ways to the springs of DOV on which they lead troops.
function dragons(kingdom) {
  const value = grown(kingdom, kingdom.dragoActionPoint, DRAGONS.most, DRAGONS.growth);
  if (value !== kingdom.dragoActionPoint.value)
    kingdom.dragoActionPoint = { value, lastUpdated: kingdom.game.date() };
  return kingdom.dragoActionPoint;
}

function rouse(kingdom, points) {
  kingdom.dragoActionPoint = {
    value: dragons(kingdom).value + points,
    lastUpdated: kingdom.game.date(),
  };
  kingdom.push('/dragoActionPoint/update', kingdom.dragoActionPoint);
}

// Returns what the way takes.
function lead(kingdom) {
  if (dragons(kingdom).value < DRAGONS.way) throw refuse('tired_dragons');
  rouse(kingdom, -DRAGONS.way);
  return DRAGONS.way;
}

on({
  newKingdom(kingdom) {
    kingdom.actionPoint = { value: FIRST, lastUpdated: kingdom.game.date() };
    kingdom.dragoActionPoint = { value: DRAGONS.most, lastUpdated: kingdom.game.date() };
  },
  record: kingdom => ({ actionPoint: kingdom.actionPoint, dragoActionPoint: dragons(kingdom) }),
  boostsChange: settle,
});

module.exports = { rested, change, effort, dragons, rouse, lead };
