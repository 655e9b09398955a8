'use strict';
// Files that the player downloads: the table, the bundles, and pictures.
const fs = require('fs');
const path = require('path');
const zlib = require('zlib');
const { createHash } = require('crypto');
const content = require('./content/content');

const BUNDLES = '/bundles/android/kingdom';

let made = {};
function table(address) {
  if (made.address === address) return made;
  const json = JSON.stringify(content.tables(address));
  // Another content is another version, so that nobody plays by old tables.
  const version = 1 + (createHash('sha1').update(json).digest().readUInt32BE() % 1e8);
  return (made = { address, version, packed: zlib.gzipSync(json) });
}

// A plain square in a colour of its own, as flag or portrait
function picture(name) {
  const size = 64,
    colour = createHash('sha1').update(name).digest().subarray(0, 3);
  const chunk = (type, data) => {
    const named = Buffer.concat([Buffer.from(type), data]),
      ends = Buffer.alloc(8);
    ends.writeUInt32BE(data.length, 0);
    ends.writeUInt32BE(crc32(named) >>> 0, 4);
    return Buffer.concat([ends.subarray(0, 4), named, ends.subarray(4)]);
  };
  const head = Buffer.from([0, 0, 0, size, 0, 0, 0, size, 8, 2, 0, 0, 0]),
    row = Buffer.concat([Buffer.from([0]), ...Array(size).fill(colour)]);
  const pixels = zlib.deflateSync(Buffer.concat(Array(size).fill(row)));
  return Buffer.concat([Buffer.from('89504e470d0a1a0a', 'hex'), chunk('IHDR', head), chunk('IDAT', pixels), chunk('IEND', Buffer.alloc(0))]);
}

function crc32(bytes) {
  let crc = ~0;
  for (const byte of bytes) {
    crc ^= byte;
    for (let i = 0; i < 8; i++) crc = (crc >>> 1) ^ (crc & 1 ? 0xedb88320 : 0);
  }
  return ~crc;
}

function sendFile(file, response) {
  if (!fs.existsSync(file)) return missing(response);
  response.setHeader('content-length', fs.statSync(file).size);
  return fs
    .createReadStream(file)
    .on('error', () => response.destroy())
    .pipe(response);
}

function bundle(folder, name, response) {
  if (/^[a-z0-9_]+$/i.test(name) && fs.existsSync(path.join(folder, name))) return sendFile(path.join(folder, name), response);
  return name.startsWith('info_') ? response.end('[]') : missing(response);
}

function missing(response) {
  response.statusCode = 404;
  response.end();
}

function serveFile(game, { bundles }, name, response) {
  const { version, packed } = table(game.address);
  if (name === '/json/version.json') return response.end(JSON.stringify({ table: version }));
  if (name === `/json/table_${version}.qlm`) return response.end(packed);
  if (name.startsWith(BUNDLES)) return bundle(bundles, name.slice(BUNDLES.length), response);
  if (name.startsWith('/images/face/')) return game.faces.has(name.slice(13)) ? response.end(game.faces.get(name.slice(13))) : missing(response);
  // All editions share one logo here.
  if (/^\/img\/img_logo\w*\.png$/.test(name)) return sendFile(path.join(bundles, '../web/img/img_logo.png'), response);
  if (/^\/(images\/flag|img\/avatar|api\/card\/(dragoimg|egg))\/[\w.-]+$/.test(name)) return response.end(picture(name));
  return missing(response);
}

module.exports = { serveFile };
