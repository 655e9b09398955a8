'use strict';
// The battlefields: eight continents in a tournament of six days. Two continents at a time meet on a
// field of their own; the winners go on, and on the last days they fight for the first places. A side
// gets points when it takes a site, for every minute that it holds one, and for its fights, hunts and
// harvests.
//
// game.tournament                  the tournament that is on
//   battles                          by the id of their world: { id, round, started, ended, points: [two sides] }
// continents(battle)               the continents that meet; fewer than two while some aren't known yet
//   ranking(battle), result(battle)  result: none before its end
//   enter(kingdom, id), leave(kingdom)
const { A, MULTI } = require('../content/codes');
const { numbered } = require('../content/rows');
const { CommonLand, CommonWorld, atHome } = require('./common_world');
const dice = require('../services/dice');
const { Kept, known } = require('../services/kept');
const { later } = require('../services/timers');
const { TYPE } = require('../state/map_codes');
const { refuse } = require('../services/refuse');
const { CONTINENTS, add, kinds } = require('./sieges');
const { abilities } = require('../state/tables');
const { send } = require('./shrines');

const HOUR = 3600 * 1000;
const DAY = 24 * HOUR;
const MINUTE = 60000;
const BEGINS = [0, 1, 2, 4, 6]; // each round, and the end: days
const SIZE = 1024;
const FAMILY = 208; // the battlefields' family of codes for fields and monsters
const ARMY = 24; // neighbours of each side

// Who meets: a continent, or the winner or loser of another battle
const [WINNER, LOSER] = [0, 1];
const winner = id => ({ id, place: WINNER });
const loser = id => ({ id, place: LOSER });
const BATTLES = [
  [10101, 1, 2],
  [10102, 3, 4],
  [10201, 5, winner(10101)],
  [10202, 6, winner(10102)],
  [10203, loser(10101), loser(10102)],
  [10301, 7, winner(10201)],
  [10302, 8, winner(10202)],
  [10303, loser(10201), loser(10202)],
  [10401, winner(10301), winner(10302)],
  [10402, loser(10301), loser(10302)],
];

// --- the land: a council in the middle, and the same sites on both sides

