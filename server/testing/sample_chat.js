'use strict';
// Lines of all kinds in a channel of the chat.
const { MailCategory, ChatType, FoCode } = require('../content/codes');
const { partnerIn } = require('../social/chat');
const { LANGUAGES, phrase } = require('../services/texts');
const { MINUTE } = require('../services/durations');
const mailBox = require('../social/mail_box');
const { addSampleMails } = require('./sample_mails');

// Adds lines of all kinds, one for each minute until now, without pushes.
function addSampleLines(kingdom, channel, number) {
  const { game, world } = kingdom;
  const { chat } = game;
  const heard = channel ? chat.channelIfReadable(kingdom, channel) : `w${kingdom.worldId}`;
  if (!heard) throw new Error(`no channel ${channel}`);
  const others =
    heard[0] === 'p'
      ? [world.findPersonInAnyWorld(partnerIn(heard, kingdom._id))]
      : [...world.neighbours.values()].slice(0, 30);
  const fields = [...world.land.objects.values()]
    .filter(({ code, param }) => (code >= FoCode.mine_food && code <= FoCode.monster_max) || param.shrineCode)
    .slice(0, 20);
  const mail =
    kingdom.mails.find(one => mailBox.categoryOf(one) === MailCategory.report) ||
    addSampleMails(kingdom, ['attack'])[0];
  const locationLine = i => {
    const { level, code, loc } = fields[i % fields.length];
    return [`Lv.${level}?fo_${code}`, { type: ChatType.location, param: { loc } }];
  };
  chat.letChannelReadReport(mail, heard);
  const kinds = [
    i => [phrase(LANGUAGES[i % LANGUAGES.length], 'question', i)],
    i => [phrase(LANGUAGES[(i >> 2) % LANGUAGES.length], 'reply', i)],
    locationLine,
    i => [`[soldier_${['hi', 'laugh', 'cry'][i % 3]}]`, { type: ChatType.emoji }],
    () => ['Which kingdom? Ours. <color=#FF0000>Red</color> https://example.org/a?b=c 😀'],
    i => [phrase('en', 'letter', 1 + (i % 3)).repeat(1 + (i % 5))],
    () => ['Attack won', { type: ChatType.mail, param: { mailId: mail._id } }],
    () => [
      `kingdom?${others[0].name}`,
      { type: ChatType.location, param: { loc: world.ensureMapAndGetCastleLoc(others[0]) } },
    ],
    () => ['join', { type: ChatType.info }],
  ];
  for (let i = 0; i < number; i++) {
    const [text, more] = kinds[i % kinds.length](i);
    chat.addLine(i % 5 ? others[i % others.length] : kingdom, heard, text, {
      ...more,
      time: game.now() - (number - i) * MINUTE,
    });
  }
}

module.exports = { addSampleLines };
