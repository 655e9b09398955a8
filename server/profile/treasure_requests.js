'use strict';
// How a lord grows: mastery to learn, treasures to make, raise and wear.
const treasures = require('./treasures');
const mastery = require('./mastery');
const dice = require('../services/dice');
const { tables, find } = require('../state/tables');
const { refuse } = require('../services/refuse');

// The treasures that a neighbour wears: the higher his level, the rarer they are.
function finery({ _id, level }) {
  const roll = dice(Number(_id.replace(/\D/g, '')));
  const best = Math.min(5, 1 + Math.floor(level / 6));
  const count = Math.min(6, 1 + Math.floor(level / 4));
  const chosen = new Set();
  const all = tables.item.filter(
    ({ code, grade }) => treasures.isTreasure(code) && grade <= best && grade >= best - 1,
  );
  while (chosen.size < count) chosen.add(all[roll(all.length)].code);
  return [...chosen].map((code, slot) => {
    const powers = Array.from({ length: Math.min(5, find('item', code).grade + 1) }, () =>
      Math.min(treasures.TOP, 1 + roll(2 + Math.floor(level / 4))),
    );
    return { slot, item: { ...treasures.show(`${_id}-${code}`, code, powers), piece: 0 } };
  });
}

function personOf(kingdom, id) {
  const person = kingdom.world.person(id);
  if (!person) throw refuse('no_from_kingdom');
  return person;
}

const worn = kingdom => ({ equipped: treasures.equipped(kingdom), page: kingdom.treasurePage });

module.exports = {
  finery,

  '/kingdom/treasure/list'({ kingdom, ask }) {
    if (!ask.kingdomId || ask.kingdomId === kingdom._id)
      return { treasures: treasures.list(kingdom), ...worn(kingdom) };
    const other = personOf(kingdom, ask.kingdomId);
    return { equipped: other.isNeighbour ? finery(other) : treasures.equipped(other) };
  },

  '/kingdom/treasure/page'({ kingdom, ask }) {
    treasures.turn(kingdom, ask.page);
    return worn(kingdom);
  },

  '/kingdom/treasure/equip'({ kingdom, ask }) {
    treasures.wear(kingdom, ask.itemId, ask.equip);
    return worn(kingdom);
  },

  '/kingdom/treasure/upgrade'({ kingdom, ask }) {
    treasures.make(kingdom, ask.itemCode);
    return {};
  },

  '/kingdom/treasure/skill/upgrade'({ kingdom, ask }) {
    treasures.raise(kingdom, ask.itemId, ask.skillIdx);
    return {};
  },

  '/kingdom/treasure/exchange'({ kingdom, ask }) {
    treasures.exchange(kingdom, ask.itemCode, ask.amount);
    return {};
  },

  '/lord/mastery/dashboard'({ kingdom, ask }) {
    const person = personOf(kingdom, ask.kingdomId || kingdom._id);
    return { dashboard: mastery.dashboard(person, person === kingdom) };
  },
  '/lord/mastery': ({ kingdom, ask }) => ({ mastery: mastery.tree(kingdom, ask.group) }),

  '/lord/mastery/train'({ kingdom, ask }) {
    mastery.learn(kingdom, ask.code);
    return {
      dashboard: mastery.dashboard(kingdom),
      mastery: mastery.tree(kingdom, mastery.groupOf(ask.code)),
    };
  },

  '/lord/mastery/reset'({ kingdom }) {
    mastery.forget(kingdom);
    return { dashboard: mastery.dashboard(kingdom) };
  },
};
