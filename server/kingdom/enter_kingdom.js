'use strict';
// What the player is told on entering the kingdom.
const { remind: remindOfMail } = require('../social/mail_box');
const { tell } = require('../state/news');

module.exports = {
  '/kingdom/enter'({ kingdom, game }) {
    kingdom.user.agree = true;
    tell('enters', kingdom);
    return { kingdom: kingdom.record(), networks: game.networks(), ct: 'KR', blockIds: kingdom.blocked };
  },

  '/kingdom/block'({ kingdom, ask }) {
    const { targetKingdomId: id } = ask;
    const isBlock = !kingdom.blocked.includes(id);
    kingdom.blocked = isBlock ? [...kingdom.blocked, id] : kingdom.blocked.filter(other => other !== id);
    remindOfMail(kingdom);
    return { targetKingdomId: id, isBlock };
  },

  // Whoever runs the server reads what players wish for.
  '/kingdom/suggest'({ kingdom, ask, game }) {
    game.say(`${kingdom.name} suggests: ${ask.content}`);
    return {};
  },
  '/kingdom/review': () => ({}),
};
