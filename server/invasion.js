'use strict';
// The monsters' fortress: once its gate is open, waves of them march on the alliance that dared.
const { refuse } = require('./refuse');

const MARCH = 9;
const [WALKING, FINISHED] = [1, 99];
const MINUTE = 60000;
const PACE = 2; // seconds a cell
const MOST = 4; // castles a wave
const HORDE = [20200105, 20200104, 20200101, 20200102, 20200103]; // the worst come last
const KINDS = 3; // that march together

const isOpen = ({ param }) => param.status === 1;

// Each wave is greater than the one before, and brings worse ones.
function hordeOf(wave) {
  const first = Math.min(wave - 1, HORDE.length - KINDS);
  return HORDE.slice(first, first + KINDS).map((code, i) => ({ code, amount: 10 * wave * (KINDS - i) }));
}

function prowl({ land, game }, fortress, { loc, _id }, wave) {
  const distance = Math.max(1, Math.ceil(Math.hypot(loc[1] - fortress.loc[1], loc[2] - fortress.loc[2]))),
    time = Math.max(1, Math.round((PACE * distance) / game.fast)),
    start = game.now();
  const march = {
    _id: game.newId('march'), kingdomId: fortress._id, allianceId: '', worldId: land.world.id, fromLoc: fortress.loc, toLoc: loc, marchType: MARCH, state: WALKING, distance, time,
    startTime: new Date(start).toISOString(), endTime: new Date(start + time * 1000).toISOString(), troops: hordeOf(wave), param: { wave }, isRally: false, attackTime: 0, targetKingdomId: _id,
  };
  land.march(march);
  game.at(start + time * 1000, () => land.endMarch(Object.assign(march, { state: FINISHED })));
  return march;
}

function nextWave(world, fortress, allianceId) {
  const { land, game } = world,
    { wave, maxWave, waveInterval } = fortress.param,
    members = world.alliances.get(allianceId)?.members || [];
  if (wave === maxWave || !members.length) return land.put({ ...fortress, param: { ...fortress.param, status: 0, wave: 0 } });
  const next = game.now() + (waveInterval * MINUTE) / game.fast;
  land.put({ ...fortress, param: { ...fortress.param, wave: wave + 1, waveDate: new Date(next).toISOString() } });
  for (let i = 0; i < Math.min(MOST, members.length); i++) prowl(world, fortress, members[(wave * MOST + i) % members.length], wave + 1);
  return game.at(next, () => nextWave(world, fortress, allianceId));
}

// The higher the difficulty, the more waves
function open(kingdom, fortress, difficulty) {
  const { world, game, allianceId } = kingdom,
    { param } = fortress,
    rested = Date.parse(param.startDate) + (param.startCooltime * MINUTE) / game.fast <= game.now();
  if (!allianceId) throw refuse('not_in_alliance');
  if (kingdom.rank !== 99) throw refuse('not_leader');
  if (isOpen(fortress)) throw refuse('already_started_fortress');
  if ([...world.land.objects.values()].some(other => other.code === fortress.code && isOpen(other) && other.param.alliance === allianceId)) throw refuse('already_started_alliance');
  if (!rested) throw refuse('cooltime');
  world.land.put({ ...fortress, param: { ...param, status: 1, wave: 0, maxWave: 3 + 2 * difficulty, startDate: game.date(), alliance: allianceId } });
  nextWave(world, fortress, allianceId);
}

module.exports = { open, prowl, MARCH };
