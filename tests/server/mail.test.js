'use strict';
// The mail box and letters of neighbours.
const test = require('node:test');
const assert = require('node:assert/strict');
const {
  MailCategory,
  ItemCode,
  ReddotIdx,
  MailType,
  MemberRank,
  AllowType,
} = require('../../server/content/codes');
const guest = require('./guest');
const { phrase } = require('../../server/services/texts');
const { addSampleMails } = require('../../server/testing/sample_mails');

const DOTS = {
  [MailCategory.personal]: 2,
  [MailCategory.report]: 3,
  [MailCategory.alliance]: 5,
  [MailCategory.system]: 4,
};

test('mails have categories and unread counts, and deleting all keeps starred ones', t => {
  const { kingdom, ask } = guest(t);
  const unread = category => kingdom.reddots[DOTS[category]];
  const ids = category => ask('/mail/list', { category }).mails.map(({ _id }) => _id);
  kingdom.mails = [];
  const [letter, invitation, purchase, attack, spied] = addSampleMails(kingdom, [
    'letter',
    'invitation',
    'purchase',
    'attack',
    'spied',
  ]).map(({ _id }) => _id);
  assert.deepEqual(
    [MailCategory.personal, MailCategory.report, MailCategory.alliance, MailCategory.system].map(ids),
    [[letter], [spied, attack], [invitation], [purchase]],
  );
  assert.deepEqual(
    [MailCategory.personal, MailCategory.report, MailCategory.alliance, MailCategory.system].map(unread),
    [1, 2, 1, 1],
  );
  assert.equal(ask('/mail/list/check').category, MailCategory.report);
  assert.ok(ask('/mail/read', { mailId: attack, sent: false }).mail.param.length > 5);
  assert.equal(unread(MailCategory.report), 1);
  ask('/mail/delete/all', { category: MailCategory.report });
  assert.deepEqual(ids(MailCategory.report), [spied]); // the others are unread
  ask('/mail/read', { mailId: spied, sent: false });
  ask('/mail/like', { mailId: spied });
  ask('/mail/delete/all', { category: MailCategory.report });
  assert.deepEqual([ids(MailCategory.report), ids(MailCategory.like)], [[spied], [spied]]);
  assert.deepEqual(ask('/mail/delete', { mailIds: [spied, "nobody's"] }).deletedMailIds, [spied]);
  assert.equal(ask('/mail/read', { mailId: spied }), 'no_mailoutbox');
});

test("a mail's items are claimed once, and not deleted with it", t => {
  const { kingdom, ask } = guest(t);
  const [HOURGLASS, EACH] = [ItemCode.hourglass_15m, 5];
  const [{ _id: first }, { _id: second }, { _id: third }] = ['welcome', 'system', 'stage'].flatMap(kind =>
    addSampleMails(kingdom, [kind]),
  );
  const before = kingdom.count(HOURGLASS);
  const got = () => (kingdom.count(HOURGLASS) - before) / EACH;
  assert.equal(ask('/mail/claim/items', { mailId: first }).result, true);
  assert.equal(ask('/mail/claim/items', { mailId: first }), 'claimed');
  assert.equal(got(), 1);
  ask('/mail/read', { mailId: second });
  ask('/mail/delete/all', { category: MailCategory.system });
  assert.equal(ask('/mail/read', { mailId: second }).result, true); // its item can still be claimed
  const hasGift = gains => gains.some(({ code, amount }) => code === HOURGLASS && amount === EACH);
  assert.ok(hasGift(ask('/mail/delete', { mailIds: [second] }).gainItems));
  assert.equal(got(), 2);
  const all = () => ask('/mail/claim/all', { category: MailCategory.system }).gainItems;
  assert.ok(hasGift(all()));
  assert.deepEqual(all(), []);
  assert.equal(got(), 3);
  assert.equal(ask('/mail/read', { mailId: third }).mail.status, 1);
});

