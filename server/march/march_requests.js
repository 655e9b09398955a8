'use strict';
// Requests that start, speed up and recall marches.
const { tables, findRow } = require('../state/tables');
const { ResourceCode, MarchType, MarchState, FoCode, A_SkillCode } = require('../content/codes');
const { refuse } = require('../services/refuse');
const { on } = require('../state/events');
const actionPoints = require('../profile/action_points');
const { countTroops, isAllianceResource } = require('../state/map_codes');
const {
  isOwnOrAllied,
  requireTarget,
  marchTypeFor,
  codeForWrongMarchType,
  requireAttackable,
} = require('./targets');
const {
  supportLimitAndCount,
  requireTroops,
  requireAndGetRestingDragon,
  requireFreeMarch,
  dropShieldAndTakePoints,
} = require('./setting_out');
const { requireRally } = require('./rally_requests');
const { rallyTroopRecords } = require('./alarms');
const { distance } = require('../state/land');

const SPEED_UP_PRICE = 100; // crystals

const requireOwnMarch = (kingdom, ask) => {
  const march = kingdom.land.marchControl.findMarch(ask.moId);
  if (march?.kingdomId !== kingdom._id) throw refuse('gone_home');
  return march;
};

function requireFreeField({ _id }, { occupied }) {
  if (occupied?.id) throw refuse(occupied.id === _id ? 'own_field' : 'already_occupied');
}

on({
  initKingdom(kingdom) {
    kingdom.savedTroops = [[], [], [], []]; // four presets for marches
  },
});

module.exports = {
  '/field/march/info'({ kingdom, ask, game }) {
    const rally = ask.rallyMoId && requireRally(kingdom, ask);
    const { marchControl } = kingdom.land;
    const fo = requireTarget(kingdom, ask);
    const marchType = rally ? MarchType.rally_join : marchTypeFor(kingdom, fo);
    // Refuses before the player chooses troops. The window of the monsters' fortress sends this query, too.
    if (marchType === MarchType.battle && fo.code !== FoCode.monster_fortress) requireAttackable(kingdom, fo);
    if (marchType === MarchType.gather) requireFreeField(kingdom, fo);
    if (fo.code === FoCode.mine_dsa) actionPoints.changeDragonPoints(kingdom, 0); // pushes the dragons' current points
    const [maxTroops, currentTroops] = rally
      ? [marchControl.orderOf(rally).most, marchControl.rallyTroopCount(rally)]
      : marchType === MarchType.support
        ? supportLimitAndCount(kingdom, fo)
        : [0, 0];
    return {
      fo,
      marchType,
      saveTroops: kingdom.savedTroops,
      maxTroops,
      currentTroops,
      numMaxTroops: maxTroops ? Math.max(0, maxTroops - currentTroops) : -1,
      numMarch: kingdom.marches().length,
      troops: kingdom.troopsAtHome(),
      distance: Math.floor(distance(kingdom.loc, fo.loc) / game.fast), // the client computes the time from it
    };
  },

  '/field/march/start'({ kingdom, ask }) {
    const target = requireTarget(kingdom, ask);
    const { marchType } = ask;
    const spies = marchType === MarchType.spy;
    if (
      spies
        ? !(target.occupied?.id || target.param.building || kingdom.land.siegeOf(target)) ||
          target._id === `fo-${kingdom._id}` ||
          isOwnOrAllied(kingdom, target)
        : marchType !== marchTypeFor(kingdom, target)
    )
      throw refuse(codeForWrongMarchType(kingdom, target, marchType));
    if (isAllianceResource(target) && !isOwnOrAllied(kingdom, target))
      throw refuse(marchType === MarchType.gather ? 'foreign_field' : 'cant_attack');
    if (marchType === MarchType.gather) requireFreeField(kingdom, target);
    const troops = spies ? [] : requireTroops(kingdom, ask, marchType === MarchType.attack_monster);
    const [most, there] = marchType === MarchType.support ? supportLimitAndCount(kingdom, target) : [0, 0];
    // If a site has any room, the whole march may enter, since the client offers all troops.
    const needed = kingdom.land.siegeOf(target) ? 1 : countTroops(troops);
    if (most && there + needed > most) throw refuse('exceed_room');
    const dragonPart = requireAndGetRestingDragon(kingdom, ask);
    requireFreeMarch(kingdom);
    if (marchType === MarchType.battle) requireAttackable(kingdom, target);
    const paid = {
      dragons:
        target.code === FoCode.mine_dsa && marchType === MarchType.gather
          ? actionPoints.payAndGetDragonMarchCost(kingdom)
          : 0,
      points: dropShieldAndTakePoints(kingdom, target, marchType),
    };
    return {
      mo: kingdom.land.marchControl.sendMarch(kingdom, { marchType, target, troops, paid, ...dragonPart }),
    };
  },

  '/field/march/detail'({ kingdom, ask }) {
    const marchControl = kingdom.marchControlOf(ask.moId);
    if (!marchControl) throw refuse('cant_find');
    const march = marchControl.findMarch(ask.moId);
    const { world } = marchControl.land;
    const alliance = world.allianceOf(march);
    return {
      kingdom: march.kingdom,
      ...(alliance ? { alliance: world.allianceRecord(alliance) } : {}),
      troops: march.isRally ? rallyTroopRecords(marchControl, march) : march.troops,
    };
  },

  '/field/march/return'({ kingdom, ask }) {
    const march = requireOwnMarch(kingdom, ask);
    if (march.state === MarchState.returning) throw refuse('gone_home');
    if (march.isRally) throw refuse('during_rally');
    kingdom.land.marchControl.recall(march);
    return {};
  },

  '/field/march/boost'({ kingdom, ask, game }) {
    const march = requireOwnMarch(kingdom, ask);
    const skill = kingdom.skills.get(A_SkillCode.marchSpeedUp);
    if (![MarchState.march, MarchState.returning].includes(march.state)) throw refuse('not_on_way');
    const isReady = skill && skill.next <= game.now();
    if (isReady)
      Object.assign(skill, {
        end: game.now(),
        next:
          game.now() +
          (tables.askill.find(({ code, level }) => code === A_SkillCode.marchSpeedUp && level === skill.level)
            .cooltime *
            1000) /
            game.fast,
      });
    else kingdom.spend(SPEED_UP_PRICE);
    kingdom.land.marchControl.doubleSpeed(
      march,
      isReady ? undefined : [ResourceCode.crystal, SPEED_UP_PRICE],
    );
    return {};
  },

  '/field/march/save'({ kingdom, ask }) {
    if (!kingdom.savedTroops[ask.page]) throw refuse('wrong_amount');
    kingdom.savedTroops[ask.page] = (ask.marchTroops || [])
      .filter(({ code, amount }) => findRow('troop', code) && amount > 0)
      .map(({ code, amount }) => ({ code, amount }));
    return { saveTroops: kingdom.savedTroops };
  },
};
