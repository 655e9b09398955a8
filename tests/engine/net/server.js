// The other end of the network tests: HTTP and a real socket.io server, plain and over TLS with a
// certificate of its own, which it writes into the given folder. It prints its two ports, and ends
// when its input closes.
const { execFileSync } = require('child_process');
const fs = require('fs');
const http = require('http');
const https = require('https');
const { gzipSync } = require('zlib');
const { Server } = require('socket.io');

let io;
let server;
let port = 0;
let names = 0;
let lost = 0;

const packed = gzipSync(Buffer.alloc(30000000)); // 30,000 bytes
const deaf = new WeakSet(); // connections that stay open, but get no more replies
const open = new Set();

function answer(request, response) {
  if (deaf.has(request.socket)) return;
  const url = new URL(request.url, 'http://localhost');
  const body = [];
  request.on('data', part => body.push(part));
  request.on('end', () => {
    const send = (status, headers, text) => response.writeHead(status, headers).end(text);
    switch (url.pathname) {
      case '/echo':
        return send(
          200,
          { 'Set-Cookie': `from=${request.headers.host.split(':')[0]}; Path=/` },
          JSON.stringify({
            method: request.method,
            headers: request.headers,
            body: Buffer.concat(body).toString(),
          }),
        );
      case '/large':
        return send(200, {}, 'x'.repeat(3000000));
      case '/endless': {
        // whatever length and status the address asks for
        const { status = 200, ...headers } = Object.fromEntries(url.searchParams);
        const more = () => response.destroyed || response.write('x'.repeat(100000), more);
        return more(response.writeHead(Number(status), headers));
      }
      case '/packed':
        return send(200, { 'Content-Encoding': 'gzip' }, packed);
      case '/moved':
        return send(302, { Location: `http://${url.searchParams.get('host')}:${port}/echo` });
      case '/cut':
        response.writeHead(200, { 'Content-Length': 1000 });
        return response.write('half', () => response.destroy());
      case '/broken': {
        // 3,000 bytes, of which no more than 1,000 come at a time
        const all = Buffer.from(Array.from({ length: 3000 }, (_, i) => i % 251));
        const from = Number(request.headers.range?.match(/^bytes=(\d+)-$/)[1] || 0);
        const whole = url.searchParams.has('whole');
        if (from > all.length) return send(416, {}, 'beyond its end');
        response.writeHead(from && !whole ? 206 : 200, { 'Content-Length': all.length - (whole ? 0 : from) });
        if (whole) return response.end(all);
        return response.write(all.subarray(from, from + 1000), () =>
          from + 1000 < all.length ? response.destroy() : response.end(),
        );
      }
      case '/slow': // a byte every 100 ms, a second in all
        for (let i = 1; i <= 10; i++) setTimeout(() => response.write('.'), i * 100);
        return setTimeout(() => response.end(), 1050);
      case '/never':
        return;
      case '/deafen':
        open.forEach(connection => deaf.add(connection));
        return send(200, {}, String(open.size));
      case '/lose':
        lost++;
        return request.socket.destroy();
      case '/lost':
        return send(200, {}, String(lost));
      default:
        return send(404, {}, 'nothing here');
    }
  });
}

function fallSilent(socket) {
  socket.conn.transport.socket._socket.pause();
  clearTimeout(socket.conn.pingIntervalTimer);
}

function listen(then) {
  server = http.createServer(answer);
  server.on('connection', connection => {
    open.add(connection);
    connection.on('close', () => open.delete(connection));
  });
  io = new Server(server, { pingInterval: 300, pingTimeout: 1700 });
  const greet = socket => {
    const name = ++names;
    socket.emit('/hello', { name, query: socket.handshake.query, ns: socket.nsp.name });
    socket.on('/say', (...words) => socket.emit('/heard', ...words));
    socket.on('/throw out', () => socket.disconnect());
    socket.on('/say nothing', () => socket.conn.send(''));
    socket.on('/ask long', () => {
      socket.conn.on(
        'packet',
        ({ type, data }) => type === 'pong' && data && socket.emit('/heard', data.length),
      );
      socket.conn.transport.socket.send('2' + 'x'.repeat(1000000));
    });
    socket.on('/fall silent', () => fallSilent(socket));
    // announces the end of the connection, but is too busy to finish it
    socket.on('/begin closing', () => {
      socket.conn.transport.socket.close();
      fallSilent(socket);
    });
    socket.on('/die', ms => {
      io.close();
      server.closeAllConnections();
      setTimeout(listen, ms);
    });
  };
  io.on('connection', greet);
  io.of('/chat').on('connection', greet);
  io.of('/closed').use((socket, next) => next(new Error('no entry')));
  io.of('/deaf').use(() => {}); // never accepts a connection, so clients keep waiting
  server.listen(port, '127.0.0.1', () => {
    port = server.address().port;
    if (then) then();
  });
}

function listenSecurely(folder, then) {
  const [key, cert] = [`${folder}/key.pem`, `${folder}/cert.pem`];
  execFileSync(
    'openssl',
    [
      'req',
      '-x509',
      '-newkey',
      'rsa:2048',
      '-nodes',
      '-keyout',
      key,
      '-out',
      cert,
      '-subj',
      '/CN=localhost',
      '-addext',
      'subjectAltName=DNS:localhost',
    ],
    { stdio: 'ignore' },
  );
  const secure = https.createServer({ key: fs.readFileSync(key), cert: fs.readFileSync(cert) }, answer);
  new Server(secure).on('connection', socket => {
    socket.emit('/hello', 'safe');
    socket.on('/fall silent', () => fallSilent(socket));
  });
  secure.listen(0, '127.0.0.1', () => then(secure.address().port));
}

listen(() => listenSecurely(process.argv[2], secure => console.log(port, secure)));
process.stdin.on('end', () => process.exit()).resume();
