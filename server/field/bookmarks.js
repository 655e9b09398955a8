'use strict';
// Bookmarks of places on the map.
const { on } = require('../state/events');

on({
  initKingdom(kingdom) {
    kingdom.bookmarks = [];
  },
  kingdomRecordPart: ({ bookmarks }) => ({ bookmarks }),
});

module.exports = {
  '/kingdom/bookmark/add'({ kingdom, ask, game }) {
    const { name, loc, mark } = ask;
    kingdom.bookmarks = [
      ...kingdom.bookmarks.filter(one => String(one.loc) !== String(loc)),
      { _id: game.newId('bookmark'), name, loc, mark },
    ];
    return {};
  },
  '/kingdom/bookmark/remove'({ kingdom, ask }) {
    kingdom.bookmarks = kingdom.bookmarks.filter(({ loc }) => String(loc) !== String(ask.loc));
    return {};
  },
};
