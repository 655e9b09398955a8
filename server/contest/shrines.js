'use strict';
// The shrines of a world and its council. The holder of a shrine has its blessing, and each day, after
// the first count that he wins, its medals, of which the council takes a tax.
const { shrineOf, distance } = require('../state/land');
const { tellMembers } = require('../state/membership');
const { on } = require('../state/events');
const { columns, tables } = require('../state/tables');
const { strongest } = require('./ruler');
const sieges = require('./sieges');
const { MailType, MailModType, MarchType, FoCode, TroopCode } = require('../content/codes');
const { company } = require('../state/neighbour_troops');
const { sendNeighbours } = require('../alliance/garrisons');
const { rival, wayTime } = require('../march/armies');

const HEART = 1024;
const KINDS = [FoCode.parliament, FoCode.shrine_1, FoCode.shrine_2, FoCode.shrine_3]; // shrines 101, 201..., 301..., 401...
// A grid of dry ground around the middle of the world: each leads on along a straight way.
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
const LAND = 24; // km from a shrine to each side, as its window says
const TIMES = { rest: 120, open: 120, count: 60 };
const NEAR = 40; // seconds until a neighbour's army is there
const PAUSE = 45000;
const OURS = 1200000; // for a site of players
const FREE = [104, 303, 402, 406]; // at the beginning; the others are held
const TAX = 10;

const kindOf = code => KINDS[Math.floor(code / 100) - 1];
const rowOf = siege => tables.shrine.find(({ code }) => code === siege.site.param.shrineCode);
const bonuses = (row, name) => columns(row, `${name}_#`, `${name}_type_#`, `${name}_value_#`);
const isPlayer = person => !person.isNeighbour;
const playersIn = ({ world }) => world.people().filter(isPlayer);
function build(land) {
  const { world } = land;
  const holders = [...world.alliances.values()].filter(({ isNew }) => !isNew);
  tables.shrine.forEach((row, i) => {
    const [column, line] = PLACES[row.code];
    const site = land.build(kindOf(row.code), HEART + COLUMNS[column], HEART + ROWS[line], {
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
          : FREE.includes(row.code)
            ? ''
            : holders[(i * 5 + 1) % holders.length]._id,
      first: { ...TIMES, rest: ((i * 7) % 15) * 20 }, // one after another
    });
  });
}

// --- what shrines bring

const medalsOf = siege => {
  const { medal } = rowOf(siege);
  const tax = siege.site.code === FoCode.parliament ? 0 : Math.round((medal * taxOf(siege.land.world)) / 100);
  return [medal, tax];
};
const taxOf = ({ tax = TAX }) => tax;

function recordFields(siege) {
  const row = rowOf(siege);
  const [medals, taxMedal] = medalsOf(siege);
  return {
    medals,
    tax: taxOf(siege.land.world),
    taxMedal,
    siegeBonus: bonuses(row, 'ability'),
    territoryBonus: bonuses(row, 'buff'),
  };
}

// The bonuses of shrines: for all members of the alliance that holds them, and for members who live on a
// shrine's land
function boosts(land, person) {
  const [, x, y] = person.loc;
  return [...land.sieges.values()]
    .filter(siege => siege.site.param.shrineCode && siege.isHeldBy(person))
    .flatMap(siege => {
      const [, sx, sy] = siege.site.loc;
      return [
        ...bonuses(rowOf(siege), 'ability'),
        ...(Math.max(Math.abs(sx - x), Math.abs(sy - y)) <= LAND ? bonuses(rowOf(siege), 'buff') : []),
      ];
    });
}

const fund = ({ alliances }, id, medals) => {
  const alliance = alliances.get(id);
  if (!alliance) return;
  alliance.medals = (alliance.medals || 0) + medals;
  tellMembers(alliance, '/alliance/medal/update', {});
};

// --- news

const nameOf = ({ land }, id) => land.world.alliances.get(id)?.name || '';
const tell = (siege, event, more) => {
  for (const player of playersIn(siege.land))
    player.push(event, {
      shrineCode: siege.site.param.shrineCode,
      allianceName: nameOf(siege, siege.side),
      ...more,
    });
};

