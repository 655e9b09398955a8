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

function battleSamples(all) {
  const { land, me, enemy, mine, ours, theirs, lords, xp, fire } = all;
  const { loc } = enemy;
  const turned = [...lords].reverse();
  const kingdoms = (my, sides) => ({ type: MailModType.battle_title, my, kingdoms: sides });
  const came = my => (my ? { kingdoms: [enemy, me] } : {}); // on the defender's side
  const attack = (won, share) => [
    MailType.report_battle,
    { battleResult: Number(won), my: 0, enemy, loc },
    [
      kingdoms(0, [me, enemy]),
      ...battleParts({ sides: [mine(0.1 + share), theirs(0.5 - share)], won, lords }, 0),
      ...(won ? lootParts([52000, 48000, 0, 1200], STORE) : []),
      xp,
      fire,
    ],
  ];
  const defence = (won, share) => {
    const [[one]] = [mine(0.5 - share)];
    return [
      MailType.report_battle,
      { battleResult: Number(won), my: 1, enemy, loc: me.loc },
      [
        kingdoms(1, [enemy, me]),
        ...battleParts(
          {
            sides: [theirs(0.1 + share), [{ ...one, wall: [52000, won ? 52000 : 48000] }]],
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
  const inField = my => [
    MailType.report_battle,
    { battleResult: 1, my, enemy, fo: field },
    [
      { type: MailModType.field_resource, my, kingdom: me, ...came(my), fo: field },
      ...battleParts(
        {
          sides: my ? [theirs(0.4), mine(0.1)] : [mine(0.1), theirs(0.4)],
          won: !my,
          lords: my ? turned : lords,
        },
        my,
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
  const horde = share => [
    {
      troops: [{ code: beast.code, amount: 60000 }],
      hurt: [{ code: beast.code, wounded: 0, dead: Math.round(60000 * share) }],
      power: Math.round(7500 * share),
    },
  ];
  const hunt = won => [
    MailType.report_monster,
    { battleResult: Number(won), my: 0, enemy: { code: beast.code, level: beast.level }, loc: beast.loc },
    [
      { type: MailModType.monster, my: 0, kingdom: me, monster: beast },
      battleParts({ sides: [mine(0.2), won ? horde(1) : []], won }, 0)[0],
      ...(won ? [...lootParts([], STORE), xp, fire] : []),
    ],
  ];
  const shrine = (held, code = held ? FoCode.shrine_1 : FoCode.shrine_3) => {
    const site = shrineRecord(
      [...land.shrines()].find(fo => fo.code === code && Boolean(fo.param.siege) === held) ||
        land.shrines()[0],
    );
    return { ...site, power: 480000, siege: held ? site.siege : undefined };
  };
  const ofBattlefield = (code, worldId) => ({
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
  const ofAlliance = {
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
  const siege = (my, held) => [
    MailType.report_shrine_battle,
    { battleResult: 1, my, enemy: { code: shrine(held).code }, loc: shrine(held).fo.loc },
    [
      { type: MailModType.shrine_battle, my, kingdom: me, ...came(my), shrine: shrine(held) },
      ...battleParts(
        {
          sides: my ? [theirs(0.4), ours(0.1)] : [ours(0.1), theirs(0.4)],
          won: !my,
          lords: my ? turned : lords,
        },
        my,
        MailModType.shrine_battle_troops,
      ),
    ],
  ];
  const assault = (my, building, isBF = false) => [
    MailType.report_building_battle,
    {
      battleResult: my ? 0 : 1,
      my,
      enemy: { code: building.code, building: { code: building.code } },
      loc: building.building.loc,
    },
    [
      { type: MailModType.building_battle_title, my, isBF, kingdom: me, ...came(my), building },
      ...battleParts(
        {
          sides: my ? [theirs(0.1), ours(0.5)] : [ours(0.1), theirs(0.5)],
          won: true,
          lords: my ? turned : lords,
        },
        my,
        MailModType.building_battle_dashboard,
      ),
    ],
  ];
  return {
    attack: attack(true, 0),
    lostAttack: attack(false, 0.4),
    defence: defence(true, 0),
    lostDefence: defence(false, 0.4),
    rally: [
      MailType.report_battle,
      { battleResult: 2, my: 0, enemy, loc },
      [
        kingdoms(0, [me, enemy]),
        ...battleParts({ sides: [ours(0.1), theirs(0.5)], won: true, lords }, 0),
        {
          type: MailModType.item_in_rally,
          rallyItems: [all.ally, me, all.hermit].map((kingdom, i) => ({
            kingdom,
            items: itemList(STORE.slice(i)),
          })),
        },
      ],
    ],
    fieldAttack: inField(0),
    fieldDefence: inField(1),
    hunt: hunt(true),
    lostHunt: hunt(false),
    siege: siege(0, true),
    siegeOfFree: siege(0, false),
    shrineDefence: siege(1, true),
    assault: assault(0, ofAlliance),
    buildingDefence: assault(1, ofAlliance),
    citadel: assault(0, ofBattlefield(FoCode.bf_center, 12), true),
    freeCitadel: assault(0, ofBattlefield(FoCode.bf_center), true),
    citadelDefence: assault(1, ofBattlefield(FoCode.bf_center, me.worldId), true),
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
        battleParts({ sides: [horde(1), mine(0.1)], won: false }, 1)[0],
        ...lootParts([], STORE),
      ],
    ],
    ...scoutSamples({ ...all, shrine, ofAlliance, ofBattlefield, field }),
  };
}

module.exports = { battleSamples };
