'use strict';
// Wallets and signed transactions.
const test = require('node:test');
const assert = require('node:assert/strict');
const {
  ItemCode,
  MailCategory,
  MailType,
  QuestStatus,
  NftItemStatus,
  ReddotIdx,
  ResourceCode,
  ResourceNftStatus,
} = require('../../server/content/codes');
const guest = require('./guest');
const chain = require('../../server/chain/chain');

test('a wallet is linked by a signature and can be unlinked', t => {
  const { game, ask, advance } = guest(t, { clock: '2026-01-01T00:00:00Z' });
  assert.equal(ask('/auth/wallet/verify', { wallet: 'nobody' }), 'wrong_wallet');
  const verify = () => ask('/auth/wallet/verify', { wallet: 'trust' }).verifyId;
  const linked = () => ask('/auth/wallet/info').wallet;
  chain.handleSigningChoice(game, verify(), 'cancel');
  chain.handleSigningChoice(game, verify(), 'fail');
  advance(60);
  assert.equal(linked(), undefined);
  const id = verify();
  assert.equal(chain.handleSigningChoice(game, id, 'nonsense'), undefined);
  chain.handleSigningChoice(game, id, 'sign');
  assert.equal(linked(), undefined, 'the chain takes its time');
  assert.equal(chain.handleSigningChoice(game, id, 'cancel'), undefined, 'it is signed');
  advance(60);
  assert.deepEqual([linked().wallet, linked().network], ['trust', 'polygon']);
  assert.equal(ask('/auth/wallet/network/change', { network: 'eth' }).wallet.network, 'eth');
  ask('/auth/wallet/unlink');
  assert.equal(linked(), undefined);
});

test('each outcome of a signing page calls its handler once', t => {
  const { game, kingdom, advance } = guest(t, { clock: '2026-01-01T00:00:00Z' });
  const heard = [];
  const say =
    what =>
    (who, { thing, hash }) =>
      heard.push([what, who === kingdom, thing, hash].join(' '));
  const open = () => chain.createSigningPage(kingdom, 'test', { text: 'Move it.', thing: 7 }).txCode;
  chain.transactionTypes.test = {
    reserve: say('signed'),
    commit: say('done'),
    rollBack: say('failed'),
  };
  t.after(() => delete chain.transactionTypes.test);
  assert.throws(open, { message: 'no_wallet' });
  chain.linkWallet(kingdom, 'trust');
  open();
  advance(60);
  assert.deepEqual(heard, [], 'left open');
  for (const [how, ...expected] of [['sign', 'signed', 'done'], ['cancel'], ['fail', 'signed', 'failed']]) {
    const { hash } = chain.handleSigningChoice(game, open(), how);
    advance(60);
    assert.deepEqual(
      heard.splice(0),
      expected.map(what => `${what} true 7 ${hash}`),
      how,
    );
  }
  const latest = Array.from(
    { length: 3000 },
    () => (chain.handleSigningChoice(game, open(), 'sign', 0), open()),
  ).at(-1);
  assert.ok(game.signingPages.size + game.transactions.size < 3000, 'nobody keeps what is long over');
  assert.equal(chain.handleSigningChoice(game, latest, 'cancel').how, 'cancel');
});

// The amounts in the wallet, in hundredths of a ZOD, and in the bag
test('tokens are either in the wallet or in the bag, whatever the outcome of the page', t => {
  const { game, kingdom, ask, advance } = guest(t, { clock: '2026-01-01T00:00:00Z' });
  const DOV = ItemCode.dsa;
  const own = () => [Number(ask('/nft/dst/balance').amount.slice(0, -16)), kingdom.count(DOV)];
  const end = (reply, how) => {
    chain.handleSigningChoice(game, reply.txCode, how);
    advance(60);
  };
  kingdom.give(DOV, 500 - kingdom.count(DOV));
  assert.equal(ask('/nft/dst/exchange', { amount: 1 }), 'no_wallet');
  chain.linkWallet(kingdom, 'trust');
  for (const amount of [0, -1, 26])
    assert.equal(ask('/nft/dst/exchange', { amount }), 'invalid_amount_dst', amount);
  const exchange = amount => ask('/nft/dst/exchange', { amount });
  const take = amount => ask('/nft/dst/take', { itemId: kingdom.itemRecord(DOV)._id, amount });
  for (const how of ['cancel', 'fail']) {
    end(exchange(5), how);
    end(take(5), how);
    assert.deepEqual(own(), [2575, 500], how);
  }
  end(exchange(5), 'sign');
  assert.deepEqual(own(), [2075, 1000]);
  end(take(300), 'sign');
  assert.deepEqual(own(), [2375, 700]);
  assert.equal(take(701), 'insufficient_items');
  const lines = () => ask('/nft/activity').activity.length;
  const before = lines();
  // Two pages for the same tokens: the second one has no effect.
  for (const open of [() => exchange(23), () => take(2000)]) {
    const [first, second] = [open(), open()];
    end(first, 'sign');
    assert.deepEqual(chain.handleSigningChoice(game, second.txCode, 'sign'), { how: 'late' });
    advance(60);
  }
  assert.deepEqual([...own(), lines()], [2075, 1000, before + 2]);
  const left = exchange(1);
  ask('/auth/wallet/unlink');
  chain.linkWallet(kingdom, 'trust');
  assert.equal(
    chain.handleSigningChoice(game, left.txCode, 'sign'),
    undefined,
    'opened before the wallet was unlinked',
  );
});

