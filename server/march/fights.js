'use strict';
// Fights of troops outside, and what they cost. Each side's might is the attack, defence and health of its
// troops with all boosts, or the life that a monster has left, and the greater might wins. Of each side 30%
// are hurt when both are equal, more against a greater might and fewer against a smaller one, at most 60%.
// Eight in ten of these reach the hospital while it has beds; the others are lost. At home nearly all are
// saved.
//
// Neighbours come to a player only while he is there. They come for booty, and leave before it gets worse:
// then a third as many are hurt.
const { teach } = require('../profile/lord_level');
const { columns } = require('../state/tables');
const { AbilityCode, MailType, MailModType, MarchState, goodsGift } = require('../content/codes');
const { anySuch } = require('../profile/treasures');
const { suffer } = require('../kingdom/hospital');
const { breach, catchFire, shelter } = require('../kingdom/wall');
const dragons = require('../chain/dragons');
const { later } = require('../services/timers');
const battleReports = require('./battle_reports');
const { makeEnemies } = require('./peace_shield');
const { portrait } = require('../social/mail_parts');
const sites = require('../alliance/alliance_buildings');
const { callGuards } = require('../alliance/garrisons');
const gifts = require('../alliance/gifts');
const { KINGDOM, GOODS, isField, isBeast, kindOf, rowOf, count } = require('../state/map_codes');
const { boosted, might, load, atHome } = require('./armies');
const { leaveField } = require('./gathering');
const { consoleAll } = require('./in_vain');
const { renew } = require('./renewal');
const { isFriendly } = require('./targets');

const [HURT, MOST_HURT, SAVED, RAID] = [0.3, 0.6, 0.8, 1 / 3];
const BURNS = 60000;
const STOCK = 1200; // of each resource that a neighbour's level squared stands for

// Nor do the troops of a player who isn't there wait for neighbours behind a friend's wall or in a building.
function withdrawFrom(marshal, enemy, guards) {
  if (!enemy.isNeighbour) return;
  for (const one of guards) {
    const { person } = marshal.orders.get(one);
    if (person.isNeighbour || marshal.game.isThere(person)) continue;
    marshal.recall(one, 'march_home_away', enemy);
  }
}

function fight(marshal, march) {
  const { target, members = [] } = marshal.orders.get(march);
  const party = [march, ...members];
  const ours = party.reduce((sum, one) => sum + marshal.might(one), 0);
  if (!marshal.find(march._id)) return undefined; // called home at once
  const gatherer = isField(target) && marshal.find(target.occupied?.moId);
  const victim = target.code === KINGDOM && marshal.land.world.person(target.occupied.id);
  const isThere = isBeast(target) || target.param.building || gatherer || victim;
  if (!isThere || !marshal.stands(march) || isFriendly(marshal, march)) return consoleAll(marshal, march); // no enemy there
  if (!isBeast(target)) offend(marshal, party);
  if (target.param.building) return assail(marshal, party, target, ours);
  const leader = marshal.orders.get(march).person;
  if (victim) withdrawFrom(marshal, leader, helpers(marshal, victim));
  const home = victim && atHome(victim);
  const friends = victim ? helpers(marshal, victim) : [];
  const theirs = isBeast(target)
    ? target.param.value
    : gatherer
      ? marshal.might(gatherer)
      : defence(marshal, victim, home);
  const won = ours > theirs;
  const [risk, harm] = tolls(leader, ours, theirs);
  const fallen = party.reduce((sum, one) => sum + hurt(marshal, one, risk), 0);
  if (isBeast(target)) return hunt(marshal, party, target, ours, won);
  const beaten = gatherer
    ? drive(marshal, party, gatherer, harm, won)
    : storm(marshal, party, victim, home, harm, won);
  for (const one of party) slew(marshal.orders.get(one).person, beaten);
  const others = [gatherer, ...friends].filter(Boolean).map(one => marshal.orders.get(one).person);
  const defenders = victim ? [victim, ...others] : others;
  for (const one of defenders) slew(one, Math.round(fallen / defenders.length));
  return undefined;
}

