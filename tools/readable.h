// Whether players can read a text: its colour against the picture that it stands on, also where
// code gives it or its ground another one. 4.5 to 1 is what eyes need. An outline parts letters
// from any ground, but they must shine out of it: they are nearly white, very large, or 3 to 1
// against the ground.
#pragma once

#include <cmath>
#include <map>
#include <pugixml.hpp>
#include <regex>
#include <set>
#include <sstream>

#include "engine/assets/bundle.h"
#include "engine/draw/canvas.h"
#include "engine/draw/text.h"
#include "engine/ui/layout.h"
#include "engine/ui/widgets.h"

namespace readable {

using namespace engine;

constexpr double kEnough = 4.5, kOutlined = 3, kNearlyWhite = 0.7;
constexpr float kVeryLarge = 60;

inline double Light(const Color& color) {
  auto part = [](float share) {
    return share <= 0.04045 ? share / 12.92 : std::pow((share + 0.055) / 1.055, 2.4);
  };
  return 0.2126 * part(color.r) + 0.7152 * part(color.g) + 0.0722 * part(color.b);
}

inline double Contrast(const Color& a, const Color& b) {
  const double one = Light(a) + 0.05, other = Light(b) + 0.05;
  return one > other ? one / other : other / one;
}

inline Color Over(const Color& top, const Color& below) {
  auto mix = [&](float a, float b) { return a * top.a + b * (1 - top.a); };
  return {mix(top.r, below.r), mix(top.g, below.g), mix(top.b, below.b), 1};
}

// The middle of a picture, where texts stand.
inline Color Middle(const Sprite& sprite) {
  static std::map<const Sprite*, Color> known;
  static std::map<const Texture*, std::vector<uint8_t>> atlases;
  auto [it, unknown] = known.try_emplace(&sprite, Color{0, 0, 0, 0});
  if (!unknown || !sprite.texture) return it->second;
  auto [atlas, unread] = atlases.try_emplace(sprite.texture.get());
  if (unread) atlas->second = sprite.texture->Pixels();
  const std::vector<uint8_t>& pixels = atlas->second;
  double sum[4] = {};
  int count = 0;
  for (int y = sprite.y + sprite.h / 3; y < sprite.y + sprite.h - sprite.h / 3; y++)
    for (int x = sprite.x + sprite.w / 3; x < sprite.x + sprite.w - sprite.w / 3; x++, count++) {
      const size_t at = (size_t(y) * size_t(sprite.texture->width) + size_t(x)) * 4;
      if (at + 3 >= pixels.size()) return it->second;
      for (size_t i = 0; i < 3; i++) sum[i] += pixels[at + i] * (pixels[at + 3] / 255.0);
      sum[3] += pixels[at + 3];
    }
  if (sum[3] <= 0) return it->second;
  const double solid = sum[3] / 255;
  return it->second = {float(sum[0] / solid / 255), float(sum[1] / solid / 255),
                       float(sum[2] / solid / 255), float(solid / count)};
}

inline bool Fills(const Node* node) {
  constexpr float kRim = -80;  // for a shadow or a frame
  const Placement& p = node->placement();
  return p.anchor_min == Vec2{} && p.anchor_max == Vec2{1, 1} && p.size.x > kRim && p.size.y > kRim;
}

inline Color Painted(const Node* node) {
  auto* image = node->Get<Image>();
  if (!image) return {0, 0, 0, 0};
  return (image->sprite() ? Middle(*image->sprite()) : Color{}) * image->color();
}

// The same, or what an object without a picture of its own has all over it.
inline Color Covered(const Node* node) {
  for (const Node* child : node->children())
    if (!node->Get<Image>() && child->Get<Image>() && child->active() && Fills(child))
      return Painted(child);
  return Painted(node);
}

// Whether what stands before `node` in their parent lies behind all of it.
inline bool LiesBehind(const Node* before, const Node* node) {
  if (node->parent()->Get<Layout>() || before->Get<Button>()) return false;
  if (Fills(before)) return true;
  auto place = [](const Node* n) {
    Rect at = n->rect();
    at.x += n->position().x, at.y += n->position().y;
    return at;
  };
  constexpr float kHair = 1;
  const Rect all = place(before), mine = place(node);
  return mine.w > 0 && mine.h > 0 && mine.x >= all.x - kHair && mine.y >= all.y - kHair &&
         mine.right() <= all.right() + kHair && mine.top() <= all.top() + kHair;
}

// A mark of what is chosen, which code puts behind one text or another.
inline bool MayMove(const Node* node) {
  auto* image = node->Get<Image>();
  return !node->name.empty() && image && image->sprite() &&
         image->sprite()->name.starts_with("bg_");
}

// The member that an object is bound to: "txtName" of "txtName[1]".
inline std::string FieldOf(const Node* node) { return node->name.substr(0, node->name.find('[')); }

// The class that a text's name belongs to, and those that it stands on.
inline std::vector<std::string> Owners(const Node* node) {
  std::vector<std::string> owners;
  for (; node; node = node->parent())
    for (const Component* c : node->components())
      for (const Class* type = &c->type(); type; type = type->base())
        owners.emplace_back(type->name);
  return owners;
}

// Colours that the code of a class gives its texts, and the grounds that it changes.
class Code {
 public:
  struct Given {
    std::string field, word;
    Color color;
    bool mark;         // of a part of the text
    std::string when;  // "reached" or "!reached", where one condition chooses between two
  };
  explicit Code(const std::string& project) {
    auto sources = Files::Folder(project + "/src");
    for (const std::string& path : sources->Paths())
      if (path.ends_with(".cpp"))
        Read(sources->Bytes(path), sources->Bytes(path.substr(0, path.size() - 3) + "h"));
  }
  std::map<std::string, std::vector<Given>, std::less<>> given;  // by class
  // That it names, each with its condition.
  std::map<std::string, std::map<std::string, std::string>, std::less<>> pictures;
  // That a field of the class may show in place of the template's own, each with its condition.
  struct Ground {
    std::string field, picture, when;
  };
  std::map<std::string, std::vector<Ground>, std::less<>> grounds;

