'use strict';
// Wallets, and what is signed there.
const test = require('node:test');
const assert = require('node:assert/strict');
const guest = require('./guest');
const chain = require('../../server/chain');

test('a wallet is linked once its owner has signed, and forgotten when he says so', t => {
  const { game, ask, pass } = guest(t, { clock: '2026-01-01T00:00:00Z' });
  assert.equal(ask('/auth/wallet/verify', { wallet: 'nobody' }), 'wrong_wallet');
  const verify = () => ask('/auth/wallet/verify', { wallet: 'trust' }).verifyId,
    linked = () => ask('/auth/wallet/info').wallet;
  chain.decide(game, verify(), 'cancel');
  chain.decide(game, verify(), 'fail');
  pass(60);
  assert.equal(linked(), undefined);
  const id = verify();
  assert.equal(chain.decide(game, id, 'nonsense'), undefined);
  chain.decide(game, id, 'sign');
  assert.equal(linked(), undefined, 'the chain takes its time');
  assert.equal(chain.decide(game, id, 'cancel'), undefined, 'it is signed');
  pass(60);
  assert.deepEqual([linked().wallet, linked().network], ['trust', 'polygon']);
  assert.equal(ask('/auth/wallet/network/change', { network: 'eth' }).wallet.network, 'eth');
  ask('/auth/wallet/unlink');
  assert.equal(linked(), undefined);
});

test('a rule hears what became of its page, once', t => {
  const { game, kingdom, pass } = guest(t, { clock: '2026-01-01T00:00:00Z' }),
    heard = [],
    say = what => (...more) => heard.push([what, ...more].join(' ')),
    open = () => chain.page(kingdom, { text: 'Move it.', signed: say('signed'), done: say('done'), undone: say('undone') }).txCode;
  assert.throws(open, { message: 'no_wallet' });
  chain.link(kingdom, 'trust');
  open();
  pass(60);
  assert.deepEqual(heard, [], 'left open');
  for (const [how, ...expected] of [['sign', 'signed #', 'done #'], ['cancel', 'undone cancelled'], ['fail', 'signed #', 'undone failed #']]) {
    const { hash } = chain.decide(game, open(), how);
    pass(60);
    assert.deepEqual(heard.splice(0), expected.map(line => line.replace('#', hash)), how);
  }
});
