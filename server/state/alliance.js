'use strict';
const { AllowType } = require('../content/codes');

/**
 * An alliance of one world. Its members are kingdoms and neighbours.
 * @typedef {object} Alliance
 * @property {string} _id - state
 * @property {number} worldId - state
 * @property {string} tag - state: short name, shown in brackets before the names of members
 * @property {string} name - state
 * @property {string|Array} description - state: written by the leader, or a text for `localize`
 * @property {string} welcome - alliance: text that new members get by mail
 * @property {{backShape: number, patternShape: number}} flag - state
 * @property {string} langCode - state: language
 * @property {number} allowType - state: AllowType, whether everybody may join
 * @property {number} nftIndex - state: collection of portraits that members show together; 0: none
 * @property {number} level - state
 * @property {number} exp - state: points towards the next level
 * @property {object[]} members - state
 * @property {boolean} isNew - state: founded by a player, not created with the world
 * @property {object} estate - alliance: research, resources and shop
 * @property {object} archive - alliance: history and weekly ranking
 * @property {object} club - alliance: applicants and invited people
 * @property {number} medals - alliance: medals that the leader can give to members
 * @property {object} wars - march: the latest battle of each kind that neighbours have started
 * @property {number} invaded - march: number of the week in which monsters attacked it last
 * @property {boolean} calm - testing: nothing happens in it by itself
 */

const newAlliance = (
  { game, id: worldId },
  {
    tag,
    name,
    description = '',
    flag = { backShape: 1, patternShape: 1 },
    langCode = 'en',
    allowType = AllowType.always,
    nftIndex = 0,
  },
) => ({
  _id: game.newId('alliance'),
  worldId,
  tag,
  name,
  description,
  flag,
  langCode,
  allowType,
  nftIndex,
  level: 1,
  exp: 0,
  members: [],
  isNew: true,
});

module.exports = { newAlliance };
