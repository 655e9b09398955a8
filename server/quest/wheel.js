'use strict';
// The wheel of fortune: a free spin each day, another for each site where the player shares the game, and paid spins.
const { refuse } = require('../services/refuse');
const { ItemCode } = require('../content/codes');
const { read } = require('../content/table');
const { DAY } = require('../services/durations');

const { wheel: WHEEL, spinPrice: SPIN, spinsPerDay: SPINS } = read('games');
const SHARES = ['facebook', 'twitter', 'follow', 'discord'];

function todaysWheelState(kingdom) {
  const state = (kingdom.wheel ||= {});
  const day = kingdom.game.dayNumber();
  if (state.day !== day) Object.assign(state, { day, free: 1, left: SPINS, shared: new Set() });
  return state;
}
const hasFreeSpin = kingdom => todaysWheelState(kingdom).free > 0;
const remainingSpinsRecord = kingdom => {
  const { free, left, day } = todaysWheelState(kingdom);
  return {
    remain: free + left,
    next: new Date((day + 1) * DAY).toISOString(),
    freePickRemain: hasFreeSpin(kingdom),
    dsa: kingdom.count(ItemCode.dsa),
  };
};

function spin(kingdom) {
  const state = todaysWheelState(kingdom);
  if (state.free) state.free--;
  else if (!state.left) throw refuse('no_roulette_spin');
  else if (kingdom.count(ItemCode.dsa) < SPIN) throw refuse('not_enough_dsa');
  else {
    kingdom.checkShownPrice(ItemCode.dsa, SPIN);
    state.left--;
    kingdom.give(ItemCode.dsa, -SPIN);
  }
  let weight = Math.floor(Math.random() * WHEEL.reduce((sum, { chance }) => sum + chance, 0));
  const target = WHEEL.findIndex(({ chance }) => (weight -= chance) < 0);
  const { thing: code, amount } = WHEEL[target];
  kingdom.give(code, amount);
  return { target, item: { code, amount }, dashboard: remainingSpinsRecord(kingdom) };
}

module.exports = {
  hasFreeSpin,

  '/event/roulette/dashboard': ({ kingdom }) => ({ dashboard: remainingSpinsRecord(kingdom) }),
  '/event/roulette/spin': ({ kingdom }) => spin(kingdom),
  '/event/roulette/checkShare'({ kingdom, ask }) {
    const state = todaysWheelState(kingdom);
    const needsAddress = ['facebook', 'twitter'].includes(ask.type);
    if (needsAddress && !/^https?:\/\/\S+$/.test(ask.url)) throw refuse('roulette_link');
    if (!SHARES.includes(ask.type) || state.shared.has(ask.type)) throw refuse('roulette_share');
    state.shared.add(ask.type);
    state.free++;
    return { dashboard: remainingSpinsRecord(kingdom) };
  },
};
