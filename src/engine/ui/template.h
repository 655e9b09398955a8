// Creates windows and rows from template files: a tree of widgets in XML, with looks from the
// shared theme, and names that are fields of a component.
//
//   <PopupTerms look="dialog" title="@terms">
//     <Column gap="24">
//       <Button name="btnGameStart" look="primary" text="@start"/>
//     </Column>
//   </PopupTerms>
//
// The root tag is the class; the file's name is the template's. A child is bound to the field
// with its name in the nearest component above that has one; `name="btnTab[2]"` fills a list. Other
// attributes of a component set its plain fields. `absent="btnHelp"` on the root lists fields that
// this template leaves empty on purpose.
#pragma once

#include <optional>

#include "engine/core/node.h"

namespace engine {

struct Template : Record {
  struct NotMapped {};
  std::string name;  // name by which code requests it: "PopupTerms"
  struct Body;
  std::shared_ptr<Body> body;

  // The common key of popup_terms.xml and PopupTerms.
  static std::string Key(std::string_view name);
  static Ref<Template> Parse(std::string name, std::string_view xml, std::string_view file);
  // Creates the object and wakes all its components. Throws if the template is invalid.
  Node* Make(Node* parent) const;
  const std::string& File() const;
  // All errors of the template: unknown tags, looks and attributes, missing sprites and texts,
  // fields without a child. For template_check.
  List<std::string> Check() const;
};

namespace theme {
// replaces an earlier look with the same name
void Load(std::string_view xml, std::string_view file);
// "#ffe08a", or a name from the theme: "gold", or one that depends on the background ("soft",
// "good", "bad").
std::optional<Color> Colour(std::string_view name, std::string_view ground = "dark");
}  // namespace theme

// Access to the game's assets for templates and widgets.
struct Library {
  std::function<Ref<struct Sprite>(std::string_view)> sprite;
  std::function<Ref<struct FigureData>(std::string_view)> figure;
  std::function<Ref<struct Clip>(std::string_view)> clip;
  std::function<Ref<struct Sound>(std::string_view)> sound = {};
  std::function<Ref<Template>(std::string_view)> named;
  std::function<std::string(std::string_view)> text;  // text for "@key"
};
void SetLibrary(Library library);
const Library& CurrentLibrary();

// Updates the "@key" texts after a change of language, except those that code has replaced.
void RetranslateUnreplacedTexts();

// Fields that may be empty in any template: OPTIONAL(ListView, none)
#define OPTIONAL(T, ...)                                                     \
  namespace {                                                                \
  const bool optional##T = ::engine::MarkOptional(#T, " " #__VA_ARGS__ ","); \
  }
bool MarkOptional(const char* type, const char* fields);

// Defines the attributes of a tag, for its class and all subclasses. The reader is called once and
// returns the work to do for each new object. The game's own classes only need FIELDS.
using TagWork = std::function<void(Node* node, Component* component)>;
using TagSetupReader = std::function<TagWork(class Attributes& attributes)>;

}  // namespace engine
