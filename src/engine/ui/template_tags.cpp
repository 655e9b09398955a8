#include "engine/ui/template_tags.h"

#include <map>

#include "engine/draw/figure.h"
#include "engine/ui/layout.h"
#include "engine/ui/theme.h"
#include "engine/ui/widgets.h"

namespace engine {

// Remembers which text a label shows, for a change of language.
class TranslatedText : public Component {
 public:
  std::string key, shown;
};
FIELDS(TranslatedText, Root, key, shown)

namespace {

Ref<Sprite> FindSprite(const std::string& name) {
  if (name.empty()) return nullptr;
  Ref<Sprite> sprite = GetLibrary().sprite ? GetLibrary().sprite(name) : nullptr;
  if (!sprite) ReportProblem("no sprite " + name);
  return sprite;
}

std::string FindText(const std::string& key) {
  std::string text = GetLibrary().text ? GetLibrary().text(key) : "";
  if (text.empty()) ReportProblem("no text @" + key);
  return text;
}

// --- place and size

enum class Side : uint8_t { kOpen, kLow, kMiddle, kHigh, kFill };

struct Axis {
  Side side = Side::kOpen;
  float size = -1;  // none given
  float shift = 0;  // from its edge inwards, or from the middle right and up
  float low = 0, high = 0;
};

// Gives one axis of a placement its values. An axis without a size fills its parent.
void SetAxis(const Axis& axis, float natural, const float* pivot, Placement& p, float Vec2::*of) {
  float size = axis.size >= 0 ? axis.size : natural, low = axis.low, high = axis.high;
  if (size < 0 || axis.side == Side::kFill) {
    low += axis.side == Side::kHigh ? 0 : axis.shift;
    high += axis.side == Side::kHigh ? axis.shift : axis.side == Side::kLow ? 0 : -axis.shift;
    float at = pivot ? *pivot : 0.5f;
    p.anchor_min.*of = 0;
    p.anchor_max.*of = 1;
    p.pivot.*of = at;
    p.size.*of = -(low + high);
    p.place.*of = low * (1 - at) - high * at;
    return;
  }
  float edge = axis.side == Side::kLow ? 0.f : axis.side == Side::kHigh ? 1.f : 0.5f;
  float at = pivot ? *pivot : edge;
  p.anchor_min.*of = p.anchor_max.*of = edge;
  p.pivot.*of = at;
  p.size.*of = size;
  p.place.*of =
      (edge == 1 ? -(axis.shift + high) : axis.shift + (edge == 0 ? low : 0)) + (at - edge) * size;
}

void ReadSides(Attributes& a, Axis& x, Axis& y) {
  bool center = false;
  for (const std::string& word : a.Words("at")) {
    if (word == "left")
      x.side = Side::kLow;
    else if (word == "right")
      x.side = Side::kHigh;
    else if (word == "bottom")
      y.side = Side::kLow;
    else if (word == "top")
      y.side = Side::kHigh;
    else if (word == "wide")
      x.side = Side::kFill;
    else if (word == "tall")
      y.side = Side::kFill;
    else if (word == "fill")
      x.side = y.side = Side::kFill;
    else if (word == "center")
      center = true;
    else
      a.problems.push_back("at=\"" + word + "\"");
  }
  if (center && x.side == Side::kOpen) x.side = Side::kMiddle;
  if (center && y.side == Side::kOpen) y.side = Side::kMiddle;
}

// The size that a picture has by itself, where only one side or none is given.
Vec2 NaturalSize(Node* node, const Axis& x, const Axis& y) {
  auto* graphic = node->Get<Graphic>();
  Vec2 size = graphic ? graphic->NaturalSize() : Vec2();
  auto* image = dynamic_cast<Image*>(graphic);
  if (size.x <= 0 || size.y <= 0 || (image && image->sprite() && image->sprite()->sliced()))
    return size;
  if (x.size >= 0) return {x.size, x.size * size.y / size.x};
  if (y.size >= 0) return {y.size * size.x / size.y, y.size};
  return size;
}

void ReadPlace(Attributes& a, const Class* around, bool root, bool instance,
               std::vector<TagWork>& work) {
  static const Class &layout = ClassOf<Layout>(), &scroll = ClassOf<Scroll>();
  bool given = false;
  for (const char* name : {"at", "x", "y", "w", "h", "margin", "pivot", "anchors"})
    given = given || a.Has(name);
  bool is_layout = a.type && a.type->Is(layout);
  bool outside = a.Flag("outside");
  bool placed_by_parent = around && around->Is(layout) && !outside;
  if (around && around->Is(scroll) && is_layout && !a.Has("at"))
    a.Default("at", "top");  // as high as its content: that is what scrolls

  Axis x, y;
  ReadSides(a, x, y);
  x.size = a.Number("w", -1);
  y.size = a.Number("h", -1);
  x.shift = a.Number("x");
  y.shift = a.Number("y");
  Edges margin = a.Sides("margin");
  x.low = margin.left, x.high = margin.right, y.low = margin.bottom, y.high = margin.top;
  std::optional<Vec2> pivot;
  if (a.Has("pivot")) pivot = a.Pair("pivot");

  float grow = a.Number("grow");
  Vec2 min = a.Pair("min");
  Vec2 wanted{std::max(0.f, x.size), std::max(0.f, y.size)};
  if (outside || grow > 0 || min != Vec2() || ((placed_by_parent || root) && wanted != Vec2()))
    work.push_back([=](Node* node, Component*) {
      auto* item = node->GetOrAdd<LayoutItem>();
      item->grow = grow;
      item->min_size = min;
      item->preferred = wanted;
      item->outside = outside;
    });
  if (placed_by_parent) {
    if (pivot) work.push_back([p = *pivot](Node* node, Component*) { node->SetPivot(p); });
    return;
  }
  if (instance && !given) return;

  if (a.Has("anchors")) {
    // Shares of the parent: left, bottom, right, top.
    Edges n = a.Sides("anchors");
    Placement p{{n.top, n.right}, {n.bottom, n.left}, pivot.value_or(Vec2{0.5f, 0.5f}), {}, {}};
    work.push_back([=](Node* node, Component*) { node->SetPlacement(p); });
    return;
  }
  // A row that stands at an edge is as large as its content.
  auto fits = [&](const Axis& axis) {
    return is_layout && axis.size < 0 && axis.side != Side::kOpen && axis.side != Side::kFill;
  };
  bool fit_x = fits(x), fit_y = fits(y);
  bool natural = a.type && !a.type->Is(ClassOf<Text>()) &&
                 (a.type->Is(ClassOf<Graphic>()) ||
                  (a.type->Is(ClassOf<Touchable>()) && !a.type->Is(scroll) && a.Has("sprite")));
  work.push_back([=](Node* node, Component* c) {
    Vec2 own{-1, -1};
    if (natural) own = NaturalSize(node, x, y);
    if (instance) own = node->size();
    if (natural && own.x <= 0) own = {-1, -1};
    if (fit_x) own.x = 0;
    if (fit_y) own.y = 0;
    if (fit_x || fit_y) {
      auto* container = static_cast<Layout*>(c);
      container->fit_width = fit_x;
      container->fit_height = fit_y;
    }
    Placement p;
    SetAxis(x, own.x, pivot ? &pivot->x : nullptr, p, &Vec2::x);
    SetAxis(y, own.y, pivot ? &pivot->y : nullptr, p, &Vec2::y);
    node->SetPlacement(p);
  });
}

// --- what is drawn

TagWork ReadImage(Attributes& a) {
  using Fill = Image::Fill;
  auto sprite = a.Word("sprite");
  Color color = a.Colour("color");
  color.a *= a.Number("strength", 1);
  auto look =
      a.Choice<Look>("drawn", {{"grey", Look::kGrey}, {"light", Look::kLight}}, Look::kNormal);
  auto fill = a.Choice<Fill>("fill",
                             {{"left", Fill::kLeft},
                              {"right", Fill::kRight},
                              {"bottom", Fill::kBottom},
                              {"top", Fill::kTop},
                              {"clock", Fill::kClock}},
                             Fill::kNone);
  float share = a.Number("share", 1);
  bool tiled = a.Flag("tiled"), keep = a.Flag("keep_aspect");
  bool touch = a.Flag("touch", a.type && a.type->Is(ClassOf<Touchable>()));
  bool opaque = a.Flag("touch_opaque");
  // A place for a picture that code will set: until then nothing shows.
  static const Ref<Sprite> nothing = Make<Sprite>();
  bool waits = sprite.empty() && !a.Has("color");
  return [=](Node* node, Component*) {
    auto* image = node->GetOrAdd<Image>();
    image->SetSprite(waits ? nothing : FindSprite(sprite));
    if (color != Color()) image->SetColor(color);
    if (look != Look::kNormal) image->SetLook(look);
    if (fill != Fill::kNone) image->SetFill(fill, share);
    image->tiled = tiled;
    image->keep_aspect = keep;
    image->touch = touch || opaque;
    image->touch_opaque = opaque;
  };
}

TagWork ReadText(Attributes& a) {
  using Align = Text::Align;
  Axis x, y;
  ReadSides(a, x, y);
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
  style.outline = a.Number("outline", theme::Outline(a.ground));
  style.outline_color = a.Colour("outline_color", theme::Colour("ink").value_or(Color::Rgb(0)));
  style.marks = a.Flag("marks");
  Color color = a.Colour("color", theme::Colour("text", a.ground).value_or(Color()));
  color.a *= a.Number("strength", 1);
  std::string font = a.Word("font", "Lato"), text = a.Word("text");
  float size = a.Number("size", 30);
  bool touch = a.Flag("touch");
  return [=](Node* node, Component* c) {
    auto* label = static_cast<Text*>(c);
    label->SetFont(Font::Get(font));
    label->SetFontSize(size);
    label->SetStyle(style);
    label->SetColor(color);
    label->touch = touch;
    if (!text.starts_with('@')) return label->SetText(text);
    auto* translated = node->Add<TranslatedText>();
    translated->key = text.substr(1);
    translated->shown = FindText(translated->key);
    label->SetText(translated->shown);
  };
}

template <class T>  // a Figure or a WorldFigure
TagWork ReadFigure(Attributes& a) {
  auto figure = a.Word("figure"), animation = a.Word("animation"), skin = a.Word("skin");
  bool loop = a.Flag("loop", true);
  float speed = a.Number("speed", 1);
  return [=](Node*, Component* c) {
    auto* f = static_cast<T*>(c);
    auto data = GetLibrary().figure ? GetLibrary().figure(figure) : nullptr;
    if (!data && !figure.empty()) ReportProblem("no figure " + figure);
    f->player.SetData(data);
    if (!skin.empty()) f->player.SetSkin(skin);
    f->player.time_scale = speed;
    f->start_animation = animation;
    f->start_loop = loop;
  };
}

// --- the world

TagWork ReadWorldSprite(Attributes& a) {
  auto sprite = a.Word("sprite");
  Color color = a.Colour("color");
  return [=](Node*, Component* c) {
    auto* picture = static_cast<WorldSprite*>(c);
    picture->SetSprite(FindSprite(sprite));
    picture->SetColor(color);
  };
}

TagWork ReadWorldMask(Attributes& a) {
  return [sprite = a.Word("sprite")](Node*, Component* c) {
    static_cast<WorldMask*>(c)->sprite = FindSprite(sprite);
  };
}

// --- containers

TagWork ReadLayout(Attributes& a) {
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
  // A column of things that keep their width says where they stand.
  bool stretch = a.Flag("stretch", is_column && align.x == 0);
  Vec2 cell = a.Pair("cell", {100, 100});
  int columns = int(a.Whole("columns"));
  return [=](Node*, Component* c) {
    auto* layout = static_cast<Layout*>(c);
    layout->padding = padding;
    layout->gap = gap;
    layout->align = align;
    if (is_row) static_cast<Row*>(c)->stretch = stretch;
    if (is_column) static_cast<Column*>(c)->stretch = stretch;
    if (is_grid) {
      static_cast<Grid*>(c)->cell = cell;
      static_cast<Grid*>(c)->columns = columns;
    }
  };
}

TagWork ReadScroll(Attributes& a) {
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

// --- what is pressed and typed into

TagWork ReadButton(Attributes& a) {
  std::string normal = a.Word("sprite"), pressed = a.Word("pressed"), off = a.Word("disabled");
  float hold = a.Number("hold");
  bool enabled = a.Flag("enabled", true);
  return [=](Node*, Component* c) {
    auto* button = static_cast<Button*>(c);
    if (!pressed.empty() || !off.empty()) button->normal = FindSprite(normal);
    button->pressed = FindSprite(pressed);
    button->disabled = FindSprite(off);
    button->hold = hold;
    if (!enabled) button->SetInteractable(false);
  };
}

TagWork ReadSlider(Attributes& a) {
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

TagWork ReadInput(Attributes& a) {
  using Content = Input::Content;
  auto content = a.Choice<Content>("content",
                                   {{"text", Content::kText},
                                    {"whole", Content::kWhole},
                                    {"decimal", Content::kDecimal},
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

// --- what every object understands

void ReadCommon(Attributes& a, std::vector<TagWork>& work) {
  static const Class &graphic = ClassOf<Graphic>(), &touchable = ClassOf<Touchable>();
  bool drawn = a.type && (a.type->Is(graphic) || a.type->Is(ClassOf<WorldSprite>()) ||
                          a.type->Is(ClassOf<WorldMask>()));
  if (!drawn && (a.Has("sprite") || a.Has("color"))) {
    work.push_back(ReadImage(a));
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
  // Labels and pictures that keep the size of what they show.
  if (std::string fit = a.Word("fit"); !fit.empty()) {
    if (fit != "width" && fit != "height" && fit != "both") a.problems.push_back("fit=" + fit);
    work.push_back([fit, max = a.Pair("max")](Node* node, Component*) {
      auto* fitter = node->GetOrAdd<Fitter>();
      fitter->fit_width = fit != "height";
      fitter->fit_height = fit != "width";
      fitter->max_size = max;
    });
  }
  if (std::string mask = a.Word("mask"); !mask.empty())
    work.push_back([by = mask == "picture"](Node* node, Component*) {
      node->GetOrAdd<Mask>()->by_picture = by;
    });
  if (a.Has("scale"))
    work.push_back([s = a.Pair("scale")](Node* node, Component*) { node->SetScale({s, 1}); });
  if (a.Has("turn"))
    work.push_back([t = a.Number("turn")](Node* node, Component*) { node->SetRotation(t); });
  if (a.Has("tag"))
    work.push_back([tag = a.Word("tag")](Node* node, Component*) { node->tag = tag; });
  if (a.Has("layer"))
    work.push_back([l = int(a.Whole("layer"))](Node* node, Component*) { node->layer = l; });
}

std::map<std::string, TagMaker, std::less<>>& Makers() {
  static std::map<std::string, TagMaker, std::less<>> makers{
      {"Image", ReadImage},
      {"Text", ReadText},
      {"Figure", ReadFigure<Figure>},
      {"WorldFigure", ReadFigure<WorldFigure>},
      {"WorldSprite", ReadWorldSprite},
      {"WorldMask", ReadWorldMask},
      {"Layout", ReadLayout},
      {"Scroll", ReadScroll},
      {"Button", ReadButton},
      {"Slider", ReadSlider},
      {"Input", ReadInput},
  };
  return makers;
}

}  // namespace

void RegisterTag(std::string tag, TagMaker maker) { Makers()[std::move(tag)] = std::move(maker); }

void ReadTag(Attributes& a, const Class* around, bool root, bool instance,
             std::vector<TagWork>& work) {
  for (const Class* type = a.type; type; type = type->base())
    if (auto it = Makers().find(type->name); it != Makers().end()) work.push_back(it->second(a));
  ReadCommon(a, work);
  ReadPlace(a, around, root, instance, work);
}

void RefreshTexts() {
  for (Component* c : Living(ClassOf<TranslatedText>())) {
    auto* translated = static_cast<TranslatedText*>(c);
    auto* label = translated->node()->Get<Text>();
    if (!label || label->text() != translated->shown) continue;
    translated->shown = FindText(translated->key);
    label->SetText(translated->shown);
  }
}

}  // namespace engine
