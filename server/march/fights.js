'use strict';
// What fights of troops outside cost. Each side's might is the attack, defence and health of its troops with all
// boosts, or the life that a monster has left, and the greater might wins. Of each side 30% are hurt when both are
// equal, more against a greater might and fewer against a smaller one, at most 60%. Eight in ten of these reach the
// hospital while it has beds; the others are lost. At home nearly all are saved.
//
// Neighbours come to a player only while he is there. They come for booty, and leave before it gets worse:
// then a third as many are hurt.
const { suffer } = require('../kingdom/hospital');
const { personRecord } = require('../social/mail_parts');
const { countTroops } = require('../state/map_codes');
const battleReports = require('./battle_reports');
const { makeEnemies } = require('./peace_shield');

const [HURT, MOST_HURT, SAVED, RAID] = [0.3, 0.6, 0.8, 1 / 3];

// Nor do the troops of a player who isn't there wait for neighbours behind a friend's wall or in a building.
function withdrawFrom(marshal, enemy, guards) {
  if (!enemy.isNeighbour) return;
  for (const one of guards) {
    const { person } = marshal.orders.get(one);
    if (person.isNeighbour || marshal.game.isActive(person)) continue;
    marshal.recall(one, 'march_home_away', enemy);
  }
}

// Whoever has raised a shield since his troops set out loses it when they strike.
function offend(marshal, party) {
  for (const one of party) makeEnemies(marshal.order(one).person);
}

function share(theirs, ours) {
  return Math.min(MOST_HURT, (HURT * theirs) / Math.max(1, ours));
}

// The shares that are hurt on both sides, the attacker's first
function tolls({ isNeighbour }, ours, theirs) {
  const rage = isNeighbour ? RAID : 1;
  return [rage * share(theirs, ours), rage * share(ours, theirs)];
}

// How many of each kind are out of the fight
function casualties(troops, share) {
  return troops
    .map(({ code, amount }) => ({ code, amount: Math.round(amount * share) }))
    .filter(({ amount }) => amount);
}

// Takes the fallen off somebody's troops. Returns how many of them can be healed, and how many are lost.
function lose(person, fallen, isHome = true) {
  if (!person.isNeighbour) return suffer(person, fallen, isHome);
  return fallen.map(({ code, amount }) => ({
    code,
    wounded: Math.round(amount * SAVED),
    dead: amount - Math.round(amount * SAVED),
  }));
}

function hurt(marshal, march, share) {
  const order = marshal.orders.get(march);
  const fallen = casualties(march.troops, share);
  order.paid = undefined; // for this
  order.before = march.troops;
  march.troops = march.troops
    .map(({ code, amount }) => ({
      code,
      amount: amount - (fallen.find(one => one.code === code)?.amount || 0),
    }))
    .filter(({ amount }) => amount);
  order.hurt = lose(order.person, fallen, false);
  marshal.land.updateMarch(march);
  return countTroops(fallen);
}

// What a report tells of the lord of a march that fought
function fighter(marshal, march, spoils = []) {
  const { person, before, hurt, flight } = marshal.orders.get(march);
  return {
    person,
    kingdom: personRecord(marshal.land.world, person),
    troops: before,
    hurt,
    spoils,
    flight,
    dragos: march.drago?._id ? [march.drago] : [],
  };
}

// The attackers have this might, and whatever they meet has that. Returns whether they win, the share that is hurt on
// the other side, and how many of them have fallen.
function strike(marshal, party, ours, theirs) {
  const [risk, harm] = tolls(marshal.order(party[0]).person, ours, theirs);
  const fallen = party.reduce((sum, one) => sum + hurt(marshal, one, risk), 0);
  return { isWon: ours > theirs, harm, fallen };
}

const lordsOf = (marshal, marches) => marches.map(one => marshal.order(one).person);

// All attackers have the defenders' fallen to their credit, and the defenders share those of the attackers.
function credit(attackers, beaten, defenders, fallen) {
  const slew = (people, number) => {
    for (const person of people) if (!person.isNeighbour && number) person.countAction('kill', number);
  };
  slew(attackers, beaten);
  slew(defenders, Math.round(fallen / defenders.length));
}

function report(battle, story) {
  battle.sides.forEach((side, my) => {
    // A battle counts once for a lord, with however many armies he was there.
    for (const person of new Set(side.map(({ person }) => person)))
      if (person && !person.isNeighbour)
        person.countAction(battle.isWon === (my === 0) ? 'victory' : 'defeat', 1);
  });
  battleReports.fought(battle, story);
}

module.exports = {
  withdrawFrom,
  offend,
  share,
  tolls,
  casualties,
  lose,
  hurt,
  fighter,
  strike,
  credit,
  lordsOf,
  report,
};
