'use strict';
// What a player's things do to his troops outside, and whether these let him have a peace shield.
const { MarchState, MarchType } = require('../content/codes');
const { refuse } = require('../services/refuse');

// The army in one of these states that has the longest way left
function longest(marches, ...states) {
  const found = marches.filter(({ state }) => states.includes(state));
  return found.sort((a, b) => Date.parse(b.endTime) - Date.parse(a.endTime))[0];
}

function bringHome(kingdom) {
  const { marshal } = kingdom.land;
  const out = kingdom.marches();
  const alone = out.filter(({ isRally }) => !isRally); // friends march with a rally
  // It spoils no order while somebody is on his way home already.
  const own =
    longest(out, MarchState.returning) ||
    longest(alone, MarchState.march) ||
    longest(alone, MarchState.working);
  if (!own) throw refuse(out.length ? 'during_rally' : 'no_march');
  if (own.state !== MarchState.returning) marshal.recall(own);
  marshal.end(own);
}

function hurry(kingdom, _, { code }) {
  const own = longest(kingdom.marches(), MarchState.march, MarchState.returning);
  if (!own) throw refuse('no_march');
  kingdom.land.marshal.hurry(own, [code, 1]);
}

// Whether his troops are on their way to attack others, alone or in a friend's rally
function attacks(kingdom) {
  const { land, game } = kingdom;
  return kingdom.marches().some(march => {
    const { marchType, state, startTime, attackTime } = land.marshal.order(march).rally || march;
    const fights = Date.parse(startTime) + attackTime * 1000 >= game.now(); // before they go home
    return marchType === MarchType.battle && (state !== MarchState.returning || (attackTime > 0 && fights));
  });
}

module.exports = { bringHome, hurry, attacks };
