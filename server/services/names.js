'use strict';
// Invisible characters that phone keyboards add to names: variation selectors and joiners around emojis. A zero-width
// non-joiner stays between Persian letters, where it separates them visibly.
const IDLE =
  /\ufe0f|(?<=\p{Extended_Pictographic}\ufe0f?)\u200d|(?<!(?![ءآأؤإاةدذرزژو])\p{Script=Arabic})\u200c|\u200c(?!\p{Script=Arabic})/gu;

exports.plainName = text => text.replace(IDLE, '').replace(/ +/g, ' ').trim();
