'use strict';
// Former names of saved classes, timers and members, so that games saved by earlier versions still load. Renaming one
// needs a line here; `undefined` drops a member that is no longer needed.

const classes = { Bustle: 'NeighbourMarches', Halls: 'Estate', Marshal: 'MarchControl' };
const timers = {
  fireDies: 'neighbourFireDies',
  showWall: 'pushWallAndCastle',
  updateWall: 'pushWallAndCastle',
  siteGoesOn: 'runBuildingStage',
  nextBuildingStage: 'runBuildingStage',
  fieldRipens: 'renewAllianceField',
  scholarsFinish: 'completeAllianceResearch',
  oneMoreGift: 'refillDonations',
  donationRefilled: 'refillDonations',
  allianceCalls: 'inviteNewPlayer',
  neighboursAgree: 'admitApplicantOrRejectIfFull',
  neighboursAcceptPlayer: 'admitApplicantOrRejectIfFull',
  neighbourAnswers: 'admitInvitedNeighbour',
  neighbourAcceptsInvitation: 'admitInvitedNeighbour',
  giftExpires: 'updateGiftDot',
  giftComes: 'giveNeighbourGiftAndScheduleNext',
  neighbourGift: 'giveNeighbourGiftAndScheduleNext',
  giveNeighbourGift: 'giveNeighbourGiftAndScheduleNext',
  friendComes: 'neighbourHelps',
  friendsAsk: 'updateHelpDot',
  neighboursRequestHelp: 'updateHelpDot',
  chainDecides: 'chainTransactionDone',
  siegeGoesOn: 'nextSiegePhase',
  siegeFights: 'stormSite',
  skirmish: 'repeatBattlefieldAttack',
  kingReigns: 'repeatNeighbourKingActs',
  othersCome: 'repeatSiteAttack',
  warGoesOn: 'runWarStep',
  continueWar: 'runWarStep',
  subscriptionPays: 'subscriptionDue',
  neighbourGreets: 'mailFirstLetter',
  letterComes: 'mailLetter',
  somebodyTalks: 'talkAsNeighbour',
  neighbourTalks: 'talkAsNeighbour',
  somebodyAnswers: 'replyAsNeighbour',
  neighbourReplies: 'replyAsNeighbour',
  marchGoesOn: 'endMarchStage',
  marchFights: 'attackTarget',
  gatherersCount: 'countGatheredRepeatedly',
  countGatheredResources: 'countGatheredRepeatedly',
  countGatheredForQuests: 'countGatheredRepeatedly',
  warsGoOn: 'startBattlesIfActive',
  refreshAllianceBattles: 'startBattlesIfActive',
  visitorComes: 'repeatWorldUpdateAndVisit',
  sendVisitorIfActive: 'repeatWorldUpdateAndVisit',
  updateWorldAndSendVisitor: 'repeatWorldUpdateAndVisit',
  nextWave: 'sendWaveOrEndInvasion',
  charmAppears: 'spawnCharm',
  taskEnds: 'endTaskOrAwaitClaim',
  completeTask: 'endTaskOrAwaitClaim',
  blessingEnds: 'removeExpiredBuff',
  battlefieldAttack: 'repeatBattlefieldAttack',
  sendBattlefieldAttack: 'repeatBattlefieldAttack',
  neighbourKingActs: 'repeatNeighbourKingActs',
  attackSite: 'repeatSiteAttack',
};
// By class, besides those of the game itself. 'World.alliances' stands for the objects in this member of a World.
const lands = {
  bustle: 'neighbourMarches',
  prey: 'questMonsters',
  seen: 'zonesSeen',
  marshal: 'marchControl',
};
const worlds = { ground: 'loadedLand' };
const members = {
  game: {
    campaign: 'continentWar',
    lists: 'latestTournament',
    plans: 'timers',
    last: 'lastPlayer',
    signing: 'signingPages',
    work: 'taskRecords',
  },
  Kingdom: {
    deeds: 'actionCounts',
    gifts: 'donations',
    total: 'totalBoosts',
    seen: 'lastActive',
    awaitsWars: 'hasBattleTimer',
    expecting: 'hasVisitorTimer',
    saved: 'savedTroops',
    silenced: 'mutedAlarms',
    answers: 'answersByNeighbour',
    asked: 'applications',
    awarded: 'lastPrizeMail',
    book: 'purchaseState',
    greatest: 'highestPower',
    greeted: 'hasWelcomeGifts',
    honoured: 'lastDailyMedals',
    isCalled: 'hasFirstInvitation',
    isGreeted: 'hasFirstLetter',
    isWelcome: 'hasWelcomeMail',
    lent: 'skillCooldowns',
    packedOn: 'lastPackDay',
    standing: 'warStanding',
    tidings: 'newsState',
  },
  'MarchControl.orders': { then: 'nextAction', flight: 'dragonXpGain' },
  World: worlds,
  WarWorld: worlds,
  Battlefield: worlds,
  CommonWorld: worlds,
  Land: lands,
  CommonLand: lands,
  WarLand: lands,
  BattleLand: lands,
  'game.users': { tongue: 'language' },
  'World.neighbours': { seen: 'lastActive', asked: 'applications' },
  'World.alliances': { halls: 'estate' },
};

function renameOwnMembers(thing, names = {}) {
  for (const [old, name] of Object.entries(names)) {
    if (!Object.hasOwn(thing, old)) continue;
    if (name) thing[name] = thing[old];
    delete thing[old];
  }
}
// An alliance of neighbours was tagged FREE, which the map shows for unowned objects too. It is PEER now.
function replaceOldTagOfNeighbourAlliance(things) {
  const old = things.filter(({ tag, name }) => tag === 'FREE' && name === 'Crownless');
  const ids = new Set(old.map(({ _id }) => _id).filter(Boolean));
  for (const one of old) one.tag = 'PEER';
  for (const one of things) {
    if (one.allianceTag === 'FREE' && ids.has(one.allianceId)) one.allianceTag = 'PEER';
    if (one[1] === 'motto' && one[2] === 'FREE') one[2] = 'PEER';
  }
}
const isObjectOrArray = value => typeof value === 'object' && value !== null && !Buffer.isBuffer(value);
const contentsOf = thing =>
  thing instanceof Map
    ? [...thing.keys(), ...thing.values()]
    : thing instanceof Set
      ? [...thing]
      : Object.values(thing);

// Translates all names in a saved game to the current ones.
function translateGame(game) {
  renameOwnMembers(game, members.game);
  for (const timer of game.timers || []) {
    renameOwnMembers(timer, { what: 'name', who: 'args' });
    timer.name = timers[timer.name] || timer.name;
  }
  const seen = new Set([game]);
  for (const thing of seen) {
    if (thing.isA) {
      thing.isA = classes[thing.isA] || thing.isA;
      renameOwnMembers(thing, members[thing.isA]);
    }
    if (thing.isA || thing === game)
      for (const [name, value] of Object.entries(thing)) {
        const names = members[`${thing.isA || 'game'}.${name}`];
        if (names)
          for (const one of contentsOf(value)) if (isObjectOrArray(one)) renameOwnMembers(one, names);
      }
    for (const value of contentsOf(thing)) if (isObjectOrArray(value)) seen.add(value);
  }
  replaceOldTagOfNeighbourAlliance([...seen]);
  return game;
}

// Translates the names in a file of the first format, which has only players.
function translatePlayers(players) {
  for (const { kept, user } of players) {
    renameOwnMembers(kept, members.Kingdom);
    renameOwnMembers(user, members['game.users']);
  }
}

module.exports = { translateGame, translatePlayers };
