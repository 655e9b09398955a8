'use strict';
// Plots of land, which players own as tokens: their owners, earnings and development. Players and neighbours
// own plots around their castles; free plots next to these are for sale.
const chain = require('./chain');
const { textOf } = require('../services/texts');
const { ResourceCode, ItemCode } = require('../content/codes');
const {
  FIRST_ID,
  MAP_SIDE,
  plotGridPosition,
  plotGridPositionAt,
  hash,
  nearestPlotIds,
  initialDevPoints,
  nameOf,
} = require('./land_map');
const { HOUR } = require('../services/durations');

const PRICE = 10; // OSVA; twelve plots earn as much in some months
const FIRST_PLOTS = 12; // plots in a new wallet
const [DEED_ITEM, FIRST_DEEDS] = [ItemCode.land_deed, 5]; // deeds in a new wallet, to develop plots
const COLOURS = [0xf93822, 0xfe5000, 0xffd700, 0x00ab84, 0x00249c, 0x440099, 0xbb29bb];
const RANK_POINTS = [50, 120, 250, 450, 750, 1200, 2000, 3500, 6000];
const [MOTTO_COUNT, MOTTO_CHOICES] = [6, 8]; // Some plots have no motto.

// A plot's record, saved with the kingdom as plain values. `accrue` adds the earnings since the last time.
const createPlot = (id, worldId, since, points) => ({
  id,
  worldId,
  since,
  points,
  color: COLOURS[hash(id, 2) % COLOURS.length],
  store: {
    token: 0.0125,
    osva: 0.1,
    resource: [12400, 8700, 3100, 1200].map(amount => amount * (1 + (hash(id, 3) % 5))),
  },
  total: { token: 0.431, osva: 0.482, resource: [0, 0, 0, 0] },
  contributed: 0,
});
const dayOf = now => Math.floor(now / (24 * HOUR));
const noEarnings = () => ({ token: 0, osva: 0, resource: [0, 0, 0, 0] });
const plotRankReachedBy = points => RANK_POINTS.filter(step => points >= step).length;
const pointsToMaxDevRank = plot => Math.max(0, RANK_POINTS.at(-1) - plot.points);

function accrueEarnings(plot, now) {
  const hours = (now - plot.since) / HOUR;
  const rank = plotRankReachedBy(plot.points) + 1;
  plot.since = now;
  plot.store.token += 0.0001 * rank * hours;
  plot.store.osva += 0.0001 * rank * hours; // the shop accepts both tokens at the same value
  plot.store.resource = plot.store.resource.map((amount, i) => amount + [180, 180, 80, 40][i] * rank * hours);
  return plot;
}

// Lets neighbours collect each morning what their plots have earned.
function simulateDailyCollection(neighbourPlot, now) {
  const morning = dayOf(now) * 24 * HOUR;
  if (neighbourPlot.since >= morning) return;
  const { store, total } = accrueEarnings(neighbourPlot, morning);
  total.token += store.token;
  total.osva += store.osva;
  total.resource = total.resource.map((amount, i) => amount + store.resource[i]);
  neighbourPlot.store = noEarnings();
}

// --- owners

// Owners keep their plots when they move to another world or unlink the wallet. The client shows only the
// plots in the player's world.
const plotsOfOwnerInWorld = (world, owner) =>
  (owner.chain?.held.lands || []).filter(({ worldId = 1 }) => worldId === world.id);
// The player's plots in all worlds. A new wallet comes with deeds and the first plots.
const getOrCreateWalletPlots = kingdom =>
  chain.walletItems(kingdom, 'lands', () => {
    kingdom.give(DEED_ITEM, FIRST_DEEDS);
    return firstWalletPlots(kingdom);
  });
function plotsInCurrentWorld(kingdom) {
  if (!chain.isLinked(kingdom)) return [];
  getOrCreateWalletPlots(kingdom);
  return plotsOfOwnerInWorld(kingdom.world, kingdom);
}
// Whether the player owns plots in other worlds, which the client doesn't list
const hasPlotsElsewhere = kingdom =>
  plotsOfOwnerInWorld(kingdom.world, kingdom).length < (kingdom.chain?.held.lands || []).length;
const playersLivingIn = world =>
  [...world.game.kingdoms.values()].filter(({ worldId }) => worldId === world.id);
function playerPlotsAndOwners(world) {
  playersLivingIn(world).forEach(plotsInCurrentWorld); // creates the first plots of players who haven't opened their list of plots yet
  return [...world.game.kingdoms.values()].flatMap(person =>
    plotsOfOwnerInWorld(world, person).map(land => ({ person, plot: land })),
  );
}

function firstWalletPlots(kingdom) {
  const { world, game } = kingdom;
  const taken = new Set(
    [...game.kingdoms.values()].flatMap(other => plotsOfOwnerInWorld(world, other)).map(({ id }) => id),
  );
  return nearestPlotIds(plotGridPositionAt(kingdom.home), 60)
    .filter(id => !taken.has(id))
    .slice(0, FIRST_PLOTS)
    .map((id, i) => createPlot(id, world.id, game.now(), [1240, 520, 130, 60, 800, 20][i % 6] + i));
}

function neighbourPlotsAndOwners(world) {
  if (world.estates) return world.estates;
  world.estates = new Map();
  world.land; // creates the map, which places the castles
  for (const person of world.neighbours.values()) {
    if (person.loc?.[0] !== world.id) continue; // neighbours who are at war get none
    for (const id of nearestPlotIds(plotGridPositionAt(person.loc), 1 + (hash(person.loc[1]) % 4)))
      if (!world.estates.has(id))
        world.estates.set(id, {
          person,
          plot: createPlot(id, world.id, world.founded, initialDevPoints(id)),
        });
  }
  return world.estates;
}

