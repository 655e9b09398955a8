'use strict';
// The members of all requests and their types. `validatedRequest` refuses requests that don't match, before a rule or
// channel handles them.
//
//   'amount:count'    a member and its type, see `kinds` and `records`
//   'param:text?'     an optional member
//   'skinIds:text[]'  a list
//   'subject:subject' text that a player has written, which is cut to the length in `WRITTEN`
//
// Unknown members are refused, too. A request without members needs no line.
const { refuse } = require('../services/refuse');

const LONGEST = { list: 1000, text: 20000 };
// The maximal length of texts that players write, by the place where they write them
const WRITTEN = {
  description: 1500, // of an alliance
  welcome: 3000,
  language: 20,
  call: 100, // to a rally
  mark: 40, // on the map
  line: 500, // of the chat
  subject: 100,
  letter: 20000, // replies quote the letter
  suggestion: 3000,
};
const clippedText = most => value =>
  typeof value === 'string' ? [...value.slice(0, 2 * most)].slice(0, most).join('') : undefined;

const wholeNumberFrom = least => value => (Number.isSafeInteger(value) && value >= least ? value : undefined);
const textUpTo = most => value => (typeof value === 'string' && value.length <= most ? value : undefined);
const limitedText = textUpTo(LONGEST.text);
const numberOrUndefined = digits =>
  /^(0|[1-9]\d{0,8})$/.test(limitedText(digits)) ? Number(digits) : undefined;
const toBooleanOrUndefined = value =>
  [true, 1].includes(value) ? true : [false, 0].includes(value) ? false : undefined;
const placeOrUndefined = value => (value?.length === 3 ? listReader(kinds.whole)(value) : undefined); // world, x, y
const kinds = {
  text: limitedText,
  picture: textUpTo(Infinity),
  ...Object.fromEntries(Object.entries(WRITTEN).map(([kind, most]) => [kind, clippedText(most)])),
  number: wholeNumberFrom(-Number.MAX_SAFE_INTEGER),
  whole: wholeNumberFrom(0),
  count: wholeNumberFrom(1),
  digits: numberOrUndefined,
  yes: toBooleanOrUndefined,
  place: placeOrUndefined,
};
// The client sends whole records; the server uses only these members.
const records = {
  device: 'language:text?',
  troops: 'code:whole amount:number',
  medals: 'kingdomId:text delta:number',
  banner: 'backShape:whole patternShape:whole',
  access: 'allowType:whole',
  shared: 'loc:place? mailId:text?',
  captcha: 'token:text',
};

