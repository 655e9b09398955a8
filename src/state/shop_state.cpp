#include "state/shop_state.h"

#include "state/lists.h"
#include "state/shop_records.h"

namespace ostravel {
namespace {

int CodeOf(const Ref<KingdomPkgData>& pkg) { return pkg->package ? pkg->package->code : 0; }

auto SameAs(const Ref<KingdomPkgData>& pkg) {
  return [code = CodeOf(pkg)](const auto& one) { return CodeOf(one) == code; };
}

}  // namespace

void ShopState::AddPopupPkg(const Ref<KingdomPkgData>& pkg) {
  if (FindIteratorById(popupPkgs, pkg->_id) == popupPkgs.end()) popupPkgs.Add(pkg);
}

void ShopState::UpdatePkg(const Ref<KingdomPkgData>& pkg) {
  auto old = FindFirstIterator(popupPkgs, SameAs(pkg));
  if (old == popupPkgs.end()) return;
  if (pkg->numRemain == 0)
    popupPkgs.erase(old);
  else
    *old = pkg;
}

void ShopState::RemovePopupPkg(const Ref<KingdomPkgData>& pkg) {
  auto old = FindFirstIterator(popupPkgs, SameAs(pkg));
  if (old != popupPkgs.end()) popupPkgs.erase(old);
}

}  // namespace ostravel
