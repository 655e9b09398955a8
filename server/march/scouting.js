'use strict';
// Scouts look into a castle, a field or a building. Whoever is looked at hears of it.
const { garrisonBuilding } = require('../alliance/garrisons');
const dragons = require('../chain/dragons');
const { personRecord } = require('../social/mail_parts');
const { isField } = require('../state/map_codes');
const { MarchState } = require('../content/codes');
const battleReports = require('./battle_reports');
const { atHome } = require('./armies');
const { helpers, stock } = require('./castles');

function scout(marshal, person, place) {
  const siege = marshal.land.siege(place);
  if (siege) return siege.mailScoutReport(person);
  const site = place.param.building; // of an alliance
  const victim = site
    ? marshal.land.world.leaderOf(site.alliance._id)
    : marshal.land.world.person(place.occupied?.id);
  if (!victim) return undefined;
  if (site) garrisonBuilding(marshal.land, place);
  const inField = isField(place);
  const isHome = !site && !inField;
  const marches = site
    ? marshal.guards(place).filter(({ state }) => state === MarchState.working)
    : inField
      ? [marshal.find(place.occupied.moId)].filter(Boolean)
      : helpers(marshal, victim);
  const [scout, kingdom] = [person, victim].map(one => personRecord(marshal.land.world, one));
  if (!person.isNeighbour) {
    person.countAction('spy', 1);
    battleReports.scouted(person, {
      victim,
      kingdom,
      place,
      troops: [...(isHome ? atHome(victim) : []), ...marches.flatMap(({ troops }) => troops)],
      dragos: [
        ...(isHome ? dragons.guardRecords(victim) : []),
        ...marches.flatMap(({ drago }) => (drago?._id ? [drago] : [])),
      ],
      stock: isHome && stock(marshal, victim).map(Math.floor),
    });
  }
  return victim.isNeighbour
    ? undefined
    : battleReports.noticed(victim, { enemy: scout, kingdom, place, inField });
}

module.exports = { scout };
