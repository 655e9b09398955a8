'use strict';
// The web page to reset a forgotten password. The server only accepts connections from its own machine. Other
// web sites can post forms here, but can't read pages, so each form needs the token of a page, which is valid
// once.
const { randomBytes } = require('crypto');
const { forms, htmlPage, translatorFor } = require('../net/web_pages');
const { Refusal } = require('../services/refuse');
const { resetPasswordAndLogOut } = require('./accounts');

const MAX_PAGES = 20; // open pages
const FIELDS = [
  ['email', 'email', 'email'],
  ['password', 'password', 'password'],
  ['again', 'password', 'password_again'],
];

function formPageWithNewToken(game, say, hintKey) {
  const { pageTokens } = game;
  const token = randomBytes(16).toString('hex');
  pageTokens.push(token);
  if (pageTokens.length > MAX_PAGES) pageTokens.shift();
  const inputs = FIELDS.map(
    ([name, type, label]) =>
      `<p><label>${say(label)}<br><input name="${name}" type="${type}" required></label>`,
  );
  return htmlPage(
    game,
    say('password_forgotten'),
    `${say(hintKey)}<form method="post"><input name="token" type="hidden" value="${token}">${inputs.join('')}<p><button>${say(
      'SAVE',
    )}</button></form>`,
  );
}

function resetOrErrorKey(game, fields) {
  const [token, email, password, again] = ['token', 'email', 'password', 'again'].map(
    name => fields.get(name) || '',
  );
  const place = game.pageTokens.indexOf(token);
  if (place < 0) return 'error_unknown';
  game.pageTokens.splice(place, 1);
  if (password !== again) return 'error_mismatch_password';
  try {
    resetPasswordAndLogOut(game, email.trim(), password);
    return '';
  } catch (error) {
    if (error instanceof Refusal) return `error_${error.message}`;
    throw error;
  }
}

forms['/forgotpassword.html'] = (game, fields) => {
  const say = translatorFor(game);
  const trouble = fields ? resetOrErrorKey(game, fields) : 'password_new';
  return trouble
    ? formPageWithNewToken(game, say, trouble)
    : htmlPage(game, say('password'), say('password_changed'));
};
