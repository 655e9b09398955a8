'use strict';
// Where players send their troops, and how they call them back.
const { tables, findRow } = require('../state/tables');
const { ResourceCode, MarchType, MarchState, FoCode, A_SkillCode } = require('../content/codes');
const { refuse } = require('../services/refuse');
const { on } = require('../state/events');
const actionPoints = require('../profile/action_points');
const { countTroops, isAllianceResource } = require('../state/map_codes');
const { isAlly, targetOf, purpose, hindrance, checkTarget } = require('./targets');
const { roomAt, troopsOf, dragonOf, checkLimit, prepareAttack } = require('./setting_out');
const { rallyOf } = require('./rally_requests');
const { memberRecords } = require('./alarms');
const { distance } = require('../state/land');

const HURRY = 100; // crystals

const own = (kingdom, ask) => {
  const march = kingdom.land.marshal.find(ask.moId);
  if (march?.kingdomId !== kingdom._id) throw refuse('gone_home');
  return march;
};

// Only one army gathers at a field.
function checkField({ _id }, { occupied }) {
  if (occupied?.id) throw refuse(occupied.id === _id ? 'own_field' : 'already_occupied');
}

on({
  kingdomCreated(kingdom) {
    kingdom.saved = [[], [], [], []]; // choices of troops
  },
});

module.exports = {
  '/field/march/info'({ kingdom, ask, game }) {
    const rally = ask.rallyMoId && rallyOf(kingdom, ask);
    const { marshal } = kingdom.land;
    const fo = targetOf(kingdom, ask);
    const marchType = rally ? MarchType.rally_join : purpose(kingdom, fo);
    // before he chooses troops. The window of the monsters' fortress asks, too, and sends none.
    if (marchType === MarchType.battle && fo.code !== FoCode.monster_fortress) checkTarget(kingdom, fo);
    if (marchType === MarchType.gather) checkField(kingdom, fo);
    if (fo.code === FoCode.mine_dsa) actionPoints.changeDragonPoints(kingdom, 0); // he reads how rested his dragons are now
    const [maxTroops, currentTroops] = rally
      ? [marshal.order(rally).most, marshal.size(rally)]
      : marchType === MarchType.support
        ? roomAt(kingdom, fo)
        : [0, 0];
    return {
      fo,
      marchType,
      saveTroops: kingdom.saved,
      maxTroops,
      currentTroops,
      numMaxTroops: maxTroops ? Math.max(0, maxTroops - currentTroops) : -1,
      numMarch: kingdom.marches().length,
      troops: kingdom.troopsAtHome(),
      distance: Math.floor(distance(kingdom.loc, fo.loc) / game.fast), // from which the player reads the time
    };
  },

  '/field/march/start'({ kingdom, ask }) {
    const target = targetOf(kingdom, ask);
    const { marchType } = ask;
    const spies = marchType === MarchType.spy;
    if (
      spies
        ? !(target.occupied?.id || target.param.building || kingdom.land.siege(target)) ||
          target._id === `fo-${kingdom._id}` ||
          isAlly(kingdom, target)
        : marchType !== purpose(kingdom, target)
    )
      throw refuse(hindrance(kingdom, target, marchType));
    if (isAllianceResource(target) && !isAlly(kingdom, target))
      throw refuse(marchType === MarchType.gather ? 'foreign_field' : 'cant_attack');
    if (marchType === MarchType.gather) checkField(kingdom, target);
    const troops = spies ? [] : troopsOf(kingdom, ask, marchType === MarchType.attack_monster);
    const [most, there] = marchType === MarchType.support ? roomAt(kingdom, target) : [0, 0];
    // Whoever still finds room at a site brings his whole army: the march window offers him all of it.
    const needed = kingdom.land.siege(target) ? 1 : countTroops(troops);
    if (most && there + needed > most) throw refuse('exceed_room');
    const more = dragonOf(kingdom, ask);
    checkLimit(kingdom);
    const paid = {
      dragons:
        target.code === FoCode.mine_dsa && marchType === MarchType.gather
          ? actionPoints.payDragonMarch(kingdom)
          : 0,
      points: prepareAttack(kingdom, target, marchType),
    };
    return { mo: kingdom.land.marshal.send(kingdom, { marchType, target, troops, paid, ...more }) };
  },

  '/field/march/detail'({ kingdom, ask }) {
    const marshal = kingdom.marshalOf(ask.moId);
    if (!marshal) throw refuse('cant_find');
    const march = marshal.find(ask.moId);
    const { world } = marshal.land;
    const alliance = world.allianceOf(march);
    return {
      kingdom: march.kingdom,
      ...(alliance ? { alliance: world.allianceRecord(alliance) } : {}),
      troops: march.isRally ? memberRecords(marshal, march) : march.troops,
    };
  },

  '/field/march/return'({ kingdom, ask }) {
    const march = own(kingdom, ask);
    if (march.state === MarchState.returning) throw refuse('gone_home');
    if (march.isRally) throw refuse('during_rally');
    kingdom.land.marshal.recall(march);
    return {};
  },

  '/field/march/boost'({ kingdom, ask, game }) {
    const march = own(kingdom, ask);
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
    else kingdom.spend(HURRY);
    kingdom.land.marshal.hurry(march, isReady ? undefined : [ResourceCode.crystal, HURRY]);
    return {};
  },

  '/field/march/save'({ kingdom, ask }) {
    if (!kingdom.saved[ask.page]) throw refuse('wrong_amount');
    kingdom.saved[ask.page] = (ask.marchTroops || [])
      .filter(({ code, amount }) => findRow('troop', code) && amount > 0)
      .map(({ code, amount }) => ({ code, amount }));
    return { saveTroops: kingdom.saved };
  },
};
