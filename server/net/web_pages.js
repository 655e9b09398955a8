'use strict';
// Pages that the game opens in a browser. With the real servers these pages belong to other sites.
const { join } = require('../chain/invited_friends');
const chain = require('../chain/chain');
const { word } = require('../services/texts');
const landSite = require('../chain/land_site');
const { pay } = require('../shop/packages');

// Pages speak the language of the game that has opened them.
const speaker =
  ({ tongue = 'en' }) =>
  (key, ...args) =>
    word(tongue, key, ...args);
const page = ({ tongue = 'en' }, title, text) =>
  `<!doctype html><html lang="${tongue}"><meta charset="utf-8"><meta name="viewport" content="width=device-width"><title>${title}</title>
<style>body{font:18px/1.5 sans-serif;max-width:40em;margin:3em auto;padding:0 1em;color:#2a2546}</style><body dir="auto"><h1>${
    title
  }</h1><p>${text}</p>`;

// Nothing that such a page promises would outlive the server.
const notKept = game => page(game, ...['WARNING', 'kingdom_not_kept'].map(key => speaker(game)(key)));

// Each gives its title and its text.
const sites = {
  '/terms/terms.html': say => [say('terms_of_service'), say('page_terms')],
  '/terms/privacy.html': say => [say('privacy_policy'), say('page_privacy')],
  '/recaptcha.html': say => [say('captcha_title'), say('page_human')],

  '/identity.html'(say, game, query) {
    game.checked.add(query.get('session'));
    return [say('page_thanks'), say('page_person')];
  },

  '/pay.html': (say, game, query) => [
    say('page_payment'),
    say(pay(game, query.get('code')) ? 'page_paid' : 'page_not_for_sale'),
  ],

  '/invitation.html'(say, game, query) {
    const title = say('invitation_use');
    const kingdom = game.kingdoms.get(query.get('from'));
    const choice = (how, text) => `<p><a href="?from=${kingdom._id}&join=${how}">${say(text)}</a>`;
    if (!kingdom) return [title, say('page_invited_by_nobody')];
    if (!query.has('join'))
      return [
        title,
        `${say('page_invited')}${choice(1, 'JOIN')}${choice('dragon', 'page_join_with_dragon')}`,
      ];
    return [title, say(join(kingdom, query.get('join') === 'dragon') ? 'page_joined' : 'page_no_card')];
  },

  // What moves on the chain is signed here, by whoever owns the wallet.
  '/sign.html'(say, game, query) {
    const title = say('host_wallet');
    const id = query.get('id');
    const open = game.signing.get(id);
    const choice = (how, text) => `<p><a href="?id=${id}&how=${how}">${say(text)}</a></p>`;
    if (open && !query.has('how'))
      return [
        title,
        `${say(...[open.move.text].flat())}${choice('sign', 'page_sign')}${choice('cancel', 'CANCEL')}${choice('fail', 'page_sign_to_fail')}`,
      ];
    const decided = chain.decide(game, id, query.get('how'));
    if (!decided) return [title, say('page_over')];
    if (decided.how === 'cancel') return [title, say('page_not_signed')];
    return [
      title,
      `${say('page_signed')}<p><a href="/outside.html?page=transaction_page&what=${decided.hash}">${say('page_transaction')}</a>`,
    ];
  },

  // In place of outside sites: explorers, marketplaces, the map of all lands
  '/outside.html'(say, game, query) {
    if (query.get('page') === 'land_page') return landSite(say, game, query);
    const [name, network, what] = ['page', 'network', 'what'].map(key =>
      String(query.get(key) || '').replace(/[^\w ]/g, ''),
    );
    const { text, how, end } = game.transactions.get(what) || {};
    const state = game.now() < end ? 'page_underway' : how === 'sign' ? 'page_done' : 'page_failed';
    if (text) return [say('page_transaction'), `${say(...[text].flat())}<p><b>${say(state)}</b>`];
    const place = [name, network, what].filter(Boolean).join(', ');
    return [say('page_elsewhere'), say('page_elsewhere_text', place)];
  },
};
const pages = Object.fromEntries(
  Object.entries(sites).map(([path, site]) => [
    path,
    (game, query) => page(game, ...site(speaker(game), game, query)),
  ]),
);

module.exports = { page, pages, speaker, notKept };
