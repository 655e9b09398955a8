'use strict';
// Keeps the game in a file, whole: see services/persistent.js. After a new start of the server everything goes on where it
// was, and what was due in the meantime happens first, in its order.
const fs = require('fs');
const path = require('path');
const v8 = require('v8');
const zlib = require('zlib');
const { promisify } = require('util');
const { Kingdom } = require('../state/kingdom');
const { findUnserializable, restoreClasses } = require('../services/persistent');
const { emit } = require('../state/events');
const { MINUTE } = require('../services/durations');
const { translate, translatePlayers } = require('./old_names');
const { playersOf, settleAll } = require('./older_files');
const { World } = require('../state/world');

const FORM = 3; // raise it when a class of the world needs what older files lack: players then begin in a new world
const EVERY = 5000; // ms
const QUICK = { level: 1 };
const OWN = { mode: 0o600 }; // nobody else reads it

function write(game) {
  try {
    return v8.serialize({ form: FORM, time: game.now(), machine: Date.now(), game });
  } catch (error) {
    throw new Error(`${error.message} ${findUnserializable(game).join(', ')}`);
  }
}
const pack = promisify(zlib.gzip);

// Half a file would take the last room on a full disk.
function drop(file) {
  try {
    fs.rmSync(file, { force: true });
  } catch {} // where it can't lie, it doesn't
}

// Only what was synced outlives a power cut: first what a file holds, then its name in the folder. Node.js 18
// doesn't know the `flush` of `writeFile`.
function syncNow(place) {
  const open = fs.openSync(place);
  try {
    fs.fsyncSync(open);
  } finally {
    fs.closeSync(open);
  }
}
async function sync(place) {
  const open = await fs.promises.open(place);
  try {
    await open.sync();
  } finally {
    await open.close();
  }
}

// At once, before the server ends
function save(game, file) {
  const folder = path.dirname(file);
  fs.mkdirSync(folder, { recursive: true });
  drop(`${file}.next`); // older than this, should it still be on its way
  try {
    fs.writeFileSync(`${file}.new`, zlib.gzipSync(write(game), QUICK), OWN);
    syncNow(`${file}.new`);
    fs.renameSync(`${file}.new`, file);
    try {
      syncNow(folder);
    } catch {} // some disks can't
  } finally {
    drop(`${file}.new`);
  }
}

// While nothing can be kept, whoever plays hears it every minute.
let warned = -Infinity;
function warn(game, error) {
  console.error(`The kingdoms can't be kept: ${error.message}`);
  if (performance.now() < warned + MINUTE) return;
  warned = performance.now();
  for (const kingdom of game.kingdoms.values())
    kingdom.push('/notice/display', { i2Key: 'kingdom_not_kept', param: [] });
}

// Players wait neither for the packing nor for the disk. Gives the time in which they did wait.
async function saveBeside(game, file) {
  const began = performance.now();
  try {
    const world = write(game);
    const stood = performance.now() - began;
    await fs.promises.mkdir(path.dirname(file), { recursive: true });
    await fs.promises.writeFile(`${file}.next`, await pack(world, QUICK), OWN);
    await sync(`${file}.next`);
    await fs.promises.rename(`${file}.next`, file);
    await sync(path.dirname(file)).catch(() => {}); // some disks can't
    warned = -Infinity;
    return stood;
  } catch (error) {
    drop(`${file}.next`);
    warn(game, error);
    throw error;
  }
}

// One save follows another. Whoever asks while one is on its way shares the next, which has all that is true
// by then.
let last = Promise.resolve();
let next;
function saveNow(game, file) {
  next ||= last
    .catch(() => {})
    .then(() => {
      next = undefined;
      return (last = saveBeside(game, file));
    });
  return next;
}

// Saves again and again while players play. Writing down a large world takes no more than a hundredth of the
// time.
async function keepSaving(game, file) {
  const stood = await saveNow(game, file).catch(() => 0);
  setTimeout(keepSaving, Math.max(EVERY, 100 * stood), game, file).unref();
}

// The first files weren't packed.
function read(file) {
  const bytes = fs.readFileSync(file);
  const kept = v8.deserialize(bytes[0] === 0x1f ? zlib.gunzipSync(bytes) : bytes);
  if (kept.game) translate(kept.game);
  else translatePlayers(kept.players);
  return kept;
}

// What is older than one of its members gets what a new one has, and so does what earlier versions miscounted.
function fill(kept, young) {
  for (const [name, value] of Object.entries(young))
    if (!(name in kept) || Number.isNaN(kept[name])) kept[name] = value;
}
function fillWorld(game, world) {
  const young = new World(game, world.id);
  fill(world, young);
  for (const kind of ['neighbours', 'alliances'])
    for (const [id, one] of young[kind]) if (world[kind].has(id)) fill(world[kind].get(id), one);
}

// What the own castle's growth brings was once claimed from two lists, under two names.
function joinClaims({ claims }) {
  for (const [id, times] of [...claims])
    if (id.startsWith('klaytn601001/')) claims.set(id.replace('klaytn601001', 'event601001-0'), times);
}

function goOn(game, { time, game: kept }) {
  restoreClasses(kept, game);
  for (const one of game.kingdoms.values()) {
    fill(one, new Kingdom(game, one.id, one.name));
    joinClaims(one);
  }
  for (const world of game.worlds.values()) {
    if (world instanceof World) fillWorld(game, world);
    world.loadedLand?.unloadWildZones();
  }
  game.catchUp(time);
  for (const { loadedLand } of game.worlds.values()) if (loadedLand) emit('mapLoaded', loadedLand);
  for (const one of game.kingdoms.values()) one.refreshStats(); // the tables may be new
}

// Where a file can be laid aside. An earlier one that lies there moves on.
function aside(file) {
  const old = `${file}.old`;
  let number = 2;
  while (fs.existsSync(`${old}${number}`)) number++;
  if (fs.existsSync(old)) fs.renameSync(old, `${old}${number}`);
  return old;
}

// The file stays where it is, too, until the next save takes its place. A second name needs no room on a
// full disk, but some disks know none.
function keepAside(file) {
  const old = aside(file);
  try {
    fs.linkSync(file, old);
  } catch {
    fs.copyFileSync(file, old);
    syncNow(old);
  }
  return old;
}

function load(game, file) {
  const kept = read(file);
  game.resume(kept);
  if (!kept.game) return settleAll(game, kept);
  try {
    if (kept.form !== FORM) throw new Error('made by another version');
    return goOn(game, kept);
  } catch (error) {
    const old = keepAside(file);
    console.error(`The players begin in a new world (${error.message}). The old one lies in ${old}`);
    game.reset();
    return settleAll(game, playersOf(read(file).game));
  }
}

// What can't be read is laid aside, and all begin anew.
function open(game, file) {
  if (!fs.existsSync(file)) return;
  try {
    load(game, file);
  } catch (error) {
    game.reset();
    const old = aside(file);
    fs.renameSync(file, old);
    console.error(`New kingdoms: the old ones can't be read (${error.message}). They lie in ${old}`);
  }
}

module.exports = { open, save, saveNow, keepSaving };
