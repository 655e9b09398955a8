'use strict';
// The channels for pushes. They share one address; a connection belongs to the channel that it enters.
const { Server } = require('socket.io');
const { scramble, unscramble, gzipByteList, encodePush } = require('./coding');
const { validatedRequest } = require('./forms');
const { emit } = require('../state/events');
const { isFromGame } = require('./http');
const { faultTextWithoutData } = require('../services/fault_text');
const { Refusal } = require('../services/refuse');

const REJOIN = 3000; // ms in which a client reconnects after a new login
const MAP = /^\/(field|world|zone)\//; // events that the map sends

function createChannels(http, game) {
  const io = new Server(http, {
    transports: ['websocket'],
    serveClient: false, // web pages could detect the server by this script
    allowRequest: ({ headers }, done) => done(null, isFromGame(headers)),
  });
  const down = new Set();
  const silent = new Set();

  // Closes a connection without a goodbye, so that the client reconnects.
  const closeSocket = socket => socket.conn.close();

  function joinChannelOrClose(socket, channel, token) {
    const session = game.findSessionAndEndOlder(String(token));
    if (!session || down.has(channel)) return (closeSocket(socket), null);
    Object.assign(socket.data, { channel, session });
    socket.join(`${channel}/${session.user.kingdom._id}`);
    return session;
  }

  // Handles an event of a client. Errors are logged, and the connection stays open. `scrambleKeyOf(session)` returns the
  // key with which the data are scrambled.
  const addEventHandler = (socket, event, handle, scrambleKeyOf) =>
    socket.on(event, async data => {
      const { session } = socket.data;
      let ask;
      try {
        game.recordClientMessage(event, data);
        if (silent.has('field') && MAP.test(event)) return;
        game.runDueTimers();
        if (session) session.user.kingdom.lastActive = game.now();
        ask = validatedRequest(event, scrambleKeyOf ? unscramble(data, scrambleKeyOf(session)) : data);
      } catch (error) {
        return void game.log(`${event}: ${error instanceof Refusal ? error.message : 'cannot be read'}`);
      }
      try {
        await handle(ask, session);
      } catch (error) {
        const player = session?.user.kingdom._id;
        game.log(faultTextWithoutData(error, { path: event, player, data: ask }));
      }
    });

  // Unsubscribes a socket from all zones of the map.
  const leaveMap = socket => {
    for (const room of socket.rooms) if (room.startsWith('zone/')) socket.leave(room);
  };
  const leaveZonesAndSendMapInfo = (socket, event, session, loc) => {
    const { kingdom } = session.user;
    const { land, continents = [] } = game.world(loc[0]);
    leaveMap(socket);
    socket.data.world = loc[0];
    socket.emit(
      event,
      scramble(
        {
          loc,
          kingdom: kingdom.land.castleRecord(kingdom),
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

    addEventHandler(socket, '/kingdom/enter', ({ token }) => {
      const session = joinChannelOrClose(socket, 'kingdom', token);
      if (!session) return;
      socket.emit('/reddot/list', session.user.kingdom.reddots);
      socket.emit('/buff/list', session.user.kingdom.buffList());
      emit('socketConnected', session.user.kingdom);
    });
    addEventHandler(socket, '/chat/enter', ({ token }) => {
      const session = joinChannelOrClose(socket, 'chat', token);
      if (session) emit('chatOpened', session.user.kingdom);
    });

    const leaveZones = (world, zones) => {
      for (const zone of zones) socket.leave(`zone/${world}/${zone}`);
    };
    const sharedScrambleKey = () => given?.globalKey;
    const userScrambleKey = session => session.userKey;
    const enterOwnMap = ({ token }) => {
      const session = joinChannelOrClose(socket, 'field', token);
      if (session) leaveZonesAndSendMapInfo(socket, '/field/enter/v3', session, session.user.kingdom.loc);
    };
    addEventHandler(socket, '/field/enter/v3', enterOwnMap, sharedScrambleKey);
    const visitWorld = ({ token, worldId }) => {
      const session = joinChannelOrClose(socket, 'field', token);
      const world = game.world(worldId);
      if (session && !world) socket.emit('/world/close', { worldId });
      if (session && world)
        leaveZonesAndSendMapInfo(socket, '/world/visit/v3', session, [
          worldId,
          ...(world.heart || [world.land.size / 2, world.land.size / 2]),
        ]);
    };
    addEventHandler(socket, '/world/visit/v3', visitWorld, sharedScrambleKey);
    const enterAndSendZones = ({ world, zones, compType }, session) => {
      const { land } = game.world(world);
      const entered = JSON.parse(zones).filter(
        zone => Number.isInteger(zone) && zone >= 0 && zone < land.row ** 2,
      );
      for (const zone of entered) {
        socket.join(`zone/${world}/${zone}`);
        const text = scramble(land.spawnOnceAndListObjects(zone), session.userKey);
        socket.emit(
          '/field/objects/v4',
          compType === 3 ? { isPackCompressed: true, compType, packs: gzipByteList(text) } : text,
        );
      }
      socket.emit(
        '/march/objects',
        encodePush({ objects: land.startAndListMarches(entered) }, 3, session.userKey),
      );
    };
    addEventHandler(socket, '/zone/enter/list/v4', enterAndSendZones, userScrambleKey);
    const sendPuzzleReply = async (event, session, ask) => {
      const told = game.takeStub(event) || {};
      if (told.never) return undefined;
      if (told.lost) return closeSocket(socket);
      if (told.held) await new Promise(go => game.heldReplies.push(go));
      if (told.late) await game.delay(told.late);
      const honest = told.refuse || {
        ...game.rules.get(event)({ kingdom: session.user.kingdom, ask }),
        ...told.members,
      };
      if (told.unheard) return closeSocket(socket);
      return socket.emit(
        event,
        told.broken ? 'x' : scramble(told.twist ? told.twist(honest) : honest, session.userKey),
      );
    };
    addEventHandler(socket, '/puzzle/enter', ({ token }) => {
      const session = joinChannelOrClose(socket, 'minigame', token);
      return session && sendPuzzleReply('/puzzle/enter', session);
    });
    addEventHandler(socket, '/puzzle/start', (ask, session) =>
      sendPuzzleReply('/puzzle/start', session, ask),
    );
    addEventHandler(
      socket,
      '/puzzle/end',
      (ask, session) => sendPuzzleReply('/puzzle/end', session, ask),
      session => session.globalKey,
    );
    addEventHandler(socket, '/zone/leave/list/v2', ({ world, zones }) =>
      leaveZones(world, JSON.parse(zones)),
    );
    addEventHandler(socket, '/field/leave', () => leaveMap(socket));
  });

  return {
    // coding: none, "text" for a scrambled text, 0 to 3 for a frame
    push(kingdom, channel, event, data, coding) {
      if (!io.sockets.adapter.rooms.has(`${channel}/${kingdom._id}`)) return; // not connected
      const key = kingdom.user.session?.userKey;
      const coded =
        coding === undefined ? data : coding === 'text' ? scramble(data, key) : encodePush(data, coding, key);
      io.to(`${channel}/${kingdom._id}`).emit(event, coded);
    },
    // Called when a castle has moved to another world: the player's open map switches to it.
    switchMapToCastleWorld(kingdom) {
      for (const socket of io.sockets.sockets.values())
        if (socket.data.channel === 'field' && socket.data.session.user.kingdom === kingdom)
          leaveZonesAndSendMapInfo(socket, '/field/enter/v3', socket.data.session, kingdom.loc);
      this.push(kingdom, 'kingdom', '/field/object/update', { fo: kingdom.land.castleRecord(kingdom) });
    },
    // Tells clients that are viewing a closed world to return to their own.
    pushWorldClosed(worldId) {
      for (const socket of io.sockets.sockets.values())
        if (socket.data.world === worldId) socket.emit('/world/close', { worldId });
    },
    // Pushes to all players who see one of these zones
    pushToZones(world, zones, event, data) {
      if (zones.length) io.to(zones.map(zone => `zone/${world}/${zone}`)).emit(event, data);
    },
    isConnected: ({ _id }) => io.sockets.adapter.rooms.has(`kingdom/${_id}`),
    isZoneWatched: (world, zone) => io.sockets.adapter.rooms.has(`zone/${world}/${zone}`),
    // Ends the connections of a replaced session. They get no more pushes, and close after the time in which the same
    // client could reconnect.
    muteThenCloseSocketsOf(session) {
      const old = [...io.sockets.sockets.values()].filter(({ data }) => data.session === session);
      for (const socket of old) for (const room of socket.rooms) socket.leave(room);
      setTimeout(() => old.forEach(closeSocket), REJOIN).unref();
    },
    closeChannelForAll(channel) {
      down.add(channel);
      for (const socket of io.sockets.sockets.values())
        if (socket.data.channel === channel) closeSocket(socket);
    },
    stopAnsweringMapRequests: () => silent.add('field'),
    reopenChannel: channel => {
      down.delete(channel);
      silent.delete(channel);
    },
    reopenAllChannels: () => {
      down.clear();
      silent.clear();
    },
    closeAllSockets: () => {
      for (const socket of io.sockets.sockets.values()) closeSocket(socket);
    },
    closeHttpServer: () => io.close(), // and with it all sockets
  };
}

module.exports = { createChannels };
