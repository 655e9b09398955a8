'use strict';
// Is a person playing? And whose wallet is it?
const { refuse } = require('../refuse');

const WALLETS = ['metamask', 'dappcom', 'samsung', 'tp', 'mykey', 'trust', 'torus', 'imtoken'];

const walletOf = ({ user }) => {
  if (!user.publicKey) return {};
  return { wallet: { publicKey: user.publicKey, wallet: user.wallet, network: user.network || 'polygon' }, nft: { land: 0, resources: 0, skin: 0, drago: 0 } };
};

module.exports = {
  '/auth/verisoul'({ session }) {
    session.check = `${session.token.slice(0, 8)}-${Date.now()}`;
    return { session: session.check };
  },
  '/auth/verisoul/confirm': ({ session, game }) => ({ valid: game.checked.has(session.check) }),

  '/auth/captcha/confirm'({ ask, game }) {
    const valid = Boolean(game.captcha) && String(ask.value) === game.captcha;
    game.captcha = '';
    return { valid };
  },

  '/auth/wallet': () => ({ wallets: WALLETS }),

  '/auth/wallet/verify'({ ask, kingdom, game }) {
    if (!WALLETS.includes(ask.wallet)) throw refuse('wrong_wallet');
    const verifyId = game.newId('wallet');
    game.wallets.set(verifyId, kingdom);
    kingdom.user.wallet = ask.wallet;
    return { verifyId, url: `${game.address}/wallet.html?id=${verifyId}` };
  },

  // The client may finish a link twice: when the wallet answers, and when the player is back.
  '/auth/klip/link/prepare'({ kingdom, game }) {
    const requestKey = game.newId('klip');
    game.wallets.set(requestKey, kingdom);
    return { requestKey };
  },
  '/auth/klip/link'({ ask, kingdom, game }) {
    if (game.wallets.get(ask.requestKey) !== kingdom) throw refuse('wrong_key');
    kingdom.user.wallet = 'klip';
    kingdom.linkWallet();
    return {};
  },

  '/auth/wallet/unlink'({ kingdom }) {
    kingdom.user.publicKey = '';
    return {};
  },

  '/auth/wallet/info': ({ kingdom }) => walletOf(kingdom),

  '/auth/wallet/network/change'({ ask, kingdom }) {
    if (!['eth', 'polygon'].includes(ask.network)) throw refuse('wrong_network');
    kingdom.user.network = ask.network;
    return walletOf(kingdom);
  },
};
