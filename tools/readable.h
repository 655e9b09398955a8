// Checks whether players can read the texts of a template: compares their colours with the pictures
// behind them, as the template defines both. Colours that code changes are checked in tests, when
// they are drawn (tests/harness/legible.h).
#pragma once

#include <map>
#include <pugixml.hpp>

#include "engine/assets/bundle.h"
#include "engine/draw/canvas.h"
#include "engine/ui/layout.h"
#include "engine/ui/widgets.h"
#include "harness/ground.h"

namespace readable {

using namespace engine;

using Sprites = std::map<std::string, Ref<Sprite>, std::less<>>;

// The background of a template that has none itself.
inline Color GroundOf(std::string_view template_xml, const Sprites& sprites) {
  pugi::xml_document xml;
  xml.load_buffer(template_xml.data(), template_xml.size());
  const std::string ground = xml.document_element().attribute("ground").value();
  const bool bright = !ground.empty() && ground != "dark" && ground != "picture";
  const auto it = sprites.find(bright ? "bg_dialog" : "bg_window");
  return it == sprites.end() ? Color{} : harness::Middle(*it->second);
}

inline List<std::string> Faults(const Template& one, const Color& ground) {
  Ptr<Node> holder = Node::Create("readable");
  holder->SetActive(false);
  holder->SetSize({1920, 1080});
  Node* made = one.Make(holder.get());
  made->WalkHereAndBelow(true, [](Node* n) {  // what a container will give them
    if (const auto* item = n->Get<LayoutItem>(); item && item->preferred != Vec2())
      n->SetSize(item->preferred);
    return true;
  });
  List<std::string> found;
  for (const auto& text : made->AllHereOrBelow<Text>()) {
    const std::string fault =
        harness::Illegible(*text, text->color(), harness::Behind(text->node(), ground));
    if (text->color().a >= 0.1f && !fault.empty())
      found.Add(text->node()->name + " \"" + text->text() + "\"" + fault);
  }
  holder->DestroyNow();
  return found;
}

}  // namespace readable
