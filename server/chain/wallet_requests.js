'use strict';
// Requests to link and unlink a wallet, about its activity, and about invitation cards.
const chain = require('./chain');
const { refuse } = require('../services/refuse');
const { textOf } = require('../services/texts');
const mailBox = require('../social/mail_box');
const { itemList } = require('../social/mail_parts');
const {
  ResourceCode,
  NftItemStatus,
  NftTokenType,
  MailType,
  MailModType,
  ItemCode,
} = require('../content/codes');

const INVITATION_REWARD = [
  [ResourceCode.crystal, 100],
  [ItemCode.hourglass_5m, 5],
];

function linkWalletAndPush(kingdom, { app }) {
  chain.linkWallet(kingdom, app);
  kingdom.push('/wallet/link', kingdom.user.publicKey);
}
chain.transactionTypes.link = { commit: linkWalletAndPush };

const invitationsFromFriends = kingdom =>
  chain.walletItems(kingdom, 'cards', () =>
    kingdom.world
      .playersAndNeighbours()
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

const unusedInvitationsFromFriends = kingdom =>
  invitationsFromFriends(kingdom).filter(({ status }) => status !== NftItemStatus.used);

const USE_COMMAND = 'use_invite';
// Mails a player who links Klip that invitations from friends wait there. The button in this mail is the only
// way to them in the client.
function mailAboutInvitationsOnce(kingdom) {
  if (!unusedInvitationsFromFriends(kingdom).length || mailBox.partsWithCommand(kingdom, USE_COMMAND).length)
    return;
  const translate = (key, ...values) => textOf(kingdom.user.language || 'en', key, ...values);
  const content = unusedInvitationsFromFriends(kingdom).map(({ mintKingdomName }) =>
    translate('invitation_card', mintKingdomName),
  );
  const notice = { content: content.join('\n'), confirm: translate('accept'), command: USE_COMMAND };
  kingdom.sendMail(MailType.system_notice, { title: 'Notice', subTitle: translate('invitation_use') }, [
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

  // A key that identifies the player to other sites
  '/auth/wallet/verify/key': ({ kingdom }) => ({ verifyId: Buffer.from(kingdom._id).toString('base64url') }),

  // Links only what the wallet has confirmed. The client may send this twice: when the wallet replies, and
  // when the player returns to the game.
  '/auth/klip/link/prepare': ({ kingdom }) => ({ requestKey: chain.createConfirmationKey(kingdom, 'link') }),
  '/auth/klip/link'({ ask, kingdom }) {
    chain.requireConfirmation(kingdom, 'link', ask.requestKey);
    chain.linkWallet(kingdom, 'klip');
    mailAboutInvitationsOnce(kingdom);
    return {};
  },

  '/auth/wallet/unlink'({ kingdom }) {
    chain.clearWalletAddressAndSigningPages(kingdom);
    return {};
  },

  '/auth/wallet/info': ({ kingdom }) => chain.walletRecord(kingdom),

  '/auth/wallet/network/change'({ ask, kingdom }) {
    if (!chain.NETWORKS.includes(ask.network)) throw refuse('wrong_network');
    kingdom.user.network = ask.network;
    return chain.walletRecord(kingdom);
  },

  // Invitation cards from friends, which the player accepts in the Klip application
  '/nft/invite/list': ({ kingdom }) => ({ items: unusedInvitationsFromFriends(kingdom) }),
  '/nft/invite/use'({ kingdom, ask }) {
    const card = invitationsFromFriends(kingdom).find(({ tokenId }) => tokenId === ask.tokenId);
    if (!card) throw refuse('cant_find');
    return {
      key:
        card.status === NftItemStatus.used
          ? 'used'
          : chain.createConfirmationKey(kingdom, 'invite', card.tokenId),
    };
  },
  '/nft/invite/use/key'({ kingdom, ask }) {
    const id = chain.requireConfirmation(kingdom, 'invite', ask.key);
    const card = invitationsFromFriends(kingdom).find(({ tokenId }) => tokenId === id);
    if (card.status === NftItemStatus.used) return {};
    card.status = NftItemStatus.used;
    for (const [code, amount] of INVITATION_REWARD) kingdom.give(code, amount);
    if (!unusedInvitationsFromFriends(kingdom).length)
      for (const button of mailBox.partsWithCommand(kingdom, USE_COMMAND))
        Object.assign(button, { confirm: '', command: '' });
    return { gainItems: itemList(INVITATION_REWARD) };
  },

  '/nft/activity': ({ kingdom }) => ({ activity: chain.activity(kingdom) }),
};
