'use strict';
// What a place on the map tells everybody, and the overview of a world with what matters to him who looks.
const { KINGDOM, shrineOf } = require('../state/land');
const { COUNCIL, isShared } = require('../state/map_codes');
const { refuse } = require('../services/refuse');
const { LEADER } = require('../state/membership');
const { isShrine } = require('./territory');

const VILLAGE = 20600101;
const MARK = { home: 0, leader: 1, ally: 2, shrine: 3, council: 4, village: 5, giant: 19, field: 20 };
const GIANT = 20200207;

// The world that somebody looks at
function worldOf({ game, loc }, ask) {
  const world = game.world(ask.worldId || loc[0]);
  if (!world) throw refuse('cant_find');
  return world;
}

// How the overview of the world marks an object, if at all
function markOf(kingdom, world, fo) {
  const { id, allianceId } = fo.occupied || {};
  if (fo.code === COUNCIL) return MARK.council;
  if (isShrine(fo)) return MARK.shrine;
  if (fo.code === GIANT) return MARK.giant;
  if (id === kingdom._id && fo.code === KINGDOM) return MARK.home;
  if (!kingdom.allianceId || allianceId !== kingdom.allianceId) return undefined;
  if (fo.code === VILLAGE) return MARK.village;
  if (isShared(fo)) return MARK.field;
  if (fo.code !== KINGDOM) return undefined;
  return world.person(id)?.rank === LEADER ? MARK.leader : MARK.ally;
}

module.exports = {
  '/field/fieldobject/info'({ ask, game }) {
    const fo = game.findObject(ask.foId);
    if (!fo) throw refuse('not_exist_fo');
    return { fo };
  },

  '/field/worldmap/objects'({ kingdom, ask }) {
    const world = worldOf(kingdom, ask);
    return {
      objects: [
        ...(world.marks?.() || []),
        ...[...world.land.objects.values()].flatMap(fo => {
          const type = markOf(kingdom, world, fo);
          return type === undefined
            ? []
            : [{ type, loc: fo.loc, worldId: world.id, ...(isShrine(fo) ? { shrine: shrineOf(fo) } : {}) }];
        }),
      ],
    };
  },

  '/field/worldmap/shrines'({ kingdom, ask }) {
    const { land, id } = worldOf(kingdom, ask);
    return {
      objects: land.shrines().map(fo => ({
        type: fo.code === COUNCIL ? MARK.council : MARK.shrine,
        loc: fo.loc,
        worldId: id,
        shrine: shrineOf(fo),
      })),
    };
  },
};
