'use strict';
// Everyone who plays, and everything that is going on. There is one Game for the run of the server.
const os = require('os');
const { randomBytes } = require('crypto');
const tournament = require('./contest/tournament');
const { Chat } = require('./social/chat');
const { Kingdom } = require('./state/kingdom');
const { tell } = require('./state/news');
const { World } = require('./state/world');
const { deeds } = require('./services/timers');
const idOf = require('./services/ids');
const { read } = require('./net/forms');
const { refuse } = require('./services/refuse');
const { notice } = require('./quest/deeds');
const traffic = require('./data/traffic.json');
const rules = require('./rules');

const [MOST_KEPT, LONGEST_KEPT] = [2000, 10000];
const AWHILE = 300000;
const LOOK = 3000; // ms
const NAP = 60000; // whoever misses more than that was away
const DAY = 86400 * 1000;
const CONTINENTS = [1, 2, 3, 4, 5, 6, 7, 8];
const secret = () => randomBytes(12).toString('hex');
// Of what is long, such as photos, it is only remembered that it came: many would fill the memory.
const brief = said => (JSON.stringify(said ?? null).length > LONGEST_KEPT ? null : said);

// What the process brings along, what only tests ask for, and what begins anew with every start
const PASSING = {
  rules,
  push() {},
  follow() {},
  sendHome() {},
  async save() {},
  isPromised: false,
  endLines() {},
  tellZones() {},
  isWatched: () => false,
  isConnected: () => true,
  channels: undefined,
  address: undefined,
  tongue: undefined, // of the game that asked last
  clock: undefined,
  present: undefined,
  time: 0,
  ran: 0,
};

// All members of a game are kept with all that hangs on them (see kept.js), but for these passing ones.
class Game {
  constructor({ fast = 1, quiet = false, taught = false } = {}) {
    this.pass({ ...PASSING, fast, quiet, taught });
    this.reset();
  }
  pass(members) {
    for (const [name, value] of Object.entries(members))
      Object.defineProperty(this, name, { value, writable: true, configurable: true, enumerable: false });
  }

  reset() {
    clearTimeout(this.timer);
    this.pass({
      timer: undefined,
      looks: Infinity,
      requests: [],
      messages: [],
      missing: [],
      faults: [],
      answers: [],
      held: [],
      pauses: [],
      tokens: [], // of pages that are open
      protected: traffic.protected,
      packed: traffic.packed,
    });
    for (const name of Object.keys(this)) delete this[name];
    Object.assign(this, {
      worlds: new Map(),
      kingdoms: new Map(),
      lastId: 0,
      continentWar: null,
      lastWar: 0,
      latestTournament: null,
      plans: new Set(),
      work: new Map(), // what is paid for a task, and who helped
      users: [],
      sessions: new Map(),
      faces: new Map(),
      flags: new Map(),
      chat: new Chat(this),
      isQuiet: false,
      globalKey: secret(),
      last: null,
      checked: new Set(),
      signing: new Map(),
      transactions: new Map(),
      captcha: '',
    });
  }

  // A world is made when somebody first asks for it. Common worlds exist only while their war lasts.
  world(id) {
    if (!this.worlds.has(id) && CONTINENTS.includes(id)) this.worlds.set(id, new World(this, id));
    return this.worlds.get(id) || this.tournament.open(id);
  }

  // The war in which this person's continent takes part, while there is one
  war({ worldId }) {
    return this.continentWar?.worlds.includes(worldId) ? this.continentWar : undefined;
  }
  get tournament() {
    return (this.latestTournament = tournament.current(this, this.latestTournament));
  }

  findObject(id) {
    return [...this.worlds.values()].map(world => world.ground?.object(id)).find(Boolean);
  }

