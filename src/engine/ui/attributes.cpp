#include "engine/ui/attributes.h"

#include <charconv>

#include "engine/ui/theme.h"

namespace engine {

std::vector<std::string> SplitWords(std::string_view text) {
  std::vector<std::string> words;
  for (size_t from = 0, to; from < text.size(); from = to + 1) {
    to = std::min(text.find(' ', from), text.size());
    if (to > from) words.emplace_back(text.substr(from, to - from));
  }
  return words;
}

const std::string* Attributes::Find(std::string_view name) {
  for (One& one : all)
    if (one.name == name) {
      one.used = true;
      return &one.value;
    }
  return nullptr;
}

bool Attributes::Has(std::string_view name) const {
  return std::any_of(all.begin(), all.end(), [&](const One& one) { return one.name == name; });
}

void Attributes::Default(std::string_view name, std::string_view value) {
  if (!Has(name)) all.push_back({std::string(name), std::string(value)});
}

std::string Attributes::Value(std::string_view name, std::string_view otherwise) {
  const std::string* value = Find(name);
  return value ? *value : std::string(otherwise);
}

std::vector<std::string> Attributes::Words(std::string_view name) {
  const std::string* value = Find(name);
  return value ? SplitWords(*value) : std::vector<std::string>();
}

std::vector<float> Attributes::Numbers(std::string_view name) {
  std::vector<float> numbers;
  const std::string* value = Find(name);
  if (!value) return numbers;
  const char *at = value->data(), *end = at + value->size();
  while (at < end) {
    float number = 0;
    auto [next, error] = std::from_chars(at, end, number);
    if (error != std::errc() || (next < end && *next != ' ')) {
      problems.push_back(std::string(name) + "=\"" + *value + "\" is no number");
      return {};
    }
    numbers.push_back(number);
    at = next;
    while (at < end && *at == ' ') at++;
  }
  return numbers;
}

float Attributes::Number(std::string_view name, float otherwise) {
  auto numbers = Numbers(name);
  return numbers.empty() ? otherwise : numbers[0];
}

int64_t Attributes::Whole(std::string_view name, int64_t otherwise) {
  const std::string* value = Find(name);
  if (!value) return otherwise;
  int64_t number = 0;
  auto [end, error] = std::from_chars(value->data(), value->data() + value->size(), number);
  if (error == std::errc() && end == value->data() + value->size()) return number;
  problems.push_back(std::string(name) + "=\"" + *value + "\" is no whole number");
  return otherwise;
}

bool Attributes::Flag(std::string_view name, bool otherwise) {
  return Choice<bool>(name, {{"true", true}, {"false", false}}, otherwise);
}

Vec2 Attributes::Pair(std::string_view name, Vec2 otherwise) {
  auto n = Numbers(name);
  return n.empty() ? otherwise : Vec2{n[0], n.back()};
}

Edges Attributes::Sides(std::string_view name) {
  auto n = Numbers(name);
  if (n.size() == 1) return {n[0], n[0], n[0], n[0]};
  if (n.size() == 2) return {n[0], n[1], n[0], n[1]};
  if (n.size() == 4) return {n[0], n[1], n[2], n[3]};
  if (!n.empty()) problems.push_back(std::string(name) + " takes 1, 2 or 4 numbers");
  return {};
}

Color Attributes::Colour(std::string_view name, Color otherwise) {
  const std::string* value = Find(name);
  if (!value) return otherwise;
  auto color = theme::Colour(*value, ground);
  if (!color) problems.push_back(std::string(name) + "=\"" + *value + "\" is no colour");
  return color.value_or(otherwise);
}

}  // namespace engine
