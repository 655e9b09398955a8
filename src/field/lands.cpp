#include "field/lands.h"

#include <algorithm>

#include "engine/data/text.h"
#include "services/common.h"
#include "services/punctuation.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/worlds.h"
#include "ui/ui.h"

namespace ostravel {

const List<std::string> Lands::CHANGES{"/land/update/profile", "/land/claim/resources",
                                       "/land/contribute", "/kingdom/setMainLand",
                                       "/item/use/devpoint"};

bool Lands::IsHomeWorldInView() {
  auto kingdom = Data()->kingdom;
  return kingdom && Worlds::IdInView() == kingdom->worldId;
}

std::string Lands::Line(const std::string& labelKey, const std::string& value) {
  return punctuation::Labeled(Common::GetI2Text(labelKey), value);
}

std::string Lands::Line(const std::string& labelKey, int64_t number) {
  return Line(labelKey, Common::ConvertCommaNumber(number));
}

std::string Lands::OwnerLine(const LandInfoData& land) {
  constexpr int kShown = 8;
  return Line("land_attr_owner", land.owner ? land.owner->address.substr(0, kShown) + "..."
                                            : Common::GetI2Text("no_owner"));
}

std::string Lands::OsvaText(float amount, bool unit) {
  return FormatValue(amount, "0.00") + (unit ? " " + Common::GetI2Text("billing_osva") : "");
}

std::string Lands::DaiText(float amount, int decimals) {
  return FormatValue(amount, "0." + std::string(size_t(decimals), '0')) + " DAI";
}

std::string Lands::Picture(int devRank) {
  return "Image/img/worldmap/bg_land_0" + std::to_string((devRank + 1) / 2);
}

void Lands::Show(const List<Ptr<Text>>& texts, const List<uint64_t>& resources) {
  for (int i = 0; i < texts.Count(); ++i)
    UI::SetText(texts[i], Common::ConvertResourceToString(int64_t(resources.Get(i))));
}

List<uint64_t> Lands::Sum(const List<Ref<LandInfoData>>& lands) {
  List<uint64_t> sum{0, 0, 0, 0};
  for (auto& land : lands)
    for (int i = 0; i < sum.Count(); ++i) sum[i] += land->attributes->storage->resource.Get(i);
  return sum;
}

bool Lands::IsAnyPositive(const List<uint64_t>& amounts) {
  return std::any_of(amounts.begin(), amounts.end(), [](uint64_t one) { return one > 0; });
}

}  // namespace ostravel
