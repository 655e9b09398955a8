'use strict';
// Rankings of the alliances and people of a world.
const { ProfileRankingType } = require('../content/codes');
const { refuse } = require('../services/refuse');

const SHOWN_LINES = 100; // lines

const gatheredAmount = person => (person.isNeighbour ? person.gathered : person.actionCounts.gather || 0);
const sumOfMembers = ({ members }, value) => members.reduce((all, member) => all + value(member), 0);
// The value that each type of ranking compares
const ALLIANCES = {
  [ProfileRankingType.alliance_power]: alliance => sumOfMembers(alliance, ({ power }) => power),
  [ProfileRankingType.alliance_kill]: alliance => sumOfMembers(alliance, ({ kill }) => kill),
};
const KINGDOMS = {
  [ProfileRankingType.kingdom_power]: ({ power }) => power,
  [ProfileRankingType.kingdom_kill]: ({ kill }) => kill,
  [ProfileRankingType.kingdom_level]: ({ level }) => level,
  [ProfileRankingType.kingdom_gathering]: gatheredAmount,
};

function rankingLines({ world }, type) {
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
  const all = type in ALLIANCES ? [...world.alliances.values()] : world.playersAndNeighbours();
  return all
    .map(one => ({ ...show(one), value: value(one) }))
    .sort((a, b) => b.value - a.value)
    .map((line, i) => ({ ...line, ranking: i + 1 }));
}

module.exports = {
  gatheredAmount,

  '/kingdom/profile/ranking/dashboard': ({ kingdom }) => ({
    rankings: Object.values(ProfileRankingType).map(type => ({
      type,
      data: rankingLines(kingdom, type).slice(0, 1),
    })),
  }),
  '/kingdom/profile/ranking'({ kingdom, ask }) {
    const lines = rankingLines(kingdom, ask.type);
    const isMyKingdomOrAlliance = ({ _id }) => [kingdom._id, kingdom.allianceId].includes(_id);
    const my = lines.find(isMyKingdomOrAlliance); // undefined in rankings of alliances for players without one
    return {
      rankings: lines.slice(0, SHOWN_LINES).map(line => ({ ...line, isMine: isMyKingdomOrAlliance(line) })),
      ...(my && { my: { ...my, isMine: true } }),
    };
  },
};
