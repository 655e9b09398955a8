#include "chain/outside_pages.h"

#include "chain/wallet_manager.h"
#include "engine/core/settings.h"
#include "engine/net/http.h"
#include "services/connect.h"
#include "services/core.h"

namespace ostravel {
namespace {

// Adds the player's id only for the site itself, encrypted, so that nobody else can read it.
std::string PlayerParametersIfLandPage(const std::string& page, const std::string& site) {
  auto url = Url::Parse(site);
  if (page != "land_page" || !url || !url->IsHttpsOrLocal()) return "";
  auto wallet = Core::wallet();
  return "&wallet=" + UrlEncode(wallet->publicKey) + "&key=" + UrlEncode(wallet->key);
}

}  // namespace

std::string OutsidePages::PageAddressPrefix(const std::string& page) {
  auto wallet = Core::wallet();
  const std::string network = wallet->networks.Get(wallet->network);
  for (const std::string& key : {page + "_" + network, page})
    if (std::string address = settings::GetText(key); !address.empty()) return address;
  const std::string& pages = Consts::Connect::URL->pages;
  if (pages.empty()) return "";
  return pages + "?page=" + page + "&network=" + network + PlayerParametersIfLandPage(page, pages) +
         "&what=";
}

void OutsidePages::Open(const std::string& page, const std::string& subject) {
  const std::string address = PageAddressPrefix(page);
  if (!address.empty()) WalletManager::OpenOutsidePage(address + UrlEncode(subject));
}

}  // namespace ostravel
