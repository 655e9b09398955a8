// Looks through all templates for what a player would miss: unknown tags and looks, fields without
// a child, children whose field isn't in FIELDS, pictures and texts that don't exist, colours that
// can't be read, and windows behind which the city isn't at rest.
//
//   template_check [folder of the project] [part of a template's path]
#include <cstdio>
#include <regex>
#include <set>
#include <sstream>

#include "engine/assets/bundle.h"
#include "engine/ui/template_element.h"
#include "readable.h"

using namespace engine;

namespace {

// The files that the build has packed; nothing before its first run.
List<Ref<Files>> Packed(const std::string& out) {
  List<Ref<Files>> all;
  auto folder = Files::Folder(out);
  Json::Parse(folder->Bytes("info_1758")).Each([&](const std::string&, const Json& bundle) {
    std::string file = bundle["name"].Str() + "_" + bundle["version"].Str();
    if (auto files = Files::Bundle(out + "/" + file, uint32_t(bundle["crc"].ULong())))
      all.Add(files);
  });
  return all;
}

// The members that hold an object, a component or a list of them, by class, as the headers say.
std::set<std::string> Members(const std::string& project) {
  std::set<std::string> members;
  auto sources = Files::Folder(project + "/src");
  for (const std::string& path : sources->Paths()) {
    if (!path.ends_with(".h")) continue;
    std::istringstream lines(sources->Bytes(path));
    std::string line, type;
    while (std::getline(lines, line)) {
      if (line.starts_with("class ") || line.starts_with("struct ")) {
        const size_t from = line.find(' ') + 1;
        type = line.substr(from, line.find_first_of(" ;{", from) - from);
      }
      if (!line.starts_with("  Ptr<") && !line.starts_with("  List<Ptr<")) continue;
      for (std::string more; line.find(';') == line.npos && std::getline(lines, more);)
        line += more;
      line.resize(line.find(';'));
      if (line.find('(') != line.npos) continue;  // a method
      std::istringstream names(line.substr(line.rfind('>') + 1));
      for (std::string name; std::getline(names >> std::ws, name, ',');)
        members.insert(type + " " + name);
    }
  }
  return members;
}

// The background tag of a full-screen window that lacks the attribute `covers`: the city behind it
// would still be drawn.
std::string OpenGround(const std::string& xml) {
  static const std::regex ground(
      R"(<(Image|Node) .*(sprite="bg_(backdrop|dark)|color="#[0-9a-f]{6}"))");
  std::istringstream tags(xml);
  for (std::string tag; std::getline(tags, tag, '>');) {
    auto has = [&](const char* word) { return tag.find(word) != tag.npos; };
    if (has("at=\"fill\"") && has("touch=\"true\"") && std::regex_search(tag, ground) &&
        !has("covers=") && !has("alpha="))
      return tag.substr(tag.find('<'));
  }
  return "";
}

}  // namespace

int main(int argc, char** argv) {
  const std::string project = argc > 1 ? argv[1] : ".", part = argc > 2 ? argv[2] : "";
  auto assets = Files::Folder(project + "/assets");
  texts::Add(assets);
  std::map<std::string, Ref<Sprite>, std::less<>> sprites;
  for (auto& bundle : Packed(project + "/out/bundles")) {
    texts::Add(bundle);
    for (auto& sprite : bundle->Sprites()) sprites[sprite->name] = sprite;
  }
  if (sprites.empty()) std::puts("The assets are not built: pictures are taken as given.");

  std::map<std::string, Ref<Template>> templates;
  for (const std::string& path : assets->Paths())
    if (path.starts_with("templates/") && path.ends_with(".xml")) {
      auto one = assets->ReadTemplate(path);
      if (!templates.emplace(Template::Key(one->name), one).second)
        std::printf("%s: another template has this name\n", path.c_str());
    }
  theme::Load(assets->Bytes("theme.xml"), "theme.xml");
  const auto picture = Make<Sprite>();
  picture->size = {100, 100};
  Library library;
  library.sprite = [&](std::string_view name) {
    name = name.substr(name.rfind('/') + 1);
    const auto it = sprites.find(name);
    return it != sprites.end() ? it->second : sprites.empty() ? picture : Ref<Sprite>();
  };
  const uint8_t pixel[4] = {};
  const auto figure =
      FigureData::Load("any", Json::Parse(R"({"parts": []})"), {Texture::FromPixels(1, 1, pixel)});
  library.figure = [&](std::string_view) { return figure; };
  library.named = [&](std::string_view name) {
    auto it = templates.find(Template::Key(name));
    return it == templates.end() ? Ref<Template>() : it->second;
  };
  library.text = [](std::string_view key) {
    const std::string* text = texts::Find(key);
    return text ? *text : "";
  };
  SetLibrary(library);

  const auto members = Members(project);
  int problems = 0, checked = 0;
  for (auto& [key, one] : templates) {
    if (one->File().find(part) == std::string::npos) continue;
    checked++;
    for (const std::string& problem : one->Check()) {
      std::printf("%s: %s\n", one->File().c_str(), problem.c_str());
      problems++;
    }
    if (const std::string tag = OpenGround(assets->Bytes(one->File())); !tag.empty()) {
      std::printf("%s: covers= is missing in %s>\n", one->File().c_str(), tag.c_str());
      problems++;
    }
    for (const UnboundName& child : UnboundNames(*one))
      for (const Class* around : child.around)
        if (members.count(std::string(around->name) + " " + child.name)) {
          std::printf("%s: %s is missing in FIELDS(%s, ...)\n", one->File().c_str(),
                      child.name.c_str(), std::string(around->name).c_str());
          problems++;
        }
    if (sprites.empty()) continue;
    const Color ground = readable::GroundOf(assets->Bytes(one->File()), sprites);
    for (const std::string& problem : readable::Faults(*one, ground)) {
      std::printf("%s: %s\n", one->File().c_str(), problem.c_str());
      problems++;
    }
  }
  std::printf("%d templates, %d problems\n", checked, problems);
  SetLibrary({});
  return problems > 0;
}
