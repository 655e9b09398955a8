'use strict';
// Scouting castles, fields and buildings. Both sides get a mail.
const { sendNeighboursToEmptyGarrison } = require('../alliance/garrisons');
const dragons = require('../chain/dragons');
const { personRecord } = require('../social/mail_parts');
const { isField } = require('../state/map_codes');
const { MarchState } = require('../content/codes');
const battleReports = require('./battle_reports');
const { troopsAtHome } = require('./armies');
const { supportingMarches, storedResourcesOf } = require('./castles');

function reportScoutingToBothSides(marchControl, person, place) {
  const siege = marchControl.land.siegeOf(place);
  if (siege) {
    if (!person.isNeighbour) person.countAction('spy', 1);
    return siege.callNeighboursAndMailScoutReports(person);
  }
  const site = place.param.building; // of an alliance
  const victim = site
    ? marchControl.land.world.leaderOf(site.alliance._id)
    : marchControl.land.world.findPersonInAnyWorld(place.occupied?.id);
  if (!victim) return undefined;
  if (site) sendNeighboursToEmptyGarrison(marchControl.land, place);
  const inField = isField(place);
  const isHome = !site && !inField;
  const marches = site
    ? marchControl.guardsHereAndOnTheWay(place).filter(({ state }) => state === MarchState.working)
    : inField
      ? [marchControl.findMarch(place.occupied.moId)].filter(Boolean)
      : supportingMarches(marchControl, victim);
  const [scout, kingdom] = [person, victim].map(one => personRecord(marchControl.land.world, one));
  if (!person.isNeighbour) {
    person.countAction('spy', 1);
    battleReports.mailScoutReport(person, {
      victim,
      kingdom,
      place,
      troops: [...(isHome ? troopsAtHome(victim) : []), ...marches.flatMap(({ troops }) => troops)],
      dragos: [
        ...(isHome ? dragons.guardRecords(victim) : []),
        ...marches.flatMap(({ drago }) => (drago?._id ? [drago] : [])),
      ],
      stock: isHome && storedResourcesOf(marchControl, victim).map(Math.floor),
    });
  }
  return victim.isNeighbour
    ? undefined
    : battleReports.mailScoutedNotice(victim, { enemy: scout, kingdom, place, inField });
}

module.exports = { reportScoutingToBothSides };
