'use strict';
// Moves a castle to a random place, at most `far` cells away.
const { refuse } = require('../services/refuse');
const { AbilityCode, FoCode } = require('../content/codes');

const EDGE = 24;

module.exports = (kingdom, far) => {
  if (kingdom.boosted([AbilityCode.ban_teleport], 0) > 0) throw refuse('teleport_in_banteleport');
  if (kingdom.marches().length) throw refuse('teleport_in_march');
  const { land } = kingdom;
  const angle = Math.random() * 2 * Math.PI;
  const way = far * (0.3 + 0.6 * Math.random()); // leaves some cells to search for a free place
  const clampToMap = coordinate => Math.min(land.size - EDGE, Math.max(EDGE, Math.round(coordinate)));
  kingdom.loc = land.findPlace(
    clampToMap(kingdom.loc[1] + way * Math.cos(angle)),
    clampToMap(kingdom.loc[2] + way * Math.sin(angle)),
    FoCode.kingdom,
  );
  const castle = land.upsert(land.castleRecord(kingdom), { teleport: true });
  kingdom.refreshStats(); // bonuses depend on the place
  return castle;
};
