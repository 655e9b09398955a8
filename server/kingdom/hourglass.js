'use strict';
// Hourglasses, which shorten running tasks.
const { refuse } = require('../services/refuse');
const { abilitiesOf, findRow, priceOfSeveral } = require('../state/tables');
const { AbilityCode } = require('../content/codes');

// Takes hourglasses from the bag, or buys them. `specialAbility`: the ability of those that fit only this kind of task.
// Returns the seconds that they save.
function takeHourglassesAndGetSeconds(kingdom, { code, amount, isBuy }, specialAbility) {
  const row = findRow('item', code);
  const [, , each] =
    (row &&
      abilitiesOf(row).find(
        ([ability]) => ability === AbilityCode.task_speedup || ability === specialAbility,
      )) ||
    [];
  if (!each) throw refuse('wrong_amount');
  if (isBuy) {
    if (!row.shop) throw refuse('not_for_sale');
    kingdom.spend(priceOfSeveral(row.cost, amount));
  } else if (kingdom.count(code) < amount)
    throw refuse('insufficient_items', {
      insufficientItems: [{ code, amount: amount - kingdom.count(code) }],
    });
  else kingdom.give(code, -amount);
  kingdom.countAction('hourglass', amount);
  kingdom.countAction('minutes', Math.round((each * amount) / 60));
  return each * amount;
}

module.exports = { takeHourglassesAndGetSeconds };