  now() {
    return this.clock ?? this.tick(); // a clock that stands still is for tests, and for what was missed
  }
  // The machine's time. When somebody sets that back, this one goes on from where it was, as fast as the
  // machine runs or sleeps.
  tick() {
    const ran = os.uptime() * 1000;
    const time = Math.max(Date.now(), this.time + ran - this.ran);
    Object.assign(this, { time, ran });
    return Math.floor(time);
  }
  // A kept world goes on no earlier than it was. What the machine's clock said then tells how long it rested.
  resume({ time = 0, machine = Infinity }) {
    const now = this.tick();
    if (now < time) this.time = time + Math.max(0, now - machine);
  }
  date() {
    return new Date(this.now()).toISOString();
  }
  // The time for players' own clocks: the present, also while they are told what they have missed
  get dbTime() {
    return new Date(this.present ?? this.now()).toISOString();
  }
  newId(kind) {
    return idOf(kind, ++this.lastId);
  }
  say(text) {
    if (!this.quiet) console.log(text);
  }

  // `what` happens then to `who`: timers.js knows it by this name.
  at(time, what, ...who) {
    if (!deeds.has(what)) throw new Error(`nobody knows what ${what} is`);
    if (who.some(one => typeof one === 'function')) throw new Error(`${what} would forget a function`);
    this.plans.add({ time, what, who });
    if (this.clock === undefined && time < this.looks) this.wait(time);
  }
  // Looks again at that time, and before it every few seconds: somebody may set the machine's clock, or
  // the machine sleeps.
  wait(time) {
    const now = this.now();
    clearTimeout(this.timer);
    this.looks = Math.max(now, Math.min(time, now + LOOK));
    this.timer = setTimeout(() => this.look(), Math.max(0, this.looks - now)).unref();
  }
  look() {
    if (this.clock !== undefined) return;
    const late = this.now() - this.looks;
    if (late < 0) this.wait(this.looks);
    else if (late < NAP) this.catchUp(this.looks);
    else this.wakeUp();
  }
  // Whoever slept was away, and didn't look at the map.
  wakeUp() {
    const { isConnected, isWatched } = this;
    this.isConnected = this.isWatched = () => false;
    this.catchUp(this.looks);
    Object.assign(this, { isConnected, isWatched });
    this.attempt(() => this.worlds.forEach(({ ground }) => ground && tell('wakes', ground)));
  }
  happen(plan) {
    this.plans.delete(plan);
    deeds.get(plan.what)(...plan.who);
  }
  // Nothing waits any more for somebody who has left.
  forget(person) {
    for (const plan of this.plans) if (plan.who.includes(person)) this.plans.delete(plan);
  }
  // Who has paid or signed, or closed a login, can't do it again. So he hears of it only when it is kept.
  secure() {
    this.isPromised = true;
  }
  // Asked before an answer goes out: false when what it promises can't be kept.
  async isSafe() {
    if (!this.isPromised) return true;
    this.isPromised = false;
    return this.save().then(
      () => true,
      () => false,
    );
  }
  // A fault in one thing keeps no other from happening. Tests ask whether there was any.
  attempt(act) {
    try {
      act();
    } catch (error) {
      this.blame(error);
    }
  }
  blame(error) {
    console.error(error);
    this.note(this.faults, error.stack);
  }
  // Everything that is due until then happens, each at its time.
  live(until) {
    for (;;) {
      const due = [...this.plans].filter(({ time }) => time <= until);
      if (!due.length) return void (this.clock = until);
      const next = due.reduce((a, b) => (b.time < a.time ? b : a));
      this.clock = Math.max(this.clock, next.time);
      this.happen(next);
    }
  }

  liveOn(until) {
    while (this.clock < until) this.attempt(() => this.live(until));
  }

  // For tests that say what time it is: until they say more, nothing happens, and late answers wait.
  goTo(time) {
    this.clock ??= time;
    this.liveOn(time);
    const due = this.pauses.filter(({ end }) => end <= time);
    this.pauses = this.pauses.filter(({ end }) => end > time);
    for (const { done } of due) done();
  }
  pause(milliseconds) {
    return new Promise(done => {
      if (this.clock === undefined) setTimeout(done, milliseconds);
      else this.pauses.push({ end: this.clock + milliseconds, done });
    });
  }

