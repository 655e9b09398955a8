'use strict';
// Sites that can be held: shrines and the council by alliances, gates and temples by continents. Magic
// protects a site; then the site is open for a while, and the count tells who has won it. An army that
// beats the guards stays as the new guard. Friends come to help: troops for which the garrison has no
// room wait in reserve, and step in when guards fall. Armies that come too early wait before the walls.
// The fight stands in storms.js.
//
//   add(land, site, { kind, room, ... })     the siege of a thing on the map, from now on
//   land.siege(site)                         the siege, or none when nobody can hold that thing
//
//   kind        of site, see `kinds`
//   room        soldiers in its garrison; `reserve` more can wait. Without a reserve, all who are there hold it
//   market      how large its medal shop is, 1 to 3, where that isn't a shrine of the tables
//   guardians   [{ code, amount }] defend it while nobody holds it
//   times       { rest, open, count } in seconds, again and again; `first` may be shorter. Without them call `plan`.
//   side        who holds it from the beginning
//
//   kinds.war = { sides, ... }               what all sites of a kind have in common:
//   sides       who fights whom: ALLIANCES, CONTINENTS, or others with the same functions
//   shown(siege), more(siege)                members of the object's `param` on the map, and of what windows show of it
//   opened(siege), settled(siege), attacked(siege)      called when that happens
//   taken(siege, before, party)              also called then: `before` held it, the marches of `party` won it
//
//   siege.side                               who holds it, '' or 0 for nobody; `since` when
//   siege.phase                              'rest', 'open' or 'count'
//   siege.isHeldBy(person), siege.sideOf(person), siege.people()
//   siege.plan({ rest, open, count })        what comes next, from now on: { open: 60 } opens it at once
//   siege.take(side)                         hands it over without a fight
//   siege.garrison()                         the troops that hold the site, as lists show them
//   siege.defence()                          what an attack must beat; friends come first where nobody is on guard
//   siege.record()                           all the rest
const battleReports = require('../march/battle_reports');
const { Persistent, registerClass } = require('../services/persistent');
const { on } = require('../state/events');
const { registerTimers } = require('../services/timers');
const { count, powerOf } = require('../state/map_codes');
const { MarchType, MarchState, SupportStatus } = require('../content/codes');
const { might, wayTime } = require('../march/armies');
const { FIGHT } = require('../march/arrivals');
const { consoleAll, explain, explainParting } = require('../march/in_vain');
const { deeds } = require('../march/marshal');
const { portrait } = require('../social/mail_parts');
const { distance } = require('../state/land');

const HOLDERS = 20; // that are remembered

const ALLIANCES = {
  of: ({ allianceId }) => allianceId,
  people: ({ world }, id) => world.alliances.get(id)?.members || [],
  lead: ({ world }, id) => world.lead(id),
  banner: ({ world }, id) => world.banner(world.alliances.get(id)),
  holder: (land, id) => land.banner(land.world.alliances.get(id)),
};
const CONTINENTS = {
  of: ({ worldId }) => worldId,
  people: ({ world: { game } }, id) => [...game.kingdoms.values()].filter(({ worldId }) => worldId === id),
  lead: ({ world: { game } }, id) => game.world(id).reign.king(),
  banner: (land, worldId) => ({ _id: '', name: '', tag: `C${worldId}`, worldId }),
  holder: (land, worldId) => ({ id: '', name: '', allianceId: '', worldId }),
};

const kinds = { alliances: { sides: ALLIANCES }, continents: { sides: CONTINENTS } };

const date = time => new Date(time).toISOString();

class Siege extends Persistent {
  constructor(land, site, rules) {
    super();
    Object.assign(this, {
      land,
      site,
      rules: { kind: 'alliances', reserve: 0, guardians: [], ...rules },
      side: rules.side || '',
      since: land.game.now(),
      phase: 'rest',
      shield: undefined,
      round: 0,
      history: [],
      turn: 0,
      leader: null,
    });
  }

