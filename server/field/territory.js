'use strict';
// The territory of alliances: the cells around their shrines and buildings.
const { FoCode } = require('../content/codes');
const { isOnTerritory } = require('../alliance/building_kinds');

const SHRINE = 24; // cells in each direction around a shrine

const isShrine = ({ code }) => code >= FoCode.parliament && code <= FoCode.shrine_3;
const isInShrineTerritory = ([, shrineX, shrineY], x, y) =>
  x >= shrineX - SHRINE && y >= shrineY - SHRINE && x < shrineX + SHRINE && y < shrineY + SHRINE;

// Whether a cell belongs to the person's alliance. Only finished buildings count. On battlefields, the cells around a
// citadel belong to the continent that holds it.
function isInTerritory({ land, worldId, allianceId }, x, y) {
  return [...land.objects.values()].some(fo => {
    const { siege, building } = fo.param || {};
    if (isShrine(fo))
      return Boolean(allianceId) && siege?._id === allianceId && isInShrineTerritory(fo.loc, x, y);
    const isOurs =
      fo.code === FoCode.bf_center
        ? building.siege?.worldId === worldId
        : Boolean(allianceId) && building?.alliance?._id === allianceId && building.status;
    return isOurs && isOnTerritory(fo, x, y);
  });
}

module.exports = { isShrine, isInTerritory };
