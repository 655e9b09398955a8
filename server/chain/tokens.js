'use strict';
// Transfers of tokens between kingdom and wallet, and DOV that players pledge for VIP levels.
const chain = require('./chain');
const { on } = require('../state/events');
const { tables, abilitiesOf } = require('../state/tables');
const { ItemCode, NftItemStatus } = require('../content/codes');
const { refuse } = require('../services/refuse');
const { formatNumber } = require('../services/texts');

const FIRST_BALANCE = 2575; // ZOD in a new wallet, in hundredths
const UNPLEDGE_SECONDS = 600; // seconds until withdrawn pledges are paid back

// in hundredths
const walletBalances = kingdom =>
  chain.walletItems(kingdom, 'tokens', () => ({ zod: FIRST_BALANCE, osva: 0 }));

function tryTakeTokensFromBag(kingdom, { code, amount }) {
  const isThere = kingdom.count(code) >= amount;
  if (isThere) kingdom.give(code, -amount);
  return isThere;
}
function addTokensToWallet(kingdom, { code, into: walletToken, amount, hash }) {
  walletBalances(kingdom)[walletToken] += amount;
  chain.logActivity(kingdom, { status: 2, itemCode: code, takeTxHash: hash });
}

// Transfers tokens from the kingdom to the wallet. They must still be there when the player signs.
chain.transactionTypes.tokensOut = {
  reserve: tryTakeTokensFromBag,
  commit: addTokensToWallet,
  rollBack: (kingdom, { code, amount }) => kingdom.give(code, amount),
};

function tryTakeZodFromWallet(kingdom, { cost }) {
  const isThere = walletBalances(kingdom).zod >= cost;
  if (isThere) walletBalances(kingdom).zod -= cost;
  return isThere;
}
function addDovToBag(kingdom, { cost, hash }) {
  kingdom.give(ItemCode.dsa, cost);
  chain.logActivity(kingdom, { status: NftItemStatus.used, itemCode: ItemCode.dsa, useTxHash: hash });
}
function returnZodToWallet(kingdom, { cost }) {
  walletBalances(kingdom).zod += cost;
}

// Exchanges ZOD in the wallet for DOV in the kingdom.
chain.transactionTypes.exchange = {
  reserve: tryTakeZodFromWallet,
  commit: addDovToBag,
  rollBack: returnZodToWallet,
};

function requireTokensInBag(kingdom, code, itemId, amount) {
  if (itemId !== kingdom.itemRecord(code)._id || amount < 1) throw refuse('wrong_amount');
  if (kingdom.count(code) < amount)
    throw refuse('insufficient_items', {
      insufficientItems: [{ code, amount: amount - kingdom.count(code) }],
    });
}

// --- pledges

// The VIP level for pledged DOV, which is separate from the ordinary one
const pledgedVipLevel = ({ vip }) =>
  Math.max(
    ...tables.dsa_vip_bonus
      .filter(({ pledging = 0 }) => pledging <= vip.pledging)
      .map(({ level = 0 }) => level),
  );

function returnDuePledgesToBag(kingdom) {
  const now = kingdom.game.now();
  const due = (kingdom.unpledging ||= []).filter(({ end }) => end <= now);
  kingdom.unpledging = kingdom.unpledging.filter(({ end }) => end > now);
  for (const { amount } of due) kingdom.give(ItemCode.dsa, amount);
}

function pledgeForVip(kingdom, amount) {
  requireTokensInBag(kingdom, ItemCode.dsa, kingdom.itemRecord(ItemCode.dsa)._id, amount);
  kingdom.give(ItemCode.dsa, -amount);
  kingdom.vip.pledging += amount;
}

chain.transactionTypes.pledgeBack = { commit: returnDuePledgesToBag };
function startUnpledging(kingdom, amount) {
  const { game } = kingdom;
  const seconds = UNPLEDGE_SECONDS / game.fast;
  if (amount < 1) throw refuse('wrong_amount');
  if (amount > kingdom.vip.pledging) throw refuse('few_pledged');
  kingdom.vip.pledging -= amount;
  kingdom.unpledging.push({ amount, end: game.now() + seconds * 1000 });
  chain.addPendingTransaction(kingdom, 'pledgeBack', seconds);
}

