'use strict';
// A battlefield: two continents meet there, around a council in the middle. A side gets points when it takes a
// site, for every minute that it holds one, and for its fights, hunts and harvests.
const {
  AbilityCode,
  MarchType,
  FoCode,
  TroopCode,
  AbilityType,
  AllianceBuildingStatus,
} = require('../content/codes');
const { numbered } = require('../content/rows');
const { CommonLand, CommonWorld, atHome } = require('./common_world');
const { registerClass } = require('../services/persistent');
const { registerTimers } = require('../services/timers');
const { company } = require('../state/neighbour_troops');
const { CONTINENTS, createSiege, kinds } = require('./sieges');
const { abilities } = require('../state/tables');
const { sendFromNearby } = require('./shrines');

const SIZE = 1024;
const FAMILY = 208; // the battlefields' family of codes for fields and monsters
const ARMY = 24; // neighbours of each side
const gives = (name, list) => numbered(list, [`${name}_#`, `${name}_type_#`, `${name}_value_#`]);

const kind = (code, troops, territory, [point_1, point_2, point_bonus], ...abilities) => ({
  code,
  troops,
  territory,
  point_1,
  point_2,
  point_bonus,
  ...gives('ability', abilities),
  ...gives('buff', abilities),
});

const KINDS = new Map(
  [
    kind(
      FoCode.bf_shrine_1,
      400000,
      24,
      [20000, 200, 0.1],
      [AbilityCode.troops_attack, AbilityType.multi, 0.1],
      [AbilityCode.troops_speed, AbilityType.multi, 0.1],
    ),
    kind(
      FoCode.bf_shrine_2,
      150000,
      24,
      [8000, 80, 0.05],
      [AbilityCode.troops_defense, AbilityType.multi, 0.08],
    ),
    kind(FoCode.bf_shrine_3, 80000, 24, [4000, 40, 0], [AbilityCode.troops_hp, AbilityType.multi, 0.05]),
    kind(FoCode.bf_center, 100000, 126, [2000, 20, 0], [AbilityCode.gathering_speed, AbilityType.multi, 0.1]),
    kind(FoCode.bf_tower, 30000, 8, [500, 5, 0]),
  ].map(row => [row.code, row]),
);

const MARKS = new Map([
  [FoCode.bf_shrine_1, 7],
  [FoCode.bf_shrine_2, 8],
  [FoCode.bf_shrine_3, 8],
  [FoCode.bf_center, 9],
  [FoCode.bf_tower, 10],
]);

const MARKETS = new Map([
  [FoCode.bf_shrine_1, 3],
  [FoCode.bf_shrine_2, 2],
  [FoCode.bf_shrine_3, 1],
]); // how large their medal shops are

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

const TIMES = { rest: 90, open: 180, count: 20 }; // of shrines; buildings are always open
const PAUSE = 40000; // between attacks of neighbours, however fast the time goes

class BattleLand extends CommonLand {
  settleAll() {
    for (const [code, places] of PLACES) places.forEach((place, i) => this.raise(code, place, i));
  }
  raise(code, place, i) {
    const { world, game } = this;
    const { troops } = KINDS.get(code);
    const owner = (code === FoCode.bf_center && world.continents[i]) || 0;
    const rests = code < FoCode.bf_center;
    const siege = createSiege(this, this.build(code, ...place), {
      kind: 'battlefield',
      room: troops,
      reserve: troops / 2,
      guardians: [{ code: TroopCode.militia, amount: troops / 40 }],
      side: owner,
      isBase: Boolean(owner),
      market: MARKETS.get(code),
      ...(rests ? { times: TIMES, first: { ...TIMES, rest: 20 + 40 * i } } : {}),
    });
    if (!rests) siege.schedulePhases({ open: ((world.battle.ended - game.now()) / 1000) * game.fast });
  }
  sow() {
    for (const [x, y] of BASES) this.fill(x - 24, y - 24, 48, 120);
  }
}

// What windows and the map show of a site, besides its siege
function mapFields({ site, side, since, land, rules: { isBase } }) {
  const { _id, code, loc } = site;
  const [started, until] = [since, land.world.battle.ended].map(time => new Date(time).toISOString());
  return {
    code,
    info: KINDS.get(code),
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
  mapFields,
  onAttacked: siege => siege.land.world.guard(siege),
  recordFields: ({ site: { code } }) => ({ siegeBonus: abilities(KINDS.get(code)) }),
  onTaken: siege => siege.land.world.onTaken(siege),
};

class Battlefield extends CommonWorld {
  constructor(game, battle, continents) {
    super(game, battle.id, { continents, size: SIZE, family: FAMILY });
    this.battle = battle;
    continents.forEach((id, side) => {
      const army = atHome(game.world(id))
        .filter(({ allianceId }) => allianceId)
        .sort((a, b) => b.power - a.power)
        .slice(0, ARMY);
      for (const one of army) this.enter(one, this.camp(side));
    });
    game.schedule(game.now() + PAUSE, 'skirmish', this);
  }
  makeLand() {
    return new BattleLand(this, this.size);
  }
  camp(side) {
    return BASES[side].map(place => place + this.land.roll(40) - 20);
  }
  get players() {
    return this.people().filter(({ isNeighbour }) => !isNeighbour);
  }
  end() {
    const { players } = this;
    this.close();
    for (const player of players) this.game.moveViewer(player);
  }

  // Now and then somebody wants what the other side holds.
  skirmish() {
    const { game, land, battle } = this;
    if (game.now() >= battle.ended || game.worlds.get(this.id) !== this) return;
    const open = [...land.sieges.values()].filter(({ isOpen }) => isOpen);
    const siege = open[land.roll(open.length || 1)];
    const enemies =
      siege && !game.isQuiet && this.players.some(one => game.isActive(one))
        ? this.dwellers().filter(one => !one.marching && one.worldId !== siege.side)
        : [];
    const enemy = enemies[land.roll(enemies.length || 1)];
    if (enemy) sendFromNearby(siege, enemy, MarchType.battle, company(enemy, siege.rules.room / 10));
    game.schedule(game.now() + PAUSE, 'skirmish', this);
  }

  // The sites on the map of the whole field
  marks() {
    return [...this.land.sieges.values()].map(({ site, side, shield }) => ({
      type: MARKS.get(site.code),
      loc: site.loc,
      worldId: side || 0,
      open: shield,
    }));
  }

  onTaken({ side, site }) {
    const place = this.continents.indexOf(side);
    // Who still fights at the end of the battle changes nothing about who has won it.
    if (place >= 0 && this.game.now() < this.battle.ended)
      this.battle.points[place].siege += KINDS.get(site.code).point_1;
    for (const player of this.players) player.refreshStats();
  }
  // What a side's sites bring in a minute
  income(side) {
    const held = [...this.land.sieges.values()]
      .filter(siege => siege.side === this.continents[side] && !siege.rules.isBase)
      .map(({ site }) => KINDS.get(site.code));
    const sum = column => held.reduce((all, row) => all + row[column], 0);
    return Math.round(sum('point_2') * (1 + sum('point_bonus')));
  }
}

registerTimers({ skirmish: field => field.skirmish() });

registerClass(Battlefield, BattleLand);

module.exports = { Battlefield, KINDS };
