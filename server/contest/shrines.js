'use strict';
// The shrines and the council of a world. Members of the alliance that holds a shrine have its bonuses. Once
// a day, after the end of a round, the alliance gets the shrine's medals, of which the council takes a tax.
const { shrineRecord, distance } = require('../state/land');
const { pushToMembers } = require('../state/membership');
const { on } = require('../state/events');
const { numberedColumns, tables } = require('../state/tables');
const { strongestNeighbourAllianceId } = require('./ruler');
const sieges = require('./sieges');
const { MailType, MailModType, MarchType, FoCode, TroopCode } = require('../content/codes');
const { troopsOfSize } = require('../state/neighbour_troops');
const { sendNeighboursIfUnguarded } = require('../alliance/garrisons');
const { troopsOfStrength, travelTime } = require('../march/armies');

const CENTRE = 1024;
// for the codes 101, 201..., 301..., 401...
const KINDS = [FoCode.parliament, FoCode.shrine_1, FoCode.shrine_2, FoCode.shrine_3];
// Distances of the shrines from the middle of the world, chosen on dry ground so that straight roads can
// connect them
const [COLUMNS, ROWS] = [
  [-438, -220, 0, 218, 440],
  [-446, -220, -6, 220, 433],
];
const PLACES = {
  101: [2, 2],
  201: [1, 2],
  202: [3, 2],
  301: [1, 3],
  302: [1, 1],
  303: [3, 3],
  304: [3, 1],
  401: [0, 3],
  402: [1, 4],
  403: [0, 1],
  404: [1, 0],
  405: [4, 3],
  406: [3, 4],
  407: [4, 1],
  408: [3, 0],
};
const TERRITORY = 24; // cells to each side that belong to a shrine's territory
const TIMES = { rest: 120, open: 120, count: 60 };
const ARRIVAL_SECONDS = 40; // A neighbour's army arrives after 40 to 80 seconds.
const ATTACK_PAUSE = 45000;
const PLAYER_SITE_PAUSE = 1200000; // the pause between attacks on a site that players hold
const FREE_SHRINES = [104, 303, 402, 406]; // shrines without a first holder
const DEFAULT_TAX = 10;

const foCodeOf = shrineCode => KINDS[Math.floor(shrineCode / 100) - 1];
const rowOf = siege => tables.shrine.find(({ code }) => code === siege.site.param.shrineCode);
const bonuses = (row, name) => numberedColumns(row, `${name}_#`, `${name}_type_#`, `${name}_value_#`);
const isPlayer = person => !person.isNeighbour;
const playersIn = ({ world }) => world.playersAndNeighbours().filter(isPlayer);
function createShrinesWithHolders(land) {
  const { world } = land;
  const holders = [...world.alliances.values()].filter(({ isNew }) => !isNew);
  tables.shrine.forEach((row, i) => {
    const [column, line] = PLACES[row.code];
    const site = land.createWithoutPush(foCodeOf(row.code), CENTRE + COLUMNS[column], CENTRE + ROWS[line], {
      param: { shrineCode: row.code },
    });
    sieges.createSiege(land, site, {
      kind: 'shrine',
      room: row.troops,
      reserve: row.troops / 2,
      guardians: [{ code: TroopCode.militia, amount: row.amount }],
      times: TIMES,
      side:
        site.code === FoCode.parliament
          ? world.reign.allianceId
          : FREE_SHRINES.includes(row.code)
            ? ''
            : holders[(i * 5 + 1) % holders.length]._id,
      first: { ...TIMES, rest: ((i * 7) % 15) * 20 }, // staggers the first openings
    });
  });
}

// --- bonuses and medals

const medalsAndDeductedTax = siege => {
  const { medal } = rowOf(siege);
  const tax =
    siege.site.code === FoCode.parliament ? 0 : Math.round((medal * taxOfWorld(siege.land.world)) / 100);
  return [medal, tax];
};
const taxOfWorld = ({ tax = DEFAULT_TAX }) => tax;

function holderBenefits(siege) {
  const row = rowOf(siege);
  const [medals, taxMedal] = medalsAndDeductedTax(siege);
  return {
    medals,
    tax: taxOfWorld(siege.land.world),
    taxMedal,
    siegeBonus: bonuses(row, 'ability'),
    territoryBonus: bonuses(row, 'buff'),
  };
}

// A shrine has a bonus for all members of the alliance that holds it, and another one for members on its
// territory.
function bonusesOfHeldShrines(land, person) {
  const [, x, y] = person.loc;
  return [...land.sieges.values()]
    .filter(siege => siege.site.param.shrineCode && siege.isHeldBy(person))
    .flatMap(siege => {
      const [, sx, sy] = siege.site.loc;
      return [
        ...bonuses(rowOf(siege), 'ability'),
        ...(Math.max(Math.abs(sx - x), Math.abs(sy - y)) <= TERRITORY ? bonuses(rowOf(siege), 'buff') : []),
      ];
    });
}

const addAllianceMedals = ({ alliances }, id, medals) => {
  const alliance = alliances.get(id);
  if (!alliance) return;
  alliance.medals = (alliance.medals || 0) + medals;
  pushToMembers(alliance, '/alliance/medal/update', {});
};

// --- pushes and mails

const allianceName = ({ land }, id) => land.world.alliances.get(id)?.name || '';
const pushToPlayers = (siege, event, more) => {
  for (const player of playersIn(siege.land))
    player.push(event, {
      shrineCode: siege.site.param.shrineCode,
      allianceName: allianceName(siege, siege.side),
      ...more,
    });
};

