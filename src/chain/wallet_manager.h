// The player's linked wallet, and the choice of a wallet for each transaction.
#pragma once

#include "state/forward.h"

namespace ostravel {

class UI;

class WalletManager : public Object {
 public:
  std::string verifyId;
  std::string publicKey;  // address of the wallet, or ""
  // Identifies the owner on the site for plots. With it, anybody could collect his tokens.
  std::string key;
  std::string wallet;  // the wallet's application
  int network = 0;     // index in `networks`
  const List<std::string> networks{"eth", "polygon"};
  // Number of tokens of each kind; -1 if unknown.
  int land = -1, skin = -1, resources = -1, drago = -1;

  // When the player last left for an outside page or came back.
  static inline double outsideAt = -1e9;

  static void Init();  // at start-up
  // Keeps the counts up to date while the window is open.
  static void PollCountsAfterOutsidePages(UI* screen);
  // Sets the linked wallet, and fetches the rest if it is new.
  void SetAddressAndFetchInfo(const std::string& address);
  bool certified() const { return !publicKey.empty(); }
  // Asks for a wallet and calls back with it, unless the player closes the dialog.
  void Select(Callback<std::string> handler);
  // Links a wallet; `screen` waits for the reply.
  void Link(const Ptr<UI>& screen);
  void Unlink(const Ptr<UI>& screen);
  static void OpenOutsidePage(const std::string& url);  // opens an outside page
  void OpenSigningPage(
      const std::string& url);  // opens a page where the player signs a transaction
  void LinkKlip();

  // --- replies
  void StoreLinkAndCloseWindow();  // the signature was given on the wallet's page
  void ApplyUnlinkOrRefetch(const JSONObject& json);
  void OpenVerificationPage(const JSONObject& json);
  void ApplyInfoOrReset(const JSONObject& json);

 private:
  void Reset();
};

}  // namespace ostravel
