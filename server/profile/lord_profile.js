'use strict';
// Who a lord is: his name, his portrait and what he has done.
const { ItemCode } = require('../content/codes');
const { find } = require('../state/tables');
const { plainName } = require('../services/names');
const { refuse } = require('../services/refuse');
const { tellMembers } = require('../state/membership');
const actionPoints = require('./action_points');
const { gathered } = require('./rankings');

const NEW_NAME = 100; // crystals, without a seal
const PICTURES = 13;
const COLLECTION = 1e6;
const FACES = `0x${'1'.padStart(40, '0')}`;
const ANY = 1000; // a collection whose address the player types
const AVATARS = 5; // in everybody's wallet

// Names that look alike, or like nothing, would hide who somebody is.
const INVISIBLE = /(?!\u200c)[\p{C}\p{Default_Ignorable_Code_Point}\u2800]|(?! )\p{Z}/u;

function profile({ world }, person) {
  const { kill, medal, lord } = person;
  return { ...world.brief(person), kill, medal, lord };
}
const mine = kingdom => ({
  profile: {
    ...profile(kingdom, kingdom),
    actionPoint: kingdom.actionPoint,
    dragoActionPoint: actionPoints.accrueDragonPoints(kingdom),
  },
});

function personOf({ world }, id) {
  const person = world.person(String(id));
  if (!person) throw refuse('no_from_kingdom');
  return person;
}

const powerOf = (rows, table) =>
  rows
    .filter(({ level }) => level)
    .reduce((sum, { code, level }) => sum + (find(table, code, level).power || 0), 0);

function history(person) {
  const { power: total, kill, isNeighbour, level } = person;
  const deed = name => person.actionCounts?.[name] || 0;
  if (isNeighbour)
    return {
      power: { total },
      stats: {
        battle: { victory: level * 3, defeated: level, kill, death: Math.round(kill / 3) },
        economy: { gathering: gathered(person) },
      },
    };
  const building = powerOf(person.buildings, 'building');
  const research = powerOf(person.researches, 'research');
  return {
    power: { building, research, troops: total - building - research, total },
    stats: {
      battle: {
        victory: deed('victory') + deed('monster'),
        defeated: deed('defeat'),
        kill,
        death: deed('death'),
      },
      economy: { gathering: gathered(person) },
    },
  };
}

// Friends who look at their alliance see him as he is now.
function present(kingdom) {
  const { world } = kingdom;
  const alliance = world.allianceOf(kingdom);
  if (alliance) tellMembers(alliance, '/alliance/change', world.record(alliance));
  return mine(kingdom);
}

module.exports = {
  personOf,

  '/kingdom/profile/my': ({ kingdom }) => mine(kingdom),
  '/kingdom/profile/other': ({ kingdom, ask }) => ({
    profile: profile(kingdom, personOf(kingdom, ask.kingdomId)),
    isBlock: kingdom.blocked.includes(ask.kingdomId),
  }),

  '/kingdom/profile/change/name'({ kingdom, ask }) {
    const name = plainName(ask.name);
    if (name.length < 3 || name.length > 15 || /[[\]]/.test(name) || INVISIBLE.test(name))
      throw refuse('invalid_name');
    if (
      kingdom.world
        .people()
        .some(person => person !== kingdom && person.name.toLowerCase() === name.toLowerCase())
    )
      throw refuse('duplicated_name');
    const isFirst = kingdom.tutorials.includes('prologue'); // which asks for it
    const costs = !isFirst && name !== kingdom.name;
    if (costs && kingdom.count(ItemCode.change_name)) kingdom.give(ItemCode.change_name, -1);
    else if (costs) kingdom.spend(NEW_NAME);
    kingdom.name = name;
    kingdom.world.refresh(kingdom);
    return present(kingdom);
  },

  '/kingdom/profile/change/face'({ kingdom, ask, game }) {
    const { faceCode } = ask;
    const photo = Buffer.from(ask.image || '', 'base64');
    const isPhoto = photo.subarray(0, 2).toString('hex') === 'ffd8';
    const known = (faceCode > 0 && faceCode <= PICTURES) || (faceCode > COLLECTION && kingdom.user.publicKey);
    if (!(faceCode ? known : isPhoto || game.faces.has(kingdom._id))) throw refuse('cant_find');
    if (isPhoto) game.faces.set(kingdom._id, photo);
    kingdom.faceCode = faceCode;
    for (const one of kingdom.world.allianceOf(kingdom)?.members || []) one.refreshStats?.(); // portraits of its collection count
    kingdom.world.refresh(kingdom);
    return present(kingdom);
  },

  '/kingdom/profile/my/history': ({ kingdom }) => ({ history: history(kingdom) }),
  '/kingdom/profile/other/history'({ kingdom, ask }) {
    const {
      power: { total },
      stats,
    } = history(personOf(kingdom, ask.kingdomId));
    return { history: { power: { total }, stats } };
  },

  // Pictures from the wallet: one collection, and some of it in everybody's. Players who know the
  // collection's address can add it, too.
  '/nft/avatar/project/list': () => ({
    projects: [
      { index: 1, network: 1, address: FACES, name: 'Ostravel Faces', code: 'faces', type: 1, url: '' },
      { index: ANY, network: 0, address: '', name: '', code: 'any', type: 1, url: '' },
    ],
  }),
  '/nft/avatar/list': ({ kingdom, ask }) => ({
    avatars:
      kingdom.user.publicKey && (ask.index === 1 || (ask.index === ANY && ask.contract === FACES))
        ? Array.from({ length: AVATARS }, (_, i) => COLLECTION + i)
        : [],
  }),
};
