'use strict';
// What the player is told on entering the kingdom, and what it is called.
const { refuse } = require('../refuse');
const { expectVisitors } = require('../marshal');

module.exports = {
  '/kingdom/enter'({ kingdom, game }) {
    kingdom.user.agree = true;
    if (!kingdom.expecting) expectVisitors(kingdom);
    kingdom.expecting = true;
    return { kingdom: kingdom.record(), networks: game.networks(), ct: 'KR', blockIds: kingdom.blocked };
  },

  '/kingdom/tutorial/finish'({ kingdom, ask }) {
    kingdom.tutorials = kingdom.tutorials.filter(code => code !== ask.code);
    return {};
  },

  '/kingdom/profile/change/name'({ kingdom, ask }) {
    const name = String(ask.name || '').trim();
    if (name.length < 2 || name.length > 20) throw refuse('name_length');
    kingdom.name = name;
    kingdom.world.refresh(kingdom);
    return { profile: { name, faceCode: kingdom.faceCode } };
  },

  '/kingdom/profile/change/face'({ kingdom, ask, game }) {
    kingdom.faceCode = Number(ask.faceCode) || 0;
    if (ask.image) game.faces.set(kingdom._id, Buffer.from(String(ask.image), 'base64'));
    return { profile: { name: kingdom.name, faceCode: kingdom.faceCode } };
  },

  '/kingdom/block'({ kingdom, ask }) {
    const id = String(ask.targetKingdomId || ask.kingdomId || ''),
      isBlock = !kingdom.blocked.includes(id);
    kingdom.blocked = isBlock ? [...kingdom.blocked, id] : kingdom.blocked.filter(other => other !== id);
    return { targetKingdomId: id, isBlock };
  },

  // Nobody has founded an alliance here yet.
  '/alliance/recommend'() { throw refuse('no_alliance'); },
};
