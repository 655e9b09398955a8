'use strict';
// A quest as the game shows it, with how far the kingdom is, and how its prizes are paid.
const { QuestStatus } = require('../content/codes');
const { emit } = require('../state/events');
const { count, ever } = require('./deeds');

function quest(kingdom, row, deeds = ever(kingdom)) {
  const value = Math.min(row.value, count[row.type](kingdom, row, deeds));
  return {
    _id: `${kingdom._id}-quest${row.code}`,
    group: row.group,
    code: row.code,
    questType: row.type,
    value,
    status: value >= row.value ? QuestStatus.complete : QuestStatus.run,
    targetCode: row.purpose_1 || 0,
    targetCode2: row.purpose_2 || 0,
    targetValue: row.value,
    completeRate: value / row.value,
    count: 0,
  };
}

function pay(kingdom, list) {
  for (const [code, amount] of list) kingdom.give(code, amount);
  emit('progressChanged', kingdom);
}

module.exports = { quest, pay };