const findPlotAndOwner = (world, id) =>
  playerPlotsAndOwners(world).find(({ plot }) => plot.id === id) || neighbourPlotsAndOwners(world).get(id);

const amountsRecord = ({ token, osva, resource }) => {
  const whole = resource.map(Math.floor);
  return { token, osva, resource: whole, resources: whole.reduce((sum, amount) => sum + amount, 0) };
};

// The motto of a plot whose owner hasn't written one
function defaultMotto(id, { language = 'en' }) {
  const number = hash(id, 1) % MOTTO_CHOICES;
  return number < MOTTO_COUNT ? textOf(language, `land_motto_${number}`) : '';
}

function plotRecord(world, id) {
  const found = findPlotAndOwner(world, id);
  const now = world.game.now();
  if (found?.person.isNeighbour) simulateDailyCollection(found.plot, now);
  const land = found
    ? accrueEarnings(found.plot, now)
    : { points: initialDevPoints(id) >> 3, comment: '', color: 0, store: noEarnings(), total: noEarnings() };
  return {
    landId: id,
    landName: nameOf(id),
    attributes: {
      devRank: plotRankReachedBy(land.points),
      devPoint: land.points,
      stats: amountsRecord(land.total),
      storage: amountsRecord(land.store),
      profile: { comment: land.comment ?? defaultMotto(id, world.game), image: '', color: land.color },
    },
    sale: { status: isForSale(world, id) ? 1 : 0, price: isForSale(world, id) ? String(PRICE) : '' },
    ...(found ? { owner: { name: found.person.name, address: chain.addressOf(found.person._id) } } : {}),
    contributed: Boolean(found) && land.contributed === dayOf(now),
  };
}

// --- all plots of a world

// Where a player and a neighbour own the same plot, the player's ownership counts.
const ownedPlotsAndOwners = world => [
  ...new Map([
    ...neighbourPlotsAndOwners(world),
    ...playerPlotsAndOwners(world).map(estate => [estate.plot.id, estate]),
  ]).values(),
];

// Two thirds of the free plots next to owned ones
function unownedPlotIdsForSale(world) {
  const owned = new Set(ownedPlotsAndOwners(world).map(({ plot: { id } }) => id));
  return new Set(
    [...owned]
      .flatMap(id => nearestPlotIds(plotGridPosition(id), 9))
      .filter(id => !owned.has(id) && hash(id, 7) % 3),
  );
}
const isForSale = (world, id) =>
  !findPlotAndOwner(world, id) &&
  nearestPlotIds(plotGridPosition(id), 9).some(near => findPlotAndOwner(world, near)) &&
  hash(id, 7) % 3 > 0;

function encodePlotRanks(world) {
  const points = Array.from({ length: MAP_SIDE * MAP_SIDE }, (_, i) => initialDevPoints(FIRST_ID + i) >> 3);
  for (const { plot } of ownedPlotsAndOwners(world)) points[plot.id - FIRST_ID] = plot.points;
  return points.map(plotRankReachedBy).join('');
}

// --- actions of owners

// Collects a plot's resources. Its OSVA are collected on the site about lands.
function collectResources(kingdom, plot) {
  const { store, total } = accrueEarnings(plot, kingdom.game.now());
  const whole = store.resource.map(Math.floor);
  whole.forEach((amount, i) => {
    kingdom.give(ResourceCode.food + i, amount);
    store.resource[i] -= amount;
    total.resource[i] += amount;
  });
}

// Takes the OSVA out of a plot's store, and returns the amount. DAI stay there, since they pay only in the shop.
function removeStoredOsva(plot, now) {
  const { store, total } = accrueEarnings(plot, now);
  const { osva } = store;
  total.osva += osva;
  store.osva = 0;
  return osva;
}

// Tokens that plots have earned count as money in the shop.
const storedTokens = (kingdom, kind) =>
  plotsInCurrentWorld(kingdom).reduce(
    (sum, plot) => sum + accrueEarnings(plot, kingdom.game.now()).store[kind],
    0,
  );
function spendStoredTokens(kingdom, kind, amount) {
  for (const { store } of plotsInCurrentWorld(kingdom)) {
    const part = Math.min(store[kind], amount);
    store[kind] -= part;
    amount -= part;
  }
}

// Adds development points to the plot, once a day.
function tryAddDailyDevPoints(plot, now) {
  const day = dayOf(now);
  if (plot.contributed === day) return false;
  plot.contributed = day;
  plot.points += 10;
  return true;
}

function completePlotPurchase(kingdom, id) {
  const { world, game } = kingdom;
  getOrCreateWalletPlots(kingdom).push({
    ...createPlot(id, world.id, game.now(), initialDevPoints(id) >> 3),
    store: noEarnings(),
    total: noEarnings(),
  });
  const land = plotRecord(world, id);
  for (const person of playersLivingIn(world)) person.push('/land/buy/complete', { result: true, land });
}

chain.counters.land = kingdom => getOrCreateWalletPlots(kingdom).length;

module.exports = {
  PRICE,
  COLOURS,
  plotsInCurrentWorld,
  hasPlotsElsewhere,
  pointsToMaxDevRank,
  findPlotAndOwner,
  plotRecord,
  ownedPlotsAndOwners,
  unownedPlotIdsForSale,
  isForSale,
  encodePlotRanks,
  collectResources,
  removeStoredOsva,
  storedTokens,
  spendStoredTokens,
  tryAddDailyDevPoints,
  completePlotPurchase,
};
