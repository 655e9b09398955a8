'use strict';
// Mails of every kind, for tests and for whoever works on their screens: made up, but with people and
// places of the player's world. Reports with two sides also come with nothing known of the other side.
const { tables } = require('../state/tables');
const { LINE, partner } = require('../social/chat');
const { TONGUES, speak } = require('../services/texts');
const mailBox = require('../social/mail_box');
const { prowess } = require('../profile/combat_boosts');
const { MAIL, PART, fight, goods, loot } = require('../social/mail_parts');
const { shrineOf } = require('../state/land');
const { awaits } = require('../alliance/joining');

const VALOR = 20800201;
const CITADEL = 20800301;
const BATTLEFIELD = 10001;
const STORE = [
  [10103003, 5],
  [10104025, 2],
  [10101016, 12],
];

function facts(kingdom) {
  const { world } = kingdom;
  const { land } = world;
  const portrait = person => land.marshal.portrait(person);
  const strangers = [...world.neighbours.values()]
    .filter(({ allianceId }) => allianceId && allianceId !== kingdom.allianceId)
    .sort((a, b) => b.power - a.power);
  const [foe, friend] = [strangers[5], strangers[20]];
  const loner = [...world.neighbours.values()].find(({ allianceId }) => !allianceId);
  const [me, enemy, ally, hermit] = [kingdom, foe, friend, loner].map(portrait);
  const dragon = (tokenId, level) => ({
    _id: `drago${tokenId}`,
    tokenId,
    level,
    grade: 3,
    fusion: 2,
    xp: tables.drago_level.find(row => row.level === level).xp + 50,
    parts: Array.from({ length: 7 }, (_, i) => ({ code: 1, attr: i % 5, grade: 1 + (i % 2) })),
  });
  const army = (scale, ...codes) => codes.map((code, i) => ({ code, amount: scale * (codes.length - i) }));
  const harm = (troops, share) =>
    troops.map(({ code, amount }) => ({
      code,
      wounded: Math.round(amount * share * 0.8),
      dead: Math.round(amount * share * 0.2),
    }));
  const ready = (kingdom, troops, share, more = {}) => ({
    kingdom,
    troops,
    hurt: harm(troops, share),
    ...more,
  });
  return {
    kingdom,
    world,
    land,
    foe,
    me,
    enemy,
    ally,
    hermit,
    dragons: [dragon(10007, 12), dragon(23, 3), dragon(24, 1)],
    mine: share => [
      ready(me, army(1200, 50100103, 50100202, 50100302), share, {
        dragos: [dragon(10007, 12), dragon(23, 3)],
      }),
    ],
    ours: share => [
      ready(me, army(900, 50100103, 50100202), share),
      ready(ally, army(700, 50100104, 50100305), share, { dragos: [dragon(24, 1)] }),
      ready(hermit, army(300, 50100201), share),
    ],
    theirs: share => [
      ready(enemy, army(1100, 50100104, 50100203, 50100303, 50100105), share, {
        dragos: [dragon(10011, 20)],
      }),
    ],
    lords: [kingdom, foe].map(prowess),
    xp: {
      type: PART.lord,
      xp: [
        {
          kingdomId: me._id,
          oldLevel: 4,
          newLevel: 5,
          xp: tables.lord_level.find(({ level }) => level === 5).xp + 40,
          incXP: 380,
        },
      ],
    },
    fire: {
      type: PART.dragon,
      dragoInfo: { drago: dragon(10007, 12), incXP: 120, oldLevel: 11, newLevel: 12 },
    },
  };
}

// --- letters, gifts and news

