'use strict';
// The invasion of an alliance: after its leader has opened a monsters' fortress, waves of monsters attack the members'
// castles. A fight against monsters follows the same rules as one against players.
const { pushAlarmCounts } = require('./alarms');
const { troopsAtHome } = require('./armies');
const { setOnFire, defenceStrength, supportingMarches } = require('./castles');
const fights = require('./fights');
const dragons = require('../chain/dragons');
const { registerTimers } = require('../services/timers');
const { refuse } = require('../services/refuse');
const { on } = require('../state/events');
const { countTroops } = require('../state/map_codes');
const { currentWeekNumber } = require('../quest/action_counts');
const { personRecord } = require('../social/mail_parts');
const {
  MailType,
  MailModType,
  FoCode,
  ItemCode,
  MarchType,
  MarchState,
  MemberRank,
  MonsterInvadeDifficulty,
} = require('../content/codes');
const { MINUTE } = require('../services/durations');
const { distance } = require('../state/land');

const PACE = 2; // seconds a cell
const MIN_TARGETS = 4; // castles that each wave attacks, or more if more players are online
const HORDE = [FoCode.monster_5, FoCode.monster_4, FoCode.monster_1, FoCode.monster_2, FoCode.monster_3]; // the worst come last
const KINDS = 3; // kinds of monsters in a wave
const MIGHT = 15; // strength of one monster
// By difficulty: the number of waves, a factor for the number of monsters, and the prize for each wave that was beaten
const INVASIONS = {
  [MonsterInvadeDifficulty.easy]: { waves: 5, times: 1, prize: { code: ItemCode.gold_chest, amount: 1 } },
  [MonsterInvadeDifficulty.normal]: { waves: 7, times: 10, prize: { code: ItemCode.gold_chest, amount: 2 } },
  [MonsterInvadeDifficulty.hard]: {
    waves: 9,
    times: 100,
    prize: { code: ItemCode.platinum_chest, amount: 1 },
  },
};
const MOST_PRIZES = 9; // in a week; the invasion that exceeds this still pays in full
// If all waves together are at most this many times as strong as the defenders, less than half of these fall
const BEARABLE = 1.5;

const hasRunningInvasion = monsterFortress => monsterFortress.param.status === 1;
const hasFortressRested = (game, { param }) =>
  Date.parse(param.startDate) + (param.startCooltime * MINUTE) / game.fast <= game.now();

// Monsters spare players who are offline, at a war or behind a peace shield.
const isPresentAndUnshielded = (person, { id: worldId }) =>
  person.loc?.[0] === worldId &&
  !person.look?.shield &&
  (person.isNeighbour || person.game.isConnected(person));

// Later waves have more and stronger monsters.
function monstersOfWave(wave, difficulty = MonsterInvadeDifficulty.easy) {
  const first = Math.min(wave - 1, HORDE.length - KINDS);
  const some = 10 * wave * INVASIONS[difficulty].times;
  return HORDE.slice(first, first + KINDS).map((code, i) => ({ code, amount: some * (KINDS - i) }));
}
const strengthOfMonsters = horde => MIGHT * countTroops(horde);
const monstersOfAllWaves = difficulty =>
  Array.from({ length: INVASIONS[difficulty].waves }, (_, i) => monstersOfWave(i + 1, difficulty)).flat();

// Sends monsters to a castle. They fight there only if they belong to an `invasion`.
function sendMonstersToCastle({ land, game }, monsterFortress, { loc, _id }, wave, invasion) {
  const cells = distance(monsterFortress.loc, loc);
  const time = Math.max(1, Math.round((PACE * cells) / game.fast));
  const start = game.now();
  const arrival = start + time * 1000;
  const march = {
    _id: game.newId('march'),
    kingdomId: monsterFortress._id,
    allianceId: '',
    worldId: land.world.id,
    fromLoc: monsterFortress.loc,
    toLoc: loc,
    marchType: MarchType.monster_invade,
    state: MarchState.march,
    distance: cells,
    time,
    startTime: new Date(start).toISOString(),
    endTime: new Date(arrival).toISOString(),
    troops: monstersOfWave(wave, invasion?.difficulty),
    param: { wave },
    isRally: false,
    attackTime: 0,
    targetKingdomId: _id,
  };
  land.upsertMarch(march);
  pushAlarmCounts(land.world.findPersonInAnyWorld(_id));
  if (invasion) invasion.last = Math.max(invasion.last || 0, arrival);
  game.schedule(arrival, 'monstersArrive', land, monsterFortress, march, invasion);
  return march;
}

