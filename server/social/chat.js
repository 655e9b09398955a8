'use strict';
// Chat channels of worlds (`w1`), alliances (`a` and its id) and pairs of people. The server stores a pair's
// channel under one name (`p`, the two ids in order); each of the two sees a name that starts with his own
// id.
const { ChatType } = require('../content/codes');
const { localize, neighbourLanguageFor } = require('../services/texts');
const { Persistent, registerClass } = require('../services/persistent');
const { isReport } = require('./mail_box');
const { refuse } = require('../services/refuse');
const { markNeighbourSeen } = require('../state/last_seen');

const MAX_LINES = 10000; // stored lines per channel
const MAX_REPORTS = 1000;
const PAGE_SIZE = 30;

const personalChannel = (a, b) => `p${[a, b].sort().join('-')}`;
const partnerIn = (channel, id) =>
  channel
    .slice(1)
    .split('-')
    .find(other => other !== id);

class Chat extends Persistent {
  constructor(game) {
    super();
    Object.assign(this, { game, channels: new Map(), reports: new Map(), minds: new Map() });
  }

  // The server's name of a channel, or null when this player can't read it
  channelIfReadable(reader, clientChannelId) {
    const text = String(clientChannelId);
    if (text === `w${reader.worldId}` || (reader.allianceId && text === `a${reader.allianceId}`)) return text;
    const [a, b] = text[0] === 'p' ? text.slice(1).split('-') : [];
    return [a, b].includes(reader._id) && a !== b ? personalChannel(a, b) : null;
  }
  canRead(reader, channel) {
    return this.channelIfReadable(reader, this.clientChannelId(reader, channel)) === channel;
  }
  // The channel's name for this player
  clientChannelId(reader, channel) {
    return channel[0] === 'p' ? `p${reader._id}-${partnerIn(channel, reader._id)}` : channel;
  }
  // Current name, portrait and alliance of a speaker
  speakerRecord(person) {
    const alliance = this.game.world(person.worldId).allianceOf(person);
    return {
      from: person.name,
      faceCode: person.faceCode,
      ...(alliance ? { alliance: { _id: alliance._id, tag: alliance.tag } } : {}),
    };
  }
  // The line in the reader's language, with the speaker's current name. Lines of neighbours are stored by
  // their text keys. A speaker who is gone for good keeps his last name.
  lineRecord(reader, { unseen, isNews, text, from, faceCode, alliance, ...line }) {
    const speaker = this.game.world(reader.worldId).findPersonInAnyWorld(line.fromId);
    return {
      ...line,
      ...(speaker ? this.speakerRecord(speaker) : { from, faceCode, ...(alliance && { alliance }) }),
      text: localize(neighbourLanguageFor(reader, { _id: line.fromId }), text),
      channel: this.clientChannelId(reader, line.channel),
    };
  }

  lines(channel) {
    if (!this.channels.has(channel)) this.channels.set(channel, []);
    return this.channels.get(channel);
  }
  linesNotClearedBy(reader, channel) {
    return (this.channels.get(channel) || []).filter(({ unseen }) => !unseen?.has(reader._id));
  }

  listeners({ worldId }, channel) {
    const { game } = this;
    if (channel[0] === 'w')
      return [...game.kingdoms.values()].filter(kingdom => `w${kingdom.worldId}` === channel);
    const people =
      channel[0] === 'a'
        ? game.world(worldId).alliances.get(channel.slice(1))?.members || []
        : channel
            .slice(1)
            .split('-')
            .map(id => game.kingdoms.get(id));
    return people.filter(person => person && !person.isNeighbour);
  }

  // Adds a line and pushes it to all listeners but those in `unseen`. With `time`, adds an old line without a
  // push.
  addLine(person, channel, text, { type = ChatType.text, param, time, unseen } = {}) {
    const line = {
      _id: this.game.newId('chat'),
      type,
      ...this.speakerRecord(person),
      fromId: person._id,
      channel,
      text,
      param,
      registered: new Date(time || this.game.now()).toISOString(),
      ...(channel[0] === 'p' ? { isNews: true } : {}), // unread by the other player
      ...(unseen ? { unseen } : {}),
    };
    const lines = this.lines(channel);
    lines.push(line);
    markNeighbourSeen(person, Date.parse(line.registered));
    if (lines.length > MAX_LINES) lines.shift();
    if (time) return line;
    for (const listener of this.listeners(person, channel))
      if (!unseen?.has(listener._id))
        this.game.push(listener, 'chat', '/chat/new', this.lineRecord(listener, line));
    return line;
  }

  pageFor(reader, channel, lastLogId) {
    const lines = this.linesNotClearedBy(reader, channel);
    const end = lastLogId ? lines.findIndex(({ _id }) => _id === lastLogId) : lines.length;
    return lines
      .slice(Math.max(0, end - PAGE_SIZE), Math.max(0, end))
      .map(line => this.lineRecord(reader, line));
  }

  markRead(reader, channel) {
    for (const line of this.lines(channel)) if (line.fromId !== reader._id) delete line.isNews;
  }
  // The latest unread line
  lastUnread(reader, channel) {
    return this.linesNotClearedBy(reader, channel).findLast(
      ({ isNews, fromId }) => isNews && fromId !== reader._id,
    );
  }

  // Personal channels with lines for this player, whose partner still exists
  personalChannels(reader) {
    return [...this.channels.keys()].filter(
      channel =>
        channel[0] === 'p' &&
        channel.includes(reader._id) &&
        this.linesNotClearedBy(reader, channel).length &&
        reader.world.findPersonInAnyWorld(partnerIn(channel, reader._id)),
    );
  }
  lastLineTime(reader, channel) {
    return this.linesNotClearedBy(reader, channel).at(-1)?.registered || new Date(0).toISOString();
  }

  // Hides all lines until now from a player who leaves the channel.
  clearLinesFor(reader, channel) {
    for (const line of this.lines(channel)) (line.unseen ||= new Set()).add(reader._id);
  }

  requireLine(reader, id) {
    const line = [...this.channels.keys()]
      .filter(channel => this.canRead(reader, channel))
      .flatMap(channel => this.linesNotClearedBy(reader, channel))
      .find(({ _id }) => _id === id);
    if (!line) throw refuse('cant_find');
    return this.lineRecord(reader, line);
  }

  // Lets everybody in the channel read this report.
  letChannelReadReport(mail, channel) {
    if (!isReport(mail)) throw refuse('cant_find');
    const shared = this.reports.get(mail._id) || { mail, channels: new Set() };
    shared.channels.add(channel);
    this.reports.set(mail._id, shared);
    if (this.reports.size > MAX_REPORTS) this.reports.delete(this.reports.keys().next().value);
  }
  findSharedMail(reader, id) {
    const { mail, channels } = this.reports.get(id) || {};
    return mail && [...channels].some(channel => this.canRead(reader, channel)) ? mail : null;
  }
}

registerClass(Chat);

module.exports = { Chat, personalChannel, partnerIn };
