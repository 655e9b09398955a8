'use strict';
// Runs server/testing/sixty_days.js for a single day.
const test = require('node:test');
const assert = require('node:assert/strict');
const { spawnSync } = require('child_process');

test('fields, monsters and new texts never run out, for short visits and long stays', () => {
  const watch = [require.resolve('../../server/testing/sixty_days.js'), '1'];
  const { status, stdout, stderr } = spawnSync('node', watch, { encoding: 'utf8' });
  assert.equal(status, 0, stdout + stderr);
});
