'use strict';

const assert = require('assert');
const test = require('node:test');

const { hyphenate } = require('../../tools/assets/hyphens');

test('long words get soft hyphens by the rules of their language, other words none', () => {
  const cases = {
    de: 'Bauarbeiten Straßen <color=#ffe08a>{0}</color> = Bau-ar-bei-ten Straßen <color=#ffe08a>{0}</color>',
    ru: 'Исследования идут = Иссле-до-ва-ния идут',
    tr: 'İmparatorluk = İmpa-ra-tor-luk',
    en: 'Understanding = Understanding',
  };
  for (const [language, line] of Object.entries(cases)) {
    const [written, marked] = line.split(' = ');
    const lines = hyphenate(`long_lasting_key = ${written}\n`, language);
    assert.equal(lines.replaceAll('\u00ad', '-'), `long_lasting_key = ${marked}\n`);
  }
});
