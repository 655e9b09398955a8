'use strict';
// Accounts: who plays, and which keys scramble what is said.
const { randomBytes, scryptSync, timingSafeEqual } = require('crypto');
const { refuse } = require('../services/refuse');
const { emit } = require('../state/events');
const { scramble } = require('../net/coding');
const { supportedLanguage } = require('../services/texts');

const hash = (password, salt) => scryptSync(String(password), salt, 32, { N: 1024 });

function lock(user, password) {
  user.salt = randomBytes(8);
  user.password = hash(password, user.salt);
  return user;
}

// `deviceInfo` tells which language the player reads.
function welcome(game, session, joined, { deviceInfo } = {}) {
  const { user } = session;
  user.language ||= supportedLanguage(deviceInfo?.language);
  return {
    token: session.token,
    user: game.accountRecord(user),
    joined,
    lstProtect: scramble(session.protected.map(path => `/api${path}`)),
    compressApi: scramble(session.packed.map(path => `/api${path}`)),
    regionHash: scramble(`1-${session.globalKey}-${session.userKey}`),
    property: {},
  };
}

const mustFit = (password = '') => {
  if (password.length < 8 || password.length > 20) throw refuse('password_length');
};

// An account gets a new password, and whoever is logged in has to use it.
function renew(game, email, password) {
  const user = game.findUser('email', email);
  if (!user) throw refuse('no_account');
  mustFit(password);
  lock(user, password);
  game.logOut(user);
  game.requireSave();
}

const knows = (user, password) =>
  Boolean(user?.password) && timingSafeEqual(user.password, hash(password, user.salt));

function mailLogin({ email, password, deviceInfo }, game) {
  const user = game.findUser('email', email);
  if (!knows(user, password)) throw refuse('password_not_correct');
  return welcome(game, game.login(user), false, { deviceInfo });
}

// The player may not know that his kingdom has another login: the answer to that may have got lost.
const elsewhere = ({ authType }) => refuse('other_login', { authType });

// A guest's kingdom goes along to a login that outlives his device. The device's key opens it no longer, and only
// tells what does.
function move(user, authType, userKey) {
  if (user.authType !== 'guest') throw elsewhere(user);
  return Object.assign(user, { authType, userKey, guestKey: user.userKey });
}
function mustNotHaveMoved(game, guestKey) {
  const moved = game.users.find(user => user.guestKey === guestKey);
  if (moved) throw elsewhere(moved);
}

function leaveForGood(user, game) {
  const { kingdom } = user;
  const { world } = kingdom;
  kingdom.land.marshal.disband(kingdom);
  if (kingdom.bf.status) kingdom.land.world.leave(kingdom, true); // from a war
  world.leave(kingdom);
  emit('emigrating', kingdom, world);
  world.land.remove(`fo-${kingdom._id}`);
  game.cancelTimersOf(kingdom);
  game.cancelSigning(kingdom);
  game.kingdoms.delete(kingdom._id);
  game.logOut(user);
  Object.assign(user, { userKey: null, guestKey: null }); // whoever comes with this login begins anew
}

// Who has this login, unless he turned back at the terms: then there is no kingdom that he could miss, and his
// login may open the one in which he plays.
function ownerOf(game, authType, userKey, { user } = {}, isHis = () => true) {
  const known = game.findUser(authType, userKey);
  if (!known || !user || known === user || known.agree || !isHis(known)) return known;
  leaveForGood(known, game);
  return undefined;
}

module.exports = {
  renew,

  '/auth/check/version': () => ({ review: false, reviewType: 0 }),

  '/auth/login'({ ask, game }) {
    if (ask.authType === 'email') return mailLogin(ask, game);
    const key = ask.userKey || ask.token;
    if (!key) throw refuse('no_user_key');
    const known = game.findUser(ask.authType, key);
    if (!known && ask.authType === 'guest') mustNotHaveMoved(game, key);
    return welcome(game, game.login(known || game.addUser(ask.authType, key)), !known, ask);
  },

  // A new account. A guest keeps his kingdom. When the answer got lost, the game may ask again.
  '/auth/join'({ session, ask, game }) {
    const key = (ask.email || ask.userKey || '').trim();
    if (ask.authType === 'email' && !/^[^@\s]+@[^@\s]+$/.test(key)) throw refuse('invalid_email');
    mustFit(ask.password);
    const known = ownerOf(game, ask.authType, key, session, one => knows(one, ask.password));
    const isOwn = knows(known, ask.password) && (!session || session.user === known);
    if (known && !isOwn) throw refuse('duplicated_userKey');
    game.requireSave();
    if (known) return { user: game.accountRecord(known), joined: false };
    const user = session ? move(session.user, ask.authType, key) : game.addUser(ask.authType, key);
    return { user: game.accountRecord(lock(user, ask.password)), joined: !session };
  },

  // A stored login: refused quietly, so that the title opens without an alert.
  '/auth/connect'({ session, ask, game }) {
    if (!session) throw refuse('not_connected');
    return welcome(game, game.renewSession(session.user), false, ask);
  },

  // From now on the account opens with this login.
  '/auth/link'({ session, ask, game }) {
    const { user } = session;
    const [authType, userKey] = [ask.authType, ask.token].map(text => String(text || ''));
    if (!authType || !userKey || ['guest', 'email'].includes(authType)) throw refuse('token_fail');
    const known = ownerOf(game, authType, userKey, session);
    if (known && known !== user) throw refuse('duplicated_userKey');
    if (!known) move(user, authType, userKey);
    game.requireSave();
    return { user: game.accountRecord(user) };
  },

  '/auth/delete'({ session, game }) {
    leaveForGood(session.user, game);
    game.requireSave();
    return {};
  },

  '/auth/setDeviceInfo': () => ({}),
  '/auth/analytics': () => ({}),
};
