'use strict';
// Pages that the game opens in a browser. On the real servers they are somebody else's.
const { pay } = require('./rules/offers');

const page = (title, text) => `<!doctype html><meta charset="utf-8"><meta name="viewport" content="width=device-width"><title>${title}</title>
<style>body{font:18px/1.5 sans-serif;max-width:40em;margin:3em auto;padding:0 1em;color:#2a2546}</style><h1>${title}</h1><p>${text}</p>`;

const pages = {
  '/terms/terms.html': () => page('Terms of Service', 'This server runs on your own machine, for playing and for tests. Be kind to your neighbours.'),
  '/terms/privacy.html': () => page('Privacy Policy', 'Everything that you do here stays on this machine.'),
  '/forgotpassword.html': () => page('Password', 'This server sends no mail. Simply make a new account.'),
  '/recaptcha.html': () => page('Are you human?', 'Of course you are.'),

  '/identity.html'(game, query) {
    game.checked.add(query.get('session'));
    return page('Thank you', 'Now the game knows that a person plays. You can go back to it.');
  },

  '/pay.html': (game, query) => (pay(game, query.get('code'))
    ? page('Paid', 'Nothing was taken from you: this server plays the bank, too. Go back to the game and say that you are done.')
    : page('Payment', 'This purchase is not known here. Please begin again in the game.')),

  '/wallet.html'(game, query) {
    const kingdom = game.wallets.get(query.get('id'));
    if (!kingdom) return page('Wallet', 'This link is no longer good. Please begin again in the game.');
    game.wallets.delete(query.get('id'));
    kingdom.linkWallet();
    game.push(kingdom, 'kingdom', '/wallet/link', kingdom.user.publicKey);
    return page('Wallet', 'Your wallet is linked. You can go back to the game.');
  },
};

module.exports = { pages };