const forms = {
  // --- accounts
  '/auth/check/version': 'platform:text? version:whole? buildType:text?',
  '/auth/login':
    'authType:text userKey:text? token:text? email:text? password:text? version:number? deviceInfo:device?',
  '/auth/join': 'authType:text userKey:text? email:text? password:text? version:number? deviceInfo:device?',
  '/auth/connect': 'deviceInfo:device?',
  '/auth/setDeviceInfo': 'deviceInfo:device?',
  '/auth/link': 'authType:text token:text deviceInfo:device?',
  '/auth/analytics': 'url:text param:text',
  '/auth/captcha/confirm': 'value:text',
  '/auth/wallet/verify': 'wallet:text platform:text?',
  '/auth/wallet/network/change': 'network:text',
  '/auth/klip/link': 'requestKey:text',

  // --- the city
  '/kingdom/enter': 'token:text?',
  '/kingdom/tutorial/finish': 'code:text',
  '/kingdom/building/upgrade': 'position:whole instant:yes? level:whole?',
  '/kingdom/building/build': 'position:whole buildingCode:whole instant:yes?',
  '/kingdom/building/demolish': 'position:whole',
  '/kingdom/resource/harvest': 'position:whole',
  '/kingdom/task/cancel': 'taskId:text',
  '/kingdom/task/claim': 'position:whole',
  '/kingdom/task/speedup': 'taskId:text code:whole amount:count isBuy:yes?',
  '/kingdom/barrack/train': 'troopCode:whole amount:count instant:yes?',
  '/kingdom/barrack/promote': 'troopCode:whole amount:count instant:yes?',
  '/kingdom/heal/speedup': 'code:whole amount:count isBuy:yes?',
  '/kingdom/arcademy/research': 'researchCode:whole instant:yes?',
  '/kingdom/support/troops/return': 'moId:text',
  '/kingdom/watchtower/search': 'searchType:whole level:number',

  // --- things
  '/item/use': 'code:whole amount:count param:text?',
  '/item/buyuse': 'code:whole amount:count',
  '/item/freechest': 'type:whole',
  '/item/use/devpoint': 'landId:whole code:whole amount:count',
  '/item/combine/skin/legends': 'skinIds:text[]',
  '/item/combine/skin/mythic': 'skinIds:text[]',
  '/item/enchant/skin': 'itemId:text',
  '/kingdom/skin/list': 'type:number?',
  '/kingdom/skin/equip': 'itemId:text?',
  '/field/skin/info': 'foId:text',
  '/kingdom/treasure/list': 'kingdomId:text?',
  '/kingdom/treasure/page': 'page:number',
  '/kingdom/treasure/equip': 'itemId:text equip:yes',
  '/kingdom/treasure/upgrade': 'itemCode:whole',
  '/kingdom/treasure/exchange': 'itemCode:whole amount:count',
  '/kingdom/treasure/skill/upgrade': 'itemId:text skillIdx:number',
  '/kingdom/shop/items/buy': 'code:whole amount:count',
  '/kingdom/caravan/buy': 'caravanItemId:text',
  '/kingdom/vipshop/buy': 'code:whole amount:count',
  '/kingdom/dsavipshop/buy': 'code:whole amount:count',
  '/kingdom/dsavip/pledging': 'amount:number',
  '/pkg/list': 'pkgType:whole',
  '/pkg/remains': 'pkgCode:whole',
  '/pkg/purchase/start': 'kingdomPkgId:text payment:text wallet:text?',
  '/pkg/purchase/confirm': 'payCode:text token:text costCode:whole',
  '/pkg/purchase/consume': 'sku:text token:text costCode:whole',
  '/pkg/dailyFree/claim': 'pkgId:text',
  '/pkg/subscription/claim': 'pkgId:text',

  // --- the lord
  '/kingdom/profile/other': 'kingdomId:text',
  '/kingdom/profile/other/history': 'kingdomId:text',
  '/kingdom/profile/change/name': 'name:text',
  '/kingdom/profile/change/face': 'faceCode:whole image:picture?',
  '/kingdom/profile/ranking': 'type:whole',
  '/kingdom/profile/troops/dismiss': 'code:whole amount:count',
  '/kingdom/option/set': 'push:yes push_war:yes gift:yes',
  '/kingdom/coupon/claim': 'coupon:text',
  '/kingdom/suggest': 'content:suggestion',
  '/kingdom/block': 'targetKingdomId:text',
  '/kingdom/report': 'targetKingdomId:text text:line? param:text? reports:number[]?',
  '/lord/mastery/dashboard': 'kingdomId:text?',
  '/lord/mastery': 'group:whole',
  '/lord/mastery/train': 'code:whole',
  '/skill/check': 'code:whole',
  '/skill/use': 'code:whole targetId:text?',

  // --- the map
  '/field/enter/v3': 'token:text',
  '/field/leave': 'token:text?',
  '/world/visit/v3': 'token:text worldId:whole',
  '/zone/enter/list/v4': 'world:whole zones:text compType:whole',
  '/zone/leave/list/v2': 'world:whole zones:text',
  '/field/fieldobject/info': 'foId:text',
  '/field/building/info': 'foId:text',
  '/field/building/supports': 'foId:text',
  '/field/teleport': 'loc:place? type:whole?',
  '/field/worldmap/objects': 'worldId:whole?',
  '/field/worldmap/shrines': 'worldId:whole?',
  '/field/emoji/fo': 'foId:text code:text',
  '/field/emoji/mo': 'moId:text code:text',
  '/kingdom/bookmark/add': 'name:mark loc:place mark:whole',
  '/kingdom/bookmark/remove': 'loc:place',
  '/kingdom/world/change': 'worldId:whole',
  '/kingdom/world/immigration': 'worldId:whole',
  '/kingdom/check/immigration': 'worldId:whole',
  '/field/monsterinvade/start': 'fromId:text toLoc:place? difficulty:whole',
  '/field/march/info': 'fromId:text? toLoc:place rallyMoId:text?',
  '/field/march/start': 'fromId:text? marchType:whole toLoc:place marchTroops:troops[]? dragoId:text?',
  '/field/march/detail': 'moId:text',
  '/field/march/return': 'kingdomId:text? moId:text',
  '/field/march/boost': 'kingdomId:text? moId:text',
  '/field/march/save': 'page:whole marchTroops:troops[]',
  '/field/rally/start':
    'marchType:whole toLoc:place marchTroops:troops[] rallyTime:whole message:call? dragoId:text?',
  '/field/rally/join': 'marchTroops:troops[] rallyMoId:text dragoId:text?',
  '/field/rally/cancel': 'rallyMoId:text',
  '/field/rally/dismiss': 'rallyMoId:text moId:text',
  '/alarm/ignore': 'alarmId:text',

  // --- alliances
  '/alliance/search': 'keyword:text? page:number?',
  '/alliance/info': 'allianceId:text',
  '/alliance/members/list': 'allianceId:text?',
  '/alliance/create':
    'tag:text name:text desc:description? langCode:language? flag:banner? option:access? nftIndex:number?',
  '/alliance/join': 'allianceId:text',
  '/alliance/member/fo': 'targetId:text',
  '/alliance/member/rank': 'memberKingdomId:text rank:whole title:number?',
  '/alliance/member/disband': 'memberKingdomId:text',
  '/alliance/ranking/list': 'type:text',
  '/alliance/request/accept': 'kingdomId:text',
  '/alliance/request/deny': 'kingdomId:text',
  '/alliance/invite': 'kingdomId:text',
  '/alliance/invite/search': 'name:text',
  '/alliance/invite/cancel': 'kingdomId:text',
  '/alliance/invite/accept': 'allianceId:text mailId:text?',
  '/alliance/invite/deny': 'allianceId:text mailId:text?',
  '/alliance/change/tag': 'tag:text',
  '/alliance/change/name': 'name:text',
  '/alliance/change/desc': 'desc:description',
  '/alliance/change/allowType': 'allowType:whole',
  '/alliance/change/language': 'language:language',
  '/alliance/change/flag': 'backShape:whole patternShape:whole image:picture?',
  '/alliance/change/nft': 'nftIndex:number',
  '/alliance/welcome/edit': 'welcome:welcome',
  '/alliance/gift/claim': 'giftId:text',
  '/alliance/shop/buy': 'code:whole amount:count',
  '/alliance/shop/supply': 'code:whole amount:count',
  '/alliance/research/info': 'researchCode:whole',
  '/alliance/research/donate': 'code:whole method:whole?',
  '/alliance/research/donateAll': 'code:whole',
  '/alliance/research/recommend': 'researchCode:whole',
  '/alliance/medal/distribute': 'members:medals[]',
  '/alliance/battle/info': 'rallyMoId:text',
  '/alliance/building/build': 'code:whole loc:place',
  '/alliance/building/destroy': 'buildingId:text',
  '/alliance/poll': 'pollId:text',
  '/alliance/poll/create': 'subject:text options:text[] processTime:whole',
  '/alliance/poll/vote': 'pollId:text optionIdx:whole',

  // --- shrines, the crown and the wars
  '/field/shrine/info': 'foId:text',
  '/field/shrine/history': 'foId:text',
  '/field/shrine/medalshop/list': 'foId:text',
  '/field/shrine/medalshop/buy': 'foId:text code:whole',
  '/alliance/shrine/support/list': 'foId:text',
  '/alliance/shrine/support/return': 'moId:text',
  '/alliance/shrine/support/setleader': 'foId:text? moId:text',
  '/shrine/tax/change': 'tax:whole',
  '/shrine/title/change': 'code:whole targetKingdomId:text',
  '/shrine/bounty/history': 'code:whole',
  '/shrine/bounty/give': 'code:whole targetKingdomId:text',
  '/shrine/skill/use': 'code:whole',
  '/shrine/setLimitPower': 'limitPowerCode:whole',
  '/field/cvc/king/kick': 'foId:text',
  '/event/cvc/ranking': 'eventId:text cvcPeriod:whole',
  '/event/cvc/ranking/continent': 'eventId:text? worldId:whole',
  '/event/claim/cvc/point/reward': 'cvcEventId:text type:whole level:whole',
  '/event/bf/enter': 'worldId:whole',
  '/event/bf/ranking': 'bfWorldId:whole?',

  // --- quests and events
  '/quest/claim': 'questId:text? code:whole',
  '/quest/claim/daily': 'questId:text? code:whole',
  '/quest/claim/weekly': 'questId:text? code:whole',
  '/quest/claim/daily/level': 'level:whole',
  '/quest/claim/weekly/level': 'level:whole',
  '/event/info': 'rootEventId:text',
  '/event/klaytn/info/invite': 'rootEventId:text',
  '/event/claim': 'eventId:text eventTargetId:text? code:whole amount:count?',
  '/event/ranking': 'rootEventId:text idx:number type:whole?',
  '/event/roulette/checkShare': 'url:text? type:text',
  '/event/gathering/use': 'amount:whole',
  '/event/gathering/claim': 'level:whole slot:whole',
  '/event/gathering/bonusRewards/claim': 'level:whole',
  '/event/treasureHunt/spin': 'idx:whole pkgCode:whole',
  '/event/treasureHunt/spinAll': 'pkgCode:whole',
  '/event/treasureHunt/reset': 'pkgCode:whole',
  '/event/treasureHunt/key': 'pkgCode:whole',
  '/event/treasureHunt/bonus': 'pkgCode:whole bonusIdx:whole',
  '/puzzle/enter': 'token:text',
  '/puzzle/start': 'stageNum:digits',
  '/puzzle/end': 'isClear:whole',

  // --- mail and chat
  '/mail/list': 'category:whole?',
  '/mail/check': 'name:text',
  '/mail/read': 'mailId:text sent:yes?',
  '/mail/like': 'mailId:text',
  '/mail/unlike': 'mailId:text',
  '/mail/claim/items': 'mailId:text',
  '/mail/claim/all': 'category:whole',
  '/mail/delete': 'mailIds:text[]? mailOutIds:text[]?',
  '/mail/delete/all': 'category:whole',
  '/mail/report': 'mailId:text',
  '/mail/send': 'toName:text? toIds:text? allianceId:text? subject:subject? content:letter?',
  '/chat/enter': 'token:text',
  '/chat/logs': 'chatChannel:text lastLogId:text?',
  '/chat/new': 'chatChannel:whole chatType:whole? text:line? param:shared? toId:text?',
  '/chat/leave': 'channel:text',
  '/translate/text': 'text:text target:text',
  '/translate/chat': 'chatId:text target:text',
  '/translate/mail': 'mailId:text target:text',

  // --- lands, dragons and tokens
  '/land/info': 'landId:whole',
  '/land/update/profile': 'landId:whole comment:text? image:picture? color:whole?',
  '/land/claim/resources': 'landId:whole',
  '/land/contribute': 'landId:whole',
  '/land/resource/take': 'wallet:text itemCode:whole',
  '/land/resource/use': 'wallet:text tokenId:whole',
  '/kingdom/setMainLand': 'landId:whole',
  '/drago/info': 'dragoId:text',
  '/drago/fusion': 'dragoId:text',
  '/drago/lair/join': 'dragoId:text',
  '/drago/lair/leave': 'dragoId:text',
  '/drago/lair/defense/in': 'dragoId:text',
  '/drago/lair/defense/out': 'dragoId:text',
  '/nft/drago/extract': 'wallet:text tokenId:whole',
  '/nft/item/prepareDragoMint': 'dragoId:text tokenType:whole? itemCode:whole',
  '/nft/item/claimDragoMint': 'dragoId:text wallet:text',
  '/nft/item/cancelDragoMint': 'dragoId:text',
  '/nft/item/getDragoMintInfo': 'dragoId:text',
  '/nft/item/list': 'tokenType:whole? reload:yes?',
  '/nft/item/mint': 'wallet:text itemCode:whole? itemId:text? nftItemId:text? tokenType:whole?',
  '/nft/item/mint/cancel': 'nftItemId:text',
  '/nft/item/mint/check': 'nftItemId:text',
  '/nft/item/use': 'wallet:text tokenId:text tokenType:whole?',
  '/nft/skin/list': 'reload:yes?',
  '/nft/skin/take': 'wallet:text itemId:text',
  '/nft/skin/put': 'wallet:text itemId:text',
  '/nft/pkg/use': 'wallet:text tokenId:text',
  '/nft/avatar/list': 'index:whole network:whole? contract:text?',
  '/nft/invite/use': 'tokenId:text',
  '/nft/invite/use/key': 'key:text',
  '/nft/osva/take': 'itemId:text network:whole',
  '/nft/dst/take/try': 'amount:count',
  '/nft/dst/take': 'itemId:text amount:count',
  '/nft/dst/exchange': 'amount:number',
};

