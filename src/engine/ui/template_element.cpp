#include "engine/ui/template_element.h"

#include <charconv>
#include <cstring>
#include <set>

#include "engine/draw/text.h"
#include "engine/ui/attributes.h"
#include "engine/ui/template_tags.h"
#include "engine/ui/theme.h"

namespace engine {
namespace {

bool IsLink(const Type& type) {
  return type.kind == Kind::kLink || (type.kind == Kind::kList && type.item->kind == Kind::kLink);
}

// Sets a plain field from an attribute. Null for fields without a text form.
TagWork FieldSetterIfPlainType(const Field& field, Attributes& a) {
  std::string_view name = field.name;
  auto fill = [&field]<class T>(T value) -> TagWork {
    return [&field, value](Node*, Component* c) {
      *static_cast<T*>(field.In(dynamic_cast<void*>(c))) = value;
    };
  };
  switch (field.type->kind) {
    case Kind::kBool:
      return fill(a.Flag(name));
    case Kind::kInt:
      return fill(int32_t(a.Whole(name)));
    case Kind::kUInt:
      return fill(uint32_t(a.Whole(name)));
    case Kind::kLong:
      return fill(a.Whole(name));
    case Kind::kFloat:
      return fill(a.Number(name));
    case Kind::kDouble:
      return fill(double(a.Number(name)));
    case Kind::kText:
      return fill(a.Value(name));
    case Kind::kVec2:
      return fill(a.Pair(name));
    case Kind::kVec3:
      return fill(Vec3{a.Pair(name)});
    case Kind::kColor:
      return fill(a.Colour(name));
    default:
      return nullptr;
  }
}

// The optional fields of each class, as OPTIONAL writes them: " none, other,".
std::map<std::string_view, std::string_view>& OptionalFields() {
  static std::map<std::string_view, std::string_view> fields;
  return fields;
}

// Converts a template's text to elements, with the looks of the theme.
class Preparer {
 public:
  Preparer(List<std::string>& problems, List<UnboundName>& loose)
      : problems_(problems), loose_(loose) {}

  Element PrepareRoot(pugi::xml_node xml) {
    Scope scope{nullptr, "dark", true, {}, nullptr};
    return Prepare(xml, scope);
  }

 private:
  // The surroundings of a tag: a template, or the parts of a look.
  struct Scope {
    Attributes* of_look;    // values for {braces}
    std::string ground;     // background of the texts
    bool open_ground;       // the background isn't defined in this template
    pugi::xml_node inside;  // tags that replace <Content/>
    const Scope* outer;     // surroundings of those tags
  };
  struct Level {
    const Class* type;
    std::set<const Field*> bound;
  };

  void AddProblem(pugi::xml_node xml, const std::string& text) {
    std::string name = xml.attribute("name").value();
    problems_.push_back("<" + std::string(xml.name()) +
                        (name.empty() ? "" : " name=\"" + name + "\"") + ">: " + text);
  }

  static std::string FillPlaceholders(std::string_view text, Attributes* values) {
    std::string filled;
    while (values) {
      size_t open = text.find('{'), close = text.find('}', open);
      if (close == std::string_view::npos) break;
      filled += text.substr(0, open);
      filled += values->Value(text.substr(open + 1, close - open - 1));
      text.remove_prefix(close + 1);
    }
    return filled += text;
  }

  // Whether a part of a look is needed: if="text label" requires one of these attributes.
  static bool MeetsAttributeConditions(pugi::xml_node part, Attributes& values) {
    auto given = [&](const char* condition) {
      bool any = false;
      for (const std::string& word : SplitWords(part.attribute(condition).value()))
        any = !values.Value(word).empty() || any;
      return any;
    };
    return (!part.attribute("if") || given("if")) &&
           (!part.attribute("unless") || !given("unless"));
  }

  Attributes Read(pugi::xml_node xml, const Scope& scope, const theme::Look*& look) {
    Attributes a;
    for (pugi::xml_attribute x : xml.attributes()) {
      std::string_view name = x.name();
      if (scope.of_look && (name == "if" || name == "unless")) continue;
      std::string value = FillPlaceholders(x.value(), scope.of_look);
      if (!value.empty() || !scope.of_look) a.all.push_back({x.name(), value});
    }
    std::string wanted = a.Value("look");
    look = theme::Find(xml.name(), wanted);
    if (!look && !wanted.empty()) AddProblem(xml, "no look \"" + wanted + "\"");
    if (!look) return a;
    Attributes given = a;
    for (auto& [name, value] : look->attributes) given.Default(name, value);
    for (auto& [name, value] : look->attributes)
      if (!a.Has(name)) {
        std::string filled = FillPlaceholders(value, &given);
        if (!filled.empty()) a.all.push_back({name, filled, false, true});
      }
    for (auto& one : given.all)
      if (one.used) a.Find(one.name);
    return a;
  }

  void PrepareChildren(pugi::xml_node xml, const Scope& scope, Element& into) {
    for (pugi::xml_node child : xml.children()) {
      if (child.type() != pugi::node_element) {
        AddProblem(xml, "words belong into text=\"...\"");
      } else if (!scope.of_look) {
        into.children.push_back(Prepare(child, scope));
      } else if (std::string_view(child.name()) == "Content") {
        Scope inner = *scope.outer;
        inner.ground = scope.ground;
        inner.open_ground = scope.open_ground;
        PrepareChildren(scope.inside, inner, into);
      } else if (MeetsAttributeConditions(child, *scope.of_look)) {
        into.children.push_back(Prepare(child, scope));
      }
    }
  }

