#include "engine/ui/template_tags.h"

#include <map>

#include "engine/draw/cover.h"
#include "engine/draw/figure.h"
#include "engine/draw/font.h"
#include "engine/ui/kept_clear.h"
#include "engine/ui/layout.h"
#include "engine/ui/template_place.h"
#include "engine/ui/theme.h"
#include "engine/ui/widgets.h"

namespace engine {

// Keeps the key of a label's text, for a change of language.
class TranslatedText : public Component {
 public:
  std::string key, shown;
};
FIELDS(TranslatedText, Root, key, shown)

namespace {

Ref<Sprite> FindSpriteOrReport(const std::string& name) {
  if (name.empty()) return nullptr;
  Ref<Sprite> sprite = CurrentLibrary().sprite ? CurrentLibrary().sprite(name) : nullptr;
  if (!sprite) ReportProblem("no sprite " + name);
  return sprite;
}

std::string FindTextOrReport(const std::string& key) {
  std::string text = CurrentLibrary().text ? CurrentLibrary().text(key) : "";
  if (text.empty()) ReportProblem("no text @" + key);
  return text;
}

// --- graphics

TagWork ReadImageSetup(Attributes& a) {
  using Fill = Image::Fill;
  auto sprite = a.Value("sprite"), arabic = a.Value("arabic");
  Color color = a.Colour("color");
  color.a *= a.Number("strength", 1);
  auto effect =
      a.Choice<ColorEffect>("drawn", {{"grey", ColorEffect::kGrey}, {"light", ColorEffect::kLight}},
                            ColorEffect::kNormal);
  auto fill = a.Choice<Fill>("fill",
                             {{"left", Fill::kLeft},
                              {"right", Fill::kRight},
                              {"bottom", Fill::kBottom},
                              {"top", Fill::kTop},
                              {"clock", Fill::kClock}},
                             Fill::kNone);
  float share = a.Number("share", 1);
  bool turns = a.Flag("turns");  // rotated in Arabic, for arrows
  bool tiled = a.Flag("tiled"), keep = a.Flag("keep_aspect");
  bool touch = a.Flag("touch", a.type && a.type->Is(ClassOf<Touchable>()));
  bool opaque = a.Flag("touch_opaque");
  // Invisible until code sets a picture.
  static const Ref<Sprite> nothing = Make<Sprite>();
  bool waits = sprite.empty() && !a.Has("color");
  return [=](Node* node, Component*) {
    auto* image = node->GetOrAdd<Image>();
    const bool turned = !arabic.empty() && fonts::IsRightToLeft();
    image->SetSprite(waits ? nothing : FindSpriteOrReport(turned ? arabic : sprite));
    if (color != Color()) image->SetColor(color);
    if (effect != ColorEffect::kNormal) image->SetColorEffect(effect);
    if (fill != Fill::kNone) image->SetFill(fill, share);
    if (turns && fonts::IsRightToLeft()) node->SetRotation(180);
    image->tiled = tiled;
    image->keep_aspect = keep;
    image->touch = touch || opaque;
    image->touch_opaque = opaque;
  };
}

TagWork ReadTextSetup(Attributes& a) {
  using Align = Text::Align;
  Axis x, y;
  ReadAlignment(a, x, y);
  auto by_side = [](Side side, Align low, Align high, Align otherwise) {
    return side == Side::kLow ? low : side == Side::kHigh ? high : otherwise;
  };
  Text::Style style;
  style.weight = int(a.Whole("weight", 700));
  style.align = a.Choice<Align>(
      "align", {{"start", Align::kStart}, {"center", Align::kCenter}, {"end", Align::kEnd}},
      by_side(x.side, Align::kStart, Align::kEnd,
              x.side == Side::kMiddle ? Align::kCenter : Align::kStart));
  style.vertical = a.Choice<Align>(
      "vertical", {{"top", Align::kStart}, {"center", Align::kCenter}, {"bottom", Align::kEnd}},
      a.Has("h") ? Align::kCenter : by_side(y.side, Align::kEnd, Align::kStart, Align::kCenter));
  style.wrap = a.Flag("wrap");
  style.shorten = a.Choice<Text::Shorten>("shorten",
                                          {{"none", Text::Shorten::kNone},
                                           {"cut", Text::Shorten::kEllipsis},
                                           {"shrink", Text::Shorten::kShrink}},
                                          Text::Shorten::kNone);
  style.line_spacing = a.Number("spacing", 1);
  style.outline = a.Number("outline", theme::OutlineWidth(a.ground));
  style.outline_color = a.Colour("outline_color", theme::Colour("ink").value_or(Color::Rgb(0)));
  style.marks = a.Flag("marks");
  Color color = a.Colour("color", theme::Colour("text", a.ground).value_or(Color()));
  color.a *= a.Number("strength", 1);
  std::string font = a.Value("font", "Lato"), text = a.Value("text");
  float size = a.Number("size", 30);
  bool touch = a.Flag("touch");
  return [=](Node* node, Component* c) {
    auto* label = static_cast<Text*>(c);
    label->SetFont(Font::Get(font));
    label->SetFontSize(size);
    label->SetStyle(style);
    label->SetColor(color);
    label->touch = touch;
    if (text == "➜" && fonts::IsRightToLeft()) node->SetRotation(180);  // in reading direction
    if (!text.starts_with('@')) return label->SetText(text);
    auto* translated = node->Add<TranslatedText>();
    translated->key = text.substr(1);
    translated->shown = FindTextOrReport(translated->key);
    label->SetText(translated->shown);
  };
}

template <class T>  // for Figure and WorldFigure
TagWork ReadFigureSetup(Attributes& a) {
  auto figure = a.Value("figure"), animation = a.Value("animation"), skin = a.Value("skin");
  bool loop = a.Flag("loop", true);
  float speed = a.Number("speed", 1);
  return [=](Node*, Component* c) {
    auto* f = static_cast<T*>(c);
    auto data = CurrentLibrary().figure ? CurrentLibrary().figure(figure) : nullptr;
    if (!data && !figure.empty()) ReportProblem("no figure " + figure);
    f->player.SetData(data);
    if (!skin.empty()) f->player.SetSkin(skin);
    f->player.time_scale = speed;
    f->start_animation = animation;
    f->start_loop = loop;
  };
}

// --- the world

TagWork ReadWorldSpriteSetup(Attributes& a) {
  auto sprite = a.Value("sprite");
  Color color = a.Colour("color");
  return [=](Node*, Component* c) {
    auto* picture = static_cast<WorldSprite*>(c);
    picture->SetSprite(FindSpriteOrReport(sprite));
    picture->SetColor(color);
  };
}

TagWork ReadWorldMaskSetup(Attributes& a) {
  return [sprite = a.Value("sprite")](Node*, Component* c) {
    static_cast<WorldMask*>(c)->sprite = FindSpriteOrReport(sprite);
  };
}

// --- containers

TagWork ReadLayoutSetup(Attributes& a) {
  static const Class &row = ClassOf<Row>(), &column = ClassOf<Column>(), &grid = ClassOf<Grid>();
  Edges padding = a.Sides("padding");
  Vec2 gap = a.Pair("gap");
  bool is_row = a.type->Is(row), is_column = a.type->Is(column), is_grid = a.type->Is(grid);
  Alignment align{0, is_row ? 0.5f : 0};
  for (const std::string& word : a.Words("align")) {
    if (word == "left")
      align.x = 0;
    else if (word == "right")
      align.x = 1;
    else if (word == "top")
      align.y = 0;
    else if (word == "bottom")
      align.y = 1;
    else if (word == "center")
      (is_row || is_grid ? align.x : align.y) = 0.5f;
    else if (word == "middle")
      (is_row || is_grid ? align.y : align.x) = 0.5f;
    else
      a.problems.push_back("align=\"" + word + "\"");
  }
  // By default, a column stretches its children, unless it aligns them.
  bool stretch = a.Flag("stretch", is_column && align.x == 0);
  bool mirror = !is_row || a.Flag("mirror", true);
  Vec2 cell = a.Pair("cell", {100, 100});
  int columns = int(a.Whole("columns")), lines = int(a.Whole("lines"));
  return [=](Node*, Component* c) {
    auto* layout = static_cast<Layout*>(c);
    layout->padding = padding;
    layout->gap = gap;
    layout->align = align;
    if (is_row) {
      static_cast<Row*>(c)->stretch = stretch;
      static_cast<Row*>(c)->mirror = mirror;
    }
    if (is_column) static_cast<Column*>(c)->stretch = stretch;
    if (is_grid) {
      static_cast<Grid*>(c)->cell = cell;
      static_cast<Grid*>(c)->columns = columns;
      static_cast<Grid*>(c)->lines = lines;
    }
  };
}

TagWork ReadScrollSetup(Attributes& a) {
  using Movement = Scroll::Movement;
  auto movement = a.Choice<Movement>("movement",
                                     {{"elastic", Movement::kElastic},
                                      {"clamped", Movement::kClamped},
                                      {"free", Movement::kUnrestricted}},
                                     Movement::kElastic);
  enum { kVertical = 1, kHorizontal = 2 };
  int ways = a.Choice<int>("moves", {{"vertical", 1}, {"horizontal", 2}, {"both", 3}}, kVertical);
  bool locked = a.Flag("locked"), inertia = a.Flag("inertia", true);
  return [=](Node* node, Component* c) {
    auto* scroll = static_cast<Scroll*>(c);
    scroll->movement = movement;
    scroll->vertical = ways & kVertical;
    scroll->horizontal = ways & kHorizontal;
    scroll->locked = locked;
    scroll->inertia = inertia;
    node->GetOrAdd<Mask>();
  };
}

// --- controls

TagWork ReadButtonSetup(Attributes& a) {
  std::string normal = a.Value("sprite"), pressed = a.Value("pressed"), off = a.Value("disabled");
  float hold = a.Number("hold");
  bool enabled = a.Flag("enabled", true);
  return [=](Node*, Component* c) {
    auto* button = static_cast<Button*>(c);
    if (!pressed.empty() || !off.empty()) button->normal = FindSpriteOrReport(normal);
    button->pressed = FindSpriteOrReport(pressed);
    button->disabled = FindSpriteOrReport(off);
    button->hold = hold;
    if (!enabled) button->SetInteractable(false);
  };
}

TagWork ReadSliderSetup(Attributes& a) {
  float min = a.Number("min"), max = a.Number("max", 1), value = a.Number("value", min);
  bool whole = a.Flag("whole"), vertical = a.Flag("vertical");
  return [=](Node*, Component* c) {
    auto* slider = static_cast<Slider*>(c);
    slider->whole = whole;
    slider->vertical = vertical;
    slider->SetRange(min, max);
    slider->SetValue(value);
  };
}

TagWork ReadInputSetup(Attributes& a) {
  using Content = Input::Content;
  auto content = a.Choice<Content>("content",
                                   {{"text", Content::kText},
                                    {"whole", Content::kWholeNumber},
                                    {"password", Content::kPassword}},
                                   Content::kText);
  bool lines = a.Flag("many_lines");
  int limit = int(a.Whole("limit"));
  return [=](Node*, Component* c) {
    auto* input = static_cast<Input*>(c);
    input->content = content;
    input->many_lines = lines;
    input->limit = limit;
  };
}

// --- attributes of all objects

void ReadCommon(Attributes& a, std::vector<TagWork>& work) {
  static const Class &graphic = ClassOf<Graphic>(), &touchable = ClassOf<Touchable>();
  bool drawn = a.type && (a.type->Is(graphic) || a.type->Is(ClassOf<WorldSprite>()) ||
                          a.type->Is(ClassOf<WorldMask>()));
  if (!drawn && (a.Has("sprite") || a.Has("color"))) {
    work.push_back(ReadImageSetup(a));
  } else if (!drawn && (a.Flag("touch") || (a.type && a.type->Is(touchable)))) {
    work.push_back([](Node* node, Component*) { node->GetOrAdd<TouchArea>(); });
  }
  if (a.Has("alpha") || a.Has("through")) {
    float alpha = a.Number("alpha", 1);
    bool through = a.Flag("through");
    work.push_back([=](Node* node, Component*) {
      auto* group = node->GetOrAdd<Group>();
      group->SetAlpha(alpha);
      group->SetTouchable(!through);
    });
  }
  // Labels and pictures that fit their content.
  if (std::string fit = a.Value("fit"); !fit.empty()) {
    if (fit != "width" && fit != "height" && fit != "both") a.problems.push_back("fit=" + fit);
    work.push_back([fit, max = a.Pair("max")](Node* node, Component*) {
      auto* fitter = node->GetOrAdd<Fitter>();
      fitter->fit_width = fit != "height";
      fitter->fit_height = fit != "width";
      fitter->max_size = max;
    });
  }
  if (std::string covers = a.Value("covers"); !covers.empty()) {
    if (covers != "dark" && covers != "opaque") a.problems.push_back("covers=" + covers);
    work.push_back([opaque = covers == "opaque"](Node* node, Component*) {
      node->GetOrAdd<Cover>()->opaque = opaque;
    });
  }
  if (a.Flag("uncovered"))
    work.push_back([](Node* node, Component*) { node->GetOrAdd<KeptClear>(); });
  if (std::string mask = a.Value("mask"); !mask.empty())
    work.push_back([by = mask == "picture"](Node* node, Component*) {
      node->GetOrAdd<Mask>()->by_picture = by;
    });
  if (a.Has("scale"))
    work.push_back([s = a.Pair("scale")](Node* node, Component*) { node->SetScale({s, 1}); });
  if (a.Has("turn"))
    work.push_back([t = a.Number("turn")](Node* node, Component*) { node->SetRotation(t); });
  if (a.Has("tag"))
    work.push_back([tag = a.Value("tag")](Node* node, Component*) { node->tag = tag; });
  if (a.Has("layer"))
    work.push_back([l = int(a.Whole("layer"))](Node* node, Component*) { node->layer = l; });
}

std::map<std::string, TagSetupReader, std::less<>>& TagSetupReaders() {
  static std::map<std::string, TagSetupReader, std::less<>> readers{
      {"Image", ReadImageSetup},
      {"Text", ReadTextSetup},
      {"Figure", ReadFigureSetup<Figure>},
      {"WorldFigure", ReadFigureSetup<WorldFigure>},
      {"WorldSprite", ReadWorldSpriteSetup},
      {"WorldMask", ReadWorldMaskSetup},
      {"Layout", ReadLayoutSetup},
      {"Scroll", ReadScrollSetup},
      {"Button", ReadButtonSetup},
      {"Slider", ReadSliderSetup},
      {"Input", ReadInputSetup},
  };
  return readers;
}

}  // namespace

void ReadTag(Attributes& a, const Class* around, bool root, bool instance,
             std::vector<TagWork>& work) {
  for (const Class* type = a.type; type; type = type->base())
    if (auto it = TagSetupReaders().find(type->name); it != TagSetupReaders().end())
      work.push_back(it->second(a));
  ReadCommon(a, work);
  ReadPlace(a, around, root, instance, work);
}

void RetranslateUnreplacedTexts() {
  for (Component* c : InstancesOf(ClassOf<TranslatedText>())) {
    auto* translated = static_cast<TranslatedText*>(c);
    auto* label = translated->node()->Get<Text>();
    if (!label || label->text() != translated->shown) continue;
    translated->shown = FindTextOrReport(translated->key);
    label->SetText(translated->shown);
  }
}

}  // namespace engine
