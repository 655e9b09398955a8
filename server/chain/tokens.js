'use strict';
// Tokens between the kingdom and its wallet, and what is pledged to the realm.
const chain = require('./chain');
const { on } = require('../state/news');
const { tables, abilities } = require('../state/tables');
const { ItemCode, NftItemStatus } = require('../content/codes');
const { refuse } = require('../services/refuse');
const { written } = require('../services/texts');

const FIRST = 2575; // in everybody's wallet
const RETURN = 600; // seconds until pledged DOV are back

const purse = kingdom => chain.walletItems(kingdom, 'tokens', () => ({ zod: FIRST, osva: 0 })); // hundredths

// Out of the kingdom into the wallet. The tokens must still be there when the player signs.
chain.transactionTypes.tokensOut = {
  signed(kingdom, { code, amount }) {
    const isThere = kingdom.count(code) >= amount;
    if (isThere) kingdom.give(code, -amount);
    return isThere;
  },
  done(kingdom, { code, into, amount, hash }) {
    purse(kingdom)[into] += amount;
    chain.logActivity(kingdom, { status: 2, itemCode: code, takeTxHash: hash });
  },
  failed: (kingdom, { code, amount }) => kingdom.give(code, amount),
};

// ZOD for DOV
chain.transactionTypes.exchange = {
  signed(kingdom, { cost }) {
    const isThere = purse(kingdom).zod >= cost;
    if (isThere) purse(kingdom).zod -= cost;
    return isThere;
  },
  done(kingdom, { cost, hash }) {
    kingdom.give(ItemCode.dsa, cost);
    chain.logActivity(kingdom, { status: NftItemStatus.used, itemCode: ItemCode.dsa, useTxHash: hash });
  },
  failed(kingdom, { cost }) {
    purse(kingdom).zod += cost;
  },
};

function mine(kingdom, code, itemId, amount) {
  if (itemId !== kingdom.item(code)._id || amount < 1) throw refuse('wrong_amount');
  if (kingdom.count(code) < amount)
    throw refuse('insufficient_items', {
      insufficientItems: [{ code, amount: amount - kingdom.count(code) }],
    });
}

// --- pledges

// The second VIP level, which follows from the DOV that the player has pledged.
const dovLevel = ({ vip }) =>
  Math.max(
    ...tables.dsa_vip_bonus
      .filter(({ pledging = 0 }) => pledging <= vip.pledging)
      .map(({ level = 0 }) => level),
  );

function welcome(kingdom) {
  const now = kingdom.game.now();
  const due = (kingdom.unpledging ||= []).filter(({ end }) => end <= now);
  kingdom.unpledging = kingdom.unpledging.filter(({ end }) => end > now);
  for (const { amount } of due) kingdom.give(ItemCode.dsa, amount);
}

function pledge(kingdom, amount) {
  mine(kingdom, ItemCode.dsa, kingdom.item(ItemCode.dsa)._id, amount);
  kingdom.give(ItemCode.dsa, -amount);
  kingdom.vip.pledging += amount;
}

chain.transactionTypes.pledgeBack = { done: welcome };
function takeBack(kingdom, amount) {
  const { game } = kingdom;
  const seconds = RETURN / game.fast;
  if (amount < 1) throw refuse('wrong_amount');
  if (amount > kingdom.vip.pledging) throw refuse('few_pledged');
  kingdom.vip.pledging -= amount;
  kingdom.unpledging.push({ amount, end: game.now() + seconds * 1000 });
  chain.startTransaction(kingdom, 'pledgeBack', seconds);
}

on({
  boosts: kingdom =>
    tables.dsa_vip_bonus.filter(({ level }) => level && level === dovLevel(kingdom)).flatMap(abilities),
});

const sumOf = ({ user }, amount, coin) => `${written(user.tongue || 'en', amount / 100)} ${coin}`;

module.exports = {
  purse,
  dovLevel,

  '/nft/dst/balance': ({ kingdom }) => ({
    amount: purse(kingdom).zod ? `${purse(kingdom).zod}${'0'.repeat(16)}` : '0',
  }),

  '/nft/dst/exchange'({ kingdom, ask: { amount } }) {
    const cost = amount * 100;
    if (amount < 1 || cost > purse(kingdom).zod) throw refuse('invalid_amount_dst');
    return chain.createSigningPage(kingdom, 'exchange', { text: ['sign_exchange', amount, cost], cost });
  },

  '/nft/dst/take/try'({ kingdom, ask: { amount } }) {
    if (!chain.isLinked(kingdom)) throw refuse('no_wallet');
    mine(kingdom, ItemCode.dsa, kingdom.item(ItemCode.dsa)._id, amount);
    return { publicKey: kingdom.user.publicKey };
  },
  '/nft/dst/take'({ kingdom, ask: { itemId, amount } }) {
    mine(kingdom, ItemCode.dsa, itemId, amount);
    return chain.createSigningPage(kingdom, 'tokensOut', {
      text: ['sign_tokens_out', sumOf(kingdom, amount, 'ZOD')],
      code: ItemCode.dsa,
      amount,
      into: 'zod',
    });
  },

  '/nft/osva/take/try'({ kingdom }) {
    if (!chain.isLinked(kingdom)) throw refuse('no_wallet');
    mine(
      kingdom,
      ItemCode.osva_token,
      kingdom.item(ItemCode.osva_token)._id,
      Math.max(1, kingdom.count(ItemCode.osva_token)),
    );
    return { publicKey: kingdom.user.publicKey, amount: kingdom.count(ItemCode.osva_token) };
  },
  '/nft/osva/take'({ kingdom, ask: { itemId, network } }) {
    const amount = kingdom.count(ItemCode.osva_token);
    if (![1, 2].includes(network)) throw refuse('wrong_network');
    mine(kingdom, ItemCode.osva_token, itemId, Math.max(1, amount));
    return chain.createSigningPage(kingdom, 'tokensOut', {
      text: ['sign_tokens_out', sumOf(kingdom, amount, 'OSVA')],
      code: ItemCode.osva_token,
      amount,
      into: 'osva',
    });
  },

  '/kingdom/dsavip/pledging/info'({ kingdom }) {
    welcome(kingdom);
    const { vip, unpledging } = kingdom;
    return {
      pledgingInfo: {
        balance: kingdom.count(ItemCode.dsa),
        level: dovLevel(kingdom),
        pledged: vip.pledging,
        unpledging: unpledging.reduce((sum, { amount }) => sum + amount, 0),
      },
    };
  },
  '/kingdom/dsavip/pledging'({ kingdom, ask: { amount } }) {
    welcome(kingdom);
    if (amount > 0) pledge(kingdom, amount);
    else takeBack(kingdom, -amount);
    kingdom.grown();
    return {
      dsa: { amount: kingdom.count(ItemCode.dsa) },
      dsaVip: { level: dovLevel(kingdom), pledging: kingdom.vip.pledging },
    };
  },
};