test("a mail whose items can't be read keeps them when it is deleted", t => {
  const { kingdom, ask } = guest(t);
  const [mail] = addSampleMails(kingdom, ['system']);
  const gift = mail.param.find(({ claimed }) => claimed === false);
  const { items } = gift;
  const [{ code, amount }] = items;
  const before = kingdom.count(code);
  const remove = () => ask('/mail/delete', { mailIds: [mail._id] });
  for (const unreadable of [undefined, [...items, null]]) {
    gift.items = unreadable;
    assert.throws(remove, TypeError);
    assert.throws(remove, TypeError);
    assert.equal(kingdom.count(code), before);
  }
  gift.items = items;
  assert.deepEqual(remove().gainItems, items);
  assert.equal(kingdom.count(code), before + amount);
});

test('claiming all mails pushes each red dot once', t => {
  const { game, kingdom, ask } = guest(t);
  addSampleMails(kingdom, ['system', 'stage', 'system', 'stage']);
  const dots = [];
  game.push = (to, channel, event, data) => event === '/reddot/update' && dots.push(data.count);
  ask('/mail/claim/all', { category: MailCategory.system });
  assert.deepEqual(dots, [0]);
});

test('a letter reaches the named person, and only leaders can write to all members', t => {
  const { game, kingdom, ask } = guest(t);
  const other = game.addUserWithKingdom('guest', 'two').kingdom;
  other.mails = [];
  assert.equal(
    ask('/mail/send', { toName: 'Nobody at all', subject: 'Hello', content: 'there' }),
    'not_exist_kingdom',
  );
  // The name as typed, and with the alliance's tag
  for (const toName of [`[BEES]${other.name}`, other.name.toUpperCase()])
    assert.equal(ask('/mail/send', { toName, subject: 'Hello', content: 'there' }).result, true, toName);
  const [{ subject, from, content }] = other.mails;
  assert.deepEqual(
    [subject.subject, subject.from.name, from._id, content],
    ['Hello', kingdom.name, kingdom._id, 'there'],
  );
  const [sent] = ask('/mail/list', { category: MailCategory.sent }).mails;
  assert.equal(sent.subject.from.name, other.name);
  assert.equal(ask('/mail/read', { mailId: sent._id, sent: true }).mail.content, 'there');
  assert.deepEqual(ask('/mail/delete', { mailOutIds: [sent._id] }).deletedMailIds, [sent._id]);

  const { _id } = kingdom.world.findOpenAlliance();
  for (const one of [kingdom, other]) kingdom.world.joinAlliance(one, _id);
  const toAll = { allianceId: _id, subject: 'Tonight', content: 'at eight' };
  assert.equal(ask('/mail/send', toAll), 'no_alliance_auth');
  kingdom.rank = MemberRank.rank_4;
  assert.equal(ask('/mail/send', toAll).result, true);
  assert.equal(other.mails[0].subject.allianceId, _id);
  assert.ok(other.mails[0].from.alliance.flag);

  ask('/alliance/leave');
  const own = kingdom.world.createAlliance(kingdom, { tag: 'ALON', name: 'AllAlone' });
  assert.equal(ask('/mail/send', { ...toAll, allianceId: own._id }), 'no_channel');
});

test("a neighbour's daily letters differ", t => {
  const { kingdom, ask, advance } = guest(t, { clock: '2026-05-01T12:00:00Z' });
  const friend = kingdom.world.playersAndNeighbours().find(({ isNeighbour }) => isNeighbour);
  for (let day = 0; day < 5; day++, advance(25 * 3600))
    for (let i = 0; i < 2; i++, advance(60))
      ask('/mail/send', { toIds: friend._id, subject: 'Hello', content: 'How are you?' });
  const answers = kingdom.mails.flatMap(({ from, content }) => (from?._id === friend._id ? content : []));
  assert.equal(answers.length, 10);
  assert.equal(new Set(answers).size, 10, answers.join('\n'));
});

test("a neighbour who announces a day's absence replies the day after", t => {
  const { kingdom, ask, advance } = guest(t, { clock: '2026-05-01T22:00:00Z' });
  const friend = kingdom.world.playersAndNeighbours().find(({ isNeighbour }) => isNeighbour);
  const answered = () => {
    const before = kingdom.mails.length;
    ask('/mail/send', { toIds: friend._id, subject: 'Hello', content: 'How are you?' });
    advance(60);
    return kingdom.mails.length > before;
  };
  while (answered());
  assert.equal(kingdom.mails[0].content.split('\n')[0], phrase('en', 'letterLast', 0));
  advance(3 * 3600);
  assert.ok(answered());
});

