'use strict';
// Attacks on monsters, castles, buildings of alliances and troops that gather in a field.
const { sendNeighboursToEmptyGarrison } = require('../alliance/garrisons');
const sites = require('../alliance/alliance_buildings');
const { MailType, MailModType, MarchState, FoCode } = require('../content/codes');
const { buildingRecord, personRecord } = require('../social/mail_parts');
const { RESOURCES, isMonster, isField, resourceIndex, powerOf } = require('../state/map_codes');
const { carryCapacity } = require('./armies');
const { attackCastle } = require('./castles');
const {
  addKillsForBothSides,
  fighterRecord,
  removeFallenAndGetNumber,
  ownerOfEach,
  removeAndBanShields,
  countOutcomeAndMailReports,
  casualtyRate,
  decideFightAndHurtAttackers,
  recallOfflineGuards,
} = require('./fights');
const { finishGatheringAndMailReport } = require('./gathering');
const { huntMonsterAndReport } = require('./hunts');
const { refundAndReportFailure } = require('./failed_marches');
const { isTargetFriendly } = require('./targets');

// If the attackers win, the gatherer leaves the field and they share what he has gathered.
function attackAndRobGatherer(marchControl, party, gatherer, force) {
  const { code, level, loc } = marchControl.targetOf(party[0]);
  const fo = { code, level, loc };
  const { isWon, harm, fallen } = decideFightAndHurtAttackers(
    marchControl,
    party,
    force,
    marchControl.strengthOf(gatherer),
  );
  const beaten = removeFallenAndGetNumber(marchControl, gatherer, harm);
  const booty = isWon ? endGatheringAndShareLoad(marchControl, gatherer, party) : [];
  // The dragon's experience is in the report of the gathering, so this report leaves it out.
  const defender = { ...fighterRecord(marchControl, gatherer), dragonXpGain: undefined };
  const sides = [party.map((one, i) => fighterRecord(marchControl, one, booty[i])), [defender]];
  countOutcomeAndMailReports({ sides, isWon }, (my, person) => ({
    type: MailType.report_battle,
    subject: { enemy: sides[1 - my][0].kingdom, fo },
    part: {
      type: MailModType.field_resource,
      my,
      kingdom: personRecord(marchControl.land.world, person),
      fo,
    },
  }));
  addKillsForBothSides(
    ownerOfEach(marchControl, party),
    beaten,
    ownerOfEach(marchControl, [gatherer]),
    fallen,
  );
}

// Divides a gatherer's load among the attackers by their capacities.
function endGatheringAndShareLoad(marchControl, gatherer, party) {
  const code = RESOURCES[resourceIndex(marchControl.targetOf(gatherer))];
  const rooms = party.map(one => carryCapacity(marchControl.ownerWithDragon(one), one.troops));
  const room = rooms.reduce((sum, one) => sum + one, 0);
  let booty;
  finishGatheringAndMailReport(marchControl, gatherer, amount => {
    booty = rooms.map(own => Math.floor((Math.min(amount, room) * own) / Math.max(1, room)));
    return booty.reduce((sum, taken) => sum + taken, 0);
  });
  party.forEach((one, i) => marchControl.orders.get(one).spoils.push([code, booty[i]]));
  return booty.map(taken => [[code, taken]]);
}

// If the guards of a building lose, they return home and the building burns.
function fightGuardsAndBurnBuilding(marchControl, party, site, force) {
  const { world } = marchControl.land;
  const marchesGuardingSite = () =>
    marchControl.guardsHereAndOnTheWay(site).filter(({ state }) => state === MarchState.working);
  const { person: attacker } = marchControl.orderOf(party[0]);
  if (attacker.isNeighbour) recallOfflineGuards(marchControl, marchesGuardingSite(), attacker);
  sendNeighboursToEmptyGarrison(marchControl.land, site);
  const held = marchesGuardingSite();
  const theirs = held.reduce((sum, one) => sum + marchControl.strengthOf(one), 0);
  const building = buildingRecord(site.param, powerOf(held.flatMap(({ troops }) => troops)));
  const won = force > theirs;
  const fallen = party.reduce(
    (sum, one) => sum + removeFallenAndGetNumber(marchControl, one, casualtyRate(theirs, force)),
    0,
  );
  const beaten = held.reduce(
    (sum, one) => sum + removeFallenAndGetNumber(marchControl, one, casualtyRate(force, theirs)),
    0,
  );
  addKillsForBothSides(ownerOfEach(marchControl, party), beaten, ownerOfEach(marchControl, held), fallen);
  const { code, loc } = site;
  countOutcomeAndMailReports(
    {
      sides: [party, held].map(side => side.map(one => fighterRecord(marchControl, one))),
      isWon: won,
      losses: MailModType.building_battle_dashboard,
      witnesses: [[], [world.leaderOf(building.building.alliance._id)]],
    },
    (my, person) => ({
      type: MailType.report_building_battle,
      subject: { enemy: { code, building: { code } }, loc },
      part: {
        type: MailModType.building_battle_title,
        my,
        isBF: false,
        kingdom: personRecord(marchControl.land.world, person),
        building,
      },
    }),
  );
  if (!won) return;
  for (const one of held) marchControl.returnHome(one);
  sites.damageAndBurnOrDestroy(marchControl.land, site);
}

function resolveAttackOrRefund(marchControl, returningMarch) {
  const { target, members = [] } = marchControl.orderOf(returningMarch);
  const party = [returningMarch, ...members];
  const force = party.reduce((sum, one) => sum + marchControl.strengthOf(one), 0);
  const gatherer = isField(target) && marchControl.findMarch(target.occupied?.moId);
  const victim =
    target.code === FoCode.kingdom && marchControl.land.world.findPersonInAnyWorld(target.occupied.id);
  const isThere = isMonster(target) || target.param.building || gatherer || victim;
  if (
    !isThere ||
    !marchControl.targetExists(returningMarch) ||
    isTargetFriendly(marchControl, returningMarch)
  )
    return refundAndReportFailure(marchControl, returningMarch);
  if (isMonster(target)) return huntMonsterAndReport(marchControl, party, target, force);
  removeAndBanShields(marchControl, party);
  if (target.param.building) return fightGuardsAndBurnBuilding(marchControl, party, target, force);
  return gatherer
    ? attackAndRobGatherer(marchControl, party, gatherer, force)
    : attackCastle(marchControl, party, victim, force);
}

module.exports = { resolveAttackOrRefund };
