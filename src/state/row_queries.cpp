// Values that follow from the columns of rows.
#include "engine/data/json.h"
#include "state/core_records.h"
#include "state/item_codes.h"
#include "state/rows.h"

namespace ostravel {
namespace {

// Finds a numbered column; `%` in the pattern stands for the number.
const void* FindCell(const Class& type, const void* row, std::string pattern, int number,
                     Kind kind) {
  // Only the first % is replaced, so "ability_%" with 3 becomes "ability_3". A pattern without %
  // makes find return npos, and replace then throws std::out_of_range.
  pattern.replace(pattern.find('%'), 1, std::to_string(number));
  // The kind has to match exactly because callers cast the returned pointer without another check.
  // An absent column and one of another kind both come back as nullptr.
  const Field* field = type.Find(pattern);
  return field && field->type->kind == kind ? field->In(row) : nullptr;
}

// Reads 0 for a column that is absent or not an int, so callers can't tell those cases from a
// stored 0. Row is the pointer's static type, and the lookup starts from that class.
template <class Row>
int IntAt(const Row* row, const char* pattern, int number) {
  const void* cell = FindCell(ClassOf<Row>(), row, pattern, number, Kind::kInt);
  return cell ? *static_cast<const int*>(cell) : 0;
}
// No conversion takes place: an int column read through here gives 0, not its value as a float.
template <class Row>
float FloatAt(const Row* row, const char* pattern, int number) {
  const void* cell = FindCell(ClassOf<Row>(), row, pattern, number, Kind::kFloat);
  return cell ? *static_cast<const float*>(cell) : 0;
}

// Pairs of a code and an amount; those without a code are left out.
template <class Data, class Row>
List<Ref<Data>> ReadPairs(const Row* row, const char* codePattern, const char* amountPattern,
                          int count) {
  // Empty slots close up, so positions in the result are not column numbers: codes 5, 0, 7 give
  // two entries, and the second one comes from slot 3.
  List<Ref<Data>> found;
  for (int i = 1; i <= count; i++) {
    int c = IntAt(row, codePattern, i);
    // A missing code column also reads as 0, so a count larger than the number of columns adds
    // nothing.
    if (c == 0) continue;
    auto data = Make<Data>();
    data->code = c;
    // The amount may be a 64-bit column, as in need_value_1, or an int one, as in reward_value_1.
    // The 64-bit kind is tried first because IntAt would return 0 for it; the cast then fits the
    // value to the amount type of Data.
    const void* cell = FindCell(ClassOf<Row>(), row, amountPattern, i, Kind::kLong);
    if (cell)
      data->amount = decltype(data->amount)(*static_cast<const int64_t*>(cell));
    else
      data->amount = IntAt(row, amountPattern, i);
    found.Add(data);
  }
  return found;
}

// Returns a new object even when the slot is empty; leaving out code 0 is up to the caller, as
// AllAbilities does.
template <class Row>
Ref<Abilities> NthAbility(const Row* row, int n) {
  auto ability = Make<Abilities>();
  ability->code = IntAt(row, "ability_%", n);
  ability->type = IntAt(row, "ability_type_%", n);
  ability->value = FloatAt(row, "ability_value_%", n);
  return ability;
}

// Builds each slot's ability first and keeps it only if its code isn't 0, so the result keeps
// column order without the gaps.
template <class Row>
List<Ref<Abilities>> AllAbilities(const Row* row, int count) {
  List<Ref<Abilities>> found;
  for (int i = 1; i <= count; i++)
    if (auto ability = NthAbility(row, i); ability->code != 0) found.Add(ability);
  return found;
}

// Keeps the given order and any duplicates: 4, 0, 4 becomes 4, 4.
List<int> WithoutZeros(std::initializer_list<int> values) {
  List<int> found;
  for (int value : values)
    if (value != 0) found.Add(value);
  return found;
}

// Joins the code and type of the skin's ability for this grade with the values of one track. With
// grade 4 and "normal_enchant_%", the seventh step has the code and type from ability_2 and the
// value from normal_enchant_7.
List<Ref<Abilities>> AbilityPerEnchantLevel(const JDSkin* skin, int grade,
                                            const char* columnPattern) {
  List<Ref<Abilities>> steps;
  for (int i = 1; i <= 10; i++) {
    // Fetched anew in every pass, because GetAbility makes a new object each time. With one shared
    // Ref, all ten steps would end up with the value of the last.
    auto step = skin->GetAbility(grade);
    step->value = FloatAt(skin, columnPattern, i);
    steps.Add(step);
  }
  return steps;
}

}  // namespace

// Picks the reader that matches the stored kind, so unlike the OrThrow readers the caller needn't
// know the column type. A missing column gives an empty string.
std::string PolyObject::ToString() const {
  if (!type_) return "";
  switch (type_->kind) {
    case Kind::kInt:
      return Json(IntOrThrow()).Str();
    case Kind::kLong:
      return Json(LongOrThrow()).Str();
    case Kind::kFloat:
      // Json gets the float widened to double.
      return Json(double(FloatOrThrow())).Str();
    case Kind::kBool:
      // Read straight from the cell, since there is no reader for bool; the case label has already
      // settled the kind.
      return Json(*static_cast<const bool*>(cell_)).Str();
    default:
      // Text columns end here. Any kind not listed above also does, and TextOrThrow then rejects
      // it.
      return TextOrThrow();
  }
}

// JDObject registers no columns of its own, so the lookup goes by typeid of the row itself. The
// result points into this row and must not outlive it; an unknown column gives an empty
// PolyObject, not an error.
PolyObject JDObject::operator[](std::string_view column) const {
  const Field* field = Class::FindByType(typeid(*this))->Find(column);
  return field ? PolyObject(field->type, field->In(this)) : PolyObject();
}

// In here the row is a JDReward whatever its full type, so the columns are looked up in that
// class.
List<Ref<RewardItemData>> JDReward::GetRewards() const {
  return ReadPairs<RewardItemData>(this, "reward_code_%", "reward_value_%", 6);
}

// Reads the same six pairs as GetRewards, delivered as ItemData.
List<Ref<ItemData>> JDReward::GetRewardItems() const {
  return ReadPairs<ItemData>(this, "reward_code_%", "reward_value_%", 6);
}

List<Ref<Abilities>> JDAbility::GetAbilities() const { return AllAbilities(this, 17); }

// The need values are 64-bit columns, so ReadPairs takes its kLong branch here.
List<Ref<NeedResourceData>> JDAbility::GetNeed() const {
  return ReadPairs<NeedResourceData>(this, "need_code_%", "need_value_%", 6);
}

List<int> JDASkill::GetTreasure() const {
  return WithoutZeros({treasure_1, treasure_2, treasure_3, treasure_4});
}

// Turns flag columns into a list of route constants, in the order of the table below. Column and
// constant share a name, hence the Route:: prefix; a new route needs a pair here as well as its
// column.
List<int> JDGainRoute::GetRoutes() const {
  using Route = Consts::GainRoute;
  const std::pair<int, int> routes[] = {{monster_20200101, Route::monster_20200101},
                                        {monster_20200102, Route::monster_20200102},
                                        {monster_20200103, Route::monster_20200103},
                                        {monster_20200201, Route::monster_20200201},
                                        {monster_20200202, Route::monster_20200202},
                                        {monster_20200203, Route::monster_20200203},
                                        {monster_20200204, Route::monster_20200204},
                                        {silver, Route::silver},
                                        {gold, Route::gold},
                                        {vipshop, Route::vipshop},
                                        {caravan, Route::caravan},
                                        {vippackage, Route::vippackage},
                                        {gathering, Route::gathering},
                                        {platinum, Route::platinum}};
  List<int> found;
  // Only the exact value 1 counts as open; 0, 2 or a negative number leaves the route out.
  for (auto [open, route] : routes)
    if (open == 1) found.Add(route);
  return found;
}

List<Ref<RewardItemData>> JDLordLevel::GetRewards() const {
  return ReadPairs<RewardItemData>(this, "reward_code_%", "reward_value_%", 5);
}

List<Ref<Abilities>> JDMastery::GetAbilities() const { return AllAbilities(this, 3); }

List<int> JDMastery::GetPre() const { return WithoutZeros({pre_1, pre_2, pre_3}); }

// Zeros stay in, unlike in the lists made by WithoutZeros, so the position tells the level: index
// 2 is always level_value_3.
List<float> JDPSkill::GetLevelValue() const {
  return {level_value_1, level_value_2, level_value_3, level_value_4, level_value_5};
}

List<Ref<ItemData>> JDPackage::GetItems() const {
  return ReadPairs<ItemData>(this, "item_code_%", "item_amount_%", 12);
}

List<int> JDShrine::GetAttack() const {
  return WithoutZeros({attack_1, attack_2, attack_3, attack_4, attack_5});
}

// Grades 3, 4 and 5 map to ability slots 1, 2 and 3. Any other grade gives a blank ability, not
// null, so AbilityPerEnchantLevel can write a value to it without a check.
Ref<Abilities> JDSkin::GetAbility(int grade) const {
  return grade < 3 || grade > 5 ? Make<Abilities>() : NthAbility(this, grade - 2);
}

List<Ref<Abilities>> JDSkin::GetNormal(int grade) const {
  return AbilityPerEnchantLevel(this, grade, "normal_enchant_%");
}

List<Ref<Abilities>> JDSkin::GetLegendary(int grade) const {
  return AbilityPerEnchantLevel(this, grade, "legendary_enchant_%");
}

List<Ref<Abilities>> JDSkin::GetMythic(int grade) const {
  return AbilityPerEnchantLevel(this, grade, "mythic_enchant_%");
}

// Promotion costs have columns of their own, apart from the need columns that the inherited
// GetNeed reads.
List<Ref<NeedResourceData>> JDTroops::GetNeedPromote() const {
  return ReadPairs<NeedResourceData>(this, "promote_code_%", "promote_value_%", 5);
}

}  // namespace ostravel
