// The opening scene: figures on the little map, then what happens. The lessons follow in tutorial.js.
const allies = [[-620, 260], [-520, -240], [0, 380], [520, -260], [640, 240]];
const monsters = [[-260, 130, 20200101], [-240, -120, 20200102], [40, 200, 20200101], [260, -110, 20200103], [300, 110, 20200102]];
const say = (who, text, delay = 0.5) => [2, delay, who, text];
const steps = [
  [1, 0, '1.2', ''], say('npc_name', 'prologue_1'), say('npc_name_woman', 'prologue_2'), [3, 0.5, '', ''], say('npc_name_woman', 'prologue_3', 1),
  ...monsters.map((_, i) => [4, i ? 0.6 : 0.3, `${i + 1}`, `${i + 1}`]), say('npc_name', 'prologue_4', 7), [5, 0.3, '1', '3'], [5, 0.2, '5', '3'], [6, 0.5, '3', ''],
  [8, 0.5, '', ''], say('npc_name_woman', 'prologue_5', 1), [7, 0.5, '', ''], say('npc_name', 'prologue_6', 1),
];

// What the lessons' runner does for it
exports.script = [{ type: 100, delay: 0, param_1: 'TutorialActing', param_2: '' }, { type: 101, delay: 0, param_1: 'Kingdom', param_2: '' }];

exports.tables = {
  tutorial_acting_position: [
    ...allies.map(([x, y]) => ({ type: 1, x, y, param_1: '', param_2: '' })), { type: 2, x: 0, y: -340, param_1: '', param_2: '' },
    ...monsters.map(([x, y, code], i) => ({ type: 3, x, y, param_1: `${code}`, param_2: i % 2 ? '0' : '1' })),
  ],
  tutorial_acting: steps.map(([type, delay, param_1, param_2], i) => ({ code: i + 1, view: 'acting', type, delay, param_1, param_2 })),
};
exports.texts = { prologue: {
  npc_name: 'Captain Brannok', npc_name_woman: 'Mirelle',
  prologue_1: 'They are at the gates! Hold the line!', prologue_2: 'Look, the horns of our friends! We are not alone!', prologue_3: 'Five banners! Drive the monsters from the fields!',
  prologue_4: 'The Gravelord himself. Too strong for one of us. Rally, all together!', prologue_5: 'It is over. Put out the fires and count your people.', prologue_6: 'We must go home now. Build it up again, better than before. We will meet!',
} };
