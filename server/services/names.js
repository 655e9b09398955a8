'use strict';
// Phones put marks into names that show nothing here, behind an emoji and between two: they are left out. One
// mark shows where Persian letters would join: it keeps them apart.
const IDLE =
  /\ufe0f|(?<=\p{Extended_Pictographic}\ufe0f?)\u200d|(?<!(?![ءآأؤإاةدذرزژو])\p{Script=Arabic})\u200c|\u200c(?!\p{Script=Arabic})/gu;

exports.plainName = text => text.replace(IDLE, '').replace(/ +/g, ' ').trim(); // two spaces look like one
