'use strict';
// A tournament of the eight continents, which takes six days. Two at a time meet on a battlefield; the
// winners advance, and the last battles decide the first places.
//
// game.tournament                  the current tournament
//   battles                          by the id of their world: { id, round, started, ended, points: [two sides] }
//   continentsOfBattle(battle)       the opponents; fewer than two while earlier battles are undecided
//   sidePointsRecords(battle)
//   resultIfEnded(battle)            undefined before the end
//   enterBattlefield(kingdom, id), leaveBattlefield(kingdom)
const dice = require('../services/dice');
const { Persistent, registerClass } = require('../services/persistent');
const { refuse } = require('../services/refuse');
const { Battlefield } = require('./battlefields');
const { MINUTE, HOUR, DAY } = require('../services/durations');

const ROUND_DAYS = [0, 1, 2, 4, 6]; // first day of each round, and the last day's end

const [WINNER, LOSER] = [0, 1];

const refToWinnerOf = id => ({ id, place: WINNER });
const refToLoserOf = id => ({ id, place: LOSER });

// [id of the battle's world, the two sides]. A side is a continent's number, or the winner or loser of an
// earlier battle.
const BATTLES = [
  [10101, 1, 2],
  [10102, 3, 4],
  [10201, 5, refToWinnerOf(10101)],
  [10202, 6, refToWinnerOf(10102)],
  [10203, refToLoserOf(10101), refToLoserOf(10102)],
  [10301, 7, refToWinnerOf(10201)],
  [10302, 8, refToWinnerOf(10202)],
  [10303, refToLoserOf(10201), refToLoserOf(10202)],
  [10401, refToWinnerOf(10301), refToWinnerOf(10302)],
  [10402, refToLoserOf(10301), refToLoserOf(10302)],
];

// Columns of the ranking: [action counter, points for each]
const COUNTED_ACTIONS = { kill: ['kill', 1], gathering: ['gather', 0.01], monster: ['monster', 500] };

class Tournament extends Persistent {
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
          luck: { seed: id + game.dayNumber() * 7919 }, // varies the results of neighbours
          points: sides.map(() => ({ siege: 0, kill: 0, gathering: 0, monster: 0 })),
          known: new Map(),
        },
      ]),
    );
    this.setTimes(game.now() - HOUR);
  }
  setTimes(begins) {
    Object.assign(this, { begins, ends: begins + ROUND_DAYS.at(-1) * DAY });
    for (const battle of this.battles.values()) {
      const [started, ended] = [battle.round - 1, battle.round].map(i => begins + ROUND_DAYS[i] * DAY);
      Object.assign(battle, { started, ended, counted: started });
    }
  }
  // For tests. With round 0, the tournament is about to start.
  moveToEndOfRound(round, secondsLeft) {
    this.setTimes(this.game.now() + secondsLeft * 1000 - ROUND_DAYS[round] * DAY);
  }

  isBattleOn({ started, ended }) {
    return started <= this.game.now() && this.game.now() < ended;
  }
  continentsOfBattle({ sides }) {
    return sides.flatMap(side => {
      if (!side.id) return [side];
      const before = this.battles.get(side.id);
      const won = this.resultIfEnded(before);
      return won
        ? [this.continentsOfBattle(before)[side.place === WINNER ? won.winner : 1 - won.winner]]
        : [];
    });
  }
  resultIfEnded(battle) {
    if (this.game.now() < battle.ended) return undefined;
    const points = this.totals(battle);
    return { points, winner: Number(points[1] > points[0]) };
  }
  totals(battle) {
    this.updateSidePoints(battle);
    return battle.points.map(({ siege, kill, gathering, monster }) => siege + kill + gathering + monster);
  }
  sidePointsRecords(battle) {
    const totals = this.totals(battle);
    return this.continentsOfBattle(battle).map((worldId, side) => ({
      worldId,
      side,
      total: totals[side],
      ...battle.points[side],
    }));
  }

  // Adds the points earned since the last call: those of players, those of held sites, and random ones for
  // neighbours.
  updateSidePoints(battle) {
    const { game } = this;
    const world = game.worlds.get(battle.id);
    const minutes = Math.floor((Math.min(game.now(), battle.ended) - battle.counted) / MINUTE);
    for (const player of world?.players || []) this.addPointsForNewActions(battle, player);
    if (minutes < 1) return;
    battle.counted += minutes * MINUTE;
    battle.points.forEach((points, side) => {
      const luck = 50 + dice(battle.luck)(100);
      points.siege += minutes * (world ? world.pointsPerMinute(side) : 2 * luck);
      points.kill += minutes * luck;
      points.gathering += Math.floor((minutes * luck) / 3);
      points.monster += Math.floor((minutes * luck) / 2);
    });
  }
  addPointsForNewActions(battle, player) {
    const points = battle.points[this.continentsOfBattle(battle).indexOf(player.worldId)];
    const before = battle.known.get(player._id);
    const done = Object.fromEntries(
      Object.entries(COUNTED_ACTIONS).map(([name, [action]]) => [name, player.actionCounts[action] || 0]),
    );
    battle.known.set(player._id, done);
    if (before && this.isBattleOn(battle))
      for (const [name, [, price]] of Object.entries(COUNTED_ACTIONS))
        points[name] += Math.round(done[name] * price) - Math.round(before[name] * price);
  }

  // --- moving to a battlefield

  // The world of a current battle, created on first use
  findOrCreateBattlefieldIfOn(battleId) {
    const battle = this.battles.get(battleId);
    if (!battle || !this.isBattleOn(battle)) return undefined;
    return (
      this.game.worlds.get(battleId) || new Battlefield(this.game, battle, this.continentsOfBattle(battle))
    );
  }
  enterBattlefield(kingdom, battleId) {
    const world = this.findOrCreateBattlefieldIfOn(battleId);
    const side = world ? world.continents.indexOf(kingdom.worldId) : -1;
    if (side < 0 || kingdom.bf.status) throw refuse('cant_move');
    const fo = world.enter(kingdom, world.randomPositionInCamp(side));
    world.battle.known.delete(kingdom._id); // earlier actions, at home, don't count
    this.addPointsForNewActions(world.battle, kingdom);
    return fo;
  }
  leaveBattlefield(kingdom) {
    const world = this.game.worlds.get(kingdom.bf.worldId);
    if (!(world instanceof Battlefield)) throw refuse('cant_move');
    const { battle } = world;
    this.addPointsForNewActions(battle, kingdom);
    const fo = world.leave(kingdom, !this.isBattleOn(battle));
    if (!this.isBattleOn(battle) && !world.players.length) world.close();
    return fo;
  }
}

// The current tournament. A new one starts a day after the end of the last, whose battlefields are closed
// then.
function replaceTournamentIfOver(game, last) {
  if (last && game.now() <= last.ends + DAY) return last;
  for (const id of last?.battles.keys() || []) game.worlds.get(id)?.close();
  return new Tournament(game);
}

registerClass(Tournament);

module.exports = { replaceTournamentIfOver };
