'use strict';
// Lands, which players own on the chain: whose they are, and what they bring in. Everybody in the world owns
// some lands around his castle; the free lands beside these are for sale.
const chain = require('./chain');
const { word } = require('../services/texts');
const { ResourceCode, ItemCode } = require('../content/codes');
const { FIRST, SIDE, placeOf, landAt, dice, around, pointsOf, nameOf } = require('./land_map');
const { HOUR } = require('../services/durations');

const PRICE = 10; // OSVA for a free land: as much as twelve lands earn in some months
const OWN = 12; // that come with a wallet,
const [DEED, DEEDS] = [ItemCode.land_deed, 5]; // and what develops them
const COLOURS = [0xf93822, 0xfe5000, 0xffd700, 0x00ab84, 0x00249c, 0x440099, 0xbb29bb];
const STEPS = [50, 120, 250, 450, 750, 1200, 2000, 3500, 6000]; // development points for each rank
const [MOTTOS, SIGNS] = [6, 8]; // some signs are empty

// A land's record: plain values, kept with the kingdom. What a land earns by itself is worked out when
// somebody looks.
const plot = (id, worldId, since, points) => ({
  id,
  worldId,
  since,
  points,
  color: COLOURS[dice(id, 2) % COLOURS.length],
  store: {
    token: 0.0125,
    osva: 0.1,
    resource: [12400, 8700, 3100, 1200].map(amount => amount * (1 + (dice(id, 3) % 5))),
  },
  total: { token: 0.431, osva: 0.482, resource: [0, 0, 0, 0] },
  contributed: 0,
});
const today = now => Math.floor(now / (24 * HOUR));
const nothing = () => ({ token: 0, osva: 0, resource: [0, 0, 0, 0] });
const rankOf = points => STEPS.filter(step => points >= step).length;
const missing = land => Math.max(0, STEPS.at(-1) - land.points); // more points bring nothing

function grow(land, now) {
  const hours = (now - land.since) / HOUR;
  const rank = rankOf(land.points) + 1;
  land.since = now;
  land.store.token += 0.0001 * rank * hours;
  land.store.osva += 0.0001 * rank * hours; // worth as much in the shop
  land.store.resource = land.store.resource.map((amount, i) => amount + [180, 180, 80, 40][i] * rank * hours);
  return land;
}

// Neighbours bring in by each morning what their lands have earned.
function bringIn(land, now) {
  const morning = today(now) * 24 * HOUR;
  if (land.since >= morning) return;
  const { store, total } = grow(land, morning);
  total.token += store.token;
  total.osva += store.osva;
  total.resource = total.resource.map((amount, i) => amount + store.resource[i]);
  land.store = nothing();
}

// --- who owns what

// A land belongs to its owner wherever he lives, also while his wallet is unlinked. The game shows a
// player only his lands in his world.
const ownedIn = (world, kingdom) =>
  (kingdom.chain?.held.lands || []).filter(({ worldId = 1 }) => worldId === world.id);
function plotsOf(kingdom) {
  if (!chain.isLinked(kingdom)) return [];
  chain.walletItems(kingdom, 'lands', first);
  return ownedIn(kingdom.world, kingdom);
}
// Who has moved to another world finds none there, and has lost none.
const areElsewhere = kingdom =>
  ownedIn(kingdom.world, kingdom).length < (kingdom.chain?.held.lands || []).length;
const playersIn = world => [...world.game.kingdoms.values()].filter(({ worldId }) => worldId === world.id);
function estatesIn(world) {
  playersIn(world).forEach(plotsOf); // whoever has a wallet has lands, also before he looks
  return [...world.game.kingdoms.values()].flatMap(person =>
    ownedIn(world, person).map(land => ({ person, plot: land })),
  );
}

function first(kingdom) {
  kingdom.give(DEED, DEEDS);
  const { world, game } = kingdom;
  const taken = new Set(
    [...game.kingdoms.values()].flatMap(other => ownedIn(world, other)).map(({ id }) => id),
  );
  return around(landAt(kingdom.home), 60)
    .filter(id => !taken.has(id))
    .slice(0, OWN)
    .map((id, i) => plot(id, world.id, game.now(), [1240, 520, 130, 60, 800, 20][i % 6] + i));
}

function neighboursOf(world) {
  if (world.estates) return world.estates;
  world.estates = new Map();
  world.land; // gives everybody a place
  for (const person of world.neighbours.values()) {
    if (person.loc?.[0] !== world.id) continue; // at war
    for (const id of around(landAt(person.loc), 1 + (dice(person.loc[1]) % 4)))
      if (!world.estates.has(id))
        world.estates.set(id, { person, plot: plot(id, world.id, world.founded, pointsOf(id)) });
  }
  return world.estates;
}

