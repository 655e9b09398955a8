'use strict';
// Encodings of payloads: scrambled with a key, or packed as the bytes of a gzip stream.
const zlib = require('zlib');

const isKeySet = key => Boolean(key) && key !== '0';

function xor(bytes, key) {
  const result = Buffer.alloc(bytes.length);
  for (let i = 0; i < bytes.length; i++) result[i] = bytes[i] ^ (key.charCodeAt(i % key.length) & 255);
  return result;
}

const applyKey = (bytes, key) => (isKeySet(key) ? xor(bytes, key) : bytes);

const scramble = (value, key = '') => applyKey(Buffer.from(JSON.stringify(value)), key).toString('base64');
const unscramble = (text, key = '') =>
  JSON.parse(applyKey(Buffer.from(String(text), 'base64'), key).toString());
const gzipByteList = text => [...zlib.gzipSync(text)];

// Encodes a push. `compType`: 0 plain, 1 scrambled, 2 packed, 3 scrambled and packed
function encodePush(value, compType, key) {
  const coded = [
    () => value,
    () => scramble(value, key),
    () => gzipByteList(JSON.stringify(value)),
    () => gzipByteList(scramble(value, key)),
  ];
  return { compType, packs: coded[compType]() };
}

module.exports = { scramble, unscramble, gzipByteList, encodePush };
