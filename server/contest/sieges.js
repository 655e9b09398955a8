'use strict';
// Sieges: the contest for sites on the map. Shrines and the council are held by alliances, gates and temples
// by continents. A site can't be attacked during `rest`, then it is `open`, and during `count` the holder is
// about to win the round. An army that defeats the guards stays as the new garrison. Troops for which the
// garrison has no room wait in reserve and replace fallen guards. Armies that arrive too early wait until the
// site opens. siege_attacks.js has the fights.
//
//   createSiege(land, site, { kind, room, ... })   starts the siege of an object on the map
//   land.siege(site)                         the siege, or undefined when nobody can hold that object
//
//   kind        key of `kinds`
//   room        soldiers in its garrison; `reserve` more can wait. Without a reserve, the room has no limit
//   market      size of its medal shop, 1 to 3, where that isn't a shrine of the tables
//   guardians   [{ code, amount }] defend it while nobody holds it
//   times       { rest, open, count }: seconds of each phase, which repeat. `first` replaces them in the first
//               round. Without `times`, call `startRound`.
//   side        first holder
//
//   kinds.war = { sides, ... }               functions that all sites of a kind share:
//   sides       the opponents: ALLIANCES, CONTINENTS, or an object with the same functions
//   extraMapParam(siege), holderBenefits(siege)    additional members of the object's `param` on the map, and of `record()`
//   onOpened(siege), onRoundEnded(siege), callNeighboursIfUnguarded(siege)
//   onSiteTaken(siege, before, victoriousMarches)   `before` is the former holder
//
//   siege.side                               the holder's id, '' or 0 without one; `since` is the time of the conquest
//   siege.phase                              'rest', 'open' or 'count'
//   siege.isHeldBy(person), siege.sideIdOf(person), siege.playersOfHolder()
//   siege.startRound({ rest, open, count })  starts a round now: { open: 60 } opens the site at once
//   siege.setHolder(side)                    changes the holder, without a fight
//   siege.guardRecordsWithStatus()           the guards, in reserve and on the way, too, as lists show them
//   siege.callNeighboursAndGetGarrisonStrength()   calls neighbours to a site without guards first
//   siege.record()                           the site's record for replies
const battleReports = require('../march/battle_reports');
const { Persistent, registerClass } = require('../services/persistent');
const { on } = require('../state/events');
const { registerTimers } = require('../services/timers');
const { countTroops, powerOf } = require('../state/map_codes');
const { MarchType, MarchState, SupportStatus } = require('../content/codes');
const { strengthOf, travelTime } = require('../march/armies');
const { FIGHT } = require('../march/arrivals');
const {
  refundAndReportFailure,
  refundAndMailEarlyReturn,
  refundAndMailRecalledMembers,
} = require('../march/failed_marches');
const { stageActions } = require('../march/march_control');
const { personRecord } = require('../social/mail_parts');
const { distance } = require('../state/land');
const { isoDate } = require('../services/dates');

const MAX_HISTORY = 20; // length of the history

const ALLIANCES = {
  sideIdOf: ({ allianceId }) => allianceId,
  playersOf: ({ world }, allianceId) =>
    (world.alliances.get(allianceId)?.members || []).filter(({ isNeighbour }) => !isNeighbour),
  leaderOf: ({ world }, allianceId) => world.leaderOf(allianceId),
  holderSummary: ({ world }, allianceId) => world.allianceSummary(world.alliances.get(allianceId)),
  mapHolderRecord: (land, allianceId) => land.allianceOwnerRecord(land.world.alliances.get(allianceId)),
};
const CONTINENTS = {
  sideIdOf: ({ worldId }) => worldId,
  playersOf: ({ world: { game } }, worldId) =>
    [...game.kingdoms.values()].filter(kingdom => kingdom.worldId === worldId),
  leaderOf: ({ world: { game } }, worldId) => game.world(worldId).reign.king(),
  holderSummary: (land, holdingWorldId) => ({
    _id: '',
    name: '',
    tag: `C${holdingWorldId}`,
    worldId: holdingWorldId,
  }),
  mapHolderRecord: (land, holdingWorldId) => ({ id: '', name: '', allianceId: '', worldId: holdingWorldId }),
};

