'use strict';
// The HTTP server: requests of the client, downloads, forms and test hooks.
const { scramble, unscramble, gzipByteList } = require('./coding');
const { Refusal } = require('../services/refuse');
const { serveDownloadOrPage } = require('./downloads');
const { supportedLanguage } = require('../services/texts');
const { forms, notSavedPage } = require('./web_pages');

const LARGEST = 8e6;

async function readBody(request) {
  const parts = [];
  let size = 0;
  for await (const part of request) {
    size += part.length;
    if (size > LARGEST) throw new Error('too large');
    parts.push(part);
  }
  return Buffer.concat(parts).toString();
}

function sendText(response, status, text, type = 'application/json; charset=utf-8') {
  response.writeHead(status, { 'content-type': type, 'content-length': Buffer.byteLength(text) });
  response.end(text);
}

const SERVER_ERROR = { result: false, err: { code: 'server_error' } };
function replyOrError(game, path, ask, token, shownPrice) {
  try {
    return game.handleRequest(path, ask, token, shownPrice);
  } catch (error) {
    if (error instanceof Refusal) return error.reply;
    const player = game.sessions.get(token)?.user.kingdom._id;
    game.logFault(error, { path, player, data: [ask, token] });
    return SERVER_ERROR;
  }
}
async function getReplyOrErrorOnceSaved(game, ...request) {
  const reply = replyOrError(game, ...request);
  return (await game.trySaveIfReplyWaits()) ? reply : SERVER_ERROR;
}

// The language of a client or browser; undefined for "*"
const languageOf = ({ 'accept-language': wanted = '*' }) =>
  wanted.startsWith('*') ? undefined : supportedLanguage(...wanted.split(/[,;]/));
// Requests are recorded for tests without passwords.
const withoutPassword = ask => (ask?.password === undefined ? ask : { ...ask, password: '' });

async function handleGameRequest(game, path, request, response) {
  const text = new URLSearchParams(await readBody(request)).get('json') || '{}';
  const token = String(request.headers['x-access-token'] || '');
  const session = game.sessions.get(token);
  const isProtected = session?.protected.includes(path);
  const language = languageOf(request.headers);
  if (language) game.language = language;
  if (session && language) session.user.language = language; // players can change it in the client
  let ask, shownPrice;
  try {
    shownPrice = JSON.parse(request.headers['x-price'] || '{}');
    ask = isProtected ? unscramble(text, session.userKey) : JSON.parse(text);
  } catch {
    if (token && !session) return sendText(response, 440, '{}'); // scrambled with the key of an expired session
    game.log(`${path}: cannot be read${isProtected ? ' with the key of this login' : ''}`);
    return sendText(response, 400, JSON.stringify({ result: false, err: { code: 'bad_request' } }));
  }
  game.recordRequest(path, withoutPassword(ask));

  const told = game.takeStub(path) || {};
  if (told.never) return undefined;
  if (told.lost) return request.socket.destroy();
  if (told.held) await new Promise(go => game.heldReplies.push(go));
  if (told.late) await game.delay(told.late);
  if (told.status) return sendText(response, told.status, JSON.stringify(told.url ? { url: told.url } : {}));
  if (told.broken) return sendText(response, 200, '{"result": tr');

  const honest = {
    ...(told.refuse
      ? { result: false, err: told.refuse }
      : await getReplyOrErrorOnceSaved(game, path, ask, token, shownPrice)),
    ...told.members,
  };
  const content = told.twist ? told.twist(honest) : honest;
  const { dbTime } = game;
  const packed = told.packed ?? (session?.packed.includes(path) || undefined);
  if (told.unheard) return request.socket.destroy();
  const whole =
    packed === undefined
      ? { ...content, dbTime }
      : { isPacked: packed, payload: packed ? gzipByteList(JSON.stringify(content)) : content, dbTime };
  const answer = isProtected ? scramble(whole, session.userKey) : JSON.stringify(whole);
  if (told.slow) await game.delay(told.slow);
  return sendText(response, 200, answer);
}

async function handleDownload(game, options, path, request, response, query) {
  const told = game.takeStub(path) || {};
  if (told.never) return undefined;
  if (told.lost) return request.socket.destroy();
  if (told.late) await game.delay(told.late);
  if (told.status) return sendText(response, told.status, '');
  if (told.broken) return sendText(response, 200, '{"result": tr');
  return serveDownloadOrPage(game, options, path, response, query);
}

// Protects against requests from web pages in the user's browser: browsers send their origin, and a foreign host name
// that resolves to this machine isn't accepted.
const isLocalHost = ({ host }) => /^(127\.0\.0\.1|localhost)(:\d+)?$/i.test(host || '');
const isFromGame = headers =>
  isLocalHost(headers) && headers.origin === undefined && headers['sec-fetch-site'] === undefined;
// Pages that the player opens in the browser, and their forms
const isFromPlayer = ({ host, origin = `http://${host}`, 'sec-fetch-site': site = 'none' }) =>
  isLocalHost({ host }) && origin === `http://${host}` && ['none', 'same-origin'].includes(site);
const isFormPage = path => Object.hasOwn(forms, path);
const isAllowed = ({ method, headers }, path) =>
  method !== 'POST' || isFormPage(path) ? isFromPlayer(headers) : isFromGame(headers);

const isJsonPost = ({ method, headers }) =>
  method === 'POST' && /^application\/json\s*(;|$)/i.test(headers['content-type'] || '');

// Forbid other sites to embed a form, and caches to store it.
const FORM_HEADERS = {
  'cache-control': 'no-store',
  'content-security-policy':
    "default-src 'none'; style-src 'unsafe-inline'; form-action 'self'; frame-ancestors 'none'",
};
async function serveFormPage(game, path, request, response) {
  const fields = request.method === 'POST' ? new URLSearchParams(await readBody(request)) : undefined;
  for (const [name, value] of Object.entries(FORM_HEADERS)) response.setHeader(name, value);
  const text = forms[path](game, fields);
  return sendText(
    response,
    200,
    (await game.trySaveIfReplyWaits()) ? text : notSavedPage(game),
    'text/html; charset=utf-8',
  );
}

// `bundles` is the folder of the bundles, `hook` the function for test hooks.
function createListener(game, { bundles, hook }) {
  return async (request, response) => {
    try {
      const { pathname, searchParams } = new URL(request.url, 'http://localhost');
      if (!isAllowed(request, pathname)) return sendText(response, 403, '{}');
      if (request.method === 'GET') game.language ||= languageOf(request.headers);
      if (pathname.startsWith('/test/')) {
        if (!isJsonPost(request))
          return sendText(
            response,
            403,
            JSON.stringify({ error: 'only for tests: POST with JSON, from no web page' }),
          );
        const said = hook(game, pathname.slice(6), JSON.parse((await readBody(request)) || '{}'));
        if (!(await game.trySaveIfReplyWaits())) throw new Error('done, but not kept');
        // Lets the sockets handle their pings first, after the hook `time` has advanced the clock by hours.
        await new Promise(setImmediate);
        sendText(response, 200, JSON.stringify(said));
      } else if (isFormPage(pathname)) await serveFormPage(game, pathname, request, response);
      else if (request.method === 'POST') await handleGameRequest(game, pathname, request, response);
      else await handleDownload(game, { bundles }, pathname, request, response, searchParams);
    } catch (error) {
      if (!response.headersSent) sendText(response, 400, JSON.stringify({ error: error.message }));
    }
  };
}

module.exports = { createListener, isFromGame };