test('pledged tokens set the level, and return after a delay', t => {
  const { kingdom, ask, advance } = guest(t, { clock: '2026-01-01T00:00:00Z' });
  const DOV = ItemCode.dsa;
  const pledge = amount => ask('/kingdom/dsavip/pledging', { amount });
  const info = () => ask('/kingdom/dsavip/pledging/info').pledgingInfo;
  kingdom.give(DOV, 12000 - kingdom.count(DOV));
  assert.equal(pledge(12001), 'insufficient_items');
  for (const amount of [0, 0.5, '5']) assert.equal(pledge(amount), 'wrong_amount', amount);
  assert.equal(pledge(-1), 'few_pledged');
  assert.deepEqual(pledge(10000), {
    result: true,
    dsa: { amount: 2000 },
    dsaVip: { level: 1, pledging: 10000 },
  });
  const gift = () => ask('/kingdom/dsavip/claim');
  const waiting = () => kingdom.reddots[ReddotIdx.vip_bonus];
  assert.equal(waiting(), 2, 'beside the one for his VIP level');
  assert.deepEqual([gift().result, gift()], [true, 'claimed'], 'one a day');
  assert.equal(waiting(), 1);
  pledge(-4000);
  assert.deepEqual(info(), { balance: 2000, level: 0, pledged: 6000, unpledging: 4000 });
  advance(599);
  assert.equal(info().unpledging, 4000);
  advance(1);
  assert.deepEqual(info(), { balance: 6000, level: 0, pledged: 6000, unpledging: 0 });
});

test('linking Klip shows waiting invitations, each of which pays once', t => {
  const { kingdom, ask } = guest(t);
  const confirmed = ({ requestKey, key = requestKey }) => `phone ${key}`;
  const link = () => ask('/auth/klip/link', { requestKey: confirmed(ask('/auth/klip/link/prepare')) });
  const letters = () => kingdom.mails.filter(({ type }) => type === MailType.system_notice);
  const throwAway = () => {
    for (const { _id } of letters()) ask('/mail/read', { mailId: _id });
    ask('/mail/delete/all', { category: MailCategory.system });
  };
  const accept = ({ tokenId }) => {
    const key = confirmed(ask('/nft/invite/use', { tokenId }));
    for (let i = 0; i < 2; i++) assert.ok(ask('/nft/invite/use/key', { key }).result);
  };
  assert.ok(link().result);
  const { crystal } = kingdom;
  const [first, ...others] = ask('/nft/invite/list').items;
  accept(first);
  assert.equal(kingdom.crystal, crystal + 100, 'once');
  assert.deepEqual(ask('/nft/invite/list').items, others);
  ask('/auth/wallet/unlink');
  assert.ok(link().result);
  throwAway();
  assert.deepEqual(
    letters().map(({ param: [{ command }] }) => command),
    ['use_invite'],
    'no other way leads to the others',
  );
  others.forEach(accept);
  throwAway();
  assert.equal(letters().length, 0);
});

