'use strict';
// The land that an alliance holds: its shrines, and the buildings that its leaders raise and tear down.
const { refuse } = require('../services/refuse');
const { on } = require('../state/news');
const { tables, needs } = require('../state/tables');
const { ResourceCode, AllianceBuildingStatus, MemberRank } = require('../content/codes');
const { shrineOf } = require('../state/land');
const { own, leads } = require('../state/membership');
const { estateOf } = require('./alliance_research');
const { siteOf, buildingsOf, lifeOf, raise, raze, tell } = require('./alliance_buildings');
const { kinds, kindOf } = require('./building_kinds');

const LAND = 2048;

function placeFor(kingdom, code, loc) {
  const [world, x, y] = loc;
  if (world !== kingdom.worldId || x >= LAND || y >= LAND || !kingdom.world.land.isFree(x, y, code, true))
    throw refuse('cant_build');
  return loc;
}

// The store pays for a building.
const priceOf = info =>
  [0, 1, 2, 3].map(i => (needs(info).find(([code]) => code === ResourceCode.food + i) || [0, 0])[1]);
const canPay = ({ game }, alliance, info) =>
  priceOf(info).every((price, i) => estateOf(alliance, game).store[i] >= price);
function build(world, alliance, info, loc) {
  const { land, game } = world;
  const estate = estateOf(alliance, game);
  const price = priceOf(info);
  estate.store = estate.store.map((amount, i) => amount - price[i]);
  const site = {
    _id: game.newId('site'),
    code: info.code,
    level: 1,
    loc,
    occupied: land.banner(alliance),
  };
  site.param = siteOf(world, alliance, site);
  raise(land, land.add(site));
  tell(land, site, '/alliance/build/start');
}

on({
  // A neighbour who leads builds what is missing near his castle, one after the other.
  stays({ world, allianceId, game }) {
    const alliance = world.alliances.get(allianceId);
    const leader = alliance && world.lead(allianceId);
    if (!leader?.isNeighbour || leader.loc[0] !== world.id || alliance.calm || game.isQuiet) return;
    const stand = buildingsOf(world, alliance);
    const info = kinds.find(({ code }) => !stand.some(one => one.code === code));
    const isBusy = stand.some(({ param }) => param.building.status === AllianceBuildingStatus.building);
    if (!info || isBusy || !canPay(world, alliance, info)) return;
    const [, x, y] = leader.loc;
    build(world, alliance, info, world.land.spot(x, y, info.code));
  },
});

module.exports = {
  '/alliance/shrine/list'({ kingdom }) {
    const { _id } = own(kingdom);
    const bonus = (row, kind) =>
      [1, 2, 3]
        .filter(i => row[`${kind}_${i}`])
        .map(i => [row[`${kind}_${i}`], row[`${kind}_type_${i}`], row[`${kind}_value_${i}`]]);
    return {
      shrines: kingdom.world.land
        .shrines()
        .filter(({ param }) => param.siege?._id === _id)
        .map(shrineOf)
        .map(shrine => {
          const row = tables.shrine.find(({ code }) => code === shrine.code);
          return { ...shrine, siegeBonus: bonus(row, 'ability'), territoryBonus: bonus(row, 'buff') };
        }),
    };
  },
  '/alliance/building/list'({ kingdom }) {
    const alliance = own(kingdom);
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
      alliance_resources: estateOf(alliance, kingdom.game).store,
    };
  },
  '/field/building/info'({ kingdom, ask, game }) {
    const site = game.findObject(ask.foId);
    if (site?.param.info && !kindOf(site.code)) return { building: site.param }; // on a battlefield
    if (!site || !kindOf(site.code)) throw refuse('not_exist_fo');
    return {
      building: {
        ...site.param,
        building: { ...site.param.building, durability: lifeOf(kingdom.world.land, site) },
      },
    };
  },

  '/alliance/building/build'({ kingdom, ask }) {
    const alliance = leads(kingdom);
    const info = kindOf(ask.code);
    if (!info) throw refuse('cant_build');
    if (buildingsOf(kingdom.world, alliance).some(({ code }) => code === info.code))
      throw refuse('has_building');
    const loc = placeFor(kingdom, info.code, ask.loc);
    if (!canPay(kingdom.world, alliance, info)) throw refuse('poor_alliance');
    build(kingdom.world, alliance, info, loc);
    return {};
  },
  '/alliance/building/destroy'({ kingdom, ask }) {
    const site = buildingsOf(kingdom.world, leads(kingdom, MemberRank.rank_leader)).find(
      ({ _id }) => _id === ask.buildingId,
    );
    if (!site) throw refuse('cant_find');
    raze(kingdom.world.land, site);
    return {};
  },
};
