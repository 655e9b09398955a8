'use strict';
// Requests about the chat: channels, lines, emoji, translation and complaints.
const { ChatChannel, ChatType, ItemCode } = require('../content/codes');
const { personalChannel, partnerIn } = require('./chat');
const { collect, on } = require('../state/events');
const neighbourChat = require('./neighbour_chat');
const { findTranslation, supportedLanguage } = require('../services/texts');
const mailBox = require('./mail_box');
const { refuse } = require('../services/refuse');

// Sets of emoji by the skin that unlocks them
const EMOJI_OF_SKINS = {
  [ItemCode.monkey_garden]: 'monkey',
  [ItemCode.longship_hall]: 'viking',
  [ItemCode.cloud_cloister]: 'monk',
  [ItemCode.oasis_palace]: 'arab',
};
const JOIN = 'join';
const PLAYER_TYPES = [ChatType.text, ChatType.location, ChatType.info, ChatType.mail, ChatType.emoji];

// Adds older lines of neighbours, so that a player never opens an empty chat.
function fillEmptyCommonChannels(kingdom) {
  const { world, worldId } = kingdom;
  const alliance = world.allianceOf(kingdom);
  for (const channel of [`w${worldId}`, ...(alliance ? [`a${alliance._id}`] : [])])
    neighbourChat.fillEmptyChannel(kingdom, channel);
}

function listChannelRecords(kingdom) {
  const { game, world, worldId } = kingdom;
  const { chat } = game;
  const alliance = world.allianceOf(kingdom);
  const channelRecord = (channel, more) => ({
    _id: channel,
    channel: chat.clientChannelId(kingdom, channel),
    time: chat.lastLineTime(kingdom, channel),
    ...more,
  });
  return [
    channelRecord(`w${worldId}`, { chatChannel: ChatChannel.world }), // without title: the client has its own
    ...(alliance
      ? [
          channelRecord(`a${alliance._id}`, {
            _id: alliance._id,
            title: alliance.name,
            chatChannel: ChatChannel.guild,
            flag: alliance.flag,
          }),
        ]
      : []),
    ...chat
      .personalChannels(kingdom)
      .map(channel => {
        const other = world.findPersonInAnyWorld(partnerIn(channel, kingdom._id));
        return channelRecord(channel, {
          title: other.name,
          chatChannel: ChatChannel.user,
          kingdomId: other._id,
          faceCode: other.faceCode,
        });
      })
      .sort((a, b) => Date.parse(b.time) - Date.parse(a.time)), // latest first
  ];
}

// Pushes the latest unread line of each personal channel when the player opens the chat.
function pushLastUnreadPersonalLines(kingdom) {
  const { chat } = kingdom.game;
  for (const channel of chat.personalChannels(kingdom)) {
    const line = chat.lastUnread(kingdom, channel);
    if (line) kingdom.game.push(kingdom, 'chat', '/chat/new', chat.lineRecord(kingdom, line));
  }
}

on({ chatOpened: pushLastUnreadPersonalLines });

// The channel of a new line, or a refusal
function requireChannel(kingdom, { chatChannel, toId }) {
  const { world, allianceId, worldId, _id } = kingdom;
  const other = chatChannel === ChatChannel.user && world.findPersonInAnyWorld(toId);
  if (chatChannel === ChatChannel.world) return `w${worldId}`;
  if (chatChannel === ChatChannel.guild && allianceId) return `a${allianceId}`;
  if (!other || other === kingdom) throw refuse('no_channel');
  return personalChannel(_id, other._id);
}

// Reduces a new line to what its type needs. A shared report becomes readable for the channel.
function prepareLineAndShareReport(kingdom, channel, { chatType, text, param }) {
  const type = PLAYER_TYPES.includes(chatType) ? chatType : ChatType.text;
  if (type === ChatType.location) {
    if (!param?.loc) throw refuse('cant_find');
    return { type, text, param: { loc: param.loc } };
  }
  if (type === ChatType.mail) {
    const mail = mailBox.requireMail(kingdom, param?.mailId);
    kingdom.game.chat.letChannelReadReport(mail, channel);
    return { type, text, param: { mailId: mail._id } };
  }
  if (type === ChatType.info && channel[0] !== 'p') throw refuse('no_channel');
  return { type, text: type === ChatType.info ? JOIN : text };
}