function letters({ kingdom, world, me, enemy, ally }) {
  const from = ({ _id, name, faceCode }) => ({ _id, name, faceCode });
  const gift = (claimed, from) => ({ type: PART.gift, items: goods(STORE), claimed, from });
  const contest = (mastCode, more) => ({ event: { mastCode, isRoot: false, idx: 1, ...more } });
  const prize = (mastCode, more) => ({
    type: PART.prize,
    eventInfo: { mastCode, isRoot: false, idx: 1 },
    point: 1234567,
    rank: 21,
    rankType: 0,
    ...more,
  });
  const notice = {
    type: PART.notice,
    background: 'Image/bg/bg_title_scene',
    content: 'Come to the gate: a trader is here, and he brings a friend.',
    translatedContent: '',
    confirm: '',
    command: '',
  };
  const king = [world.reign.king()].map(person => ({
    ...world.brief(person),
    alliance: world.record(world.allianceOf(person)),
  }));
  const held = (low, high) =>
    world.land
      .shrines()
      .map(shrineOf)
      .filter(({ code }) => code >= low && code < high);
  const shrineResult = {
    king,
    congress: held(100, 200),
    shrineA: held(200, 300),
    shrineB: held(300, 400),
    shrineC: held(400, 500),
  };
  const war = [1, 2, 3, 4].map(rank => ({
    rank,
    worldId: rank === 2 ? me.worldId : 10 + rank,
    baseRewards: goods(STORE.slice(0, 2)),
    bonusRewards: rank < 3 ? goods(STORE.slice(2)) : [],
  }));
  const alliance = world.record(world.allianceOf(ally));
  const invitation = status => [
    MAIL.invitation,
    { from: ally.name, tag: alliance.tag, name: alliance.name },
    [{ type: PART.invitation, status, from: ally.name, alliance }],
  ];
  return {
    letter: [
      MAIL.letter,
      { subject: 'Your wheat', from: from(enemy) },
      undefined,
      {
        from: from(enemy),
        content:
          'Good morning!\n\nYour wheat stands well. Mine has been eaten by goblins. Could you spare a sack?',
      },
    ],
    longLetter: [
      MAIL.letter,
      { subject: 'RE: RE: RE: The bridge, the toll, and what we spoke of on Sunday', from: from(ally) },
      undefined,
      { from: from(ally), content: 'It is a long story, and it begins with a goat.\n'.repeat(60) },
    ],
    letterToAll: [
      MAIL.letter,
      { subject: 'Tonight at eight', from: from(ally), allianceId: alliance._id },
      undefined,
      { from: { ...from(ally), alliance }, content: 'All who can march come to my castle. Bring ladders.' },
    ],
    marks: [
      MAIL.letter,
      { subject: '<color=#FF0000>Red</color>?', from: from(enemy) },
      undefined,
      { from: from(enemy), content: '<size=99>Large</size> and https://example.org/a?b=c and 😀 and مرحبا' },
    ],
    invitation: invitation(0),
    accepted: invitation(1),
    declined: invitation(2),
    monstersCome: [MAIL.monstersCome, {}, [{ type: PART.monstersCome }]],
    system: [
      MAIL.system,
      { subject: 'Repairs' },
      [gift(false)],
      { content: 'The roads were closed for an hour. Please take this for your trouble.' },
    ],
    warResult: [
      MAIL.system,
      { subject: 'CVC Result' },
      [{ type: PART.war, cvcResults: war }],
      { content: 'Four continents fought for a week. This is how they did.' },
    ],
    purchase: [
      MAIL.purchase,
      { package: 80300101 },
      [{ type: PART.purchase, package: 80300101 }, ...loot([], STORE)],
    ],
    stage: [MAIL.event, contest(602), [prize(602), gift(false)]],
    allianceStage: [MAIL.event, contest(602), [prize(602, { rankType: 1, rank: 2 }), gift(true)]],
    finale: [
      MAIL.event,
      contest(605, { isRoot: true }),
      [prize(605, { eventInfo: { mastCode: 605, isRoot: true, idx: 0 }, rank: 1 }), gift(false)],
    ],
    minted: [MAIL.token, { type: 'mint' }, [{ type: PART.minted, itemCode: 10104025, tokenId: '480012' }]],
    used: [
      MAIL.token,
      { type: 'use' },
      [
        { type: PART.used, itemCode: 10104025, tokenId: '480012', txHash: `0x${'3f'.repeat(32)}` },
        { type: PART.coins, token: 250 },
      ],
    ],
    notice: [
      MAIL.notice,
      { title: 'Notice', subTitle: 'A trader at the gate' },
      [{ ...notice, confirm: 'Invite', command: 'use_invite' }, { type: PART.confirm }],
    ],
    warning: [
      MAIL.notice,
      { title: 'Warning', subTitle: 'Somebody has reported your words' },
      undefined,
      { content: 'Please stay friendly. Others read along.' },
    ],
    picture: [
      MAIL.notice,
      { title: 'Notice', subTitle: 'A postcard' },
      [
        {
          type: PART.picture,
          strImageUrl: `${kingdom.game.address}/img/avatar/1.png`,
          strLinkUrl: `${kingdom.game.address}/terms.html`,
        },
      ],
    ],
    shrineNews: [
      MAIL.notice,
      { title: 'Notice', subTitle: 'Shrine Event Result' },
      [{ type: PART.shrineNews, shrineResult }],
      { content: 'not shown beside the shrines' },
    ],
    welcome: [
      MAIL.welcome,
      { subject: 'Welcome', subTitle: 'A gift for your first day' },
      [notice, gift(false, 'CLAIM ITEMS')],
    ],
    shrines: [MAIL.shrines, {}, [{ type: PART.shrines, shrineResult }]],
    shrinesWithoutKing: [
      MAIL.shrines,
      {},
      [{ type: PART.shrines, shrineResult: { ...shrineResult, king: [], congress: [] } }],
    ],
    warPrize: [MAIL.warPrize, {}, [{ type: PART.war, cvcResults: war }, gift(false)]],
    invasion: [
      MAIL.invasion,
      {},
      [{ type: PART.invasion, rank: 3, difficulty: 2, point: 48200, wave: 6, maxWave: 7 }],
    ],
    sentHome: [MAIL.sentHome, { hours: 12 }, undefined],
  };
}