function announceCaptureAndReinforce(siege, before) {
  const { land, side } = siege;
  // If a site without a holder has a history, its former alliance was dissolved. Only a site without a history counts
  // as taken for the first time.
  if (side && (before || !siege.history.length))
    pushToPlayers(siege, before ? '/shrine/siege' : '/shrine/siege/first', {
      oldAllianceName: allianceName(siege, before),
    });
  for (const player of playersIn(land)) if ([side, before].includes(player.allianceId)) player.refreshStats();
  if (siege.playersOfHolder().length)
    for (const friend of idleNeighbours(land, ({ allianceId }) => allianceId === side)
      .sort((a, b) => b.power - a.power)
      .slice(0, 2))
      startMarchNearSite(siege, friend, MarchType.support, troopsOfSize(friend, siege.rules.room / 20));
}

function payDailyMedalsAndUpdateKing(siege) {
  // Neighbours are too weak to conquer an abandoned council, and the world would have no king.
  if (siege.site.code === FoCode.parliament && !siege.side)
    siege.setHolder(strongestNeighbourAllianceId(siege.land.world));
  const {
    land: { world },
    side,
    site,
  } = siege;
  const [medals, tax] = medalsAndDeductedTax(siege);
  const today = world.game.dayNumber();
  if (siege.payday !== today) Object.assign(siege, { payday: today, paid: new Set() });
  if (side && !siege.paid.has(side)) {
    siege.paid.add(side);
    addAllianceMedals(world, side, medals - tax);
    addAllianceMedals(world, world.reign.allianceId, tax);
  }
  if (side && siege.winner !== undefined && siege.winner !== side)
    pushToPlayers(siege, '/shrine/siege/final');
  if (site.code !== FoCode.parliament || world.reign.allianceId === side) return;
  world.reign.updateKingAndTitles(side);
  for (const player of playersIn(siege.land))
    player.sendMail(MailType.system_shrine_event_result, {}, [
      { type: MailModType.shrine_result, shrineResult: kingAndShrineHolders(siege.land) },
    ]);
}

const shrineRecordsOfKind = (land, kind) =>
  land
    .shrines()
    .filter(({ code }) => code === KINDS[kind])
    .map(shrineRecord);

function kingAndShrineHolders(land) {
  const { world } = land;
  const king = world.reign.king();
  return {
    king: king
      ? [{ ...world.personSummary(king), alliance: world.allianceRecord(world.allianceOf(king)) }]
      : [],
    congress: shrineRecordsOfKind(land, 0),
    shrineA: shrineRecordsOfKind(land, 1),
    shrineB: shrineRecordsOfKind(land, 2),
    shrineC: shrineRecordsOfKind(land, 3),
  };
}

// --- neighbours

const idleNeighbours = ({ world, roll, marchControl }, matches) => {
  const found = world
    .neighboursWithCastleHere()
    .filter(one => one.allianceId && marchControl.isIdleNeighbour(one) && matches(one));
  const first = roll(found.length || 1);
  return [...found.slice(first), ...found.slice(0, first)];
};

// The troops arrive about a minute later.
function startMarchNearSite({ land: { marchControl, roll }, site }, neighbour, marchType, troops) {
  const way = travelTime(neighbour, troops, distance(neighbour.loc, site.loc), marchType, site);
  const done = Math.max(0, 1 - (ARRIVAL_SECONDS + roll(ARRIVAL_SECONDS)) / way);
  marchControl.sendMarch(neighbour, { marchType, target: site, troops, done });
}

// Sends a neighbour to attack the opened site: always if players hold it, else one time in five. Pauses limit
// this, however fast the server's clock runs.
function attackOpenedSiteSometimes(siege) {
  const { land, side } = siege;
  const { game, roll, marchControl } = land;
  const isHeldByPlayers = siege.playersOfHolder().length > 0;
  const paused = isHeldByPlayers ? siege : land;
  if (
    !marchControl ||
    game.isQuiet ||
    siege.isSparedByNeighbours ||
    !playersIn(land).some(one => game.isOnlineAndActive(one)) ||
    (!isHeldByPlayers && roll(5)) ||
    game.now() < (paused.until || 0)
  )
    return;
  paused.until = game.now() + (isHeldByPlayers ? PLAYER_SITE_PAUSE : ATTACK_PAUSE);
  callNeighboursIfUnguarded(siege);
  const [enemy] = idleNeighbours(land, one => one.allianceId !== side)
    .slice(0, 12)
    .sort((a, b) => b.power - a.power);
  if (enemy)
    startMarchNearSite(
      siege,
      enemy,
      MarchType.battle,
      isHeldByPlayers
        ? troopsOfStrength(enemy, (siege.strengthOf(siege.fightingGuards()) * (30 + roll(80))) / 100)
        : troopsOfSize(enemy, siege.rules.room / 5),
    );
}

// Fills a site without guards with troops of neighbours in the holding alliance.
function callNeighboursIfUnguarded({ land, site, side, rules }) {
  sendNeighboursIfUnguarded(land, site, land.world.alliances.get(side), rules.room / 20);
}

sieges.kinds.shrine = {
  sides: sieges.ALLIANCES,
  holderBenefits,
  onOpened: attackOpenedSiteSometimes,
  onSiteTaken: announceCaptureAndReinforce,
  onRoundEnded: payDailyMedalsAndUpdateKing,
  callNeighboursIfUnguarded,
};

on({ placeLandmarks: createShrinesWithHolders, landBoosts: bonusesOfHeldShrines });

module.exports = { rowOf, kingAndShrineHolders, taxOfWorld, startMarchNearSite };
