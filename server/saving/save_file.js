'use strict';
// Saves the whole game to a file and loads it, see services/persistent.js. After loading, missed timers run first.
const fs = require('fs');
const path = require('path');
const v8 = require('v8');
const zlib = require('zlib');
const { promisify } = require('util');
const { Kingdom } = require('../state/kingdom');
const { listUnserializable, restoreClassesIntoGame } = require('../services/persistent');
const { emit } = require('../state/events');
const { MINUTE } = require('../services/durations');
const { translateGame, translatePlayers } = require('./old_names');
const { extractRestorableGame, restorePlayers } = require('./older_files');
const { World } = require('../state/world');

const FORMAT = 3; // files with another number lose their worlds; players restart in new ones, see older_files.js
const EVERY = 5000; // ms between saves
const QUICK = { level: 1 };
const OWN = { mode: 0o600 }; // readable for this user only

function serializeToBuffer(game) {
  try {
    return v8.serialize({ form: FORMAT, time: game.now(), machine: Date.now(), game });
  } catch (error) {
    throw new Error(`${error.message} ${listUnserializable(game).join(', ')}`);
  }
}
const pack = promisify(zlib.gzip);

// Deletes a partly written file, which would fill up a nearly full disk.
function tryDeleteFile(file) {
  try {
    fs.rmSync(file, { force: true });
  } catch {} // ignores errors, as of a missing folder
}

// Only synced data survives a power cut: first the file's content, then its name in the folder. Node.js 18 has no
// option `flush` of `writeFile`.
function syncToDiskNow(place) {
  const open = fs.openSync(place);
  try {
    fs.fsyncSync(open);
  } finally {
    fs.closeSync(open);
  }
}
async function syncToDisk(place) {
  const open = await fs.promises.open(place);
  try {
    await open.sync();
  } finally {
    await open.close();
  }
}

function saveSync(game, file) {
  const folder = path.dirname(file);
  fs.mkdirSync(folder, { recursive: true });
  tryDeleteFile(`${file}.next`); // of an unfinished `saveAsync`, which would be older
  try {
    fs.writeFileSync(`${file}.new`, zlib.gzipSync(serializeToBuffer(game), QUICK), OWN);
    syncToDiskNow(`${file}.new`);
    fs.renameSync(`${file}.new`, file);
    try {
      syncToDiskNow(folder);
    } catch {} // not all file systems support this
  } finally {
    tryDeleteFile(`${file}.new`);
  }
}

let warned = -Infinity;
// While saving fails, players get a notice every minute.
function warnPlayers(game, error) {
  console.error(`The kingdoms can't be kept: ${error.message}`);
  if (performance.now() < warned + MINUTE) return;
  warned = performance.now();
  for (const kingdom of game.kingdoms.values())
    kingdom.push('/notice/display', { i2Key: 'kingdom_not_kept', param: [] });
}

// Packs and writes in the background. Resolves to the milliseconds for which serializing blocked the server.
async function saveAsync(game, file) {
  const began = performance.now();
  try {
    const world = serializeToBuffer(game);
    const stood = performance.now() - began;
    await fs.promises.mkdir(path.dirname(file), { recursive: true });
    await fs.promises.writeFile(`${file}.next`, await pack(world, QUICK), OWN);
    await syncToDisk(`${file}.next`);
    await fs.promises.rename(`${file}.next`, file);
    await syncToDisk(path.dirname(file)).catch(() => {}); // not all file systems support this
    warned = -Infinity;
    return stood;
  } catch (error) {
    tryDeleteFile(`${file}.next`);
    warnPlayers(game, error);
    throw error;
  }
}

let last = Promise.resolve();
let next;
// Saves one after the other. Calls during a save share the next one, which includes their changes.
function queueSave(game, file) {
  next ||= last
    .catch(() => {})
    .then(() => {
      next = undefined;
      return (last = saveAsync(game, file));
    });
  return next;
}

