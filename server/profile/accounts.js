'use strict';
// Accounts: login, registration, moving a guest's kingdom to an account, and deletion.
const { randomBytes, scryptSync, timingSafeEqual } = require('crypto');
const { refuse } = require('../services/refuse');
const { emit } = require('../state/events');
const { scramble } = require('../net/coding');
const { supportedLanguage } = require('../services/texts');

const hashPassword = (password, salt) => scryptSync(String(password), salt, 32, { N: 1024 });

function setPassword(user, password) {
  user.salt = randomBytes(8);
  user.password = hashPassword(password, user.salt);
  return user;
}

// The reply to a login. The first login takes the player's language from `deviceInfo`.
function loginReply(game, session, joined, { deviceInfo } = {}) {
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

const requireValidPassword = (password = '') => {
  if (password.length < 8 || password.length > 20) throw refuse('password_length');
};

function resetPasswordAndLogOut(game, email, password) {
  const user = game.findUser('email', email);
  if (!user) throw refuse('no_account');
  requireValidPassword(password);
  setPassword(user, password);
  game.logOut(user);
  game.delayReplyUntilSaved();
}

const isPassword = (user, password) =>
  Boolean(user?.password) && timingSafeEqual(user.password, hashPassword(password, user.salt));

function replyToEmailLogin({ email, password, deviceInfo }, game) {
  const user = game.findUser('email', email);
  if (!isPassword(user, password)) throw refuse('password_not_correct');
  return loginReply(game, game.replaceSession(user), false, { deviceInfo });
}

// Names the login to which a kingdom has moved: the player may not know it when the reply to the move got
// lost.
const movedRefusal = ({ authType }) => refuse('other_login', { authType });

// Moves a guest's kingdom to a permanent login. The device's key, `guestKey`, no longer opens the kingdom,
// but still tells which login does.
function moveGuestToLogin(user, authType, userKey) {
  if (user.authType !== 'guest') throw movedRefusal(user);
  return Object.assign(user, { authType, userKey, guestKey: user.userKey });
}
function requireNotMoved(game, guestKey) {
  const moved = game.users.find(user => user.guestKey === guestKey);
  if (moved) throw movedRefusal(moved);
}

function deleteAccountAndKingdom(user, game) {
  const { kingdom } = user;
  const { world } = kingdom;
  kingdom.land.marchControl.endAllMarches(kingdom);
  if (kingdom.bf.status) kingdom.land.world.leaveAlliance(kingdom, true);
  world.leaveAlliance(kingdom);
  emit('emigrating', kingdom, world);
  world.land.remove(`fo-${kingdom._id}`);
  game.cancelTimersOf(kingdom);
  game.invalidateSigningPages(kingdom);
  game.kingdoms.delete(kingdom._id);
  game.logOut(user);
  Object.assign(user, { userKey: null, guestKey: null }); // so that this login can start a new kingdom
}

// Finds the account with this login. An account that never agreed to the terms has no kingdom to lose: it is
// deleted, so that the login can be linked to the current one.
function findUserOrDeleteUnusedAccount(
  game,
  authType,
  userKey,
  { user: currentUser } = {},
  ownsAccount = () => true,
) {
  const known = game.findUser(authType, userKey);
  if (!known || !currentUser || known === currentUser || known.agree || !ownsAccount(known)) return known;
  deleteAccountAndKingdom(known, game);
  return undefined;
}

module.exports = {
  resetPasswordAndLogOut,

  '/auth/check/version': () => ({ review: false, reviewType: 0 }),

  '/auth/login'({ ask, game }) {
    if (ask.authType === 'email') return replyToEmailLogin(ask, game);
    const key = ask.userKey || ask.token;
    if (!key) throw refuse('no_user_key');
    const known = game.findUser(ask.authType, key);
    if (!known && ask.authType === 'guest') requireNotMoved(game, key);
    return loginReply(
      game,
      game.replaceSession(known || game.addUserWithKingdom(ask.authType, key)),
      !known,
      ask,
    );
  },

  // Creates an account, or turns the guest's login into one. Accepts a repeated request, since the reply may
  // have got lost.
  '/auth/join'({ session, ask, game }) {
    const key = (ask.email || ask.userKey || '').trim();
    if (ask.authType === 'email' && !/^[^@\s]+@[^@\s]+$/.test(key)) throw refuse('invalid_email');
    requireValidPassword(ask.password);
    const known = findUserOrDeleteUnusedAccount(game, ask.authType, key, session, one =>
      isPassword(one, ask.password),
    );
    const isOwn = isPassword(known, ask.password) && (!session || session.user === known);
    if (known && !isOwn) throw refuse('duplicated_userKey');
    game.delayReplyUntilSaved();
    if (known) return { user: game.accountRecord(known), joined: false };
    const user = session
      ? moveGuestToLogin(session.user, ask.authType, key)
      : game.addUserWithKingdom(ask.authType, key);
    return { user: game.accountRecord(setPassword(user, ask.password)), joined: !session };
  },

  // Continues a stored login. The client shows no alert for this refusal.
  '/auth/connect'({ session, ask, game }) {
    if (!session) throw refuse('not_connected');
    return loginReply(game, game.createSessionReplacingOldWhenUsed(session.user), false, ask);
  },

  // Links another login to the account.
  '/auth/link'({ session, ask, game }) {
    const { user } = session;
    const [authType, userKey] = [ask.authType, ask.token].map(text => String(text || ''));
    if (!authType || !userKey || ['guest', 'email'].includes(authType)) throw refuse('token_fail');
    const known = findUserOrDeleteUnusedAccount(game, authType, userKey, session);
    if (known && known !== user) throw refuse('duplicated_userKey');
    if (!known) moveGuestToLogin(user, authType, userKey);
    game.delayReplyUntilSaved();
    return { user: game.accountRecord(user) };
  },

  '/auth/delete'({ session, game }) {
    deleteAccountAndKingdom(session.user, game);
    game.delayReplyUntilSaved();
    return {};
  },

  '/auth/setDeviceInfo': () => ({}),
  '/auth/analytics': () => ({}),
};