// --- fights

function battles(all) {
  const { land, me, enemy, mine, ours, theirs, lords, xp, fire } = all;
  const { loc } = enemy;
  const turned = [...lords].reverse();
  const kingdoms = (my, sides) => ({ type: PART.kingdoms, my, kingdoms: sides });
  const came = my => (my ? { kingdoms: [enemy, me] } : {}); // for a place that is the player's
  const attack = (won, share) => [
    MAIL.battle,
    { battleResult: Number(won), my: 0, enemy, loc },
    [
      kingdoms(0, [me, enemy]),
      ...fight({ sides: [mine(0.1 + share), theirs(0.5 - share)], won, lords }, 0),
      ...(won ? loot([52000, 48000, 0, 1200], STORE) : []),
      xp,
      fire,
    ],
  ];
  const defence = (won, share) => {
    const [[one]] = [mine(0.5 - share)];
    return [
      MAIL.battle,
      { battleResult: Number(won), my: 1, enemy, loc: me.loc },
      [
        kingdoms(1, [enemy, me]),
        ...fight(
          {
            sides: [theirs(0.1 + share), [{ ...one, wall: [52000, won ? 52000 : 48000] }]],
            won: !won,
            lords: turned,
          },
          1,
        ),
        ...(won
          ? []
          : [
              { type: PART.resources, my: 1, transport: [12000, 9000, 0, 800] },
              { type: PART.wall, oldDurability: { oldDurability: 52000, newDurability: 48000 } },
            ]),
      ],
    ];
  };
  const field = { code: 20100104, level: 6, loc: [me.worldId, me.loc[1] + 9, me.loc[2] - 4] };
  const inField = my => [
    MAIL.battle,
    { battleResult: 1, my, enemy, fo: field },
    [
      { type: PART.field, my, kingdom: me, ...came(my), fo: field },
      ...fight(
        {
          sides: my ? [theirs(0.4), mine(0.1)] : [mine(0.1), theirs(0.4)],
          won: !my,
          lords: my ? turned : lords,
        },
        my,
      ),
    ],
  ];
  const beast = {
    _id: 'beast',
    code: 20200102,
    level: 8,
    loc: [me.worldId, me.loc[1] - 12, me.loc[2] + 3],
    power: 5,
    state: 1,
    param: { value: 12000 },
  };
  const horde = share => [
    {
      troops: [{ code: beast.code, amount: 60000 }],
      hurt: [{ code: beast.code, wounded: 0, dead: Math.round(60000 * share) }],
      power: Math.round(7500 * share),
    },
  ];
  const hunt = won => [
    MAIL.hunt,
    { battleResult: Number(won), my: 0, enemy: { code: beast.code, level: beast.level }, loc: beast.loc },
    [
      { type: PART.monster, my: 0, kingdom: me, monster: beast },
      fight({ sides: [mine(0.2), won ? horde(1) : []], won }, 0)[0],
      ...(won ? [...loot([], STORE), xp, fire] : []),
    ],
  ];
  const shrine = (held, code = held ? 20400201 : 20400401) => {
    const site = shrineOf(
      [...land.shrines()].find(fo => fo.code === code && Boolean(fo.param.siege) === held) ||
        land.shrines()[0],
    );
    return { ...site, power: 480000, siege: held ? site.siege : undefined };
  };
  const ofBattlefield = (code, worldId) => ({
    code,
    number: 1,
    building: {
      _id: 'post',
      code,
      status: 1,
      loc: [BATTLEFIELD, 120, 90],
      power: 250000,
      ...(worldId ? { siege: { worldId } } : {}),
    },
  });
  const ofAlliance = {
    code: 20600102,
    number: 2,
    building: {
      _id: 'tower',
      code: 20600102,
      status: 1,
      durability: 45000,
      maxDurability: 50000,
      loc: [me.worldId, 1010, 1020],
      power: 98000,
      alliance: enemy.alliance,
    },
  };
  const siege = (my, held) => [
    MAIL.siege,
    { battleResult: 1, my, enemy: { code: shrine(held).code }, loc: shrine(held).fo.loc },
    [
      { type: PART.shrine, my, kingdom: me, ...came(my), shrine: shrine(held) },
      ...fight(
        {
          sides: my ? [theirs(0.4), ours(0.1)] : [ours(0.1), theirs(0.4)],
          won: !my,
          lords: my ? turned : lords,
        },
        my,
        PART.shrineLosses,
      ),
    ],
  ];
  const assault = (my, building, isBF = false) => [
    MAIL.assault,
    {
      battleResult: my ? 0 : 1,
      my,
      enemy: { code: building.code, building: { code: building.code } },
      loc: building.building.loc,
    },
    [
      { type: PART.building, my, isBF, kingdom: me, ...came(my), building },
      ...fight(
        {
          sides: my ? [theirs(0.1), ours(0.5)] : [ours(0.1), theirs(0.5)],
          won: true,
          lords: my ? turned : lords,
        },
        my,
        PART.buildingLosses,
      ),
    ],
  ];
  return {
    attack: attack(true, 0),
    lostAttack: attack(false, 0.4),
    defence: defence(true, 0),
    lostDefence: defence(false, 0.4),
    rally: [
      MAIL.battle,
      { battleResult: 2, my: 0, enemy, loc },
      [
        kingdoms(0, [me, enemy]),
        ...fight({ sides: [ours(0.1), theirs(0.5)], won: true, lords }, 0),
        {
          type: PART.shares,
          rallyItems: [all.ally, me, all.hermit].map((kingdom, i) => ({
            kingdom,
            items: goods(STORE.slice(i)),
          })),
        },
      ],
    ],
    fieldAttack: inField(0),
    fieldDefence: inField(1),
    hunt: hunt(true),
    lostHunt: hunt(false),
    siege: siege(0, true),
    siegeOfFree: siege(0, false),
    shrineDefence: siege(1, true),
    assault: assault(0, ofAlliance),
    buildingDefence: assault(1, ofAlliance),
    citadel: assault(0, ofBattlefield(CITADEL, 12), true),
    freeCitadel: assault(0, ofBattlefield(CITADEL), true),
    citadelDefence: assault(1, ofBattlefield(CITADEL, me.worldId), true),
    wave: [
      MAIL.wave,
      { battleResult: 1, difficulty: 3, wave: 2, loc: me.loc },
      [
        { type: PART.wave, my: 1, kingdom: me, monster: { ...beast, power: 42000 } },
        fight({ sides: [horde(1), mine(0.1)], won: false }, 1)[0],
        ...loot([], STORE),
      ],
    ],
    ...scouts({ ...all, shrine, ofAlliance, ofBattlefield, field }),
  };
}

