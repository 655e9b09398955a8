'use strict';
// Requests to search for, found and leave alliances, and to list their members. The world itself stores the
// membership (`joinAlliance` and `leaveAlliance` of World).
const { AbilityCode, AllowType, MemberRank, AbilityType } = require('../content/codes');
const { on } = require('../state/events');
const { lastSeen, isOnline } = require('../state/last_seen');
const { RANKS, requireAlliance, pushToMembers } = require('../state/membership');
const { refuse } = require('../services/refuse');

const PAGE_SIZE = 50; // More than a world usually has, so that clients need no second page

const requireAllianceById = ({ world }, id) => {
  const alliance = world.alliances.get(id);
  if (!alliance) throw refuse('cant_find');
  return alliance;
};
// Finds alliances of all worlds, since members meet in wars.
const requireAllianceAnywhere = ({ game, world }, id) =>
  requireAllianceById(
    { world: [...game.worlds.values()].find(({ alliances }) => alliances.get(id)) || world },
    id,
  );
// Whether the alliance has invited this person. The invitation stays valid when its letter is deleted.
const isInvited = ({ invitedBy = [] }, { _id }) => invitedBy.includes(_id);

const memberRecord = (game, person) => {
  const { _id, name, power, rank, faceCode, medal } = person;
  return {
    kingdomId: _id,
    name,
    power,
    rank,
    faceCode,
    lastLogined: new Date(lastSeen(game, person)).toISOString(),
    medal,
    logined: isOnline(game, person),
  };
};

const NAME_RULES = {
  tag: [/^[a-zA-Z0-9!@#$%&*?]{4}$/, 'invalid_tag', 'duplicated_tag'],
  name: [/^[a-zA-Z0-9!@#$%&*?]{5,20}$/, 'invalid_name', 'duplicated_name'],
};
// Refuses a malformed tag or name, and one that another alliance has. Upper and lower case count as equal.
function requireValidFreeName(kind, text, others) {
  const [form, invalid, duplicated] = NAME_RULES[kind];
  if (!form.test(text)) throw refuse(invalid);
  const plain = text.toLowerCase();
  if (others.some(other => other[kind].toLowerCase() === plain)) throw refuse(duplicated);
}

// The bonus for matching portraits depends on the members.
const refreshMembersPortraitBonus = ({ members, nftIndex }) => {
  if (nftIndex) for (const one of members) one.refreshStats?.();
};
const refreshMembersPortraitBonusAfterJoining = (person, world) =>
  refreshMembersPortraitBonus(world.allianceOf(person));
const refreshMembersPortraitBonusAfterLeaving = (_, alliance) => refreshMembersPortraitBonus(alliance);

// Each member with a portrait of the alliance's chosen collection adds one percent to the attack of all.
function bonusForMemberPortraits(kingdom) {
  const { world } = kingdom;
  const alliance = world.allianceOf(kingdom);
  const portraits = alliance ? world.countCollectionPortraits(alliance) : 0;
  return portraits ? [[AbilityCode.troops_attack, AbilityType.multi, portraits / 100]] : [];
}

function pushCastleMoveToMembers({ occupied: { id: _id } }, { world }) {
  const alliance = world.allianceOf(world.findPersonInAnyWorld(_id));
  if (alliance) pushToMembers(alliance, '/alliance/member/move', { _id });
}

on({
  allianceJoined: refreshMembersPortraitBonusAfterJoining,
  allianceLeft: refreshMembersPortraitBonusAfterLeaving,
  boosts: bonusForMemberPortraits,
  castleMoved: pushCastleMoveToMembers,
});

module.exports = {
  requireValidFreeName,
  memberRecord,
  requireAllianceById,
  isInvited,
  '/alliance/search'({ kingdom, ask }) {
    // The keyword may be a name, a tag or both as in `[tag]name`. Phones insert spaces, which names never
    // have.
    const keyword = (ask.keyword || '').replace(/\s/g, '').toLowerCase();
    // For players without an alliance, sorts alliances that invited them first, then those open to all.
    // Within each group, and for members, sorts by power.
    const priority = alliance =>
      !kingdom.allianceId &&
      (isInvited(kingdom, alliance) ? 2 : Number(alliance.allowType === AllowType.always));
    const found = [...kingdom.world.alliances.values()]
      .filter(({ name, tag }) => `${name} ${tag} [${tag}]${name}`.toLowerCase().includes(keyword))
      .map(alliance => [priority(alliance), kingdom.world.allianceRecord(alliance)])
      .sort(([a, one], [b, other]) => b - a || other.power - one.power)
      .map(([, record]) => record);
    const page = Math.max(1, ask.page || 1);
    return { alliances: found.slice((page - 1) * PAGE_SIZE, page * PAGE_SIZE) };
  },

  '/alliance/info': ({ kingdom, ask }) => ({
    alliance: kingdom.world.allianceRecord(requireAllianceAnywhere(kingdom, ask.allianceId)),
  }),

  '/alliance/members/list'({ kingdom, ask }) {
    const { members } = ask.allianceId
      ? requireAllianceAnywhere(kingdom, ask.allianceId)
      : requireAlliance(kingdom);
    return {
      members: RANKS.map(rank => ({
        _id: rank,
        members: members.filter(one => one.rank === rank).map(one => memberRecord(kingdom.game, one)),
      })),
    };
  },

  '/alliance/create'({ kingdom, ask, game }) {
    const { world } = kingdom;
    const { tag, name, desc, flag = {}, langCode, nftIndex, option = {} } = ask;
    if (world.allianceOf(kingdom)) throw refuse('already_joined');
    const others = [...world.alliances.values()];
    for (const [kind, text] of Object.entries({ tag, name })) requireValidFreeName(kind, text, others);
    const { backShape = 1, patternShape = 1, allowType = option.allowType || AllowType.always } = flag;
    const alliance = world.allianceRecord(
      world.createAlliance(kingdom, {
        tag,
        name,
        description: desc,
        flag: { backShape, patternShape },
        langCode,
        allowType,
        nftIndex,
      }),
    );
    for (const other of game.kingdoms.values())
      if (other !== kingdom && other.world === world) other.push('/alliance/new', alliance);
    return { alliance };
  },

  '/alliance/recommend'({ kingdom }) {
    const alliance = !kingdom.game.isQuiet && kingdom.world.findOpenAlliance(kingdom);
    return alliance ? { alliance: kingdom.world.allianceRecord(alliance) } : {};
  },

  '/alliance/member/fo'({ kingdom: { world }, ask, game }) {
    const person = world.findPersonInAnyWorld(ask.targetId);
    const home = person && world.ensureMapAndGetCastleLoc(person);
    if (!home) throw refuse('cant_find');
    return { fo: game.world(home[0]).land.object(`fo-${person._id}`) };
  },

  '/alliance/leave'({ kingdom }) {
    const { members } = requireAlliance(kingdom);
    if (kingdom.rank === MemberRank.rank_leader && members.length > 1) throw refuse('leader_cannot_leave');
    kingdom.world.leaveAlliance(kingdom);
    return {};
  },
};
