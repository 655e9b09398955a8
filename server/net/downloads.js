'use strict';
// Downloads: tables, bundles and pictures.
const fs = require('fs');
const path = require('path');
const zlib = require('zlib');
const { createHash, randomInt } = require('crypto');
const { pages, notSavedPage } = require('./web_pages');
const content = require('../content/content');

const BUNDLES = '/bundles/android/kingdom';

let made = {};
function packedTablesWithVersion(address) {
  if (made.address === address) return made;
  const json = JSON.stringify(content.tables(address));
  // The version changes with the tables, so that clients download them again.
  const version = 1 + (createHash('sha1').update(json).digest().readUInt32BE() % 1e8);
  return (made = { address, version, packed: zlib.gzipSync(json) });
}

function encodePng(width, height, pixel) {
  const pngChunk = (type, data) => {
    const named = Buffer.concat([Buffer.from(type), data]);
    const ends = Buffer.alloc(8);
    ends.writeUInt32BE(data.length, 0);
    ends.writeUInt32BE(crc32(named) >>> 0, 4);
    return Buffer.concat([ends.subarray(0, 4), named, ends.subarray(4)]);
  };
  const head = Buffer.alloc(13);
  head.writeUInt32BE(width, 0);
  head.writeUInt32BE(height, 4);
  head.set([8, 2], 8);
  const rows = Array.from({ length: height }, (_, y) =>
    Buffer.from([0, ...Array.from({ length: width }, (_, x) => [...pixel(x, y)]).flat()]),
  );
  return Buffer.concat([
    Buffer.from('89504e470d0a1a0a', 'hex'),
    pngChunk('IHDR', head),
    pngChunk('IDAT', zlib.deflateSync(Buffer.concat(rows))),
    pngChunk('IEND', Buffer.alloc(0)),
  ]);
}

// A square in a colour that follows from the name, for flags
function generateFlagPng(name) {
  const colour = createHash('sha1').update(name).digest().subarray(0, 3);
  return encodePng(64, 64, () => colour);
}

// A symmetric figure of eight by eight dots that follows from the name, for portraits
function generateAvatarPng(name) {
  const hash = createHash('sha1').update(name).digest();
  const [ground, skin] = [
    hash.subarray(0, 3).map(c => 150 + c / 3),
    hash.subarray(3, 6).map(c => 30 + c / 2),
  ];
  return encodePng(128, 128, (x, y) => {
    const [column, row] = [x, y].map(place => Math.floor((place - 16) / 12));
    const half = Math.min(column, 7 - column);
    if (half < 0 || row < 0 || row > 7) return ground;
    if (half === 2 && row === 3) return [255, 255, 255];
    const isBody = half > 1 && row > 1 && row < 7;
    return isBody || (hash[6 + row] >> half) & 1 ? skin : ground;
  });
}

// The digits of a captcha, as bits of three by five dots
const DIGITS = [0x7b6f, 0x2c97, 0x73e7, 0x73cf, 0x5bc9, 0x79cf, 0x79ef, 0x7292, 0x7bef, 0x7bcf];
function setCaptchaAndDrawPng(game) {
  game.captcha = String(randomInt(1e4)).padStart(4, '0');
  return encodePng(180, 60, (x, y) => {
    const column = Math.floor((x - 12) / 9);
    const row = Math.floor((y - 8 + Math.round(3 * Math.sin(x / 11))) / 9);
    const inside = column >= 0 && column % 5 < 3 && column < 20 && row >= 0 && row < 5;
    const dot = inside && (DIGITS[game.captcha[Math.floor(column / 5)]] >> (14 - row * 3 - (column % 5))) & 1;
    return dot || (x * 2 + y * 5) % 83 < 4 ? [70, 60, 110] : [238, 226, 196];
  });
}

function crc32(bytes) {
  let crc = ~0;
  for (const byte of bytes) {
    crc ^= byte;
    for (let i = 0; i < 8; i++) crc = (crc >>> 1) ^ (crc & 1 ? 0xedb88320 : 0);
  }
  return ~crc;
}

// Sends a file, or the rest from the requested position on
function sendFile(file, response) {
  if (!fs.existsSync(file)) return sendNotFound(response);
  const { size } = fs.statSync(file);
  const start = Number((response.req.headers.range || '').match(/^bytes=(\d{1,15})-$/)?.[1] || 0);
  if (start) response.statusCode = start < size ? 206 : 416;
  if (start >= size && start) return response.end();
  response.setHeader('content-length', size - start);
  if (start) response.setHeader('content-range', `bytes ${start}-${size - 1}/${size}`);
  return fs
    .createReadStream(file, { start })
    .on('error', () => response.destroy())
    .pipe(response);
}

function sendBundleFile(folder, name, response) {
  if (/^[a-z0-9_]+$/i.test(name) && fs.existsSync(path.join(folder, name)))
    return sendFile(path.join(folder, name), response);
  return name.startsWith('info_') ? response.end('[]') : sendNotFound(response);
}

function sendNotFound(response) {
  response.statusCode = 404;
  response.end();
}

async function sendPageOnceSaved(game, html, response) {
  response.setHeader('content-type', 'text/html; charset=utf-8');
  response.end((await game.trySaveIfReplyWaits()) ? html : notSavedPage(game));
}

function serveDownloadOrPage(game, { bundles }, name, response, query) {
  const { version, packed } = packedTablesWithVersion(game.address);
  if (name === '/json/version.json') return response.end(JSON.stringify({ table: version }));
  if (name === `/json/table_${version}.qlm`) return response.end(packed);
  if (name.startsWith(BUNDLES)) return sendBundleFile(bundles, name.slice(BUNDLES.length), response);
  if (name.startsWith('/images/face/'))
    return game.faces.has(name.slice(13))
      ? response.end(game.faces.get(name.slice(13)))
      : sendNotFound(response);
  if (game.flags.has(name.replace('/images/flag/', '')))
    return response.end(game.flags.get(name.replace('/images/flag/', '')));
  if (name === '/auth/captcha') return response.end(setCaptchaAndDrawPng(game));
  if (Object.hasOwn(pages, name)) return sendPageOnceSaved(game, pages[name](game, query), response);
  // The logos of all editions are the same picture.
  if (/^\/img\/img_logo\w*\.png$/.test(name))
    return sendFile(path.join(bundles, '../web/img/img_logo.png'), response);
  // Ten pictures serve all dragons, chosen by the last digit.
  const card = name.match(/^\/api\/card\/dragoimg\/\d*(\d)$/);
  if (card) return sendFile(path.join(bundles, `../web/img/drago_${card[1]}.png`), response);
  const egg = name.match(/^\/api\/card\/egg\/\d*(\d)$/);
  if (egg) return sendFile(path.join(bundles, `../web/img/drago_egg_${egg[1] % 5}.png`), response);
  if (/^\/(img\/avatar|nft\/avatar\/\d+)\/[\w.-]+$/.test(name)) return response.end(generateAvatarPng(name));
  if (/^\/images\/flag\/[\w.-]+$/.test(name)) return response.end(generateFlagPng(name));
  return sendNotFound(response);
}

module.exports = { serveDownloadOrPage };