test('invited friends earn KLAY, which are paid out to a Klip wallet', t => {
  const { game, kingdom, ask, advance } = guest(t, { clock: '2026-01-10T00:00:00Z' });
  const told = () => ask('/event/klaytn/list').dashboard;
  const { pages } = require('../../server/net/web_pages');
  for (const join of ['dragon', 1, 1, 1])
    pages['/invitation.html'](game, new URLSearchParams({ from: kingdom._id, join }));
  assert.deepEqual(
    [told().reward, told().klipInfo.num_invitation_card],
    [{ claimed: 0, unclaimed: 4000 }, 0],
    'three cards, and one friend has a dragon',
  );
  chain.linkWallet(kingdom, 'trust');
  const { publicKey } = kingdom.user;
  assert.equal(ask('/event/klaytn/withdraw'), 'no_wallet', 'they need that one');
  const { requestKey } = ask('/auth/klip/link/prepare');
  assert.equal(ask('/auth/klip/link', { requestKey }), 'not_confirmed');
  assert.ok(ask('/auth/klip/link', { requestKey: `phone ${requestKey}` }).result);
  assert.ok(ask('/event/klaytn/withdraw').result);
  assert.equal(ask('/event/klaytn/withdraw'), 'no_unclaimed_klay');
  assert.deepEqual(told().reward, { claimed: 4000, unclaimed: 0 });
  const [line] = ask('/nft/activity').activity;
  assert.deepEqual([line.itemCode, line.tokenId], [0, 'KLAY'], 'and not another coin');
  const { key, ...wallet } = ask('/auth/wallet/info').wallet;
  assert.deepEqual(wallet, { publicKey, wallet: 'trust', network: 'polygon' }, 'it stays beside the other');
  assert.notEqual(told().klipInfo.publicKey, publicKey);
  advance(3600);
  const [friends] = ask('/event/klaytn/list').events;
  const { event, eventKingdom, invite } = ask('/event/klaytn/info/invite', { rootEventId: friends._id });
  assert.deepEqual([invite.res, invite.total_reward.klay], [3, 4000]);
  assert.ok(
    eventKingdom.events.every(({ status }) => status === QuestStatus.complete),
    'his cards are enough for all',
  );
  const alarm = () => ask('/event/list').klaytnEvent.alarm;
  assert.ok(alarm(), 'though all KLAY are paid out');
  for (const { code } of event.events) assert.ok(ask('/event/claim', { eventId: event._id, code }).result);
  assert.ok(!alarm());
  kingdom.countAction('train', 100);
  kingdom.countAction('monster', 3);
  for (const code of [71100002, 71100003]) assert.ok(ask('/quest/claim/daily', { code }).result);
  assert.equal(told().reward.unclaimed, 20, 'for the first quest of the day');
  kingdom.buildingAt(1).level = 5;
  const grow = step => {
    const before = told().reward.unclaimed;
    const [, { _id: rootEventId }] = ask('/event/klaytn/list').events;
    const { event } = ask('/event/klaytn/info/invite', { rootEventId });
    assert.ok(ask('/event/claim', { eventId: event._id, code: event.events[step].code }).result);
    return told().reward.unclaimed - before;
  };
  assert.equal(grow(0), 1000);
  advance(30 * 86400);
  assert.equal(told().klipInfo.num_invitation_card, 3, 'cards for the next month');
  assert.equal(grow(1), 0, 'locked, as its page says');
});

