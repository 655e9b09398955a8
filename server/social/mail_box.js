'use strict';
// A player's mailbox: received and sent mails, unread counts, and items that wait in a mail until they are
// claimed.
const { mergeItems } = require('./mail_parts');
const { MailType, MailModType, MailCategory, MailStatus, ReddotIdx } = require('../content/codes');
const { on, emit } = require('../state/events');
const { refuse } = require('../services/refuse');
const { SECOND } = require('../services/durations');

// red dots of the categories 0 to 3
const REDDOTS = [
  ReddotIdx.message_personal,
  ReddotIdx.message_report,
  ReddotIdx.message_alliance,
  ReddotIdx.message_system,
];
// a claim within this time was tapped before the player could see that the event was over
const TAP_DELAY = 5 * SECOND;
const MAX_MAILS = 500; // stored mails per category, besides starred ones and those with unclaimed items
// Categories by type of mail, as in the client. All other types are personal.
const CATEGORIES = new Map([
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
const categoryOf = ({ type }) => CATEGORIES.get(type) ?? MailCategory.personal;
// Reports can be shared in the chat. Those about buildings have no category of their own.
const isReport = mail =>
  categoryOf(mail) === MailCategory.report ||
  [MailType.report_spied_shrine, MailType.report_building_battle, MailType.report_spied_building].includes(
    mail.type,
  );

const unclaimedItemParts = ({ param }) =>
  (param || []).filter(part => part?.type === MailModType.claim_items && !part.claimed);
const hasUnclaimedItems = mail => unclaimedItemParts(mail).length > 0;
// A mail with a button stays, since the button may be the only way to what it opens.
const hasCommandButton = ({ param }) => (param || []).some(part => part?.command);
const isProtected = mail => mail.like || hasUnclaimedItems(mail) || hasCommandButton(mail);
const isHidden = (kingdom, { from }) => Boolean(from) && kingdom.blocked.includes(from._id);
// A mail for lists, without its parts, which the client loads when it opens the mail
const mailListRecord = ({ param, channels, ...mail }) => ({
  ...mail,
  isEmpty: !hasUnclaimedItems({ param }),
  leadsOn: hasCommandButton({ param }),
});

// Updates the names in an alliance's invitation.
function withCurrentAllianceNames({ world }, invitation) {
  const [part] = invitation.param;
  const alliance = world.alliances.get(part.alliance?._id);
  if (!alliance) return invitation;
  const { tag, name } = alliance;
  const from = world.findPersonInAnyWorld(part.by)?.name ?? part.from;
  return {
    ...invitation,
    subject: { from, tag, name },
    param: [{ ...part, from, alliance: world.allianceSummary(alliance) }],
  };
}
// Updates the sender's name, portrait and alliance flag, unless he is gone for good.
function withCurrentSender(kingdom, mail) {
  const { world } = kingdom;
  const { type, from, subject, sent } = mail;
  if (type === MailType.alliance_invite) return withCurrentAllianceNames(kingdom, mail);
  const person = !sent && from && world.findPersonInAnyWorld(from._id);
  if (!person) return mail;
  const sender = { ...from, name: person.name, faceCode: person.faceCode };
  const alliance = world.alliances.get(from.alliance?._id);
  const banner = alliance ? { alliance: world.allianceSummary(alliance) } : {};
  const { _id, name, faceCode } = sender;
  return { ...mail, subject: { ...subject, from: { _id, name, faceCode } }, from: { ...sender, ...banner } };
}

const listUnreadMails = kingdom =>
  kingdom.mails.filter(mail => mail.status === MailStatus.unread && !isHidden(kingdom, mail));
function updateDots(kingdom) {
  const news = listUnreadMails(kingdom).map(categoryOf);
  REDDOTS.forEach((dot, category) => kingdom.showDot(dot, news.filter(one => one === category).length));
}

// Deletes the oldest mails of this category only, so that many letters can't push out reports.
function deleteOldest(kingdom, category) {
  const old = mailsOfCategory(kingdom, category)
    .slice(MAX_MAILS)
    .filter(one => !isProtected(one));
  if (old.length) kingdom.mails = kingdom.mails.filter(one => !old.includes(one));
}

// Adds a mail to the box and pushes it. Returns the mail.
function addMail(kingdom, { type, subject = {}, param = [], ...more }) {
  const mail = {
    _id: kingdom.game.newId('mail'),
    to: kingdom._id,
    type,
    status: MailStatus.unread,
    receiveDate: kingdom.game.isoNow(),
    subject,
    param,
    like: false,
    ...more,
  };
  kingdom.mails.unshift(mail);
  deleteOldest(kingdom, categoryOf(mail));
  if (!isHidden(kingdom, mail)) kingdom.push('/mail/new', { mailInbox: mailListRecord(mail) });
  updateDots(kingdom);
  return mail;
}

// Mails the unclaimed prizes of an event, or of a day or week of it. `places` are the parts with the player's
// ranks.
function mailPrizes(kingdom, event, prizes, places = []) {
  const items = mergeItems([prizes]);
  if (!items.length) return;
  kingdom.lastPrizeMail = kingdom.game.now();
  addMail(kingdom, {
    type: MailType.system_event,
    subject: { event },
    param: [...places, { type: MailModType.claim_items, items, claimed: false }],
  });
}

// The refusal for a prize that can't be claimed, or the hint that it came by mail when the event has just
// ended.
const paidByMailOrOtherRefusal = (kingdom, otherCode) =>
  refuse(kingdom.game.now() - kingdom.lastPrizeMail < TAP_DELAY ? 'paid_by_mail' : otherCode);

function storeSent(kingdom, mail) {
  kingdom.sent.unshift({
    _id: kingdom.game.newId('mail'),
    type: MailType.normal,
    status: MailStatus.read,
    receiveDate: kingdom.game.isoNow(),
    sent: true,
    ...mail,
  });
  kingdom.sent.splice(MAX_MAILS);
}

function mailsOfCategory(kingdom, category) {
  if (category === MailCategory.sent) return kingdom.sent;
  return kingdom.mails.filter(mail =>
    category === MailCategory.like ? mail.like : categoryOf(mail) === category,
  );
}
const listMails = (kingdom, category) =>
  mailsOfCategory(kingdom, category).map(mail => mailListRecord(withCurrentSender(kingdom, mail)));

function requireMail(kingdom, id, sent = false) {
  const mail = (sent ? kingdom.sent : kingdom.mails).find(({ _id }) => _id === id);
  if (!mail) throw refuse('no_mailoutbox');
  return mail;
}

function markRead(kingdom, ...mails) {
  for (const mail of mails)
    if (mail.status === MailStatus.unread)
      Object.assign(mail, { status: MailStatus.read, readDate: kingdom.game.isoNow() });
  updateDots(kingdom);
}

// Gives the player the mail's items. Returns them.
function claimItems(kingdom, mail) {
  return unclaimedItemParts(mail).flatMap(gift => {
    const items = gift.items.map(({ code, amount }) => ({ code, amount })); // unreadable ones stay unclaimed
    gift.claimed = true;
    for (const { code, amount } of items) kingdom.give(code, amount);
    emit('progressChanged', kingdom);
    return items;
  });
}

// Deletes mails after claiming their items. Returns these.
function claimAndDeleteMails(kingdom, mails) {
  const gains = mails.flatMap(mail => claimItems(kingdom, mail));
  kingdom.mails = kingdom.mails.filter(mail => !mails.includes(mail));
  updateDots(kingdom);
  return gains;
}

// Mails that "delete all" removes: read ones without star, items or button
const deletableMails = (kingdom, category) =>
  mailsOfCategory(kingdom, category).filter(mail => mail.status === MailStatus.read && !isProtected(mail));
// All parts of his mails with a button for this command
const partsWithCommand = ({ mails }, command) =>
  mails.flatMap(({ param }) => param || []).filter(part => part?.command === command);

on({
  initKingdom(kingdom) {
    kingdom.mails = [];
    kingdom.sent = [];
  },
  deliverMail: addMail,
});

module.exports = {
  categoryOf,
  isReport,
  unclaimedItemParts,
  hasUnclaimedItems,
  addMail,
  mailPrizes,
  paidByMailOrOtherRefusal,
  storeSent,
  mailsOfCategory,
  withCurrentSender,
  listMails,
  requireMail,
  markRead,
  claimItems,
  claimAndDeleteMails,
  deletableMails,
  partsWithCommand,
  listUnreadMails,
  updateDots,
};
