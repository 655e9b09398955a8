'use strict';
// Requests that change an alliance's profile. Only its leader can change name, tag and flag.
const { isDeepStrictEqual } = require('util');
const { MemberRank, AllowType } = require('../content/codes');
const { refuse } = require('../services/refuse');
const { requireAllianceWithRank, pushToMembers } = require('../state/membership');
const { requireValidFreeName } = require('./alliances');

const CHANGE_PRICE = 100; // in crystals, for a new name, tag or flag

const otherAlliances = ({ world }, alliance) =>
  [...world.alliances.values()].filter(other => other !== alliance);
const isPng = bytes => bytes.subarray(1, 4).toString() === 'PNG';

// Changes members of the alliance's record, and updates the map and the other players in the alliance.
function changeProfile(kingdom, alliance, changed) {
  const { world } = kingdom;
  Object.assign(alliance, changed);
  world.updateAllianceOnMap(alliance);
  const record = world.allianceRecord(alliance);
  pushToMembers(alliance, '/alliance/change', record, kingdom);
  return { alliance: record };
}

module.exports = {
  // Crystals are only taken for a real change.
  '/alliance/change/tag'({ kingdom, ask: { tag } }) {
    const alliance = requireAllianceWithRank(kingdom, MemberRank.rank_leader);
    requireValidFreeName('tag', tag, otherAlliances(kingdom, alliance));
    if (tag !== alliance.tag) kingdom.spend(CHANGE_PRICE);
    return changeProfile(kingdom, alliance, { tag });
  },
  '/alliance/change/name'({ kingdom, ask: { name } }) {
    const alliance = requireAllianceWithRank(kingdom, MemberRank.rank_leader);
    requireValidFreeName('name', name, otherAlliances(kingdom, alliance));
    if (name !== alliance.name) kingdom.spend(CHANGE_PRICE);
    return changeProfile(kingdom, alliance, { name });
  },
  '/alliance/change/flag'({ kingdom, ask: { backShape, patternShape, image } }) {
    const alliance = requireAllianceWithRank(kingdom, MemberRank.rank_leader);
    const flag = { backShape, patternShape };
    if (image || !isDeepStrictEqual(flag, alliance.flag)) kingdom.spend(CHANGE_PRICE);
    const picture = Buffer.from(image || '', 'base64');
    if (isPng(picture)) kingdom.game.flags.set(alliance._id, picture);
    return changeProfile(kingdom, alliance, { flag });
  },

  '/alliance/change/desc': ({ kingdom, ask }) =>
    changeProfile(kingdom, requireAllianceWithRank(kingdom), { description: ask.desc }),
  '/alliance/change/language': ({ kingdom, ask }) =>
    changeProfile(kingdom, requireAllianceWithRank(kingdom), { langCode: ask.language }),
  '/alliance/change/allowType': ({ kingdom, ask }) =>
    changeProfile(kingdom, requireAllianceWithRank(kingdom), {
      allowType: ask.allowType === AllowType.request ? AllowType.request : AllowType.always,
    }),
  // The bonus for portraits of this collection changes for all members.
  '/alliance/change/nft'({ kingdom, ask }) {
    const alliance = requireAllianceWithRank(kingdom);
    const reply = changeProfile(kingdom, alliance, { nftIndex: ask.nftIndex });
    for (const one of alliance.members) one.refreshStats?.();
    return reply;
  },

  '/alliance/destroy'({ kingdom }) {
    if (requireAllianceWithRank(kingdom, MemberRank.rank_leader).members.length > 1)
      throw refuse('not_alliance_empty');
    kingdom.world.leaveAlliance(kingdom);
    return {};
  },
};
