'use strict';
const { AllowType } = require('../content/codes');

const newAlliance = (
  { game, id },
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
  worldId: id,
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