const [VALOR, WISDOM, MERCY, CITADEL, POST] = [20800201, 20800202, 20800203, 20800301, 20800302];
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
    kind(VALOR, 400000, 24, [20000, 200, 0.1], [A.troops_attack, MULTI, 0.1], [A.troops_speed, MULTI, 0.1]),
    kind(WISDOM, 150000, 24, [8000, 80, 0.05], [A.troops_defense, MULTI, 0.08]),
    kind(MERCY, 80000, 24, [4000, 40, 0], [A.troops_hp, MULTI, 0.05]),
    kind(CITADEL, 100000, 126, [2000, 20, 0], [A.gathering_speed, MULTI, 0.1]),
    kind(POST, 30000, 8, [500, 5, 0]),
  ].map(row => [row.code, row]),
);
const MARKS = new Map([
  [VALOR, 7],
  [WISDOM, 8],
  [MERCY, 8],
  [CITADEL, 9],
  [POST, 10],
]);
const MARKETS = new Map([
  [VALOR, 3],
  [WISDOM, 2],
  [MERCY, 1],
]); // how large their medal shops are
const BASES = [
  [170, 512],
  [854, 512],
];
const PLACES = [
  [VALOR, [[512, 512]]],
  [
    WISDOM,
    [
      [512, 625],
      [512, 399],
    ],
  ],
  [
    MERCY,
    [
      [380, 590],
      [644, 590],
      [380, 434],
      [644, 434],
    ],
  ],
  [CITADEL, [...BASES, [512, 724], [512, 300]]],
  [
    POST,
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
const SOLDIERS = 50100101; // of nobody
const TIMES = { rest: 90, open: 180, count: 20 }; // of shrines; buildings are always open
const PAUSE = 40000; // between attacks of neighbours, however fast the time goes

class BattleLand extends CommonLand {
  settleAll() {
    for (const [code, places] of PLACES) places.forEach((place, i) => this.raise(code, place, i));
  }
  raise(code, place, i) {
    const { world, game } = this;
    const { troops } = KINDS.get(code);
    const owner = (code === CITADEL && world.continents[i]) || 0;
    const rests = code < CITADEL;
    const siege = add(this, this.build(code, ...place), {
      kind: 'battlefield',
      room: troops,
      reserve: troops / 2,
      guardians: [{ code: SOLDIERS, amount: troops / 40 }],
      side: owner,
      isBase: Boolean(owner),
      market: MARKETS.get(code),
      ...(rests ? { times: TIMES, first: { ...TIMES, rest: 20 + 40 * i } } : {}),
    });
    if (!rests) siege.plan({ open: ((world.battle.ended - game.now()) / 1000) * game.fast });
  }
  sow() {
    for (const [x, y] of BASES) this.fill(x - 24, y - 24, 48, 120);
  }
}

// What windows and the map show of a site, besides its siege
function shown({ site, side, since, rules: { isBase } }) {
  const { _id, code, loc } = site;
  return {
    code,
    info: KINDS.get(code),
    building: {
      _id,
      code,
      status: 1,
      loc,
      ...(side ? { siege: { worldId: side, started: new Date(since).toISOString(), isBase } } : {}),
    },
  };
}

// Friends hold what has no guards.
function attacked({ land, site, side, rules }) {
  if (side)
    land.marshal.callFriends(
      site,
      { members: land.world.dwellers().filter(({ worldId }) => worldId === side) },
      rules.room / 20,
    );
}

kinds.battlefield = {
  sides: CONTINENTS,
  shown,
  attacked,
  more: ({ site: { code } }) => ({ siegeBonus: abilities(KINDS.get(code)) }),
  taken: siege => siege.land.world.taken(siege),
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
    game.at(game.now() + PAUSE, 'skirmish', this);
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
    for (const player of players) this.game.follow(player);
  }

  // Now and then somebody wants what the other side holds.
  skirmish() {
    const { game, land, battle } = this;
    if (game.now() >= battle.ended || game.worlds.get(this.id) !== this) return;
    const open = [...land.sieges.values()].filter(({ isOpen }) => isOpen);
    const siege = open[land.roll(open.length || 1)];
    const enemies =
      siege && !game.isQuiet && this.players.some(one => game.isThere(one))
        ? this.dwellers().filter(one => !one.marching && one.worldId !== siege.side)
        : [];
    const enemy = enemies[land.roll(enemies.length || 1)];
    if (enemy) send(siege, enemy, TYPE.battle, land.marshal.host(enemy, siege.rules.room / 10));
    game.at(game.now() + PAUSE, 'skirmish', this);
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

  taken({ side, site }) {
    const place = this.continents.indexOf(side);
    if (place >= 0) this.battle.points[place].siege += KINDS.get(site.code).point_1;
    for (const player of this.players) player.grown();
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

later({ skirmish: field => field.skirmish() });

// --- the tournament

// What each deed counts as in the ranking, and its points
const DEEDS = { kill: ['kill', 1], gathering: ['gather', 0.01], monster: ['monster', 500] };

class Tournament extends Kept {
  constructor(game) {
    super();
    this.game = game;
    this.battles = new Map(
      BATTLES.map(([id, ...sides]) => [
        id,
        {
          id,
          round: Math.floor(id / 100) % 10,
          sides,
          luck: { seed: id },
          points: sides.map(() => ({ siege: 0, kill: 0, gathering: 0, monster: 0 })),
          known: new Map(),
        },
      ]),
    );
    this.plan(game.now() - HOUR);
  }
  plan(begins) {
    Object.assign(this, { begins, ends: begins + BEGINS.at(-1) * DAY });
    for (const battle of this.battles.values()) {
      const [started, ended] = [battle.round - 1, battle.round].map(i => begins + BEGINS[i] * DAY);
      Object.assign(battle, { started, ended, counted: started });
    }
  }
  // For tests: puts the tournament to so many seconds before the end of a day. Day 0 ends when the
  // tournament begins.
  goTo(day, left) {
    this.plan(this.game.now() + left * 1000 - BEGINS[day] * DAY);
  }

  isOn({ started, ended }) {
    return started <= this.game.now() && this.game.now() < ended;
  }
  continents({ sides }) {
    return sides.flatMap(side => {
      if (!side.id) return [side];
      const before = this.battles.get(side.id);
      const won = this.result(before);
      return won ? [this.continents(before)[side.place === WINNER ? won.winner : 1 - won.winner]] : [];
    });
  }
  result(battle) {
    if (this.game.now() < battle.ended) return undefined;
    const points = this.totals(battle);
    return { points, winner: Number(points[1] > points[0]) };
  }
  totals(battle) {
    this.count(battle);
    return battle.points.map(({ siege, kill, gathering, monster }) => siege + kill + gathering + monster);
  }
  ranking(battle) {
    const totals = this.totals(battle);
    return this.continents(battle).map((worldId, side) => ({
      worldId,
      side,
      total: totals[side],
      ...battle.points[side],
    }));
  }

  // All that was done until now, by players and others
  count(battle) {
    const { game } = this;
    const world = game.worlds.get(battle.id);
    const minutes = Math.floor((Math.min(game.now(), battle.ended) - battle.counted) / MINUTE);
    for (const player of world?.players || []) this.credit(battle, player);
    if (minutes < 1) return;
    battle.counted += minutes * MINUTE;
    battle.points.forEach((points, side) => {
      const luck = 50 + dice(battle.luck)(100);
      points.siege += minutes * (world ? world.income(side) : 2 * luck);
      points.kill += minutes * luck;
      points.gathering += Math.floor((minutes * luck) / 3);
      points.monster += Math.floor((minutes * luck) / 2);
    });
  }
  credit(battle, player) {
    const points = battle.points[this.continents(battle).indexOf(player.worldId)];
    const before = battle.known.get(player._id);
    const done = Object.fromEntries(
      Object.entries(DEEDS).map(([name, [deed]]) => [name, player.deeds[deed] || 0]),
    );
    battle.known.set(player._id, done);
    if (before && this.isOn(battle))
      for (const [name, [, price]] of Object.entries(DEEDS))
        points[name] += Math.round(done[name] * price) - Math.round(before[name] * price);
  }

  // --- going to a battlefield

  // The world of a battle that is on, made when somebody first looks
  open(id) {
    const battle = this.battles.get(id);
    if (!battle || !this.isOn(battle)) return undefined;
    return this.game.worlds.get(id) || new Battlefield(this.game, battle, this.continents(battle));
  }
  enter(kingdom, id) {
    const world = this.open(id);
    const side = world ? world.continents.indexOf(kingdom.worldId) : -1;
    if (side < 0 || kingdom.bf.status) throw refuse('cant_move');
    const fo = world.enter(kingdom, world.camp(side));
    world.battle.known.delete(kingdom._id); // what he did at home doesn't count
    this.credit(world.battle, kingdom);
    return fo;
  }
  leave(kingdom) {
    const world = this.game.worlds.get(kingdom.bf.worldId);
    if (!(world instanceof Battlefield)) throw refuse('cant_move');
    const { battle } = world;
    this.credit(battle, kingdom);
    const fo = world.leave(kingdom, !this.isOn(battle));
    if (!this.isOn(battle) && !world.players.length) world.close();
    return fo;
  }
}

// The tournament that is on. The next one begins a day after the last has ended. Whoever is still on a
// battlefield comes home then.
function current(game, last) {
  if (last && game.now() <= last.ends + DAY) return last;
  for (const id of last?.battles.keys() || []) game.worlds.get(id)?.end();
  return new Tournament(game);
}

known(Battlefield, BattleLand, Tournament);

module.exports = { Tournament, current, KINDS };
