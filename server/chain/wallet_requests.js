'use strict';
// A player's wallet: how it is linked, and what moved there.
const chain = require('./chain');
const { refuse } = require('../services/refuse');
const { word } = require('../services/texts');
const mailBox = require('../social/mail_box');
const { goods } = require('../social/mail_parts');
const {
  ResourceCode,
  NftItemStatus,
  NftTokenType,
  MailType,
  MailModType,
  ItemCode,
} = require('../content/codes');

const WELCOME = [
  [ResourceCode.crystal, 100],
  [ItemCode.hourglass_5m, 5],
];

chain.transactionTypes.link = {
  done(kingdom, { app }) {
    chain.linkWallet(kingdom, app);
    kingdom.push('/wallet/link', kingdom.user.publicKey);
  },
};

const cards = kingdom =>
  chain.walletItems(kingdom, 'cards', () =>
    kingdom.world
      .people()
      .filter(({ isNeighbour }) => isNeighbour)
      .slice(0, 3)
      .map(({ _id, name }, i) => ({
        _id: `card${i}`,
        tokenId: String(90001 + i),
        tokenType: NftTokenType.invite,
        itemCode: 0,
        status: NftItemStatus.minted,
        mintKingdomId: _id,
        mintKingdomName: name,
      })),
  );

const waiting = kingdom => cards(kingdom).filter(({ status }) => status !== NftItemStatus.used);

// Friends' invitations are accepted in Klip: whoever has linked it reads that some wait there. Only the button in
// this letter leads to them.
const USE = 'use_invite';
function tellOfCards(kingdom) {
  if (!waiting(kingdom).length || mailBox.buttons(kingdom, USE).length) return;
  const say = (key, ...about) => word(kingdom.user.tongue || 'en', key, ...about);
  const content = waiting(kingdom).map(({ mintKingdomName }) => say('invitation_card', mintKingdomName));
  const notice = { content: content.join('\n'), confirm: say('accept'), command: USE };
  kingdom.mail(MailType.system_notice, { title: 'Notice', subTitle: say('invitation_use') }, [
    { type: MailModType.notice, ...notice },
  ]);
}

module.exports = {
  '/auth/wallet': () => ({ wallets: chain.WALLETS }),

  '/auth/wallet/verify'({ ask: { wallet = '' }, kingdom }) {
    const { url, txCode } = chain.createSigningPage(kingdom, 'link', {
      text: ['sign_link'],
      wallet,
      app: wallet,
    });
    return { verifyId: txCode, url };
  },

  // A key by which other sites learn whose wallet it is.
  '/auth/wallet/verify/key': ({ kingdom }) => ({ verifyId: Buffer.from(kingdom._id).toString('base64url') }),

  // Only what the wallet has confirmed counts. The client may say so twice: when the wallet answers, and
  // when the player is back.
  '/auth/klip/link/prepare': ({ kingdom }) => ({ requestKey: chain.requestConfirmation(kingdom, 'link') }),
  '/auth/klip/link'({ ask, kingdom }) {
    chain.requireConfirmation(kingdom, 'link', ask.requestKey);
    chain.linkWallet(kingdom, 'klip');
    tellOfCards(kingdom);
    return {};
  },

  '/auth/wallet/unlink'({ kingdom }) {
    chain.unlinkWallet(kingdom);
    return {};
  },

  '/auth/wallet/info': ({ kingdom }) => chain.walletRecord(kingdom),

  '/auth/wallet/network/change'({ ask, kingdom }) {
    if (!chain.NETWORKS.includes(ask.network)) throw refuse('wrong_network');
    kingdom.user.network = ask.network;
    return chain.walletRecord(kingdom);
  },

  // Cards of friends who invited the player: he uses them in the Klip application
  '/nft/invite/list': ({ kingdom }) => ({ items: waiting(kingdom) }),
  '/nft/invite/use'({ kingdom, ask }) {
    const card = cards(kingdom).find(({ tokenId }) => tokenId === ask.tokenId);
    if (!card) throw refuse('cant_find');
    return {
      key:
        card.status === NftItemStatus.used
          ? 'used'
          : chain.requestConfirmation(kingdom, 'invite', card.tokenId),
    };
  },
  '/nft/invite/use/key'({ kingdom, ask }) {
    const id = chain.requireConfirmation(kingdom, 'invite', ask.key);
    const card = cards(kingdom).find(({ tokenId }) => tokenId === id);
    if (card.status === NftItemStatus.used) return {};
    card.status = NftItemStatus.used;
    for (const [code, amount] of WELCOME) kingdom.give(code, amount);
    if (!waiting(kingdom).length)
      for (const button of mailBox.buttons(kingdom, USE)) Object.assign(button, { confirm: '', command: '' });
    return { gainItems: goods(WELCOME) };
  },

  '/nft/activity': ({ kingdom }) => ({ activity: chain.activity(kingdom) }),
};