const find = (world, id) =>
  estatesIn(world).find(({ plot: land }) => land.id === id) || neighboursOf(world).get(id);

const amounts = ({ token, osva, resource }) => {
  const whole = resource.map(Math.floor);
  return { token, osva, resource: whole, resources: whole.reduce((sum, amount) => sum + amount, 0) };
};

// What the sign on a land says until its owner writes something else
function motto(id, { tongue = 'en' }) {
  const number = dice(id, 1) % SIGNS;
  return number < MOTTOS ? word(tongue, `land_motto_${number}`) : '';
}

function record(world, id) {
  const found = find(world, id);
  const now = world.game.now();
  if (found?.person.isNeighbour) bringIn(found.plot, now);
  const land = found
    ? grow(found.plot, now)
    : { points: pointsOf(id) >> 3, comment: '', color: 0, store: nothing(), total: nothing() };
  return {
    landId: id,
    landName: nameOf(id),
    attributes: {
      devRank: rankOf(land.points),
      devPoint: land.points,
      stats: amounts(land.total),
      storage: amounts(land.store),
      profile: { comment: land.comment ?? motto(id, world.game), image: '', color: land.color },
    },
    sale: { status: isForSale(world, id) ? 1 : 0, price: isForSale(world, id) ? String(PRICE) : '' },
    ...(found ? { owner: { name: found.person.name, address: chain.addressOf(found.person._id) } } : {}),
    contributed: Boolean(found) && land.contributed === today(now),
  };
}

// --- the whole map

// All lands of a world that have an owner. Where a neighbour and a player both have a land, it is the
// player's.
const all = world => [
  ...new Map([...neighboursOf(world), ...estatesIn(world).map(estate => [estate.plot.id, estate])]).values(),
];

// Free lands beside those that have an owner
function forSale(world) {
  const owned = new Set(all(world).map(({ plot: { id } }) => id));
  return new Set(
    [...owned].flatMap(id => around(placeOf(id), 9)).filter(id => !owned.has(id) && dice(id, 7) % 3),
  );
}
const isForSale = (world, id) =>
  !find(world, id) && around(placeOf(id), 9).some(near => find(world, near)) && dice(id, 7) % 3 > 0;

function ranks(world) {
  const points = Array.from({ length: SIDE * SIDE }, (_, i) => pointsOf(FIRST + i) >> 3);
  for (const { plot: land } of all(world)) points[land.id - FIRST] = land.points;
  return points.map(rankOf).join('');
}

// --- what an owner does

// Collects a land's resources for the kingdom. Its tokens go to the wallet, by the site about lands.
function collect(kingdom, land) {
  const { store, total } = grow(land, kingdom.game.now());
  const whole = store.resource.map(Math.floor);
  whole.forEach((amount, i) => {
    kingdom.give(ResourceCode.food + i, amount);
    store.resource[i] -= amount;
    total.resource[i] += amount;
  });
}

function collectTokens(kingdom, land) {
  const { store, total } = grow(land, kingdom.game.now());
  const { token, osva } = store;
  total.token += token;
  total.osva += osva;
  Object.assign(store, { token: 0, osva: 0 });
  return { token, osva };
}

// What lies on all lands pays in the shop, too.
const stored = (kingdom, kind) =>
  plotsOf(kingdom).reduce((sum, land) => sum + grow(land, kingdom.game.now()).store[kind], 0);
function spend(kingdom, kind, amount) {
  for (const { store } of plotsOf(kingdom)) {
    const part = Math.min(store[kind], amount);
    store[kind] -= part;
    amount -= part;
  }
}

// Once a day its people work for the land itself.
function contribute(kingdom, land) {
  const day = today(kingdom.game.now());
  if (land.contributed === day) return false;
  land.contributed = day;
  land.points += 10;
  return true;
}

function buy(kingdom, id) {
  const { world, game } = kingdom;
  chain
    .walletItems(kingdom, 'lands', first)
    .push({ ...plot(id, world.id, game.now(), pointsOf(id) >> 3), store: nothing(), total: nothing() });
  const land = record(world, id);
  for (const person of playersIn(world)) person.push('/land/buy/complete', { result: true, land });
}

chain.counters.land = kingdom => chain.walletItems(kingdom, 'lands', first).length;

module.exports = {
  PRICE,
  COLOURS,
  plotsOf,
  areElsewhere,
  missing,
  find,
  record,
  all,
  forSale,
  isForSale,
  ranks,
  collect,
  collectTokens,
  stored,
  spend,
  contribute,
  buy,
};
