'use strict';
// The hospital, where wounded troops heal in batches until the player calls them back.
const { takeHourglassesAndGetSeconds } = require('./hourglass');
const { findRow, priceOfPacks } = require('../state/tables');
const { AbilityCode, ResourceCode, BuildingCode } = require('../content/codes');
const { refuse } = require('../services/refuse');
const { on } = require('../state/events');
const { countTroops } = require('../state/map_codes');

const [SAVED, SAVED_AT_HOME] = [0.8, 0.98]; // part of the fallen who are wounded, not dead

// Moves the batches whose time is up from `wounded` to `cured`. Returns the building, the remaining batches with their
// times, and the seconds until all are cured.
function advanceHealingAndGetState(kingdom, game) {
  const b = kingdom.buildings.find(b => b.code === BuildingCode.hospital);
  const speed = kingdom.boosted([AbilityCode.healing_time_reduced], 1) || 1;
  const batchesWithHealTimes = () =>
    b.param.wounded.map(batch =>
      batch.map(({ code, amount }) => ({
        code,
        amount,
        time: (findRow('troop', code).heal_time * amount) / speed / game.fast,
      })),
    );
  const healingMilliseconds = batchWithHealTimes =>
    batchWithHealTimes.reduce((sum, { time }) => sum + time * 1000, 0);
  let begin = Date.parse(b.lastHarvested);
  while (b.param.wounded.length && begin + healingMilliseconds(batchesWithHealTimes()[0]) <= game.now()) {
    begin += healingMilliseconds(batchesWithHealTimes()[0]);
    b.param.cured.push(b.param.wounded.shift());
  }
  b.lastHarvested = new Date(begin).toISOString();
  let start = begin;
  const wounded = batchesWithHealTimes().map(batch => {
    const startTime = new Date(start).toISOString();
    start += healingMilliseconds(batch);
    return batch.map(entry => ({ ...entry, startTime }));
  });
  return { b, wounded, left: Math.max(0, (start - game.now()) / 1000) };
}

const hasWounded = kingdom => advanceHealingAndGetState(kingdom, kingdom.game).wounded.length > 0;

// Removes fallen troops from the kingdom. Most are wounded and go to the hospital; the others die. At home the
// hospital always has room, but after fights elsewhere those for whom it has none die, too. Returns the wounded and
// dead of each kind.
function hospitalizeAndGetLosses(kingdom, fallen, isHome) {
  const { b } = advanceHealingAndGetState(kingdom, kingdom.game);
  const share = Math.min(
    1,
    (isHome ? SAVED_AT_HOME + kingdom.boosted([AbilityCode.kingdom_first_aid_bonus], 0) : SAVED) +
      kingdom.boosted([AbilityCode.first_aid_rate], 0),
  );
  const batch = [];
  const lost = [];
  const taken = countTroops(b.param.wounded.flat()); // cured troops take no room
  let beds = isHome ? Infinity : Math.floor(kingdom.boosted([AbilityCode.hospital_capacity], 0)) - taken;
  for (const { code, amount } of fallen) {
    const saved = Math.max(0, Math.min(beds, Math.round(amount * share)));
    beds -= saved;
    if (saved) batch.push({ code, amount: saved });
    lost.push({ code, wounded: saved, dead: amount - saved });
    kingdom.countAction('death', amount - saved);
    kingdom.changeTroopCount(code, -amount);
  }
  if (batch.length) {
    if (!b.param.wounded.length) b.lastHarvested = kingdom.game.isoNow();
    b.param.wounded.push(batch);
    kingdom.push('/building/update', b, 3);
  }
  kingdom.refreshStats();
  return lost;
}

// Keeps the progress of the current batch when the healing speed changes.
function healingRescalerForBoostChange(kingdom) {
  const before = kingdom.boosted([AbilityCode.healing_time_reduced], 1);
  return () => {
    const slower = before / kingdom.boosted([AbilityCode.healing_time_reduced], 1);
    const b = kingdom.buildings.find(({ code }) => code === BuildingCode.hospital);
    if (slower === 1 || !b.param.wounded.length) return;
    const now = kingdom.game.now();
    b.lastHarvested = new Date(now - (now - Date.parse(b.lastHarvested)) * slower).toISOString();
    kingdom.push('/building/update', b, 3);
  };
}

on({
  initBuilding(b) {
    if (b.code === BuildingCode.hospital) b.param = { wounded: [], cured: [] };
  },
  boostsWillChange: healingRescalerForBoostChange,
});

// An hour costs less than 59 minutes, so the price may rise while time passes. If the client showed a price of the last
// seconds, that one applies.
function shownOrCurrentHealPrice(secondsLeft, { shownPrice }) {
  const lately = [0, 1, 2, 3, 4, 5].map(ago =>
    priceOfPacks(AbilityCode.task_speedup, Math.floor(secondsLeft) + ago),
  );
  const read = shownPrice?.[ResourceCode.crystal];
  return lately.includes(read) ? read : priceOfPacks(AbilityCode.task_speedup, secondsLeft);
}

module.exports = {
  hospitalizeAndGetLosses,
  hasWounded,

  '/kingdom/hospital/wounded': ({ kingdom, game }) => ({
    wounded: advanceHealingAndGetState(kingdom, game).wounded,
  }),

  '/kingdom/hospital/recover'({ kingdom, game }) {
    const { b } = advanceHealingAndGetState(kingdom, game);
    if (!b.param.cured.length) throw refuse('no_cured_troops');
    for (const { code, amount } of b.param.cured.flat()) kingdom.changeTroopCount(code, amount);
    kingdom.countAction('heal', countTroops(b.param.cured.flat()));
    b.param.cured = [];
    kingdom.refreshStats();
    return { updateBuilding: b };
  },

  '/kingdom/heal/instant'({ kingdom, game }) {
    const { b, left } = advanceHealingAndGetState(kingdom, game);
    if (!b.param.wounded.length) throw refuse('no_wounded_troops');
    kingdom.spend(shownOrCurrentHealPrice(left, game));
    b.param.cured.push(...b.param.wounded.splice(0));
    b.lastHarvested = game.isoNow();
    return { wounded: [], updateBuilding: b };
  },

  '/kingdom/heal/speedup'({ kingdom, ask, game }) {
    const { b } = advanceHealingAndGetState(kingdom, game);
    if (!b.param.wounded.length) throw refuse('no_wounded_troops');
    b.lastHarvested = new Date(
      Date.parse(b.lastHarvested) -
        (takeHourglassesAndGetSeconds(kingdom, ask, AbilityCode.task_healing_speedup) * 1000) / game.fast,
    ).toISOString();
    const { wounded } = advanceHealingAndGetState(kingdom, game);
    if (!wounded.length) b.lastHarvested = game.isoNow();
    return { wounded, healStartTime: b.lastHarvested, updateBuilding: b };
  },
};
