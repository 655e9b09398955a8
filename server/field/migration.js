'use strict';
// The list of worlds, and moving to another one: with an item, or for crystals if that world has a king.
const { ItemCode, ResourceCode } = require('../content/codes');
const { hasWounded } = require('../kingdom/hospital');
const { emit } = require('../state/events');
const { refuse } = require('../services/refuse');
const { DAY } = require('../services/durations');
const { findRow } = require('../state/tables');
const { LIMITS } = require('../contest/ruler');
const { getWarOrAnnounceNext } = require('../contest/continent_war');

const WORLDS = [1, 2, 3, 4, 5, 6, 7, 8];
const PRICE = findRow('item', ItemCode.continent_teleport).cost; // crystals, the same as for the item
const REST = 7 * DAY; // between any move and one for crystals

function moveToWorld(kingdom, worldId) {
  const { game, world: old } = kingdom;
  if (kingdom.bf.status) throw refuse('cant_move');
  if (!WORLDS.includes(worldId) || worldId === kingdom.worldId) throw refuse('cant_move');
  if (old.allianceOf(kingdom)) throw refuse('leave_alliance');
  if (kingdom.marches().length) throw refuse('teleport_in_march');
  emit('emigrating', kingdom, old);
  old.land.remove(`fo-${kingdom._id}`, true);
  const { land } = game.world(worldId);
  kingdom.worldId = worldId;
  kingdom.emigrated = game.now();
  kingdom.loc = land.findPlayerPlace(`fo-${kingdom._id}`);
  return { fo: land.upsert(land.castleRecord(kingdom), { teleport: true }) };
}

// The refusal's code for each condition that isn't met
const REFUSALS = {
  no_march: 'teleport_in_march',
  no_alliance: 'leave_alliance',
  has_crystal: 'insufficient_crystal',
};

// The king can limit the power of players who move to his world; 0: no limit
const powerLimitSetByKing = world => LIMITS[world.reign.limit];

function immigrationConditions(kingdom, worldId) {
  if (!WORLDS.includes(worldId)) throw refuse('cant_move');
  const king = kingdom.game.world(worldId).reign.king();
  return {
    limitPower: powerLimitSetByKing(kingdom.game.world(worldId)),
    hasKing: Boolean(king),
    needCrystal: PRICE,
    condition: {
      no_march: ![...kingdom.land.marches.values()].some(({ kingdomId }) => kingdomId === kingdom._id),
      no_alliance: !kingdom.world.allianceOf(kingdom),
      no_wounded: !hasWounded(kingdom),
      has_crystal: kingdom.crystal >= PRICE,
      limit_time: !(kingdom.emigrated > kingdom.game.now() - REST / kingdom.game.fast),
    },
  };
}

module.exports = {
  '/kingdom/world/list'({ kingdom, game }) {
    const war = getWarOrAnnounceNext(game);
    const next = new Date(war.isOn ? war.started : war.upcomingStart).toISOString(); // the client shows a running war if this time is past
    return {
      worlds: WORLDS.map(worldId => {
        const world = game.world(worldId);
        const king = world.reign.king();
        return {
          worldId,
          current: worldId === kingdom.worldId,
          ...(king ? { king: world.personSummary(king) } : {}),
          cvc: { tier: 1, next },
        };
      }),
    };
  },
  '/kingdom/world/change'({ kingdom, ask }) {
    if (!kingdom.count(ItemCode.continent_teleport))
      throw refuse('insufficient_items', {
        insufficientItems: [{ code: ItemCode.continent_teleport, amount: 1 }],
      });
    const moved = moveToWorld(kingdom, ask.worldId);
    kingdom.give(ItemCode.continent_teleport, -1);
    return moved;
  },

  '/kingdom/check/immigration': ({ kingdom, ask }) => immigrationConditions(kingdom, ask.worldId),
  '/kingdom/world/immigration'({ kingdom, ask }) {
    const { hasKing, condition, limitPower } = immigrationConditions(kingdom, ask.worldId);
    if (!hasKing) throw refuse('cant_move');
    const missing = Object.keys(condition).find(one => !condition[one]);
    if (missing) throw refuse(REFUSALS[missing] || 'not_enough_condition');
    if (limitPower && kingdom.power > limitPower) throw refuse('too_powerful');
    kingdom.checkShownPrice(ResourceCode.crystal, PRICE); // before the castle moves
    const moved = moveToWorld(kingdom, ask.worldId);
    kingdom.spend(PRICE);
    return moved;
  },
};
