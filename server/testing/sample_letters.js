'use strict';
// Samples of letters, gifts and notices, see sample_mails.js.
const { itemList, lootParts } = require('../social/mail_parts');
const { MailType, MailModType, ItemCode, PkgCode, EventMastCode } = require('../content/codes');
const { shrineRecord } = require('../state/land');

const STORE = [
  [ItemCode.hourglass_15m, 5],
  [ItemCode.gold_chest, 2],
  [ItemCode.food_50k, 12],
];

function letterSamples({ kingdom, world, me, enemy, ally }) {
  const from = ({ _id, name, faceCode }) => ({ _id, name, faceCode });
  const giftPart = (claimed, from) => ({
    type: MailModType.claim_items,
    items: itemList(STORE),
    claimed,
    from,
  });
  const eventSubject = (mastCode, more) => ({ event: { mastCode, isRoot: false, idx: 1, ...more } });
  const eventResultPart = (mastCode, more) => ({
    type: MailModType.event_reward,
    eventInfo: { mastCode, isRoot: false, idx: 1 },
    point: 1234567,
    rank: 21,
    rankType: 0,
    ...more,
  });
  const notice = {
    type: MailModType.notice,
    background: 'Image/img/img_alliance_land',
    content: 'Come to the gate: a trader is here, and he brings a friend.',
    translatedContent: '',
    confirm: '',
    command: '',
  };
  const king = [world.reign.king()].map(person => ({
    ...world.personSummary(person),
    alliance: world.allianceRecord(world.allianceOf(person)),
  }));
  const shrinesWithCodes = (first, below) =>
    world.land
      .shrines()
      .map(shrineRecord)
      .filter(({ code }) => code >= first && code < below);
  const shrineResult = {
    king,
    congress: shrinesWithCodes(100, 200),
    shrineA: shrinesWithCodes(200, 300),
    shrineB: shrinesWithCodes(300, 400),
    shrineC: shrinesWithCodes(400, 500),
  };
  const war = [1, 2, 3, 4].map(rank => ({
    rank,
    worldId: rank === 2 ? me.worldId : 10 + rank,
    baseRewards: itemList(STORE.slice(0, 2)),
    bonusRewards: rank < 3 ? itemList(STORE.slice(2)) : [],
  }));
  const alliance = world.allianceRecord(world.allianceOf(ally));
  const invitationMail = status => [
    MailType.alliance_invite,
    { from: ally.name, tag: alliance.tag, name: alliance.name },
    [{ type: MailModType.alliance_invite, status, from: ally.name, alliance }],
  ];
  return {
    letter: [
      MailType.normal,
      { subject: 'Your wheat', from: from(enemy) },
      undefined,
      {
        from: from(enemy),
        content:
          'Good morning!\n\nYour wheat stands well. Mine has been eaten by goblins. Could you spare a sack?',
      },
    ],
    longLetter: [
      MailType.normal,
      { subject: 'RE: RE: RE: The bridge, the toll, and what we spoke of on Sunday', from: from(ally) },
      undefined,
      { from: from(ally), content: 'It is a long story, and it begins with a goat.\n'.repeat(60) },
    ],
    letterToAll: [
      MailType.normal,
      { subject: 'Tonight at eight', from: from(ally), allianceId: alliance._id },
      undefined,
      { from: { ...from(ally), alliance }, content: 'All who can march come to my castle. Bring ladders.' },
    ],
    marks: [
      MailType.normal,
      { subject: '<color=#FF0000>Red</color>?', from: from(enemy) },
      undefined,
      { from: from(enemy), content: '<size=99>Large</size> and https://example.org/a?b=c and 😀 and مرحبا' },
    ],
    invitation: invitationMail(0),
    accepted: invitationMail(1),
    declined: invitationMail(2),
    monstersCome: [
      MailType.alliance_monster_invade_start,
      {},
      [{ type: MailModType.monster_invasion_start }],
    ],
    system: [
      MailType.system,
      { subject: 'Repairs' },
      [giftPart(false)],
      { content: 'The roads were closed for an hour. Please take this for your trouble.' },
    ],
    warResult: [
      MailType.system,
      { subject: 'CVC Result' },
      [{ type: MailModType.cvc_result, cvcResults: war }],
      { content: 'Four continents fought for a week. This is how they did.' },
    ],
    purchase: [
      MailType.system_package_purchase,
      { package: PkgCode.crystal_30days },
      [{ type: MailModType.package_purchase, package: PkgCode.crystal_30days }, ...lootParts([], STORE)],
    ],
    stage: [
      MailType.system_event,
      eventSubject(EventMastCode.best_of_kingdom),
      [eventResultPart(EventMastCode.best_of_kingdom), giftPart(false)],
    ],
    allianceStage: [
      MailType.system_event,
      eventSubject(EventMastCode.best_of_kingdom),
      [eventResultPart(EventMastCode.best_of_kingdom, { rankType: 1, rank: 2 }), giftPart(true)],
    ],
    finale: [
      MailType.system_event,
      eventSubject(EventMastCode.settler, { isRoot: true }),
      [
        eventResultPart(EventMastCode.settler, {
          eventInfo: { mastCode: EventMastCode.settler, isRoot: true, idx: 0 },
          rank: 1,
        }),
        giftPart(false),
      ],
    ],
    minted: [
      MailType.system_nft,
      { type: 'mint' },
      [{ type: MailModType.mint_nft, itemCode: ItemCode.gold_chest, tokenId: '480012' }],
    ],
    used: [
      MailType.system_nft,
      { type: 'use' },
      [
        {
          type: MailModType.use_nft,
          itemCode: ItemCode.gold_chest,
          tokenId: '480012',
          txHash: `0x${'3f'.repeat(32)}`,
        },
        { type: MailModType.obtain_token, token: 250 },
      ],
    ],
    notice: [
      MailType.system_notice,
      { title: 'Notice', subTitle: 'A trader at the gate' },
      [{ ...notice, confirm: 'Invite', command: 'use_invite' }, { type: MailModType.confirm }],
    ],
    warning: [
      MailType.system_notice,
      { title: 'Warning', subTitle: 'Somebody has reported your words' },
      undefined,
      { content: 'Please stay friendly. Others read along.' },
    ],
    picture: [
      MailType.system_notice,
      { title: 'Notice', subTitle: 'A postcard' },
      [
        {
          type: MailModType.image,
          strImageUrl: `${kingdom.game.address}/img/avatar/1.png`,
          strLinkUrl: `${kingdom.game.address}/terms.html`,
        },
      ],
    ],
    shrineNews: [
      MailType.system_notice,
      { title: 'Notice', subTitle: 'Shrine Event Result' },
      [{ type: MailModType.shrine_news, shrineResult }],
      { content: 'not shown beside the shrines' },
    ],
    welcome: [
      MailType.system_welcome,
      { subject: 'Welcome', subTitle: 'A gift for your first day' },
      [notice, giftPart(false, 'CLAIM ITEMS')],
    ],
    shrines: [MailType.system_shrine_event_result, {}, [{ type: MailModType.shrine_result, shrineResult }]],
    shrinesWithoutKing: [
      MailType.system_shrine_event_result,
      {},
      [{ type: MailModType.shrine_result, shrineResult: { ...shrineResult, king: [], congress: [] } }],
    ],
    warPrize: [
      MailType.system_cvc_reward,
      {},
      [{ type: MailModType.cvc_result, cvcResults: war }, giftPart(false)],
    ],
    invasion: [
      MailType.system_monster_invade_result,
      {},
      [
        {
          type: MailModType.monster_invasion_result,
          rank: 3,
          difficulty: 2,
          point: 48200,
          wave: 6,
          maxWave: 7,
        },
      ],
    ],
    sentHome: [MailType.system_cvc_king_kick, { hours: 12 }, undefined],
  };
}

module.exports = { letterSamples };