// An attack on a building: its guards fight for it. When they lose, they go home, and the building
// burns.
function assail(marshal, party, site, ours) {
  const { world } = marshal.land;
  const guards = () => marshal.guards(site).filter(({ state }) => state === MarchState.working);
  withdrawFrom(marshal, marshal.orders.get(party[0]).person, guards());
  callGuards(marshal.land, site);
  const held = guards();
  const theirs = held.reduce((sum, one) => sum + marshal.might(one), 0);
  const won = ours > theirs;
  const fallen = party.reduce((sum, one) => sum + hurt(marshal, one, share(theirs, ours)), 0);
  const beaten = held.reduce((sum, one) => sum + hurt(marshal, one, share(ours, theirs)), 0);
  for (const one of party) slew(marshal.orders.get(one).person, beaten);
  for (const one of held) slew(marshal.orders.get(one).person, Math.round(fallen / held.length));
  const { code, loc } = site;
  const building = structuredClone(site.param);
  report(
    marshal,
    {
      sides: [party, held].map(side => side.map(one => fighter(marshal, one))),
      isWon: won,
      losses: MailModType.building_battle_dashboard,
      witnesses: [[], [world.lead(building.building.alliance._id)]],
    },
    (my, person) => ({
      type: MailType.report_building_battle,
      subject: { enemy: { code, building: { code } }, loc },
      part: {
        type: MailModType.building_battle_title,
        my,
        isBF: false,
        kingdom: portrait(marshal.land.world, person),
        building,
      },
    }),
  );
  if (!won) return;
  for (const one of held) marshal.goHome(one);
  sites.suffer(marshal.land, site);
}

// Whoever has raised a shield since his troops set out loses it when they strike.
function offend(marshal, party) {
  for (const one of party) makeEnemies(marshal.orders.get(one).person);
}

function slew(person, number) {
  if (!person.isNeighbour && number) person.did('kill', number);
}

function share(theirs, ours) {
  return Math.min(MOST_HURT, (HURT * theirs) / Math.max(1, ours));
}

// The shares that are hurt on both sides, the attacker's first
function tolls({ isNeighbour }, ours, theirs) {
  const rage = isNeighbour ? RAID : 1;
  return [rage * share(theirs, ours), rage * share(ours, theirs)];
}

// The marches of friends who stand behind somebody's wall
function helpers(marshal, { supports = [] }) {
  return supports.filter(({ _id }) => marshal.find(_id));
}

// All who stand behind the wall, friends too
function defence(marshal, person, home) {
  const friends = helpers(marshal, person).reduce((sum, one) => sum + marshal.might(one), 0);
  return (
    (might(dragons.beside(person, dragons.guards(person)), home) + friends) *
    (1 + (person.isNeighbour ? boosted(person, [AbilityCode.wall_defense_buff], 0) : shelter(person)))
  );
}

// How many of each kind are out of the fight
function casualties(troops, share) {
  return troops
    .map(({ code, amount }) => ({ code, amount: Math.round(amount * share) }))
    .filter(({ amount }) => amount);
}

// Takes the fallen off somebody's troops. Returns how many of them can be healed, and how many are lost.
function lose(marshal, person, fallen, isHome = true) {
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
  order.hurt = lose(marshal, order.person, fallen, false);
  marshal.land.march(march);
  return count(fallen);
}

// What a report tells of the lord of a march that fought
function fighter(marshal, march, spoils = []) {
  const { person, before, hurt, flight } = marshal.orders.get(march);
  return {
    person,
    kingdom: portrait(marshal.land.world, person),
    troops: before,
    hurt,
    spoils,
    flight,
    dragos: march.drago?._id ? [march.drago] : [],
  };
}

// A hunt. A monster keeps its wounds; when it falls, the hunters get what it had.
function hunt(marshal, party, beast, blow, won) {
  const row = rowOf(beast);
  const {
    code,
    level,
    loc,
    param: { value },
  } = beast;
  const wounds = won ? value : Math.min(value - 1, Math.floor(blow));
  const horde = {
    troops: [{ code, amount: value }],
    hurt: [{ code, wounded: 0, dead: wounds }],
    power: Math.round((row.power * wounds) / row.hp),
  };
  if (won) renew(marshal.land, beast);
  else marshal.land.put({ ...beast, param: { ...beast.param, value: value - wounds } });
  const player = party.map(march => marshal.orders.get(march).person).find(one => !one.isNeighbour);
  if (won && player && row.alliance_gift_1) gifts.share(player, row.alliance_gift_1);
  const hunters = party.map(march => {
    const { person, spoils } = marshal.orders.get(march);
    const found = won
      ? columns(row, 'item_#', 'count_#', 'prob_#')
          .filter(([, , chance]) => marshal.roll(100) < (chance || 100))
          .map(([code, amount]) => [anySuch(code, marshal.roll), amount])
      : [];
    spoils.push(...found);
    if (!won && !person.isNeighbour) person.did('defeat', 1);
    if (!won || person.isNeighbour) return fighter(marshal, march, found);
    const lesson = teach(person, row.xp || 0);
    for (const deed of ['monster', `monster${code}`, `monster${code}/${level}`, `monsterLevel${level}`])
      person.did(deed, 1);
    return { ...fighter(marshal, march, found), lesson };
  });
  battleReports.fought({ sides: [hunters, [horde]], isWon: won }, (my, person) => ({
    type: MailType.report_monster,
    subject: { enemy: { code, level }, loc },
    part: {
      type: MailModType.monster,
      my,
      kingdom: portrait(marshal.land.world, person),
      monster: { code, level, loc },
    },
  }));
}

