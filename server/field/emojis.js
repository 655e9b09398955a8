'use strict';
// Emojis that players show for a moment above a place on the map, or above marching troops.
const { refuse } = require('../services/refuse');

const SECONDS = 10;

function emojiWithExpiry({ code }, game) {
  return { code: String(code || ''), expired: new Date(game.now() + SECONDS * 1000).toISOString() };
}

module.exports = {
  '/field/emoji/fo'({ ask, game }) {
    const fo = game.findMapObject(ask.foId);
    if (!fo) throw refuse('not_exist_fo');
    game.world(fo.loc[0]).land.upsert({ ...fo, param: { ...fo.param, emoji: emojiWithExpiry(ask, game) } });
    return {};
  },
  '/field/emoji/mo'({ kingdom, ask, game }) {
    const march = kingdom.land.marches.get(ask.moId);
    if (!march) throw refuse('cant_find');
    march.param = { ...march.param, emoji: emojiWithExpiry(ask, game) };
    kingdom.land.upsertMarch(march);
    return {};
  },
};