const listReader = read => value => {
  const all = Array.isArray(value) && value.length <= LONGEST.list ? value.map(read) : [undefined];
  return all.includes(undefined) ? undefined : all;
};
const isRecord = value => typeof value === 'object' && value !== null && !Array.isArray(value);
const recordReader = members => value => {
  if (!isRecord(value)) return undefined;
  const known = members.map(({ name, isOptional, read }) => [
    name,
    isOptional && (value[name] ?? null) === null ? null : read(value[name]),
  ]);
  return known.some(([, one]) => one === undefined)
    ? undefined
    : Object.fromEntries(known.filter(([, one]) => one !== null));
};
const parseMemberList = form =>
  form.split(' ').map(member => {
    const [, name, kind, list, optional] = /^(\w+):(\w+)(\[\])?(\?)?$/.exec(member);
    const read = kinds[kind] || recordReader(parseMemberList(records[kind]));
    return { name, kind, isOptional: Boolean(optional), read: list ? listReader(read) : read };
  });
const known = new Map(Object.entries(forms).map(([path, form]) => [path, parseMemberList(form)]));
const proof = parseMemberList('recaptcha:captcha?'); // the solution of a captcha, which any request may carry

const AMOUNTS = ['count', 'number']; // types of values that players type in
function validatedRequest(path, ask) {
  const members = [...(known.get(path) || []), ...proof];
  const given = isRecord(ask) ? Object.keys(ask) : [''];
  const strange = given.find(name => !members.some(one => one.name === name));
  if (strange !== undefined) throw refuse('wrong_key', { member: strange });
  const wrong = members.find(one => !recordReader([one])(ask));
  if (wrong)
    throw refuse(AMOUNTS.includes(wrong.kind) ? 'wrong_amount' : 'wrong_key', { member: wrong.name });
  return recordReader(members)(ask);
}

module.exports = { forms, validatedRequest };
