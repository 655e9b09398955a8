#include "engine/ui/theme.h"

#include <charconv>
#include <map>
#include <memory>

#include "engine/core/log.h"

namespace engine::theme {
namespace {

using Colours = std::map<std::string, Color, std::less<>>;

struct Theme {
  std::vector<std::unique_ptr<pugi::xml_document>> files;
  std::map<std::string, pugi::xml_node, std::less<>> written;  // "Button green"
  std::map<std::string, Look, std::less<>> merged;
  // colours by background; "" for the general ones
  std::map<std::string, Colours, std::less<>> grounds;
  std::map<std::string, float, std::less<>> outlines;
};

Theme& CurrentTheme() {
  static Theme theme;
  return theme;
}

std::optional<Color> ParseHex(std::string_view text) {
  if (text.size() != 7 && text.size() != 9) return std::nullopt;
  uint32_t value = 0;
  auto [end, error] = std::from_chars(text.data() + 1, text.data() + text.size(), value, 16);
  if (text[0] != '#' || error != std::errc() || end != text.data() + text.size())
    return std::nullopt;
  if (text.size() == 7) return Color::Rgb(value);
  return Color::Rgb(value >> 8, float(value & 255) / 255);
}

std::string Key(std::string_view tag, std::string_view look) {
  return std::string(tag) + " " + std::string(look);
}

void MergeLook(std::string_view tag, std::string_view name, Look& into, int depth) {
  const auto& written = CurrentTheme().written;
  auto it = written.find(Key(tag, name));
  if (it == written.end()) it = written.find(Key("Node", name));
  if (it == written.end()) {
    log::Warning("theme: no look \"" + std::string(name) + "\" to stand on");
    return;
  }
  for (pugi::xml_attribute a : it->second.attributes()) {
    std::string_view key = a.name();
    if (key == "look" || key == "base") continue;
    bool known = false;
    for (auto& [other, value] : into.attributes) known = known || other == key;
    if (!known) into.attributes.emplace_back(key, a.value());
  }
  if (!into.parts && it->second.first_child()) into.parts = it->second;
  if (auto base = it->second.attribute("base"); base && depth < 10)
    MergeLook(tag, base.value(), into, depth + 1);
}

}  // namespace

void Load(std::string_view xml, std::string_view file) {
  auto document = std::make_unique<pugi::xml_document>();
  auto result = document->load_buffer(xml.data(), xml.size());
  if (!result) {
    log::Error(std::string(file) + ": " + result.description());
    return;
  }
  Theme& theme = CurrentTheme();
  for (pugi::xml_node node : document->child("theme").children()) {
    std::string_view tag = node.name();
    if (tag == "colors" || tag == "ground") {
      std::string ground = node.attribute("name").value();
      for (pugi::xml_attribute a : node.attributes())
        if (auto color = ParseHex(a.value())) theme.grounds[ground][a.name()] = *color;
      if (auto outline = node.attribute("outline")) theme.outlines[ground] = outline.as_float();
    } else {
      theme.written[Key(tag, node.attribute("look").value())] = node;
    }
  }
  theme.merged.clear();
  theme.files.push_back(std::move(document));
}

int Edition() { return int(CurrentTheme().files.size()); }

std::optional<Color> Colour(std::string_view name, std::string_view ground) {
  if (name.starts_with('#')) return ParseHex(name);
  for (std::string_view from : {ground, std::string_view()})
    if (auto colours = CurrentTheme().grounds.find(from); colours != CurrentTheme().grounds.end())
      if (auto it = colours->second.find(name); it != colours->second.end()) return it->second;
  return std::nullopt;
}

float OutlineWidth(std::string_view ground) {
  auto it = CurrentTheme().outlines.find(ground);
  return it == CurrentTheme().outlines.end() ? 0 : it->second;
}

const Look* Find(std::string_view tag, std::string_view look) {
  Theme& theme = CurrentTheme();
  std::string key = Key(tag, look);
  if (auto it = theme.merged.find(key); it != theme.merged.end()) return &it->second;
  if (!theme.written.count(key) && (look.empty() || !theme.written.count(Key("Node", look))))
    return nullptr;
  Look& merged = theme.merged[key];
  MergeLook(tag, look, merged, 0);
  return &merged;
}

}  // namespace engine::theme
