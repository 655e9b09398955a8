'use strict';
// Alliances: finding one, founding and leaving it. The world's record says who is in which alliance.
const { AbilityCode, AllowType, MemberRank, AbilityType } = require('../content/codes');
const { on } = require('../state/news');
const { lastSeen, isOnline } = require('../state/last_seen');
const { RANKS, own, tellMembers } = require('../state/membership');
const { refuse } = require('../services/refuse');

const PAGE = 50; // more than a world usually has: lists of them show their end at once

const named = ({ world }, id) => {
  const alliance = world.alliances.get(id);
  if (!alliance) throw refuse('cant_find');
  return alliance;
};
// Wars lead alliances of all worlds together: whoever meets one may look at it.
const known = ({ game, world }, id) =>
  named({ world: [...game.worlds.values()].find(({ alliances }) => alliances.get(id)) || world }, id);
// Whether this alliance has invited him, wherever the letter is
const isWelcome = ({ invitedBy = [] }, { _id }) => invitedBy.includes(_id);

// A member as lists show him
const member = game => person => {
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

const BADGES = {
  tag: [/^[a-zA-Z0-9!@#$%&*?]{4}$/, 'invalid_tag', 'duplicated_tag'],
  name: [/^[a-zA-Z0-9!@#$%&*?]{5,20}$/, 'invalid_name', 'duplicated_name'],
};
// Whether an alliance can have this tag or name, which no other one bears: small letters or capitals are the same
function mayBear(kind, text, others) {
  const [form, invalid, duplicated] = BADGES[kind];
  if (!form.test(text)) throw refuse(invalid);
  const plain = text.toLowerCase();
  if (others.some(other => other[kind].toLowerCase() === plain)) throw refuse(duplicated);
}

// Somebody brings his portrait of the collection, or takes it along.
const recountPortraits = ({ members, nftIndex }) => {
  if (nftIndex) for (const one of members) one.grown?.();
};

on({
  joined: (person, world) => recountPortraits(world.allianceOf(person)),
  left: (person, alliance) => recountPortraits(alliance),
  // Members who show a portrait of the collection that their alliance has chosen make all stronger.
  boosts(kingdom) {
    const { world } = kingdom;
    const alliance = world.allianceOf(kingdom);
    const portraits = alliance ? world.portraits(alliance) : 0;
    return portraits ? [[AbilityCode.troops_attack, AbilityType.multi, portraits / 100]] : [];
  },
  moved({ occupied: { id: _id } }, { world }) {
    const alliance = world.allianceOf(world.person(_id));
    if (alliance) tellMembers(alliance, '/alliance/member/move', { _id });
  },
});

module.exports = {
  mayBear,
  member,
  named,
  isWelcome,
  '/alliance/search'({ kingdom, ask }) {
    // Of a name or tag, or of both as screens show them. They have no spaces, but phones write some.
    const word = (ask.keyword || '').replace(/\s/g, '').toLowerCase();
    // A player without an alliance sees those first that have invited him, and then all that take him at once. Of
    // these, and of all others, the strongest stand first.
    const open = alliance =>
      !kingdom.allianceId &&
      (isWelcome(kingdom, alliance) ? 2 : Number(alliance.allowType === AllowType.always));
    const found = [...kingdom.world.alliances.values()]
      .filter(({ name, tag }) => `${name} ${tag} [${tag}]${name}`.toLowerCase().includes(word))
      .map(alliance => [open(alliance), kingdom.world.record(alliance)])
      .sort(([a, one], [b, other]) => b - a || other.power - one.power)
      .map(([, record]) => record);
    const page = Math.max(1, ask.page || 1);
    return { alliances: found.slice((page - 1) * PAGE, page * PAGE) };
  },

  '/alliance/info': ({ kingdom, ask }) => ({
    alliance: kingdom.world.record(known(kingdom, ask.allianceId)),
  }),

  '/alliance/members/list'({ kingdom, ask }) {
    const { members } = ask.allianceId ? known(kingdom, ask.allianceId) : own(kingdom);
    return {
      members: RANKS.map(rank => ({
        _id: rank,
        members: members.filter(one => one.rank === rank).map(member(kingdom.game)),
      })),
    };
  },

  '/alliance/create'({ kingdom, ask, game }) {
    const { world } = kingdom;
    const { tag, name, desc, flag = {}, langCode, nftIndex, option = {} } = ask;
    if (world.allianceOf(kingdom)) throw refuse('already_joined');
    const others = [...world.alliances.values()];
    for (const [kind, text] of Object.entries({ tag, name })) mayBear(kind, text, others);
    const { backShape = 1, patternShape = 1, allowType = option.allowType || AllowType.always } = flag;
    const alliance = world.record(
      world.found(kingdom, {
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
    const alliance = !kingdom.game.isQuiet && kingdom.world.openAlliance(kingdom);
    return alliance ? { alliance: kingdom.world.record(alliance) } : {};
  },

  '/alliance/member/fo'({ kingdom: { world }, ask, game }) {
    const person = world.person(ask.targetId);
    const home = person && world.home(person);
    if (!home) throw refuse('cant_find');
    return { fo: game.world(home[0]).land.object(`fo-${person._id}`) };
  },

  '/alliance/leave'({ kingdom }) {
    const { members } = own(kingdom);
    if (kingdom.rank === MemberRank.rank_leader && members.length > 1) throw refuse('leader_cannot_leave');
    kingdom.world.leave(kingdom);
    return {};
  },
};
