'use strict';
// Lines of all kinds in a channel of the chat.
const { LINE, partner } = require('../social/chat');
const { TONGUES, speak } = require('../services/texts');
const mailBox = require('../social/mail_box');
const { writeAll } = require('./sample_mails');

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

module.exports = { chatter };
