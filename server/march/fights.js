'use strict';
// The rules of a fight. The side with the greater strength wins: attack, defence and health of its troops with all
// bonuses, or the remaining health of a monster. If both are equal, each loses 30% of its troops; against a stronger
// side more, up to 60%, against a weaker one fewer. 80% of these are wounded while the hospital has room; the others
// die. Nearly all who fall at home are wounded.
//
// Neighbours attack players only while these are online, and then both sides lose a third as many.
const { hospitalizeAndGetLosses } = require('../kingdom/hospital');
const { personRecord } = require('../social/mail_parts');
const { countTroops } = require('../state/map_codes');
const battleReports = require('./battle_reports');
const { removeAndBanShield } = require('./peace_shield');

const [HURT, MOST_HURT, SAVED, RAID] = [0.3, 0.6, 0.8, 1 / 3];

// Sends home the guards of players who are offline, without a fight. `attacker` is named in the mail.
function recallOfflineGuards(marchControl, guards, attacker) {
  for (const one of guards) {
    const { person } = marchControl.orders.get(one);
    if (person.isNeighbour || marchControl.game.isOnlineAndActive(person)) continue;
    marchControl.recall(one, 'march_home_away', attacker);
  }
}

// Attackers lose a shield that they have raised since the march started.
function removeAndBanShields(marchControl, party) {
  for (const one of party) removeAndBanShield(marchControl.orderOf(one).person);
}

function casualtyRate(theirs, ours) {
  return Math.min(MOST_HURT, (HURT * theirs) / Math.max(1, ours));
}

// The rates of both sides, the attacker's first
function casualtyRatesOfBothSides(attacker, ours, theirs) {
  const rage = attacker.isNeighbour ? RAID : 1;
  return [rage * casualtyRate(theirs, ours), rage * casualtyRate(ours, theirs)];
}

// How many troops of each kind are wounded or die
function casualties(troops, share) {
  return troops
    .map(({ code, amount }) => ({ code, amount: Math.round(amount * share) }))
    .filter(({ amount }) => amount);
}

// Removes the fallen from a person's troops. Returns how many of each kind are wounded and how many are dead.
function hospitalizeFallenAndGetLosses(person, fallen, isHome = true) {
  if (!person.isNeighbour) return hospitalizeAndGetLosses(person, fallen, isHome);
  return fallen.map(({ code, amount }) => ({
    code,
    wounded: Math.round(amount * SAVED),
    dead: amount - Math.round(amount * SAVED),
  }));
}

function removeFallenAndGetNumber(marchControl, march, share) {
  const order = marchControl.orders.get(march);
  const fallen = casualties(march.troops, share);
  order.paid = undefined; // no refund after a fight
  order.before = march.troops;
  march.troops = march.troops
    .map(({ code, amount }) => ({
      code,
      amount: amount - (fallen.find(one => one.code === code)?.amount || 0),
    }))
    .filter(({ amount }) => amount);
  order.hurt = hospitalizeFallenAndGetLosses(order.person, fallen, false);
  marchControl.land.upsertMarch(march);
  return countTroops(fallen);
}

// The record of a march and its owner for reports
function fighterRecord(marchControl, march, spoils = []) {
  const { person, before, hurt, dragonXpGain } = marchControl.orders.get(march);
  return {
    person,
    kingdom: personRecord(marchControl.land.world, person),
    troops: before,
    hurt,
    spoils,
    dragonXpGain,
    dragos: march.drago?._id ? [march.drago] : [],
  };
}

// A fight of attackers with the strength `ours` against defenders with `theirs`. Removes the attackers' fallen. Returns
// whether the attackers win, the defenders' casualty rate, and the number of the attackers' fallen.
function decideFightAndHurtAttackers(marchControl, party, ours, theirs) {
  const [risk, harm] = casualtyRatesOfBothSides(marchControl.orderOf(party[0]).person, ours, theirs);
  const fallen = party.reduce((sum, one) => sum + removeFallenAndGetNumber(marchControl, one, risk), 0);
  return { isWon: ours > theirs, harm, fallen };
}

const ownerOfEach = (marchControl, marches) => marches.map(one => marchControl.orderOf(one).person);

// Each attacker counts all fallen defenders as kills; the defenders share the fallen attackers.
function addKillsForBothSides(attackers, fallenDefenders, defenders, fallenAttackers) {
  const addKillsToEach = (people, number) => {
    for (const person of people) if (!person.isNeighbour && number) person.countAction('kill', number);
  };
  addKillsToEach(attackers, fallenDefenders);
  addKillsToEach(defenders, Math.round(fallenAttackers / defenders.length));
}

function countOutcomeAndMailReports(battle, story) {
  battle.sides.forEach((side, my) => {
    // Counts once for a player with several marches.
    for (const person of new Set(side.map(({ person }) => person)))
      if (person && !person.isNeighbour)
        person.countAction(battle.isWon === (my === 0) ? 'victory' : 'defeat', 1);
  });
  battleReports.mailBattleReports(battle, story);
}

module.exports = {
  recallOfflineGuards,
  removeAndBanShields,
  casualtyRate,
  casualtyRatesOfBothSides,
  casualties,
  hospitalizeFallenAndGetLosses,
  removeFallenAndGetNumber,
  fighterRecord,
  decideFightAndHurtAttackers,
  addKillsForBothSides,
  ownerOfEach,
  countOutcomeAndMailReports,
};
