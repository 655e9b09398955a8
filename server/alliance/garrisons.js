'use strict';
// Who holds the alliance's buildings and shrines. Leaders name one who leads there, and send others home.
const { refuse } = require('../services/refuse');
const { MarchType, MarchState } = require('../content/codes');
const { own, leads } = require('../state/membership');
const { company } = require('../state/neighbour_troops');
const { buildingsOf } = require('./alliance_buildings');

// Who holds a building: the leader first, then the others who stand there, then friends on their way
function garrison({ world: { land } }, site) {
  const { marshal } = land;
  const leads = mo => Boolean(marshal.order(mo).leads);
  return marshal
    .guards(site)
    .map(mo => ({
      kingdomId: mo.kingdomId,
      moId: mo._id,
      mo,
      troops: mo.troops,
      status: mo.state === MarchState.working ? 1 : 3,
    }))
    .sort((a, b) => leads(b.mo) - leads(a.mo) || a.status - b.status);
}

// The march with this id that holds a building of the alliance, or a shrine
function guard(kingdom, moId) {
  const marshal = kingdom.marshalOf(moId);
  const march = marshal?.find(moId);
  const site = march && marshal.order(march)?.target;
  const siege = site && marshal.land.siege(site);
  const isOurs =
    site && (siege ? siege.isHeldBy(kingdom) : buildingsOf(kingdom.world, own(kingdom)).includes(site));
  if (!isOurs || !marshal.guards(site).includes(march)) throw refuse('cant_find');
  return { march, site, siege, marshal };
}

// Three members come to help at a site, with so many soldiers each. One of them is still on his way. When
// too few are free, others send a second army: no site stands empty while its holders are at war.
function callFriends({ marshal }, site, alliance, soldiers) {
  if (!alliance || marshal.guards(site).length) return;
  alliance.members
    .filter(one => marshal.canMarch(one))
    .sort((a, b) => marshal.isFree(b) - marshal.isFree(a))
    .slice(0, 3)
    .forEach((friend, i) => {
      const troops = company(friend, soldiers);
      const march = marshal.send(friend, { marchType: MarchType.support, target: site, troops, done: 0.5 });
      if (i < 2) marshal.goOn(march);
    });
}
// Friends always hold what their alliance has, and leave room for players.
function callGuards(land, site) {
  const { building, info } = site.param;
  callFriends(land, site, land.world.alliances.get(building.alliance._id), info.troops / 5);
}

module.exports = {
  callFriends,
  callGuards,

  '/field/building/supports'({ kingdom, ask }) {
    const siege = [kingdom.land, kingdom.world.land].map(({ sieges }) => sieges.get(ask.foId)).find(Boolean);
    if (siege?.isHeldBy(kingdom))
      return { memberLevel: kingdom.rank, troops: siege.garrison(), maxTroops: siege.rules.room };
    const alliance = own(kingdom);
    const site = buildingsOf(kingdom.world, alliance).find(({ _id }) => _id === ask.foId);
    if (!site) throw refuse('not_exist_fo');
    callGuards(kingdom.world.land, site);
    return { memberLevel: kingdom.rank, troops: garrison(kingdom, site), maxTroops: site.param.info.troops };
  },
  '/alliance/shrine/support/setleader'({ kingdom, ask }) {
    leads(kingdom);
    const { march, site, siege, marshal } = guard(kingdom, ask.moId);
    if (siege) siege.leader = march;
    else for (const mo of marshal.guards(site)) marshal.order(mo).leads = mo === march;
    return {};
  },
  '/alliance/shrine/support/return'({ kingdom, ask }) {
    const { march, marshal } = guard(kingdom, ask.moId);
    const isOwn = march.kingdomId === kingdom._id;
    if (!isOwn) leads(kingdom);
    marshal.recall(march, isOwn ? undefined : 'march_home_sent', kingdom);
    return {};
  },
};