  get ways() {
    return kinds[this.rules.kind];
  }
  get marshal() {
    return this.land.marshal;
  }
  get isOpen() {
    return this.phase === 'open';
  }
  // Nobody can fight for it any more.
  get isOver() {
    return !this.plans;
  }
  sideOf(person) {
    return this.ways.sides.of(person);
  }
  isHeldBy(person) {
    return Boolean(this.side) && this.sideOf(person) === this.side;
  }
  people() {
    return this.side ? this.ways.sides.people(this.land, this.side) : [];
  }
  lead() {
    return this.side ? this.ways.sides.lead(this.land, this.side) : undefined;
  }
  // Where continents fight, not alliances
  get isCommon() {
    return Boolean(this.land.world.continents);
  }
  get isBuilding() {
    return this.isCommon && Math.floor(this.site.code / 100) === 208003;
  }
  banner() {
    return this.side ? this.ways.sides.banner(this.land, this.side) : undefined;
  }

  // --- time

  plan({ rest = 0, open, count: counted = 0 }) {
    const { game } = this.land;
    const [started, ended, settled] = [rest, rest + open, rest + open + counted].map(
      seconds => game.now() + (seconds * 1000) / game.fast,
    );
    const { times } = this.rules;
    this.shield = {
      since: date(game.now()),
      started: date(started),
      ended: date(ended),
      ...(times ? { next: date(settled + (times.rest * 1000) / game.fast) } : {}),
    };
    this.plans = { ended, settled };
    if (rest) this.enter('rest', started);
    else this.open();
  }
  enter(phase, until) {
    this.phase = phase;
    this.show();
    this.land.game.schedule(until, 'siegeGoesOn', this, ++this.turn);
  }
  open() {
    this.enter('open', this.plans.ended);
    this.ways.opened?.(this);
  }
  goOn() {
    if (this.phase === 'rest') this.open();
    else if (this.phase === 'open') this.enter('count', this.plans.settled);
    else this.settle();
  }
  // Nobody can attack the site any more. Its holder keeps it until the given time.
  end(time) {
    const now = date(this.land.game.now());
    this.turn++;
    this.plans = undefined;
    Object.assign(this, { phase: 'rest', shield: { started: now, ended: now, next: date(time) } });
    this.show();
  }
  settle() {
    const { side, winner } = this;
    const { times } = this.rules;
    this.round++;
    if (side && side !== winner)
      this.history = [
        { alliance: this.banner(), round: this.round, logDate: this.land.game.date() },
        ...this.history,
      ].slice(0, HOLDERS);
    this.phase = 'rest';
    this.ways.settled?.(this);
    this.winner = side;
    if (times) this.plan(times);
    else this.show();
  }

  show() {
    const { land, site, side, shield, phase, ways } = this;
    const occupied = side ? ways.sides.holder(land, side) : undefined;
    const param = {
      ...site.param,
      shield,
      siege: this.banner(),
      inFinalApproach: phase === 'count',
      ...ways.shown?.(this),
    };
    land.put({ ...site, occupied, param });
  }

  // `party`: the marches that have won it
  take(side, party = []) {
    const before = this.side;
    Object.assign(this, { side, since: this.land.game.now(), leader: null });
    this.show();
    this.ways.taken?.(this, before, party);
  }

  // --- who holds the site

  // The guards: their leader first, then in the order in which they came
  guards() {
    return this.marshal
      .guards(this.site)
      .sort(
        (a, b) =>
          (b === this.leader) - (a === this.leader) ||
          (b.state === MarchState.working) - (a.state === MarchState.working),
      );
  }
  garrison() {
    const { room, reserve } = this.rules;
    let taken = 0;
    return this.guards().map(mo => {
      const soldiers = count(mo.troops);
      const isHere = mo.state === MarchState.working;
      const fits = isHere && (!reserve || !taken || taken + soldiers <= room);
      if (fits) taken += soldiers;
      return {
        kingdomId: mo.kingdomId,
        moId: mo._id,
        mo,
        troops: mo.troops,
        status: fits
          ? SupportStatus.supporting
          : isHere
            ? SupportStatus.reserved
            : SupportStatus.build_supporting,
      };
    });
  }
  holding() {
    return this.garrison()
      .filter(({ status }) => status === SupportStatus.supporting)
      .map(({ mo }) => mo);
  }

  get power() {
    const troops = this.side ? this.holding().flatMap(one => one.troops) : this.rules.guardians;
    return powerOf(troops);
  }
  strength(marches) {
    return marches.reduce((sum, one) => sum + this.marshal.might(one), 0);
  }
  // Neighbours leave in peace what players guard who aren't there. At war nobody has peace.
  get isSpared() {
    const lords = this.guards().map(march => this.marshal.order(march).person);
    const players = lords.filter(({ isNeighbour }) => !isNeighbour);
    return !this.isCommon && players.length > 0 && !players.some(one => this.land.game.isActive(one));
  }
  defence() {
    this.ways.attacked?.(this);
    return this.strength(this.holding()) + (this.side ? 0 : might({}, this.rules.guardians));
  }

