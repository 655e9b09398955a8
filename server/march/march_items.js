'use strict';
// Items that affect marches, and the check whether marches forbid a peace shield.
const { MarchState, MarchType } = require('../content/codes');
const { refuse } = require('../services/refuse');

// The march in one of these states that ends last
function marchEndingLast(marches, ...states) {
  const found = marches.filter(({ state }) => states.includes(state));
  return found.sort((a, b) => Date.parse(b.endTime) - Date.parse(a.endTime))[0];
}

function bringLongestMarchHome(kingdom) {
  const { marchControl } = kingdom.land;
  const out = kingdom.marches();
  const alone = out.filter(({ isRally }) => !isRally);
  // Prefers troops that are returning anyway.
  const own =
    marchEndingLast(out, MarchState.returning) ||
    marchEndingLast(alone, MarchState.march) ||
    marchEndingLast(alone, MarchState.working);
  if (!own) throw refuse(out.length ? 'during_rally' : 'no_march');
  if (own.state !== MarchState.returning) marchControl.recall(own);
  marchControl.endMarch(own);
}

function speedUpLongestMarch(kingdom, _, { code }) {
  const own = marchEndingLast(kingdom.marches(), MarchState.march, MarchState.returning);
  if (!own) throw refuse('no_march');
  kingdom.land.marchControl.doubleSpeed(own, [code, 1]);
}

// Whether troops of this player are on their way to attack another one, alone or in a rally
function isAttacking(kingdom) {
  const { land, game } = kingdom;
  return kingdom.marches().some(march => {
    const { marchType, state, startTime, attackTime } = land.marchControl.orderOf(march).rally || march;
    const fights = Date.parse(startTime) + attackTime * 1000 >= game.now(); // still fighting
    return marchType === MarchType.battle && (state !== MarchState.returning || (attackTime > 0 && fights));
  });
}

module.exports = { bringLongestMarchHome, speedUpLongestMarch, isAttacking };