// --- what scouts have seen, and what else befalls a kingdom

function scouts({
  land,
  foe,
  me,
  enemy,
  ally,
  dragons,
  theirs,
  lords,
  shrine,
  ofAlliance,
  ofBattlefield,
  field,
}) {
  const { troops } = theirs(0)[0];
  const numTotal = troops.reduce((sum, { amount }) => sum + amount, 0) + 500; // some can't be told apart
  const seen = (type, more = {}) => ({ type, troops: [[{ troops, numTotal }]], ...more });
  const wall = { maxDurability: 80000, durability: 52000, atkBuf: 0.125, defBuf: 0.08 };
  const found = fits => [...land.objects.values()].filter(fits).slice(0, 12);
  const kingdoms = [{ type: PART.kingdoms, my: 1, kingdoms: [enemy, me] }];
  const skill = code => ({ code, level: 2 });
  const site = (type, what, more) => ({ type, isBF: false, ...what, ...more });
  const [held, free] = [true, false].map(one => shrine(one));
  return {
    spy: [
      MAIL.spy,
      { spyResult: 1, enemy, loc: foe.loc },
      [
        { type: PART.spied, kingdom: { ...enemy, wall } },
        { type: PART.stores, resources: [3e9, 120000, 0, 98000] },
        seen(PART.spiedTroops, { dragos: dragons }),
        { type: PART.spiedBoosts, boosts: [lords[1].boosts] },
      ],
    ],
    spyWithoutWall: [
      MAIL.spy,
      { spyResult: 1, enemy, loc: foe.loc },
      [{ type: PART.spied, kingdom: enemy }, seen(PART.spiedTroops, { drago: dragons[0] })],
    ],
    caught: [MAIL.spy, { spyResult: 0, enemy, loc: foe.loc }, [{ type: PART.spied, kingdom: enemy }]],
    spyShrine: [
      MAIL.spy,
      { spyResult: 1, shrine: { code: held.code }, loc: held.fo.loc },
      [site(PART.spiedShrine, { shrine: held }, { leaderKingdom: enemy }), seen(PART.shrineTroops)],
    ],
    spyFreeShrine: [
      MAIL.spy,
      { spyResult: 1, shrine: { code: free.code }, loc: free.fo.loc },
      [site(PART.spiedShrine, { shrine: free }), { type: PART.shrineTroops, guardians: troops }],
    ],
    spyBattlefield: [
      MAIL.spy,
      { spyResult: 1, shrine: { code: held.code }, loc: [BATTLEFIELD, 80, 80] },
      [
        site(
          PART.spiedShrine,
          {
            shrine: {
              ...held,
              fo: { code: VALOR, loc: [BATTLEFIELD, 80, 80] },
              siege: { ...held.siege, worldId: 12 },
            },
          },
          { isBF: true, leaderKingdom: enemy },
        ),
        seen(PART.shrineTroops),
      ],
    ],
    spyBuilding: [
      MAIL.spy,
      { spyResult: 1, building: { code: ofAlliance.code }, loc: ofAlliance.building.loc },
      [
        site(PART.spiedBuilding, { building: ofAlliance }, { leaderKingdom: enemy }),
        seen(PART.buildingTroops),
      ],
    ],
    spyCitadel: [
      MAIL.spy,
      { spyResult: 1, building: { code: CITADEL }, loc: [BATTLEFIELD, 120, 90] },
      [
        site(PART.spiedBuilding, { building: ofBattlefield(CITADEL) }, { isBF: true }),
        seen(PART.buildingTroops),
      ],
    ],
    spyField: [
      MAIL.spyField,
      { spyResult: 1, enemy, fo: field },
      [{ type: PART.spiedField, kingdom: enemy, fo: field }, seen(PART.spiedTroops)],
    ],
    spied: [MAIL.spied, { spyResult: 0, enemy, loc: foe.loc }, kingdoms],
    spyCaught: [MAIL.spied, { spyResult: 1, enemy, loc: foe.loc }, kingdoms],
    spiedField: [
      MAIL.spiedField,
      { spyResult: 0, enemy, fo: field },
      [{ type: PART.field, my: 1, kingdom: me, kingdoms: [enemy, me], fo: field }],
    ],
    spiedShrine: [MAIL.spiedShrine, { spyResult: 0, enemy, loc: held.fo.loc }, kingdoms],
    spiedBuilding: [MAIL.spiedBuilding, { spyResult: 0, enemy, loc: ofAlliance.building.loc }, kingdoms],
    gather: [MAIL.gather, { fo: field }, loot([0, 0, 0, 64000], [[10601003, 2]])],
    emptyMine: [MAIL.gather, { fo: { ...field, code: 20100106 } }, [{ type: PART.emptyMine }]],
    curse: [MAIL.curse, { kingdoms: [enemy, me] }, [{ type: PART.curse, skill: skill(10033) }]],
    blessing: [MAIL.blessing, { kingdoms: [ally, me] }, [{ type: PART.blessing, skill: skill(10034) }]],
    strike: [
      MAIL.strike,
      { kingdoms: [enemy, me] },
      [
        { type: PART.strike, skill: skill(10035) },
        { type: PART.wall, oldDurability: { oldDurability: 52000, newDurability: 51000 } },
      ],
    ],
    foundFields: [
      MAIL.found,
      { searchType: 0 },
      [{ type: PART.found, objects: found(({ code }) => code > 20100100 && code < 20100107) }],
    ],
    foundMonsters: [
      MAIL.found,
      { searchType: 1 },
      [{ type: PART.found, objects: found(({ code }) => code > 20200100 && code < 20200300) }],
    ],
  };
}

