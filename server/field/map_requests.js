'use strict';
// The world map: what one learns about a place, moving one's kingdom, bookmarks, other worlds.
const { tables, abilities, A } = require('../state/tables');
const { on, tell } = require('../state/news');
const { ends } = require('../state/kingdom');
const { KINGDOM, shrineOf } = require('../state/land');
const invasion = require('../march/monster_invasion');
const { isBeast, isField } = require('../state/map_codes');
const { refuse } = require('../services/refuse');
const { LIMITS } = require('../contest/ruler');
const { LEADER } = require('../state/membership');
const wander = require('./random_teleport');
const { call: callWar } = require('../contest/continent_war');

const WORLDS = [1, 2, 3, 4, 5, 6, 7, 8];
const FORTRESS = 20100201;
const VILLAGE = 20600101;
const COUNCIL = 20400101;
const CITADEL = 20800301;
// How a teleport is paid: type 0 and 4 with an item, 1 to 3 with the skill of that level
const STONES = { 0: 10104002, 4: 10104091 };
const [WIND, WIDE] = [10104001, 600];
const TELEPORT = 10008;
const MARK = { home: 0, leader: 1, ally: 2, shrine: 3, council: 4, village: 5, giant: 19, field: 20 };
const GIANT = 20200207;
const SEARCH = { task: 14, ability: A.spying_level, mail: 34, part: 39, found: 8 };
const PASSAGE = 10104129; // the item for a world of one's choice
const PRICE = 5000; // crystals, for moving to another world with a king
const EMOJI_SECONDS = 10;

const isShrine = ({ code }) => code >= 20400101 && code <= 20400401;

// The world that somebody looks at
function worldOf({ game, loc }, ask) {
  const world = game.world(ask.worldId || loc[0]);
  if (!world) throw refuse('cant_find');
  return world;
}

// How the overview of the world marks an object, if at all
function markOf(kingdom, world, fo) {
  const { id, allianceId } = fo.occupied || {};
  if (fo.code === COUNCIL) return MARK.council;
  if (isShrine(fo)) return MARK.shrine;
  if (fo.code === GIANT) return MARK.giant;
  if (id === kingdom._id && fo.code === KINGDOM) return MARK.home;
  if (!kingdom.allianceId || allianceId !== kingdom.allianceId) return undefined;
  if (fo.code === VILLAGE) return MARK.village;
  if (fo.code > 20100106 && fo.code < 20100112) return MARK.field;
  if (fo.code !== KINGDOM) return undefined;
  return world.person(id)?.rank === LEADER ? MARK.leader : MARK.ally;
}

// The nearest fields or monsters that scouts can reach
function scouted({ loc: [, x, y], land }, searchType, distance) {
  const way = ({ loc }) => Math.hypot(loc[1] - x, loc[2] - y);
  const wanted = searchType ? isBeast : fo => isField(fo) && !fo.occupied;
  return [...land.objects.values()]
    .filter(fo => wanted(fo) && way(fo) <= distance)
    .sort((a, b) => b.level - a.level || way(a) - way(b))
    .slice(0, SEARCH.found);
}

ends.set(SEARCH.task, (kingdom, { searchType, level }) => {
  const { distance } = tables.watchtower.find(({ code }) => code === level + 1);
  kingdom.mail(SEARCH.mail, { searchType }, [
    { type: SEARCH.part, objects: scouted(kingdom, searchType, distance) },
  ]);
});

// Whether somebody's alliance holds the cell: around its shrines, and its buildings that are finished. On
// battlefields the land around a citadel belongs to his continent.
function holds({ land, worldId, allianceId }, x, y) {
  const SHRINE = 24;
  const within = (low, high) => x >= low[0] && y >= low[1] && x < high[0] && y < high[1];
  return [...land.objects.values()].some(fo => {
    const [, fx, fy] = fo.loc;
    const { siege, building, info } = fo.param || {};
    const half = Math.floor((info?.territory || 0) / 2);
    if (isShrine(fo))
      return (
        Boolean(allianceId) &&
        siege?._id === allianceId &&
        within([fx - SHRINE, fy - SHRINE], [fx + SHRINE, fy + SHRINE])
      );
    const isOurs =
      fo.code === CITADEL
        ? building.siege?.worldId === worldId
        : Boolean(allianceId) && building?.alliance?._id === allianceId && building.status;
    return isOurs && within([fx - half + 1, fy - half + 1], [fx + half + 1, fy + half + 1]);
  });
}

