'use strict';
// Garrisons of an alliance's buildings and shrines. Officers name their leader and can send troops home.
const { refuse } = require('../services/refuse');
const { MarchType, MarchState } = require('../content/codes');
const { requireAlliance, requireAllianceWithRank } = require('../state/membership');
const { troopsOfSize } = require('../state/neighbour_troops');
const { buildingsOf } = require('./alliance_buildings');

// Lists a building's garrison: its leader, then troops inside, then troops on their way.
function listGuardsAndArrivals({ world: { land } }, site) {
  const { marchControl } = land;
  const isLeader = mo => Boolean(marchControl.orderOf(mo).leads);
  return marchControl
    .guardsHereAndOnTheWay(site)
    .map(mo => ({
      kingdomId: mo.kingdomId,
      moId: mo._id,
      mo,
      troops: mo.troops,
      status: mo.state === MarchState.working ? 1 : 3,
    }))
    .sort((a, b) => isLeader(b.mo) - isLeader(a.mo) || a.status - b.status);
}

// Finds the march in a garrison of the alliance, or refuses.
function requireGuardAndAllianceSite(kingdom, moId) {
  const marchControl = kingdom.marchControlOf(moId);
  const march = marchControl?.findMarch(moId);
  const site = march && marchControl.orderOf(march)?.target;
  const siege = site && marchControl.land.siegeOf(site);
  const isOwnSite =
    site &&
    (siege ? siege.isHeldBy(kingdom) : buildingsOf(kingdom.world, requireAlliance(kingdom)).includes(site));
  if (!isOwnSite || !marchControl.guardsHereAndOnTheWay(site).includes(march)) throw refuse('cant_find');
  return { march, site, siege, marchControl };
}

// Sends troops of up to three neighbours to an empty site. The third is still on his way. Members with a
// march left may send a second one, so that no site stays empty while the others are at war.
function sendNeighboursIfUnguarded({ marchControl }, site, alliance, soldiersEach) {
  if (!alliance || marchControl.guardsHereAndOnTheWay(site).length) return;
  alliance.members
    .filter(one => marchControl.isUnshieldedNeighbourHere(one))
    .sort((a, b) => marchControl.isIdleNeighbour(b) - marchControl.isIdleNeighbour(a))
    .slice(0, 3)
    .forEach((friend, i) => {
      const troops = troopsOfSize(friend, soldiersEach);
      const march = marchControl.sendMarch(friend, {
        marchType: MarchType.support,
        target: site,
        troops,
        done: 0.5,
      });
      if (i < 2) marchControl.endStage(march);
    });
}
// Fills an empty building with neighbours' troops, which leave room for those of players.
function sendNeighboursToEmptyGarrison(land, site) {
  const { building, info } = site.param;
  sendNeighboursIfUnguarded(land, site, land.world.alliances.get(building.alliance._id), info.troops / 5);
}

module.exports = {
  sendNeighboursIfUnguarded,
  sendNeighboursToEmptyGarrison,

  '/field/building/supports'({ kingdom, ask }) {
    const siege = [kingdom.land, kingdom.world.land].map(({ sieges }) => sieges.get(ask.foId)).find(Boolean);
    if (siege?.isHeldBy(kingdom))
      return {
        memberLevel: kingdom.rank,
        troops: siege.guardRecordsWithStatus(),
        maxTroops: siege.rules.room,
      };
    const alliance = requireAlliance(kingdom);
    const site = buildingsOf(kingdom.world, alliance).find(({ _id }) => _id === ask.foId);
    if (!site) throw refuse('not_exist_fo');
    sendNeighboursToEmptyGarrison(kingdom.world.land, site);
    return {
      memberLevel: kingdom.rank,
      troops: listGuardsAndArrivals(kingdom, site),
      maxTroops: site.param.info.troops,
    };
  },
  '/alliance/shrine/support/setleader'({ kingdom, ask }) {
    requireAllianceWithRank(kingdom);
    const { march, site, siege, marchControl } = requireGuardAndAllianceSite(kingdom, ask.moId);
    if (siege) siege.leader = march;
    else
      for (const mo of marchControl.guardsHereAndOnTheWay(site))
        marchControl.orderOf(mo).leads = mo === march;
    return {};
  },
  '/alliance/shrine/support/return'({ kingdom, ask }) {
    const { march, marchControl } = requireGuardAndAllianceSite(kingdom, ask.moId);
    const isOwn = march.kingdomId === kingdom._id;
    if (!isOwn) requireAllianceWithRank(kingdom);
    marchControl.recall(march, isOwn ? undefined : 'march_home_sent', kingdom);
    return {};
  },
};