  const Class* ComponentNamed(pugi::xml_node xml, std::string_view tag) {
    if (tag == "Node" || tag == "Template") return nullptr;
    const Class* type = Class::FindByName(tag);
    if (type && type->make_component) return type;
    AddProblem(xml, "unknown tag");
    return nullptr;
  }

  // "btnTab[2]" is the third element of a list; without a number, it is appended.
  void BindToField(pugi::xml_node xml, std::string_view name, Element& e) {
    if (size_t open = name.find('['); open != std::string_view::npos && name.ends_with(']')) {
      std::from_chars(name.data() + open + 1, name.data() + name.size(), e.index);
      if (e.index < 0 || e.index > 999) return AddProblem(xml, "the number in its name");
      name = name.substr(0, open);
    }
    for (int up = 1; !name.empty() && up <= int(levels_.size()); up++) {
      Level& level = levels_[levels_.size() - size_t(up)];
      const Field* field = level.type ? level.type->Find(name) : nullptr;
      if (!field || !IsLink(*field->type)) continue;
      if (field->type->kind == Kind::kLink && !level.bound.insert(field).second)
        AddProblem(xml, "a second child of this name");
      level.bound.insert(field);
      e.field = field;
      e.up = up;
      return;
    }
    UnboundName loose{std::string(name), {}};
    for (const Level& level : levels_)
      if (level.type) loose.around.push_back(level.type);
    if (!name.empty()) loose_.push_back(std::move(loose));
  }

  static bool IsOptional(const Class* type, std::string_view field) {
    std::string entry = " " + std::string(field) + ",";
    for (; type; type = type->base())
      if (auto it = OptionalFields().find(type->name); it != OptionalFields().end())
        if (it->second.find(entry) != std::string::npos) return true;
    return false;
  }

  void AddMissingChildProblems(pugi::xml_node xml, const std::string& allowed_missing) {
    const Level& level = levels_.back();
    if (!level.type || level.type->full.starts_with("engine::")) return;
    for (const Field* field : level.type->AllFields())
      if (IsLink(*field->type) && !level.bound.count(field) &&
          !IsOptional(level.type, field->name) &&
          (" " + allowed_missing + " ").find(" " + std::string(field->name) + " ") ==
              std::string::npos)
        AddProblem(xml, "no child for " + std::string(field->name));
  }

  Element Prepare(pugi::xml_node xml, const Scope& scope) {
    const theme::Look* look;
    Attributes a = Read(xml, scope, look);
    const bool open_ground = scope.open_ground && !a.Has("ground");
    a.ground = a.Value("ground", scope.ground);
    std::string tag = a.Value("is", xml.name()), absent = a.Value("absent");

    Element e;
    e.type = a.type = ComponentNamed(xml, tag);
    if (tag == "Template") e.of = a.Value("of");
    e.name = a.Value("name", e.of);
    e.active = a.Flag("active", true);
    e.ground = scope.ground;
    e.is_open = open_ground && e.type == &ClassOf<Text>() &&
                theme::Colour(a.Value("color", "text"), "parchment") !=
                    theme::Colour(a.Value("color", "text"), "dark");
    e.repeat = int(std::clamp<int64_t>(a.Whole("repeat", 1), 0, 1000));
    // Parts of a look are bound by field="face", and have no name in paths.
    BindToField(xml, a.Value("field", e.name), e);
    const Class* around = levels_.empty() ? nullptr : levels_.back().type;
    ReadTag(a, around, levels_.empty(), !e.of.empty(), e.work);

    levels_.push_back({e.type, {}});
    if (levels_.size() > 100) throw std::runtime_error("a look that contains itself");
    Scope inner = scope;
    inner.ground = a.ground;
    inner.open_ground = open_ground;
    auto is_content = [](pugi::xml_node part) { return !std::strcmp(part.name(), "Content"); };
    if (look && look->parts)
      PrepareChildren(look->parts, {&a, a.ground, open_ground, xml, &scope}, e);
    if (!look || !look->parts.find_node(is_content)) PrepareChildren(xml, inner, e);
    AddMissingChildProblems(xml, absent);
    levels_.pop_back();

    for (size_t i = 0; i < a.all.size(); i++) {
      if (a.all[i].used) continue;
      const Field* field = e.type ? e.type->Find(a.all[i].name) : nullptr;
      TagWork fill = field ? FieldSetterIfPlainType(*field, a) : nullptr;
      if (fill)
        e.work.push_back(fill);
      else if (!a.all[i].of_look)
        AddProblem(xml, "unknown attribute " + a.all[i].name);
    }
    for (const std::string& problem : a.problems) AddProblem(xml, problem);
    return e;
  }

  List<std::string>& problems_;
  List<UnboundName>& loose_;
  std::vector<Level> levels_;
};

}  // namespace

Element PrepareElement(pugi::xml_node xml, List<std::string>& problems, List<UnboundName>& loose) {
  return Preparer(problems, loose).PrepareRoot(xml);
}

bool MarkOptional(const char* type, const char* fields) {
  OptionalFields()[type] = fields;
  return true;
}

}  // namespace engine
