'use strict';
// The forms of requests, compared with the client's sources.
const test = require('node:test');
const assert = require('node:assert/strict');
const fs = require('node:fs');
const path = require('node:path');
const { TroopCode, QuestStatus, EventMastCode } = require('../../server/content/codes');
const guest = require('./guest');
const { forms, validatedRequest } = require('../../server/net/forms');

const NET = path.join(__dirname, '../../src/net');
const WINDOWS = path.join(__dirname, '../../assets/templates');
const namesOf = form => form.split(' ').map(member => member.split(':')[0]);

// All requests in the client's sources, with the names of their members
function requests() {
  const sources = fs
    .readdirSync(NET)
    .filter(file => /^api_.*\.cpp$/.test(file))
    .map(file => fs.readFileSync(path.join(NET, file), 'utf8'));
  return [...sources.join('\n').matchAll(/(?:SendQuery|SendMutation)\(\s*"(\/[^"]+)"([^;]*);/g)].map(
    ([, where, members]) => [where, [...members.matchAll(/\{"(\w+)",/g)].map(([, name]) => name)],
  );
}

test('the forms name all members that the client sends', t => {
  const { game } = guest(t);
  const all = requests().filter(([where]) => game.rules.has(where));
  assert.ok(all.length > 250);
  for (const [where, names] of all)
    for (const name of names) assert.ok(namesOf(forms[where] || '').includes(name), `${where}: ${name}`);
});

test('no rule reads a member that its form lacks', t => {
  const { game } = guest(t);
  const readers = [...game.rules].filter(([, rule]) => /\bask\b/.test(String(rule)));
  assert.ok(readers.length > 150);
  assert.deepEqual(
    readers.map(([where]) => where).filter(where => !forms[where]),
    [],
  );
});

test('a text has the same maximal length everywhere', t => {
  const { kingdom, ask } = guest(t);
  const desc = '가😀'.repeat(4e5);
  const longest = '가😀'.repeat(750);
  kingdom.setCrystal(10000);
  const { alliance } = ask('/alliance/create', { tag: 'LONG', name: 'Longwinded', desc });
  const changed = ask('/alliance/change/desc', { desc }).alliance;
  assert.deepEqual([alliance.description, changed.description], [longest, longest]);
  assert.equal(ask('/alliance/info', { allianceId: 'x'.repeat(1e6) }), 'wrong_key');
});

// Otherwise the end of a long text would be lost without a message.
test("texts of the client's maximal length are stored completely", () => {
  const rally = { marchType: 1, toLoc: [1, 2, 3], marchTroops: [], rallyTime: 5 };
  for (const [window, field, where, member, more] of [
    ['social/popup_chat', 'ifChat', '/chat/new', 'text', { chatChannel: 1 }],
    ['social/popup_mail_write', 'txtSubject', '/mail/send', 'subject'],
    ['social/popup_mail_write', 'txtContent', '/mail/send', 'content'],
    ['march/popup_field_march', 'txtMessage', '/field/rally/start', 'message', rally],
    ['alliance/popup_edit_welcome', 'txtContent', '/alliance/welcome/edit', 'welcome'],
    ['app/popup_suggest', 'txtContent', '/kingdom/suggest', 'content'],
  ]) {
    const template = fs.readFileSync(path.join(WINDOWS, `${window}.xml`), 'utf8');
    const [, limit] = new RegExp(`<Input name="${field}"[^>]* limit="(\\d+)"`).exec(template) || [];
    const longest = 'x'.repeat(limit ?? 1e5);
    assert.equal(
      validatedRequest(where, { ...more, [member]: longest })[member],
      longest,
      `${window}: ${field}`,
    );
  }
});

// Wrong requests that earlier versions accepted, and their refusals
test('requests with wrong types or amounts are refused and change nothing', t => {
  const { game, kingdom, ask } = guest(t);
  const own = { authType: 'email', email: 'a@b.c', password: 'secret12' };
  assert.ok(ask('/auth/join', own).user);
  const stranger = json => game.handleRequest('/auth/login', json);
  for (const authType of [['email'], {}, 'email'])
    assert.throws(() => stranger({ authType, userKey: own.email }), /wrong_key|password_not_correct/);

  kingdom.buildingAt(1).level = 20;
  const event = ask('/event/list').events.find(({ mastCode }) => mastCode === EventMastCode.growing_castle);
  const { eventKingdom } = ask('/event/info', { rootEventId: event._id });
  const done = eventKingdom.events.find(({ status }) => status === QuestStatus.complete);
  const claim = end => ask('/event/claim', { eventId: eventKingdom.eventId + end, code: done.code });
  assert.ok(claim('').eventKingdom);
  for (const end of ['', '/x', '.0', ' ']) assert.ok(['no_event', 'claimed'].includes(claim(end)), end);

  kingdom.feast.given = 100;
  const take = level => ask('/event/gathering/claim', { level, slot: 0 });
  assert.ok(take(1).result);
  for (const level of [1, '1', '01', [1], 1.0000001, true]) assert.equal(typeof take(level), 'string', level);

  const troops = kingdom.troops.get(TroopCode.militia);
  for (const amount of [0.25, '1', -1, 1e300, null])
    assert.equal(ask('/kingdom/profile/troops/dismiss', { code: TroopCode.militia, amount }), 'wrong_amount');
  assert.equal(kingdom.troops.get(TroopCode.militia), troops);

  const worlds = game.worlds.size;
  for (const worldId of [0.5, 9, 9999, '2', -1])
    assert.equal(typeof ask('/field/worldmap/objects', { worldId }), 'string', worldId);
  assert.equal(game.worlds.size, worlds);
});
