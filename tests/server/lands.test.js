'use strict';
// Plots of players and neighbours.
const test = require('node:test');
const assert = require('node:assert/strict');
const guest = require('./guest');
const chain = require('../../server/chain/chain');
const { walletBalances } = require('../../server/chain/tokens');
const { plotsInCurrentWorld } = require('../../server/chain/lands');
const { ItemCode } = require('../../server/content/codes');
const { pages } = require('../../server/net/web_pages');

const DEED = ItemCode.land_deed;

function owner(t) {
  const play = guest(t, { clock: '2026-01-01T00:00:00Z' });
  assert.deepEqual(play.ask('/land/mylands').myLands, [], 'they come with a wallet');
  chain.linkWallet(play.kingdom, 'trust');
  return { ...play, mine: () => play.ask('/land/mylands').myLands };
}

test('the map and the card of a plot have the same data', t => {
  const { ask, mine } = owner(t);
  const { lands } = ask('/field/worldmap/lands');
  const ranks = ask('/field/worldmap/devrank').lands;
  const { soldOuts, onSales } = ask('/field/worldmap/sale');
  assert.equal(ranks.length, 65536);
  assert.deepEqual(
    lands
      .filter(([state]) => state === 0)
      .map(([, id]) => id)
      .sort(),
    mine()
      .map(({ landId }) => landId)
      .sort(),
  );
  assert.equal(new Set([...soldOuts, ...onSales]).size, soldOuts.length + onSales.length);
  for (const [, id, color] of lands.slice(0, 40)) {
    const { land } = ask('/land/info', { landId: id });
    assert.equal(land.attributes.profile.color, color);
    assert.equal(String(land.attributes.devRank), ranks[id - 100000]);
    assert.equal(land.owner.address.length, 42);
  }
  assert.equal(ask('/land/info', { landId: onSales[0] }).land.owner, undefined);
});

test('only the owner can decorate, harvest and develop a plot', t => {
  const { ask, mine, kingdom, advance } = owner(t);
  assert.deepEqual(
    mine()
      .slice(0, 6)
      .map(({ attributes: { devRank, devPoint } }) => [devPoint, devRank]),
    [
      [1240, 6],
      [521, 4],
      [132, 2],
      [63, 1],
      [804, 5],
      [25, 0],
    ],
  );
  const [{ landId }] = mine();
  const foreign = ask('/field/worldmap/lands').lands.find(([state]) => state === 1)[1];
  for (const [path, more] of [
    ['/land/update/profile', { comment: 'Mine!' }],
    ['/land/claim/resources'],
    ['/land/contribute'],
    ['/kingdom/setMainLand'],
    ['/item/use/devpoint', { code: DEED, amount: 1 }],
  ])
    assert.equal(ask(path, { landId: foreign, ...more }), 'foreign_land', path);

  assert.equal(ask('/land/update/profile', { landId, comment: '🐝'.repeat(16) }), 'wrong_key');
  ask('/land/update/profile', { landId, comment: '🐝'.repeat(15) });
  const { profile } = ask('/land/update/profile', { landId, color: 0xffd700 }).land.attributes;
  assert.deepEqual([profile.comment, profile.color], ['🐝'.repeat(15), 0xffd700]);

  advance(3600);
  const food = kingdom.resources[0];
  const { storage } = ask('/land/info', { landId }).land.attributes;
  const after = ask('/land/claim/resources', { landId }).land.attributes;
  assert.equal(kingdom.resources[0] - food, storage.resource[0]);
  assert.deepEqual([after.storage.resources, after.stats.resource], [0, storage.resource]);

  const { devPoint } = after;
  assert.equal(ask('/land/contribute', { landId }).land.attributes.devPoint, devPoint + 10);
  assert.equal(ask('/land/contribute', { landId }), 'wrong_level', 'once a day');
  advance(86400);
  assert.equal(
    mine().some(({ contributed }) => contributed),
    false,
  );

  const deeds = kingdom.count(DEED);
  assert.equal(
    ask('/item/use/devpoint', { landId, code: DEED, amount: 2 }).landInfo.attributes.devPoint,
    devPoint + 30,
  );
  assert.equal(kingdom.count(DEED), deeds - 2);
  kingdom.give(DEED, 600);
  const develop = amount => ask('/item/use/devpoint', { landId, code: DEED, amount });
  assert.equal(develop(600).landInfo.attributes.devRank, 9);
  assert.ok(kingdom.count(DEED) > 100, 'what the land needs no more stays his');
  assert.equal(develop(1), 'max_level', 'it would bring him nothing');

  ask('/kingdom/setMainLand', { landId });
  assert.equal(ask('/land/mylands').mainLandId, landId);
  ask('/kingdom/setMainLand', { landId: 0 });
  assert.equal(ask('/land/mylands').mainLandId, 0);
});

