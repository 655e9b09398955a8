'use strict';
// Pages that the game opens in a browser. With the real servers these pages belong to other sites.
const { join } = require('./campaign');
const chain = require('./chain');
const landSite = require('./land_site');
const { pay } = require('./rules/offers');

const page = (title, text) =>
  `<!doctype html><meta charset="utf-8"><meta name="viewport" content="width=device-width"><title>${title}</title>
<style>body{font:18px/1.5 sans-serif;max-width:40em;margin:3em auto;padding:0 1em;color:#2a2546}</style><body dir="auto"><h1>${
    title
  }</h1><p>${text}</p>`;

const pages = {
  '/terms/terms.html': () =>
    page(
      'Terms of Service',
      'This server runs on your own machine, for playing and for tests. Be kind to your neighbours.',
    ),
  '/terms/privacy.html': () => page('Privacy Policy', 'Everything that you do here stays on this machine.'),
  '/recaptcha.html': () => page('Are you human?', 'Of course you are.'),

  '/identity.html'(game, query) {
    game.checked.add(query.get('session'));
    return page('Thank you', 'Now the game knows that a person plays. You can go back to it.');
  },

  '/pay.html': (game, query) =>
    pay(game, query.get('code'))
      ? page(
          'Paid',
          'Nothing was taken from you: this server plays the bank, too. Go back to the game and say that you are done.',
        )
      : page('Payment', 'This purchase is not known here. Please begin again in the game.'),

  '/invitation.html'(game, query) {
    const kingdom = game.kingdoms.get(query.get('from'));
    if (!kingdom) return page('Invitation', 'Nobody has sent it.');
    if (!query.has('join'))
      return page(
        'Invitation',
        `A friend invites you to play.<p><a href="?from=${kingdom._id}&join=1">Join</a><p><a href="?from=${
          kingdom._id
        }&join=dragon">Join with a dragon</a>`,
      );
    return page(
      'Invitation',
      join(kingdom, query.get('join') === 'dragon')
        ? 'Your friend plays now, and you have earned KLAY. You can go back to the game.'
        : 'There is no card left.',
    );
  },

  // What moves on the chain is signed here, by whoever owns the wallet.
  '/sign.html'(game, query) {
    const id = query.get('id');
    const open = game.signing.get(id);
    const choice = (how, text) => `<p><a href="?id=${id}&how=${how}">${text}</a></p>`;
    if (open && !query.has('how'))
      return page(
        'Wallet',
        `${open.move.text}${choice('sign', 'Sign')}${choice('cancel', 'Cancel')}${choice('fail', 'Sign, and let it fail')}`,
      );
    const decided = chain.decide(game, id, query.get('how'));
    if (!decided) return page('Wallet', 'This page is no longer good. Please begin again in the game.');
    if (decided.how === 'cancel') return page('Wallet', 'You have signed nothing, and nothing happens.');
    return page(
      'Wallet',
      `Signed. In a moment the game hears of it.<p><a href="/outside.html?page=transaction_page&what=${
        decided.hash
      }">Transaction</a>`,
    );
  },

  // In place of outside sites: explorers, marketplaces, the map of all lands
  '/outside.html'(game, query) {
    if (query.get('page') === 'land_page') return page(...landSite(game, query));
    const [name, network, what] = ['page', 'network', 'what'].map(key =>
      String(query.get(key) || '').replace(/[^\w ]/g, ''),
    );
    const { text, how, end } = game.transactions.get(what) || {};
    const state = game.now() < end ? 'On its way.' : how === 'sign' ? 'Done.' : 'Failed.';
    if (text) return page('Transaction', `${text}<p><b>${state}</b>`);
    return page(
      'Another site',
      `Here the game leads to somebody else's page: ${name} on ${network}${what && `, ${what}`}.`,
    );
  },
};

module.exports = { page, pages };
