#include "engine/draw/font.h"

#include <fontconfig/fontconfig.h>
#include <pango/pangofc-fontmap.h>

#include "engine/core/log.h"
#include "engine/core/loop.h"
#include "engine/data/text.h"

namespace engine {
namespace fonts {
namespace {

struct Library {
  List<std::string> folders;
  std::string language = "en";
  Map<Ref<Font>> known;
  std::map<std::string, float> capitals;
  std::string stand_ins, han;
  int generation = 1;
  Held<PangoFontMap> map;
  Held<PangoContext> context, from_right;
};

Library& Fonts() {
  static Library library;
  return library;
}

std::string EscapeXml(const std::string& path) {
  std::string out;
  for (char c : path) {
    if (c == '&')
      out += "&amp;";
    else if (c == '<')
      out += "&lt;";
    else
      out += c;
  }
  return out;
}

struct Destroy {
  void operator()(FcConfig* config) const { FcConfigDestroy(config); }
};

void UseOnlyAddedFolders(Library& library) {
  std::string settings = "<fontconfig><cachedir prefix=\"xdg\">fontconfig</cachedir>";
  for (const std::string& folder : library.folders)
    settings += "<dir>" + EscapeXml(folder) + "</dir>";
  settings += "</fontconfig>";
  std::unique_ptr<FcConfig, Destroy> config(FcConfigCreate());
  if (!FcConfigParseAndLoadFromMemory(config.get(),
                                      reinterpret_cast<const FcChar8*>(settings.c_str()), FcTrue) ||
      !FcConfigBuildFonts(config.get()))
    log::Error("fonts can't be read");
  // Sets it globally, too, since otherwise Pango would also use the system's fonts.
  FcConfigSetCurrent(config.get());
  library.map.reset(pango_cairo_font_map_new_for_font_type(CAIRO_FONT_TYPE_FT));
  pango_fc_font_map_set_config(PANGO_FC_FONT_MAP(library.map.get()), config.get());
}

PangoContext* NewContext(const Library& library, PangoDirection direction) {
  PangoContext* context = pango_font_map_create_context(library.map.get());
  pango_context_set_language(context, pango_language_from_string(library.language.c_str()));
  pango_context_set_base_dir(context, direction);
  // Uses exact widths, so that a text breaks at the same place on every screen.
  pango_context_set_round_glyph_positions(context, false);
  cairo_font_options_t* options = cairo_font_options_create();
  cairo_font_options_set_antialias(options, CAIRO_ANTIALIAS_GRAY);
  cairo_font_options_set_hint_style(options, CAIRO_HINT_STYLE_NONE);
  cairo_font_options_set_hint_metrics(options, CAIRO_HINT_METRICS_OFF);
  pango_cairo_context_set_font_options(context, options);
  cairo_font_options_destroy(options);
  return context;
}

void CreateContextsAndChooseFallbacks(Library& library) {
  if (!library.map) UseOnlyAddedFolders(library);
  library.context.reset(
      NewContext(library, IsRightToLeft() ? PANGO_DIRECTION_WEAK_RTL : PANGO_DIRECTION_WEAK_LTR));
  library.from_right.reset(NewContext(library, PANGO_DIRECTION_RTL));

  // Prefers the Chinese characters of the current language.
  const std::string& code = library.language;
  const std::string own = code == "ko"                         ? "Noto Sans CJK KR"
                          : code == "ja"                       ? "Noto Sans CJK JP"
                          : code == "zh-TW" || code == "zh-HK" ? "Noto Sans CJK TC"
                                                               : "Noto Sans CJK SC";
  library.han = code == "ja" || code.starts_with("zh") ? own : "";
  library.stand_ins =
      ",Noto Sans,Noto Sans Arabic,Noto Sans Thai,Noto Sans Hebrew,Noto Sans Devanagari," + own +
      ",Noto Sans CJK KR,Noto Sans Symbols,Noto Sans Symbols2,Symbola";
}

void InvalidateFontsAndTexts(Library& library) {
  library.generation++;
  library.capitals.clear();
  library.context.reset();
  library.from_right.reset();
  loop::Redraw();
}

}  // namespace

PangoContext* Context(bool from_right) {
  Library& library = Fonts();
  if (!library.context) CreateContextsAndChooseFallbacks(library);
  return (from_right ? library.from_right : library.context).get();
}

int Generation() { return Fonts().generation; }
void Renew() { Fonts().generation++; }

bool IsRightToLeft() {
  std::string_view code = Fonts().language;
  return code == "ar" || code == "fa" || code == "he" || code == "ur";
}

const std::string& FamilyIfChineseOrJapanese() {
  Context();
  return Fonts().han;
}

PangoFontDescription* NewDescription(const Font& font, float pixels, int weight) {
  Context();
  PangoFontDescription* description = pango_font_description_new();
  pango_font_description_set_family(description, (font.name + Fonts().stand_ins).c_str());
  pango_font_description_set_weight(description, PangoWeight(weight));
  pango_font_description_set_absolute_size(description, double(pixels) * PANGO_SCALE);
  return description;
}

float CapitalHeightRatio(const Font& font) {
  auto [found, fresh] = Fonts().capitals.try_emplace(font.name, 0.7f);
  if (!fresh) return found->second;
  Held<PangoLayout> layout(pango_layout_new(Context()));
  PangoFontDescription* description = NewDescription(font, 200, 700);
  pango_layout_set_font_description(layout.get(), description);
  pango_font_description_free(description);
  pango_layout_set_text(layout.get(), "H", 1);
  PangoRectangle ink;
  pango_layout_get_extents(layout.get(), &ink, nullptr);
  if (ink.height > 0) found->second = float(ink.height) / (200 * PANGO_SCALE);
  return found->second;
}

}  // namespace fonts

Ref<Font> Font::Get(std::string_view family) {
  Ref<Font>& font = fonts::Fonts().known[std::string(family)];
  if (!font) {
    font = Make<Font>();
    font->name = family;
  }
  return font;
}

void Font::AddFolder(const std::string& folder) {
  auto& library = fonts::Fonts();
  if (library.folders.Contains(folder)) return;
  library.folders.Add(folder);
  library.map.reset();
  fonts::InvalidateFontsAndTexts(library);
}

void Font::SetLanguage(std::string_view code) {
  auto& library = fonts::Fonts();
  if (library.language == code) return;
  library.language = code;
  fonts::InvalidateFontsAndTexts(library);
}

int Font::WidthOf(char32_t character, int size, bool bold) const {
  fonts::Held<PangoLayout> layout(pango_layout_new(fonts::Context()));
  PangoFontDescription* description = fonts::NewDescription(*this, float(size), bold ? 700 : 400);
  pango_layout_set_font_description(layout.get(), description);
  pango_font_description_free(description);
  pango_layout_set_text(layout.get(), Utf8({character}).c_str(), -1);
  int width = 0;
  pango_layout_get_size(layout.get(), &width, nullptr);
  return int(std::lround(double(width) / PANGO_SCALE));
}

}  // namespace engine
