'use strict';
// A day of the lords who else watch for sixty days whether the world stays alive
const test = require('node:test');
const assert = require('node:assert/strict');
const { spawnSync } = require('child_process');

test('whoever comes, or stays for hours, finds fields, monsters and something new to read', () => {
  const watch = [require.resolve('../../server/testing/sixty_days.js'), '1'];
  const { status, stdout, stderr } = spawnSync('node', watch, { encoding: 'utf8' });
  assert.equal(status, 0, stdout + stderr);
});