// --- what a careless server might send

const SIDES = ['kingdoms', 'troops', 'boosts', 'treasures', 'masteries'];
const isLonely = part => part.my !== undefined && (part.battleResult || SIDES.some(name => part[name]));

// The same report, but with nothing known of the other side.
function alone(part) {
  if (!isLonely(part)) return part;
  const cut = list => (part.my ? [null, list[1]] : list.slice(0, 1));
  const own = record =>
    Object.fromEntries(
      Object.entries(record).map(([name, value]) => [
        name,
        [...SIDES, 'deltaPower', 'deltaTroops', 'before', 'after'].includes(name) ? cut(value) : value,
      ]),
    );
  return { ...own(part), ...(part.battleResult ? { battleResult: own(part.battleResult) } : {}) };
}

const odd = {
  type: MAIL.spy,
  subject: { spyResult: 1 },
  param: [
    { type: 99 },
    { type: -1 },
    { type: 'seven' },
    null,
    'text',
    ...Array.from({ length: 54 }, (_, type) => ({ type })),
    { type: PART.spiedTroops, troops: [[]] },
    { type: PART.stores, resources: [5] },
    { type: PART.items, items: [{ code: 10103003, amount: 5 }] },
  ],
};

function specimens(kingdom) {
  const known = facts(kingdom);
  const whole = Object.entries({ ...letters(known), ...battles(known) }).map(
    ([kind, [type, subject, param, more]]) => ({ kind, type, subject, param, ...more }),
  );
  const halves = whole
    .filter(({ param }) => param?.some(isLonely))
    .map(mail => ({ ...mail, kind: `${mail.kind}Alone`, param: mail.param.map(alone) }));
  return [...whole, ...halves, { kind: 'odd', ...odd }];
}