function translateAndSetLanguage(kingdom, text, target) {
  const result = findTranslation(text, target);
  if (result === null) throw refuse('no_translator');
  kingdom.user.language = supportedLanguage(target);
  return result;
}

module.exports = {
  '/chat/channels'({ kingdom }) {
    fillEmptyCommonChannels(kingdom);
    return { chatChannels: listChannelRecords(kingdom) };
  },

  '/chat/logs'({ kingdom, ask, game }) {
    const { chat } = game;
    const channel = chat.channelIfReadable(kingdom, ask.chatChannel);
    if (!channel) return { channel: ask.chatChannel, chatLogs: [] };
    neighbourChat.fillEmptyChannel(kingdom, channel);
    if (!ask.lastLogId) chat.markRead(kingdom, channel);
    return {
      channel: chat.clientChannelId(kingdom, channel),
      chatLogs: chat.pageFor(kingdom, channel, ask.lastLogId),
    };
  },

  '/chat/new'({ kingdom, ask, game }) {
    const channel = requireChannel(kingdom, ask);
    if (!ask.text?.trim()) throw refuse('no_text');
    const { text, ...more } = prepareLineAndShareReport(kingdom, channel, ask);
    const last = game.chat.linesNotClearedBy(kingdom, channel).at(-1);
    // The line "... has joined" only opens an empty channel.
    if (more.type === ChatType.info && last) return {};
    game.chat.addLine(kingdom, channel, text, more);
    neighbourChat.scheduleReply(kingdom, channel, { text, ...more });
    return {};
  },

  '/chat/leave'({ kingdom, ask, game }) {
    const channel = game.chat.channelIfReadable(kingdom, ask.channel);
    if (channel?.[0] !== 'p') throw refuse('no_channel');
    if (game.chat.linesNotClearedBy(kingdom, channel).length)
      game.chat.addLine(kingdom, channel, 'leave', { type: ChatType.info, unseen: new Set([kingdom._id]) });
    game.chat.clearLinesFor(kingdom, channel);
    return {};
  },

  '/kingdom/emoji/list': ({ kingdom }) => ({
    emoji: [
      'soldier',
      ...collect('emojiSets', kingdom),
      ...new Set(kingdom.skins.map(({ code }) => EMOJI_OF_SKINS[code]).filter(Boolean)),
    ],
  }),

  '/translate/text': ({ kingdom, ask }) => ({ text: translateAndSetLanguage(kingdom, ask.text, ask.target) }),
  '/translate/chat'({ kingdom, ask, game }) {
    const line = game.chat.requireLine(kingdom, ask.chatId);
    return { chatLog: { ...line, translatedText: translateAndSetLanguage(kingdom, line.text, ask.target) } };
  },
  '/translate/mail'({ kingdom, ask }) {
    const mail = mailBox.withCurrentSender(kingdom, mailBox.requireMail(kingdom, ask.mailId));
    const { subject, content } = mail;
    const translationOrNull = text => (text ? findTranslation(text, ask.target) : null);
    const [translatedSubject, translatedSubtitle, translatedContent] = [
      subject.subject,
      subject.subTitle,
      content,
    ].map(translationOrNull);
    if (translatedSubject === null && translatedContent === null) throw refuse('no_translator');
    return {
      mail: {
        ...mail,
        subject: {
          ...subject,
          translatedSubject: translatedSubject ?? subject.subject,
          translatedSubtitle: translatedSubtitle ?? subject.subTitle,
        },
        translatedContent: translatedContent ?? content,
      },
    };
  },

  // Writes a complaint about a player or a text to the server's log.
  '/kingdom/report'({ kingdom, ask, game }) {
    // undefined when the complaint is about an alliance's text
    const other = kingdom.world.findPersonInAnyWorld(ask.targetKingdomId);
    game.log(
      `${kingdom.name} reports ${other?.name || 'words'}: ${JSON.stringify(ask.reports || ask.text || '')}`,
    );
    return {};
  },
};