  bool Hides(const Node* node) const {
    const std::string field = FieldOf(node);
    for (const std::string& owner : Owners(node->parent()))
      if (hidden_.count(owner + " " + field)) return true;
    return false;
  }
  // Whether a ground may be there while a text has its colour.
  static bool Together(const std::string& one, const std::string& other) {
    return one != "!" + other && other != "!" + one;
  }

 private:
  void Read(const std::string& source, const std::string& header) {
    static const std::regex constant(
        R"(\b(k[A-Z]\w*|[A-Z]{4,})\s*(?:=|\{)\s*(?:Color::Rgb\()?0x([0-9A-Fa-f]{6})\b)"),
        method(R"(^[\w:<>&*, ]*?\b(\w+)::~?\w+\()"),
        hides(R"((?:SetVisible\(|^ *)(\w+)(?:,|->node\(\)->SetAnchors))"),
        changes(R"(\bSetImage\((?:\w+->)?(\w+))"),
        picture(R"re("(?:Image/\w+/)?((?:bg|btn)_?\w+)")re");
    std::map<std::string, std::string> constants;
    for (const std::string* text : {&header, &source})
      for (std::sregex_iterator it(text->begin(), text->end(), constant), end; it != end; ++it)
        constants[(*it)[1]] = (*it)[2];
    std::istringstream lines(source);
    std::string line, type, statement;
    std::smatch match;
    while (std::getline(lines, line)) {
      if (!line.empty() && line[0] != ' ' && std::regex_search(line, match, method))
        type = match[1], statement.clear();
      statement += line + " ";
      if (line.find_first_of(";{}") == line.npos) continue;
      if (std::regex_search(statement, match, hides))
        hidden_.insert(type + " " + std::string(match[1]));
      const std::string either = Condition(statement);
      const std::string changed =
          std::regex_search(statement, match, changes) ? std::string(match[1]) : "";
      int nth = 0;
      for (std::sregex_iterator it(statement.begin(), statement.end(), picture), end; it != end;
           ++it) {
        const std::string when = either.empty() ? "" : (nth++ ? "!" : "") + either;
        pictures[type][(*it)[1]] = when;
        if (!changed.empty()) grounds[type].push_back({changed, (*it)[1], when});
      }
      Statement(type, statement, constants);
      // A loop over several texts names them before its body.
      if (!line.ends_with(')') && !line.ends_with(',')) statement.clear();
    }
  }

  // Of "reached ? this : that"; none where there are more.
  static std::string Condition(const std::string& statement) {
    static const std::regex choice(R"([,(] ?([^,?]+?) \? [^?]*$)");
    std::smatch match;
    return std::regex_search(statement, match, choice) ? std::string(match[1]) : "";
  }

