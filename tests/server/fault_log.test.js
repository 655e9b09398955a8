'use strict';
const test = require('node:test');
const assert = require('node:assert/strict');
const { startServer } = require('../../server/main');
const rules = require('../../server/rules');

const PATH = '/chat/new';
const SECRET = 'My dragon sleeps, 비밀';

test('the log of a fault names the request and the player, but quotes nothing that was sent', async t => {
  const server = await startServer({ quiet: true });
  const { game } = server;
  const { kingdom } = game.addUserWithKingdom('guest', 'one');
  const { token } = game.replaceSession(kingdom.user);
  const lines = [];
  const rule = rules.get(PATH);
  t.mock.method(console, 'error', (...parts) => lines.push(parts.join(' ')));
  t.after(() => {
    rules.set(PATH, rule);
    server.resetGameAndCloseServer();
  });
  const fault = async broken => {
    rules.set(PATH, broken);
    lines.length = 0;
    const json = JSON.stringify({ chatChannel: 1, text: SECRET });
    const response = await fetch(`http://127.0.0.1:${server.port}${PATH}`, {
      method: 'POST',
      headers: { 'x-access-token': token },
      body: new URLSearchParams({ json }),
    });
    assert.equal((await response.json()).err.code, 'server_error');
    assert.equal(lines.length, 1);
    assert.ok(lines[0].startsWith(`${PATH} of ${kingdom._id}: `), lines[0]);
    assert.match(lines[0], /fault_log\.test\.js:\d+/, 'where it happened');
    assert.ok(!lines[0].includes(token));
    assert.doesNotMatch(lines[0], /dragon|sleeps|비밀/i);
    return lines[0];
  };
  assert.match(await fault(() => undefined.level), /TypeError: Cannot read properties of undefined/);
  await fault(({ ask }) => JSON.parse(ask.text));
  await fault(({ ask }) => {
    throw new Error(`nobody called ${ask.text}\n    at ${ask.text}:1:1`);
  });
  await fault(({ ask, session }) => {
    throw new Error(`${session.token} ${ask.text.slice(10)}`);
  });
});
