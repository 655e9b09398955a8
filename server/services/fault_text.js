'use strict';
// The text of an error for the log. Some messages quote the data that caused them, as those of JSON.parse do. It may
// be a password, or what a player has written, so such a message is left out.
const textsIn = value =>
  typeof value === 'string'
    ? [value]
    : value && typeof value === 'object'
      ? Object.values(value).flatMap(textsIn)
      : [];

function isQuoting(message, data) {
  const texts = textsIn(data).join('\n').toLowerCase();
  const words = message.toLowerCase().match(/[\p{L}\p{N}]{3,}/gu) || [];
  return texts !== '' && (/[^\x20-\x7e]/.test(message) || words.some(word => texts.includes(word)));
}

// `path`: the request; `player`: the id of his kingdom; `data`: all that the client has sent
function faultTextWithoutData(error, { path, player, data } = {}) {
  const { name = 'Error', message = String(error), stack = '' } = error ?? {};
  const frames = stack.slice(stack.indexOf(message) + message.length);
  const shown = isQuoting(message, data) ? '(the message quotes the request)' : message;
  const request = path ? `${path}${player ? ` of ${player}` : ''}: ` : '';
  return `${request}${name}: ${shown}${frames}`;
}

module.exports = { faultTextWithoutData };
