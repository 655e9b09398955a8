'use strict';
// Castles under attack: who stands behind the wall, and what the winners take and leave behind.
const { AbilityCode, MailType, MailModType, FireType } = require('../content/codes');
const { goodsGift } = require('../content/abilities');
const dragons = require('../chain/dragons');
const { catchFire } = require('../kingdom/wall');
const { registerTimers } = require('../services/timers');
const { MINUTE, HOUR } = require('../services/durations');
const { personRecord } = require('../social/mail_parts');
const { on } = require('../state/events');
const { RESOURCES, countTroops, powerOf } = require('../state/map_codes');
const { atHome, load, might } = require('./armies');
const { breach, shelter } = require('./walls');
const {
  casualties,
  credit,
  fighter,
  hurt,
  lordsOf,
  lose,
  report,
  strike,
  withdrawFrom,
} = require('./fights');

const STOCK = 1200; // of each resource that a neighbour's level squared stands for
const RECOVERY = 6 * HOUR; // of a neighbour's troops

// The marches of friends who stand behind somebody's wall
function helpers(marshal, { supports = [] }) {
  return supports.filter(({ _id }) => marshal.find(_id));
}

// All who stand behind the wall, friends too
function defence(marshal, person, home) {
  const friends = helpers(marshal, person).reduce((sum, one) => sum + marshal.might(one), 0);
  return (
    (might(dragons.withDragonBonuses(person, dragons.guardRecords(person)), home) + friends) *
    (1 + shelter(marshal.game, person))
  );
}

function storm(marshal, party, victim, force) {
  withdrawFrom(marshal, marshal.order(party[0]).person, helpers(marshal, victim));
  const home = atHome(victim);
  const friends = helpers(marshal, victim);
  const { isWon, harm, fallen } = strike(marshal, party, force, defence(marshal, victim, home));
  const struck = casualties(home, harm);
  const wounds = lose(victim, struck);
  const isPlayers = lordsOf(marshal, party).some(({ isNeighbour }) => !isNeighbour);
  if (victim.isNeighbour && isPlayers) weaken(marshal.land.world, victim, struck);
  const beaten = friends.reduce((sum, one) => sum + hurt(marshal, one, harm), countTroops(struck));
  const attackers = party.map(march => {
    const { spoils } = marshal.orders.get(march);
    const taken = isWon ? plunder(marshal, victim, load(marshal.led(march), march.troops)) : [];
    spoils.push(...taken);
    return fighter(marshal, march, taken);
  });
  const wall = breach(marshal.game, victim, isWon ? undefined : 0);
  const sides = [
    attackers,
    [
      {
        person: victim,
        kingdom: personRecord(marshal.land.world, victim),
        troops: home,
        hurt: wounds,
        dragos: dragons.guardRecords(victim),
        wall,
      },
      ...friends.map(one => fighter(marshal, one)),
    ],
  ];
  if (isWon) burn(marshal, victim);
  report({ sides, isWon }, my => ({
    type: MailType.report_battle,
    subject: { enemy: sides[1 - my][0].kingdom, loc: victim.loc },
    part: { type: MailModType.battle_title, my, kingdoms: sides.map(([{ kingdom }]) => kingdom) },
  }));
  credit(lordsOf(marshal, party), beaten, [victim, ...lordsOf(marshal, friends)], fallen);
}

// Whom players have struck at home, a neighbour lacks in the next fight. Some hours after the last one, his hospital
// and his barracks have made up for it. Neighbours fight each other all day long, and that weakens nobody.
function weaken(world, victim, struck) {
  const { game } = world;
  const { army, power } = victim;
  const lost = Math.min(army, powerOf(struck));
  victim.unhurt ||= { army, power };
  Object.assign(victim, { army: army - lost, power: power - lost, recoversAt: game.now() + RECOVERY });
  game.schedule(victim.recoversAt, 'neighbourRecovers', world, victim);
}

// What somebody has in store; neighbours fill theirs anew every day.
function stock({ game }, person) {
  if (!person.isNeighbour) return person.resources;
  const day = game.today();
  if (person.stocked !== day)
    Object.assign(person, { stocked: day, stock: [1, 1, 1, 1].map(() => person.level ** 2 * STOCK) });
  return person.stock;
}

// A tenth of what no storage protects, as far as it can be carried
function plunder(marshal, victim, room) {
  const goods = stock(marshal, victim);
  return goods.map((amount, i) => {
    const safe = victim.isNeighbour
      ? 0
      : victim.boosted([AbilityCode.resource_protect, goodsGift(i, 'protect')], 0);
    const taken = Math.floor(Math.max(0, Math.min(room / 4, (amount - safe) / 10)));
    if (victim.isNeighbour) goods[i] -= taken;
    else if (taken) victim.setResource(i, amount - taken);
    return [RESOURCES[i], taken];
  });
}

// A neighbour's castle burns for a minute. A player's wall burns by the rules of kingdom/wall.js.
function burn(marshal, victim) {
  if (!victim.isNeighbour) return void catchFire(victim, marshal.game);
  victim.fireType = FireType.small_fire;
  victim.burnsUntil = marshal.game.now() + MINUTE;
  marshal.land.world.refreshCastle(victim);
  marshal.game.schedule(victim.burnsUntil, 'neighbourFireDies', marshal.land.world, victim);
}

registerTimers({
  neighbourRecovers(world, victim) {
    const { unhurt, recoversAt } = victim;
    if (!unhurt || world.game.now() < recoversAt) return; // struck once more
    victim.army = Math.max(victim.army, unhurt.army); // he may have grown meanwhile
    victim.power = Math.max(victim.power, unhurt.power);
    victim.unhurt = undefined;
  },
  neighbourFireDies(world, victim) {
    if (world.game.now() < victim.burnsUntil) return; // set on fire once more
    victim.fireType = FireType.none;
    world.refreshCastle(victim);
  },
});

// Who burns when somebody first looks at the world was beaten a moment ago. In earlier worlds his fire had no end.
function endFires({ world, marshal }) {
  for (const one of world.neighbours.values()) if (one.fireType && !one.burnsUntil) burn(marshal, one);
}
on({ landReady: ({ land }) => endFires(land), mapLoaded: endFires });

module.exports = { helpers, defence, storm, weaken, stock, burn };
