'use strict';
// Requests about mails: reading, starring, claiming items, deleting and sending.
const { MailCategory, MailType } = require('../content/codes');
const { scheduleAnswer } = require('./first_letters');
const mailBox = require('./mail_box');
const { refuse } = require('../services/refuse');
const { requireAllianceWithRank } = require('../state/membership');

const MAX_RECEIVERS = 100;

const requireOwnMail = (kingdom, ask, sent) => mailBox.requireMail(kingdom, ask.mailId, sent);
const personRecord = ({ _id, name, faceCode }) => ({ _id, name, faceCode });

// The people to whom a mail goes, and the receiver that the sender's copy shows: all names, or the alliance.
function requireReceiversAndShownName(kingdom, { toName, toIds, allianceId }) {
  const { world } = kingdom;
  if (allianceId) {
    const alliance = requireAllianceWithRank(kingdom);
    if (allianceId !== alliance._id) throw refuse('no_alliance_auth');
    if (alliance.members.length === 1) throw refuse('no_channel'); // nobody else is in the alliance
    return {
      people: alliance.members.filter(member => member !== kingdom),
      to: { name: alliance.name },
      alliance: world.allianceSummary(alliance),
    };
  }
  const people = toIds
    ? [...new Set(toIds.split(','))].slice(0, MAX_RECEIVERS).map(id => world.findPersonInAnyWorld(id))
    : [world.findPersonByName(toName || '')];
  if (!people.every(Boolean)) throw refuse(toIds ? 'no_from_kingdom' : 'not_exist_kingdom');
  return { people, to: { ...personRecord(people[0]), name: people.map(one => one.name).join(', ') } };
}

module.exports = {
  // Opens the category of the newest unread mail.
  '/mail/list/check'({ kingdom }) {
    const news = mailBox.listUnreadMails(kingdom)[0];
    return { category: news ? mailBox.categoryOf(news) : MailCategory.personal };
  },
  '/mail/list'({ kingdom, ask }) {
    const { category = MailCategory.personal } = ask;
    return { category, mails: mailBox.listMails(kingdom, category) };
  },
  '/mail/check'({ kingdom, ask }) {
    requireReceiversAndShownName(kingdom, { toName: ask.name });
    return {};
  },

  '/mail/read'({ kingdom, ask, game }) {
    // Reports shared in the chat can be read by everybody in that channel.
    const shared =
      !kingdom.mails.some(({ _id }) => _id === ask.mailId) && game.chat.findSharedMail(kingdom, ask.mailId);
    if (shared) return { mail: shared };
    const mail = requireOwnMail(kingdom, ask, ask.sent === true);
    if (!mail.sent) mailBox.markRead(kingdom, mail);
    return {
      mail: { ...mailBox.withCurrentSender(kingdom, mail), isEmpty: !mailBox.hasUnclaimedItems(mail) },
    };
  },
  '/mail/like'({ kingdom, ask }) {
    requireOwnMail(kingdom, ask).like = true;
    return {};
  },
  '/mail/unlike'({ kingdom, ask }) {
    requireOwnMail(kingdom, ask).like = false;
    return {};
  },

  '/mail/claim/items'({ kingdom, ask }) {
    const mail = requireOwnMail(kingdom, ask);
    if (!mailBox.unclaimedItemParts(mail).length) throw refuse('claimed');
    mailBox.claimItems(kingdom, mail);
    return {};
  },
  '/mail/claim/all'({ kingdom, ask }) {
    const mails = mailBox.mailsOfCategory(kingdom, ask.category).filter(({ sent }) => !sent);
    const gainItems = mails.flatMap(mail => mailBox.claimItems(kingdom, mail));
    mailBox.markRead(kingdom, ...mails);
    return { gainItems };
  },

  '/mail/delete'({ kingdom, ask }) {
    const ids = [...(ask.mailIds || []), ...(ask.mailOutIds || [])];
    const out = kingdom.sent.filter(({ _id }) => ids.includes(_id));
    const mails = kingdom.mails.filter(({ _id }) => ids.includes(_id));
    kingdom.sent = kingdom.sent.filter(mail => !out.includes(mail));
    const gainItems = mailBox.claimAndDeleteMails(kingdom, mails);
    return { deletedMailIds: [...out, ...mails].map(({ _id }) => _id), gainItems };
  },
  '/mail/delete/all'({ kingdom, ask }) {
    if (ask.category === MailCategory.sent) kingdom.sent = [];
    else mailBox.claimAndDeleteMails(kingdom, mailBox.deletableMails(kingdom, ask.category));
    return {};
  },
  // Also deletes the reported mail.
  '/mail/report'({ kingdom, ask, game }) {
    const mail = requireOwnMail(kingdom, ask);
    game.log(`${kingdom.name} reports a letter of ${mail.from?.name || 'nobody'}`);
    mailBox.claimAndDeleteMails(kingdom, [mail]);
    return {};
  },

  '/mail/send'({ kingdom, ask }) {
    const subject = (ask.subject || '').trim();
    const content = ask.content || '';
    if (!subject && !content.trim()) throw refuse('no_text');
    const { people, to, alliance } = requireReceiversAndShownName(kingdom, ask);
    const inAlliance = alliance ? { allianceId: alliance._id } : {};
    const banner = alliance ? { alliance } : {};
    for (const person of people.filter(({ isNeighbour }) => !isNeighbour))
      person.sendMail(MailType.normal, { subject, from: personRecord(kingdom), ...inAlliance }, [], {
        from: { ...personRecord(kingdom), ...banner },
        content,
      });
    // one neighbour answers for all receivers
    const neighbour = people.find(({ isNeighbour }) => isNeighbour);
    if (neighbour) scheduleAnswer(neighbour, kingdom, subject);
    mailBox.storeSent(kingdom, {
      subject: { subject, from: to, ...inAlliance },
      from: { ...to, ...banner },
      content,
    });
    return {};
  },
};