// Pays for the way, or refuses it.
function payTeleport(kingdom, type, [, x, y]) {
  const { game } = kingdom;
  if (type in STONES) {
    if (type === 0 && kingdom.boost([A.ban_teleport], 0) > 0) throw refuse('teleport_in_banteleport');
    if (!kingdom.count(STONES[type]))
      throw refuse('insufficient_items', { insufficientItems: [{ code: STONES[type], amount: 1 }] });
    const whole = [
      [x, y],
      [x + 1, y],
      [x, y + 1],
      [x + 1, y + 1],
    ];
    if (type === 4 && !whole.every(cell => holds(kingdom, ...cell))) throw refuse('cant_move');
    return () => kingdom.give(STONES[type], -1);
  }
  const own = kingdom.skills.get(TELEPORT);
  const row =
    own && own.level >= type && tables.askill.find(({ code, level }) => code === TELEPORT && level === type);
  if (!row) throw refuse('no_skill');
  if (own.next > game.now()) throw refuse('not_cooltime_skill');
  if (Math.ceil(Math.hypot(x - kingdom.loc[1], y - kingdom.loc[2])) > abilities(row)[0][2])
    throw refuse('cant_move');
  return () => Object.assign(own, { end: game.now(), next: game.now() + (row.cooltime * 1000) / game.fast });
}

// Without a place, the wind decides.
function drift(kingdom) {
  if (!kingdom.count(WIND))
    throw refuse('insufficient_items', { insufficientItems: [{ code: WIND, amount: 1 }] });
  const fo = wander(kingdom, WIDE);
  kingdom.give(WIND, -1);
  return { fo };
}

// The castle leaves one world and appears in another.
function emigrate(kingdom, worldId) {
  const { game, world: old } = kingdom;
  if (kingdom.bf.status) throw refuse('cant_move');
  if (!WORLDS.includes(worldId) || worldId === kingdom.worldId) throw refuse('cant_move');
  if (old.allianceOf(kingdom)) throw refuse('leave_alliance');
  if (kingdom.marches().length) throw refuse('teleport_in_march');
  tell('emigrates', kingdom, old);
  old.land.remove(`fo-${kingdom._id}`, true);
  const { land } = game.world(worldId);
  kingdom.worldId = worldId;
  kingdom.loc = land.freeHome(`fo-${kingdom._id}`);
  return { fo: land.put(land.castle(kingdom), { teleport: true }) };
}

// The most power with which a world's king lets somebody in; 0: any power
const limitOf = ({ reign }) => LIMITS[reign.limit];

function checkMove(kingdom, worldId) {
  if (!WORLDS.includes(worldId)) throw refuse('cant_move');
  const king = kingdom.game.world(worldId).reign.king();
  return {
    limitPower: limitOf(kingdom.game.world(worldId)),
    hasKing: Boolean(king),
    needCrystal: PRICE,
    condition: {
      no_march: ![...kingdom.land.marches.values()].some(({ kingdomId }) => kingdomId === kingdom._id),
      no_alliance: !kingdom.world.allianceOf(kingdom),
      no_wounded: !kingdom.buildings.some(({ param }) => param?.wounded?.length),
      has_crystal: kingdom.crystal >= PRICE,
      limit_time: true,
    },
  };
}

on({
  newKingdom(kingdom) {
    kingdom.bookmarks = [];
  },
  record: ({ bookmarks }) => ({ bookmarks }),
});

