// The opening scene: figures on the little map, then what happens. The lessons follow in tutorial.js.
const { FoCode: F } = require('../codes');
const skins = [10707001, 10703001, 10720001, 10705001, 10708001]; // every friend has another castle
const allies = [[-660, 190], [-470, -250], [-170, 246], [500, -260], [650, 200]];
const deathkar = [250, -60];
const monsters = [[-260, 110, F.monster_1], [-230, -90, F.monster_2], [90, 180, F.monster_3], [230, -110, F.monster_1], [270, 90, F.monster_2]];

const ZOOM = 1, SAY = 2, ARRIVE = 3, ATTACK = 4, GATHER = 5, RALLY = 6, LEAVE = 7, EXTINGUISH = 8, DEATHKAR = 9;
const CAPTAIN = 'npc_name', LADY = 'npc_name_woman', HOST = 3;
const steps = [
  [ZOOM, 0, 1.25], [SAY, 0, CAPTAIN, 'prologue_1'],
  [ARRIVE, 0], [SAY, 1.3, LADY, 'prologue_2'],
  ...monsters.map((_, i) => [ATTACK, i ? 0.4 : 0.2, i + 1, i + 1]),
  [DEATHKAR, 6.8], [SAY, 0.3, CAPTAIN, 'prologue_3'],
  [GATHER, 0.1, 4, 5], [GATHER, 0.1, 2, 1], [GATHER, 0.1, 5, HOST], [GATHER, 0.1, 1, HOST], [RALLY, 0, HOST],
  [EXTINGUISH, 0], [SAY, 1.2, LADY, 'prologue_4'], [LEAVE, 0.2],
];

// What the lessons' runner does for it
exports.script = [{ type: 100, delay: 0, param_1: 'TutorialActing', param_2: '' }, { type: 101, delay: 0, param_1: 'Kingdom', param_2: '' }];

exports.tables = {
  tutorial_acting_position: [
    ...allies.map(([x, y], i) => ({ type: 1, x, y, param_1: `${skins[i]}`, param_2: '' })), { type: 2, x: deathkar[0], y: deathkar[1], param_1: '', param_2: '' },
    ...monsters.map(([x, y, code]) => ({ type: 3, x, y, param_1: `${code}`, param_2: '1' })),
  ],
  tutorial_acting: steps.map(([type, delay, first = '', second = ''], i) => ({ code: i + 1, view: 'acting', type, delay, param_1: `${first}`, param_2: `${second}` })),
};
