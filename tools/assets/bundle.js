'use strict';
// The bundle format: "OSTBNDL1", the length of the index, the index, then the files. Texts and JSON files are
// compressed with gzip, since players download all languages. The index has their uncompressed size, too.
const { gzipSync, gunzipSync } = require('zlib');

const MAGIC = 'OSTBNDL1';
const IS_COMPRESSED = /\.(png|ogg)$/;

// files: [path, content] of each
function pack(name, files) {
  const places = {};
  const parts = [];
  let at = 0;
  for (const [path, data] of files) {
    const packed = IS_COMPRESSED.test(path) ? data : gzipSync(data);
    const isSmaller = packed.length < data.length;
    parts.push(isSmaller ? packed : data);
    places[path] = isSmaller ? [at, packed.length, data.length] : [at, data.length];
    at += parts.at(-1).length;
  }
  const index = Buffer.from(JSON.stringify({ name, files: places }));
  const head = Buffer.alloc(MAGIC.length + 4);
  head.write(MAGIC, 'latin1');
  head.writeUInt32LE(index.length, MAGIC.length);
  return Buffer.concat([head, index, ...parts]);
}

function unpack(data) {
  if (data.toString('latin1', 0, MAGIC.length) !== MAGIC) throw new Error('not a bundle');
  const start = MAGIC.length + 4;
  const end = start + data.readUInt32LE(MAGIC.length);
  const { name, files } = JSON.parse(data.toString('utf8', start, end));
  const cut = ([at, length, whole]) => {
    if (end + at + length > data.length) throw new Error(`${name} is cut off`);
    const part = data.subarray(end + at, end + at + length);
    return whole ? gunzipSync(part) : part;
  };
  return { name, files: new Map(Object.entries(files).map(([path, place]) => [path, cut(place)])) };
}

// Older versions of Node.js have no zlib.crc32.
const TABLE = Array.from({ length: 256 }, (_, n) => {
  for (let k = 0; k < 8; k++) n = n & 1 ? 0xedb88320 ^ (n >>> 1) : n >>> 1;
  return n >>> 0;
});

function crc32(data) {
  let c = 0xffffffff;
  for (let i = 0; i < data.length; i++) c = TABLE[(c ^ data[i]) & 255] ^ (c >>> 8);
  return (c ^ 0xffffffff) >>> 0;
}

module.exports = { pack, unpack, crc32 };
