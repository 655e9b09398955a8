'use strict';
// The war of the continents. It is announced by a player's first query about it, starts two minutes later and
// lasts an hour: four "weeks" of a quarter of an hour each. Its sites open one after another, and the
// continents fight for them. Players who are still there a minute after the end are sent home. The next war
// starts a day after this one. Until it is announced, players can see the results of the last war and claim
// its chests; then unclaimed ones come by mail.
const { emit } = require('../state/events');
const { registerClass, Persistent } = require('../services/persistent');
const { registerTimers } = require('../services/timers');
const places = require('../data/war_places.json');
const { refuse } = require('../services/refuse');
const { MINUTE } = require('../services/durations');
const { AbilityCode, MailType, MailModType, MarchState, FoCode, TroopCode } = require('../content/codes');
const { itemList } = require('../social/mail_parts');
const sieges = require('./sieges');
const warNeighbours = require('./war_neighbours');
const warPoints = require('./war_points');
const warPrizes = require('./war_prizes');
const { GATES, PRIZES, WarWorld, siteValuesOf, holderBenefits } = require('./war_sites');
const { isoDate } = require('../services/dates');

const CONTINENTS = [1, 2, 3, 4, 5, 6, 7, 8];
const FIRST_WORLD_ID = 100000;
const SIZE = 2000;
const FAMILY = 207; // groups the codes of its fields and monsters
// In seconds. WAR_INTERVAL is the time from one start to the next.
const [START_DELAY, WEEK, WEEKS, DAYS, CLOSING_DELAY, WAR_INTERVAL] = [120, 900, 4, 28, 60, 86400];
const END = START_DELAY + WEEKS * WEEK;
const DAY = (WEEK * WEEKS) / DAYS;
const [OPEN_SECONDS, COUNT_SECONDS] = [450, 10]; // phases of a site
const ATTACK_INTERVAL = 120; // of neighbours, on an open site

// The sites that open on each of the 28 days. The client's window of the war has the same list.
const ROUND = [...GATES, FoCode.cvc_fortress_1, FoCode.cvc_fortress_2];
const SCHEDULE = [
  ...ROUND,
  ...ROUND,
  ...ROUND,
  FoCode.cvc_gate_5,
  FoCode.cvc_fortress_1,
  FoCode.cvc_fortress_2,
  FoCode.cvc_ancient_temple,
  FoCode.cvc_ancient_temple,
  FoCode.cvc_ancient_temple,
  FoCode.cvc_ancient_temple,
];

// A site that opens on several consecutive days opens once, on the first of them.
const firstDayOfOpening = day => (SCHEDULE[day] === SCHEDULE[day - 1] ? firstDayOfOpening(day - 1) : day);

class War extends Persistent {
  // `kept`: the record of a war that was announced before a restart
  constructor(game, kept) {
    super();
    const called = game.now();
    Object.assign(this, {
      game,
      _id: `war${called}`,
      worlds: CONTINENTS,
      league: 1,
      fast: game.fast,
      called,
      turn: 0,
      unwanted: new Set(),
      earned: new Map(),
      paid: new Set(),
      ...kept,
    });
    this.world = new WarWorld(game, FIRST_WORLD_ID + ++game.lastWar, {
      continents: CONTINENTS,
      size: SIZE,
      family: FAMILY,
      heart: places.at(-1).slice(1, 3),
    });
    this.world.war = this;
    for (const site of [...this.world.land.objects.values()]) {
      const { soldiers, room } = siteValuesOf(site.code);
      sieges.createSiege(this.world.land, site, {
        kind: 'war',
        room,
        guardians: [{ code: TroopCode.militia, amount: soldiers }],
      });
    }
    this.restartScheduleAt(((called - this.called) * this.fast) / 1000);
  }
  timeAfterAnnouncement(seconds) {
    return this.called + (seconds * 1000) / this.fast;
  }
  get started() {
    return this.timeAfterAnnouncement(START_DELAY);
  }
  get ended() {
    return this.timeAfterAnnouncement(END);
  }
  get nextStart() {
    return this.timeAfterAnnouncement(START_DELAY + WAR_INTERVAL);
  }
  get upcomingStart() {
    return this.game.now() < this.started ? this.started : this.nextStart;
  }
  get isOn() {
    return this.started <= this.game.now() && this.game.now() < this.ended;
  }