function fightMonstersAtCastle(land, monsterFortress, march, invasion) {
  const { marchControl, world } = land;
  const { troops, targetKingdomId, toLoc } = march;
  const { wave } = march.param;
  const victim = world.findPersonInAnyWorld(targetKingdomId);
  if (!victim) return;
  const isAway = !isPresentAndUnshielded(victim, world) || String(victim.loc) !== String(toLoc);
  if (isAway) return void invasion.lost.add(wave);
  const home = troopsAtHome(victim);
  const [ours, theirs] = [defenceStrength(marchControl, victim, home), strengthOfMonsters(troops)];
  const isWon = theirs > ours;
  const beaten = troops.map(({ code, amount }) => ({
    code,
    wounded: 0,
    dead: isWon ? Math.round(amount * fights.casualtyRate(ours, theirs)) : amount,
  }));
  const points = beaten.reduce((sum, { dead }) => sum + dead * wave, 0);
  invasion.points.set(victim, (invasion.points.get(victim) || 0) + points);
  const friends = supportingMarches(marchControl, victim);
  if (victim.isNeighbour && !friends.length) return; // no players are involved
  if (isWon) invasion.lost.add(wave);
  const share = fights.casualtyRate(theirs, ours);
  const hurt = fights.hospitalizeFallenAndGetLosses(victim, fights.casualties(home, share));
  // Supporting troops of players who are offline take no casualties.
  for (const one of friends) {
    const { person } = marchControl.orderOf(one);
    const isThere = person.isNeighbour || person.game.isConnected(person);
    fights.removeFallenAndGetNumber(marchControl, one, isThere ? share : 0);
  }
  const kingdom = personRecord(world, victim);
  if (isWon) setOnFire(marchControl, victim);
  fights.countOutcomeAndMailReports(
    {
      sides: [
        [{ troops, hurt: beaten, power: MIGHT * beaten.reduce((sum, { dead }) => sum + dead, 0) }],
        [
          { person: victim, kingdom, troops: home, hurt, dragos: dragons.guardRecords(victim) },
          ...friends.map(one => fights.fighterRecord(marchControl, one)),
        ],
      ],
      isWon,
    },
    my => ({
      type: MailType.report_monster_invade_battle,
      subject: { difficulty: invasion.difficulty, wave, loc: victim.loc },
      part: {
        type: MailModType.monster_invasion_wave_result,
        my,
        kingdom,
        monster: { code: troops[0].code, power: theirs, loc: monsterFortress.loc },
      },
    }),
  );
}

const playersOf = ({ alliances }, allianceId) =>
  (alliances.get(allianceId)?.members || []).filter(({ isNeighbour }) => !isNeighbour);

// The player's prizes and points of this week, also those won in other alliances
function invasionGainsThisWeek(person) {
  const turn = currentWeekNumber(person.game);
  if (person.invasions?.turn !== turn) person.invasions = { turn, prizes: 0, points: 0 };
  return person.invasions;
}

// Adds the points and prizes to those of this week, and mails each player his result, rank and prize.
function countGainsAndMailInvasionResults(
  world,
  { wave: last, maxWave },
  { allianceId, difficulty, points, lost },
) {
  const best = [...points].sort((a, b) => b[1] - a[1]).map(([person]) => person);
  const wave = last - lost.size;
  for (const person of playersOf(world, allianceId)) {
    const gains = invasionGainsThisWeek(person);
    const prizes = gains.prizes < MOST_PRIZES ? wave : 0;
    const { code, amount } = INVASIONS[difficulty].prize;
    gains.prizes += prizes;
    gains.points = (gains.points || 0) + (points.get(person) || 0); // for the ranking of the event
    person.sendMail(MailType.system_monster_invade_result, {}, [
      {
        type: MailModType.monster_invasion_result,
        rank: best.indexOf(person) + 1,
        difficulty,
        point: points.get(person) || 0,
        wave,
        maxWave,
      },
      ...(prizes
        ? [{ type: MailModType.claim_items, items: [{ code, amount: amount * prizes }], claimed: false }]
        : []),
    ]);
  }
}

// Sends the next wave to all players who are online and to some neighbours. After the last wave, or when no player is
// online, the invasion ends as soon as all monsters have arrived.
function sendWaveOrEndInvasion(world, monsterFortress, invasion) {
  const { land, game } = world;
  const { wave, maxWave, waveInterval } = monsterFortress.param;
  const people = (world.alliances.get(invasion.allianceId)?.members || []).filter(one =>
    isPresentAndUnshielded(one, world),
  );
  const [friends, players] = [true, false].map(side =>
    people.filter(one => Boolean(one.isNeighbour) === side),
  );
  const scheduleNextWave = (time, param) => {
    const waveDate = new Date(time).toISOString();
    land.upsert({ ...monsterFortress, param: { ...monsterFortress.param, ...param, waveDate } });
    game.schedule(time, 'sendWaveOrEndInvasion', world, monsterFortress, invasion);
  };
  if (wave === maxWave || !players.length) {
    if (invasion.last > game.now()) return scheduleNextWave(invasion.last);
    countGainsAndMailInvasionResults(world, monsterFortress.param, invasion);
    return land.upsert({ ...monsterFortress, param: { ...monsterFortress.param, status: 0, wave: 0 } });
  }
  const turn = (wave * MIN_TARGETS) % (friends.length || 1);
  const victims = new Set([...players, ...friends.slice(turn), ...friends]);
  for (const victim of [...victims].slice(0, Math.max(MIN_TARGETS, players.length)))
    sendMonstersToCastle(world, monsterFortress, victim, wave + 1, invasion);
  return scheduleNextWave(game.now() + (waveInterval * MINUTE) / game.fast, { wave: wave + 1 });
}

