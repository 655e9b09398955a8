'use strict';
// Talk of the world, of alliances and between two players.
const { refuse } = require('../refuse');

const WORLD = 1;
const PERSONAL = 3;
const PAGE = 30;

module.exports = {
  '/chat/channels': () => ({ chatChannels: [] }),

  '/chat/logs'({ kingdom, ask, game }) {
    const channel = String(ask.chatChannel),
      mine = channel === `w${kingdom.worldId}` || (channel[0] === 'p' && channel.slice(1).split('-').includes(kingdom._id));
    if (!mine) return { channel, chatLogs: [] };
    const lines = game.chat.filter(line => line.channel === channel),
      end = ask.lastLogId ? lines.findIndex(line => line._id === ask.lastLogId) : lines.length;
    return { channel, chatLogs: lines.slice(Math.max(0, end - PAGE), Math.max(0, end)) };
  },

  '/chat/new'({ kingdom, ask, game }) {
    const text = String(ask.text || '').slice(0, 500),
      to = ask.chatChannel === PERSONAL && game.kingdoms.get(String(ask.toId));
    if (!text) throw refuse('no_text');
    if (ask.chatChannel !== WORLD && !to) throw refuse('no_channel');
    const channel = to ? `p${kingdom._id}-${to._id}` : `w${kingdom.worldId}`;
    const line = { _id: game.newId('chat'), type: ask.chatType || 1, from: kingdom.name, fromId: kingdom._id, faceCode: kingdom.faceCode, channel, text, param: ask.param, registered: game.date() };
    game.chat.push(line);
    for (const other of to ? [kingdom, to] : game.kingdoms.values()) if (other.worldId === kingdom.worldId) game.push(other, 'chat', '/chat/new', line);
    return {};
  },

  // There is nobody here who translates, or who reads reports.
  '/translate/text'() { throw refuse('no_translator'); },
  '/kingdom/report': () => ({}),
};
