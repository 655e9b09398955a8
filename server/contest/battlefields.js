'use strict';
// The battlefield of two continents. A side gets points when it conquers a site, for every minute that it
// holds one, and for its players' fights, hunts and gathering.
const {
  AbilityCode,
  MarchType,
  FoCode,
  TroopCode,
  AbilityType,
  AllianceBuildingStatus,
} = require('../content/codes');
const { numberedColumns } = require('../content/rows');
const { CommonLand, CommonWorld, neighboursFreeForWar } = require('./common_world');
const { registerClass } = require('../services/persistent');
const { registerTimers } = require('../services/timers');
const { troopsOfSize } = require('../state/neighbour_troops');
const { CONTINENTS, createSiege, kinds } = require('./sieges');
const { abilitiesOf } = require('../state/tables');
const { startMarchNearSite } = require('./shrines');
const { isoDate } = require('../services/dates');

const SIZE = 1024;
const FAMILY = 208; // groups the codes of its fields and monsters
const NEIGHBOURS_PER_SIDE = 24;
const bonusColumns = (name, list) =>
  numberedColumns(list, [`${name}_#`, `${name}_type_#`, `${name}_value_#`]);

const siteRow = (code, troops, territory, [point_1, point_2, point_bonus], ...abilities) => ({
  code,
  troops,
  territory,
  point_1,
  point_2,
  point_bonus,
  ...bonusColumns('ability', abilities),
  ...bonusColumns('buff', abilities),
});

const SITE_KINDS = new Map(
  [
    siteRow(
      FoCode.bf_shrine_1,
      400000,
      24,
      [20000, 200, 0.1],
      [AbilityCode.troops_attack, AbilityType.multi, 0.1],
      [AbilityCode.troops_speed, AbilityType.multi, 0.1],
    ),
    siteRow(
      FoCode.bf_shrine_2,
      150000,
      24,
      [8000, 80, 0.05],
      [AbilityCode.troops_defense, AbilityType.multi, 0.08],
    ),
    siteRow(FoCode.bf_shrine_3, 80000, 24, [4000, 40, 0], [AbilityCode.troops_hp, AbilityType.multi, 0.05]),
    siteRow(
      FoCode.bf_center,
      100000,
      126,
      [2000, 20, 0],
      [AbilityCode.gathering_speed, AbilityType.multi, 0.1],
    ),
    siteRow(FoCode.bf_tower, 30000, 8, [500, 5, 0]),
  ].map(row => [row.code, row]),
);

const MAP_SYMBOLS = new Map([
  [FoCode.bf_shrine_1, 7],
  [FoCode.bf_shrine_2, 8],
  [FoCode.bf_shrine_3, 8],
  [FoCode.bf_center, 9],
  [FoCode.bf_tower, 10],
]);

const SHOP_SIZES = new Map([
  [FoCode.bf_shrine_1, 3],
  [FoCode.bf_shrine_2, 2],
  [FoCode.bf_shrine_3, 1],
]); // size of each shrine's medal shop

const BASES = [
  [170, 512],
  [854, 512],
];

const PLACES = [
  [FoCode.bf_shrine_1, [[512, 512]]],
  [
    FoCode.bf_shrine_2,
    [
      [512, 625],
      [512, 399],
    ],
  ],
  [
    FoCode.bf_shrine_3,
    [
      [380, 590],
      [644, 590],
      [380, 434],
      [644, 434],
    ],
  ],
  [FoCode.bf_center, [...BASES, [512, 724], [512, 300]]],
  [
    FoCode.bf_tower,
    [
      [290, 512],
      [734, 512],
      [340, 690],
      [684, 690],
      [340, 334],
      [684, 334],
    ],
  ],
];

const TIMES = { rest: 90, open: 180, count: 20 }; // of shrines; other sites are always open
const ATTACK_PAUSE = 40000; // between attacks of neighbours, however fast the server's clock runs

class BattleLand extends CommonLand {
  placeInitialObjects() {
    for (const [code, places] of PLACES) places.forEach((place, i) => this.createSite(code, place, i));
  }
  createSite(code, place, i) {
    const { world, game } = this;
    const { troops } = SITE_KINDS.get(code);
    const owner = (code === FoCode.bf_center && world.continents[i]) || 0;
    const rests = code < FoCode.bf_center;
    const siege = createSiege(this, this.createWithoutPush(code, ...place), {
      kind: 'battlefield',
      room: troops,
      reserve: troops / 2,
      guardians: [{ code: TroopCode.militia, amount: troops / 40 }],
      side: owner,
      isBase: Boolean(owner),
      market: SHOP_SIZES.get(code),
      ...(rests ? { times: TIMES, first: { ...TIMES, rest: 20 + 40 * i } } : {}),
    });
    if (!rests) siege.startRound({ open: ((world.battle.ended - game.now()) / 1000) * game.fast });
  }
  spawnInitialFieldsAndMonsters() {
    for (const [x, y] of BASES) this.spawnAreaWithoutPush(x - 24, y - 24, 48, 120);
  }
}