// Writes the player a mail of each kind, or of `kinds`. Returns the mails.
function writeAll(kingdom, kinds) {
  const all = specimens(kingdom);
  const unknown = kinds?.find(name => !all.some(({ kind }) => kind === name));
  if (unknown) throw new Error(`no mail ${unknown}`);
  return all
    .filter(({ kind }) => !kinds || kinds.includes(kind))
    .map(mail => {
      if (mail.kind === 'invitation') awaits(kingdom, mail.param[0].alliance);
      return mailBox.write(kingdom, mail);
    });
}

// --- chat

// Lines of all kinds, one a minute until now; nobody is told of them.
function chatter(kingdom, channel, number) {
  const { game, world } = kingdom;
  const { chat } = game;
  const heard = channel ? chat.channelOf(kingdom, channel) : `w${kingdom.worldId}`;
  if (!heard) throw new Error(`no channel ${channel}`);
  const others =
    heard[0] === 'p'
      ? [world.person(partner(heard, kingdom._id))]
      : [...world.neighbours.values()].slice(0, 30);
  const fields = [...world.land.objects.values()]
    .filter(({ code, param }) => (code > 20100100 && code < 20200300) || param.shrineCode)
    .slice(0, 20);
  const mail =
    kingdom.mails.find(one => mailBox.categoryOf(one) === mailBox.CATEGORY.report) ||
    writeAll(kingdom, ['attack'])[0];
  const place = i => {
    const { level, code, loc } = fields[i % fields.length];
    return [`Lv.${level}?fo_${code}`, { type: LINE.place, param: { loc } }];
  };
  chat.shareReport(mail, heard);
  const kinds = [
    i => [speak(TONGUES[i % TONGUES.length], 'question', i)],
    i => [speak(TONGUES[(i >> 2) % TONGUES.length], 'reply', i)],
    place,
    i => [`[soldier_${['hi', 'laugh', 'cry'][i % 3]}]`, { type: LINE.emoji }],
    () => ['Which kingdom? Ours. <color=#FF0000>Red</color> https://example.org/a?b=c 😀'],
    i => [speak('en', 'letter', 1 + (i % 3)).repeat(1 + (i % 5))],
    () => ['Attack won', { type: LINE.mail, param: { mailId: mail._id } }],
    () => [`kingdom?${others[0].name}`, { type: LINE.place, param: { loc: world.home(others[0]) } }],
    () => ['join', { type: LINE.notice }],
  ];
  for (let i = 0; i < number; i++) {
    const [text, more] = kinds[i % kinds.length](i);
    chat.say(i % 5 ? others[i % others.length] : kingdom, heard, text, {
      ...more,
      time: game.now() - (number - i) * 60000,
    });
  }
}

module.exports = { writeAll, chatter };

// node server/testing/sample_mails.js [kind...]: as a file
if (require.main === module) {
  const { Game } = require('../game');
  const game = new Game({ quiet: true });
  const kinds = process.argv.slice(2);
  game.address = 'http://127.0.0.1:8080';
  console.log(
    JSON.stringify(writeAll(game.addUser('guest', 'one').kingdom, kinds.length ? kinds : undefined), null, 1),
  );
  game.reset();
}
