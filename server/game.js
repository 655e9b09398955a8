'use strict';
// The whole state of the server: accounts, sessions, kingdoms and worlds. There is one Game in each process.
const { randomBytes } = require('crypto');
const tournament = require('./contest/tournament');
const { Clock } = require('./services/clock');
const { Chat } = require('./social/chat');
const { Kingdom } = require('./state/kingdom');
const { emit } = require('./state/events');
const { World } = require('./state/world');
const { faultTextWithoutData } = require('./services/fault_text');
const idOf = require('./services/ids');
const { validatedRequest } = require('./net/forms');
const { refuse } = require('./services/refuse');
const { countRequest } = require('./quest/action_counts');
const traffic = require('./data/traffic.json');
const rules = require('./rules');

const [MAX_RECORDS, MAX_RECORD_LENGTH] = [2000, 10000];
const ACTIVE_TIME = 300000; // ms since the last request
const CONTINENTS = [1, 2, 3, 4, 5, 6, 7, 8];
const WITHOUT_LOGIN = ['/auth/check/version', '/auth/login', '/auth/join', '/auth/connect'];
const randomKey = () => randomBytes(12).toString('hex');
// Requests are recorded for tests. Large ones, such as photos, are recorded without their data, to save memory.
const nullIfLarge = data => (JSON.stringify(data ?? null).length > MAX_RECORD_LENGTH ? null : data);

const doNothing = () => {};
// Members that aren't saved. `main.js` replaces the functions by those of the network.
const TRANSIENT = {
  rules,
  push: doNothing,
  switchMapToCastleWorld: doNothing,
  pushWorldClosed: doNothing,
  async save() {},
  replyWaitsForSave: false,
  muteThenCloseSocketsOf: doNothing,
  pushToZones: doNothing,
  isZoneWatched: () => false,
  isConnected: () => true,
  channels: undefined,
  address: undefined,
  language: undefined, // of the client that sent the last request
  shownPrice: undefined, // price that the client showed for the current request, by resource or item code
};

// All other members are saved, with everything that they refer to: see services/persistent.js.
class Game extends Clock {
  constructor({ fast = 1, quiet = false, taught = false } = {}) {
    super();
    this.setTransient({ ...TRANSIENT, fast, quiet, taught });
    this.reset();
  }

  reset() {
    this.stopTimerAndDropPauses();
    this.setTransient({
      requests: [],
      messages: [],
      missingRules: [],
      faults: [],
      stubs: [],
      heldReplies: [],
      pageTokens: [], // of open forms, see profile/password_page.js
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
      taskRecords: new Map(), // for each task its price, and the help of alliance members
      users: [],
      sessions: new Map(),
      faces: new Map(),
      flags: new Map(),
      chat: new Chat(this),
      isQuiet: false,
      globalKey: randomKey(),
      lastPlayer: null,
      checked: new Set(),
      signingPages: new Map(),
      transactions: new Map(),
      captcha: '',
    });
  }

  // The eight continents are created on first use. The other worlds exist only during a war or tournament.
  world(id) {
    if (!this.worlds.has(id) && CONTINENTS.includes(id)) this.worlds.set(id, new World(this, id));
    return this.worlds.get(id) || this.tournament.findOrCreateBattlefieldIfOn(id);
  }

  // The current war of the continents if this person's continent takes part in it
  war({ worldId }) {
    return this.continentWar?.worlds.includes(worldId) ? this.continentWar : undefined;
  }
  get tournament() {
    return (this.latestTournament = tournament.replaceTournamentIfOver(this, this.latestTournament));
  }

  findMapObject(id) {
    return [...this.worlds.values()].map(world => world.loadedLand?.object(id)).find(Boolean);
  }

  newId(kind) {
    return idOf(kind, ++this.lastId);
  }
  log(text) {
    if (!this.quiet) console.log(text);
  }

  // Runs the timers that were missed while the machine slept. Nobody counts as online meanwhile.
  catchUpAfterSleep() {
    const { isConnected, isZoneWatched } = this;
    this.isConnected = this.isZoneWatched = () => false;
    this.catchUp(this.nextCheck);
    Object.assign(this, { isConnected, isZoneWatched });
    this.runLogged(() =>
      this.worlds.forEach(({ loadedLand }) => loadedLand && emit('machineWoke', loadedLand)),
    );
  }
  // Holds the reply back until the game is saved: a payment, signature or logout can't be repeated after a crash.
  delayReplyUntilSaved() {
    this.replyWaitsForSave = true;
  }
  // Called before each reply is sent. Returns false if saving was required and failed.
  async trySaveIfReplyWaits() {
    if (!this.replyWaitsForSave) return true;
    this.replyWaitsForSave = false;
    return this.save().then(
      () => true,
      () => false,
    );
  }
  // Calls a function and logs its error, so that others still run.
  runLogged(act) {
    try {
      act();
    } catch (error) {
      this.logFault(error);
    }
  }
  // `request`: { path, player, data } if a request has caused the error
  logFault(error, request) {
    const text = faultTextWithoutData(error, request);
    console.error(text);
    this.appendCapped(this.faults, text);
  }
  // Whether the player is online and has sent a request in the last minutes
  isOnlineAndActive(kingdom) {
    return this.isConnected(kingdom) && this.now() - (kingdom.lastActive || 0) < ACTIVE_TIME;
  }

