'use strict';
// Profiles: name, portrait and statistics of a person.
const { ItemCode } = require('../content/codes');
const { findRow } = require('../state/tables');
const { plainName } = require('../services/names');
const { refuse } = require('../services/refuse');
const { pushToMembers } = require('../state/membership');
const actionPoints = require('./action_points');
const { gatheredAmount } = require('./rankings');

const RENAME_PRICE = 100; // price in crystals, without an item for it
const PORTRAIT_COUNT = 13;
const COLLECTION = 1e6;
const FACES_ADDRESS = `0x${'1'.padStart(40, '0')}`;
const CUSTOM_INDEX = 1000; // index of the collection whose address the player types
const AVATAR_COUNT = 5; // portraits in each wallet

// Invisible characters, which would make two names look alike
const INVISIBLE = /(?!\u200c)[\p{C}\p{Default_Ignorable_Code_Point}\u2800]|(?! )\p{Z}/u;

function profileRecord({ world }, person) {
  const { kill, medal, lord } = person;
  return { ...world.personSummary(person), kill, medal, lord };
}
const ownProfile = kingdom => ({
  profile: {
    ...profileRecord(kingdom, kingdom),
    actionPoint: kingdom.actionPoint,
    dragoActionPoint: actionPoints.accrueAndGetDragonState(kingdom),
  },
});

function requirePersonInAnyWorld({ world }, id) {
  const person = world.findPersonInAnyWorld(String(id));
  if (!person) throw refuse('no_from_kingdom');
  return person;
}

const sumPowerAtLevels = (things, table) =>
  things
    .filter(({ level }) => level)
    .reduce((sum, { code, level }) => sum + (findRow(table, code, level).power || 0), 0);

function statistics(person) {
  const { power: total, kill, isNeighbour, level } = person;
  const timesDone = name => person.actionCounts?.[name] || 0;
  if (isNeighbour)
    return {
      power: { total },
      stats: {
        battle: { victory: level * 3, defeated: level, kill, death: Math.round(kill / 3) },
        economy: { gathering: gatheredAmount(person) },
      },
    };
  const building = sumPowerAtLevels(person.buildings, 'building');
  const research = sumPowerAtLevels(person.researches, 'research');
  return {
    power: { building, research, troops: total - building - research, total },
    stats: {
      battle: {
        victory: timesDone('victory') + timesDone('monster'),
        defeated: timesDone('defeat'),
        kill,
        death: timesDone('death'),
      },
      economy: { gathering: gatheredAmount(person) },
    },
  };
}

function pushAllianceToMembers(kingdom) {
  const { world } = kingdom;
  const alliance = world.allianceOf(kingdom);
  if (alliance) pushToMembers(alliance, '/alliance/change', world.allianceRecord(alliance));
}

module.exports = {
  requirePersonInAnyWorld,

  '/kingdom/profile/my': ({ kingdom }) => ownProfile(kingdom),
  '/kingdom/profile/other': ({ kingdom, ask }) => ({
    profile: profileRecord(kingdom, requirePersonInAnyWorld(kingdom, ask.kingdomId)),
    isBlock: kingdom.blocked.includes(ask.kingdomId),
  }),

  '/kingdom/profile/change/name'({ kingdom, ask }) {
    const name = plainName(ask.name);
    if (name.length < 3 || name.length > 15 || /[[\]]/.test(name) || INVISIBLE.test(name))
      throw refuse('invalid_name');
    if (
      kingdom.world
        .playersAndNeighbours()
        .some(person => person !== kingdom && person.name.toLowerCase() === name.toLowerCase())
    )
      throw refuse('duplicated_name');
    // the tutorial asks for the first name, which is free
    const isFirst = kingdom.tutorials.includes('prologue');
    const costs = !isFirst && name !== kingdom.name;
    if (costs && kingdom.count(ItemCode.change_name)) kingdom.give(ItemCode.change_name, -1);
    else if (costs) kingdom.spend(RENAME_PRICE);
    kingdom.name = name;
    kingdom.world.refreshCastle(kingdom);
    pushAllianceToMembers(kingdom);
    return ownProfile(kingdom);
  },

  '/kingdom/profile/change/face'({ kingdom, ask, game }) {
    const { faceCode } = ask;
    const photo = Buffer.from(ask.image || '', 'base64');
    const isPhoto = photo.subarray(0, 2).toString('hex') === 'ffd8';
    const known =
      (faceCode > 0 && faceCode <= PORTRAIT_COUNT) || (faceCode > COLLECTION && kingdom.user.publicKey);
    if (!(faceCode ? known : isPhoto || game.faces.has(kingdom._id))) throw refuse('cant_find');
    if (isPhoto) game.faces.set(kingdom._id, photo);
    kingdom.faceCode = faceCode;
    // portraits of the alliance's collection give a bonus
    for (const one of kingdom.world.allianceOf(kingdom)?.members || []) one.refreshStats?.();
    kingdom.world.refreshCastle(kingdom);
    pushAllianceToMembers(kingdom);
    return ownProfile(kingdom);
  },

  '/kingdom/profile/my/history': ({ kingdom }) => ({ history: statistics(kingdom) }),
  '/kingdom/profile/other/history'({ kingdom, ask }) {
    const {
      power: { total },
      stats,
    } = statistics(requirePersonInAnyWorld(kingdom, ask.kingdomId));
    return { history: { power: { total }, stats } };
  },

  // Portraits from the wallet. Players who know a collection's address can add it.
  '/nft/avatar/project/list': () => ({
    projects: [
      {
        index: 1,
        network: 1,
        address: FACES_ADDRESS,
        name: 'Ostravel Faces',
        code: 'faces',
        type: 1,
        url: '',
      },
      { index: CUSTOM_INDEX, network: 0, address: '', name: '', code: 'any', type: 1, url: '' },
    ],
  }),
  '/nft/avatar/list': ({ kingdom, ask }) => ({
    avatars:
      kingdom.user.publicKey &&
      (ask.index === 1 || (ask.index === CUSTOM_INDEX && ask.contract === FACES_ADDRESS))
        ? Array.from({ length: AVATAR_COUNT }, (_, i) => COLLECTION + i)
        : [],
  }),
};
