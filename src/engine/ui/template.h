// Screens and rows from template files: a tree of widgets in XML, with looks from the shared theme,
// and names that are the fields of the component they belong to.
//
//   <PopupTerms look="dialog" title="@terms">
//     <Column gap="24">
//       <Button name="btnGameStart" look="primary" text="@start"/>
//     </Column>
//   </PopupTerms>
//
// The root tag is the class; the file names the template. A child named like a field of the nearest
// component above it that has such a field is bound to it; `name="btnTab[2]"` fills a list. Other
// attributes of a component fill its plain fields. `absent="btnHelp"` on the root names the fields
// that this template leaves empty on purpose.
#pragma once

#include <optional>

#include "engine/core/node.h"

namespace engine {

struct Template : Record {
  struct NotMapped {};
  std::string name;  // by which the client asks for the template: "PopupTerms"
  struct Body;
  std::shared_ptr<Body> body;

  // The file popup_terms.xml is asked for as PopupTerms: both have the same key.
  static std::string Key(std::string_view name);
  static Ref<Template> Parse(std::string name, std::string_view xml, std::string_view file);
  // The object, with all its components awake. Throws when the template is broken.
  Node* Make(Node* parent) const;
  const std::string& File() const;
  // What is wrong with the template: unknown tags, looks and attributes, missing sprites and texts,
  // fields without a child. For template_check.
  List<std::string> Check() const;
};

namespace theme {
void Load(std::string_view xml, std::string_view file);  // a later look replaces its namesake
// "#ffe08a", or a name of the theme: "gold", and what the ground settles ("soft", "good", "bad").
std::optional<Color> Colour(std::string_view name, std::string_view ground = "dark");
}  // namespace theme

// What templates and widgets ask of the game's assets.
struct Library {
  std::function<Ref<struct Sprite>(std::string_view)> sprite;
  std::function<Ref<struct FigureData>(std::string_view)> figure;
  std::function<Ref<struct Clip>(std::string_view)> clip;
  std::function<Ref<struct Sound>(std::string_view)> sound = {};
  std::function<Ref<Template>(std::string_view)> named;
  std::function<std::string(std::string_view)> text;  // of "@key"
};
void SetLibrary(Library library);
const Library& GetLibrary();

// Shows the "@key" texts again, but for those that code has replaced: after a change of language.
void RefreshTexts();

// Fields that any template may leave without a child: OPTIONAL(ListView, none)
#define OPTIONAL(T, ...)                                                     \
  namespace {                                                                \
  const bool optional##T = ::engine::MarkOptional(#T, " " #__VA_ARGS__ ","); \
  }
bool MarkOptional(const char* type, const char* fields);

// What the loader knows of a tag's attributes, by the tag's class (and all classes below that). The
// maker reads the attributes once, and the work that it returns is done to each new object. The
// game's own classes need nothing but FIELDS.
using TagWork = std::function<void(Node* node, Component* component)>;
using TagMaker = std::function<TagWork(class Attributes& attributes)>;

}  // namespace engine
