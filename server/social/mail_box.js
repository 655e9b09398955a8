'use strict';
// A player's mail: what came, what he sent, and the red dots of what he hasn't read. Gifts wait in
// their letter until he takes them.
const { together } = require('./mail_parts');
const { MailType, MailModType, MailCategory, MailStatus, ReddotIdx } = require('../content/codes');
const { on, emit } = require('../state/events');
const { refuse } = require('../services/refuse');
const { SECOND } = require('../services/durations');

// By category
const DOTS = [
  ReddotIdx.message_personal,
  ReddotIdx.message_report,
  ReddotIdx.message_alliance,
  ReddotIdx.message_system,
];
const TAP = 5 * SECOND; // from what a player saw until his tap counts, at most
const MOST = 500; // mails of each category that are kept, beside starred ones and gifts
// The category of each kind of mail, as the game knows it, too. All other kinds are personal.
const SHELVES = new Map([
  ...[
    MailType.report_battle,
    MailType.report_gather,
    MailType.report_monster,
    MailType.report_spy,
    MailType.report_debuff,
    MailType.report_spy_resource,
    MailType.report_spied,
    MailType.report_spied_resource,
    MailType.report_shrine_battle,
    MailType.report_search,
    MailType.report_monster_invade_battle,
    MailType.report_buff,
    MailType.report_atk_skill,
  ].map(type => [type, MailCategory.report]),
  ...[MailType.alliance, MailType.alliance_invite, MailType.alliance_monster_invade_start].map(type => [
    type,
    MailCategory.alliance,
  ]),
  ...[
    MailType.system,
    MailType.system_package_purchase,
    MailType.system_event,
    MailType.system_nft,
    MailType.system_notice,
    MailType.system_cvc_reward,
    MailType.system_monster_invade_result,
    MailType.system_cvc_king_kick,
  ].map(type => [type, MailCategory.system]),
]);
const categoryOf = ({ type }) => SHELVES.get(type) ?? MailCategory.personal;
// What players show each other. Reports about buildings lie among the letters.
const isReport = mail =>
  categoryOf(mail) === MailCategory.report ||
  [MailType.report_spied_shrine, MailType.report_building_battle, MailType.report_spied_building].includes(
    mail.type,
  );

const gifts = ({ param }) =>
  (param || []).filter(part => part?.type === MailModType.claim_items && !part.claimed);
const isEmpty = mail => !gifts(mail).length;
// A letter's button may be the only way to what it opens.
const leadsOn = ({ param }) => (param || []).some(part => part?.command);
const isKept = mail => mail.like || !isEmpty(mail) || leadsOn(mail);
const isHidden = (kingdom, { from }) => Boolean(from) && kingdom.blocked.includes(from._id);
// A mail as lists show it, without its parts: those come when the player reads the mail.
const header = ({ param, channels, ...mail }) => ({
  ...mail,
  isEmpty: isEmpty({ param }),
  leadsOn: leadsOn({ param }),
});

// An invitation names the alliance, and who sent it, as they are now.
function inviting({ world }, mail) {
  const [part] = mail.param;
  const alliance = world.alliances.get(part.alliance?._id);
  if (!alliance) return mail;
  const { tag, name } = alliance;
  const from = world.person(part.by)?.name ?? part.from;
  return {
    ...mail,
    subject: { from, tag, name },
    param: [{ ...part, from, alliance: world.banner(alliance) }],
  };
}
// Whoever wrote a letter shows there as he is now, and so does the flag of his alliance. Who is gone stays as he was.
function signed(kingdom, mail) {
  const { world } = kingdom;
  const { type, from, subject, sent } = mail;
  if (type === MailType.alliance_invite) return inviting(kingdom, mail);
  const person = !sent && from && world.person(from._id);
  if (!person) return mail;
  const writer = { ...from, name: person.name, faceCode: person.faceCode };
  const alliance = world.alliances.get(from.alliance?._id);
  const banner = alliance ? { alliance: world.banner(alliance) } : {};
  const { _id, name, faceCode } = writer;
  return { ...mail, subject: { ...subject, from: { _id, name, faceCode } }, from: { ...writer, ...banner } };
}

const unread = kingdom =>
  kingdom.mails.filter(mail => mail.status === MailStatus.unread && !isHidden(kingdom, mail));
