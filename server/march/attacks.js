'use strict';
// An army strikes at its target: a monster, a castle, an alliance's building or whoever gathers in a field.
const { garrisonBuilding } = require('../alliance/garrisons');
const sites = require('../alliance/alliance_buildings');
const { MailType, MailModType, MarchState, FoCode } = require('../content/codes');
const { buildingRecord, personRecord } = require('../social/mail_parts');
const { RESOURCES, isMonster, isField, resourceIndex, powerOf } = require('../state/map_codes');
const { load } = require('./armies');
const { storm } = require('./castles');
const { credit, fighter, hurt, lordsOf, offend, report, share, strike, withdrawFrom } = require('./fights');
const { leaveField } = require('./gathering');
const { hunt } = require('./hunts');
const { consoleAll } = require('./in_vain');
const { isFriendly } = require('./targets');

// After a lost fight for a field, the gatherer goes home, and the winners share what he has gathered.
function drive(marshal, party, gatherer, force) {
  const { code, level, loc } = marshal.target(party[0]);
  const fo = { code, level, loc };
  const { isWon, harm, fallen } = strike(marshal, party, force, marshal.might(gatherer));
  const beaten = hurt(marshal, gatherer, harm);
  const booty = isWon ? rob(marshal, gatherer, party) : [];
  const defender = { ...fighter(marshal, gatherer), flight: undefined }; // he reads of that when he leaves the field
  const sides = [party.map((one, i) => fighter(marshal, one, booty[i])), [defender]];
  report({ sides, isWon }, (my, person) => ({
    type: MailType.report_battle,
    subject: { enemy: sides[1 - my][0].kingdom, fo },
    part: { type: MailModType.field_resource, my, kingdom: personRecord(marshal.land.world, person), fo },
  }));
  credit(lordsOf(marshal, party), beaten, lordsOf(marshal, [gatherer]), fallen);
}

// Everybody takes his part of a gatherer's load, as far as it can be carried.
function rob(marshal, gatherer, party) {
  const code = RESOURCES[resourceIndex(marshal.target(gatherer))];
  const rooms = party.map(one => load(marshal.led(one), one.troops));
  const room = rooms.reduce((sum, one) => sum + one, 0);
  let booty;
  leaveField(marshal, gatherer, amount => {
    booty = rooms.map(own => Math.floor((Math.min(amount, room) * own) / Math.max(1, room)));
    return booty.reduce((sum, taken) => sum + taken, 0);
  });
  party.forEach((one, i) => marshal.orders.get(one).spoils.push([code, booty[i]]));
  return booty.map(taken => [[code, taken]]);
}

// An attack on a building: its guards fight for it. When they lose, they go home, and the building
// burns.
function assail(marshal, party, site, ours) {
  const { world } = marshal.land;
  const guards = () => marshal.guards(site).filter(({ state }) => state === MarchState.working);
  withdrawFrom(marshal, marshal.order(party[0]).person, guards());
  garrisonBuilding(marshal.land, site);
  const held = guards();
  const theirs = held.reduce((sum, one) => sum + marshal.might(one), 0);
  const building = buildingRecord(site.param, powerOf(held.flatMap(({ troops }) => troops)));
  const won = ours > theirs;
  const fallen = party.reduce((sum, one) => sum + hurt(marshal, one, share(theirs, ours)), 0);
  const beaten = held.reduce((sum, one) => sum + hurt(marshal, one, share(ours, theirs)), 0);
  credit(lordsOf(marshal, party), beaten, lordsOf(marshal, held), fallen);
  const { code, loc } = site;
  report(
    {
      sides: [party, held].map(side => side.map(one => fighter(marshal, one))),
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
        kingdom: personRecord(marshal.land.world, person),
        building,
      },
    }),
  );
  if (!won) return;
  for (const one of held) marshal.goHome(one);
  sites.damageAfterDefeat(marshal.land, site);
}

function attack(marshal, march) {
  const { target, members = [] } = marshal.order(march);
  const party = [march, ...members];
  const force = party.reduce((sum, one) => sum + marshal.might(one), 0);
  const gatherer = isField(target) && marshal.find(target.occupied?.moId);
  const victim = target.code === FoCode.kingdom && marshal.land.world.person(target.occupied.id);
  const isThere = isMonster(target) || target.param.building || gatherer || victim;
  if (!isThere || !marshal.stands(march) || isFriendly(marshal, march)) return consoleAll(marshal, march); // no enemy there
  if (isMonster(target)) return hunt(marshal, party, target, force);
  offend(marshal, party);
  if (target.param.building) return assail(marshal, party, target, force);
  return gatherer ? drive(marshal, party, gatherer, force) : storm(marshal, party, victim, force);
}

module.exports = { attack };
