'use strict';
// Who is best in the world: alliances and lords, by what each ranking counts.
const { ProfileRankingType } = require('../content/codes');
const { refuse } = require('../services/refuse');

const BEST = 100; // places that are shown

const gathered = person => (person.isNeighbour ? person.gathered : person.actionCounts.gather || 0);
const sum =
  value =>
  ({ members }) =>
    members.reduce((all, member) => all + value(member), 0);
// By the types of rankings
const ALLIANCES = {
  [ProfileRankingType.alliance_power]: sum(({ power }) => power),
  [ProfileRankingType.alliance_kill]: sum(({ kill }) => kill),
};
const KINGDOMS = {
  [ProfileRankingType.kingdom_power]: ({ power }) => power,
  [ProfileRankingType.kingdom_kill]: ({ kill }) => kill,
  [ProfileRankingType.kingdom_level]: ({ level }) => level,
  [ProfileRankingType.kingdom_gathering]: gathered,
};

function ranking({ world }, type) {
  const value = ALLIANCES[type] || KINGDOMS[type];
  if (!value) throw refuse('cant_find');
  const show =
    type in ALLIANCES
      ? ({ _id, name, tag, flag }) => ({ _id, name, tag, flag })
      : person => {
          const alliance = world.allianceOf(person);
          return {
            _id: person._id,
            name: person.name,
            faceCode: person.faceCode,
            ...(alliance ? { tag: alliance.tag } : {}),
          };
        };
  const all = type in ALLIANCES ? [...world.alliances.values()] : world.people();
  return all
    .map(one => ({ ...show(one), value: value(one) }))
    .sort((a, b) => b.value - a.value)
    .map((line, i) => ({ ...line, ranking: i + 1 }));
}

module.exports = {
  gathered,

  '/kingdom/profile/ranking/dashboard': ({ kingdom }) => ({
    rankings: Object.values(ProfileRankingType).map(type => ({
      type,
      data: ranking(kingdom, type).slice(0, 1),
    })),
  }),
  '/kingdom/profile/ranking'({ kingdom, ask }) {
    const lines = ranking(kingdom, ask.type);
    const isMine = ({ _id }) => [kingdom._id, kingdom.allianceId].includes(_id);
    const my = lines.find(isMine); // not among alliances, if he is in none
    return {
      rankings: lines.slice(0, BEST).map(line => ({ ...line, isMine: isMine(line) })),
      ...(my && { my: { ...my, isMine: true } }),
    };
  },
};
