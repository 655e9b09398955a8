'use strict';
// A new lord's first lessons run in the game alone. When the game reports a lesson, also a skipped one,
// the server makes true what the lesson shows, so that the player needn't build it twice.
const { lessons } = require('../data/new_kingdom.json');
const { slew } = require('../march/hunts');
const { on, emit } = require('../state/events');
const { tables, find, needs, rewards, columns } = require('../state/tables');
const { ResourceCode, BuildingCode } = require('../content/codes');

const FARMING = 30102001;

// With the first three quests of the story. The player has seen his power rise: it is told when all is there.
function firstFarm(kingdom) {
  const built = [];
  for (const [position, code] of [
    [101, BuildingCode.farm],
    [102, BuildingCode.barrack],
  ]) {
    if (kingdom.buildingAt(position)) continue;
    for (const [resource, amount] of needs(find('building', code, 1)))
      kingdom.give(resource, -Math.min(amount, kingdom.resources[resource - ResourceCode.food]));
    built.push(kingdom.building(position, code, 1));
    kingdom.buildings.push(built.at(-1));
  }
  kingdom.researchLevel(FARMING) ? kingdom.refreshStats() : kingdom.setResearch(FARMING, 1);
  for (const b of built) {
    b.harvested = b.param?.prod || 0; // a first harvest waits
    kingdom.push('/building/new', b);
  }
  for (const code of [70100001, 70100002, 70100003]) {
    if (kingdom.quests.has(code)) continue;
    kingdom.quests.add(code);
    for (const [prize, amount] of rewards(find('quest', code))) kingdom.give(prize, amount);
  }
  emit('progressChanged', kingdom);
}

function loot(kingdom) {
  if (kingdom.hasHunted) return;
  kingdom.hasHunted = true;
  const [monster] = tables.field_monster;
  for (const [code, amount] of columns(monster, 'item_#', 'count_#')) kingdom.give(code, amount);
  slew(kingdom, monster);
}

function report(kingdom, code) {
  if (code === 'TutorialMonster') return loot(kingdom);
  if (!kingdom.tutorials.includes(code)) return;
  kingdom.tutorials = kingdom.tutorials.filter(other => other !== code);
  if (code === 'prologue') emit('kingdomNamed', kingdom);
  if (code === 'first_farm') firstFarm(kingdom);
}

on({
  kingdomCreated(kingdom) {
    const { taught } = kingdom.game;
    kingdom.tutorials = taught ? [] : [...lessons.tutorials];
    for (const [code, amount] of Object.entries(taught ? {} : lessons.items))
      kingdom.items.set(Number(code), amount);
  },
  kingdomRecord: ({ tutorials }) => ({ tutorials }),
});

module.exports = {
  '/kingdom/tutorial/finish'({ kingdom, ask }) {
    report(kingdom, ask.code);
    return {};
  },
};