// The members of a site's record that don't come from its siege
function extraMapParam({ site, side, since, land, rules: { isBase } }) {
  const { _id, code, loc } = site;
  const [started, until] = [since, land.world.battle.ended].map(isoDate);
  return {
    code,
    info: SITE_KINDS.get(code),
    building: {
      _id,
      code,
      status: AllianceBuildingStatus.normal,
      loc,
      ...(side ? { siege: { worldId: side, started, until, isBase } } : {}),
    },
  };
}

kinds.battlefield = {
  sides: CONTINENTS,
  extraMapParam,
  callNeighboursIfUnguarded: siege => siege.land.world.callNeighboursIfUnguarded(siege),
  holderBenefits: ({ site: { code } }) => ({ siegeBonus: abilitiesOf(SITE_KINDS.get(code)) }),
  onSiteTaken(siege) {
    const { world } = siege.land;
    world.addConquestPoints(siege);
    for (const player of world.players) player.refreshStats();
  },
};

const sumColumn = (rows, column) => rows.reduce((sum, row) => sum + row[column], 0);

class Battlefield extends CommonWorld {
  constructor(game, battle, continents) {
    super(game, battle.id, { continents, size: SIZE, family: FAMILY });
    this.battle = battle;
    continents.forEach((id, side) => {
      const army = neighboursFreeForWar(game.world(id))
        .filter(({ allianceId }) => allianceId)
        .sort((a, b) => b.power - a.power)
        .slice(0, NEIGHBOURS_PER_SIDE);
      for (const one of army) this.enter(one, this.randomPositionInCamp(side));
    });
    game.schedule(game.now() + ATTACK_PAUSE, 'repeatBattlefieldAttack', this);
  }
  createLand() {
    return new BattleLand(this, this.size);
  }
  randomPositionInCamp(side) {
    return BASES[side].map(place => place + this.land.roll(40) - 20);
  }
  get players() {
    return this.playersAndNeighbours().filter(({ isNeighbour }) => !isNeighbour);
  }

  // Lets a neighbour attack a site of the other side, at regular intervals.
  attackAndScheduleNext() {
    const { game, land, battle } = this;
    if (game.now() >= battle.ended || game.worlds.get(this.id) !== this) return;
    const open = [...land.sieges.values()].filter(({ isOpen }) => isOpen);
    const siege = open[land.roll(open.length || 1)];
    const enemies =
      siege && !game.isQuiet && this.players.some(one => game.isOnlineAndActive(one))
        ? this.neighboursWithCastleHere().filter(one => !one.marching && one.worldId !== siege.side)
        : [];
    const enemy = enemies[land.roll(enemies.length || 1)];
    if (enemy) startMarchNearSite(siege, enemy, MarchType.battle, troopsOfSize(enemy, siege.rules.room / 10));
    game.schedule(game.now() + ATTACK_PAUSE, 'repeatBattlefieldAttack', this);
  }

  overviewSites() {
    return [...this.land.sieges.values()].map(({ site, side, shield }) => ({
      type: MAP_SYMBOLS.get(site.code),
      loc: site.loc,
      worldId: side || 0,
      open: shield,
    }));
  }

  addConquestPoints({ side, site }) {
    const place = this.continents.indexOf(side);
    // Conquests after the end of the battle give no points.
    if (place >= 0 && this.game.now() < this.battle.ended)
      this.battle.points[place].siege += SITE_KINDS.get(site.code).point_1;
  }
  pointsPerMinute(side) {
    const held = [...this.land.sieges.values()]
      .filter(siege => siege.side === this.continents[side] && !siege.rules.isBase)
      .map(({ site }) => SITE_KINDS.get(site.code));
    return Math.round(sumColumn(held, 'point_2') * (1 + sumColumn(held, 'point_bonus')));
  }
}

registerTimers({ repeatBattlefieldAttack: battlefield => battlefield.attackAndScheduleNext() });

registerClass(Battlefield, BattleLand);

module.exports = { Battlefield, SITE_KINDS };
