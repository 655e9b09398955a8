'use strict';
// Attacks on castles: defence, loot, fire and the recovery of neighbours.
const { AbilityCode, MailType, MailModType, FireType } = require('../content/codes');
const { goodsGift } = require('../content/abilities');
const dragons = require('../chain/dragons');
const { setOnFire: catchFire } = require('../kingdom/wall');
const { registerTimers } = require('../services/timers');
const { MINUTE, HOUR } = require('../services/durations');
const { personRecord } = require('../social/mail_parts');
const { on } = require('../state/events');
const { RESOURCES, countTroops, powerOf } = require('../state/map_codes');
const { troopsAtHome, carryCapacity, strengthOf } = require('./armies');
const { damageWallAndGetChange, defenceBonus } = require('./walls');
const {
  casualties,
  addKillsForBothSides,
  fighterRecord,
  removeFallenAndGetNumber,
  ownerOfEach,
  hospitalizeFallenAndGetLosses,
  countOutcomeAndMailReports,
  decideFightAndHurtAttackers,
  recallOfflineGuards,
} = require('./fights');

const STOCK = 1200; // amount of each resource in a neighbour's castle, to be multiplied by his level squared
const RECOVERY = 6 * HOUR; // of a neighbour's troops

function supportingMarches(marchControl, { supports = [] }) {
  return supports.filter(({ _id }) => marchControl.findMarch(_id));
}

// The strength of all troops in a castle, those of allies too, with the bonus of the wall
function defenceStrength(marchControl, person, homeTroops) {
  const friends = supportingMarches(marchControl, person).reduce(
    (sum, one) => sum + marchControl.strengthOf(one),
    0,
  );
  return (
    (strengthOf(dragons.personWithDragonBonuses(person, dragons.guardRecords(person)), homeTroops) +
      friends) *
    (1 + defenceBonus(marchControl.game, person))
  );
}

function attackCastle(marchControl, party, victim, force) {
  const { person: attacker } = marchControl.orderOf(party[0]);
  if (attacker.isNeighbour)
    recallOfflineGuards(marchControl, supportingMarches(marchControl, victim), attacker);
  const home = troopsAtHome(victim);
  const friends = supportingMarches(marchControl, victim);
  const { isWon, harm, fallen } = decideFightAndHurtAttackers(
    marchControl,
    party,
    force,
    defenceStrength(marchControl, victim, home),
  );
  const struck = casualties(home, harm);
  const wounds = hospitalizeFallenAndGetLosses(victim, struck);
  const isPlayers = ownerOfEach(marchControl, party).some(({ isNeighbour }) => !isNeighbour);
  if (victim.isNeighbour && isPlayers) weakenNeighbourTemporarily(marchControl.land.world, victim, struck);
  const beaten = friends.reduce(
    (sum, one) => sum + removeFallenAndGetNumber(marchControl, one, harm),
    countTroops(struck),
  );
  const attackers = party.map(march => {
    const { spoils } = marchControl.orders.get(march);
    const taken = isWon
      ? takeUnprotectedTenth(
          marchControl,
          victim,
          carryCapacity(marchControl.ownerWithDragon(march), march.troops),
        )
      : [];
    spoils.push(...taken);
    return fighterRecord(marchControl, march, taken);
  });
  const wall = damageWallAndGetChange(marchControl.game, victim, isWon ? undefined : 0);
  const sides = [
    attackers,
    [
      {
        person: victim,
        kingdom: personRecord(marchControl.land.world, victim),
        troops: home,
        hurt: wounds,
        dragos: dragons.guardRecords(victim),
        wall,
      },
      ...friends.map(one => fighterRecord(marchControl, one)),
    ],
  ];
  if (isWon) setOnFire(marchControl, victim);
  countOutcomeAndMailReports({ sides, isWon }, my => ({
    type: MailType.report_battle,
    subject: { enemy: sides[1 - my][0].kingdom, loc: victim.loc },
    part: { type: MailModType.battle_title, my, kingdoms: sides.map(([{ kingdom }]) => kingdom) },
  }));
  addKillsForBothSides(
    ownerOfEach(marchControl, party),
    beaten,
    [victim, ...ownerOfEach(marchControl, friends)],
    fallen,
  );
}

// A neighbour lacks the troops that a player has beaten, until some hours after the last attack. Fights among
// neighbours weaken nobody, since they never stop.
function weakenNeighbourTemporarily(world, victim, fallen) {
  const { game } = world;
  const { army, power } = victim;
  const lost = Math.min(army, powerOf(fallen));
  victim.unhurt ||= { army, power };
  Object.assign(victim, { army: army - lost, power: power - lost, recoversAt: game.now() + RECOVERY });
  game.schedule(victim.recoversAt, 'neighbourRecovers', world, victim);
}

// The resources of a castle. Those of a neighbour are refilled each day.
function storedResourcesOf({ game }, person) {
  if (!person.isNeighbour) return person.resources;
  const day = game.dayNumber();
  if (person.stocked !== day)
    Object.assign(person, { stocked: day, stock: [1, 1, 1, 1].map(() => person.level ** 2 * STOCK) });
  return person.stock;
}

// Takes a tenth of the unprotected resources, up to the capacity of the troops.
function takeUnprotectedTenth(marchControl, victim, capacity) {
  const goods = storedResourcesOf(marchControl, victim);
  return goods.map((amount, i) => {
    const safe = victim.isNeighbour
      ? 0
      : victim.boosted([AbilityCode.resource_protect, goodsGift(i, 'protect')], 0);
    const taken = Math.floor(Math.max(0, Math.min(capacity / 4, (amount - safe) / 10)));
    if (victim.isNeighbour) goods[i] -= taken;
    else if (taken) victim.setResource(i, amount - taken);
    return [RESOURCES[i], taken];
  });
}

// A neighbour's castle burns for a minute. For players see kingdom/wall.js.
function setOnFire(marchControl, victim) {
  if (!victim.isNeighbour) return void catchFire(victim, marchControl.game);
  victim.fireType = FireType.small_fire;
  victim.burnsUntil = marchControl.game.now() + MINUTE;
  marchControl.land.world.refreshCastle(victim);
  marchControl.game.schedule(victim.burnsUntil, 'neighbourFireDies', marchControl.land.world, victim);
}

registerTimers({
  neighbourRecovers(world, victim) {
    const { unhurt, recoversAt } = victim;
    if (!unhurt || world.game.now() < recoversAt) return; // attacked again meanwhile
    victim.army = Math.max(victim.army, unhurt.army); // he may have grown meanwhile
    victim.power = Math.max(victim.power, unhurt.power);
    victim.unhurt = undefined;
  },
  neighbourFireDies(world, victim) {
    if (world.game.now() < victim.burnsUntil) return; // burns again
    victim.fireType = FireType.none;
    world.refreshCastle(victim);
  },
});

// Some castles of a new world burn from the start, and earlier versions never scheduled the end of a fire.
function scheduleMissingFireEnds({ world, marchControl }) {
  for (const one of world.neighbours.values())
    if (one.fireType && !one.burnsUntil) setOnFire(marchControl, one);
}
const scheduleFireEndsInNewWorld = ({ land }) => scheduleMissingFireEnds(land);
on({ landReady: scheduleFireEndsInNewWorld, mapLoaded: scheduleMissingFireEnds });

module.exports = {
  supportingMarches,
  defenceStrength,
  attackCastle,
  weakenNeighbourTemporarily,
  storedResourcesOf,
  setOnFire,
};