module.exports = {
  '/field/fieldobject/info'({ ask, game }) {
    const fo = game.findObject(ask.foId);
    if (!fo) throw refuse('not_exist_fo');
    return { fo };
  },

  '/field/monsterinvade/start'({ kingdom, ask, game }) {
    const fortress = game.findObject(ask.fromId);
    const { difficulty } = ask;
    if (fortress?.code !== FORTRESS) throw refuse('not_exist_fo');
    if (fortress.loc[0] !== kingdom.loc[0]) throw refuse('cant_move');
    if (![1, 2, 3].includes(difficulty)) throw refuse('invalid_amount');
    invasion.open(kingdom, fortress, difficulty);
    return {};
  },

  '/field/teleport'({ kingdom, ask }) {
    const { loc, type = 0 } = ask;
    if (!loc) return drift(kingdom);
    if (loc[0] !== kingdom.loc[0]) throw refuse('cant_move');
    const { land } = kingdom;
    const own = `fo-${kingdom._id}`;
    if (!land.isFree(loc[1], loc[2], KINGDOM, own)) throw refuse('cant_move');
    if (kingdom.marches().length) throw refuse('teleport_in_march');
    payTeleport(kingdom, type, loc)();
    kingdom.loc = loc;
    kingdom.grown(); // on other land
    return { fo: land.put(land.castle(kingdom), { teleport: true }) };
  },

  '/field/worldmap/objects'({ kingdom, ask }) {
    const world = worldOf(kingdom, ask);
    return {
      objects: [
        ...(world.marks?.() || []),
        ...[...world.land.objects.values()].flatMap(fo => {
          const type = markOf(kingdom, world, fo);
          return type === undefined
            ? []
            : [{ type, loc: fo.loc, worldId: world.id, ...(isShrine(fo) ? { shrine: shrineOf(fo) } : {}) }];
        }),
      ],
    };
  },

  '/field/worldmap/shrines'({ kingdom, ask }) {
    const { land, id } = worldOf(kingdom, ask);
    return {
      objects: land.shrines().map(fo => ({
        type: fo.code === COUNCIL ? MARK.council : MARK.shrine,
        loc: fo.loc,
        worldId: id,
        shrine: shrineOf(fo),
      })),
    };
  },

  '/kingdom/bookmark/add'({ kingdom, ask, game }) {
    const { name, loc, mark } = ask;
    kingdom.bookmarks = [
      ...kingdom.bookmarks.filter(one => String(one.loc) !== String(loc)),
      { _id: game.newId('bookmark'), name, loc, mark },
    ];
    return {};
  },
  '/kingdom/bookmark/remove'({ kingdom, ask }) {
    kingdom.bookmarks = kingdom.bookmarks.filter(({ loc }) => String(loc) !== String(ask.loc));
    return {};
  },

  '/field/emoji/fo'({ ask, game }) {
    const fo = game.findObject(ask.foId);
    if (!fo) throw refuse('not_exist_fo');
    game.world(fo.loc[0]).land.put({ ...fo, param: { ...fo.param, emoji: smile(ask, game) } });
    return {};
  },
  '/field/emoji/mo'({ kingdom, ask, game }) {
    const march = kingdom.land.marches.get(ask.moId);
    if (!march) throw refuse('cant_find');
    march.param = { ...march.param, emoji: smile(ask, game) };
    kingdom.land.march(march);
    return {};
  },

  '/kingdom/watchtower/search'({ kingdom, ask }) {
    const { level } = ask;
    const searchType = ask.searchType ? 1 : 0;
    const row = tables.watchtower.find(({ code }) => code === level + 1);
    if (!row || Math.floor(kingdom.boost([SEARCH.ability], 0)) < row.code)
      throw refuse('not_enough_building');
    if (kingdom.busy(SEARCH.task)) throw refuse('full_task', { param: { code: SEARCH.task } });
    return { newTask: kingdom.start(SEARCH.task, row.time * 60, { searchType, level }, []) };
  },

  '/kingdom/world/list'({ kingdom, game }) {
    return {
      worlds: WORLDS.map(worldId => {
        const world = game.world(worldId);
        const king = world.reign.king();
        return {
          worldId,
          current: worldId === kingdom.worldId,
          ...(king ? { king: world.brief(king) } : {}),
          cvc: { tier: 1, next: new Date(callWar(game).nextBegins).toISOString() },
        };
      }),
    };
  },
  '/kingdom/world/change'({ kingdom, ask }) {
    if (!kingdom.count(PASSAGE))
      throw refuse('insufficient_items', { insufficientItems: [{ code: PASSAGE, amount: 1 }] });
    const moved = emigrate(kingdom, ask.worldId);
    kingdom.give(PASSAGE, -1);
    return moved;
  },

  '/kingdom/check/immigration': ({ kingdom, ask }) => checkMove(kingdom, ask.worldId),
  '/kingdom/world/immigration'({ kingdom, ask }) {
    const { hasKing, condition, limitPower } = checkMove(kingdom, ask.worldId);
    if (!hasKing || !Object.values(condition).every(Boolean)) throw refuse('cant_move');
    if (limitPower && kingdom.power > limitPower) throw refuse('too_powerful');
    const moved = emigrate(kingdom, ask.worldId);
    kingdom.spend(PRICE);
    return moved;
  },
};

function smile({ code }, game) {
  return { code: String(code || ''), expired: new Date(game.now() + EMOJI_SECONDS * 1000).toISOString() };
}
