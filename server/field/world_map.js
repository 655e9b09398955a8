'use strict';
// Queries of single map objects, and the overview of a world with the objects that matter to the player.
const { FoCode, ObjectType, MemberRank } = require('../content/codes');
const { shrineRecord } = require('../state/land');
const { isAllianceResource } = require('../state/map_codes');
const { refuse } = require('../services/refuse');
const { isShrine } = require('./territory');

function requireWorld({ game, loc }, ask) {
  const world = game.world(ask.worldId || loc[0]);
  if (!world) throw refuse('cant_find');
  return world;
}

// The type of an object in the overview, or undefined if it isn't shown there
function overviewTypeOf(kingdom, world, fo) {
  const { id, allianceId } = fo.occupied || {};
  if (fo.code === FoCode.parliament) return ObjectType.council;
  if (isShrine(fo)) return ObjectType.shrine;
  if (fo.code === FoCode.monster_gargantua) return ObjectType.monster_gargantua;
  if (id === kingdom._id && fo.code === FoCode.kingdom) return ObjectType.my;
  if (!kingdom.allianceId || allianceId !== kingdom.allianceId) return undefined;
  if (fo.code === FoCode.alliance_building_1) return ObjectType.alliance_center_my;
  if (isAllianceResource(fo)) return ObjectType.alliance_resource;
  if (fo.code !== FoCode.kingdom) return undefined;
  return world.findPersonInAnyWorld(id)?.rank === MemberRank.rank_leader
    ? ObjectType.alliance_leader
    : ObjectType.alliance_members;
}

module.exports = {
  '/field/fieldobject/info'({ ask, game }) {
    const fo = game.findMapObject(ask.foId);
    if (!fo) throw refuse('not_exist_fo');
    return { fo };
  },

  '/field/worldmap/objects'({ kingdom, ask }) {
    const world = requireWorld(kingdom, ask);
    return {
      objects: [
        ...(world.overviewSites?.() || []),
        ...[...world.land.objects.values()].flatMap(fo => {
          const type = overviewTypeOf(kingdom, world, fo);
          return type === undefined
            ? []
            : [
                {
                  type,
                  loc: fo.loc,
                  worldId: world.id,
                  ...(isShrine(fo) ? { shrine: shrineRecord(fo) } : {}),
                },
              ];
        }),
      ],
    };
  },

  '/field/worldmap/shrines'({ kingdom, ask }) {
    const { land, id } = requireWorld(kingdom, ask);
    return {
      objects: land.shrines().map(fo => ({
        type: fo.code === FoCode.parliament ? ObjectType.council : ObjectType.shrine,
        loc: fo.loc,
        worldId: id,
        shrine: shrineRecord(fo),
      })),
    };
  },
};
