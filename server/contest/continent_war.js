'use strict';
// The war of the continents. It is announced when a player first asks for it, begins two minutes later
// and lasts an hour: four "weeks" of a quarter of an hour each. Its sites open one after another, and
// continents fight for them. Players who are still there a minute after the end are brought home. The
// next war begins a day after this one; until it is announced, everybody can look at the results of the
// last war and open his chests. Then the others come by mail.
const { emit } = require('../state/events');
const { registerClass, Persistent } = require('../services/persistent');
const { registerTimers } = require('../services/timers');
const places = require('../data/war_places.json');
const { refuse } = require('../services/refuse');
const { MINUTE } = require('../services/durations');
const { AbilityCode, MailType, MailModType, MarchState, FoCode, TroopCode } = require('../content/codes');
const { goods } = require('../social/mail_parts');
const sieges = require('./sieges');
const warLords = require('./war_lords');
const warPoints = require('./war_points');
const warPrizes = require('./war_prizes');
const { GATES, PRIZES, WarWorld, kindOf, recordFields } = require('./war_sites');

const CONTINENTS = [1, 2, 3, 4, 5, 6, 7, 8];
const WORLD = 100000;
const SIZE = 2000;
const FAMILY = 207; // of its fields and monsters
const [CALL, WEEK, WEEKS, DAYS, REST, NEXT] = [120, 900, 4, 28, 60, 86400]; // times in seconds; from one beginning to the next
const END = CALL + WEEKS * WEEK;
const DAY = (WEEK * WEEKS) / DAYS;
const [OPEN, COUNT] = [450, 10]; // so long a site can be attacked, and who has won is counted
const WAVE = 120; // so often others try to take it

// What opens day by day: the window of the war shows the same.
const ROUND = [...GATES, FoCode.cvc_fortress_1, FoCode.cvc_fortress_2];
const PLAN = [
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

// What opens on several days in a row opens on the first of them.
const firstOf = day => (PLAN[day] === PLAN[day - 1] ? firstOf(day - 1) : day);

class War extends Persistent {
  // `kept`: the record of a war that was announced before the server began anew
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
    this.world = new WarWorld(game, WORLD + ++game.lastWar, {
      continents: CONTINENTS,
      size: SIZE,
      family: FAMILY,
      heart: places.at(-1).slice(1, 3),
    });
    this.world.war = this;
    for (const site of [...this.world.land.objects.values()]) {
      const { soldiers, room } = kindOf(site.code);
      sieges.createSiege(this.world.land, site, {
        kind: 'war',
        room,
        guardians: [{ code: TroopCode.militia, amount: soldiers }],
      });
    }
    this.goTo(((called - this.called) * this.fast) / 1000);
  }
  // What outlives the server
  get record() {
    const { _id, called, fast, earned, paid, unwanted } = this;
    return { _id, called, fast, earned, paid, unwanted };
  }

  after(seconds) {
    return this.called + (seconds * 1000) / this.fast;
  }
  get started() {
    return this.after(CALL);
  }
  get ended() {
    return this.after(END);
  }
  get next() {
    return this.after(CALL + NEXT);
  }
  get nextBegins() {
    return this.game.now() < this.started ? this.started : this.next;
  }
  get isOn() {
    return this.started <= this.game.now() && this.game.now() < this.ended;
  }

  // For tests: puts the war to so many seconds after its announcement. From there it goes on as usual.
  goTo(seconds) {
    const { game } = this;
    const turn = ++this.turn;
    const at = (second, what) => game.schedule(this.after(second), 'warGoesOn', this, turn, what);
    this.called = game.now() - (seconds * 1000) / this.fast;
    for (const siege of this.world.land.sieges.values()) this.expect(siege);
    if (seconds < CALL)
      at(CALL - 5, 'gather'); // before the first gate opens
    else if (seconds < END) this.gather();
    for (let week = 1; week <= WEEKS; week++) at(CALL + week * WEEK, 'settle');
    for (let second = CALL + 60; second <= END; second += 60) at(second, 'pay');
    at(END + REST, 'close');
    at(NEXT, 'callNext');
  }
  settle() {
    warPrizes.settle(this);
    for (const kingdom of this.game.kingdoms.values()) emit('progressChanged', kingdom); // tasks end with the war
  }
  callNext() {
    call(this.game);
  }

  // Each minute a site gives points to its continent, and as many to everybody who guards it, with however
  // many armies. Neighbours on their long way home arrive at once, so that the roads don't fill up.
  pay() {
    const { marshal, marches, sieges: all } = this.world.land;
    for (const march of [...marches.values()])
      if (march.state === MarchState.returning && marshal.order(march).person.isNeighbour) marshal.end(march);
    for (const siege of all.values()) {
      const { minute } = kindOf(siege.site.code);
      if (siege.side) warPoints.earn(this, siege.side, minute);
      const guards = new Set(siege.activeGuards().map(march => marshal.order(march).person));
      for (const person of guards) {
        const more = person.boosted?.([AbilityCode.guard_points], 0) || 0;
        warPoints.earn(this, person, Math.round(minute * (1 + more)));
      }
    }
  }

  // When a site opens next, if it opens again
  expect(siege) {
    const { game, fast, started } = this;
    const now = ((game.now() - started) * fast) / 1000;
    const pace = game.fast / fast;
    const day = PLAN.findIndex(
      (code, i) => code === siege.site.code && i === firstOf(i) && i * DAY + OPEN > now,
    );
    const begins = day * DAY;
    if (day < 0) siege.endLastRound(this.after(END + REST));
    else
      siege.schedulePhases({
        rest: Math.max(0, begins - now) * pace,
        open: (begins + OPEN - Math.max(begins, now)) * pace,
        count: COUNT * pace,
      });
  }

  gather() {
    if (!this.game.isQuiet && !this.world.neighbours.size) warLords.gather(this);
  }
  enter(kingdom) {
    const { game, isOn } = this;
    if (!isOn)
      throw refuse('not_cooltime_enter_cvc', { time: Math.ceil((this.nextBegins - game.now()) / MINUTE) });
    if (this.unwanted.has(kingdom._id)) throw refuse('sent_home');
    const castle = this.world.enter(kingdom, warLords.gateOf(kingdom));
    if (!game.isQuiet) warLords.bringFriends(this, kingdom);
    return castle;
  }

  // A king sends somebody of his continent home, for as long as the war goes on.
  expel(king, person) {
    if (king.world.reign.king() !== king) throw refuse('not_king');
    if (person.worldId !== king.worldId) throw refuse('foreign_lord');
    if (person === king || person.loc[0] !== this.world.id) throw refuse('cant_attack');
    this.unwanted.add(person._id);
    this.world.leave(person, true);
    if (person.isNeighbour) return;
    person.mail(MailType.system_cvc_king_kick, {
      hours: Math.ceil((this.ended - this.game.now()) / 3600000),
    });
    this.game.moveViewer(person);
  }

  // --- what happens at the sites

  // A site has opened: two continents attack it, and others after them.
  onOpened(siege) {
    const { game, fast, isOn } = this;
    const { turn } = siege;
    if (game.isQuiet || !isOn) return;
    game.schedule(game.now() + (WAVE * 1000) / fast, 'othersCome', this, siege, turn);
    warLords.attack(siege);
  }

  onTaken(siege, before, party) {
    const { first, conquest } = kindOf(siege.site.code);
    const { code } = siege.site;
    const fighters = party.map(march => this.world.land.marshal.order(march).person);
    if (!before)
      for (const player of fighters.filter(({ isNeighbour }) => !isNeighbour))
        player.mail(MailType.system_notice, { title: 'Notice', subTitle: 'First conquest bonus', code }, [
          { type: MailModType.claim_items, items: goods(first) },
        ]);
    warPoints.earn(this, siege.side, conquest);
    for (const player of this.world.people()) player.refreshStats?.();
    if (!this.game.isQuiet) warLords.help(siege);
  }

  // --- what players are told

  isInside({ bf }) {
    return bf.worldId === this.world.id;
  }
  // The times that a player is told. Once a war is over, players at home are told of the next one.
  timesFor(kingdom) {
    const { game, called, started, ended, next } = this;
    if (game.now() < ended || this.isInside(kingdom)) return { since: called, started, ended };
    return { since: ended, started: next, ended: next + ended - started };
  }
  state(kingdom) {
    const { started, ended } = this.timesFor(kingdom);
    return {
      _id: this._id,
      isOpen: true,
      isOnline: this.isInside(kingdom),
      startDate: date(started),
      endDate: date(ended),
      time: Math.round((ended - started) / 1000),
      alarm: true,
    };
  }
  dashboard(kingdom) {
    const { since, started, ended } = this.timesFor(kingdom);
    const now = ((this.game.now() - started) / (ended - started)) * DAYS;
    const isOpen = day => firstOf(day) + OPEN / DAY > now; // into the fourth day
    const stateOf = day => (day > now ? 0 : day + 1 > now || isOpen(day) ? 1 : 2);
    return {
      cvc: {
        cvcWorldId: this.world.id,
        started: date(started),
        ended: date(ended),
        time: Math.round((ended - started) / 1000),
        timeToStart: Math.round((started - since) / 1000),
      },
      schedule: PLAN.map((_, day) => stateOf(day)),
      rewards: PRIZES.map(([code, list]) => ({ code, rewards: goods(warPrizes.worth(this, list)) })),
    };
  }
  close() {
    const players = this.world.people().filter(({ isNeighbour }) => !isNeighbour);
    this.world.close();
    for (const player of players) this.game.moveViewer(player);
  }
}