  // Invalidates the pages on which this player could still sign a transaction.
  invalidateSigningPages(kingdom) {
    for (const [id, open] of this.signingPages) if (open.kingdom === kingdom) this.signingPages.delete(id);
  }

  // --- accounts
  findUser(authType, userKey) {
    const known = this.users.filter(user => user.userKey && user.authType === authType); // deleted ones have no key
    const exact = known.find(user => user.userKey === userKey);
    if (exact || authType !== 'email') return exact;
    // Phones add capitals and spaces to an email address.
    const normalizedEmail = address => String(address).trim().toLowerCase();
    return known.find(user => normalizedEmail(user.userKey) === normalizedEmail(userKey));
  }

  addUserWithKingdom(authType, userKey) {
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
    const { world } = user.kingdom;
    world.relocateIfPlaceTaken(user.kingdom);
    emit('playerArrived', user.kingdom, world);
    user.kingdom.refreshStats(); // puts the castle on the map
    return user;
  }

  accountRecord({ _id, authType, userKey, agree, publicKey = '', wallet = '' }) {
    return { _id, authType, userKey, agree, publicKey, wallet, isVerified: true }; // this server sends no mail
  }

  // Creates a session and ends those on other devices.
  replaceSession(user) {
    this.logOut(user);
    return (user.session = this.createSession(user));
  }

  // The old session stays valid until the new token is first used, since the reply that brings it may get lost.
  createSessionReplacingOldWhenUsed(user) {
    this.sessions.delete(user.renewed?.token);
    return (user.renewed = this.createSession(user));
  }

  createSession(user) {
    const session = {
      token: randomKey() + randomKey(),
      user,
      userKey: randomKey(),
      globalKey: this.globalKey,
      protected: this.protected,
      packed: this.packed,
    };
    this.sessions.set(session.token, session);
    this.lastPlayer = user.kingdom;
    return session;
  }

  // The session of a token. The first use of a renewed one ends the old session.
  findSessionAndEndOlder(token) {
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
      this.muteThenCloseSocketsOf(session);
    }
    user.session = user.renewed = null;
  }

  serverAddresses() {
    return {
      kingdoms: [this.address],
      chats: [this.address],
      fields: [this.address],
      minigames: [this.address],
    };
  }

  refuseMissingRule(path) {
    this.appendCapped(this.missingRules, path);
    this.log(`no rule for ${path}`);
    throw refuse('no_rule');
  }

  // --- records for tests, and stubbed replies
  appendCapped(list, entry) {
    list.push(entry);
    if (list.length > MAX_RECORDS) list.shift();
  }
  recordRequest(path, ask) {
    this.appendCapped(this.requests, { path, ask: nullIfLarge(ask) });
  }
  recordClientMessage(event, data) {
    this.appendCapped(this.messages, { event, data: nullIfLarge(data) });
  }

  // The next reply that a test has prescribed for this path (hook `answer`), or null
  takeStub(path) {
    const i = this.stubs.findIndex(stub => [path, '*'].includes(stub.path));
    if (i < 0) return null;
    const stub = this.stubs[i];
    if (--stub.times === 0) this.stubs.splice(i, 1);
    return stub.told;
  }

  // Payments inside `act` are refused if they cost more than the player saw (`checkShownPrice` of Kingdom).
  runWithPriceLimit(price, act) {
    this.shownPrice = price;
    try {
      return act();
    } finally {
      this.shownPrice = undefined;
    }
  }

  // Runs the rule of a request and returns its reply, or throws a Refusal.
  handleRequest(path, ask = {}, token, shownPrice) {
    this.runDueTimers();
    const session = this.findSessionAndEndOlder(token);
    const rule = rules.get(path);
    if (!session && !WITHOUT_LOGIN.includes(path)) throw refuse('no_auth');
    if (session) session.user.kingdom.updateLastActiveAndLoginStreak();
    if (!rule) this.refuseMissingRule(path);
    const checked = validatedRequest(path, ask);
    const reply = {
      result: true,
      ...this.runWithPriceLimit(shownPrice, () =>
        rule({ ask: checked, path, session, kingdom: session?.user.kingdom, game: this }),
      ),
    };
    if (session) countRequest(session.user.kingdom, path, checked, reply);
    if (reply.newTask) emit('tasksChanged', session.user.kingdom);
    return reply;
  }
}

module.exports = { Game };
