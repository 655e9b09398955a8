// Leads to what lives as long as the game, on whatever floor that is: here they have only names.
// Each is handed out beside its class.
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
  struct Begins {};  // what every new game begins with is to be made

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

  // --- for those who hand one out
  template <class T>
  static Ptr<T> Held() {  // by the object; none before it is there
    Node* holder = Holder();
    return holder ? Ptr<T>(holder->Get<T>()) : Ptr<T>();
  }
  template <class T>
  static Ptr<T> Kept() {  // made at its first use
    auto& one = Other(typeid(T));
    if (!one) one = std::make_unique<T>();
    return static_cast<T*>(one.get());
  }

 private:
  static Node* Holder();
  static std::unique_ptr<Object>& Other(const std::type_info& type);
};

}  // namespace ostravel
