'use strict';
// Attacks on besieged sites. The victorious army stays as the new garrison: see sieges.js.
const { MailType, MailModType, MarchState } = require('../content/codes');
const { might } = require('../march/armies');
const {
  casualties,
  credit,
  fighter,
  hurt,
  lordsOf,
  offend,
  report,
  share,
  strike,
} = require('../march/fights');
const { consoleAll, explainParting } = require('../march/in_vain');
const { registerTimers } = require('../services/timers');
const { buildingRecord, personRecord } = require('../social/mail_parts');
const { countTroops } = require('../state/map_codes');

// Mail type, subject and first part of a report about this site. `goesOn`: the reserve takes over, so the
// site isn't conquered yet.
function reportHead(siege, shrine, part, goesOn) {
  const {
    code,
    fo: { loc, param },
    power,
  } = shrine;
  const more = { loc, ...(goesOn ? { goesOn } : {}) };
  if (siege.isBuilding)
    return {
      type: MailType.report_building_battle,
      subject: { enemy: { code, building: { code } }, ...more },
      part: {
        type: MailModType.building_battle_title,
        ...part,
        isBF: true,
        building: buildingRecord(param, power),
      },
    };
  return {
    type: MailType.report_shrine_battle,
    subject: { enemy: { code }, ...more },
    part: { type: MailModType.shrine_battle, ...part, shrine },
  };
}

const guardsOnSite = siege => siege.guards().filter(({ state }) => state === MarchState.working);

// Fights the current guards, and returns whether the attackers won.
function fightGuards(siege, party, held) {
  const { land, marshal } = siege;
  const guardians = siege.side ? [] : siege.rules.guardians;
  const [ours, theirs] = [siege.strengthOf(party), siege.strengthOf(held) + might({}, guardians)];
  const shrine = structuredClone(siege.record());
  const { isWon, harm, fallen } = strike(marshal, party, ours, theirs);
  const [attackers, guards] = [party, held].map(side => lordsOf(marshal, side));
  // Neighbours do no harm to the troops of inactive players, though these help to defend.
  const isProtected = guard => attackers[0].isNeighbour && !guard.isNeighbour && !land.game.isActive(guard);
  const defeated = held.reduce(
    (sum, one, i) => sum + hurt(marshal, one, isProtected(guards[i]) ? 0 : harm),
    0,
  );
  const fallenGuardians = casualties(guardians, share(ours, theirs));
  const dead = fallenGuardians.map(({ code, amount }) => ({ code, wounded: 0, dead: amount }));
  credit(attackers, defeated + countTroops(fallenGuardians), guards, fallen);
  const goesOn = isWon && guardsOnSite(siege).some(one => !held.includes(one));
  // The holders' leader only gets a report when the site is lost, since attacks happen every few minutes.
  report(
    {
      sides: [
        party.map(one => fighter(marshal, one)),
        [
          ...held.map(one => fighter(marshal, one)),
          ...(guardians.length ? [{ troops: guardians, hurt: dead }] : []),
        ],
      ],
      isWon,
      losses: siege.isBuilding ? MailModType.building_battle_dashboard : MailModType.shrine_battle_troops,
      witnesses: [[], isWon && !siege.isCommon ? [siege.holdingLeader()] : []],
    },
    (my, person) => reportHead(siege, shrine, { my, kingdom: personRecord(land.world, person) }, goesOn),
  );
  return isWon;
}

function stormSite(siege, march) {
  const { marshal } = siege;
  const order = marshal.find(march._id) && marshal.order(march);
  if (!order || march.state !== MarchState.returning) return undefined; // was recalled before the fight
  const { person, members = [] } = order;
  if (siege.isHeldBy(person)) return siege.stationTroops(march); // an ally has taken the site already
  if (!siege.sideOf(person)) return explainParting(marshal, march, person);
  if (person.isNeighbour && siege.isSparedByNeighbours) return consoleAll(marshal, march);
  const party = [march, ...members];
  offend(marshal, party);
  siege.kindRules.onAttacked?.(siege); // calls neighbours to a site without guards
  const held = siege.activeGuards();
  if (!fightGuards(siege, party, held)) return undefined;
  for (const one of held) marshal.goHome(one);
  if (guardsOnSite(siege).length) return stormSite(siege, march); // the reserve takes over
  for (const one of lordsOf(marshal, party)) one.countAction?.('siege', 1);
  siege.setHolder(siege.sideOf(person), party);
  return siege.stationTroops(march);
}

registerTimers({ stormSite });
