'use strict';
// Attacks on besieged sites. The victorious army stays as the new garrison: see sieges.js.
const { MailType, MailModType, MarchState } = require('../content/codes');
const { strengthOf } = require('../march/armies');
const {
  casualties,
  addKillsForBothSides,
  fighterRecord,
  removeFallenAndGetNumber,
  ownerOfEach,
  removeAndBanShields,
  countOutcomeAndMailReports,
  casualtyRate,
  decideFightAndHurtAttackers,
} = require('../march/fights');
const { refundAndReportFailure, refundAndMailRecalledMembers } = require('../march/failed_marches');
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

const stationedMarches = siege =>
  siege.presentAndApproachingGuards().filter(({ state }) => state === MarchState.working);

// Fights the current guards, and returns whether the attackers won.
function fightGuardsAndMailReports(siege, attackingMarches, guardingMarches) {
  const { land, marchControl } = siege;
  const guardians = siege.side ? [] : siege.rules.guardians;
  const [ours, theirs] = [
    siege.strengthOf(attackingMarches),
    siege.strengthOf(guardingMarches) + strengthOf({}, guardians),
  ];
  const shrine = structuredClone(siege.record());
  const { isWon, harm, fallen } = decideFightAndHurtAttackers(marchControl, attackingMarches, ours, theirs);
  const [attackers, guards] = [attackingMarches, guardingMarches].map(side =>
    ownerOfEach(marchControl, side),
  );
  // Neighbours do no harm to the troops of inactive players, though these help to defend.
  const isSparedAsInactive = guard =>
    attackers[0].isNeighbour && !guard.isNeighbour && !land.game.isOnlineAndActive(guard);
  const defeated = guardingMarches.reduce(
    (sum, one, i) =>
      sum + removeFallenAndGetNumber(marchControl, one, isSparedAsInactive(guards[i]) ? 0 : harm),
    0,
  );
  const fallenGuardians = casualties(guardians, casualtyRate(ours, theirs));
  const dead = fallenGuardians.map(({ code, amount }) => ({ code, wounded: 0, dead: amount }));
  addKillsForBothSides(attackers, defeated + countTroops(fallenGuardians), guards, fallen);
  const goesOn = isWon && stationedMarches(siege).some(one => !guardingMarches.includes(one));
  // The holders' leader only gets a report when the site is lost, since attacks happen every few minutes.
  countOutcomeAndMailReports(
    {
      sides: [
        attackingMarches.map(one => fighterRecord(marchControl, one)),
        [
          ...guardingMarches.map(one => fighterRecord(marchControl, one)),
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
  const { marchControl } = siege;
  const order = marchControl.findMarch(march._id) && marchControl.orderOf(march);
  if (!order || march.state !== MarchState.returning) return undefined; // was recalled before the fight
  const { person, members = [] } = order;
  if (siege.isHeldBy(person)) return siege.stationOrSendHome(march); // an ally has taken the site already
  if (!siege.sideIdOf(person)) return refundAndMailRecalledMembers(marchControl, march, person);
  if (person.isNeighbour && siege.isSparedByNeighbours) return refundAndReportFailure(marchControl, march);
  const party = [march, ...members];
  removeAndBanShields(marchControl, party);
  siege.kindRules.callNeighboursIfUnguarded?.(siege);
  const held = siege.fightingGuards();
  if (!fightGuardsAndMailReports(siege, party, held)) return undefined;
  for (const one of held) marchControl.returnHome(one);
  if (stationedMarches(siege).length) return stormSite(siege, march); // the reserve takes over
  for (const one of ownerOfEach(marchControl, party)) one.countAction?.('siege', 1);
  siege.setHolder(siege.sideIdOf(person), party);
  return siege.stationOrSendHome(march);
}

registerTimers({ stormSite });
