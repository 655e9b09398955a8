'use strict';
// Animations of the puzzle's monsters: idle, rage, hurt, cheer and fall. `../treasures/monsters.js` draws
// their bones.
const stageMonsters = require('../treasures/monsters');
const { outlineOnce, place } = require('../treasures/draw');
const { swingTrack } = require('./kit');
const { figure } = require('./pieces');

const WIDTH = 576; // width on the stage, the same as of the still picture
const MIRRORED = ['golem', 'spartoi']; // the stage mirrors these
const armSwingOf = name => (name === 'spartoi' ? 0.4 : 1); // his long spear would leave the picture

// Bones: [parent, x and y of the joint in the drawing]
const BONES = {
  body: ['all', 0, 100],
  aura: ['body', 0, 20],
  fire: ['trunk', 0, 0],
  legs: ['body', 0, 100],
  trunk: ['body', 0, 58],
  cape: ['trunk', 0, -28],
  left: ['trunk', -38, -14],
  right: ['trunk', 38, -14],
  head: ['trunk', 0, -30],
  eyes: ['head', 0, -66],
};

// Samples a function of time, so that the sum of several movements can be a track.
const sampledTrack = (length, value) => [...Array(Math.round(length * 12) + 1)].map((_, i) => value(i / 12));
const wave = (t, seconds, phase = 0) => Math.sin(2 * Math.PI * (t / seconds + phase));
// A single smooth pulse around the time `middle`.
const bump = (t, middle, half) =>
  Math.abs(t - middle) < half ? (1 + Math.cos((Math.PI * (t - middle)) / half)) / 2 : 0;

function addIdle(f) {
  const L = 8;
  const blink = t => [
    [t, 1],
    [t + 0.07, 0.08],
    [t + 0.13, 0.08],
    [t + 0.22, 1],
  ];
  f.animation('idle', L, true)
    .tracks('trunk', {
      sy: sampledTrack(L, t => 1.012 + 0.014 * wave(t, 2)),
      sx: sampledTrack(L, t => 1 - 0.008 * wave(t, 2)),
      turn: sampledTrack(L, t => 0.9 * wave(t, 4) - 4 * bump(t, 5.4, 0.7)),
    })
    .tracks('head', {
      y: sampledTrack(L, t => -0.8 - 0.8 * wave(t, 2, -0.1)),
      turn: sampledTrack(L, t => 2.4 * wave(t, 8) + 7 * bump(t, 5.3, 0.6)),
    })
    // From time to time, he shakes his weapon.
    .tracks('left', {
      turn: sampledTrack(L, t => 2 * wave(t, 2, -0.15) + (26 + 7 * wave(t, 0.3)) * bump(t, 5.5, 0.8)),
    })
    .tracks('right', { turn: sampledTrack(L, t => -2 * wave(t, 2, -0.2) - 8 * bump(t, 5.5, 0.8)) })
    .tracks('cape', { sx: swingTrack(L, 0.98, 1.04, 0, 4), turn: swingTrack(L, -1.4, 1.4, 0, 2) })
    .tracks('eyes', { sy: [...blink(1.3), ...blink(3.9), ...blink(4.25), ...blink(7)] })
    .tracks('fire', { sy: swingTrack(L, 0.95, 1.1, 0, 10), sx: swingTrack(L, 1.03, 0.98, 0, 7) })
    .tracks('aura', { size: swingTrack(L, 0.96, 1.05, 0, 3), alpha: swingTrack(L, 0.8, 1, 0, 3) });
}

function addRage(f) {
  const L = 2;
  f.animation('rage', L, true)
    .tracks('body', {
      tint: [
        [0, '#ffffff'],
        [0.5, '#ffb4a0'],
        [1, '#ffffff'],
        [1.5, '#ffb4a0'],
        [2, '#ffffff'],
      ],
      x: sampledTrack(L, t => 1.3 * wave(t, 0.25)),
    })
    .tracks('trunk', {
      sy: swingTrack(L, 0.975, 1.05, 0, 3),
      sx: swingTrack(L, 1.03, 0.99, 0, 3),
      turn: swingTrack(L, -3, 3),
    })
    .tracks('head', {
      turn: sampledTrack(L, t => 5 * wave(t, 1) + 2 * wave(t, 0.2)),
      y: swingTrack(L, -3, 1, 0, 3),
    })
    .tracks('left', { turn: sampledTrack(L, t => 18 + 10 * wave(t, 0.5)) })
    .tracks('right', { turn: sampledTrack(L, t => -14 - 8 * wave(t, 0.5, 0.3)) })
    .tracks('cape', { sx: swingTrack(L, 0.96, 1.12, 0, 3), turn: swingTrack(L, -3, 3, 0, 2) })
    .tracks('eyes', { size: swingTrack(L, 1.12, 1.4, 0, 4) })
    .tracks('fire', { sy: swingTrack(L, 1.05, 1.4, 0, 5) })
    .tracks('aura', { size: swingTrack(L, 1.02, 1.2, 0, 3) });
}

