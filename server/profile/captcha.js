'use strict';
// Is a person playing?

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
