'use strict';
// Requests about the shrines and buildings of an alliance. Its leaders build and destroy the buildings.
const { refuse } = require('../services/refuse');
const { on } = require('../state/events');
const { tables, costsOf } = require('../state/tables');
const { ResourceCode, AllianceBuildingStatus, MemberRank } = require('../content/codes');
const { shrineRecord } = require('../state/land');
const { requireAlliance, requireAllianceWithRank } = require('../state/membership');
const { updatedResearchStoreAndShop } = require('./alliance_research');
const {
  createBuildingRecord,
  buildingsOf,
  currentDurability,
  startConstruction,
  destroyBuilding,
  pushToOwnersAndRefreshStats,
} = require('./alliance_buildings');
const { kinds, kindOf } = require('./building_kinds');

const WORLD_SIZE = 2048;

function requireFreePlace(kingdom, code, loc) {
  const [world, x, y] = loc;
  if (
    world !== kingdom.worldId ||
    x >= WORLD_SIZE ||
    y >= WORLD_SIZE ||
    !kingdom.world.land.isFree(x, y, code, true)
  )
    throw refuse('cant_build');
  return loc;
}

const buildingPrice = info =>
  [0, 1, 2, 3].map(i => (costsOf(info).find(([code]) => code === ResourceCode.food + i) || [0, 0])[1]);
const canAfford = ({ game }, alliance, info) =>
  buildingPrice(info).every((price, i) => updatedResearchStoreAndShop(alliance, game).store[i] >= price);
function deductPriceAndBuild(world, alliance, info, loc) {
  const { land, game } = world;
  const estate = updatedResearchStoreAndShop(alliance, game);
  const price = buildingPrice(info);
  estate.store = estate.store.map((amount, i) => amount - price[i]);
  const site = {
    _id: game.newId('site'),
    code: info.code,
    level: 1,
    loc,
    occupied: land.allianceOwnerRecord(alliance),
  };
  site.param = createBuildingRecord(world, alliance, site);
  startConstruction(land, land.addWithoutPush(site));
  pushToOwnersAndRefreshStats(land, site, '/alliance/build/start');
}

// An alliance led by a neighbour builds each missing kind near his castle, one at a time.
function buildMissingKind({ world, allianceId, game }) {
  const alliance = world.alliances.get(allianceId);
  const leader = alliance && world.leaderOf(allianceId);
  if (!leader?.isNeighbour || leader.loc[0] !== world.id || alliance.calm || game.isQuiet) return;
  const existing = buildingsOf(world, alliance);
  const info = kinds.find(({ code }) => !existing.some(one => one.code === code));
  const isBusy = existing.some(({ param }) => param.building.status === AllianceBuildingStatus.building);
  if (!info || isBusy || !canAfford(world, alliance, info)) return;
  const [, x, y] = leader.loc;
  deductPriceAndBuild(world, alliance, info, world.land.findPlace(x, y, info.code));
}

on({ stillOnline: buildMissingKind });

module.exports = {
  '/alliance/shrine/list'({ kingdom }) {
    const { _id } = requireAlliance(kingdom);
    const shrineBonuses = (row, column) =>
      [1, 2, 3]
        .filter(i => row[`${column}_${i}`])
        .map(i => [row[`${column}_${i}`], row[`${column}_type_${i}`], row[`${column}_value_${i}`]]);
    return {
      shrines: kingdom.world.land
        .shrines()
        .filter(({ param }) => param.siege?._id === _id)
        .map(shrineRecord)
        .map(shrine => {
          const row = tables.shrine.find(({ code }) => code === shrine.code);
          return {
            ...shrine,
            siegeBonus: shrineBonuses(row, 'ability'),
            territoryBonus: shrineBonuses(row, 'buff'),
          };
        }),
    };
  },
  '/alliance/building/list'({ kingdom }) {
    const alliance = requireAlliance(kingdom);
    const stand = buildingsOf(kingdom.world, alliance);
    return {
      buildings: kinds.map(
        info =>
          stand.find(({ code }) => code === info.code)?.param || {
            code: info.code,
            number: info.number,
            building: null,
            info,
          },
      ),
      alliance_resources: updatedResearchStoreAndShop(alliance, kingdom.game).store,
    };
  },
  '/field/building/info'({ kingdom, ask, game }) {
    const site = game.findMapObject(ask.foId);
    // a building of a battlefield belongs to no alliance
    if (site?.param.info && !kindOf(site.code)) return { building: site.param };
    if (!site || !kindOf(site.code)) throw refuse('not_exist_fo');
    return {
      building: {
        ...site.param,
        building: { ...site.param.building, durability: currentDurability(kingdom.world.land, site) },
      },
    };
  },

  '/alliance/building/build'({ kingdom, ask }) {
    const alliance = requireAllianceWithRank(kingdom);
    const info = kindOf(ask.code);
    if (!info) throw refuse('cant_build');
    if (buildingsOf(kingdom.world, alliance).some(({ code }) => code === info.code))
      throw refuse('has_building');
    const loc = requireFreePlace(kingdom, info.code, ask.loc);
    if (!canAfford(kingdom.world, alliance, info)) throw refuse('poor_alliance');
    deductPriceAndBuild(kingdom.world, alliance, info, loc);
    return {};
  },
  '/alliance/building/destroy'({ kingdom, ask }) {
    const site = buildingsOf(kingdom.world, requireAllianceWithRank(kingdom, MemberRank.rank_leader)).find(
      ({ _id }) => _id === ask.buildingId,
    );
    if (!site) throw refuse('cant_find');
    destroyBuilding(kingdom.world.land, site);
    return {};
  },
};
