'use strict';
// An army storms a site that can be held: see sieges.js. When it has beaten the guards, it stays there.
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
const { guarded, portrait } = require('../social/mail_parts');
const { count } = require('../state/map_codes');

// The first parts of a report about this site. `goesOn`: its reserve steps in, and nobody has won it yet.
function tale(siege, shrine, part, goesOn) {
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
      part: { type: MailModType.building_battle_title, ...part, isBF: true, building: guarded(param, power) },
    };
  return {
    type: MailType.report_shrine_battle,
    subject: { enemy: { code }, ...more },
    part: { type: MailModType.shrine_battle, ...part, shrine },
  };
}

const onGuard = siege => siege.guards().filter(({ state }) => state === MarchState.working);

// Returns whether they have beaten those who hold the site now.
function fight(siege, party, held) {
  const { land, marshal } = siege;
  const guardians = siege.side ? [] : siege.rules.guardians;
  const [ours, theirs] = [siege.strengthOf(party), siege.strengthOf(held) + might({}, guardians)];
  const shrine = structuredClone(siege.record());
  const { isWon, harm, fallen } = strike(marshal, party, ours, theirs);
  const [attackers, guards] = [party, held].map(side => lordsOf(marshal, side));
  // The guards of a player who isn't there hold the site with the others, but neighbours do them no harm.
  const isSafe = guard => attackers[0].isNeighbour && !guard.isNeighbour && !land.game.isActive(guard);
  const beaten = held.reduce((sum, one, i) => sum + hurt(marshal, one, isSafe(guards[i]) ? 0 : harm), 0);
  const slain = casualties(guardians, share(ours, theirs));
  const dead = slain.map(({ code, amount }) => ({ code, wounded: 0, dead: amount }));
  credit(attackers, beaten + count(slain), guards, fallen);
  const goesOn = isWon && onGuard(siege).some(one => !held.includes(one));
  // What guards have held, their leader needn't read: it happens every few minutes.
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
    (my, person) => tale(siege, shrine, { my, kingdom: portrait(land.world, person) }, goesOn),
  );
  return isWon;
}

function storm(siege, march) {
  const { marshal } = siege;
  const order = marshal.find(march._id) && marshal.order(march);
  if (!order || march.state !== MarchState.returning) return undefined; // called home at once
  const { person, members = [] } = order;
  if (siege.isHeldBy(person)) return siege.stationTroops(march); // friends were faster
  if (!siege.sideOf(person)) return explainParting(marshal, march, person);
  if (person.isNeighbour && siege.isSparedByNeighbours) return consoleAll(marshal, march);
  const party = [march, ...members];
  offend(marshal, party);
  siege.kindRules.onAttacked?.(siege); // friends come where nobody stands guard
  const held = siege.activeGuards();
  if (!fight(siege, party, held)) return undefined;
  for (const one of held) marshal.goHome(one);
  if (onGuard(siege).length) return storm(siege, march); // the reserve steps in
  for (const one of lordsOf(marshal, party)) one.countAction?.('siege', 1);
  siege.setHolder(siege.sideOf(person), party);
  return siege.stationTroops(march);
}

registerTimers({ stormSite: storm });
