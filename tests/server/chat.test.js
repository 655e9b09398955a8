'use strict';
// The chat between players and neighbours.
const test = require('node:test');
const assert = require('node:assert/strict');
const { ChatChannel, ChatType, ItemCode, MailType, MailCategory } = require('../../server/content/codes');
const { strengthOf } = require('../../server/march/armies');
const { emit } = require('../../server/state/events');
const { personalChannel } = require('../../server/social/chat');
const { LANGUAGES, phrase, findTranslation, textOf } = require('../../server/services/texts');
const guest = require('./guest');

// Two players, and the lines that each gets
function pair(t) {
  const one = guest(t, { clock: '2026-05-01T12:00:00Z' });
  const { game, kingdom } = one;
  const other = game.addUserWithKingdom('guest', 'two').kingdom;
  const { token } = game.replaceSession(other.user);
  const heard = { [kingdom._id]: [], [other._id]: [] };
  game.push = (to, channel, event, data) => {
    if (event === '/chat/new') heard[to._id].push(data);
  };
  const askOther = (path, json = {}) => {
    try {
      return game.handleRequest(path, json, token);
    } catch (refused) {
      return refused.reply.err.code;
    }
  };
  return { ...one, other, askOther, heard: who => heard[who._id] };
}

test('a private chat has its own id for each partner, and leaving it stops pushes', t => {
  const { kingdom, other, ask, askOther, heard } = pair(t);
  const [mine, theirs] = [`p${kingdom._id}-${other._id}`, `p${other._id}-${kingdom._id}`];
  const personal = ask =>
    ask('/chat/channels').chatChannels.filter(({ chatChannel }) => chatChannel === ChatChannel.user);
  ask('/chat/new', { chatChannel: ChatChannel.user, chatType: ChatType.info, text: 'join', toId: other._id });
  ask('/chat/new', {
    chatChannel: ChatChannel.user,
    chatType: ChatType.text,
    text: 'Only for you',
    toId: mine.slice(26),
  });
  assert.deepEqual(
    [kingdom, other].map(who => heard(who).map(({ channel, text }) => [channel, text])),
    [mine, theirs].map(name => [
      [name, 'join'],
      [name, 'Only for you'],
    ]),
  );
  assert.deepEqual(
    personal(askOther).map(({ channel, kingdomId, title }) => [channel, kingdomId, title]),
    [[theirs, kingdom._id, kingdom.name]],
  );
  for (const name of [mine, theirs])
    assert.deepEqual(
      askOther('/chat/logs', { chatChannel: name }).chatLogs.map(({ channel }) => channel),
      [theirs, theirs],
    );

  const stranger = kingdom.game.addUserWithKingdom('guest', 'three').kingdom;
  assert.equal(kingdom.game.chat.channelIfReadable(stranger, mine), null);
  assert.equal(ask('/chat/leave', { channel: mine }).result, true);
  assert.deepEqual(
    [
      personal(ask),
      ask('/chat/logs', { chatChannel: mine }).chatLogs,
      heard(other).at(-1).text,
      heard(kingdom).length,
    ],
    [[], [], 'leave', 2],
  );
  askOther('/chat/new', {
    chatChannel: ChatChannel.user,
    chatType: ChatType.text,
    text: 'Wait!',
    toId: kingdom._id,
  });
  assert.deepEqual(
    ask('/chat/logs', { chatChannel: mine }).chatLogs.map(({ text }) => text),
    ['Wait!'],
  );
});

