// Leads to the services that live as long as the game.
#pragma once

#include "state/forward.h"

namespace ostravel {

class NativeManager;
class TimeManager;
class TweenManager;
class WebManager;
class UIManager;
class InputManager;
class ResourceManager;
class BillingManager;
class WalletManager;
class SoundManager;

class Core {
 public:
  // Makes the object "Core" with its services; a second call does nothing.
  static void Init();

  static Node* main();
  static Ptr<NativeManager> native();
  static Ptr<TimeManager> time();
  static Ptr<TweenManager> tween();
  static Ptr<WebManager> web();
  static Ptr<UIManager> ui();
  static Ptr<InputManager> input();
  static Ptr<ResourceManager> res();
  static Ptr<BillingManager> billing();
  static Ptr<WalletManager> wallet();
  static Ptr<SoundManager> sound();

  // The outside service that tells people from machines, when a login asks for it.
  static void StartFraudSignal(const std::string& userId);

  static void Reset();  // between two tests
};

}  // namespace ostravel
