'use strict';
// Samples of reports about fights, see sample_mails.js.
const { battleParts, itemList, lootParts } = require('../social/mail_parts');
const { MailType, MailModType, ItemCode, FoCode, AllianceBuildingStatus } = require('../content/codes');
const { shrineRecord } = require('../state/land');
const { scoutSamples } = require('./sample_sights');

const BATTLEFIELD = 10001;

const STORE = [
  [ItemCode.hourglass_15m, 5],
  [ItemCode.gold_chest, 2],
  [ItemCode.food_50k, 12],
];

function battleSamples(facts) {
  const { land, me, enemy, mySide, mySideWithAllies, enemySide, lords, xp, fire } = facts;
  const { loc } = enemy;
  const turned = [...lords].reverse();
  const headingPart = (ownSide, sides) => ({ type: MailModType.battle_title, my: ownSide, kingdoms: sides });
  const kingdomsMemberIfDefending = ownSide => (ownSide ? { kingdoms: [enemy, me] } : {}); // on the defender's side
  const attackReport = (won, extraLosses) => [
    MailType.report_battle,
    { battleResult: Number(won), my: 0, enemy, loc },
    [
      headingPart(0, [me, enemy]),
      ...battleParts({ sides: [mySide(0.1 + extraLosses), enemySide(0.5 - extraLosses)], won, lords }, 0),
      ...(won ? lootParts([52000, 48000, 0, 1200], STORE) : []),
      xp,
      fire,
    ],
  ];
  const defenceReport = (won, extraLosses) => {
    const [[one]] = [mySide(0.5 - extraLosses)];
    return [
      MailType.report_battle,
      { battleResult: Number(won), my: 1, enemy, loc: me.loc },
      [
        headingPart(1, [enemy, me]),
        ...battleParts(
          {
            sides: [enemySide(0.1 + extraLosses), [{ ...one, wall: [52000, won ? 52000 : 48000] }]],
            won: !won,
            lords: turned,
          },
          1,
        ),
        ...(won
          ? []
          : [
              { type: MailModType.obtain_resource, my: 1, transport: [12000, 9000, 0, 800] },
              {
                type: MailModType.kingdom_wall_durability,
                oldDurability: { oldDurability: 52000, newDurability: 48000 },
              },
            ]),
      ],
    ];
  };
  const field = { code: FoCode.mine_gold, level: 6, loc: [me.worldId, me.loc[1] + 9, me.loc[2] - 4] };
  const resourceFieldBattleReport = ownSide => [
    MailType.report_battle,
    { battleResult: 1, my: ownSide, enemy, fo: field },
    [
      {
        type: MailModType.field_resource,
        my: ownSide,
        kingdom: me,
        ...kingdomsMemberIfDefending(ownSide),
        fo: field,
      },
      ...battleParts(
        {
          sides: ownSide ? [enemySide(0.4), mySide(0.1)] : [mySide(0.1), enemySide(0.4)],
          won: !ownSide,
          lords: ownSide ? turned : lords,
        },
        ownSide,
      ),
    ],
  ];
  const beast = {
    _id: 'beast',
    code: FoCode.monster_2,
    level: 8,
    loc: [me.worldId, me.loc[1] - 12, me.loc[2] + 3],
    power: 5,
    state: 1,
    param: { value: 12000 },
  };
  const monsterSide = lossShare => [
    {
      troops: [{ code: beast.code, amount: 60000 }],
      hurt: [{ code: beast.code, wounded: 0, dead: Math.round(60000 * lossShare) }],
      power: Math.round(7500 * lossShare),
    },
  ];
  const huntReport = won => [
    MailType.report_monster,
    { battleResult: Number(won), my: 0, enemy: { code: beast.code, level: beast.level }, loc: beast.loc },
    [
      { type: MailModType.monster, my: 0, kingdom: me, monster: beast },
      battleParts({ sides: [mySide(0.2), won ? monsterSide(1) : []], won }, 0)[0],
      ...(won ? [...lootParts([], STORE), xp, fire] : []),
    ],
  ];
  const sampleShrine = (held, code = held ? FoCode.shrine_1 : FoCode.shrine_3) => {
    const site = shrineRecord(
      [...land.shrines()].find(fo => fo.code === code && Boolean(fo.param.siege) === held) ||
        land.shrines()[0],
    );
    return { ...site, power: 480000, siege: held ? site.siege : undefined };
  };
  const battlefieldBuilding = (code, worldId) => ({
    code,
    number: 1,
    building: {
      _id: 'post',
      code,
      status: AllianceBuildingStatus.normal,
      loc: [BATTLEFIELD, 120, 90],
      power: 250000,
      ...(worldId ? { siege: { worldId } } : {}),
    },
  });
  const allianceBuilding = {
    code: FoCode.alliance_building_2,
    number: 2,
    building: {
      _id: 'tower',
      code: FoCode.alliance_building_2,
      status: AllianceBuildingStatus.normal,
      durability: 45000,
      maxDurability: 50000,
      loc: [me.worldId, 1010, 1020],
      power: 98000,
      alliance: enemy.alliance,
    },
  };
  const siegeReport = (ownSide, isShrineOwned) => [
    MailType.report_shrine_battle,
    {
      battleResult: 1,
      my: ownSide,
      enemy: { code: sampleShrine(isShrineOwned).code },
      loc: sampleShrine(isShrineOwned).fo.loc,
    },
    [
      {
        type: MailModType.shrine_battle,
        my: ownSide,
        kingdom: me,
        ...kingdomsMemberIfDefending(ownSide),
        shrine: sampleShrine(isShrineOwned),
      },
      ...battleParts(
        {
          sides: ownSide ? [enemySide(0.4), mySideWithAllies(0.1)] : [mySideWithAllies(0.1), enemySide(0.4)],
          won: !ownSide,
          lords: ownSide ? turned : lords,
        },
        ownSide,
        MailModType.shrine_battle_troops,
      ),
    ],
  ];
  const buildingBattleReport = (ownSide, building, isBF = false) => [
    MailType.report_building_battle,
    {
      battleResult: ownSide ? 0 : 1,
      my: ownSide,
      enemy: { code: building.code, building: { code: building.code } },
      loc: building.building.loc,
    },
    [
      {
        type: MailModType.building_battle_title,
        my: ownSide,
        isBF,
        kingdom: me,
        ...kingdomsMemberIfDefending(ownSide),
        building,
      },
      ...battleParts(
        {
          sides: ownSide ? [enemySide(0.1), mySideWithAllies(0.5)] : [mySideWithAllies(0.1), enemySide(0.5)],
          won: true,
          lords: ownSide ? turned : lords,
        },
        ownSide,
        MailModType.building_battle_dashboard,
      ),
    ],
  ];
  return {
    attack: attackReport(true, 0),
    lostAttack: attackReport(false, 0.4),
    defence: defenceReport(true, 0),
    lostDefence: defenceReport(false, 0.4),
    rally: [
      MailType.report_battle,
      { battleResult: 2, my: 0, enemy, loc },
      [
        headingPart(0, [me, enemy]),
        ...battleParts({ sides: [mySideWithAllies(0.1), enemySide(0.5)], won: true, lords }, 0),
        {
          type: MailModType.item_in_rally,
          rallyItems: [facts.ally, me, facts.hermit].map((kingdom, i) => ({
            kingdom,
            items: itemList(STORE.slice(i)),
          })),
        },
      ],
    ],
    fieldAttack: resourceFieldBattleReport(0),
    fieldDefence: resourceFieldBattleReport(1),
    hunt: huntReport(true),
    lostHunt: huntReport(false),
    siege: siegeReport(0, true),
    siegeOfFree: siegeReport(0, false),
    shrineDefence: siegeReport(1, true),
    assault: buildingBattleReport(0, allianceBuilding),
    buildingDefence: buildingBattleReport(1, allianceBuilding),
    citadel: buildingBattleReport(0, battlefieldBuilding(FoCode.bf_center, 12), true),
    freeCitadel: buildingBattleReport(0, battlefieldBuilding(FoCode.bf_center), true),
    citadelDefence: buildingBattleReport(1, battlefieldBuilding(FoCode.bf_center, me.worldId), true),
    wave: [
      MailType.report_monster_invade_battle,
      { battleResult: 1, difficulty: 3, wave: 2, loc: me.loc },
      [
        {
          type: MailModType.monster_invasion_wave_result,
          my: 1,
          kingdom: me,
          monster: { ...beast, power: 42000 },
        },
        battleParts({ sides: [monsterSide(1), mySide(0.1)], won: false }, 1)[0],
        ...lootParts([], STORE),
      ],
    ],
    ...scoutSamples({ ...facts, sampleShrine, allianceBuilding, battlefieldBuilding, field }),
  };
}

module.exports = { battleSamples };