test('neighbours write also to players who have moved to their world', t => {
  const { kingdom, ask, advance } = guest(t, { clock: '2026-05-01T12:00:00Z' });
  const writer = () => kingdom.mails.find(({ from }) => from).from._id;
  ask('/kingdom/enter');
  advance(120);
  assert.ok(kingdom.world.neighbours.has(writer()));
  kingdom.give(ItemCode.continent_teleport, 1);
  ask('/kingdom/world/change', { worldId: 2 });
  advance(2 * 24 * 3600);
  ask('/kingdom/enter');
  assert.ok(kingdom.world.neighbours.has(writer()));
});

test('one of many neighbours replies to the same letter', t => {
  const { kingdom, ask, advance } = guest(t, { clock: '2026-05-01T12:00:00Z' });
  const neighbours = kingdom.world.playersAndNeighbours().filter(({ isNeighbour }) => isNeighbour);
  const toIds = neighbours
    .slice(0, 9)
    .map(({ _id }) => _id)
    .join(',');
  ask('/mail/send', { toIds, subject: 'Tonight', content: 'Bring ladders!' });
  advance(60);
  assert.equal(kingdom.mails.filter(({ subject }) => subject.subject === 'RE: Tonight').length, 1);
});

test('no two neighbours reply with the same text', t => {
  const { kingdom, ask, advance } = guest(t, { clock: '2026-05-01T12:00:00Z' });
  const neighbours = kingdom.world.playersAndNeighbours().filter(({ isNeighbour }) => isNeighbour);
  const answers = neighbours.slice(0, 4).map(({ name }) => {
    ask('/mail/send', { toName: name, subject: 'Good day', content: 'How are your farms?' });
    advance(60);
    const { _id: mailId } = kingdom.mails.find(({ from }) => from?.name === name);
    return ask('/translate/mail', { mailId, target: 'en' }).mail.translatedContent.split('\n')[0];
  });
  assert.equal(new Set(answers).size, answers.length, answers.join('\n'));
});

test('a full mail box deletes old letters, not reports', t => {
  const { kingdom, ask } = guest(t);
  const [{ _id: first }, { _id: attack }] = addSampleMails(kingdom, ['letter', 'attack']);
  const starred = kingdom.sendMail(MailType.normal, { subject: 'From a friend' });
  ask('/mail/like', { mailId: starred._id });
  for (let i = 0; i < 500; i++) kingdom.sendMail(MailType.normal, { subject: `Number ${i}` });
  assert.equal(ask('/mail/read', { mailId: attack }).result, true);
  assert.equal(ask('/mail/read', { mailId: first }), 'no_mailoutbox');
  assert.ok(kingdom.mails.includes(starred));
});

test("letters of blocked people don't count as unread", t => {
  const { game, kingdom, ask } = guest(t);
  const other = game.addUserWithKingdom('guest', 'two').kingdom;
  const unread = kingdom.reddots[ReddotIdx.message_personal];
  other.user.session = null;
  kingdom.sendMail(MailType.normal, { subject: 'Spam' }, [], {
    from: { _id: other._id },
    content: 'Buy gold!',
  });
  assert.equal(kingdom.reddots[ReddotIdx.message_personal], unread + 1);
  ask('/kingdom/block', { targetKingdomId: other._id });
  assert.equal(kingdom.reddots[ReddotIdx.message_personal], unread);
});