test('plots have one owner each, and changes are visible to others at once', t => {
  const { ask, game, kingdom } = guest(t);
  const other = game.addUserWithKingdom('guest', 'two').kingdom;
  for (const one of [kingdom, other]) chain.linkWallet(one, 'trust'); // before their first query
  const theirs = game
    .handleRequest('/land/mylands', {}, game.replaceSession(other.user).token)
    .myLands.map(({ landId }) => landId);
  const [{ landId }, ...more] = ask('/land/mylands').myLands;
  assert.equal(new Set([...theirs, landId, ...more.map(land => land.landId)]).size, 24);
  ask('/land/update/profile', { landId, comment: 'Hello!', color: 0xffd700 });
  ask('/land/claim/resources', { landId });
  const look = (path, json) => game.handleRequest(path, json, other.user.session.token);
  const { profile, storage } = look('/land/info', { landId }).land.attributes;
  assert.deepEqual([profile.comment, profile.color, storage.resources], ['Hello!', 0xffd700, 0]);
  assert.deepEqual(
    look('/field/worldmap/lands', {}).lands.find(([, id]) => id === landId),
    [1, landId, 0xffd700],
  );
});

test('a plot keeps its owner while the wallet is unlinked or the player lives in another world', t => {
  const { ask, mine, game, kingdom } = owner(t);
  const [{ landId }] = mine();
  const owned = mine().map(land => land.landId);
  const other = game.addUserWithKingdom('guest', 'two').kingdom;
  const look = (path, json = {}) =>
    game.handleRequest(path, json, (other.user.session || game.replaceSession(other.user)).token);
  const free = () => look('/field/worldmap/sale').onSales;
  kingdom.world.leaveAlliance(kingdom);
  for (const leave of [
    () => ask('/auth/wallet/unlink'),
    () => (chain.linkWallet(kingdom, 'trust'), Object.assign(kingdom, { worldId: 2 })),
  ]) {
    leave();
    other.chain = undefined;
    chain.linkWallet(other, 'trust');
    const theirs = look('/land/mylands').myLands.map(land => land.landId);
    assert.deepEqual([theirs.length, [...theirs, ...free()].filter(id => owned.includes(id))], [12, []]);
    assert.equal(look('/land/info', { landId }).land.owner.name, kingdom.name);
  }
  assert.deepEqual(
    [mine(), ask('/field/worldmap/lands').lands.filter(([state]) => !state)],
    [[], []],
    'none in another world',
  );
  assert.equal(ask('/land/mylands').elsewhere, true);
  assert.equal(ask('/auth/wallet/info').nft.land, 12, 'his wallet holds them all the same');
  kingdom.worldId = 1;
  assert.equal(ask('/land/mylands').elsewhere, false);
  assert.deepEqual(
    mine().map(land => land.landId),
    owned,
  );
});

test('the land site collects tokens and sells plots after a signature', t => {
  const { ask, mine, game, kingdom, advance } = owner(t);
  const { key } = ask('/auth/wallet/info').wallet;
  const visit = (what, act = '', wallet = kingdom.user.publicKey, by = key) =>
    pages['/outside.html'](game, new URLSearchParams({ page: 'land_page', wallet, key: by, what, act }));
  const sign = (id, act, how) => {
    chain.handleSigningChoice(game, visit(id, act).match(/id=(\w+)/)[1], how);
    advance(60);
  };
  const [{ landId }] = mine();
  const free = ask('/field/worldmap/sale').onSales[0];
  const inStore = () => ask('/land/info', { landId }).land.attributes.storage.osva;
  game.replaceSession(game.addUserWithKingdom('guest', 'two')); // the last login mustn't matter
  for (const wallet of ['', '0x0']) assert.ok(!visit(landId, '', wallet).includes('Collect'));
  const { address } = ask('/land/info', { landId }).land.owner;
  for (const by of ['', 'null', 'undefined'])
    assert.ok(!visit(landId, 'collect', address, by).includes('sign.html'), 'whoever knows his address');
  kingdom.name = '<b>Bo</b>';
  assert.ok(!visit(landId).includes('<b>'));
  const [, id] = visit(landId, 'collect').match(/id=(\w+)/);
  assert.match(pages['/sign.html'](game, new URLSearchParams({ id })), /Collect the tokens of the land \w+/);
  sign(landId, 'collect', 'fail');
  assert.ok(inStore() >= 0.1);
  const inWallet = () => Number(visit(landId).match(/In your wallet: ([\d.]+) OSVA/)[1]);
  const earned = inStore();
  const dai = ask('/land/unclaimed').unclaimed;
  sign(landId, 'collect', 'sign');
  assert.ok(ask('/land/unclaimed').unclaimed >= dai, 'DAI still pay in the shop');
  assert.ok(inStore() < 0.01);
  assert.ok(Math.abs(inWallet() - earned) < 0.01);
  assert.match(visit(free, 'buy'), /OSVA balance is too low/);
  kingdom.give(ItemCode.osva_token, 1500);
  const { txCode } = ask('/nft/osva/take', {
    itemId: kingdom.itemRecord(ItemCode.osva_token)._id,
    network: 1,
  });
  chain.handleSigningChoice(game, txCode, 'sign');
  advance(60);
  const before = inWallet();
  for (const how of ['cancel', 'fail']) sign(free, 'buy', how);
  assert.deepEqual([mine().length, inWallet()], [12, before]);
  const [first, second] = [0, 0].map(() => visit(free, 'buy').match(/id=(\w+)/)[1]);
  for (const id of [first, second]) chain.handleSigningChoice(game, id, 'sign');
  advance(60);
  assert.ok(mine().some(land => land.landId === free));
  assert.deepEqual(
    [mine().length, before - inWallet()],
    [13, 10],
    'once, and at the price that the page named',
  );
  for (const [id, act] of [
    [free, 'buy'],
    [landId, 'buy'],
    [100000, 'collect'],
    [landId, 'constructor'],
  ])
    assert.ok(!visit(id, act).includes('sign.html'), act);
});