// The pauses grow with the size of the game, so that saving takes at most 1% of the time.
async function saveRegularly(game, file) {
  const stood = await queueSave(game, file).catch(() => 0);
  setTimeout(saveRegularly, Math.max(EVERY, 100 * stood), game, file).unref();
}

// The oldest files aren't compressed.
function readGame(file) {
  const bytes = fs.readFileSync(file);
  const kept = v8.deserialize(bytes[0] === 0x1f ? zlib.gunzipSync(bytes) : bytes);
  if (kept.game) translateGame(kept.game);
  else translatePlayers(kept.players);
  return kept;
}

// Adds members that newer versions have introduced, and replaces NaN, which an earlier version saved by mistake.
function addMissingOwnMembers(saved, defaults) {
  for (const [name, value] of Object.entries(defaults))
    if (!(name in saved) || Number.isNaN(saved[name])) saved[name] = value;
}
function addMissingInWorld(game, world) {
  const young = new World(game, world.id);
  addMissingOwnMembers(world, young);
  for (const kind of ['neighbours', 'alliances'])
    for (const [id, one] of young[kind])
      if (world[kind].has(id)) addMissingOwnMembers(world[kind].get(id), one);
}

// An earlier version saved the claims of one event under two ids.
function mergeFormerClaims({ claims }) {
  for (const [id, times] of [...claims])
    if (id.startsWith('klaytn601001/')) claims.set(id.replace('klaytn601001', 'event601001-0'), times);
}

function continueGame(game, { time, game: kept }) {
  restoreClassesIntoGame(kept, game);
  for (const one of game.kingdoms.values()) {
    addMissingOwnMembers(one, new Kingdom(game, one.id, one.name));
    mergeFormerClaims(one);
  }
  for (const world of game.worlds.values()) {
    if (world instanceof World) addMissingInWorld(game, world);
    world.loadedLand?.unloadWildZones();
  }
  game.catchUp(time);
  for (const { loadedLand } of game.worlds.values()) if (loadedLand) emit('mapLoaded', loadedLand);
  for (const one of game.kingdoms.values()) one.refreshStats(); // the tables may have changed
}

// A free name for a backup: FILE.old. An existing backup of this name is numbered.
function vacateAndGetBackupName(file) {
  const old = `${file}.old`;
  let number = 2;
  while (fs.existsSync(`${old}${number}`)) number++;
  if (fs.existsSync(old)) fs.renameSync(old, `${old}${number}`);
  return old;
}

// Keeps the file under a second name. A link needs no space on a full disk, but not all file systems support it.
function backUpAndGetPath(file) {
  const old = vacateAndGetBackupName(file);
  try {
    fs.linkSync(file, old);
  } catch {
    fs.copyFileSync(file, old);
    syncToDiskNow(old);
  }
  return old;
}

function loadOrMigrate(game, file) {
  const kept = readGame(file);
  game.resumeSavedTimePlusDowntime(kept);
  if (!kept.game) return restorePlayers(game, kept);
  try {
    if (kept.form !== FORMAT) throw new Error('made by another version');
    return continueGame(game, kept);
  } catch (error) {
    const old = backUpAndGetPath(file);
    console.error(`The players begin in a new world (${error.message}). The old one lies in ${old}`);
    game.reset();
    return restorePlayers(game, extractRestorableGame(readGame(file).game));
  }
}

// Starts with a new game if the file can't be read, and renames the file.
function loadGameOrStartNew(game, file) {
  if (!fs.existsSync(file)) return;
  try {
    loadOrMigrate(game, file);
  } catch (error) {
    game.reset();
    const old = vacateAndGetBackupName(file);
    fs.renameSync(file, old);
    console.error(`New kingdoms: the old ones can't be read (${error.message}). They lie in ${old}`);
  }
}

module.exports = { loadGameOrStartNew, saveSync, queueSave, saveRegularly };
