'use strict';
// The three push channels. They share one address; a connection belongs to the channel it enters.
const { Server } = require('socket.io');
const { scramble, unscramble, pack, frame } = require('./coding');
const { read } = require('./forms');
const { emit } = require('../state/events');
const { isFromGame } = require('./http');

const REJOIN = 3000; // ms in which a game that has logged in anew opens its lines anew
const MAP = /^\/(field|world|zone)\//; // what the map asks for

function channels(http, game) {
  const io = new Server(http, {
    transports: ['websocket'],
    serveClient: false, // any page could load it, and so find the game
    allowRequest: ({ headers }, done) => done(null, isFromGame(headers)),
  });
  const down = new Set();
  const silent = new Set();

  // Closed like a broken line, so that the player's side tries again.
  const cut = socket => socket.conn.close();

  function enter(socket, channel, token) {
    const session = game.sessionOf(String(token));
    if (!session || down.has(channel)) return (cut(socket), null);
    Object.assign(socket.data, { channel, session });
    socket.join(`${channel}/${session.user.kingdom._id}`);
    return session;
  }

  // What cannot be read is noted, and the connection stays. `key`: of what comes scrambled
  const on = (socket, event, act, key) =>
    socket.on(event, async data => {
      try {
        game.recordMessage(event, data);
        if (silent.has('field') && MAP.test(event)) return;
        game.runDueTimers();
        if (socket.data.session) socket.data.session.user.kingdom.lastActive = game.now();
        const { session } = socket.data;
        await act(read(event, key ? unscramble(data, key(session)) : data), session);
      } catch (error) {
        game.log(`${event}: ${error.message}`);
      }
    });

  // A socket hears only of the zones that it entered; here it leaves them all.
  const leaveMap = socket => {
    for (const room of socket.rooms) if (room.startsWith('zone/')) socket.leave(room);
  };
  const arrive = (socket, event, session, loc) => {
    const { kingdom } = session.user;
    const { land, continents = [] } = game.world(loc[0]);
    leaveMap(socket);
    socket.data.world = loc[0];
    socket.emit(
      event,
      scramble(
        {
          loc,
          kingdom: kingdom.land.castle(kingdom),
          dbTime: game.dbTime,
          map: { width: land.size, height: land.size },
          bfWorlds: continents,
        },
        session.userKey,
      ),
    );
  };

  io.on('connection', socket => {
    const given = game.sessions.get(String(socket.handshake.query.token || ''));

    on(socket, '/kingdom/enter', ({ token }) => {
      const session = enter(socket, 'kingdom', token);
      if (!session) return;
      socket.emit('/reddot/list', session.user.kingdom.reddots);
      socket.emit('/buff/list', session.user.kingdom.buffList());
      emit('socketConnected', session.user.kingdom);
    });
    on(socket, '/chat/enter', ({ token }) => {
      const session = enter(socket, 'chat', token);
      if (session) emit('chatOpened', session.user.kingdom);
    });

    const leaveZones = (world, zones) => {
      for (const zone of zones) socket.leave(`zone/${world}/${zone}`);
    };
    const everybody = () => given?.globalKey;
    const hisOwn = session => session.userKey;
    const show = ({ token }) => {
      const session = enter(socket, 'field', token);
      if (session) arrive(socket, '/field/enter/v3', session, session.user.kingdom.loc);
    };
    on(socket, '/field/enter/v3', show, everybody);
    const visit = ({ token, worldId }) => {
      const session = enter(socket, 'field', token);
      const world = game.world(worldId);
      if (session && !world) socket.emit('/world/close', { worldId });
      if (session && world)
        arrive(socket, '/world/visit/v3', session, [
          worldId,
          ...(world.heart || [world.land.size / 2, world.land.size / 2]),
        ]);
    };
    on(socket, '/world/visit/v3', visit, everybody);
    const look = ({ world, zones, compType }, session) => {
      const { land } = game.world(world);
      const entered = JSON.parse(zones).filter(
        zone => Number.isInteger(zone) && zone >= 0 && zone < land.row ** 2,
      );
      for (const zone of entered) {
        socket.join(`zone/${world}/${zone}`);
        const text = scramble(land.zone(zone), session.userKey);
        socket.emit(
          '/field/objects/v4',
          compType === 3 ? { isPackCompressed: true, compType, packs: pack(text) } : text,
        );
      }
      socket.emit('/march/objects', frame({ objects: land.marchesIn(entered) }, 3, session.userKey));
    };
    on(socket, '/zone/enter/list/v4', look, hisOwn);
    const play = async (event, session, ask) => {
      const told = game.takeStub(event) || {};
      if (told.never) return undefined;
      if (told.lost) return cut(socket);
      if (told.held) await new Promise(go => game.heldReplies.push(go));
      if (told.late) await game.pause(told.late);
      const honest = told.refuse || {
        ...game.rules.get(event)({ kingdom: session.user.kingdom, ask }),
        ...told.members,
      };
      if (told.unheard) return cut(socket);
      return socket.emit(
        event,
        told.broken ? 'x' : scramble(told.twist ? told.twist(honest) : honest, session.userKey),
      );
    };
    on(socket, '/puzzle/enter', ({ token }) => {
      const session = enter(socket, 'minigame', token);
      return session && play('/puzzle/enter', session);
    });
    on(socket, '/puzzle/start', (ask, session) => play('/puzzle/start', session, ask));
    on(
      socket,
      '/puzzle/end',
      (ask, session) => play('/puzzle/end', session, ask),
      session => session.globalKey,
    );
    on(socket, '/zone/leave/list/v2', ({ world, zones }) => leaveZones(world, JSON.parse(zones)));
    on(socket, '/field/leave', () => leaveMap(socket));
  });

  return {
    // coding: none, "text" for a scrambled text, 0 to 3 for a frame
    push(kingdom, channel, event, data, coding) {
      if (!io.sockets.adapter.rooms.has(`${channel}/${kingdom._id}`)) return; // nobody listens
      const key = kingdom.user.session?.userKey;
      const coded =
        coding === undefined ? data : coding === 'text' ? scramble(data, key) : frame(data, coding, key);
      io.to(`${channel}/${kingdom._id}`).emit(event, coded);
    },
    // The player's castle stands in another world now. On the map he follows the castle at once; from
    // other scenes he is led there.
    moveViewer(kingdom) {
      for (const socket of io.sockets.sockets.values())
        if (socket.data.channel === 'field' && socket.data.session.user.kingdom === kingdom)
          arrive(socket, '/field/enter/v3', socket.data.session, kingdom.loc);
      this.push(kingdom, 'kingdom', '/field/object/update', { fo: kingdom.land.castle(kingdom) });
    },
    // A world is gone: whoever only looks around there goes home.
    closeWorldFor(world) {
      for (const socket of io.sockets.sockets.values())
        if (socket.data.world === world) socket.emit('/world/close', { worldId: world });
    },
    // Pushes to all players who see one of these zones
    tellZones(world, zones, event, data) {
      if (zones.length) io.to(zones.map(zone => `zone/${world}/${zone}`)).emit(event, data);
    },
    isConnected: ({ _id }) => io.sockets.adapter.rooms.has(`kingdom/${_id}`),
    isWatched: (world, zone) => io.sockets.adapter.rooms.has(`zone/${world}/${zone}`),
    // Another device has taken over: the old one hears nothing more, and asks why its lines are gone.
    disconnect(session) {
      const old = [...io.sockets.sockets.values()].filter(({ data }) => data.session === session);
      for (const socket of old) for (const room of socket.rooms) socket.leave(room);
      setTimeout(() => old.forEach(cut), REJOIN).unref();
    },
    stop(channel) {
      down.add(channel);
      for (const socket of io.sockets.sockets.values()) if (socket.data.channel === channel) cut(socket);
    },
    silence: () => silent.add('field'),
    start: channel => {
      down.delete(channel);
      silent.delete(channel);
    },
    startAll: () => {
      down.clear();
      silent.clear();
    },
    hangUp: () => {
      for (const socket of io.sockets.sockets.values()) cut(socket);
    },
    close: () => io.close(),
  };
}

module.exports = { channels };