const kinds = { alliances: { sides: ALLIANCES }, continents: { sides: CONTINENTS } };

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

  get kindRules() {
    return kinds[this.rules.kind];
  }
  get marchControl() {
    return this.land.marchControl;
  }
  get isOpen() {
    return this.phase === 'open';
  }
  // Whether its last round has ended
  get isOver() {
    return !this.plans;
  }
  sideIdOf(person) {
    return this.kindRules.sides.sideIdOf(person);
  }
  isHeldBy(person) {
    return Boolean(this.side) && this.sideIdOf(person) === this.side;
  }
  playersOfHolder() {
    return this.side ? this.kindRules.sides.playersOf(this.land, this.side) : [];
  }
  holdingLeader() {
    return this.side ? this.kindRules.sides.leaderOf(this.land, this.side) : undefined;
  }
  // Whether the site is in a common world, where continents fight each other
  get isCommon() {
    return Boolean(this.land.world.continents);
  }
  get isBuilding() {
    return this.isCommon && Math.floor(this.site.code / 100) === 208003;
  }
  holderSummary() {
    return this.side ? this.kindRules.sides.holderSummary(this.land, this.side) : undefined;
  }

  // --- phases

  startRound({ rest: restSeconds = 0, open: openSeconds, count: countSeconds = 0 }) {
    const { game } = this.land;
    const [started, ended, settled] = [
      restSeconds,
      restSeconds + openSeconds,
      restSeconds + openSeconds + countSeconds,
    ].map(seconds => game.now() + (seconds * 1000) / game.fast);
    const { times } = this.rules;
    this.shield = {
      since: isoDate(game.now()),
      started: isoDate(started),
      ended: isoDate(ended),
      ...(times ? { next: isoDate(settled + (times.rest * 1000) / game.fast) } : {}),
    };
    this.plans = { ended, settled };
    if (restSeconds) this.enterPhase('rest', started);
    else this.openAndCallAttackers();
  }
  enterPhase(phase, until) {
    this.phase = phase;
    this.updateMap();
    this.land.game.schedule(until, 'nextSiegePhase', this, ++this.turn);
  }
  openAndCallAttackers() {
    this.enterPhase('open', this.plans.ended);
    this.kindRules.onOpened?.(this);
  }
  enterNextPhase() {
    if (this.phase === 'rest') this.openAndCallAttackers();
    else if (this.phase === 'open') this.enterPhase('count', this.plans.settled);
    else this.endRound();
  }
  // Ends the last round. The holder keeps the site until the given time.
  endLastRound(heldUntil) {
    const now = isoDate(this.land.game.now());
    this.turn++;
    this.plans = undefined;
    Object.assign(this, { phase: 'rest', shield: { started: now, ended: now, next: isoDate(heldUntil) } });
    this.updateMap();
  }
  endRound() {
    const { side, winner } = this;
    const { times } = this.rules;
    this.round++;
    if (side && side !== winner)
      this.history = [
        { alliance: this.holderSummary(), round: this.round, logDate: this.land.game.isoNow() },
        ...this.history,
      ].slice(0, MAX_HISTORY);
    this.phase = 'rest';
    this.kindRules.onRoundEnded?.(this);
    this.winner = side;
    if (times) this.startRound(times);
    else this.updateMap();
  }

  updateMap() {
    const { land, site, side, shield, phase, kindRules } = this;
    const occupied = side ? kindRules.sides.mapHolderRecord(land, side) : undefined;
    const param = {
      ...site.param,
      shield,
      siege: this.holderSummary(),
      inFinalApproach: phase === 'count',
      ...kindRules.extraMapParam?.(this),
    };
    land.upsert({ ...site, occupied, param });
  }

  setHolder(side, marchesToReward = []) {
    const before = this.side;
    Object.assign(this, { side, since: this.land.game.now(), leader: null });
    this.updateMap();
    this.kindRules.onSiteTaken?.(this, before, marchesToReward);
  }

  // --- garrison

  // Marches that guard the site or are on their way there: the leader first, then those who have arrived, in
  // their order
  presentAndApproachingGuards() {
    return this.marchControl
      .guardsHereAndOnTheWay(this.site)
      .sort(
        (a, b) =>
          (b === this.leader) - (a === this.leader) ||
          (b.state === MarchState.working) - (a.state === MarchState.working),
      );
  }
  guardRecordsWithStatus() {
    const { room, reserve } = this.rules;
    let taken = 0;
    return this.presentAndApproachingGuards().map(mo => {
      const soldiers = countTroops(mo.troops);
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
  fightingGuards() {
    return this.guardRecordsWithStatus()
      .filter(({ status }) => status === SupportStatus.supporting)
      .map(({ mo }) => mo);
  }

  get power() {
    const troops = this.side ? this.fightingGuards().flatMap(one => one.troops) : this.rules.guardians;
    return powerOf(troops);
  }
  strengthOf(marches) {
    return marches.reduce((sum, one) => sum + this.marchControl.strengthOf(one), 0);
  }
  // Neighbours don't attack sites that only inactive players guard. Common worlds have no such protection.
  get isSparedByNeighbours() {
    const lords = this.presentAndApproachingGuards().map(march => this.marchControl.orderOf(march).person);
    const players = lords.filter(({ isNeighbour }) => !isNeighbour);
    return (
      !this.isCommon && players.length > 0 && !players.some(one => this.land.game.isOnlineAndActive(one))
    );
  }
  callNeighboursAndGetGarrisonStrength() {
    this.kindRules.callNeighboursIfUnguarded?.(this);
    return this.strengthOf(this.fightingGuards()) + (this.side ? 0 : strengthOf({}, this.rules.guardians));
  }

  record() {
    const { site, rules } = this;
    return {
      code: site.param.shrineCode || site.code,
      fieldObjectId: site._id,
      allianceId: this.holderSummary()?._id || '',
      shield: this.shield,
      siege: this.holderSummary(),
      fo: site,
      maxTroops: rules.room,
      power: this.power,
      ...this.kindRules.holderBenefits?.(this),
    };
  }

  // --- armies

  receiveMarch(march) {
    const { marchControl } = this;
    const { game } = this.land;
    const { person } = marchControl.orderOf(march);
    const { started, next } = this.shield || {};
    // During the count, the next opening isn't known yet: the army waits for the count's end.
    const opens = [Date.parse(started), Date.parse(next), this.plans?.settled].find(
      time => time > game.now(),
    );
    if (this.isHeldBy(person)) return this.stationOrSendHome(march);
    if (!this.sideIdOf(person)) {
      refundAndMailRecalledMembers(marchControl, march, person);
      return marchControl.returnHome(march);
    }
    if (this.isOpen) {
      game.schedule(game.now() + (FIGHT * 1000) / game.fast, 'stormSite', this, march);
      return marchControl.returnHome(march, FIGHT);
    }
    if (!opens || this.isOver) {
      refundAndReportFailure(marchControl, march);
      return marchControl.returnHome(march);
    }
    return marchControl.startStage(
      march,
      MarchState.working,
      ((opens - game.now()) / 1000 + 1) * game.fast,
      'besiege',
    );
  }

  // Stations a march's troops as guards. A rally is split into one march per member.
  stationOrSendHome(march) {
    const { marchControl, site } = this;
    const order = marchControl.orderOf(march);
    const { person, members = [], rally } = order;
    const cells = distance(person.loc, site.loc);
    if (!this.isHeldBy(person)) {
      refundAndMailEarlyReturn(marchControl, march, 'march_home_left');
      return marchControl.returnHome(march);
    }
    if (rally) marchControl.removeFromRally(rally, march);
    for (const one of members) marchControl.orderOf(one).rally = undefined;
    Object.assign(order, {
      target: site,
      members: undefined,
      rally: undefined,
      way: travelTime(marchControl.ownerWithDragon(march), march.troops, cells, MarchType.support, site),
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
    marchControl.stationTroops(march);
    for (const one of members) this.stationOrSendHome(one);
  }

  callNeighboursAndMailScoutReports(scout) {
    this.kindRules.callNeighboursIfUnguarded?.(this);
    const { marchControl } = this;
    const held = this.fightingGuards();
    // The report includes the reserve, which an attacker has to fight, too.
    const all = this.presentAndApproachingGuards().filter(({ state }) => state === MarchState.working);
    const lead = held.length ? marchControl.orderOf(held[0]).person : this.holdingLeader();
    battleReports.mailSiteScoutReportAndNotice(scout, {
      shrine: this.record(),
      isBF: this.isCommon,
      building: this.isBuilding && this.site.param,
      lead,
      self: personRecord(this.land.world, scout),
      kingdom: lead && personRecord(this.land.world, lead),
      troops: all.flatMap(({ troops }) => troops),
      dragos: all.flatMap(({ drago }) => (drago?._id ? [drago] : [])),
      guardians: this.side ? undefined : this.rules.guardians,
    });
  }
}

// An army that waited for the site to open arrives again.
stageActions.besiege = (marchControl, march) => {
  const siege = marchControl.land.siegeOf(marchControl.targetOf(march));
  if (siege) return siege.receiveMarch(march);
  refundAndReportFailure(marchControl, march);
  return marchControl.returnHome(march);
};

registerTimers({
  nextSiegePhase(siege, expectedTurn) {
    if (siege.turn === expectedTurn && siege.land.siegeOf(siege.site) === siege) siege.enterNextPhase();
  },
});

function createSiege(land, site, rules) {
  const siege = new Siege(land, site, rules);
  land.sieges.set(site._id, siege);
  if (rules.times) siege.startRound(rules.first || rules.times);
  else siege.updateMap();
  return siege;
}

registerClass(Siege);

function releaseSitesOfAlliance({ _id }, { loadedLand }) {
  for (const siege of loadedLand?.sieges.values() || []) if (siege.side === _id) siege.setHolder('');
}

on({ allianceDissolved: releaseSitesOfAlliance });

module.exports = { createSiege, kinds, ALLIANCES, CONTINENTS };