test('of two buyers of a plot, the first to sign gets it and the other pays nothing', t => {
  const { game, kingdom, advance, ask } = owner(t);
  const other = game.addUserWithKingdom('guest', 'two').kingdom;
  chain.linkWallet(other, 'trust');
  game.handleRequest('/land/mylands', {}, game.replaceSession(other.user).token);
  const free = ask('/field/worldmap/sale').onSales[0];
  const buy = ({ user }) => {
    const who = { page: 'land_page', wallet: user.publicKey, key: user.siteKey, what: free, act: 'buy' };
    return pages['/outside.html'](game, new URLSearchParams(who)).match(/id=(\w+)/)?.[1];
  };
  for (const one of [kingdom, other]) {
    chain.landSiteKey(one);
    walletBalances(one).osva = 1500;
  }
  const [his, theirs] = [kingdom, other].map(buy);
  assert.equal(chain.handleSigningChoice(game, his, 'sign').how, 'sign');
  assert.equal(
    chain.handleSigningChoice(game, theirs, 'sign').how,
    'late',
    'he reads so, not that it was bought',
  );
  assert.equal(buy(other), undefined, 'nor is it offered while the chain decides');
  advance(60);
  assert.deepEqual([walletBalances(kingdom).osva, walletBalances(other).osva], [500, 1500]);
});

test('tokens on plots can pay for packages', t => {
  const { game, kingdom, ask } = guest(t, { clock: '2026-05-01T12:00:00Z' });
  const left = () => ask('/land/unclaimedOsva').unclaimed;
  const none = left();
  const heap = ask('/pkg/list', { pkgType: 9 }).pkgs.find(({ package: { costCode } }) => costCode === 1);
  chain.linkWallet(kingdom, 'trust');
  assert.equal(none, 0);
  const before = left();
  const stores = () =>
    ask('/land/mylands').myLands.reduce((sum, { attributes: { storage } }) => sum + storage.osva, 0);
  assert.equal(before, stores());
  const { payCode } = ask('/pkg/purchase/start', {
    kingdomPkgId: heap._id,
    payment: 'osvaonland',
    wallet: '',
  });
  assert.equal(ask('/pkg/purchase/confirm', { payCode, token: 'a', costCode: 1 }).result, true);
  assert.ok(Math.abs(before - 0.99 - left()) < 1e-6);
  assert.equal(left(), stores());
  assert.equal(ask('/pkg/purchase/start', { kingdomPkgId: heap._id, payment: 'dai', wallet: '' }), 'no_dai');

  plotsInCurrentWorld(kingdom)[0].store.token = 1;
  const dai = ask('/land/unclaimed').unclaimed;
  const byPage = ask('/pkg/purchase/start', { kingdomPkgId: heap._id, payment: 'dai', wallet: '' });
  const page = pages['/pay.html'](game, new URL(byPage.url, 'http://here').searchParams);
  assert.match(page, /Your lands pay/);
  ask('/pkg/purchase/confirm', { payCode: byPage.payCode, token: 'b', costCode: 1 });
  assert.ok(Math.abs(dai - 0.99 - ask('/land/unclaimed').unclaimed) < 1e-6);
});

test('both tokens of a plot are worth the same, and a month brings a few small packages', t => {
  const { ask, advance } = owner(t);
  const stored = () => ['', 'Osva'].map(kind => ask(`/land/unclaimed${kind}`).unclaimed);
  const before = stored();
  advance(30 * 86400);
  const [dai, osva] = stored().map((amount, i) => amount - before[i]);
  assert.ok(Math.abs(dai - osva) < 1e-6, `${dai}, ${osva}`);
  assert.ok(osva > 0.99 && osva < 4.99, String(osva));
});

test('neighbours collect the tokens of their plots, also after months', t => {
  const { ask, advance } = owner(t);
  const [, landId] = ask('/field/worldmap/lands').lands.find(([state]) => state === 1);
  const look = () => ask('/land/info', { landId }).land.attributes;
  advance(43200);
  const before = look();
  advance(60 * 86400);
  const { storage, stats } = look();
  assert.ok(storage.resources > 0 && storage.resources <= before.storage.resources);
  assert.ok(stats.resources > 50 * storage.resources && stats.osva > before.stats.osva);
});
