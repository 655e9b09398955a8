'use strict';
// A player's wallet: how it is linked, and what moved there.
const chain = require('../chain');
const { refuse } = require('../refuse');

module.exports = {
  '/auth/wallet': () => ({ wallets: chain.WALLETS }),

  '/auth/wallet/verify'({ ask: { wallet }, kingdom, game }) {
    const { url, txCode } = chain.page(kingdom, {
      text: 'Link this wallet to your kingdom.',
      wallet,
      isLink: true,
      done() {
        chain.link(kingdom, wallet);
        game.push(kingdom, 'kingdom', '/wallet/link', kingdom.user.publicKey);
      },
    });
    return { verifyId: txCode, url };
  },

  // With it, other sites learn whose wallet it is.
  '/auth/wallet/verify/key': ({ kingdom }) => ({ verifyId: Buffer.from(kingdom._id).toString('base64url') }),

  // Only what the wallet has confirmed counts. The client may say so twice: when the wallet answers, and
  // when the player is back.
  '/auth/klip/link/prepare': ({ kingdom }) => ({ requestKey: chain.request(kingdom, 'link') }),
  '/auth/klip/link'({ ask, kingdom }) {
    chain.confirmed(kingdom, 'link', ask.requestKey);
    chain.link(kingdom, 'klip');
    return {};
  },

  '/auth/wallet/unlink'({ kingdom }) {
    kingdom.user.publicKey = '';
    return {};
  },

  '/auth/wallet/info': ({ kingdom }) => chain.info(kingdom),

  '/auth/wallet/network/change'({ ask, kingdom }) {
    if (!chain.NETWORKS.includes(ask.network)) throw refuse('wrong_network');
    kingdom.user.network = ask.network;
    return chain.info(kingdom);
  },

  '/nft/activity': ({ kingdom }) => ({ activity: chain.lines(kingdom) }),
};