const date = time => new Date(time).toISOString();

sieges.kinds.war = {
  sides: sieges.CONTINENTS,
  recordFields,
  onAttacked: siege => siege.land.world.callNeighbourGuards(siege),
  onOpened: siege => siege.land.world.war.onOpened(siege),
  onTaken: (siege, before, party) => siege.land.world.war.onTaken(siege, before, party),
  onRoundEnded: siege => siege.land.world.war.expect(siege),
};

// The war that is on, or the last one until the next is announced, which happens when a player first
// asks.
function call(game) {
  const { continentWar: last } = game;
  if (last && game.now() < last.after(NEXT)) return last;
  if (last) warPrizes.leave(last);
  return (game.continentWar = new War(game));
}

// For tests: announces a war at once.
function callNow(game) {
  const { continentWar: last } = game;
  if (last && !game.worlds.has(last.world.id)) {
    last.turn++;
    game.continentWar = null;
  }
  return call(game);
}

// The war goes on where it was; what ended meanwhile is paid now.
function resume(game, record) {
  game.continentWar = new War(game, record);
}

// The moments to which a test can put the war, in seconds
const PHASES = {
  called: 0,
  begun: CALL,
  ...Object.fromEntries([1, 2, 3, 4].map(week => [`week${week}`, CALL + (week - 1) * WEEK])),
  temple: CALL + PLAN.indexOf(FoCode.cvc_ancient_temple) * DAY,
  over: END,
  closed: END + REST,
};

registerClass(War);

registerTimers({
  warGoesOn(war, turn, what) {
    if (war.turn === turn) war[what]();
  },
  othersCome(war, siege, turn) {
    if (siege.turn === turn) war.onOpened(siege);
  },
});

module.exports = {
  call,
  callNow,
  resume,
  PHASES,
};
