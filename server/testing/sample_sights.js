'use strict';
// What scouts have seen, and what else befalls a kingdom, see sample_mails.js.
const { MAIL, PART, loot } = require('../social/mail_parts');

const VALOR = 20800201;
const CITADEL = 20800301;
const BATTLEFIELD = 10001;

function scouts({
  land,
  foe,
  me,
  enemy,
  ally,
  dragons,
  theirs,
  lords,
  shrine,
  ofAlliance,
  ofBattlefield,
  field,
}) {
  const { troops } = theirs(0)[0];
  const numTotal = troops.reduce((sum, { amount }) => sum + amount, 0) + 500; // some can't be told apart
  const seen = (type, more = {}) => ({ type, troops: [[{ troops, numTotal }]], ...more });
  const wall = { maxDurability: 80000, durability: 52000, atkBuf: 0.125, defBuf: 0.08 };
  const found = fits => [...land.objects.values()].filter(fits).slice(0, 12);
  const kingdoms = [{ type: PART.kingdoms, my: 1, kingdoms: [enemy, me] }];
  const skill = code => ({ code, level: 2 });
  const site = (type, what, more) => ({ type, isBF: false, ...what, ...more });
  const [held, free] = [true, false].map(one => shrine(one));
  return {
    spy: [
      MAIL.spy,
      { spyResult: 1, enemy, loc: foe.loc },
      [
        { type: PART.spied, kingdom: { ...enemy, wall } },
        { type: PART.stores, resources: [3e9, 120000, 0, 98000] },
        seen(PART.spiedTroops, { dragos: dragons }),
        { type: PART.spiedBoosts, boosts: [lords[1].boosts] },
      ],
    ],
    spyWithoutWall: [
      MAIL.spy,
      { spyResult: 1, enemy, loc: foe.loc },
      [{ type: PART.spied, kingdom: enemy }, seen(PART.spiedTroops, { drago: dragons[0] })],
    ],
    caught: [MAIL.spy, { spyResult: 0, enemy, loc: foe.loc }, [{ type: PART.spied, kingdom: enemy }]],
    spyShrine: [
      MAIL.spy,
      { spyResult: 1, shrine: { code: held.code }, loc: held.fo.loc },
      [site(PART.spiedShrine, { shrine: held }, { leaderKingdom: enemy }), seen(PART.shrineTroops)],
    ],
    spyFreeShrine: [
      MAIL.spy,
      { spyResult: 1, shrine: { code: free.code }, loc: free.fo.loc },
      [site(PART.spiedShrine, { shrine: free }), { type: PART.shrineTroops, guardians: troops }],
    ],
    spyBattlefield: [
      MAIL.spy,
      { spyResult: 1, shrine: { code: held.code }, loc: [BATTLEFIELD, 80, 80] },
      [
        site(
          PART.spiedShrine,
          {
            shrine: {
              ...held,
              fo: { code: VALOR, loc: [BATTLEFIELD, 80, 80] },
              siege: { ...held.siege, worldId: 12 },
            },
          },
          { isBF: true, leaderKingdom: enemy },
        ),
        seen(PART.shrineTroops),
      ],
    ],
    spyBuilding: [
      MAIL.spy,
      { spyResult: 1, building: { code: ofAlliance.code }, loc: ofAlliance.building.loc },
      [
        site(PART.spiedBuilding, { building: ofAlliance }, { leaderKingdom: enemy }),
        seen(PART.buildingTroops),
      ],
    ],
    spyCitadel: [
      MAIL.spy,
      { spyResult: 1, building: { code: CITADEL }, loc: [BATTLEFIELD, 120, 90] },
      [
        site(PART.spiedBuilding, { building: ofBattlefield(CITADEL) }, { isBF: true }),
        seen(PART.buildingTroops),
      ],
    ],
    spyField: [
      MAIL.spyField,
      { spyResult: 1, enemy, fo: field },
      [{ type: PART.spiedField, kingdom: enemy, fo: field }, seen(PART.spiedTroops)],
    ],
    spied: [MAIL.spied, { spyResult: 0, enemy, loc: foe.loc }, kingdoms],
    spyCaught: [MAIL.spied, { spyResult: 1, enemy, loc: foe.loc }, kingdoms],
    spiedField: [
      MAIL.spiedField,
      { spyResult: 0, enemy, fo: field },
      [{ type: PART.field, my: 1, kingdom: me, kingdoms: [enemy, me], fo: field }],
    ],
    spiedShrine: [MAIL.spiedShrine, { spyResult: 0, enemy, loc: held.fo.loc }, kingdoms],
    spiedBuilding: [MAIL.spiedBuilding, { spyResult: 0, enemy, loc: ofAlliance.building.loc }, kingdoms],
    gather: [MAIL.gather, { fo: field }, loot([0, 0, 0, 64000], [[10601003, 2]])],
    emptyMine: [MAIL.gather, { fo: { ...field, code: 20100106 } }, [{ type: PART.emptyMine }]],
    curse: [MAIL.curse, { kingdoms: [enemy, me] }, [{ type: PART.curse, skill: skill(10033) }]],
    blessing: [MAIL.blessing, { kingdoms: [ally, me] }, [{ type: PART.blessing, skill: skill(10034) }]],
    strike: [
      MAIL.strike,
      { kingdoms: [enemy, me] },
      [
        { type: PART.strike, skill: skill(10035) },
        { type: PART.wall, oldDurability: { oldDurability: 52000, newDurability: 51000 } },
      ],
    ],
    foundFields: [
      MAIL.found,
      { searchType: 0 },
      [{ type: PART.found, objects: found(({ code }) => code > 20100100 && code < 20100107) }],
    ],
    foundMonsters: [
      MAIL.found,
      { searchType: 1 },
      [{ type: PART.found, objects: found(({ code }) => code > 20200100 && code < 20200300) }],
    ],
  };
}

module.exports = { scouts };
