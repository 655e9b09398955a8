// Draws one screen, window or row as a picture in half a second, even if its class doesn't exist
// yet. Lists get sample rows, and texts that code will set show the name of their field.
//
//   preview PopupTerms [--map] [--language ar] [--size 2400x1080] [--from FOLDER] [--to FILE]
#include <algorithm>
#include <cctype>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <pugixml.hpp>
#include <sstream>

#include "engine/assets/bundle.h"
#include "engine/core/loop.h"
#include "engine/draw/canvas.h"
#include "engine/draw/screen.h"
#include "engine/ui/widgets.h"

using namespace engine;

namespace {

struct Options {
  std::string name, language = "en", from, to;
  int width = 1920, height = 1080;
  bool map = false;
};

constexpr const char* kUsage =
    "preview PopupTerms   a template of assets/templates\n"
    "--map                over the map, not the city\n"
    "--language ar        en, ko, de, ar, ...\n"
    "--size 2400x1080     of the screen\n"
    "--from FOLDER        with the templates of this folder too\n"
    "--to FILE            the picture; else preview.png among the temporary files\n";

bool Read(int argc, char** argv, Options& o) {
  for (int i = 1; i < argc; i++) {
    const std::string word = argv[i];
    if (word == "--map") {
      o.map = true;
    } else if (!word.starts_with("-")) {
      o.name = word;
    } else if (++i == argc) {
      return false;
    } else if (word == "--size") {
      if (std::sscanf(argv[i], "%dx%d", &o.width, &o.height) != 2) return false;
    } else if (word == "--language") {
      o.language = argv[i];
    } else if (word == "--from") {
      o.from = argv[i];
    } else if (word == "--to") {
      o.to = argv[i];
    } else {
      return false;
    }
  }
  return !o.name.empty() && o.width >= 640 && o.height >= 360;
}

// The project's current templates, texts and looks, and the pictures of the last build.
class Assets {
 public:
  explicit Assets(const std::string& project) {
    auto own = Files::Folder(project + "/assets");
    AddTemplates(*own);
    theme::Load(Edited(own->Bytes("theme.xml"), "/theme/*//*", Plain), "theme.xml");
    const std::string out = project + "/out/";
    Font::AddFolder(out + "builtin/fonts");
    auto bundles = Files::Folder(out + "bundles");
    Json::Parse(bundles->Bytes("info_1758")).Each([&](const std::string&, const Json& one) {
      const std::string file = one["name"].Str() + "_" + one["version"].Str();
      auto files = Files::Bundle(out + "bundles/" + file, uint32_t(one["crc"].ULong()));
      if (!files) return;
      texts::Add(files);
      for (auto& sprite : files->Sprites()) sprites_[sprite->name] = sprite;
      for (const std::string& path : files->Paths())
        if (path.starts_with("figures/") && path.ends_with(".json"))
          figures_[Template::Key(Stem(path))] = {files, path};
    });
    texts::Add(own);
    SetLibrary({.sprite = [this](std::string_view name) { return sprites_.Get(Last(name)); },
                .figure = [this](std::string_view name) { return Figure(name); },
                .clip = nullptr,
                .named = [this](std::string_view name) { return Named(name); },
                .text =
                    [](std::string_view key) {
                      const std::string* text = texts::Find(key);
                      return text ? *text : "";
                    }});
  }
  ~Assets() { SetLibrary({}); }

  void AddTemplates(Files& files) {
    for (const std::string& path : files.Paths())
      if (path.ends_with(".xml") && (path.starts_with("templates/") || !files.Has("theme.xml")))
        xml_[Template::Key(Stem(path))] = files.Bytes(path);
  }
  bool built() const { return !sprites_.empty(); }

  Ref<Template> Named(std::string_view name) {
    const std::string key = Template::Key(name);
    auto text = xml_.find(key);
    if (text == xml_.end()) return nullptr;
    Ref<Template>& made = templates_[key];
    if (!made) made = Template::Parse(std::string(name), Filled(text->second), key + ".xml");
    return made;
  }

 private:
  static std::string Last(std::string_view path) {
    return std::string(path.substr(path.rfind('/') + 1));
  }
  static std::string Stem(const std::string& path) {
    return std::filesystem::path(path).stem().string();
  }

  Ref<FigureData> Figure(std::string_view name) {
    auto it = figures_.find(Template::Key(Last(name)));
    return it == figures_.end() ? nullptr : it->second.first->ReadFigure(it->second.second);
  }

