'use strict';
// The world map: what one learns about a place, moving one's kingdom, bookmarks, other worlds.
const { tables, abilities } = require('../tables');
const { KINGDOM, shrineOf } = require('../map');
const { refuse } = require('../refuse');

const WORLDS = [1, 2, 3, 4, 5, 6];
const FORTRESS = 20100201;
const VILLAGE = 20600101;
const COUNCIL = 20400101;
// How a teleport is paid: type 0 and 4 with an item, 1 to 3 with the skill of that level
const STONES = { 0: 10104002, 4: 10104091 };
const TELEPORT = 10008;
const BANNED = 126;
const MARK = { home: 0, ally: 1, village: 2, shrine: 3, council: 4, fortress: 4, king: 5, seat: 6 };
const PRICE = 5000; // crystals, for moving to another world with a king
const MOST_POWER = 5e6;
const EMOJI_SECONDS = 10;

const placeOf = (ask, world) => {
  const [worldId, x, y] = (Array.isArray(ask) ? ask : []).map(Number);
  if (worldId !== world || !Number.isInteger(x) || !Number.isInteger(y)) throw refuse('cant_move');
  return [worldId, x, y];
};

const isShrine = ({ code }) => code >= 20400101 && code <= 20400401;

// Pays for the way, or refuses it.
function payTeleport(kingdom, type, [, x, y]) {
  const { game } = kingdom;
  if (type in STONES) {
    if (type === 0 && kingdom.boost([BANNED], 0) > 0) throw refuse('teleport_in_banteleport');
    if (!kingdom.count(STONES[type])) throw refuse('insufficient_items', { insufficientItems: [{ code: STONES[type], amount: 1 }] });
    return () => kingdom.give(STONES[type], -1);
  }
  const own = kingdom.skills.get(TELEPORT),
    row = own && own.level >= type && tables.askill.find(({ code, level }) => code === TELEPORT && level === type);
  if (!row) throw refuse('no_skill');
  if (own.next > game.now()) throw refuse('not_cooltime_skill');
  if (Math.ceil(Math.hypot(x - kingdom.loc[1], y - kingdom.loc[2])) > abilities(row)[0][2]) throw refuse('cant_move');
  return () => Object.assign(own, { end: game.now(), next: game.now() + (row.cooltime * 1000) / game.fast });
}

// The castle leaves one world and appears in another.
function emigrate(kingdom, worldId) {
  const { game, world: old } = kingdom;
  if (!WORLDS.includes(worldId) || worldId === kingdom.worldId) throw refuse('cant_move');
  if (old.allianceOf(kingdom)) throw refuse('already_joined');
  if (kingdom.marches().length) throw refuse('teleport_in_march');
  old.land.remove(`fo-${kingdom._id}`, true);
  const { land } = game.world(worldId);
  kingdom.worldId = worldId;
  kingdom.loc = land.freeHome(`fo-${kingdom._id}`);
  return { fo: land.put(land.castle(kingdom), { teleport: true }) };
}

function checkMove(kingdom, worldId) {
  const king = kingdom.game.world(worldId).king();
  return {
    limitPower: MOST_POWER, hasKing: Boolean(king), needCrystal: PRICE,
    condition: {
      no_march: ![...kingdom.world.land.marches.values()].some(({ kingdomId }) => kingdomId === kingdom._id), no_alliance: !kingdom.world.allianceOf(kingdom),
      no_wounded: !kingdom.buildings.some(({ param }) => param?.wounded?.length), has_crystal: kingdom.crystal >= PRICE, limit_time: true,
    },
  };
}

module.exports = {
  '/field/fieldobject/info'({ ask, game }) {
    const fo = game.findObject(ask.foId);
    if (!fo) throw refuse('not_exist_fo');
    return { fo };
  },

  '/field/teleport'({ kingdom, ask }) {
    const loc = placeOf(ask.loc, kingdom.worldId),
      { land } = kingdom.world,
      own = `fo-${kingdom._id}`;
    if (!land.isFree(loc[1], loc[2], KINGDOM, own)) throw refuse('cant_move');
    if (kingdom.marches().length) throw refuse('teleport_in_march');
    payTeleport(kingdom, Number(ask.type) || 0, loc)();
    kingdom.loc = loc;
    return { fo: land.put(land.castle(kingdom), { teleport: true }) };
  },

  '/field/worldmap/objects'({ kingdom, ask, game }) {
    const world = game.world(Number(ask.worldId) || kingdom.worldId),
      king = world.king(),
      marked = [...world.land.objects.values()].flatMap(fo => {
        const ours = Boolean(kingdom.allianceId) && fo.occupied?.allianceId === kingdom.allianceId,
          type = fo.code === KINGDOM ? [[MARK.home, fo.occupied.id === kingdom._id], [MARK.king, fo.occupied.id === king?._id], [MARK.ally, ours]].find(([, is]) => is)?.[0]
            : fo.code === VILLAGE && ours ? MARK.village : fo.code === FORTRESS ? MARK.fortress : fo.code === COUNCIL ? MARK.seat : isShrine(fo) ? MARK.shrine : undefined;
        return type === undefined ? [] : [{ type, loc: fo.loc, worldId: world.id, ...(isShrine(fo) ? { shrine: shrineOf(fo) } : {}) }];
      });
    return { objects: marked };
  },

  '/field/worldmap/shrines'({ kingdom, ask, game }) {
    const { land, id } = game.world(Number(ask.worldId) || kingdom.worldId);
    return { objects: land.shrines().map(fo => ({ type: fo.code === COUNCIL ? MARK.council : MARK.shrine, loc: fo.loc, worldId: id, shrine: shrineOf(fo) })) };
  },

  '/kingdom/bookmark/add'({ kingdom, ask, game }) {
    const name = String(ask.name || '').slice(0, 40),
      loc = (Array.isArray(ask.loc) ? ask.loc : []).map(Number);
    if (loc.length !== 3) throw refuse('cant_move');
    kingdom.bookmarks = [...kingdom.bookmarks.filter(mark => String(mark.loc) !== String(loc)), { _id: game.newId('bookmark'), name, loc, mark: Number(ask.mark) || 0 }];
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
    const march = kingdom.world.land.marches.get(ask.moId);
    if (!march) throw refuse('cant_find');
    march.param = { ...march.param, emoji: smile(ask, game) };
    kingdom.world.land.march(march);
    return {};
  },

  '/kingdom/world/list'({ kingdom, game }) {
    return {
      worlds: WORLDS.map(worldId => {
        const world = game.world(worldId),
          king = world.king();
        return { worldId, current: worldId === kingdom.worldId, tier: 1 + (worldId % 4), ...(king ? { king: world.brief(king) } : {}), cvc: { tier: 1 + (worldId % 3), next: new Date(game.now() + worldId * 4e8).toISOString() } };
      }),
    };
  },
  '/kingdom/world/change': ({ kingdom, ask }) => emigrate(kingdom, Number(ask.worldId)),

  '/kingdom/check/immigration': ({ kingdom, ask }) => checkMove(kingdom, Number(ask.worldId)),
  '/kingdom/world/immigration'({ kingdom, ask }) {
    const { hasKing, condition } = checkMove(kingdom, Number(ask.worldId));
    if (!hasKing || !Object.values(condition).every(Boolean)) throw refuse('cant_move');
    const moved = emigrate(kingdom, Number(ask.worldId));
    kingdom.spend(PRICE);
    return moved;
  },
};

function smile({ code }, game) { return { code: String(code || ''), expired: new Date(game.now() + EMOJI_SECONDS * 1000).toISOString() }; }