test('opening the chat pushes all unread private chats, from any device', t => {
  const { game, kingdom, other, ask, advance, heard } = pair(t);
  const [friend] = kingdom.world.neighbours.values();
  const talk = who => `p${kingdom._id}-${who._id}`;
  const write = (who, text) => game.chat.addLine(who, personalChannel(kingdom._id, who._id), text);
  const waits = () => {
    const before = heard(kingdom).length;
    emit('chatOpened', kingdom);
    return heard(kingdom)
      .slice(before)
      .map(({ channel, text }) => [channel, text]);
  };
  game.isQuiet = true;
  write(other, 'Hello!');
  write(other, 'Are you there?');
  write(friend, 'Come and see');
  write(kingdom, 'Soon');
  game.chat.addLine(other, `w${kingdom.worldId}`, 'Good morning, world');
  const both = [
    [talk(other), 'Are you there?'],
    [talk(friend), 'Come and see'],
  ];
  assert.deepEqual(waits(), both);
  ask('/chat/channels');
  ask('/chat/logs', { chatChannel: `w${kingdom.worldId}` });
  advance(3600);
  assert.deepEqual(waits(), both, 'nobody has opened them');
  ask('/chat/logs', { chatChannel: talk(other) });
  assert.deepEqual(waits(), both.slice(1), 'one talk is read, the other one is not');
  write(other, 'Well?');
  assert.deepEqual(waits(), [[talk(other), 'Well?'], both[1]]);
  advance(60);
  write(friend, 'The wheat is ripe');
  const talks = ask('/chat/channels').chatChannels.flatMap(({ title, kingdomId }) =>
    kingdomId ? title : [],
  );
  assert.deepEqual(talks, [friend.name, other.name], 'the latest stands first');
  ask('/chat/leave', { channel: talk(friend) });
  assert.deepEqual(waits(), [[talk(other), 'Well?']]);
});

test('a scroll reaches everybody except those who have blocked its writer', t => {
  const { game, kingdom, other, ask, askOther } = pair(t);
  const third = game.addUserWithKingdom('guest', 'three').kingdom;
  const told = [];
  game.push = (to, channel, event) => {
    if (event === '/messenger') told.push(to);
  };
  ask('/kingdom/block', { targetKingdomId: other._id });
  other.give(ItemCode.messenger_scroll, 1);
  assert.equal(
    askOther('/item/use', { code: ItemCode.messenger_scroll, amount: 1, param: 'Hear, hear!' }).result,
    true,
  );
  assert.deepEqual(told, [other, third]);
});

test('older lines load page by page, each once', t => {
  const { kingdom, ask } = pair(t);
  const channel = `w${kingdom.worldId}`;
  for (let i = 0; i < 70; i++) kingdom.game.chat.addLine(kingdom, channel, `${i}`);
  const seen = [];
  for (let lastLogId, page; !page || page.length; lastLogId = page[0]?._id) {
    page = ask('/chat/logs', { chatChannel: channel, lastLogId }).chatLogs;
    seen.unshift(...page.map(({ text }) => Number(text)));
  }
  assert.deepEqual(
    seen,
    Array.from({ length: 70 }, (_, i) => i),
  );
});

test("shared reports can be read by the channel's members, private mails by nobody", t => {
  const { kingdom, other, ask, askOther } = pair(t);
  const report = kingdom.sendMail(MailType.report_battle, { battleResult: 1 }, [])._id;
  const assault = kingdom.sendMail(MailType.report_building_battle, { battleResult: 1 }, [])._id; // a report about a building
  const letter = kingdom.sendMail(MailType.normal, { subject: 'Secret' }, [], { content: 'Tell nobody' })._id;
  const share = (mailId, more) =>
    ask('/chat/new', {
      chatChannel: ChatChannel.world,
      chatType: ChatType.mail,
      text: 'Look!',
      param: { mailId },
      ...more,
    });
  assert.equal(askOther('/mail/read', { mailId: report, sent: false }), 'no_mailoutbox');
  assert.equal(share(letter), 'cant_find');
  assert.equal(share(other.sendMail(MailType.report_battle, {}, [])._id), 'no_mailoutbox', 'not his own');
  const { _id } = kingdom.world.findOpenAlliance();
  kingdom.world.joinAlliance(kingdom, _id);
  for (const one of [report, assault]) assert.ok(share(one, { chatChannel: ChatChannel.guild }).result);
  assert.equal(askOther('/mail/read', { mailId: report, sent: false }), 'no_mailoutbox');
  kingdom.world.joinAlliance(other, _id);
  assert.equal(askOther('/mail/read', { mailId: report, sent: false }).mail._id, report);
  assert.equal(
    ask('/chat/new', {
      chatChannel: ChatChannel.world,
      chatType: ChatType.location,
      text: 'Lv.1?fo_20100101',
      param: { loc: [1, 2] },
    }),
    'wrong_key',
  );
});

