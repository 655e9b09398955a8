'use strict';
// Web pages that the client opens in a browser. In production they belong to other sites.
const { textOf } = require('../services/texts');

// Pages use the language of the client that has sent the last request.
const translatorFor =
  ({ language = 'en' }) =>
  (key, ...args) =>
    textOf(language, key, ...args);
const htmlPage = ({ language = 'en' }, title, text) =>
  `<!doctype html><html lang="${language}"><meta charset="utf-8"><meta name="viewport" content="width=device-width"><title>${title}</title>
<style>body{font:18px/1.5 sans-serif;max-width:40em;margin:3em auto;padding:0 1em;color:#2a2546}</style><body dir="auto"><h1>${
    title
  }</h1><p>${text}</p>`;

// Shown instead of a page if the game can't be saved
const notSavedPage = game =>
  htmlPage(game, ...['WARNING', 'kingdom_not_kept'].map(key => translatorFor(game)(key)));

// { path: (game, query) => page }. Features add pages with `addPages({ '/path.html': (textOf, game, query) => [title,
// text] })`.
const pages = {};
function addPages(added) {
  for (const [path, site] of Object.entries(added))
    pages[path] = (game, query) => htmlPage(game, ...site(translatorFor(game), game, query));
}
// Pages with a form: { path: (game, fields) => page }; `fields` is missing when the page is opened
const forms = {};

addPages({
  '/terms/terms.html': say => [say('terms_of_service'), say('page_terms')],
  '/terms/privacy.html': say => [say('privacy_policy'), say('page_privacy')],
  '/recaptcha.html': say => [say('captcha_title'), say('page_human')],
});

module.exports = { htmlPage, pages, addPages, forms, translatorFor, notSavedPage };