  record() {
    const { site, rules } = this;
    return {
      code: site.param.shrineCode || site.code,
      fieldObjectId: site._id,
      allianceId: this.banner()?._id || '',
      shield: this.shield,
      siege: this.banner(),
      fo: site,
      maxTroops: rules.room,
      power: this.power,
      ...this.ways.more?.(this),
    };
  }

  // --- armies

  arrive(march) {
    const { marshal } = this;
    const { game } = this.land;
    const { person } = marshal.order(march);
    const { started, next } = this.shield || {};
    // While it is counted who has won, nobody may know yet when the site opens next.
    const opens = [Date.parse(started), Date.parse(next), this.plans?.settled].find(
      time => time > game.now(),
    );
    if (this.isHeldBy(person)) return this.station(march);
    if (!this.sideOf(person)) {
      explainParting(marshal, march, person);
      return marshal.goHome(march);
    }
    if (this.isOpen) {
      game.schedule(game.now() + (FIGHT * 1000) / game.fast, 'siegeFights', this, march);
      return marshal.goHome(march, FIGHT);
    }
    if (!opens || this.isOver) {
      consoleAll(marshal, march);
      return marshal.goHome(march);
    }
    return marshal.leg(march, MarchState.working, ((opens - game.now()) / 1000 + 1) * game.fast, 'besiege');
  }

  // The troops of a march stay as guards; those of a rally become a march each.
  station(march) {
    const { marshal, site } = this;
    const order = marshal.order(march);
    const { person, members = [], rally } = order;
    const cells = distance(person.loc, site.loc);
    if (!this.isHeldBy(person)) {
      explain(marshal, march, 'march_home_left');
      return marshal.goHome(march);
    }
    if (rally) marshal.part(rally, march);
    for (const one of members) marshal.order(one).rally = undefined;
    Object.assign(order, {
      target: site,
      members: undefined,
      rally: undefined,
      way: wayTime(marshal.led(march), march.troops, cells, MarchType.support, site),
    });
    Object.assign(march, {
      marchType: MarchType.support,
      isRally: false,
      fromLoc: person.loc,
      toLoc: site.loc,
      distance: cells,
      targetKingdomId: undefined,
      targetShrineId: site._id,
      attackTime: 0,
    });
    marshal.standBy(march);
    for (const one of members) this.station(one);
  }

  scout(person) {
    this.ways.attacked?.(this);
    const { marshal } = this;
    const held = this.holding();
    const all = this.guards().filter(({ state }) => state === MarchState.working); // also the reserve, which steps in
    const lead = held.length ? marshal.order(held[0]).person : this.lead();
    battleReports.spied(person, {
      shrine: this.record(),
      isBF: this.isCommon,
      building: this.isBuilding && this.site.param,
      lead,
      self: portrait(this.land.world, person),
      kingdom: lead && portrait(this.land.world, lead),
      troops: all.flatMap(({ troops }) => troops),
      dragos: all.flatMap(({ drago }) => (drago?._id ? [drago] : [])),
      guardians: this.side ? undefined : this.rules.guardians,
    });
  }
}

// Armies that have waited before the walls
deeds.besiege = (marshal, march) => {
  const siege = marshal.land.siege(marshal.target(march));
  if (siege) return siege.arrive(march);
  consoleAll(marshal, march);
  return marshal.goHome(march);
};

registerTimers({
  siegeGoesOn(siege, turn) {
    if (siege.turn === turn && siege.land.siege(siege.site) === siege) siege.goOn();
  },
});

function add(land, site, rules) {
  const siege = new Siege(land, site, rules);
  land.sieges.set(site._id, siege);
  if (rules.times) siege.plan(rules.first || rules.times);
  else siege.show();
  return siege;
}

registerClass(Siege);

on({
  allianceDissolved({ _id }, { ground }) {
    for (const siege of ground?.sieges.values() || []) if (siege.side === _id) siege.take('');
  },
});

module.exports = { add, kinds, ALLIANCES, CONTINENTS };
