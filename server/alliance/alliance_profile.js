'use strict';
// How an alliance presents itself: its leader changes name, tag and flag, his officers the rest.
const { isDeepStrictEqual } = require('util');
const { MemberRank, AllowType } = require('../content/codes');
const { refuse } = require('../services/refuse');
const { leads, tellMembers } = require('../state/membership');
const { requireFreeName } = require('./alliances');

const PRICE = 100; // crystals for another name, tag or flag

const others = ({ world }, alliance) => [...world.alliances.values()].filter(other => other !== alliance);
const isPicture = bytes => bytes.subarray(1, 4).toString() === 'PNG';

// Members and the land show the alliance as it is now.
function present(kingdom, alliance, changed) {
  const { world } = kingdom;
  Object.assign(alliance, changed);
  world.hoist(alliance);
  const record = world.record(alliance);
  tellMembers(alliance, '/alliance/change', record, kingdom);
  return { alliance: record };
}

module.exports = {
  // Only what has really changed costs crystals.
  '/alliance/change/tag'({ kingdom, ask: { tag } }) {
    const alliance = leads(kingdom, MemberRank.rank_leader);
    requireFreeName('tag', tag, others(kingdom, alliance));
    if (tag !== alliance.tag) kingdom.spend(PRICE);
    return present(kingdom, alliance, { tag });
  },
  '/alliance/change/name'({ kingdom, ask: { name } }) {
    const alliance = leads(kingdom, MemberRank.rank_leader);
    requireFreeName('name', name, others(kingdom, alliance));
    if (name !== alliance.name) kingdom.spend(PRICE);
    return present(kingdom, alliance, { name });
  },
  '/alliance/change/flag'({ kingdom, ask: { backShape, patternShape, image } }) {
    const alliance = leads(kingdom, MemberRank.rank_leader);
    const flag = { backShape, patternShape };
    if (image || !isDeepStrictEqual(flag, alliance.flag)) kingdom.spend(PRICE);
    const picture = Buffer.from(image || '', 'base64');
    if (isPicture(picture)) kingdom.game.flags.set(alliance._id, picture);
    return present(kingdom, alliance, { flag });
  },

  '/alliance/change/desc': ({ kingdom, ask }) => present(kingdom, leads(kingdom), { description: ask.desc }),
  '/alliance/change/language': ({ kingdom, ask }) =>
    present(kingdom, leads(kingdom), { langCode: ask.language }),
  '/alliance/change/allowType': ({ kingdom, ask }) =>
    present(kingdom, leads(kingdom), {
      allowType: ask.allowType === AllowType.request ? AllowType.request : AllowType.always,
    }),
  // Members who show a portrait of this collection make all of them stronger.
  '/alliance/change/nft'({ kingdom, ask }) {
    const alliance = leads(kingdom);
    const said = present(kingdom, alliance, { nftIndex: ask.nftIndex });
    for (const one of alliance.members) one.refreshStats?.();
    return said;
  },

  '/alliance/destroy'({ kingdom }) {
    if (leads(kingdom, MemberRank.rank_leader).members.length > 1) throw refuse('not_alliance_empty');
    kingdom.world.leave(kingdom);
    return {};
  },
};
