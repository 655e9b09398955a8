'use strict';
// Who a lord is: his profile, his place among the others, his settings and his account.
const { find, R } = require('../state/tables');
const { tell } = require('../state/news');
const { refuse } = require('../services/refuse');
const vigor = require('./action_points');

const SEAL = 10104030;
const NEW_NAME = 100; // crystals, without a seal
const BEST = 100; // places that are shown
const PICTURES = 13;
const COLLECTION = 1e6;
const FACES = `0x${'1'.padStart(40, '0')}`;
const ANY = 1000; // a collection whose address the player types
const AVATARS = 5; // in everybody's wallet

// Names that look alike, or like nothing, would hide who somebody is.
const INVISIBLE = /[\p{C}\p{Default_Ignorable_Code_Point}\u2800]|(?! )\p{Z}/u;

const COUPONS = {
  WELCOME: [
    [R.crystal, 100],
    [10103002, 5],
    [10104010, 2],
  ],
};

function profile({ world }, person) {
  const { kill, medal, lord } = person;
  return { ...world.brief(person), kill, medal, lord };
}
const mine = kingdom => ({
  profile: {
    ...profile(kingdom, kingdom),
    actionPoint: kingdom.actionPoint,
    dragoActionPoint: vigor.dragons(kingdom),
  },
});

function other({ world }, id) {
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
  const deed = name => person.deeds?.[name] || 0;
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

// --- rankings: their types, and what counts

const gathered = ({ deeds, power }) => (deeds ? deeds.gather || 0 : power * 3);
const sum =
  value =>
  ({ members }) =>
    members.reduce((all, member) => all + value(member), 0);
const ALLIANCES = { 1: sum(({ power }) => power), 2: sum(({ kill }) => kill) };
const KINGDOMS = { 3: ({ power }) => power, 4: ({ kill }) => kill, 5: ({ level }) => level, 6: gathered };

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

// --- the account

function leaveForGood(session, game) {
  const { user } = session;
  const { kingdom } = user;
  const { world } = kingdom;
  kingdom.land.marshal.disband(kingdom);
  if (kingdom.bf.status) kingdom.land.world.leave(kingdom, true); // from a war
  world.leave(kingdom);
  tell('emigrates', kingdom, world);
  world.land.remove(`fo-${kingdom._id}`);
  game.forget(kingdom);
  game.kingdoms.delete(kingdom._id);
  game.sessions.delete(session.token);
  Object.assign(user, { userKey: null, session: null }); // whoever comes with this login begins anew
}

module.exports = {
  '/kingdom/profile/my': ({ kingdom }) => mine(kingdom),
  '/kingdom/profile/other': ({ kingdom, ask }) => ({
    profile: profile(kingdom, other(kingdom, ask.kingdomId)),
    isBlock: kingdom.blocked.includes(ask.kingdomId),
  }),

  '/kingdom/profile/change/name'({ kingdom, ask }) {
    const name = ask.name.trim();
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
    if (costs && kingdom.count(SEAL)) kingdom.give(SEAL, -1);
    else if (costs) kingdom.spend(NEW_NAME);
    kingdom.name = name;
    kingdom.world.refresh(kingdom);
    return mine(kingdom);
  },

  '/kingdom/profile/change/face'({ kingdom, ask, game }) {
    const { faceCode } = ask;
    const photo = Buffer.from(ask.image || '', 'base64');
    const isPhoto = photo.subarray(0, 2).toString('hex') === 'ffd8';
    const known = (faceCode > 0 && faceCode <= PICTURES) || (faceCode > COLLECTION && kingdom.user.publicKey);
    if (!(faceCode ? known : isPhoto || game.faces.has(kingdom._id))) throw refuse('cant_find');
    if (isPhoto) game.faces.set(kingdom._id, photo);
    kingdom.faceCode = faceCode;
    for (const one of kingdom.world.allianceOf(kingdom)?.members || []) one.grown?.(); // portraits of its collection count
    return mine(kingdom);
  },

  '/kingdom/profile/my/history': ({ kingdom }) => ({ history: history(kingdom) }),
  '/kingdom/profile/other/history'({ kingdom, ask }) {
    const {
      power: { total },
      stats,
    } = history(other(kingdom, ask.kingdomId));
    return { history: { power: { total }, stats } };
  },

  '/kingdom/profile/ranking/dashboard': ({ kingdom }) => ({
    rankings: [1, 2, 3, 4, 5, 6].map(type => ({ type, data: ranking(kingdom, type).slice(0, 1) })),
  }),
  '/kingdom/profile/ranking'({ kingdom, ask }) {
    const lines = ranking(kingdom, ask.type);
    const isMine = ({ _id }) => [kingdom._id, kingdom.allianceId].includes(_id);
    const nobody = { name: kingdom.name, _id: kingdom._id, faceCode: kingdom.faceCode, value: 0, ranking: 0 };
    return {
      rankings: lines.slice(0, BEST).map(line => ({ ...line, isMine: isMine(line) })),
      my: { ...(lines.find(isMine) || nobody), isMine: true },
    };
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

  '/kingdom/option/get': ({ kingdom }) => ({
    option: (kingdom.option ||= { push: 1, push_war: 1, gift: 1 }),
  }),
  '/kingdom/option/set'({ kingdom, ask: { push, push_war, gift } }) {
    kingdom.option = { push: Number(push), push_war: Number(push_war), gift: Number(gift) };
    return {};
  },

  '/kingdom/coupon/claim'({ kingdom, ask }) {
    const coupon = ask.coupon.trim().toUpperCase();
    const used = (kingdom.coupons ||= new Set());
    if (!Object.hasOwn(COUPONS, coupon)) throw refuse('invalid_coupon');
    if (used.has(coupon)) throw refuse('used_coupon');
    used.add(coupon);
    for (const [code, amount] of COUPONS[coupon]) kingdom.give(code, amount);
    return {};
  },

  // From now on the account opens with this login.
  '/auth/link'({ session, ask, game }) {
    if (!session) throw refuse('no_auth');
    const { user } = session;
    const [authType, userKey] = [ask.authType, ask.token].map(text => String(text || ''));
    if (!authType || !userKey || ['guest', 'email'].includes(authType)) throw refuse('token_fail');
    if (![undefined, user].includes(game.findUser(authType, userKey))) throw refuse('duplicated_userKey');
    Object.assign(user, { authType, userKey });
    game.secure();
    return { user: game.account(user) };
  },

  '/auth/delete'({ session, game }) {
    if (!session) throw refuse('no_auth');
    leaveForGood(session, game);
    game.secure();
    return {};
  },
};
