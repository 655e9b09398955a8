'use strict';
// Captchas, and a web page that confirms that a person is playing.
const { addPages } = require('../net/web_pages');

addPages({
  '/identity.html'(say, game, query) {
    game.checked.add(query.get('session'));
    return [say('page_thanks'), say('page_person')];
  },
});

module.exports = {
  '/auth/verisoul'({ session, game }) {
    session.check = `${session.token.slice(0, 8)}-${game.now()}`;
    return { session: session.check };
  },
  '/auth/verisoul/confirm': ({ session, game }) => ({ valid: game.checked.has(session.check) }),

  '/auth/captcha/confirm'({ ask, game }) {
    const valid = Boolean(game.captcha) && ask.value === game.captcha;
    game.captcha = '';
    return { valid };
  },
};
