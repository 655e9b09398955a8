// Asset files: pictures, figures, sounds, texts and templates. They are built in, or in bundles
// that the game downloads. A bundle contains only data, and its CRC is checked.
#pragma once

#include "engine/core/callback.h"
#include "engine/data/json.h"
#include "engine/draw/figure.h"
#include "engine/draw/text.h"
#include "engine/host/sound.h"
#include "engine/ui/clip.h"
#include "engine/ui/template.h"

namespace engine {

// A folder or bundle with asset files.
class Files : public Record {
 public:
  struct NotMapped {};
  static Ref<Files> Folder(const std::string& path);
  // Null if the file is damaged or has another CRC.
  static Ref<Files> Bundle(const std::string& path, uint32_t crc);

  std::string name;  // "kingdomui"
  virtual List<std::string> Paths() const = 0;
  virtual bool Has(std::string_view path) const = 0;
  virtual std::string Bytes(std::string_view path) const = 0;                 // "" when missing
  virtual std::string Head(std::string_view path, size_t byte_count) const {  // the first bytes
    return Bytes(path).substr(0, byte_count);
  }
  virtual std::string Tail(std::string_view path, size_t byte_count) const {  // the last bytes
    const std::string bytes = Bytes(path);
    return bytes.substr(bytes.size() - std::min(byte_count, bytes.size()));
  }
  bool HasSameContent(std::string_view path,
                      const Ref<Files>& other) const;  // has the same content

  // All assets of a kind. A picture is decoded when it is drawn first.
  List<Ref<Sprite>> Sprites(const Ref<Files>& but = nullptr);  // without the atlases of `but`
  List<Ref<Clip>> AnimationClips();                            // from clips.xml
  Ref<Sound> ReadSound(std::string_view path);
  Ref<FigureData> ReadFigure(std::string_view path);
  Ref<Template> ReadTemplate(std::string_view path);
};

// Downloads each version of a bundle once, and keeps the file.
class BundleCache {
 public:
  // Bundles in the folder `built_in` needn't be downloaded.
  static void OpenAndCleanUp(const std::string& path, const std::string& built_in = "");
  // The address of a built-in bundle, or "".
  static std::string BuiltInUrl(const std::string& name);
  static const std::string& Path();
  static bool Has(const std::string& url, uint32_t version);
  struct Load : Record {
    struct NotMapped {};
    float progress = 0;
    bool done = false;
    Ref<Files> files;  // null if the download failed or the CRC was wrong
    std::string error;
  };
  static Ref<Load> Fetch(const std::string& url, uint32_t version_to_keep, uint32_t crc);
  // Letters, digits, "_", "-" and "." only, and no "..".
  static bool IsSafeName(std::string_view name);
};

// Texts by key and language; from text/LANGUAGE/AREA.txt.
namespace texts {
void Add(const Ref<Files>& files);
void SetLanguageAndRefreshTexts(std::string language);  // "en", "ko", "ar", ...
const std::string& Language();
bool IsRightToLeft();
const std::string* Find(std::string_view key);  // in the current language, or else in English
}  // namespace texts

}  // namespace engine
