'use strict';
// The record of a quest with its progress, and the payment of rewards.
const { QuestStatus } = require('../content/codes');
const { emit } = require('../state/events');
const { questProgress, allTimeCountGetter } = require('./action_counts');

function questRecord(kingdom, row, countOf = allTimeCountGetter(kingdom)) {
  const value = Math.min(row.value, questProgress[row.type](kingdom, row, countOf));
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

function giveRewardsAndUpdateQuests(kingdom, rewards) {
  for (const [code, amount] of rewards) kingdom.give(code, amount);
  emit('progressChanged', kingdom);
}

module.exports = { questRecord, giveRewardsAndUpdateQuests };