registerTimers({
  sendWaveOrEndInvasion,
  monstersArrive(land, monsterFortress, march, invasion) {
    land.removeMarch(Object.assign(march, { state: MarchState.finished }));
    pushAlarmCounts(land.world.findPersonInAnyWorld(march.targetKingdomId));
    if (invasion) fightMonstersAtCastle(land, monsterFortress, march, invasion);
  },
});

const isInvaded = ({ land }, allianceId) =>
  [...land.objects.values()].some(
    fo => fo.code === FoCode.monster_fortress && hasRunningInvasion(fo) && fo.param.alliance === allianceId,
  );

function startInvasion(world, monsterFortress, allianceId, difficulty) {
  const { game } = world;
  const { waves: maxWave } = INVASIONS[difficulty];
  world.alliances.get(allianceId).invaded = currentWeekNumber(game);
  world.land.upsert({
    ...monsterFortress,
    param: {
      ...monsterFortress.param,
      status: 1,
      wave: 0,
      maxWave,
      startDate: game.isoNow(),
      alliance: allianceId,
    },
  });
  for (const person of playersOf(world, allianceId))
    person.sendMail(MailType.alliance_monster_invade_start, {}, [
      { type: MailModType.monster_invasion_start },
    ]);
  sendWaveOrEndInvasion(world, monsterFortress, {
    allianceId,
    difficulty,
    points: new Map(),
    lost: new Set(),
  });
}

const areMostTroopsAtHome = kingdom =>
  countTroops(kingdom.troopsAtHome()) > countTroops(kingdom.troopList()) / 2;

// A neighbour who leads an alliance starts an invasion once a week while a player is online, with the highest
// difficulty that this player can withstand.
function startWeeklyInvasionIfDue(kingdom) {
  const { world, game, allianceId, loc } = kingdom;
  const { land } = world;
  const alliance = world.allianceOf(kingdom);
  if (game.isQuiet || !alliance || alliance.calm || alliance.invaded === currentWeekNumber(game)) return;
  if (
    !world.leaderOf(allianceId).isNeighbour ||
    !isPresentAndUnshielded(kingdom, world) ||
    !areMostTroopsAtHome(kingdom)
  )
    return;
  if (isInvaded(world, allianceId) || invasionGainsThisWeek(kingdom).prizes >= MOST_PRIZES) return;
  const force = defenceStrength(land.marchControl, kingdom, kingdom.troopList());
  const difficulty = [
    MonsterInvadeDifficulty.hard,
    MonsterInvadeDifficulty.normal,
    MonsterInvadeDifficulty.easy,
  ].find(one => strengthOfMonsters(monstersOfAllWaves(one)) < BEARABLE * force);
  const distanceFromKingdom = fo => distance(loc, fo.loc);
  const [monsterFortress] = [...land.objects.values()]
    .filter(
      fo => fo.code === FoCode.monster_fortress && !hasRunningInvasion(fo) && hasFortressRested(game, fo),
    )
    .sort((a, b) => distanceFromKingdom(a) - distanceFromKingdom(b));
  if (difficulty && monsterFortress) startInvasion(world, monsterFortress, allianceId, difficulty);
}

on({ stillOnline: startWeeklyInvasionIfDue });

module.exports = {
  sendMonstersToCastle,
  '/field/monsterinvade/start'({ kingdom, ask, game }) {
    const monsterFortress = game.findMapObject(ask.fromId);
    const { world, allianceId, rank } = kingdom;
    const { difficulty } = ask;
    if (monsterFortress?.code !== FoCode.monster_fortress) throw refuse('not_exist_fo');
    if (monsterFortress.loc[0] !== kingdom.loc[0]) throw refuse('cant_move');
    if (!INVASIONS[difficulty]) throw refuse('invalid_amount');
    if (!allianceId) throw refuse('not_in_alliance');
    if (rank !== MemberRank.rank_leader) throw refuse('not_leader');
    if (hasRunningInvasion(monsterFortress)) throw refuse('already_started_fortress');
    if (isInvaded(world, allianceId)) throw refuse('already_started_alliance');
    if (playersOf(world, allianceId).every(one => invasionGainsThisWeek(one).prizes >= MOST_PRIZES))
      throw refuse('already_done');
    if (!hasFortressRested(game, monsterFortress)) throw refuse('cooltime');
    startInvasion(world, monsterFortress, allianceId, difficulty);
    return {};
  },
};