// After a lost fight for a field, the gatherer goes home, and the winners share what he has gathered.
function drive(marshal, party, gatherer, share, isWon) {
  const { code, level, loc } = marshal.target(party[0]);
  const fo = { code, level, loc };
  const beaten = hurt(marshal, gatherer, share);
  const booty = isWon ? rob(marshal, gatherer, party) : [];
  const sides = [party.map((one, i) => fighter(marshal, one, booty[i])), [fighter(marshal, gatherer)]];
  report(marshal, { sides, isWon }, (my, person) => ({
    type: MailType.report_battle,
    subject: { enemy: sides[1 - my][0].kingdom, fo },
    part: { type: MailModType.field_resource, my, kingdom: portrait(marshal.land.world, person), fo },
  }));
  return beaten;
}

// Everybody takes his part of a gatherer's load, as far as it can be carried.
function rob(marshal, gatherer, party) {
  const code = GOODS[kindOf(marshal.target(gatherer))];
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

function storm(marshal, party, victim, home, share, isWon) {
  const fallen = casualties(home, share);
  const wounds = lose(marshal, victim, fallen);
  const friends = helpers(marshal, victim);
  const beaten = friends.reduce((sum, one) => sum + hurt(marshal, one, share), count(fallen));
  const attackers = party.map(march => {
    const { spoils } = marshal.orders.get(march);
    const taken = isWon ? plunder(marshal, victim, load(marshal.led(march), march.troops)) : [];
    spoils.push(...taken);
    return fighter(marshal, march, taken);
  });
  const wall = victim.isNeighbour ? undefined : breach(victim, isWon ? undefined : 0);
  const sides = [
    attackers,
    [
      { person: victim, kingdom: portrait(marshal.land.world, victim), troops: home, hurt: wounds, wall },
      ...friends.map(one => fighter(marshal, one)),
    ],
  ];
  if (isWon) burn(marshal, victim);
  report(marshal, { sides, isWon }, my => ({
    type: MailType.report_battle,
    subject: { enemy: sides[1 - my][0].kingdom, loc: victim.loc },
    part: { type: MailModType.battle_title, my, kingdoms: sides.map(([{ kingdom }]) => kingdom) },
  }));
  return beaten;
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
      : victim.boost([AbilityCode.resource_protect, goodsGift(i, 'protect')], 0);
    const taken = Math.floor(Math.max(0, Math.min(room / 4, (amount - safe) / 10)));
    if (victim.isNeighbour) goods[i] -= taken;
    else if (taken) victim.setResource(i, amount - taken);
    return [GOODS[i], taken];
  });
}

function burn(marshal, victim) {
  if (!victim.isNeighbour) return void catchFire(victim, marshal.game);
  victim.fireType = 2;
  victim.burnsUntil = marshal.game.now() + BURNS;
  marshal.land.world.refresh(victim);
  marshal.game.at(victim.burnsUntil, 'fireDies', marshal.land.world, victim);
}

later({
  fireDies(world, victim) {
    if (world.game.now() < victim.burnsUntil) return; // set on fire once more
    victim.fireType = 0;
    world.refresh(victim);
  },
});

function report(marshal, battle, story) {
  battle.sides.forEach((side, my) => {
    for (const { person } of side)
      if (person && !person.isNeighbour) person.did(battle.isWon === (my === 0) ? 'victory' : 'defeat', 1);
  });
  battleReports.fought(battle, story);
}

module.exports = {
  fight,
  offend,
  share,
  slew,
  tolls,
  helpers,
  defence,
  casualties,
  lose,
  hurt,
  fighter,
  burn,
  report,
  stock,
};
