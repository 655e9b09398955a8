'use strict';
// Pages that the game opens in a browser. With the real servers these pages belong to other sites.
const { textOf } = require('../services/texts');

// Pages speak the language of the game that has opened them.
const speaker =
  ({ language = 'en' }) =>
  (key, ...args) =>
    textOf(language, key, ...args);
const page = ({ language = 'en' }, title, text) =>
  `<!doctype html><html lang="${language}"><meta charset="utf-8"><meta name="viewport" content="width=device-width"><title>${title}</title>
<style>body{font:18px/1.5 sans-serif;max-width:40em;margin:3em auto;padding:0 1em;color:#2a2546}</style><body dir="auto"><h1>${
    title
  }</h1><p>${text}</p>`;

// Nothing that such a page promises would outlive the server.
const notKept = game => page(game, ...['WARNING', 'kingdom_not_kept'].map(key => speaker(game)(key)));

// By their paths, as { path: (game, query) => page }. A feature adds its own with
// `sites({ '/path.html': (say, game, query) => [title, text] })`.
const pages = {};
function sites(added) {
  for (const [path, site] of Object.entries(added))
    pages[path] = (game, query) => page(game, ...site(speaker(game), game, query));
}
// Pages that send a form: (game, fields) => page, without `fields` when it is opened
const forms = {};

sites({
  '/terms/terms.html': say => [say('terms_of_service'), say('page_terms')],
  '/terms/privacy.html': say => [say('privacy_policy'), say('page_privacy')],
  '/recaptcha.html': say => [say('captcha_title'), say('page_human')],
});

module.exports = { page, pages, sites, forms, speaker, notKept };
