'use strict';
// The tutorial. Its lessons run in the client alone. When the client reports a finished or skipped lesson,
// the server applies its results to the kingdom.
const { lessons } = require('../data/new_kingdom.json');
const { countMonsterKill } = require('../march/hunts');
const { on, emit } = require('../state/events');
const { tables, findRow, costsOf, rewardsOf, numberedColumns } = require('../state/tables');
const { ResourceCode, BuildingCode } = require('../content/codes');

const FARMING_RESEARCH = 30102001;

// Builds farm and barracks, completes the research and pays for the first three quests, as the lesson has
// shown. Buildings are pushed last, since the lesson has shown the new power already.
function completeFirstBuildingsAndQuests(kingdom) {
  const built = [];
  for (const [position, code] of [
    [101, BuildingCode.farm],
    [102, BuildingCode.barrack],
  ]) {
    if (kingdom.buildingAt(position)) continue;
    for (const [resource, amount] of costsOf(findRow('building', code, 1)))
      kingdom.give(resource, -Math.min(amount, kingdom.resources[resource - ResourceCode.food]));
    built.push(kingdom.newBuildingRecord(position, code, 1));
    kingdom.buildings.push(built.at(-1));
  }
  kingdom.researchLevel(FARMING_RESEARCH) ? kingdom.refreshStats() : kingdom.setResearch(FARMING_RESEARCH, 1);
  for (const b of built) {
    b.harvested = b.param?.prod || 0; // ready for the first harvest
    kingdom.push('/building/new', b);
  }
  for (const code of [70100001, 70100002, 70100003]) {
    if (kingdom.quests.has(code)) continue;
    kingdom.quests.add(code);
    for (const [prize, amount] of rewardsOf(findRow('quest', code))) kingdom.give(prize, amount);
  }
  emit('progressChanged', kingdom);
}

function completeFirstHunt(kingdom) {
  if (kingdom.hasHunted) return;
  kingdom.hasHunted = true;
  const [monster] = tables.field_monster;
  for (const [code, amount] of numberedColumns(monster, 'item_#', 'count_#')) kingdom.give(code, amount);
  countMonsterKill(kingdom, monster);
}

function applyFinishedLesson(kingdom, code) {
  if (code === 'TutorialMonster') return completeFirstHunt(kingdom);
  if (!kingdom.tutorials.includes(code)) return;
  kingdom.tutorials = kingdom.tutorials.filter(other => other !== code);
  if (code === 'prologue') emit('kingdomNamed', kingdom);
  if (code === 'first_farm') completeFirstBuildingsAndQuests(kingdom);
}

function setLessonsAndFirstItems(kingdom) {
  const { taught } = kingdom.game;
  kingdom.tutorials = taught ? [] : [...lessons.tutorials];
  for (const [code, amount] of Object.entries(taught ? {} : lessons.items))
    kingdom.items.set(Number(code), amount);
}

on({
  initKingdom: setLessonsAndFirstItems,
  kingdomRecordPart: ({ tutorials: openLessons }) => ({ tutorials: openLessons }),
});

module.exports = {
  '/kingdom/tutorial/finish'({ kingdom, ask }) {
    applyFinishedLesson(kingdom, ask.code);
    return {};
  },
};
