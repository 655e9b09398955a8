'use strict';
// Everyone who plays, and everything that is going on. There is one Game for the run of the server.
const { randomBytes } = require('crypto');
const tournament = require('./contest/tournament');
const { Clock } = require('./services/clock');
const { Chat } = require('./social/chat');
const { Kingdom } = require('./state/kingdom');
const { tell } = require('./state/news');
const { World } = require('./state/world');
const idOf = require('./services/ids');
const { read } = require('./net/forms');
const { refuse } = require('./services/refuse');
const { notice } = require('./quest/deeds');
const traffic = require('./data/traffic.json');
const rules = require('./rules');

const [MOST_KEPT, LONGEST_KEPT] = [2000, 10000];
const AWHILE = 300000;
const CONTINENTS = [1, 2, 3, 4, 5, 6, 7, 8];
// What leads to a login. All else needs one.
const FOR_STRANGERS = ['/auth/check/version', '/auth/login', '/auth/join', '/auth/connect'];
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
  agreed: undefined, // what the player has read that this order costs, by the codes of things
};

// All members of a game are kept with all that hangs on them (see services/persistent.js), but for these passing ones.
class Game extends Clock {
  constructor({ fast = 1, quiet = false, taught = false } = {}) {
    super();
    this.setTransient({ ...PASSING, fast, quiet, taught });
    this.reset();
  }

  reset() {
    this.stopTimers();
    this.setTransient({
      requests: [],
      messages: [],
      missing: [],
      faults: [],
      answers: [],
      held: [],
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
      timers: new Set(),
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

  newId(kind) {
    return idOf(kind, ++this.lastId);
  }
  say(text) {
    if (!this.quiet) console.log(text);
  }

  // Whoever slept was away, and didn't look at the map.
  wakeUp() {
    const { isConnected, isWatched } = this;
    this.isConnected = this.isWatched = () => false;
    this.catchUp(this.nextCheck);
    Object.assign(this, { isConnected, isWatched });
    this.runLogged(() => this.worlds.forEach(({ ground }) => ground && tell('wakes', ground)));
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
  runLogged(act) {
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
  // Whether a player is at his game: his client is connected, and he has done something in it lately.
  isThere(kingdom) {
    return this.isConnected(kingdom) && this.now() - (kingdom.seen || 0) < AWHILE;
  }

  // What a player has opened and not signed is no longer good.
  closePages(kingdom) {
    for (const [id, open] of this.signing) if (open.kingdom === kingdom) this.signing.delete(id);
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
    return (user.session = this.newSession(user));
  }

  // Who is known gets a new login for his old one. The old one ends when the new one is first used: the answer
  // that brings it may get lost.
  renewLogin(user) {
    this.sessions.delete(user.renewed?.token);
    return (user.renewed = this.newSession(user));
  }

  newSession(user) {
    const session = {
      token: secret() + secret(),
      user,
      userKey: secret(),
      globalKey: this.globalKey,
      protected: this.protected,
      packed: this.packed,
    };
    this.sessions.set(session.token, session);
    this.last = user.kingdom;
    return session;
  }

  // The login of whoever comes with this token
  enter(token) {
    const session = this.sessions.get(token);
    const user = session?.user;
    if (session && user.renewed === session) {
      user.renewed = null;
      this.logOut(user);
      user.session = session;
    }
    return session;
  }

  logOut(user) {
    for (const session of [user.session, user.renewed]) {
      if (!session) continue;
      this.sessions.delete(session.token);
      this.endLines(session);
    }
    user.session = user.renewed = null;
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

  // Whatever is paid later, by whomever, has its own price.
  agreeing(agreed, act) {
    this.agreed = agreed;
    try {
      return act();
    } finally {
      this.agreed = undefined;
    }
  }

  answer(path, ask = {}, token, agreed) {
    this.runDueTimers(); // what is due comes first
    const session = this.enter(token);
    const rule = rules.get(path);
    if (!session && !FOR_STRANGERS.includes(path)) throw refuse('no_auth');
    if (session) session.user.kingdom.arrive();
    if (!rule) throw this.noRule(path);
    const asked = read(path, ask);
    const reply = {
      result: true,
      ...this.agreeing(agreed, () =>
        rule({ ask: asked, path, session, kingdom: session?.user.kingdom, game: this }),
      ),
    };
    if (session) notice(session.user.kingdom, path, asked, reply);
    if (reply.newTask) tell('tasks', session.user.kingdom);
    return reply;
  }
}

module.exports = { Game };
