// The outside wallet that a player may link, and the choice of one for every action on the chain.
#pragma once

#include "state/forward.h"

namespace ostravel {

class WalletManager : public Object {
 public:
  std::string verifyId;
  std::string publicKey;  // the wallet's address; "" while none is linked
  std::string wallet;     // the application that holds it
  int network = 0;        // a place in `networks`
  const List<std::string> networks{"eth", "polygon"};
  int land = -1, skin = -1, resources = -1, drago = -1;  // what it holds; -1: not known

  void Init();  // once a run
  bool certified() const { return !publicKey.empty(); }
  // Calls back with the chosen wallet, or never.
  void Select(Callback<std::string> handler);
  void Link();
  void Unlink();
  void LinkKlip();

 private:
  using Reply = const JSONObject&;
  void Reset();
  void OnChosen(std::string id);
  void OnLink(const std::string& cmd, Reply json);
  void OnUnlink(const std::string& cmd, Reply json);
  void OnVerify(const std::string& cmd, Reply json);
  void OnKlipLink(const std::string& cmd, Reply json);
  void OnKlipLinkPrepare(const std::string& cmd, Reply json);
  void OnInfo(const std::string& cmd, Reply json);
};

}  // namespace ostravel