test('neighbours greet a player, share places and reports, write to him, and stop', t => {
  const { kingdom, ask, advance, heard } = pair(t);
  emit('chatOpened', kingdom);
  emit('chatOpened', kingdom); // after a reconnect
  advance(1800);
  const lines = heard(kingdom);
  const of = type => lines.filter(line => line.type === type);
  assert.ok(lines[0].text.includes(kingdom.name));
  assert.ok(lines.length > 10 && lines.length < 20, `${lines.length}`);
  for (const {
    text,
    param: { loc },
  } of of(ChatType.location))
    assert.equal(`fo_${kingdom.world.land.objectAt(loc[1], loc[2]).code}`, text.split('?')[1]);
  assert.ok(of(ChatType.mail).length);
  for (const { param } of of(ChatType.mail)) {
    const [{ monster }, losses] = ask('/mail/read', { mailId: param.mailId }).mail.param;
    const { deltaPower, deltaTroops } = losses.battleResult;
    assert.equal(deltaPower[1], deltaTroops[1][0].numTotal, 'its strength was its life');
    assert.equal(kingdom.world.land.objectAt(...monster.loc.slice(1)), undefined, 'it has fallen');
  }
  const { text, fromId: visitor } = lines.find(
    ({ channel, type }) => channel[0] === 'p' && type === ChatType.text,
  );
  assert.equal(text, phrase('en', 'visit', 0, kingdom.name), 'in his language');
  const before = lines.length;
  advance(3600);
  assert.equal(lines.length, before);

  for (let i = 0; i < 20; i++) {
    const text = i < 3 ? 'Hello!' : 'Who are you?';
    ask('/chat/new', { chatChannel: ChatChannel.user, chatType: ChatType.text, text, toId: visitor });
    advance(10);
  }
  const answers = lines.flatMap(({ fromId, text }, i) => (i >= before && fromId === visitor ? text : []));
  assert.ok(answers.length > 2 && answers.length < 10, `${answers}`);
  assert.ok(
    answers.every((text, i) => text !== answers[i - 1]),
    `says something else each time: ${answers}`,
  );
});

test('nobody replies in a private chat that the player has left', t => {
  const { kingdom, ask, advance, heard } = pair(t);
  const { _id: toId } = kingdom.world.playersAndNeighbours().find(({ isNeighbour }) => isNeighbour);
  const goodbye = () =>
    ask('/chat/new', { chatChannel: ChatChannel.user, chatType: ChatType.text, text: 'Goodbye', toId });
  goodbye();
  ask('/chat/leave', { channel: `p${kingdom._id}-${toId}` });
  advance(10);
  assert.equal(heard(kingdom).length, 1);
  goodbye();
  advance(10);
  assert.equal(heard(kingdom).length, 3, 'who speaks again is answered');
});

test('greetings differ from one day to the next', t => {
  const { ask, advance, heard, kingdom } = pair(t);
  const greeted = () => {
    ask('/chat/new', { chatChannel: ChatChannel.world, chatType: ChatType.text, text: 'Good morning' });
    advance(10);
    return heard(kingdom).at(-1).text;
  };
  assert.equal(greeted(), phrase('en', 'hello', 0));
  ask('/chat/new', { chatChannel: ChatChannel.world, chatType: ChatType.text, text: 'It rains' });
  advance(24 * 3600);
  assert.equal(greeted(), phrase('en', 'hello', 1));
});

test('greeting several neighbours at once brings one reply', t => {
  const { kingdom, ask, advance, heard } = pair(t);
  const neighbours = kingdom.world.playersAndNeighbours().filter(({ isNeighbour }) => isNeighbour);
  for (const { _id } of neighbours.slice(0, 5))
    ask('/chat/new', { chatChannel: ChatChannel.user, chatType: ChatType.info, text: 'join', toId: _id });
  advance(20);
  const answers = heard(kingdom).filter(({ fromId }) => fromId !== kingdom._id);
  assert.deepEqual([answers.length, answers.filter(({ type }) => type === ChatType.text).length], [5, 1]);
});

test("older lines of the chat aren't repeated soon", t => {
  const { game, kingdom, ask, advance, heard } = pair(t);
  game.isOnlineAndActive = one => one === kingdom;
  emit('chatOpened', kingdom);
  const { chatLogs } = ask('/chat/logs', { chatChannel: `w${kingdom.worldId}` });
  advance(900);
  const before = chatLogs.map(({ text }) => text);
  assert.deepEqual([before.length, heard(kingdom).filter(({ text }) => before.includes(text))], [3, []]);
});