  // Replaces the tag of a class that may not exist yet by a plain node, and removes the attributes
  // that would set its fields.
  static void Plain(pugi::xml_node tag) {
    const std::string name = tag.name();
    if (name == "Node" || name == "Template" || tag.attribute("is") || Class::FindByName(name))
      return;
    tag.append_attribute("is") = "Node";
    std::vector<pugi::xml_attribute> fields;
    for (pugi::xml_attribute one : tag.attributes())
      if (std::any_of(one.name(), one.name() + std::strlen(one.name()), ::isupper))
        fields.push_back(one);
    for (auto& one : fields) tag.remove_attribute(one);
  }

  // An empty object with the name of a template is where code puts rows.
  void Fill(pugi::xml_node row) const {
    const std::string name = row.attribute("name").value(), around = row.parent().name();
    if (row.first_child() || !xml_.count(Template::Key(name))) return;
    const bool scrolls = row.select_node("ancestor::Scroll");
    row.set_name("Template");
    row.append_attribute("of") = name.c_str();
    row.append_attribute("repeat") = !scrolls ? 4 : around == "Grid" ? 28 : 8;
  }

  std::string Filled(const std::string& text) const {
    auto fill = [this](pugi::xml_node row) { Fill(row); };
    return Edited(Edited(text, "//Node[@name]", fill), "//*", Plain);
  }

  static std::string Edited(const std::string& text, const char* tags,
                            const std::function<void(pugi::xml_node)>& edit) {
    pugi::xml_document document;
    if (!document.load_string(text.c_str())) return text;  // the loader says what is wrong
    for (const auto& found : document.select_nodes(tags)) edit(found.node());
    std::ostringstream edited;
    document.save(edited);
    return edited.str();
  }

  std::map<std::string, std::string> xml_;
  std::map<std::string, Ref<Template>> templates_;
  std::map<std::string, std::pair<Ref<Files>, std::string>> figures_;
  Map<Ref<Sprite>> sprites_;
};

// "txtItemName" is "Item name"; amounts and times are as long as they often are.
std::string Sample(std::string_view name) {
  if (name.ends_with("Time")) return "1d 12:34:56";
  for (const char* number : {"Amount", "Count", "Value", "Power", "Price", "Cost"})
    if (name.ends_with(number)) return "12,400";
  if (!name.starts_with("txt")) return "1,240";
  std::string words;
  for (char c : name.substr(3)) {
    if (std::isupper(c) && !words.empty()) words += ' ';
    words += words.empty() ? c : char(std::tolower(c));
  }
  return words;
}

// The middle of the city's or the map's ground, which is cut into a square of pictures.
std::string Ground(const std::string& land, int side) {
  std::string rows;
  for (int i = 0; i < side * side; i++)
    rows += (i % side ? ""
             : i      ? "</Row><Row mirror=\"false\">"
                      : "<Row mirror=\"false\">") +
            ("<Image sprite=\"" + land + "_" + std::to_string(i) + "\"/>");
  return "<Column w=\"9000\" h=\"9000\" align=\"center middle\">" + rows + "</Row></Column>";
}

}  // namespace

int main(int argc, char** argv) {
  Options o;
  if (!Read(argc, argv, o)) {
    std::fputs(kUsage, stderr);
    return 2;
  }
  Assets assets(SOURCE_DIR);
  if (!assets.built()) {
    std::fputs("No pictures yet: node tools/assets/build.js out\n", stderr);
    return 1;
  }
  if (!o.from.empty()) assets.AddTemplates(*Files::Folder(o.from));
  texts::SetLanguageAndRefreshTexts(o.language);
  Font::SetLanguage(o.language);
  if (!Screen::Open({"preview", o.width, o.height, true})) return 1;

  Ptr<Canvas> canvas = Node::Create("Canvas")->Add<Canvas>();
  canvas->FitToScreen();
  auto make = [&](Ref<Template> one) { return one ? one->Make(canvas->node()) : nullptr; };
  make(Template::Parse("ground", o.map ? Ground("world", 4) : Ground("ground", 3), ""));
  Ptr<Node> shown = make(assets.Named(o.name));
  if (!shown) {
    std::fprintf(stderr, "No template %s\n", o.name.c_str());
    return 1;
  }
  for (auto& text : shown->AllHereOrBelow<Text>())
    if (text->text().empty() && !text->node()->HereOrAbove<Input>())
      text->SetText(Sample(text->node()->name));
  for (int i = 0; i < 3; i++) loop::Frame(0.3);
  const std::string file =
      o.to.empty() ? (std::filesystem::temp_directory_path() / "preview.png").string() : o.to;
  if (!Screen::SavePicture(file)) return 1;
  std::puts(file.c_str());
  std::fflush(nullptr);
  std::_Exit(0);  // nothing here is worth the time of clearing up
}