test('a new player gets a gift, a letter with a writer who replies, and an invitation', t => {
  const { kingdom, ask, advance } = guest(t, { clock: '2026-05-01T12:00:00Z' });
  const crystals = kingdom.crystal;
  const box = category => ask('/mail/list', { category }).mails;
  for (let i = 0; i < 2; i++) ask('/kingdom/enter');
  assert.equal(box(MailCategory.personal).length, 1);
  ask('/mail/claim/items', { mailId: box(MailCategory.personal)[0]._id });
  assert.ok(kingdom.crystal > crystals);
  advance(120);
  const [{ from, subject }] = box(MailCategory.personal);
  for (let i = 0; i < 8; i++) {
    assert.equal(
      ask('/mail/send', { toName: from.name, subject: `RE: ${subject.subject}`, content: 'Thank you!' })
        .result,
      true,
    );
    advance(60);
  }
  const answers = kingdom.mails
    .flatMap(mail => (mail.from?._id === from._id ? mail.content : []))
    .slice(0, -1);
  assert.ok(answers.length > 1 && answers.length < 8, `${answers}`);
  assert.equal(new Set(answers).size, answers.length, 'says something else each time');
  advance(900);
  const [{ _id: mailId, type }] = box(MailCategory.alliance);
  const { alliance } = ask('/mail/read', { mailId }).mail.param[0];
  assert.equal(type, 2);
  assert.equal(
    ask('/alliance/invite/accept', { allianceId: alliance._id, mailId }).alliance._id,
    alliance._id,
  );
  assert.equal(kingdom.allianceId, alliance._id);
});

test("the first invitation comes from the player's current world", t => {
  const { kingdom, ask, advance } = guest(t, { clock: '2026-05-01T12:00:00Z' });
  ask('/kingdom/enter');
  kingdom.give(ItemCode.continent_teleport, 1);
  assert.ok(ask('/kingdom/world/change', { worldId: 2 }).fo);
  advance(900);
  const [{ _id: mailId }] = ask('/mail/list', { category: MailCategory.alliance }).mails;
  const { alliance } = ask('/mail/read', { mailId }).mail.param[0];
  assert.equal(ask('/alliance/invite/accept', { allianceId: alliance._id, mailId }).alliance.worldId, 2);
});

test("blocked letters don't leave an empty page", t => {
  const { game, kingdom, ask } = guest(t);
  const other = game.addUserWithKingdom('guest', 'two').kingdom;
  const { token } = game.replaceSession(other.user);
  kingdom.mails = [];
  addSampleMails(kingdom, ['attack']);
  ask('/kingdom/block', { targetKingdomId: other._id });
  game.handleRequest('/mail/send', { toIds: kingdom._id, subject: 'Hi', content: '' }, token);
  assert.equal(ask('/mail/list/check').category, MailCategory.report);
});

test("a letter shows its writer's current name and portrait", t => {
  const { game, kingdom, ask } = guest(t);
  const other = game.addUserWithKingdom('guest', 'two').kingdom;
  const { token } = game.replaceSession(other.user);
  game.handleRequest('/mail/send', { toIds: kingdom._id, subject: 'Hi', content: '' }, token);
  game.handleRequest('/kingdom/profile/change/name', { name: 'Roland' }, token);
  game.handleRequest('/kingdom/profile/change/face', { faceCode: 7 }, token);
  const { _id: mailId, subject } = ask('/mail/list').mails.find(({ from }) => from?._id === other._id);
  const { from } = ask('/mail/read', { mailId }).mail;
  for (const { name, faceCode } of [subject.from, from]) assert.deepEqual([name, faceCode], ['Roland', 7]);
});

test('an invitation shows the current data of the alliance and its member', t => {
  const { game, kingdom, ask } = guest(t);
  const option = { allowType: AllowType.request };
  ask('/alliance/create', { tag: 'TWO!', name: 'Players', option });
  const friend = game.addUserWithKingdom('guest', 'two').kingdom;
  const { token } = game.replaceSession(friend.user);
  ask('/alliance/invite', { kingdomId: friend._id });
  kingdom.setCrystal(100000);
  ask('/alliance/change/name', { name: 'OakHall' });
  ask('/kingdom/profile/change/name', { name: 'Roland' });
  const { mails } = game.handleRequest('/mail/list', { category: MailCategory.alliance }, token);
  const { param } = game.handleRequest('/mail/read', { mailId: mails[0]._id }, token).mail;
  assert.deepEqual(mails[0].subject, { from: 'Roland', tag: 'TWO!', name: 'OakHall' });
  assert.deepEqual([param[0].from, param[0].alliance.name], ['Roland', 'OakHall']);
});