  // Moves the war to this many seconds after its announcement, and schedules the rest. Tests use it, too.
  restartScheduleAt(secondsAfterAnnouncement) {
    const { game } = this;
    const turn = ++this.turn;
    const scheduleStep = (seconds, step) =>
      game.schedule(this.timeAfterAnnouncement(seconds), 'runWarStep', this, turn, step);
    this.called = game.now() - (secondsAfterAnnouncement * 1000) / this.fast;
    for (const siege of this.world.land.sieges.values()) this.scheduleNextOpeningOrClose(siege);
    if (secondsAfterAnnouncement < START_DELAY) scheduleStep(START_DELAY - 5, 'gather');
    else if (secondsAfterAnnouncement < END) this.bringNeighboursIfNone();
    for (let week = 1; week <= WEEKS; week++) scheduleStep(START_DELAY + week * WEEK, 'settle');
    for (let second = START_DELAY + 60; second <= END; second += 60) scheduleStep(second, 'pay');
    scheduleStep(END + CLOSING_DELAY, 'close');
    scheduleStep(WAR_INTERVAL, 'callNext');
  }
  mailDuePrizes() {
    warPrizes.mailDuePrizes(this);
    // quests of the war have ended
    for (const kingdom of this.game.kingdoms.values()) emit('progressChanged', kingdom);
  }

  // Marches of returning neighbours would fill the roads.
  endReturningNeighbourMarches() {
    const { marchControl, marches } = this.world.land;
    for (const march of [...marches.values()])
      if (march.state === MarchState.returning && marchControl.orderOf(march).person.isNeighbour)
        marchControl.endMarch(march);
  }
  // Adds the points of a minute: each site gives some to its holder, and as many to each guarding person,
  // however many marches he has there.
  addPointsToHoldersAndGuards() {
    const { marchControl, sieges: all } = this.world.land;
    for (const siege of all.values()) {
      const { minute } = siteValuesOf(siege.site.code);
      if (siege.side) warPoints.addPointsDuringWar(this, siege.side, minute);
      const guards = new Set(siege.fightingGuards().map(march => marchControl.orderOf(march).person));
      for (const person of guards) {
        const more = person.boosted?.([AbilityCode.guard_points], 0) || 0;
        warPoints.addPointsDuringWar(this, person, Math.round(minute * (1 + more)));
      }
    }
  }

  // Schedules the site's next opening, or closes it for the rest of the war.
  scheduleNextOpeningOrClose(siege) {
    const { game, fast, started } = this;
    const now = ((game.now() - started) * fast) / 1000;
    const pace = game.fast / fast;
    const day = SCHEDULE.findIndex(
      (code, i) => code === siege.site.code && i === firstDayOfOpening(i) && i * DAY + OPEN_SECONDS > now,
    );
    const begins = day * DAY;
    if (day < 0) siege.endLastRound(this.timeAfterAnnouncement(END + CLOSING_DELAY));
    else
      siege.startRound({
        rest: Math.max(0, begins - now) * pace,
        open: (begins + OPEN_SECONDS - Math.max(begins, now)) * pace,
        count: COUNT_SECONDS * pace,
      });
  }

  bringNeighboursIfNone() {
    if (!this.game.isQuiet && !this.world.neighbours.size) warNeighbours.strengthenAndBringNeighbours(this);
  }
  enterWithAllianceNeighbours(kingdom) {
    const { game, isOn } = this;
    if (!isOn)
      throw refuse('not_cooltime_enter_cvc', { time: Math.ceil((this.upcomingStart - game.now()) / MINUTE) });
    if (this.unwanted.has(kingdom._id)) throw refuse('sent_home');
    const castle = this.world.enter(kingdom, warNeighbours.playerEntryPosition(kingdom));
    if (!game.isQuiet) warNeighbours.bringFriends(this, kingdom);
    return castle;
  }

  // Lets a king send a person of his continent home, who can't return during this war.
  banFromWar(king, person) {
    if (king.world.reign.king() !== king) throw refuse('not_king');
    if (person.worldId !== king.worldId) throw refuse('foreign_lord');
    if (person === king || person.loc[0] !== this.world.id) throw refuse('cant_attack');
    this.unwanted.add(person._id);
    this.world.leave(person, true);
    if (person.isNeighbour) return;
    person.sendMail(MailType.system_cvc_king_kick, {
      hours: Math.ceil((this.ended - this.game.now()) / 3600000),
    });
    this.game.switchMapToCastleWorld(person);
  }

  // --- sites

  // Sends attackers to the opened site, and schedules more.
  attackAndScheduleNext(siege) {
    const { game, fast, isOn } = this;
    const { turn } = siege;
    if (game.isQuiet || !isOn) return;
    game.schedule(game.now() + (ATTACK_INTERVAL * 1000) / fast, 'repeatSiteAttack', this, siege, turn);
    warNeighbours.sendAttackers(siege);
  }

  // Gives points to the continent, and a prize by mail to the players who are the site's first conquerors.
  rewardConquest(siege, formerHolder, victoriousMarches) {
    const { first, conquest } = siteValuesOf(siege.site.code);
    const { code } = siege.site;
    const fighters = victoriousMarches.map(march => this.world.land.marchControl.orderOf(march).person);
    if (!formerHolder)
      for (const player of fighters.filter(({ isNeighbour }) => !isNeighbour))
        player.sendMail(MailType.system_notice, { title: 'Notice', subTitle: 'First conquest bonus', code }, [
          { type: MailModType.claim_items, items: itemList(first) },
        ]);
    warPoints.addPointsDuringWar(this, siege.side, conquest);
  }

