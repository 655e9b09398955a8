'use strict';
// Which land belongs to an alliance: what lies around its shrines and buildings.
const { FoCode } = require('../content/codes');
const { isOnTerritory } = require('../alliance/building_kinds');

const SHRINE = 24; // cells around one, in each direction

const isShrine = ({ code }) => code >= FoCode.parliament && code <= FoCode.shrine_3;

// Whether somebody's alliance holds the cell: around its shrines, and its buildings that are finished. On
// battlefields the land around a citadel belongs to his continent.
function holds({ land, worldId, allianceId }, x, y) {
  const isNear = ([, fx, fy]) => x >= fx - SHRINE && y >= fy - SHRINE && x < fx + SHRINE && y < fy + SHRINE;
  return [...land.objects.values()].some(fo => {
    const { siege, building } = fo.param || {};
    if (isShrine(fo)) return Boolean(allianceId) && siege?._id === allianceId && isNear(fo.loc);
    const isOurs =
      fo.code === FoCode.bf_center
        ? building.siege?.worldId === worldId
        : Boolean(allianceId) && building?.alliance?._id === allianceId && building.status;
    return isOurs && isOnTerritory(fo, x, y);
  });
}

module.exports = { isShrine, holds };
