'use strict';
// What is said in the world, in alliances and between two people. The server has one name for a channel
// between two people; each of them gets a name that begins with his own id.
const { ChatType } = require('../content/codes');
const { localize, languageTowards } = require('../services/texts');
const { Persistent, registerClass } = require('../services/persistent');
const { isReport } = require('./mail_box');
const { refuse } = require('../services/refuse');
const { appears } = require('../state/last_seen');

const MOST = 10000; // lines of a channel
const MOST_SHARED = 1000; // reports
const PAGE = 30;

const between = (a, b) => `p${[a, b].sort().join('-')}`;
const partner = (channel, id) =>
  channel
    .slice(1)
    .split('-')
    .find(other => other !== id);

class Chat extends Persistent {
  constructor(game) {
    super();
    Object.assign(this, { game, channels: new Map(), reports: new Map(), minds: new Map() });
  }

  // Which channel a player means by this name; none when it is for others
  channelOf(reader, name) {
    const text = String(name);
    if (text === `w${reader.worldId}` || (reader.allianceId && text === `a${reader.allianceId}`)) return text;
    const [a, b] = text[0] === 'p' ? text.slice(1).split('-') : [];
    return [a, b].includes(reader._id) && a !== b ? between(a, b) : null;
  }
  canRead(reader, channel) {
    return this.channelOf(reader, this.nameFor(reader, channel)) === channel;
  }
  // What this player calls a channel
  nameFor(reader, channel) {
    return channel[0] === 'p' ? `p${reader._id}-${partner(channel, reader._id)}` : channel;
  }
  // Who speaks, as he is now
  signature(person) {
    const alliance = this.game.world(person.worldId).allianceOf(person);
    return {
      from: person.name,
      faceCode: person.faceCode,
      ...(alliance ? { alliance: { _id: alliance._id, tag: alliance.tag } } : {}),
    };
  }
  // A line as this player reads it. What neighbours say is kept as a sentence for all languages. Who has left for
  // good is called as he was.
  lineFor(reader, { unseen, isNews, text, from, faceCode, alliance, ...line }) {
    const speaker = this.game.world(reader.worldId).person(line.fromId);
    return {
      ...line,
      ...(speaker ? this.signature(speaker) : { from, faceCode, ...(alliance && { alliance }) }),
      text: localize(languageTowards(reader, { _id: line.fromId }), text),
      channel: this.nameFor(reader, line.channel),
    };
  }

  lines(channel) {
    if (!this.channels.has(channel)) this.channels.set(channel, []);
    return this.channels.get(channel);
  }
  linesFor(reader, channel) {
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

  // `unseen`: the players who don't get this line
  say(person, channel, text, { type = ChatType.text, param, time, unseen } = {}) {
    const line = {
      _id: this.game.newId('chat'),
      type,
      ...this.signature(person),
      fromId: person._id,
      channel,
      text,
      param,
      registered: new Date(time || this.game.now()).toISOString(),
      ...(channel[0] === 'p' ? { isNews: true } : {}), // until the other one reads it
      ...(unseen ? { unseen } : {}),
    };
    const lines = this.lines(channel);
    lines.push(line);
    appears(person, Date.parse(line.registered));
    if (lines.length > MOST) lines.shift();
    if (time) return line; // said long ago
    for (const listener of this.listeners(person, channel))
      if (!unseen?.has(listener._id))
        this.game.push(listener, 'chat', '/chat/new', this.lineFor(listener, line));
    return line;
  }

  // The newest lines, or the lines before `lastLogId`
  page(reader, channel, lastLogId) {
    const lines = this.linesFor(reader, channel);
    const end = lastLogId ? lines.findIndex(({ _id }) => _id === lastLogId) : lines.length;
    return lines.slice(Math.max(0, end - PAGE), Math.max(0, end)).map(line => this.lineFor(reader, line));
  }

  // Whoever asks for the newest lines of a talk has it open.
  read(reader, channel) {
    for (const line of this.lines(channel)) if (line.fromId !== reader._id) delete line.isNews;
  }
  // The latest line of a talk that this player hasn't read
  newsFor(reader, channel) {
    return this.linesFor(reader, channel).findLast(({ isNews, fromId }) => isNews && fromId !== reader._id);
  }

  // Personal channels in which this player has something to read, while the other one is there
  personalChannels(reader) {
    return [...this.channels.keys()].filter(
      channel =>
        channel[0] === 'p' &&
        channel.includes(reader._id) &&
        this.linesFor(reader, channel).length &&
        reader.world.person(partner(channel, reader._id)),
    );
  }
  lastTime(reader, channel) {
    return this.linesFor(reader, channel).at(-1)?.registered || new Date(0).toISOString();
  }

  // The player leaves a channel: he no longer sees what was said there until now.
  leave(reader, channel) {
    for (const line of this.lines(channel)) (line.unseen ||= new Set()).add(reader._id);
  }

  findLine(reader, id) {
    const line = [...this.channels.keys()]
      .filter(channel => this.canRead(reader, channel))
      .flatMap(channel => this.linesFor(reader, channel))
      .find(({ _id }) => _id === id);
    if (!line) throw refuse('cant_find');
    return this.lineFor(reader, line);
  }

  // Whoever hears of a report may read it.
  shareReport(mail, channel) {
    if (!isReport(mail)) throw refuse('cant_find');
    const shared = this.reports.get(mail._id) || { mail, channels: new Set() };
    shared.channels.add(channel);
    this.reports.set(mail._id, shared);
    if (this.reports.size > MOST_SHARED) this.reports.delete(this.reports.keys().next().value);
  }
  findReport(reader, id) {
    const { mail, channels } = this.reports.get(id) || {};
    return mail && [...channels].some(channel => this.canRead(reader, channel)) ? mail : null;
  }
}

registerClass(Chat);

module.exports = { Chat, between, partner };