  // --- replies

  isInside({ bf }) {
    return bf.worldId === this.world.id;
  }
  // The times in replies. After the end of a war, players at home get those of the next one.
  timesFor(kingdom) {
    const { game, called, started, ended, nextStart } = this;
    if (game.now() < ended || this.isInside(kingdom)) return { since: called, started, ended };
    return { since: ended, started: nextStart, ended: nextStart + ended - started };
  }
  eventRecord(kingdom) {
    const { started, ended } = this.timesFor(kingdom);
    return {
      _id: this._id,
      isOpen: true,
      isOnline: this.isInside(kingdom),
      startDate: isoDate(started),
      endDate: isoDate(ended),
      time: Math.round((ended - started) / 1000),
      alarm: true,
    };
  }
  scheduleAndPrizesRecord(kingdom) {
    const { since, started, ended } = this.timesFor(kingdom);
    const now = ((this.game.now() - started) / (ended - started)) * DAYS;
    const isScheduledSiteStillOpen = day => firstDayOfOpening(day) + OPEN_SECONDS / DAY > now;
    const stateOfScheduledSite = day =>
      day > now ? 0 : day + 1 > now || isScheduledSiteStillOpen(day) ? 1 : 2;
    return {
      cvc: {
        cvcWorldId: this.world.id,
        started: isoDate(started),
        ended: isoDate(ended),
        time: Math.round((ended - started) / 1000),
        timeToStart: Math.round((started - since) / 1000),
      },
      schedule: SCHEDULE.map((_, day) => stateOfScheduledSite(day)),
      rewards: PRIZES.map(([code, list]) => ({
        code,
        rewards: itemList(warPrizes.prizesAdjustedToLeague(this, list)),
      })),
    };
  }
}

const scheduleNextOpeningOrClose = siege => siege.land.world.war.scheduleNextOpeningOrClose(siege);

sieges.kinds.war = {
  sides: sieges.CONTINENTS,
  holderBenefits,
  callNeighboursIfUnguarded: siege => siege.land.world.callNeighboursIfUnguarded(siege),
  onOpened: siege => siege.land.world.war.attackAndScheduleNext(siege),
  onSiteTaken(siege, before, victoriousMarches) {
    const { war } = siege.land.world;
    war.rewardConquest(siege, before, victoriousMarches);
    for (const player of war.world.playersAndNeighbours()) player.refreshStats?.();
    if (!war.game.isQuiet) warNeighbours.sendReinforcement(siege);
  },
  onRoundEnded: scheduleNextOpeningOrClose,
};

// The current war, or the last one until the next is due. Creates that one if it is time.
function getWarOrAnnounceNext(game) {
  const { continentWar: last } = game;
  if (last && game.now() < last.timeAfterAnnouncement(WAR_INTERVAL)) return last;
  if (last) warPrizes.mailUnclaimedChests(last);
  return (game.continentWar = new War(game));
}

// For tests: creates the next war without waiting for its date.
function getWarOrAnnounceNextEarly(game) {
  const { continentWar: last } = game;
  if (last && !game.worlds.has(last.world.id)) {
    last.turn++;
    game.continentWar = null;
  }
  return getWarOrAnnounceNext(game);
}

// Continues a saved war after a restart, and pays prizes that became due meanwhile.
function resumeWar(game, record) {
  game.continentWar = new War(game, record);
}

// Seconds after the announcement, for tests
const PHASES = {
  called: 0,
  begun: START_DELAY,
  ...Object.fromEntries([1, 2, 3, 4].map(week => [`week${week}`, START_DELAY + (week - 1) * WEEK])),
  temple: START_DELAY + SCHEDULE.indexOf(FoCode.cvc_ancient_temple) * DAY,
  over: END,
  closed: END + CLOSING_DELAY,
};

registerClass(War);

registerTimers({
  // Saved timers contain the names of the steps.
  runWarStep(war, expectedTurn, step) {
    if (war.turn !== expectedTurn) return;
    switch (step) {
      case 'gather':
        war.bringNeighboursIfNone();
        break;
      case 'settle':
        war.mailDuePrizes();
        break;
      case 'pay':
        war.endReturningNeighbourMarches();
        war.addPointsToHoldersAndGuards();
        break;
      case 'close':
        war.world.close();
        break;
      case 'callNext':
        getWarOrAnnounceNext(war.game);
        break;
    }
  },
  repeatSiteAttack(war, siege, expectedTurn) {
    if (siege.turn === expectedTurn) war.attackAndScheduleNext(siege);
  },
});

module.exports = {
  getWarOrAnnounceNext,
  getWarOrAnnounceNextEarly,
  resumeWar,
  PHASES,
};