  void Statement(const std::string& type, const std::string& text,
                 const std::map<std::string, std::string>& constants) {
    static const std::regex call(R"(SetTextColor\((?:\w+->)?(\w+)[^,]*,(.*))"),
        loop(R"(for \(.*?: \{([^}]*)\})"),
        word(R"(0x([0-9A-Fa-f]{6})\b|\b(?:k[A-Z]\w*|[A-Z]{4,})\b|[?:] 0(?=[,;) ]))"),
        mark(R"(SetText\((\w+).*)"), colour(R"(<color=#([0-9A-Fa-f]{6})>)"), name(R"(\w+)");
    std::smatch match;
    std::vector<std::string> fields, words;
    const bool whole = std::regex_search(text, match, call);
    if (whole) {
      const std::string rest = match[2];
      fields = {match[1]};
      if (std::smatch names; std::regex_search(text, names, loop)) {
        const std::string all = names[1];
        fields.clear();
        for (std::sregex_iterator it(all.begin(), all.end(), name), end; it != end; ++it)
          fields.push_back(it->str());
      }
      for (std::sregex_iterator it(rest.begin(), rest.end(), word), end; it != end; ++it) {
        const auto known = constants.find(it->str());
        if ((*it)[1].matched)
          words.push_back((*it)[1]);
        else if (it->str().ends_with(" 0"))
          words.push_back("000000");
        else if (known != constants.end())
          words.push_back(known->second);
      }
    } else if (std::regex_search(text, match, mark)) {
      fields = {match[1]};
      for (std::sregex_iterator it(text.begin(), text.end(), colour), end; it != end; ++it)
        words.push_back((*it)[1]);
    }
    const std::string either = words.size() == 2 ? Condition(text) : "";
    for (const std::string& field : fields)
      for (size_t i = 0; i < words.size(); i++)
        given[type].push_back({field, words[i],
                               Color::Rgb(uint32_t(std::stoul(words[i], nullptr, 16))), !whole,
                               either.empty() ? "" : (i ? "!" : "") + either});
  }

  std::set<std::string> hidden_;  // "NodeMail imgSelected"
};

using Sprites = std::map<std::string, Ref<Sprite>, std::less<>>;

// The ground that a template is put on, where it brings none itself.
inline Color GroundOf(std::string_view template_xml, const Sprites& sprites) {
  pugi::xml_document xml;
  xml.load_buffer(template_xml.data(), template_xml.size());
  const std::string ground = xml.document_element().attribute("ground").value();
  const bool bright = !ground.empty() && ground != "dark" && ground != "picture";
  const auto it = sprites.find(bright ? "bg_dialog" : "bg_window");
  return it == sprites.end() ? Color{} : Middle(*it->second);
}

inline std::string Number(double value) {
  char text[16];
  std::snprintf(text, sizeof text, "%.1f", value);
  return text;
}

// What a text stands on, from the ground of the whole template up. Code may hide or show some
// pictures: the first is what the template shows, the others are what may be there as well.
inline std::vector<Color> Behind(const Node* text, const Color& ground, const Code& code) {
  struct Layer {
    Color color;
    bool shown, fixed;
  };
  std::vector<Layer> layers;
  for (const Node* n = text; n->parent(); n = n->parent()) {
    const auto& siblings = n->parent()->children();
    for (size_t i = size_t(n->SiblingIndex()); i-- > 0;)
      if (const Node* other = siblings[i]; LiesBehind(other, n))
        layers.push_back({Covered(other), other->active(), !code.Hides(other)});
      else if (MayMove(other))
        layers.push_back({Painted(other), false, false});
    layers.push_back({Painted(n->parent()), true, true});
  }
  std::vector<Color> behind{ground};
  for (size_t i = layers.size(); i-- > 0;) {
    const Layer& layer = layers[i];
    if (layer.color.a <= 0 || (layer.fixed && !layer.shown)) continue;
    std::vector<Color> covered;
    for (const Color& below : behind) covered.push_back(Over(layer.color, below));
    if (!layer.fixed && layer.shown) covered.insert(covered.end(), behind.begin(), behind.end());
    if (!layer.fixed && !layer.shown) covered.insert(covered.begin(), behind.begin(), behind.end());
    behind = std::move(covered);
  }
  return behind;
}

inline double Best(const Color& text, const std::vector<Color>& grounds) {
  double best = 0;
  for (const Color& ground : grounds) best = std::max(best, Contrast(Over(text, ground), ground));
  return best;
}

// What a text stands on while code shows other pictures behind it than the template.
struct Change {
  std::string picture, when;
  std::vector<Color> behind;
};

// The pictures that lie behind a text or around it.
inline std::vector<Image*> Grounds(const Node* text) {
  std::vector<Image*> grounds;
  auto add = [&](const Node* node) {
    if (auto* image = node->Get<Image>(); image && !node->name.empty()) grounds.push_back(image);
  };
  for (const Node* n = text; n->parent(); n = n->parent()) {
    for (int i = 0; i < n->SiblingIndex(); i++)
      if (const Node* other = n->parent()->Child(i); LiesBehind(other, n) || MayMove(other))
        add(other);
    add(n->parent());
  }
  return grounds;
}

inline std::vector<Change> Changes(const Node* text, const Color& ground, const Code& code,
                                   const Sprites& sprites) {
  struct Picture {
    Image* image;
    std::string name;
  };
  std::map<std::string, std::vector<Picture>> together;  // by their condition
  for (Image* image : Grounds(text))
    for (const std::string& owner : Owners(image->node())) {
      const auto named = code.grounds.find(owner);
      if (named == code.grounds.end()) continue;
      for (const auto& [field, picture, when] : named->second)
        if (field == FieldOf(image->node()) && sprites.count(picture))
          together[when.empty() ? "?" + picture : when].push_back({image, picture});
    }
  std::vector<Change> changes;
  for (const auto& [when, pictures] : together) {
    std::vector<Ref<Sprite>> own;
    for (const auto& [image, name] : pictures) {
      own.push_back(image->sprite());
      image->SetSprite(sprites.find(name)->second);
    }
    changes.push_back({pictures[0].name, when, Behind(text, ground, code)});
    for (size_t i = pictures.size(); i-- > 0;) pictures[i].image->SetSprite(own[i]);
  }
  return changes;
}

class Reader {
 public:
  Reader(const Color& ground, const Code& code, const Sprites& sprites)
      : ground_(ground), code_(code), sprites_(sprites) {}
  List<std::string> found;

