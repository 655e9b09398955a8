'use strict';
// What a member finds when he comes in, and while he stays: his alliance, and beside the menus how much waits
// for him.
const { on } = require('../state/news');
const { own } = require('../state/membership');
const { memberRecord } = require('./alliances');
const parts = [
  require('./help'),
  require('./gifts'),
  require('./joining'),
  require('./alliance_research_requests'),
  require('./votes'),
];

function remind(kingdom) {
  if (kingdom.allianceId) for (const part of parts) part.remind(kingdom);
}

on({
  enters: remind,
  stays: remind,
  joined: person => person.isNeighbour || remind(person), // by a letter, too
});

module.exports = {
  '/alliance/info/my'({ kingdom }) {
    const alliance = { ...kingdom.world.record(own(kingdom)), my: memberRecord(kingdom.game)(kingdom) };
    remind(kingdom);
    return { alliance };
  },
};