test('items are either in the wallet or in the bag, whatever the outcome of the page', t => {
  const { game, kingdom, ask, advance } = guest(t, { clock: '2026-01-01T00:00:00Z' });
  const end = (reply, how) => {
    chain.handleSigningChoice(game, reply.txCode, how);
    advance(60);
  };
  const status = id => ask('/nft/item/list').items.find(({ _id }) => _id === id)?.status;
  assert.deepEqual(ask('/nft/item/list').items, []);
  chain.linkWallet(kingdom, 'trust');
  const item = ask('/nft/item/list').items.find(one => one.status === NftItemStatus.minted);
  const use = () => ask('/nft/item/use', { wallet: 'trust', tokenId: item.tokenId });
  const before = kingdom.count(item.itemCode);
  for (const how of ['cancel', 'fail']) {
    end(use(), how);
    assert.deepEqual([status(item._id), kingdom.count(item.itemCode)], [4, before], how);
  }
  const [first, second] = [use(), use()];
  end(first, 'sign');
  end(second, 'sign');
  assert.deepEqual([status(item._id), kingdom.count(item.itemCode)], [undefined, before + 1], 'once');

  kingdom.setResource(0, 2000000);
  const pack = ask('/nft/item/mint', { wallet: 'trust', itemCode: ItemCode.food_1m, tokenType: 0 });
  const { _id } = ask('/nft/item/list').items.at(-1);
  end(pack, 'fail');
  assert.deepEqual([status(_id), kingdom.resources[0]], [0, 600000], 'the way costs two fifths');
  ask('/nft/item/mint/cancel', { nftItemId: _id });
  assert.deepEqual([status(_id), kingdom.resources[0]], [undefined, 2000000], 'back in the store');
  const letters = kingdom.mails.length;
  const late = ask('/nft/item/mint', { wallet: 'trust', itemCode: ItemCode.food_1m, tokenType: 0 });
  ask('/nft/item/mint/cancel', { nftItemId: ask('/nft/item/list').items.at(-1)._id });
  end(late, 'sign');
  assert.deepEqual(
    [kingdom.mails.length, kingdom.resources[0]],
    [letters, 2000000],
    'its page was still open',
  );

  const take = () => ask('/land/resource/take', { wallet: 'trust', itemCode: ItemCode.food_1m });
  const left = () => [kingdom.resources[0], ask('/land/myresources').myResources.length];
  const early = take(); // the signing page stays open
  for (const how of ['cancel', 'fail']) {
    end(take(), how);
    assert.deepEqual(left(), [2000000, 4], how);
  }
  kingdom.setResource(0, 999999);
  end(early, 'sign');
  assert.deepEqual(left(), [999999, 4], 'he has spent it meanwhile');
  kingdom.setResource(0, 2000000);
  end(take(), 'sign');
  assert.deepEqual(left(), [1000000, 5]);
  assert.equal(kingdom.mails[0].type, MailType.system_nft);
  assert.equal(take(), 'cant_mint_today');

  const [skin] = ask('/nft/skin/list').skins;
  const owned = kingdom.skins.length;
  const put = () => ask('/nft/skin/put', { wallet: 'trust', itemId: skin._id });
  const [once, again] = [put(), put()];
  chain.handleSigningChoice(game, once.txCode, 'sign');
  assert.deepEqual(
    chain.handleSigningChoice(game, again.txCode, 'sign'),
    { how: 'late' },
    'it is on its way',
  );
  assert.deepEqual([ask('/nft/skin/list').skins[0].nftStatus, put()], [1, 'cant_find']);
  advance(60);
  assert.equal(kingdom.skins.at(-1).nftStatus, 0);
  assert.deepEqual([kingdom.skins.length, ask('/nft/skin/list').skins.length], [owned + 1, 2]);
  end(ask('/nft/skin/take', { wallet: 'trust', itemId: skin._id }), 'sign');
  assert.deepEqual([kingdom.skins.length, ask('/nft/skin/list').skins.length], [owned, 3]);
  const [tokenId, three] = ask('/nft/pkg/list').pkgs; // packages of one and of three baskets
  const open = id => {
    const { crystal } = kingdom;
    const [first, second] = [1, 2].map(() => ask('/nft/pkg/use', { wallet: 'trust', tokenId: id }));
    chain.handleSigningChoice(game, first.txCode, 'sign');
    assert.deepEqual(chain.handleSigningChoice(game, second.txCode, 'sign'), { how: 'late' });
    assert.ok(!ask('/nft/pkg/list').pkgs.includes(id), 'what is on its way is not offered once more');
    advance(60);
    return kingdom.crystal - crystal;
  };
  end(ask('/nft/pkg/use', { wallet: 'trust', tokenId }), 'fail');
  const one = open(tokenId); // the package has returned
  assert.deepEqual([one > 0, open(three)], [true, 3 * one]);
  const [{ type, param }] = kingdom.mails;
  assert.equal(type, MailType.system_package_purchase);
  assert.deepEqual(param[1].items[0], { code: ResourceCode.crystal, amount: 3 * one });
  assert.equal(ask('/nft/pkg/use', { wallet: 'trust', tokenId }), 'cant_find');
});

test('a gift in the wallet is offered only where its new owner can use it', t => {
  const { game, kingdom, ask, advance } = guest(t, { clock: '2026-01-01T00:00:00Z' });
  chain.linkWallet(kingdom, 'trust');
  const gifts = list => list.filter(({ status }) => status === ResourceNftStatus.gift);
  assert.deepEqual(gifts(ask('/nft/item/list').items), [], 'Polygon offers no way to use one');
  const fromFriends = () =>
    gifts(ask('/land/myresources').myResources).filter(({ mintKingdomId }) => mintKingdomId !== kingdom._id);
  const [{ tokenId, itemCode }] = fromFriends();
  const before = kingdom.count(itemCode);
  chain.handleSigningChoice(game, ask('/land/resource/use', { wallet: 'trust', tokenId }).txCode, 'sign');
  advance(60);
  assert.deepEqual([kingdom.count(itemCode), fromFriends()], [before + 1, []]);
});
