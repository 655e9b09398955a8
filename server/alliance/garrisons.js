'use strict';
// Who holds the alliance's buildings and shrines. Leaders name one who leads there, and send others home.
const { refuse } = require('../services/refuse');
const { MarchState } = require('../content/codes');
const { own, leads } = require('../state/membership');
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

module.exports = {
  '/field/building/supports'({ kingdom, ask }) {
    const siege = [kingdom.land, kingdom.world.land].map(({ sieges }) => sieges.get(ask.foId)).find(Boolean);
    if (siege?.isHeldBy(kingdom))
      return { memberLevel: kingdom.rank, troops: siege.garrison(), maxTroops: siege.rules.room };
    const alliance = own(kingdom);
    const site = buildingsOf(kingdom.world, alliance).find(({ _id }) => _id === ask.foId);
    if (!site) throw refuse('not_exist_fo');
    kingdom.world.land.marshal.callGuards(site);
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
    if (march.kingdomId !== kingdom._id) {
      leads(kingdom);
      marshal.explain(march, 'march_home_sent', kingdom);
    }
    marshal.recall(march);
    return {};
  },
};
