'use strict';
// Action points: hunts take them, time and waterskins bring them back.
const [MOST, GROWTH, CHEAPER] = [100, 117, 163]; // abilities

function rested(kingdom) {
  const { value, lastUpdated } = kingdom.actionPoint,
    most = Math.floor(kingdom.boost([MOST], 150)),
    passed = (kingdom.game.now() - Date.parse(lastUpdated)) / 1000;
  return value < most ? Math.min(most, value + Math.floor(passed * kingdom.boost([GROWTH], 1 / 300))) : value;
}

function change(kingdom, points) {
  kingdom.actionPoint = { value: rested(kingdom) + points, lastUpdated: kingdom.game.date() };
  kingdom.push('/actionPoint/update', kingdom.actionPoint);
}

// What a hunt for this monster takes
const effort = (kingdom, { action_point: points = 0 }) => Math.ceil(kingdom.boost([CHEAPER], points));

module.exports = { rested, change, effort };