function onTaken(siege, before) {
  const { land, side } = siege;
  // Nobody is the first after an alliance that has ended.
  if (side && (before || !siege.history.length))
    tell(siege, before ? '/shrine/siege' : '/shrine/siege/first', { oldAllianceName: nameOf(siege, before) });
  for (const player of playersIn(land)) if ([side, before].includes(player.allianceId)) player.refreshStats();
  if (siege.people().some(isPlayer))
    for (const friend of free(land, ({ allianceId }) => allianceId === side)
      .sort((a, b) => b.power - a.power)
      .slice(0, 2))
      send(siege, friend, MarchType.support, company(friend, siege.rules.room / 20));
}

function onRoundEnded(siege) {
  // When its alliance has ended, none of the neighbours could beat its guards alone, and there would be no king.
  if (siege.site.code === FoCode.parliament && !siege.side) siege.setHolder(strongest(siege.land.world));
  const {
    land: { world },
    side,
    site,
  } = siege;
  const [medals, tax] = medalsOf(siege);
  const today = world.game.today();
  if (siege.payday !== today) Object.assign(siege, { payday: today, paid: new Set() });
  if (side && !siege.paid.has(side)) {
    siege.paid.add(side);
    fund(world, side, medals - tax);
    fund(world, world.reign.allianceId, tax);
  }
  if (side && siege.winner !== undefined && siege.winner !== side) tell(siege, '/shrine/siege/final');
  if (site.code !== FoCode.parliament || world.reign.allianceId === side) return;
  world.reign.succeed(side);
  for (const player of playersIn(siege.land))
    player.mail(MailType.system_shrine_event_result, {}, [
      { type: MailModType.shrine_result, shrineResult: result(siege.land) },
    ]);
}

// Who is king, and who holds what
function result(land) {
  const { world } = land;
  const king = world.reign.king();
  const held = kind =>
    land
      .shrines()
      .filter(({ code }) => code === KINDS[kind])
      .map(shrineOf);
  return {
    king: king ? [{ ...world.brief(king), alliance: world.record(world.allianceOf(king)) }] : [],
    congress: held(0),
    shrineA: held(1),
    shrineB: held(2),
    shrineC: held(3),
  };
}

// --- what the neighbours do

const free = ({ world, roll, marshal }, fits) => {
  const found = world.dwellers().filter(one => one.allianceId && marshal.isFree(one) && fits(one));
  const first = roll(found.length || 1);
  return [...found.slice(first), ...found.slice(0, first)];
};

// Sends somebody's troops to a shrine; they are near already.
function send({ land: { marshal, roll }, site }, person, marchType, troops) {
  const way = wayTime(person, troops, distance(person.loc, site.loc), marchType, site);
  const done = Math.max(0, 1 - (NEAR + roll(NEAR)) / way);
  marshal.send(person, { marchType, target: site, troops, done });
}

// A site has opened. Neighbours attack a site that a player's alliance holds, and now and then one of the
// others. However fast the server's time runs, no alliance is besieged too often.
function onOpened(siege) {
  const { land, side } = siege;
  const { game, roll, marshal } = land;
  const ours = siege.people().some(isPlayer);
  const calm = ours ? siege : land;
  if (
    !marshal ||
    game.isQuiet ||
    siege.isSparedByNeighbours ||
    !playersIn(land).some(one => game.isActive(one)) ||
    (!ours && roll(5)) ||
    game.now() < (calm.until || 0)
  )
    return;
  calm.until = game.now() + (ours ? OURS : PAUSE);
  onAttacked(siege);
  const [enemy] = free(land, one => one.allianceId !== side)
    .slice(0, 12)
    .sort((a, b) => b.power - a.power);
  if (enemy)
    send(
      siege,
      enemy,
      MarchType.battle,
      ours
        ? rival(enemy, (siege.strengthOf(siege.activeGuards()) * (30 + roll(80))) / 100)
        : company(enemy, siege.rules.room / 5),
    );
}

// Friends hold what has no guards.
function onAttacked({ land, site, side, rules }) {
  sendNeighbours(land, site, land.world.alliances.get(side), rules.room / 20);
}

sieges.kinds.shrine = { sides: sieges.ALLIANCES, recordFields, onOpened, onTaken, onRoundEnded, onAttacked };

on({ placeLandmarks: build, landBoosts: boosts });

module.exports = { rowOf, result, taxOf, send };
