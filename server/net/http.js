'use strict';
// Requests of the game, files, and the hooks for tests.
const { scramble, unscramble, pack } = require('./coding');
const { Refusal } = require('../services/refuse');
const { serveFile } = require('./downloads');
const { supportedLanguage } = require('../services/texts');
const { forms, notKept } = require('./web_pages');

const LARGEST = 8e6;

async function body(request) {
  const parts = [];
  let size = 0;
  for await (const part of request) {
    size += part.length;
    if (size > LARGEST) throw new Error('too large');
    parts.push(part);
  }
  return Buffer.concat(parts).toString();
}

function send(response, status, text, type = 'application/json; charset=utf-8') {
  response.writeHead(status, { 'content-type': type, 'content-length': Buffer.byteLength(text) });
  response.end(text);
}

const TROUBLE = { result: false, err: { code: 'server_error' } };
function decide(game, ...asked) {
  try {
    return game.handleRequest(...asked);
  } catch (error) {
    if (error instanceof Refusal) return error.reply;
    game.logFault(error);
    return TROUBLE;
  }
}
async function reply(game, ...asked) {
  const said = decide(game, ...asked);
  return (await game.saveIfRequired()) ? said : TROUBLE;
}

// The language of a game or a browser, none for "*"
const languageOf = ({ 'accept-language': wanted = '*' }) =>
  wanted.startsWith('*') ? undefined : supportedLanguage(...wanted.split(/[,;]/));
// Tests see what was asked, but for passwords.
const discreet = ask => (ask?.password === undefined ? ask : { ...ask, password: '' });

async function play(game, path, request, response) {
  const text = new URLSearchParams(await body(request)).get('json') || '{}';
  const token = String(request.headers['x-access-token'] || '');
  const session = game.sessions.get(token);
  const isProtected = session?.protected.includes(path);
  const language = languageOf(request.headers);
  if (language) game.language = language;
  if (session && language) session.user.language = language; // players may choose another than their device's
  let ask, agreed;
  try {
    agreed = JSON.parse(request.headers['x-price'] || '{}');
    ask = isProtected ? unscramble(text, session.userKey) : JSON.parse(text);
  } catch {
    if (token && !session) return send(response, 440, '{}'); // scrambled with the key of a login that is over
    game.log(`${path}: cannot be read${isProtected ? ' with the key of this login' : ''}`);
    return send(response, 400, JSON.stringify({ result: false, err: { code: 'bad_request' } }));
  }
  game.recordRequest(path, discreet(ask));

  const told = game.takeStub(path) || {};
  if (told.never) return undefined;
  if (told.lost) return request.socket.destroy(); // the request itself was read, and ends in peace
  if (told.held) await new Promise(go => game.heldReplies.push(go));
  if (told.late) await game.pause(told.late);
  if (told.status) return send(response, told.status, JSON.stringify(told.url ? { url: told.url } : {}));
  if (told.broken) return send(response, 200, '{"result": tr');

  const honest = {
    ...(told.refuse ? { result: false, err: told.refuse } : await reply(game, path, ask, token, agreed)),
    ...told.members,
  };
  const content = told.twist ? told.twist(honest) : honest;
  const { dbTime } = game;
  const packed = told.packed ?? (session?.packed.includes(path) || undefined);
  if (told.unheard) return request.socket.destroy();
  const whole =
    packed === undefined
      ? { ...content, dbTime }
      : { isPacked: packed, payload: packed ? pack(JSON.stringify(content)) : content, dbTime };
  const answer = isProtected ? scramble(whole, session.userKey) : JSON.stringify(whole);
  if (told.slow) await game.pause(told.slow);
  return send(response, 200, answer);
}

async function file(game, options, path, request, response, query) {
  const told = game.takeStub(path) || {};
  if (told.never) return undefined;
  if (told.lost) return request.socket.destroy();
  if (told.late) await game.pause(told.late);
  if (told.status) return send(response, told.status, '');
  if (told.broken) return send(response, 200, '{"result": tr');
  return serveFile(game, options, path, response, query);
}

// Any web page may send requests to this machine. Browsers name the page that asks, or let it
// send no JSON; and a name that a page has given this machine is none of ours.
const isOurs = ({ host }) => /^(127\.0\.0\.1|localhost)(:\d+)?$/i.test(host || '');
const isFromGame = headers =>
  isOurs(headers) && headers.origin === undefined && headers['sec-fetch-site'] === undefined;
// Pages that the player opens himself, and what he does there
const isFromPlayer = ({ host, origin = `http://${host}`, 'sec-fetch-site': site = 'none' }) =>
  isOurs({ host }) && origin === `http://${host}` && ['none', 'same-origin'].includes(site);
const isForm = path => Object.hasOwn(forms, path);
const isWelcome = ({ method, headers }, path) =>
  method !== 'POST' || isForm(path) ? isFromPlayer(headers) : isFromGame(headers);

const isTest = ({ method, headers }) =>
  method === 'POST' && /^application\/json\s*(;|$)/i.test(headers['content-type'] || '');

// No other site may read this page or show it in a frame.
const ALONE = {
  'cache-control': 'no-store',
  'content-security-policy':
    "default-src 'none'; style-src 'unsafe-inline'; form-action 'self'; frame-ancestors 'none'",
};
async function showForm(game, path, request, response) {
  const fields = request.method === 'POST' ? new URLSearchParams(await body(request)) : undefined;
  for (const [name, value] of Object.entries(ALONE)) response.setHeader(name, value);
  const text = forms[path](game, fields);
  return send(
    response,
    200,
    (await game.saveIfRequired()) ? text : notKept(game),
    'text/html; charset=utf-8',
  );
}

// `options`: where the bundles are, and what answers tests
function listener(game, options) {
  return async (request, response) => {
    try {
      const { pathname, searchParams } = new URL(request.url, 'http://localhost');
      if (!isWelcome(request, pathname)) return send(response, 403, '{}');
      if (request.method === 'GET') game.language ||= languageOf(request.headers);
      if (pathname.startsWith('/test/')) {
        if (!isTest(request))
          return send(
            response,
            403,
            JSON.stringify({ error: 'only for tests: POST with JSON, from no web page' }),
          );
        const said = options.hook(game, pathname.slice(6), JSON.parse((await body(request)) || '{}'));
        if (!(await game.saveIfRequired())) throw new Error('done, but not kept');
        // After a leap of hours, first whoever asks whether his line still lives.
        await new Promise(setImmediate);
        send(response, 200, JSON.stringify(said));
      } else if (isForm(pathname)) await showForm(game, pathname, request, response);
      else if (request.method === 'POST') await play(game, pathname, request, response);
      else await file(game, options, pathname, request, response, searchParams);
    } catch (error) {
      if (!response.headersSent) send(response, 400, JSON.stringify({ error: error.message }));
    }
  };
}

module.exports = { listener, isFromGame };
