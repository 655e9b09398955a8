'use strict';
// Blocked people: a player sees none of their mails and messages until he unblocks them.
const { on } = require('../state/events');
const { updateDots: updateMailDots } = require('./mail_box');

on({
  initKingdom(kingdom) {
    kingdom.blocked = [];
  },
});

module.exports = {
  '/kingdom/block'({ kingdom, ask }) {
    const { targetKingdomId: id } = ask;
    const isBlock = !kingdom.blocked.includes(id);
    kingdom.blocked = isBlock ? [...kingdom.blocked, id] : kingdom.blocked.filter(other => other !== id);
    updateMailDots(kingdom);
    return { targetKingdomId: id, isBlock };
  },
};