// The board hits him from the side. `way` is -1 for monsters that are mirrored.
function addHurt(f, way) {
  const hurtKeys = (...values) =>
    values.map((v, i) => [[0, 0.07, 0.22, 0.34, 0.45][i], v, i ? 'both' : 'out']);
  const away = (...values) => hurtKeys(...values.map(v => v * way));
  f.animation('hurt', 0.45)
    .tracks('body', {
      x: away(0, -13, 3, -1, 0),
      turn: away(0, -5, 2, -0.5, 0),
      sy: hurtKeys(1, 0.92, 1.04, 0.99, 1),
      sx: hurtKeys(1, 1.05, 0.98, 1, 1),
      tint: [
        [0, '#ffa090'],
        [0.14, '#ffa090'],
        [0.3, '#ffffff'],
      ],
    })
    .tracks('head', { turn: away(0, -14, 7, -2, 0) })
    .tracks('left', { turn: hurtKeys(0, 30, -6, 2, 0) })
    .tracks('right', { turn: hurtKeys(0, -34, 6, -2, 0) })
    .tracks('cape', { turn: hurtKeys(0, 8, -5, 1, 0) })
    .tracks('eyes', {
      sy: [
        [0, 0.12],
        [0.2, 0.12],
        [0.34, 1],
      ],
    });
}

function addCheer(f) {
  const L = 1.2;
  const hop = t => Math.abs(wave(t, 1.2));
  f.animation('cheer', L, true)
    .tracks('body', {
      y: sampledTrack(L, t => -15 * hop(t)),
      sy: sampledTrack(L, t => 0.95 + 0.07 * hop(t)),
      turn: swingTrack(L, -3, 3),
    })
    .tracks('head', { turn: swingTrack(L, -9, 9), y: swingTrack(L, -3, 1, 0, 2) })
    .tracks('left', { turn: sampledTrack(L, t => 34 + 22 * wave(t, 0.6)) })
    .tracks('right', { turn: sampledTrack(L, t => -34 - 22 * wave(t, 0.6, 0.25)) })
    .tracks('cape', { sx: swingTrack(L, 0.96, 1.12, 0, 2) })
    .tracks('eyes', { sy: [[0, 0.45]] });
}

// He explodes, and smoke hides where the parts vanish.
function addFall(f) {
  const T = 0.58;
  const L = 1.5;
  const fly = (name, x, up, turn) =>
    f.tracks(name, {
      x: [
        [T, 0, 'out'],
        [L, x],
      ],
      y: [
        [T, 0, 'out'],
        [T + 0.3, -up, 'in'],
        [L, 150],
      ],
      turn: [
        [0, 0, 'both'],
        [0.15, turn * 0.05, 'both'],
        [0.34, turn * -0.05, 'both'],
        [T, turn * 0.06],
        [L, turn],
      ],
      alpha: [
        [L - 0.45, 1],
        [L - 0.05, 0],
      ],
    });
  f.animation('fall', L)
    .tracks('body', {
      turn: [
        [0, 0, 'both'],
        [0.14, -8, 'both'],
        [0.34, 7, 'both'],
        [T, -12],
      ],
      tint: [
        [0, '#ffffff'],
        [T, '#ff7a5a'],
      ],
    })
    .tracks('eyes', { sy: [[0, 0.12]] })
    .tracks('legs', {
      sy: [
        [T, 1, 'in'],
        [T + 0.4, 0.2],
      ],
      alpha: [
        [T + 0.2, 1],
        [T + 0.5, 0],
      ],
    })
    .tracks('aura', {
      alpha: [
        [T, 1],
        [T + 0.2, 0],
      ],
    })
    .tracks('shadow', {
      alpha: [
        [T, 1],
        [T + 0.4, 0],
      ],
    });
  fly('trunk', -14, 24, -50);
  fly('head', 46, 80, 430);
  fly('left', -95, 50, -380);
  fly('right', 95, 56, 400);
  fly('cape', -30, 36, 90);
}

function monster(name) {
  const [x, y, w] = stageMonsters.boxOf(name);
  const k = WIDTH / w;
  const pieces = stageMonsters.monsters[name]();
  return figure({ scale: 2.7, reach: 200 }, f => {
    f.part('all', { x: -(x + w / 2) * k, y: -(y + w / 2) * k, sx: k, sy: k });
    f.part('shadow', { in: 'all', art: stageMonsters.shadow });
    for (const [bone, [parent, jx, jy]] of Object.entries(BONES)) {
      const [, px, py] = BONES[parent] || [0, 0, 0];
      f.part(bone, { in: parent, x: jx - px, y: jy - py });
    }
    // All outlines lie behind all drawings. Otherwise there would be a line between two bones.
    const drawn = pieces.map(([bone, art]) => [
      bone,
      art,
      outlineOnce(art, { rim: stageMonsters.RIM }).slice(0, -art.length),
    ]);
    const addPieces = (suffix, which) =>
      drawn.forEach((piece, i) => {
        const [, jx, jy] = BONES[piece[0]];
        if (piece[which]) f.part(piece[0] + suffix + i, { in: piece[0], art: place(-jx, -jy, piece[which]) });
      });
    addPieces('_line', 2);
    addPieces('_', 1);
    for (const act of [addIdle, addRage, addHurt, addCheer, addFall])
      act(f, MIRRORED.includes(name) ? -1 : 1);
    for (const act of ['idle', 'rage', 'hurt', 'cheer']) {
      const { left } = f.animations[act].tracks;
      left.turn = left.turn.map(key =>
        Array.isArray(key) ? [key[0], key[1] * armSwingOf(name), ...key.slice(2)] : key * armSwingOf(name),
      );
    }
  });
}

module.exports = {
  monsters: Object.fromEntries(
    Object.keys(stageMonsters.monsters).map(name => [`puzzle/puzzle_${name}`, monster(name)]),
  ),
};