  // Lives through what was missed since then, each thing at its time. Of a long absence that is the first
  // day, in which all troops come home, and the last one.
  catchUp(since) {
    const now = this.now();
    const { clock } = this;
    const pass = (from, until) => {
      this.clock = from;
      this.liveOn(until);
    };
    this.present = now;
    pass(since, Math.min(now, since + DAY));
    pass(Math.max(since + DAY, now - DAY), now);
    Object.assign(this, { clock, present: undefined });
    if (clock === undefined) this.wait(Math.min(...[...this.plans].map(({ time }) => time)));
  }

  // Whether a player is at his game: his client is connected, and he has done something in it lately.
  isThere(kingdom) {
    return this.isConnected(kingdom) && this.now() - (kingdom.seen || 0) < AWHILE;
  }

  // Accounts
  findUser(authType, userKey) {
    const known = this.users.filter(user => user.userKey && user.authType === authType); // deleted ones have no key
    const exact = known.find(user => user.userKey === userKey);
    if (exact || authType !== 'email') return exact;
    // Phones write capitals and a space by themselves.
    const plain = address => String(address).trim().toLowerCase();
    return known.find(user => plain(user.userKey) === plain(userKey));
  }

  addUser(authType, userKey) {
    const id = (this.users.at(-1)?.kingdom.id || 0) + 1;
    const user = {
      _id: `user${id}`,
      authType,
      userKey,
      agree: false,
      kingdom: new Kingdom(this, id, `Lord ${id}`),
    };
    user.kingdom.user = user;
    this.users.push(user);
    this.kingdoms.set(user.kingdom._id, user.kingdom);
    user.kingdom.grown();
    user.kingdom.world.arrive(user.kingdom);
    return user;
  }

  account({ _id, authType, userKey, agree, publicKey = '', wallet = '' }) {
    return { _id, authType, userKey, agree, publicKey, wallet, isVerified: true }; // this server sends no mail
  }

  // One login at a time: a new one ends the old one.
  login(user) {
    this.logOut(user);
    const session = {
      token: secret() + secret(),
      user,
      userKey: secret(),
      globalKey: this.globalKey,
      protected: this.protected,
      packed: this.packed,
    };
    user.session = session;
    this.sessions.set(session.token, session);
    this.last = user.kingdom;
    return session;
  }

  logOut(user) {
    if (!user.session) return;
    this.sessions.delete(user.session.token);
    this.endLines(user.session);
    user.session = null;
  }

  networks() {
    return {
      kingdoms: [this.address],
      chats: [this.address],
      fields: [this.address],
      minigames: [this.address],
    };
  }

  noRule(what) {
    this.note(this.missing, what);
    this.say(`no rule for ${what}`);
    return refuse('no_rule');
  }

  // Tests ask what was sent.
  note(list, entry) {
    list.push(entry);
    if (list.length > MOST_KEPT) list.shift();
  }
  noteRequest(path, ask) {
    this.note(this.requests, { path, ask: brief(ask) });
  }
  noteMessage(event, data) {
    this.note(this.messages, { event, data: brief(data) });
  }

  // What a test wants this path to answer next, if anything
  takeAnswer(path) {
    const i = this.answers.findIndex(answer => [path, '*'].includes(answer.path));
    if (i < 0) return null;
    const answer = this.answers[i];
    if (--answer.times === 0) this.answers.splice(i, 1);
    return answer.told;
  }

  answer(path, ask = {}, token) {
    this.look(); // what is due comes first
    const session = this.sessions.get(token);
    const rule = rules.get(path);
    if (!session && !path.startsWith('/auth/')) throw refuse('no_auth');
    if (session) session.user.kingdom.arrive();
    if (!rule) throw this.noRule(path);
    const asked = read(path, ask);
    const reply = {
      result: true,
      ...rule({ ask: asked, path, session, kingdom: session?.user.kingdom, game: this }),
    };
    if (session) notice(session.user.kingdom, path, asked, reply);
    if (reply.newTask) tell('tasks', session.user.kingdom);
    return reply;
  }
}

module.exports = { Game };