test("neighbours don't reply to a sad emoji with laughter", t => {
  const { kingdom, ask, advance, heard } = pair(t);
  const neighbours = kingdom.world.playersAndNeighbours().filter(({ isNeighbour }) => isNeighbour);
  for (const { _id } of neighbours.slice(0, 20))
    ask('/chat/new', {
      chatChannel: ChatChannel.user,
      chatType: ChatType.emoji,
      text: '[soldier_cry]',
      toId: _id,
    });
  advance(20);
  const answers = heard(kingdom).flatMap(({ fromId, text }) => (fromId === kingdom._id ? [] : text));
  assert.equal(answers.length, 20);
  assert.ok(!answers.some(text => /laugh|good|hi]/.test(text)), `${answers}`);
});

test('the next conversation reaches players who stay, also after others have left', t => {
  const { game, kingdom, other, advance, heard } = pair(t);
  const there = new Set([kingdom, other]);
  game.isOnlineAndActive = one => there.has(one);
  for (const one of there) emit('gameOpened', one);
  for (const one of there) emit('chatOpened', one);
  advance(1800);
  there.delete(kingdom);
  const before = heard(other).length;
  advance(2400);
  assert.ok(heard(other).length > before + 9, `${heard(other).length} after ${before}`);
});

test('moving to another world brings a greeting and new friends there', t => {
  const { game, kingdom, ask, advance, heard } = pair(t);
  game.isOnlineAndActive = one => one === kingdom;
  emit('gameOpened', kingdom);
  emit('chatOpened', kingdom);
  advance(900);
  kingdom.give(ItemCode.continent_teleport, 1);
  ask('/kingdom/world/change', { worldId: 3 });
  advance(3600);
  const said = (topic, kind) =>
    heard(kingdom).some(
      ({ text, channel, fromId }) =>
        text === phrase('en', topic, 0, kingdom.name) &&
        channel[0] === kind &&
        kingdom.world.neighbours.has(fromId),
    );
  assert.ok(said('newcomer', 'w'));
  assert.ok(said('visit', 'p'));
});

test('an evening in the chat repeats no phrase', t => {
  const { game, kingdom, advance, heard } = pair(t);
  game.isOnlineAndActive = one => one === kingdom;
  emit('gameOpened', kingdom);
  emit('chatOpened', kingdom);
  advance(3 * 3600);
  const said = heard(kingdom).flatMap(({ type, text }) => (type === ChatType.text ? text : []));
  assert.ok(said.length > 40, `${said.length} phrases`);
  assert.deepEqual(
    said.filter((text, i) => said.indexOf(text) < i),
    [],
  );
  const lines = heard(kingdom).filter(({ channel }) => channel[0] === 'w');
  const back = lines.filter(
    ({ fromId, text }, i) =>
      /See you|Good night|Until tomorrow|Sleep well|Bye/.test(text) &&
      lines.slice(i + 1, i + 25).some(next => next.fromId === fromId),
  );
  assert.deepEqual(back, [], 'who has said goodbye is gone');
});

test('hunts that neighbours report in the chat match the map', t => {
  const { game, kingdom, ask, advance, heard } = pair(t);
  game.isOnlineAndActive = one => one === kingdom;
  emit('gameOpened', kingdom);
  emit('chatOpened', kingdom);
  advance(6 * 3600);
  const reports = heard(kingdom).filter(({ type }) => type === ChatType.mail);
  assert.ok(reports.length > 1);
  for (const { param } of reports) {
    const { mail } = ask('/mail/read', { mailId: param.mailId });
    const [[{ troops }], [beast]] = mail.param[1].battleResult.deltaTroops;
    assert.ok(
      strengthOf(kingdom.world.findPersonInAnyWorld(mail.to), troops) > beast.numTotal,
      JSON.stringify(mail.subject),
    );
  }
});

test("old lines show the writer's current name, portrait and alliance", t => {
  const { kingdom, ask, askOther } = pair(t);
  const world = `w${kingdom.worldId}`;
  ask('/chat/new', { chatChannel: ChatChannel.world, chatType: ChatType.text, text: 'Good morning' });
  kingdom.setCrystal(100);
  ask('/kingdom/profile/change/name', { name: 'Roland' });
  ask('/kingdom/profile/change/face', { faceCode: 7 });
  const alliance = kingdom.world.joinAlliance(kingdom, kingdom.world.findOpenAlliance()._id);
  const line = askOther('/chat/logs', { chatChannel: world }).chatLogs.find(
    ({ fromId }) => fromId === kingdom._id,
  );
  assert.deepEqual([line.from, line.faceCode, line.alliance.tag], ['Roland', 7, alliance.tag]);
});

