// The attributes of a tag, read once when its template is prepared. An attribute that nobody reads
// is an error in the template.
#pragma once

#include <initializer_list>
#include <optional>

#include "engine/core/node.h"

namespace engine {

std::vector<std::string> SplitWords(std::string_view text);

class Attributes {
 public:
  struct One {
    std::string name, value;
    bool used = false;
    bool of_look = false;  // from the theme, which may have more attributes than a tag needs
  };
  std::vector<One> all;
  std::string ground;           // the background, on which the meaning of colour names depends
  const Class* type = nullptr;  // class of the tag's component
  std::vector<std::string> problems;

  const std::string* Find(std::string_view name);  // marks the attribute as read
  bool Has(std::string_view name) const;
  void Default(std::string_view name, std::string_view value);  // used if the template has no value

  std::string Value(std::string_view name, std::string_view otherwise = "");
  std::vector<std::string> Words(std::string_view name);
  float Number(std::string_view name, float otherwise = 0);
  int64_t Whole(std::string_view name, int64_t otherwise = 0);
  bool Flag(std::string_view name, bool otherwise = false);
  Vec2 Pair(std::string_view name, Vec2 otherwise = {});  // "10 20", or "10" for both
  Edges Sides(std::string_view name);  // "all", "vertical horizontal", "top right bottom left"
  Color Colour(std::string_view name, Color otherwise = {});  // "#ffe08a", "gold"
  template <class E>
  E Choice(std::string_view name, std::initializer_list<std::pair<std::string_view, E>> choices,
           E otherwise) {
    const std::string* value = Find(name);
    if (!value) return otherwise;
    for (auto& [word, choice] : choices)
      if (word == *value) return choice;
    problems.push_back(std::string(name) + "=\"" + *value + "\" is not a choice");
    return otherwise;
  }

 private:
  std::vector<float> Numbers(std::string_view name);
};

}  // namespace engine
