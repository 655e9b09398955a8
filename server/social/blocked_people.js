'use strict';
// Whom a player blocks: he reads and hears no more of them, until he lets them speak again.
const { on } = require('../state/events');
const { remind: remindOfMail } = require('./mail_box');

on({
  kingdomCreated(kingdom) {
    kingdom.blocked = [];
  },
});

module.exports = {
  '/kingdom/block'({ kingdom, ask }) {
    const { targetKingdomId: id } = ask;
    const isBlock = !kingdom.blocked.includes(id);
    kingdom.blocked = isBlock ? [...kingdom.blocked, id] : kingdom.blocked.filter(other => other !== id);
    remindOfMail(kingdom);
    return { targetKingdomId: id, isBlock };
  },
};