test('the chat stays silent until a new player has named his kingdom', t => {
  const { game, kingdom, ask, advance } = guest(t, { clock: '2026-05-01T12:00:00Z', taught: false });
  const said = [];
  game.push = (to, channel, event, data) => event === '/chat/new' && said.push(data.text);
  const letters = () =>
    ask('/mail/list', { category: MailCategory.personal }).mails.filter(({ from }) => from);
  for (const _ of [1, 2]) {
    ask('/kingdom/enter');
    emit('chatOpened', kingdom); // after a reconnect
    advance(600);
  }
  assert.deepEqual([said, letters()], [[], []]);
  ask('/kingdom/profile/change/name', { name: 'Aldric' });
  ask('/kingdom/tutorial/finish', { code: 'prologue' });
  advance(120);
  assert.deepEqual(
    ['newcomer', 'visit'].map(topic => said.includes(phrase('en', topic, 0, 'Aldric'))),
    [true, true],
  );
  const [{ _id: mailId }, ...more] = letters();
  assert.ok(ask('/mail/read', { mailId }).mail.content.includes('Aldric'));
  assert.deepEqual(more, []);
});

test('older lines differ between worlds and days', t => {
  const { game, kingdom, ask, advance } = pair(t);
  const heard = [];
  const listen = worldId => {
    kingdom.worldId = worldId;
    heard.push(...ask('/chat/logs', { chatChannel: `w${worldId}` }).chatLogs.map(({ text }) => text));
  };
  listen(1);
  listen(2);
  for (const said of [game.chat.channels, game.chat.minds]) said.clear(); // as on a new server
  advance(2 * 24 * 3600);
  listen(1);
  assert.equal(new Set(heard).size, 9, `${heard}`);
});

test("three of four lines in a world's chat are in the player's language", t => {
  const { kingdom, ask, advance } = pair(t);
  emit('chatOpened', kingdom);
  advance(1800);
  for (const language of LANGUAGES) {
    kingdom.user.language = language;
    const said = ask('/chat/logs', { chatChannel: `w${kingdom.worldId}` }).chatLogs.filter(
      ({ type }) => type === ChatType.text,
    );
    const own = said.filter(({ text }) => findTranslation(text, language) === text);
    assert.ok(
      said.length > 9 && own.length >= said.length * 0.75,
      `${language}: ${own.length} of ${said.length}`,
    );
  }
});

test("phrases of neighbours can be translated with the names in them, texts of players can't", t => {
  const { kingdom, ask } = pair(t);
  const said = Object.fromEntries(
    LANGUAGES.map(language => [language, phrase(language, 'visit', 0, 'Lord (1)')]),
  );
  for (const from of LANGUAGES)
    for (const target of LANGUAGES)
      assert.equal(ask('/translate/text', { text: said[from], target }).text, said[target]);
  assert.equal(ask('/translate/text', { text: said.en, target: 'xx' }), 'no_translator');
  const { _id } = kingdom.game.chat.addLine(kingdom, 'w1', said.ko);
  assert.equal(ask('/translate/chat', { chatId: _id, target: 'de' }).chatLog.translatedText, said.de);
  assert.equal(ask('/translate/text', { text: 'My own words', target: 'de' }), 'no_translator');
  const mailId = kingdom.sendMail(MailType.normal, { subject: 'Hm' }, [], {
    content: `${said.ar}\n\nTobin`,
  })._id;
  const { mail } = ask('/translate/mail', { mailId, target: 'en' });
  assert.deepEqual([mail.translatedContent, mail.subject.translatedSubject], [`${said.en}\n\nTobin`, 'Hm']);
});

test('the server formats numbers for each language', () => {
  const said = ['en', 'de', 'fr', 'ko'].map(
    language => textOf(language, 'num_item', 1234567.5).match(/1.*5/)[0],
  );
  assert.deepEqual(said, ['1,234,567.5', '1.234.567,5', '1\u00a0234\u00a0567,5', '1,234,567.5']);
});