  void Read(const Text& text) {
    if (text.color().a < 0.1f) return;
    const std::string& name = text.node()->name;
    const std::vector<Color> behind = Behind(text.node(), ground_, code_);
    const std::vector<Change> changes = Changes(text.node(), ground_, code_, sprites_);
    if (ReadGiven(text, behind, changes)) return;
    Judge(text, text.color(), {behind[0]}, name + " \"" + text.text() + "\"", "");
    for (const Change& change : changes)
      Judge(text, text.color(), change.behind, name, " on " + change.picture);
  }

 private:
  void Judge(const Text& text, const Color& color, const std::vector<Color>& grounds,
             const std::string& who, const std::string& where) {
    const bool outlined = text.style().outline > 0;
    if (outlined && (Light(color) > kNearlyWhite || text.size() > kVeryLarge)) return;
    const double best = Best(color, grounds);
    if (best >= (outlined ? kOutlined : kEnough)) return;
    const std::string problem = who + " reads at " + Number(best) + " to 1" + where;
    if (!found.Contains(problem)) found.Add(problem);
  }

  // The colours that code gives the text. False when it never colours all of it.
  bool ReadGiven(const Text& text, const std::vector<Color>& behind,
                 const std::vector<Change>& changes) {
    const Node* node = text.node();
    bool whole = false;
    for (const std::string& owner : Owners(node->parent())) {
      const auto given = code_.given.find(owner);
      if (given == code_.given.end()) continue;
      for (const Code::Given& one : given->second) {
        if (one.field != FieldOf(node)) continue;
        whole |= !one.mark;
        std::vector<Color> grounds = behind;
        for (const auto& [picture, when] : Named(owner))
          if (const auto it = sprites_.find(picture);
              it != sprites_.end() && Code::Together(one.when, when))
            grounds.push_back(Over(Middle(*it->second), behind[0]));
        std::string where;
        for (const Change& change : changes)  // one condition chooses both
          if (!one.when.empty() && change.when == one.when)
            grounds = change.behind, where = " on " + change.picture;
        Judge(text, one.color, grounds, node->name,
              where + " when " + owner + " makes it #" + one.word);
      }
    }
    return whole;
  }
  std::map<std::string, std::string> Named(const std::string& owner) const {
    const auto named = code_.pictures.find(owner);
    return named == code_.pictures.end() ? std::map<std::string, std::string>() : named->second;
  }

  const Color& ground_;
  const Code& code_;
  const Sprites& sprites_;
};

inline List<std::string> Faults(const Template& one, const Color& ground, const Code& code,
                                const Sprites& sprites) {
  Ptr<Node> holder = Node::Create("readable");
  holder->SetActive(false);
  holder->SetSize({1920, 1080});
  Node* made = one.Make(holder.get());
  made->Walk(true, [](Node* n) {  // what a container will give them
    if (const auto* item = n->Get<LayoutItem>(); item && item->preferred != Vec2())
      n->SetSize(item->preferred);
    return true;
  });
  Reader reader(ground, code, sprites);
  for (const auto& text : made->All<Text>()) reader.Read(*text);
  holder->DestroyNow();
  return reader.found;
}

}  // namespace readable
