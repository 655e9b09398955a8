'use strict';
// The war of the continents in the list of events: its rankings, donations and chests. quest/events.js calls
// these functions.
const { ReddotIdx, EventType } = require('../content/codes');
const { war: ofEvents } = require('../quest/events');
const {
  SEASON,
  MAST,
  warOf,
  weekOf,
  addPointsDuringWar,
  savedWarState,
  updatePointsForActions,
  rankings,
  isOwnLine,
  worldsAndLeague,
} = require('./war_points');
const { playerAllianceAndContinentPoints, claimableChests, ownPoints } = require('./war_prizes');

const TYPE = {
  [MAST.overview]: EventType.cvc,
  [MAST.points]: EventType.cvc_point,
  [MAST.kingdoms]: EventType.cvc_ranking,
  [MAST.alliances]: EventType.cvc_ranking,
  [MAST.continents]: EventType.cvc_ranking,
  [MAST.donation]: EventType.cvc_donation,
  [MAST.exchange]: EventType.cvc_exchange,
};

const DONATION_POINTS = 50;

// Hides the donation event after the war, when donations would be wasted.
function events(kingdom) {
  const war = warOf(kingdom);
  const isOver = war && war.ended <= kingdom.game.now();
  const open = war ? Object.entries(TYPE).filter(([mast]) => !isOver || Number(mast) !== MAST.donation) : [];
  return open.map(([mast, type]) => ({
    _id: `${war._id}-${mast}`,
    mast: Number(mast),
    type,
    start: war.started,
    end: war.ended,
    stages: [[war.started, war.ended]],
    ofWar: war,
  }));
}

function progressRecord(kingdom, { mast, ofWar: war }) {
  const period = weekOf(war, kingdom.game.now());
  const { claimed } = savedWarState(kingdom, war);
  updatePointsForActions(kingdom, war);
  const done = { cvcEventId: war._id, cvcPeriod: period };
  const periods = rankings[mast] ? [0, 1, 2, 3, SEASON] : [];
  if (mast === MAST.points) {
    const [cvcPoint, cvcAlliancePoint, cvcContinentPoint] = playerAllianceAndContinentPoints(kingdom, war);
    Object.assign(done, {
      cvcPoint,
      cvcAlliancePoint,
      cvcContinentPoint,
      cvcRewardClaimed: claimed[0],
      cvcAllianceRewardClaimed: claimed[1],
      cvcContinentRewardClaimed: claimed[2],
    });
  }
  return {
    ...worldsAndLeague(war),
    done,
    ...(periods.length ? { idx: period } : {}),
    periods: periods.map(one => {
      const lines = rankings[mast](kingdom.game, war, one);
      const { rank, point } = lines.find(line => line.point && isOwnLine(kingdom, line)) || {
        rank: 0,
        point: 0,
      };
      return {
        ...done,
        cvcPeriod: one,
        rank,
        point,
        cvcPoint: ownPoints(kingdom, war, one),
        ...(mast === MAST.continents
          ? { ranking: lines.map(({ worldId, point, rank }) => ({ worldId, point, rank })) }
          : {}),
      };
    }),
  };
}

function countClaimableChests(kingdom, war) {
  updatePointsForActions(kingdom, war);
  const all = kingdom.game.now() >= war.started ? playerAllianceAndContinentPoints(kingdom, war) : [0, 0, 0];
  return claimableChests(kingdom, war, all).length;
}
const countClaimableChestsOfEvent = (kingdom, { mast, ofWar: war }) =>
  mast === MAST.points ? countClaimableChests(kingdom, war) : 0;

// The red dot counts claimable chests and prizes of the war's quests.
function updateDots(kingdom, claimableQuests) {
  const war = warOf(kingdom);
  kingdom.showDot(ReddotIdx.quest_event_bf, war ? claimableQuests + countClaimableChests(kingdom, war) : 0);
}

function addPointsIfDonationEvent(kingdom, { mast: eventCode, ofWar }, times) {
  if (eventCode === MAST.donation) addPointsDuringWar(ofWar, kingdom, DONATION_POINTS * times);
}

Object.assign(ofEvents, {
  events,
  progressRecord,
  addPointsIfDonationEvent,
  countClaimableChestsOfEvent,
  updateDots,
});
