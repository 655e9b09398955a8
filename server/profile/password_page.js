'use strict';
// The page for a forgotten password. Whoever sits at this machine gives an account that lives on it a new
// one. Any web site can send a form here, but none can read a page: so each page has a token, good for once.
const { randomBytes } = require('crypto');
const { forms, page, speaker } = require('../net/web_pages');
const { Refusal } = require('../services/refuse');
const { resetPassword } = require('./accounts');

const MOST = 20; // pages that are open
const FIELDS = [
  ['email', 'email', 'email'],
  ['password', 'password', 'password'],
  ['again', 'password', 'password_again'],
];

function form(game, say, hint) {
  const { pageTokens } = game;
  const token = randomBytes(16).toString('hex');
  pageTokens.push(token);
  if (pageTokens.length > MOST) pageTokens.shift();
  const inputs = FIELDS.map(
    ([name, type, label]) =>
      `<p><label>${say(label)}<br><input name="${name}" type="${type}" required></label>`,
  );
  return page(
    game,
    say('password_forgotten'),
    `${say(hint)}<form method="post"><input name="token" type="hidden" value="${token}">${inputs.join('')}<p><button>${say(
      'SAVE',
    )}</button></form>`,
  );
}

function change(game, fields) {
  const [token, email, password, again] = ['token', 'email', 'password', 'again'].map(
    name => fields.get(name) || '',
  );
  const place = game.pageTokens.indexOf(token);
  if (place < 0) return 'error_unknown';
  game.pageTokens.splice(place, 1);
  if (password !== again) return 'error_mismatch_password';
  try {
    resetPassword(game, email.trim(), password);
    return '';
  } catch (error) {
    if (error instanceof Refusal) return `error_${error.message}`;
    throw error;
  }
}

forms['/forgotpassword.html'] = (game, fields) => {
  const say = speaker(game);
  const trouble = fields ? change(game, fields) : 'password_new';
  return trouble ? form(game, say, trouble) : page(game, say('password'), say('password_changed'));
};
