'use strict';
// Talking: who hears what, under which name, and what the neighbours say to it.
const test = require('node:test');
const assert = require('node:assert/strict');
const { ChatChannel, ChatType, ItemCode, MailType, MailCategory } = require('../../server/content/codes');
const { strengthOf } = require('../../server/march/armies');
const { emit } = require('../../server/state/events');
const { personalChannel } = require('../../server/social/chat');
const { LANGUAGES, phrase, translate, textOf } = require('../../server/services/texts');
const guest = require('./guest');

// Two players, and what each hears
function pair(t) {
  const one = guest(t, { clock: '2026-05-01T12:00:00Z' });
  const { game, kingdom } = one;
  const other = game.addUser('guest', 'two').kingdom;
  const { token } = game.login(other.user);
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

test('a talk between two has a name for each, with the other one last; whoever leaves it is told no more', t => {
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

  const stranger = kingdom.game.addUser('guest', 'three').kingdom;
  assert.equal(kingdom.game.chat.channelOf(stranger, mine), null);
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

test('whoever comes back hears of each talk that he has not read, whoever wrote and on whatever device', t => {
  const { game, kingdom, other, ask, pass, heard } = pair(t);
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
  pass(3600);
  assert.deepEqual(waits(), both, 'nobody has opened them');
  ask('/chat/logs', { chatChannel: talk(other) });
  assert.deepEqual(waits(), both.slice(1), 'one talk is read, the other one is not');
  write(other, 'Well?');
  assert.deepEqual(waits(), [[talk(other), 'Well?'], both[1]]);
  pass(60);
  write(friend, 'The wheat is ripe');
  const talks = ask('/chat/channels').chatChannels.flatMap(({ title, kingdomId }) =>
    kingdomId ? title : [],
  );
  assert.deepEqual(talks, [friend.name, other.name], 'the latest stands first');
  ask('/chat/leave', { channel: talk(friend) });
  assert.deepEqual(waits(), [[talk(other), 'Well?']]);
});

test('a scroll tells everybody, but for those who have blocked its writer', t => {
  const { game, kingdom, other, ask, askOther } = pair(t);
  const third = game.addUser('guest', 'three').kingdom;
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

test('older lines come page by page, each once', t => {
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

test('a report is read by those to whom it was shown, and a letter by nobody', t => {
  const { kingdom, other, ask, askOther } = pair(t);
  const report = kingdom.mail(MailType.report_battle, { battleResult: 1 }, [])._id;
  const assault = kingdom.mail(MailType.report_building_battle, { battleResult: 1 }, [])._id; // on a building
  const letter = kingdom.mail(MailType.normal, { subject: 'Secret' }, [], { content: 'Tell nobody' })._id;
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
  assert.equal(share(other.mail(MailType.report_battle, {}, [])._id), 'no_mailoutbox', 'not his own');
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

test('neighbours welcome a player, show places and reports that can be seen, write to him, and fall silent', t => {
  const { kingdom, ask, pass, heard } = pair(t);
  emit('chatOpened', kingdom);
  emit('chatOpened', kingdom); // his line broke
  pass(1800);
  const lines = heard(kingdom);
  const of = type => lines.filter(line => line.type === type);
  assert.ok(lines[0].text.includes(kingdom.name));
  assert.ok(lines.length > 10 && lines.length < 20, `${lines.length}`);
  for (const {
    text,
    param: { loc },
  } of of(ChatType.location))
    assert.equal(`fo_${kingdom.world.land.at(loc[1], loc[2]).code}`, text.split('?')[1]);
  assert.ok(of(ChatType.mail).length);
  for (const { param } of of(ChatType.mail)) {
    const [{ monster }, losses] = ask('/mail/read', { mailId: param.mailId }).mail.param;
    const { deltaPower, deltaTroops } = losses.battleResult;
    assert.equal(deltaPower[1], deltaTroops[1][0].numTotal, 'its strength was its life');
    assert.equal(kingdom.world.land.at(...monster.loc.slice(1)), undefined, 'it has fallen');
  }
  const { text, fromId: visitor } = lines.find(
    ({ channel, type }) => channel[0] === 'p' && type === ChatType.text,
  );
  assert.equal(text, phrase('en', 'visit', 0, kingdom.name), 'in his language');
  const before = lines.length;
  pass(3600);
  assert.equal(lines.length, before);

  for (let i = 0; i < 20; i++) {
    const text = i < 3 ? 'Hello!' : 'Who are you?';
    ask('/chat/new', { chatChannel: ChatChannel.user, chatType: ChatType.text, text, toId: visitor });
    pass(10);
  }
  const answers = lines.flatMap(({ fromId, text }, i) => (i >= before && fromId === visitor ? text : []));
  assert.ok(answers.length > 2 && answers.length < 10, `${answers}`);
  assert.ok(
    answers.every((text, i) => text !== answers[i - 1]),
    `says something else each time: ${answers}`,
  );
});

test('nobody calls back who has left a talk', t => {
  const { kingdom, ask, pass, heard } = pair(t);
  const { _id: toId } = kingdom.world.people().find(({ isNeighbour }) => isNeighbour);
  const goodbye = () =>
    ask('/chat/new', { chatChannel: ChatChannel.user, chatType: ChatType.text, text: 'Goodbye', toId });
  goodbye();
  ask('/chat/leave', { channel: `p${kingdom._id}-${toId}` });
  pass(10);
  assert.equal(heard(kingdom).length, 1);
  goodbye();
  pass(10);
  assert.equal(heard(kingdom).length, 3, 'who speaks again is answered');
});

test('a voice is new only once', t => {
  const { ask, pass, heard, kingdom } = pair(t);
  const greeted = () => {
    ask('/chat/new', { chatChannel: ChatChannel.world, chatType: ChatType.text, text: 'Good morning' });
    pass(10);
    return heard(kingdom).at(-1).text;
  };
  assert.equal(greeted(), phrase('en', 'hello', 0));
  ask('/chat/new', { chatChannel: ChatChannel.world, chatType: ChatType.text, text: 'It rains' });
  pass(24 * 3600);
  assert.equal(greeted(), phrase('en', 'hello', 1));
});

test('whoever greets several friends at once hears only one sentence for it', t => {
  const { kingdom, ask, pass, heard } = pair(t);
  const neighbours = kingdom.world.people().filter(({ isNeighbour }) => isNeighbour);
  for (const { _id } of neighbours.slice(0, 5))
    ask('/chat/new', { chatChannel: ChatChannel.user, chatType: ChatType.info, text: 'join', toId: _id });
  pass(20);
  const answers = heard(kingdom).filter(({ fromId }) => fromId !== kingdom._id);
  assert.deepEqual([answers.length, answers.filter(({ type }) => type === ChatType.text).length], [5, 1]);
});

test('what was said before a lord came is not said again at once', t => {
  const { game, kingdom, ask, pass, heard } = pair(t);
  game.isActive = one => one === kingdom;
  emit('chatOpened', kingdom);
  const { chatLogs } = ask('/chat/logs', { chatChannel: `w${kingdom.worldId}` });
  pass(900);
  const before = chatLogs.map(({ text }) => text);
  assert.deepEqual([before.length, heard(kingdom).filter(({ text }) => before.includes(text))], [3, []]);
});

test('nobody laughs at a lord who cries', t => {
  const { kingdom, ask, pass, heard } = pair(t);
  const neighbours = kingdom.world.people().filter(({ isNeighbour }) => isNeighbour);
  for (const { _id } of neighbours.slice(0, 20))
    ask('/chat/new', {
      chatChannel: ChatChannel.user,
      chatType: ChatType.emoji,
      text: '[soldier_cry]',
      toId: _id,
    });
  pass(20);
  const answers = heard(kingdom).flatMap(({ fromId, text }) => (fromId === kingdom._id ? [] : text));
  assert.equal(answers.length, 20);
  assert.ok(!answers.some(text => /laugh|good|hi]/.test(text)), `${answers}`);
});

test('whoever stays hears the next talk, too, also when others came first and have left', t => {
  const { game, kingdom, other, pass, heard } = pair(t);
  const there = new Set([kingdom, other]);
  game.isActive = one => there.has(one);
  for (const one of there) emit('gameOpened', one);
  for (const one of there) emit('chatOpened', one);
  pass(1800);
  there.delete(kingdom);
  const before = heard(other).length;
  pass(2400);
  assert.ok(heard(other).length > before + 9, `${heard(other).length} after ${before}`);
});

test('who moves to another world is welcomed there, too, and has friends behind the hill', t => {
  const { game, kingdom, ask, pass, heard } = pair(t);
  game.isActive = one => one === kingdom;
  emit('gameOpened', kingdom);
  emit('chatOpened', kingdom);
  pass(900);
  kingdom.give(ItemCode.continent_teleport, 1);
  ask('/kingdom/world/change', { worldId: 3 });
  pass(3600);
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

test('who stays for an evening reads no phrase twice', t => {
  const { game, kingdom, pass, heard } = pair(t);
  game.isActive = one => one === kingdom;
  emit('gameOpened', kingdom);
  emit('chatOpened', kingdom);
  pass(3 * 3600);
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

test('a player can believe the hunts that neighbours boast of', t => {
  const { game, kingdom, ask, pass, heard } = pair(t);
  game.isActive = one => one === kingdom;
  emit('gameOpened', kingdom);
  emit('chatOpened', kingdom);
  pass(6 * 3600);
  const reports = heard(kingdom).filter(({ type }) => type === ChatType.mail);
  assert.ok(reports.length > 1);
  for (const { param } of reports) {
    const { mail } = ask('/mail/read', { mailId: param.mailId });
    const [[{ troops }], [beast]] = mail.param[1].battleResult.deltaTroops;
    assert.ok(
      strengthOf(kingdom.world.person(mail.to), troops) > beast.numTotal,
      JSON.stringify(mail.subject),
    );
  }
});

test('what somebody has said bears the name, face and alliance that he has now', t => {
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

test('nobody speaks to a new lord before he has named his kingdom, however long he takes', t => {
  const { game, kingdom, ask, pass } = guest(t, { clock: '2026-05-01T12:00:00Z', taught: false });
  const said = [];
  game.push = (to, channel, event, data) => event === '/chat/new' && said.push(data.text);
  const letters = () =>
    ask('/mail/list', { category: MailCategory.personal }).mails.filter(({ from }) => from);
  for (const _ of [1, 2]) {
    ask('/kingdom/enter');
    emit('chatOpened', kingdom); // his line broke meanwhile
    pass(600);
  }
  assert.deepEqual([said, letters()], [[], []]);
  ask('/kingdom/profile/change/name', { name: 'Aldric' });
  ask('/kingdom/tutorial/finish', { code: 'prologue' });
  pass(120);
  assert.deepEqual(
    ['newcomer', 'visit'].map(topic => said.includes(phrase('en', topic, 0, 'Aldric'))),
    [true, true],
  );
  const [{ _id: mailId }, ...more] = letters();
  assert.ok(ask('/mail/read', { mailId }).mail.content.includes('Aldric'));
  assert.deepEqual(more, []);
});

test('what was said before a lord came differs from world to world, and from day to day', t => {
  const { game, kingdom, ask, pass } = pair(t);
  const heard = [];
  const listen = worldId => {
    kingdom.worldId = worldId;
    heard.push(...ask('/chat/logs', { chatChannel: `w${worldId}` }).chatLogs.map(({ text }) => text));
  };
  listen(1);
  listen(2);
  for (const said of [game.chat.channels, game.chat.minds]) said.clear(); // as on a new server
  pass(2 * 24 * 3600);
  listen(1);
  assert.equal(new Set(heard).size, 9, `${heard}`);
});

test('whoever reads the chat of a world, three lines of four are in his language', t => {
  const { kingdom, ask, pass } = pair(t);
  emit('chatOpened', kingdom);
  pass(1800);
  for (const language of LANGUAGES) {
    kingdom.user.language = language;
    const said = ask('/chat/logs', { chatChannel: `w${kingdom.worldId}` }).chatLogs.filter(
      ({ type }) => type === ChatType.text,
    );
    const own = said.filter(({ text }) => translate(text, language) === text);
    assert.ok(
      said.length > 9 && own.length >= said.length * 0.75,
      `${language}: ${own.length} of ${said.length}`,
    );
  }
});

test("whatever neighbours say can be had in another language, names included; players' own words can't", t => {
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
  const mailId = kingdom.mail(MailType.normal, { subject: 'Hm' }, [], { content: `${said.ar}\n\nTobin` })._id;
  const { mail } = ask('/translate/mail', { mailId, target: 'en' });
  assert.deepEqual([mail.translatedContent, mail.subject.translatedSubject], [`${said.en}\n\nTobin`, 'Hm']);
});

test('the server, too, writes numbers as the language does', () => {
  const said = ['en', 'de', 'fr', 'ko'].map(
    language => textOf(language, 'num_item', 1234567.5).match(/1.*5/)[0],
  );
  assert.deepEqual(said, ['1,234,567.5', '1.234.567,5', '1\u00a0234\u00a0567,5', '1,234,567.5']);
});
