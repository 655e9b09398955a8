'use strict';
// Web pages for signing transactions, and a stand-in for outside sites: explorers, marketplaces and the map
// of all plots.
const chain = require('./chain');
const landSite = require('./land_website');
const { addPages } = require('../net/web_pages');

addPages({
  '/sign.html'(say, game, query) {
    const title = say('host_wallet');
    const id = query.get('id');
    const open = game.signingPages.get(id);
    const choice = (how, text) => `<p><a href="?id=${id}&how=${how}">${say(text)}</a></p>`;
    if (open && !query.has('how'))
      return [
        title,
        `${say(...[open.move.text].flat())}${choice('sign', 'page_sign')}${choice('cancel', 'CANCEL')}${choice('fail', 'page_sign_to_fail')}`,
      ];
    const decided = chain.handleSigningChoice(game, id, query.get('how'));
    if (!decided) return [title, say('page_over')];
    if (decided.how === 'cancel') return [title, say('page_not_signed')];
    if (decided.how === 'late') return [title, say('page_too_late')];
    return [
      title,
      `${say('page_signed')}<p><a href="/outside.html?page=transaction_page&what=${decided.hash}">${say('page_transaction')}</a>`,
    ];
  },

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
});
