'use strict';
// Talk of the world, of alliances and between two players.
const { refuse } = require('../refuse');

const WORLD = 1;
const ALLIANCE = 2;
const PERSONAL = 3;
const PAGE = 30;

// An alliance has talked before somebody new reads along.
function greet(game, alliance) {
  alliance.greeted = true;
  const [leader, second] = alliance.members.filter(({ isNeighbour }) => isNeighbour);
  if (leader) game.chat.push(game.line(leader, `a${alliance._id}`, alliance.description));
  if (second) game.chat.push(game.line(second, `a${alliance._id}`, 'Good to have you with us!'));
}

module.exports = {
  '/chat/channels': () => ({ chatChannels: [] }),

  '/chat/logs'({ kingdom, ask, game }) {
    const channel = String(ask.chatChannel),
      alliance = kingdom.world.allianceOf(kingdom),
      mine = channel === `w${kingdom.worldId}` || (alliance && channel === `a${alliance._id}`) || (channel[0] === 'p' && channel.slice(1).split('-').includes(kingdom._id));
    if (!mine) return { channel, chatLogs: [] };
    if (channel[0] === 'a' && !alliance.greeted) greet(game, alliance);
    const lines = game.chat.filter(line => line.channel === channel),
      end = ask.lastLogId ? lines.findIndex(line => line._id === ask.lastLogId) : lines.length;
    return { channel, chatLogs: lines.slice(Math.max(0, end - PAGE), Math.max(0, end)) };
  },

  '/chat/new'({ kingdom, ask, game }) {
    const text = String(ask.text || '').slice(0, 500),
      to = ask.chatChannel === PERSONAL && kingdom.world.person(String(ask.toId)),
      alliance = ask.chatChannel === ALLIANCE && kingdom.world.allianceOf(kingdom);
    if (!text) throw refuse('no_text');
    if (ask.chatChannel !== WORLD && !to && !alliance) throw refuse('no_channel');
    const [channel, listeners] = to ? [`p${kingdom._id}-${to._id}`, [kingdom, to]]
      : alliance ? [`a${alliance._id}`, alliance.members]
        : [`w${kingdom.worldId}`, [...game.kingdoms.values()].filter(({ worldId }) => worldId === kingdom.worldId)];
    const line = game.line(kingdom, channel, text, ask.chatType || 1, ask.param);
    game.chat.push(line);
    for (const player of listeners) if (!player.isNeighbour) game.push(player, 'chat', '/chat/new', line);
    return {};
  },

  // There is nobody here who translates, or who reads reports.
  '/translate/text'() { throw refuse('no_translator'); },
  '/kingdom/report': () => ({}),
};
