// Access to the services that live as long as the game. They are only declared here; each getter is
// defined next to its class.
#pragma once

#include <memory>
#include <typeinfo>

#include "services/words.h"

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
  struct Starting {};  // published at start-up: listeners create their services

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

  // The outside service against bots, if a login asks for it.
  static void StartFraudSignal(const std::string& userId);

  static void Reset();  // between two tests

  // --- for the .cpp files that define a getter
  template <class T>
  static Ptr<T> FindService() {  // a component of the object "Core"; null before Init
    Node* holder = PersistentNode();
    return holder ? Ptr<T>(holder->Get<T>()) : Ptr<T>();
  }
  template <class T>
  static Ptr<T> LazyService() {  // created on first use
    auto& one = OtherService(typeid(T));
    if (!one) one = std::make_unique<T>();
    return static_cast<T*>(one.get());
  }

 private:
  static Node* PersistentNode();
  static std::unique_ptr<Object>& OtherService(const std::type_info& type);
};

}  // namespace ostravel
