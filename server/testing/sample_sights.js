'use strict';
// Samples of scouts' reports and other events of a kingdom, see sample_mails.js.
const { lootParts } = require('../social/mail_parts');
const { MailType, MailModType, FoCode } = require('../content/codes');

const BATTLEFIELD = 10001;

function scoutSamples({
  land,
  foe,
  me,
  enemy,
  ally,
  dragons,
  enemySide,
  lords,
  sampleShrine,
  allianceBuilding,
  battlefieldBuilding,
  field,
}) {
  const { troops } = enemySide(0)[0];
  const numTotal = troops.reduce((sum, { amount }) => sum + amount, 0) + 500; // 500 of unknown kinds
  const troopsPart = (partType, more = {}) => ({ type: partType, troops: [[{ troops, numTotal }]], ...more });
  const wall = { maxDurability: 80000, durability: 52000, atkBuf: 0.125, defBuf: 0.08 };
  const firstTwelveObjects = fits => [...land.objects.values()].filter(fits).slice(0, 12);
  const kingdoms = [{ type: MailModType.battle_title, my: 1, kingdoms: [enemy, me] }];
  const skill = code => ({ code, level: 2 });
  const siteHeadingPart = (partType, site, more) => ({ type: partType, isBF: false, ...site, ...more });
  const [held, free] = [true, false].map(one => sampleShrine(one));
  return {
    spy: [
      MailType.report_spy,
      { spyResult: 1, enemy, loc: foe.loc },
      [
        { type: MailModType.spy, kingdom: { ...enemy, wall } },
        { type: MailModType.spy_resource, resources: [3e9, 120000, 0, 98000] },
        troopsPart(MailModType.spy_troops_info, { dragos: dragons }),
        { type: MailModType.spy_boosts, boosts: [lords[1].boosts] },
      ],
    ],
    spyWithoutWall: [
      MailType.report_spy,
      { spyResult: 1, enemy, loc: foe.loc },
      [
        { type: MailModType.spy, kingdom: enemy },
        troopsPart(MailModType.spy_troops_info, { drago: dragons[0] }),
      ],
    ],
    caught: [
      MailType.report_spy,
      { spyResult: 0, enemy, loc: foe.loc },
      [{ type: MailModType.spy, kingdom: enemy }],
    ],
    spyShrine: [
      MailType.report_spy,
      { spyResult: 1, shrine: { code: held.code }, loc: held.fo.loc },
      [
        siteHeadingPart(MailModType.spy_shrine_title, { shrine: held }, { leaderKingdom: enemy }),
        troopsPart(MailModType.spy_shrine_troops),
      ],
    ],
    spyFreeShrine: [
      MailType.report_spy,
      { spyResult: 1, shrine: { code: free.code }, loc: free.fo.loc },
      [
        siteHeadingPart(MailModType.spy_shrine_title, { shrine: free }),
        { type: MailModType.spy_shrine_troops, guardians: troops },
      ],
    ],
    spyBattlefield: [
      MailType.report_spy,
      { spyResult: 1, shrine: { code: held.code }, loc: [BATTLEFIELD, 80, 80] },
      [
        siteHeadingPart(
          MailModType.spy_shrine_title,
          {
            shrine: {
              ...held,
              fo: { code: FoCode.bf_shrine_1, loc: [BATTLEFIELD, 80, 80] },
              siege: { ...held.siege, worldId: 12 },
            },
          },
          { isBF: true, leaderKingdom: enemy },
        ),
        troopsPart(MailModType.spy_shrine_troops),
      ],
    ],
    spyBuilding: [
      MailType.report_spy,
      { spyResult: 1, building: { code: allianceBuilding.code }, loc: allianceBuilding.building.loc },
      [
        siteHeadingPart(
          MailModType.spy_building_title,
          { building: allianceBuilding },
          { leaderKingdom: enemy },
        ),
        troopsPart(MailModType.spy_building_troops),
      ],
    ],
    spyCitadel: [
      MailType.report_spy,
      { spyResult: 1, building: { code: FoCode.bf_center }, loc: [BATTLEFIELD, 120, 90] },
      [
        siteHeadingPart(
          MailModType.spy_building_title,
          { building: battlefieldBuilding(FoCode.bf_center) },
          { isBF: true },
        ),
        troopsPart(MailModType.spy_building_troops),
      ],
    ],
    spyField: [
      MailType.report_spy_resource,
      { spyResult: 1, enemy, fo: field },
      [
        { type: MailModType.spy_field_resource, kingdom: enemy, fo: field },
        troopsPart(MailModType.spy_troops_info),
      ],
    ],
    spied: [MailType.report_spied, { spyResult: 0, enemy, loc: foe.loc }, kingdoms],
    spyCaught: [MailType.report_spied, { spyResult: 1, enemy, loc: foe.loc }, kingdoms],
    spiedField: [
      MailType.report_spied_resource,
      { spyResult: 0, enemy, fo: field },
      [{ type: MailModType.field_resource, my: 1, kingdom: me, kingdoms: [enemy, me], fo: field }],
    ],
    spiedShrine: [
      MailType.report_spied_shrine,
      { spyResult: 0, enemy, shrine: { code: held.code }, loc: held.fo.loc },
      kingdoms,
    ],
    spiedBuilding: [
      MailType.report_spied_building,
      { spyResult: 0, enemy, building: { code: allianceBuilding.code }, loc: allianceBuilding.building.loc },
      kingdoms,
    ],
    gather: [MailType.report_gather, { fo: field }, lootParts([0, 0, 0, 64000], [[10601003, 2]])],
    emptyMine: [
      MailType.report_gather,
      { fo: { ...field, code: FoCode.mine_dsa } },
      [{ type: MailModType.fail_dsa_mine }],
    ],
    curse: [
      MailType.report_debuff,
      { kingdoms: [enemy, me] },
      [{ type: MailModType.debuff, skill: skill(10033) }],
    ],
    blessing: [
      MailType.report_buff,
      { kingdoms: [ally, me] },
      [{ type: MailModType.buff, skill: skill(10034) }],
    ],
    strike: [
      MailType.report_atk_skill,
      { kingdoms: [enemy, me] },
      [
        { type: MailModType.skill_attack, skill: skill(10035) },
        {
          type: MailModType.kingdom_wall_durability,
          oldDurability: { oldDurability: 52000, newDurability: 51000 },
        },
      ],
    ],
    foundFields: [
      MailType.report_search,
      { searchType: 0 },
      [
        {
          type: MailModType.search_result,
          objects: firstTwelveObjects(({ code }) => code >= FoCode.mine_food && code <= FoCode.mine_dsa),
        },
      ],
    ],
    foundMonsters: [
      MailType.report_search,
      { searchType: 1 },
      [
        {
          type: MailModType.search_result,
          objects: firstTwelveObjects(({ code }) => code >= FoCode.monster_1 && code < FoCode.monster_max),
        },
      ],
    ],
  };
}

module.exports = { scoutSamples };
