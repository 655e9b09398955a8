'use strict';
// Free chests: a silver one every five minutes, a gold one every two days, a platinum one every week.
const { on } = require('../state/events');
const { AbilityCode, ItemCode } = require('../content/codes');
const { refuse } = require('../services/refuse');
const { itemList } = require('../social/mail_parts');
const { drawChestContents } = require('./chests');
const { DAY } = require('../services/durations');

const CHESTS = [
  ['silver', ItemCode.silver_chest, 300 * 1000],
  ['gold', ItemCode.gold_chest, 2 * DAY],
  ['platinum', ItemCode.platinum_chest, 7 * DAY],
];
const FIRST_TREASURE = [ItemCode.pilgrims_staff, 1]; // in the first gold chest

// Resets the numbers of opened chests each day.
function currentFreeChests({ freeChest, game }) {
  const day = game.dayNumber();
  for (const state of Object.values(freeChest)) if (state.day !== day) Object.assign(state, { day, num: 0 });
  return freeChest;
}
on({
  initKingdom(kingdom) {
    kingdom.freeChest = { silver: { num: 0 }, gold: { num: 0 }, platinum: { num: 0 } };
  },
  kingdomRecordPart: kingdom => ({ freeChest: currentFreeChests(kingdom) }),
});

function openFreeChest(kingdom, type) {
  const [name, code, pause] = CHESTS[type] || [];
  const state = currentFreeChests(kingdom)[name];
  if (!state) throw refuse('no_free_chest');
  if (
    Date.parse(state.next) > kingdom.game.now() ||
    (name === 'silver' && state.num >= Math.floor(kingdom.boosted([AbilityCode.daily_free_chest], 0)))
  )
    throw refuse('no_free_chest');
  const isFirst = !state.next;
  const gains = new Map(name === 'gold' && isFirst ? [FIRST_TREASURE] : []);
  while (gains.size < 3)
    for (const [thing, amount] of drawChestContents(code, 1, kingdom.level))
      if (gains.size < 5 || gains.has(thing)) gains.set(thing, (gains.get(thing) || 0) + amount);
  Object.assign(state, {
    num: state.num + 1,
    next: new Date(kingdom.game.now() + pause / kingdom.game.fast).toISOString(),
  });
  for (const gain of gains) kingdom.give(...gain);
  return { gainItems: itemList([...gains]), freeChest: kingdom.freeChest };
}

module.exports = {
  '/item/freechest': ({ kingdom, ask }) => openFreeChest(kingdom, ask.type),
};