function remind(kingdom) {
  const news = unread(kingdom).map(categoryOf);
  DOTS.forEach((dot, category) => kingdom.showDot(dot, news.filter(one => one === category).length));
}

// Whoever writes many letters pushes out letters, never a report.
function sweep(kingdom, category) {
  const old = inBox(kingdom, category)
    .slice(MOST)
    .filter(one => !isKept(one));
  if (old.length) kingdom.mails = kingdom.mails.filter(one => !old.includes(one));
}

// Gives the mail. { type, subject, param, from, content }
function write(kingdom, { type, subject = {}, param = [], ...more }) {
  const mail = {
    _id: kingdom.game.newId('mail'),
    to: kingdom._id,
    type,
    status: MailStatus.unread,
    receiveDate: kingdom.game.date(),
    subject,
    param,
    like: false,
    ...more,
  };
  kingdom.mails.unshift(mail);
  sweep(kingdom, categoryOf(mail));
  if (!isHidden(kingdom, mail)) kingdom.push('/mail/new', { mailInbox: header(mail) });
  remind(kingdom);
  return mail;
}

// Prizes of what is over: an event, its day, a week of it. `places` are the parts that tell who won them.
function award(kingdom, event, prizes, places = []) {
  const items = together([prizes]);
  if (!items.length) return;
  kingdom.awarded = kingdom.game.now();
  write(kingdom, {
    type: MailType.system_event,
    subject: { event },
    param: [...places, { type: MailModType.claim_items, items, claimed: false }],
  });
}

// Why a prize can't be claimed. Its time may have ended while the tap was on its way: then the mail has it.
const missed = (kingdom, code) => refuse(kingdom.game.now() - kingdom.awarded < TAP ? 'paid_by_mail' : code);

function keep(kingdom, mail) {
  kingdom.sent.unshift({
    _id: kingdom.game.newId('mail'),
    type: MailType.normal,
    status: MailStatus.read,
    receiveDate: kingdom.game.date(),
    sent: true,
    ...mail,
  });
  kingdom.sent.splice(MOST);
}

function inBox(kingdom, category) {
  if (category === MailCategory.sent) return kingdom.sent;
  return kingdom.mails.filter(mail =>
    category === MailCategory.like ? mail.like : categoryOf(mail) === category,
  );
}
const list = (kingdom, category) => inBox(kingdom, category).map(mail => header(signed(kingdom, mail)));

function find(kingdom, id, sent = false) {
  const mail = (sent ? kingdom.sent : kingdom.mails).find(({ _id }) => _id === id);
  if (!mail) throw refuse('no_mailoutbox');
  return mail;
}

function read(kingdom, ...mails) {
  for (const mail of mails)
    if (mail.status === MailStatus.unread)
      Object.assign(mail, { status: MailStatus.read, readDate: kingdom.game.date() });
  remind(kingdom);
}

// Gives what came.
function claim(kingdom, mail) {
  return gifts(mail).flatMap(gift => {
    gift.claimed = true;
    for (const { code, amount } of gift.items) kingdom.give(code, amount);
    emit('progressChanged', kingdom);
    return gift.items;
  });
}

// Deletes mails, and gives what was in them.
function remove(kingdom, mails) {
  const gains = mails.flatMap(mail => claim(kingdom, mail));
  kingdom.mails = kingdom.mails.filter(mail => !mails.includes(mail));
  remind(kingdom);
  return gains;
}

// What was read, isn't kept with a star, holds nothing any more and leads nowhere
const done = (kingdom, category) =>
  inBox(kingdom, category).filter(mail => mail.status === MailStatus.read && !isKept(mail));
// The parts of his letters with such a button
const buttons = ({ mails }, command) =>
  mails.flatMap(({ param }) => param || []).filter(part => part?.command === command);

on({
  kingdomCreated(kingdom) {
    kingdom.mails = [];
    kingdom.sent = []; // copies of his letters
  },
  deliverMail: write,
});

module.exports = {
  categoryOf,
  isReport,
  gifts,
  isEmpty,
  write,
  award,
  missed,
  keep,
  inBox,
  signed,
  list,
  find,
  read,
  claim,
  remove,
  done,
  buttons,
  unread,
  remind,
};
