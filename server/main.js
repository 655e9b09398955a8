'use strict';
// node server/main.js: starts the local game server, for playing and for tests.
const fs = require('fs');
const http = require('http');
const path = require('path');
const { parseArgs } = require('util');

const addressOf = port => `http://127.0.0.1:${port}`;

function clientProfile(port) {
  const address = addressOf(port);
  const sockets = [address];
  return {
    s3: `${address}/`,
    api: address,
    kingdoms: sockets,
    chats: sockets,
    fields: sockets,
    minigames: sockets,
    cards: address,
    pages: `${address}/outside.html`,
  };
}

// Other users of this machine can connect to 127.0.0.1, too. The system's list of connections has the user of each open
// one; a closed one has user 0.
const CONNECTIONS = '/proc/net/tcp';
const OPEN = '01';
function isOwnUser({ remoteAddress, remotePort, localPort }) {
  if (remoteAddress !== '127.0.0.1') return false; // the list is searched by ports, which other addresses share
  const hexAddress = port => `0100007F:${port.toString(16).toUpperCase().padStart(4, '0')}`;
  const row = `: ${hexAddress(remotePort)} ${hexAddress(localPort)} ${OPEN} `;
  const [, rest] = fs.readFileSync(CONNECTIONS, 'latin1').split(row);
  return Number(rest?.trim().split(/\s+/, 4)[3]) === process.geteuid();
}

const BUNDLES = path.join(__dirname, '../out/bundles');

// On a fresh clone, packages are missing.
function startErrorMessage(error) {
  const [, name] = /^Cannot find module '([^./][^']*)'/.exec(error.message) || [];
  return name ? `The package ${name} is missing. Run npm install first.` : error.message;
}

// Resolves to { port, game, resetGameAndCloseServer } once the server listens.
function startServer({ port = 0, bundles = BUNDLES, quiet = false, fast = 1, taught = false } = {}) {
  const { Game } = require('./game');
  const { createChannels } = require('./net/channels');
  const { createListener } = require('./net/http');
  const { callHook } = require('./testing/test_hooks');
  const game = new Game({ fast, quiet, taught });
  const server = http.createServer(createListener(game, { bundles, hook: callHook }));
  // No timeout for idle connections: the server could close one just when a request arrives.
  server.keepAliveTimeout = 0;
  server.on('connection', socket => {
    try {
      if (isOwnUser(socket)) return;
    } catch (error) {
      game.log(`Nobody can connect: ${error.message}`); // too many files may be open
    }
    socket.destroy();
  });
  game.channels = createChannels(server, game);
  Object.assign(game, {
    push: game.channels.push,
    switchMapToCastleWorld: game.channels.switchMapToCastleWorld,
    pushWorldClosed: game.channels.pushWorldClosed,
    muteThenCloseSocketsOf: game.channels.muteThenCloseSocketsOf,
    pushToZones: game.channels.pushToZones,
    isZoneWatched: game.channels.isZoneWatched,
    isConnected: game.channels.isConnected,
  });
  return new Promise((done, fail) => {
    fs.accessSync(CONNECTIONS); // fails at the start rather than at each connection
    server.on('error', fail);
    server.listen(port, '127.0.0.1', () => {
      const given = server.address().port;
      game.address = addressOf(given);
      done({
        port: given,
        game,
        resetGameAndCloseServer: () => (game.reset(), game.channels.closeHttpServer()),
      });
    });
  });
}

// Saving replaces the file, which must not replace a link to it; and the lock belongs to the real file.
function resolveLink(file) {
  try {
    return fs.realpathSync(file);
  } catch {
    return file; // doesn't exist yet
  }
}

// Loads the game from a file, and saves it regularly and at the end of the process.
function loadAndKeepSaving(game, file) {
  const { loadGameOrStartNew, saveSync, queueSave, saveRegularly } = require('./saving/save_file');
  const runLogged = act => {
    try {
      act(game, file);
    } catch (error) {
      console.error(`The kingdoms can't be kept: ${error.message}`);
    }
  };
  runLogged(loadGameOrStartNew);
  game.setTransient({ save: () => queueSave(game, file) });
  saveRegularly(game, file);
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'])
    process.on(signal, () => process.exit(runLogged(saveSync)));
  process.on('uncaughtExceptionMonitor', () => runLogged(saveSync)); // saves also after a crash
}

async function main() {
  const { values } = parseArgs({
    options: {
      port: { type: 'string', default: '8080' },
      bundles: { type: 'string' },
      quiet: { type: 'boolean' },
      fast: { type: 'string', default: '1' },
      keep: { type: 'string' },
      profile: { type: 'boolean' },
      taught: { type: 'boolean' },
    },
  });
  const [port, fast] = [Number(values.port), Number(values.fast)];
  if (!Number.isInteger(port) || port < 0 || port > 65535 || !(fast > 0))
    throw new Error(
      'usage: main.js [--port N] [--bundles DIR] [--quiet] [--fast N] [--keep FILE] [--taught] [--profile]',
    );
  if (values.profile) return console.log(JSON.stringify(clientProfile(port)));
  const kept = values.keep && resolveLink(values.keep);
  if (kept) require('./saving/lock').lock(kept);
  const server = await startServer({
    port,
    bundles: values.bundles,
    quiet: values.quiet,
    fast,
    taught: values.taught,
  });
  if (kept) loadAndKeepSaving(server.game, kept);
  if (!values.bundles && !fs.existsSync(BUNDLES))
    console.error(
      'There are no pictures and texts for the game yet: node tools/assets/build.js out makes them.',
    );
  return console.log(`listening on ${server.port}`);
}

if (require.main === module) {
  main().catch(error => {
    console.error(startErrorMessage(error));
    process.exitCode = 1;
  });
}

module.exports = { startServer, profile: clientProfile };
