// The outside wallet that a player may link, and the choice of one for every action on the chain.
#pragma once

#include "state/forward.h"

namespace ostravel {

class UI;

class WalletManager : public Object {
 public:
  std::string verifyId;
  std::string publicKey;  // the wallet's address; "" while none is linked
  // By it the lands' site knows the wallet's owner, and whoever has it collects his tokens.
  std::string key;
  std::string wallet;  // the application that holds the wallet
  int network = 0;     // a place in `networks`
  const List<std::string> networks{"eth", "polygon"};
  // How much the wallet holds of each; -1: not known.
  int land = -1, skin = -1, resources = -1, drago = -1;

  // When the player was last sent to a page outside, or came back since, by the clock
  static inline double outsideAt = -1e9;

  static void Init();  // once a run
  // While the screen is open, what is signed outside shows in the counts.
  static void FollowCounts(UI* screen);
  // Whose wallet it is. All else that there is to know of a new one is asked for at once.
  void SetAddress(const std::string& address);
  bool certified() const { return !publicKey.empty(); }
  // Calls back with the chosen wallet, or never.
  void Select(Callback<std::string> handler);
  // The screen waits for the answer.
  void Link(const Ptr<UI>& screen);
  void Unlink(const Ptr<UI>& screen);
  static void GoOut(const std::string& url);  // to a page outside
  void OpenPage(const std::string& url);      // opens a page on which the player signs
  void LinkKlip();

  // --- what the server says
  void OnLink();  // the wallet's own page has the signature
  void OnUnlink(const JSONObject& json);
  void OnVerify(const JSONObject& json);
  void OnInfo(const JSONObject& json);

 private:
  void Reset();
};

}  // namespace ostravel