const pledgedVipBoosts = kingdom =>
  tables.dsa_vip_bonus
    .filter(({ level }) => level && level === pledgedVipLevel(kingdom))
    .flatMap(abilitiesOf);
on({ boosts: pledgedVipBoosts });

const formatAmount = ({ user }, hundredths, coin) =>
  `${formatNumber(user.language || 'en', hundredths / 100)} ${coin}`;

module.exports = {
  walletBalances,
  pledgedVipLevel,

  '/nft/dst/balance': ({ kingdom }) => ({
    amount: walletBalances(kingdom).zod ? `${walletBalances(kingdom).zod}${'0'.repeat(16)}` : '0',
  }),

  '/nft/dst/exchange'({ kingdom, ask: { amount } }) {
    const cost = amount * 100;
    if (amount < 1 || cost > walletBalances(kingdom).zod) throw refuse('invalid_amount_dst');
    return chain.createSigningPage(kingdom, 'exchange', { text: ['sign_exchange', amount, cost], cost });
  },

  '/nft/dst/take/try'({ kingdom, ask: { amount } }) {
    if (!chain.isLinked(kingdom)) throw refuse('no_wallet');
    requireTokensInBag(kingdom, ItemCode.dsa, kingdom.itemRecord(ItemCode.dsa)._id, amount);
    return { publicKey: kingdom.user.publicKey };
  },
  '/nft/dst/take'({ kingdom, ask: { itemId, amount } }) {
    requireTokensInBag(kingdom, ItemCode.dsa, itemId, amount);
    return chain.createSigningPage(kingdom, 'tokensOut', {
      text: ['sign_tokens_out', formatAmount(kingdom, amount, 'ZOD')],
      code: ItemCode.dsa,
      amount,
      into: 'zod',
    });
  },

  '/nft/osva/take/try'({ kingdom }) {
    if (!chain.isLinked(kingdom)) throw refuse('no_wallet');
    requireTokensInBag(
      kingdom,
      ItemCode.osva_token,
      kingdom.itemRecord(ItemCode.osva_token)._id,
      Math.max(1, kingdom.count(ItemCode.osva_token)),
    );
    return { publicKey: kingdom.user.publicKey, amount: kingdom.count(ItemCode.osva_token) };
  },
  '/nft/osva/take'({ kingdom, ask: { itemId, network } }) {
    const amount = kingdom.count(ItemCode.osva_token);
    if (![1, 2].includes(network)) throw refuse('wrong_network');
    requireTokensInBag(kingdom, ItemCode.osva_token, itemId, Math.max(1, amount));
    return chain.createSigningPage(kingdom, 'tokensOut', {
      text: ['sign_tokens_out', formatAmount(kingdom, amount, 'OSVA')],
      code: ItemCode.osva_token,
      amount,
      into: 'osva',
    });
  },

  '/kingdom/dsavip/pledging/info'({ kingdom }) {
    returnDuePledgesToBag(kingdom);
    const { vip, unpledging } = kingdom;
    return {
      pledgingInfo: {
        balance: kingdom.count(ItemCode.dsa),
        level: pledgedVipLevel(kingdom),
        pledged: vip.pledging,
        unpledging: unpledging.reduce((sum, { amount }) => sum + amount, 0),
      },
    };
  },
  '/kingdom/dsavip/pledging'({ kingdom, ask: { amount } }) {
    returnDuePledgesToBag(kingdom);
    if (amount > 0) pledgeForVip(kingdom, amount);
    else startUnpledging(kingdom, -amount);
    kingdom.refreshStats();
    return {
      dsa: { amount: kingdom.count(ItemCode.dsa) },
      dsaVip: { level: pledgedVipLevel(kingdom), pledging: kingdom.vip.pledging },
    };
  },
};
