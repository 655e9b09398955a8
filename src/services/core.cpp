#include "services/core.h"

#include "services/billing_manager.h"
#include "services/input_manager.h"
#include "services/native_manager.h"
#include "services/resource_manager.h"
#include "services/sound_manager.h"
#include "services/time_manager.h"
#include "services/wallet_manager.h"
#include "services/web_manager.h"
#include "state/table.h"
#include "ui/tween_manager.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

Ptr<Node> holder;
std::unique_ptr<ResourceManager> resources;
std::unique_ptr<BillingManager> purchases;
std::unique_ptr<WalletManager> wallets;

template <class T>
Ptr<T> Held() {
  return holder ? Ptr<T>(holder->Get<T>()) : Ptr<T>();
}
template <class T>
Ptr<T> Plain(std::unique_ptr<T>& service) {
  if (!service) service = std::make_unique<T>();
  return service.get();
}

}  // namespace

void Core::Init() {
  if (holder) return;
  Table::Init();
  res();
  holder = Node::Create("Core");
  holder->Persist();
  holder->Add<NativeManager>();
  holder->Add<TimeManager>();
  holder->Add<TweenManager>();
  holder->Add<WebManager>();
  holder->Add<UIManager>();
  holder->Add<InputManager>();
  billing();
  wallet();
}

Node* Core::main() {
  Init();
  return holder.get();
}

Ptr<NativeManager> Core::native() { return main()->GetOrAdd<NativeManager>(); }
Ptr<TimeManager> Core::time() { return Held<TimeManager>(); }
Ptr<TweenManager> Core::tween() { return Held<TweenManager>(); }
Ptr<WebManager> Core::web() { return Held<WebManager>(); }
Ptr<UIManager> Core::ui() { return Held<UIManager>(); }
Ptr<InputManager> Core::input() { return Held<InputManager>(); }
Ptr<SoundManager> Core::sound() { return main()->GetOrAdd<SoundManager>(); }
Ptr<ResourceManager> Core::res() { return Plain(resources); }
Ptr<BillingManager> Core::billing() { return Plain(purchases); }
Ptr<WalletManager> Core::wallet() { return Plain(wallets); }

void Core::StartFraudSignal(const std::string&) {
  // The service's client library exists for phones only; the host runs it there.
  log::Info("the login asks for the fraud signal; this system has none");
}

void Core::Reset() {
  if (holder) holder->DestroyNow();
  holder = nullptr;
  resources.reset();
  purchases.reset();
  wallets.reset();
}

}  // namespace ostravel
