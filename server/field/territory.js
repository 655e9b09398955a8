'use strict';
// Which land belongs to an alliance: what lies around its shrines and buildings.

const CITADEL = 20800301;
const SHRINE = 24; // cells around one, in each direction

const isShrine = ({ code }) => code >= 20400101 && code <= 20400401;

// Whether somebody's alliance holds the cell: around its shrines, and its buildings that are finished. On
// battlefields the land around a citadel belongs to his continent.
function holds({ land, worldId, allianceId }, x, y) {
  const within = (low, high) => x >= low[0] && y >= low[1] && x < high[0] && y < high[1];
  return [...land.objects.values()].some(fo => {
    const [, fx, fy] = fo.loc;
    const { siege, building, info } = fo.param || {};
    const half = Math.floor((info?.territory || 0) / 2);
    if (isShrine(fo))
      return (
        Boolean(allianceId) &&
        siege?._id === allianceId &&
        within([fx - SHRINE, fy - SHRINE], [fx + SHRINE, fy + SHRINE])
      );
    const isOurs =
      fo.code === CITADEL
        ? building.siege?.worldId === worldId
        : Boolean(allianceId) && building?.alliance?._id === allianceId && building.status;
    return isOurs && within([fx - half + 1, fy - half + 1], [fx + half + 1, fy + half + 1]);
  });
}

module.exports = { isShrine, holds };
