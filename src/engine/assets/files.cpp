#include <fcntl.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "engine/assets/bundle.h"
#include "engine/data/text.h"

namespace engine {
namespace {

namespace fs = std::filesystem;

class FolderFiles : public Files {
 public:
  explicit FolderFiles(std::string root) : root_(std::move(root)) {}

  List<std::string> Paths() const override {
    List<std::string> paths;
    std::error_code error;
    for (auto it = fs::recursive_directory_iterator(root_, error);
         !error && it != fs::recursive_directory_iterator(); it.increment(error))
      if (it->is_regular_file(error))
        paths.Add(it->path().lexically_relative(root_).generic_string());
    std::sort(paths.begin(), paths.end());
    return paths;
  }
  bool Has(std::string_view path) const override {
    std::error_code error;
    return IsInside(path) && fs::is_regular_file(root_ / path, error);
  }
  std::string Bytes(std::string_view path) const override { return Head(path, SIZE_MAX); }
  std::string Head(std::string_view path, size_t byte_count) const override {
    if (!Has(path)) return "";
    std::ifstream file(root_ / path, std::ios::binary | std::ios::ate);
    std::string head(std::min(byte_count, size_t(std::max<std::streamoff>(file.tellg(), 0))), 0);
    file.seekg(0);
    file.read(head.data(), std::streamsize(head.size()));
    head.resize(size_t(file.gcount()));
    return head;
  }
  std::string Tail(std::string_view path, size_t byte_count) const override {
    if (!Has(path)) return "";
    std::ifstream file(root_ / path, std::ios::binary | std::ios::ate);
    std::string tail(std::min(byte_count, size_t(file.tellg())), 0);
    file.seekg(-std::streamoff(tail.size()), std::ios::end);
    file.read(tail.data(), std::streamsize(tail.size()));
    return tail;
  }

 private:
  static bool IsInside(std::string_view path) {
    for (const fs::path& part : fs::path(path))
      if (part == "..") return false;
    return !path.starts_with('/');
  }
  fs::path root_;
};

constexpr std::string_view kMagic = "OSTBNDL1";
constexpr int64_t kMostUnpacked = 64 << 20;  // limit in bytes

class BundleFiles : public Files {
 public:
  ~BundleFiles() override {
    if (file_ >= 0) close(file_);
  }

  bool Open(const std::string& path, uint32_t crc) {
    file_ = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (file_ < 0) return false;
    int64_t size = 0;
    uint32_t found = 0;
    std::string part(1 << 16, 0);
    for (ssize_t n; (n = pread(file_, part.data(), part.size(), size)) > 0; size += n)
      found = Crc32(std::string_view(part).substr(0, size_t(n)), found);
    std::string head = Read(0, kMagic.size() + 4);
    if (found != crc || size < int64_t(head.size()) || !head.starts_with(kMagic)) return false;
    int64_t length = 0;
    for (size_t i = 4; i-- > 0;) length = length << 8 | uint8_t(head[kMagic.size() + i]);
    start_ = int64_t(head.size()) + length;
    if (start_ > size || length > kMostUnpacked) return false;
    Json index = Json::Parse(Read(int64_t(head.size()), size_t(length)));
    name = index["name"].Str();
    index["files"].Each([&](const std::string& file, const Json& place) {
      int64_t from = place[0].Long(), bytes = place[1].Long(), whole = place[2].Long();
      if (from >= 0 && bytes >= 0 && from <= size - start_ && bytes <= size - start_ - from)
        files_[file] = {from, bytes, std::min(whole, kMostUnpacked)};
    });
    return index.IsObject();
  }

  List<std::string> Paths() const override {
    List<std::string> paths;
    for (auto& [path, place] : files_) paths.Add(path);
    return paths;
  }
  bool Has(std::string_view path) const override { return files_.find(path) != files_.end(); }
  std::string Bytes(std::string_view path) const override {
    auto it = files_.find(path);
    if (it == files_.end()) return "";
    const auto [from, size, whole] = it->second;
    std::string bytes = Read(start_ + from, size_t(size));
    return whole > 0 ? Gunzip(bytes, size_t(whole)).value_or("") : bytes;
  }
  std::string Head(std::string_view path, size_t byte_count) const override {
    auto it = files_.find(path);
    if (it == files_.end()) return "";
    const auto [from, size, whole] = it->second;
    if (whole > 0) return Files::Head(path, byte_count);
    return Read(start_ + from, std::min(byte_count, size_t(size)));
  }
  std::string Tail(std::string_view path, size_t byte_count) const override {
    auto it = files_.find(path);
    if (it == files_.end()) return "";
    const auto [from, size, whole] = it->second;
    if (whole > 0) return Files::Tail(path, byte_count);
    const int64_t length = std::min(int64_t(byte_count), size);
    return Read(start_ + from + size - length, size_t(length));
  }

 private:
  std::string Read(int64_t from, size_t count) const {
    std::string bytes(count, 0);
    size_t done = 0;
    for (ssize_t n; done < count; done += size_t(n))
      if ((n = pread(file_, bytes.data() + done, count - done, from + int64_t(done))) <= 0) break;
    bytes.resize(done);
    return bytes;
  }

  struct Place {
    int64_t from, size, whole;  // whole: unpacked size, or 0 if it isn't packed
  };
  int file_ = -1;
  int64_t start_ = 0;  // offset of the files, after the index
  std::map<std::string, Place, std::less<>> files_;
};

Ref<Sprite> ReadSprite(const std::string& name, const Json& json, const List<Ref<Texture>>& pages) {
  Ref<Texture> page = pages.Get(json["page"].Int());
  if (!page) return nullptr;
  Json at = json["at"], size = json["size"], slice = json["slice"], pivot = json["pivot"];
  auto sprite = Sprite::Part(page, at[0].Int(), at[1].Int(), at[2].Int(), at[3].Int());
  sprite->name = name;
  if (size) sprite->size = {size[0].Float(), size[1].Float()};
  if (sprite->w <= 0 || sprite->h <= 0 || sprite->size.x <= 0 || sprite->size.y <= 0)
    return nullptr;
  float across = sprite->size.x / float(sprite->w), down = sprite->size.y / float(sprite->h);
  if (slice)
    sprite->slice = {slice[0].Float() * down, slice[1].Float() * across, slice[2].Float() * down,
                     slice[3].Float() * across};
  if (pivot)
    sprite->pivot = {pivot[0].Float() / sprite->size.x, 1 - pivot[1].Float() / sprite->size.y};
  return sprite;
}

std::string Stem(std::string_view path) { return fs::path(path).stem().string(); }

}  // namespace

Ref<Files> Files::Folder(const std::string& path) { return new FolderFiles(path); }

Ref<Files> Files::Bundle(const std::string& path, uint32_t crc) {
  Ref<BundleFiles> bundle = new BundleFiles;
  return bundle->Open(path, crc) ? Ref<Files>(bundle) : nullptr;
}

// Compares only the beginning and end: a picture begins with its size and palette, and ends with a
// checksum of its pixels.
bool Files::HasSameContent(std::string_view path, const Ref<Files>& other) const {
  if (!Has(path) || !other->Has(path)) return false;
  if (!path.ends_with(".png")) return Bytes(path) == other->Bytes(path);
  constexpr size_t kPalette = 1 << 11, kSum = 32;
  return Head(path, kPalette) == other->Head(path, kPalette) &&
         Tail(path, kSum) == other->Tail(path, kSum);
}

List<Ref<Sprite>> Files::Sprites(const Ref<Files>& but) {
  List<Ref<Sprite>> sprites;
  for (const std::string& path : Paths()) {
    if (!path.starts_with("atlas/") || !path.ends_with(".json")) continue;
    Json atlas = Json::Parse(Bytes(path));
    List<std::string> pictures;
    for (int i = 0; i < atlas["pages"].Count(); i++)
      pictures.Add("atlas/" + atlas["pages"][i].Str());
    if (but && HasSameContent(path, but) &&
        std::all_of(pictures.begin(), pictures.end(),
                    [&](const std::string& picture) { return HasSameContent(picture, but); }))
      continue;
    List<Ref<Texture>> pages;
    const Ref<Files> self = this;
    for (const std::string& picture : pictures)
      pages.Add(
          Texture::LoadLazily(Head(picture, 24), [self, picture] { return self->Bytes(picture); }));
    atlas["sprites"].Each([&](const std::string& name, const Json& json) {
      if (Ref<Sprite> sprite = ReadSprite(name, json, pages))
        sprites.Add(sprite);
      else
        log::Error(path + ": no picture for " + name);
    });
  }
  return sprites;
}

List<Ref<Clip>> Files::AnimationClips() {
  return Has("clips.xml") ? Clip::Parse(Bytes("clips.xml"), "clips.xml") : List<Ref<Clip>>();
}

Ref<Sound> Files::ReadSound(std::string_view path) {
  return Has(path) ? Sound::Load(Stem(path), Bytes(path)) : nullptr;
}

static std::string PathBeside(std::string_view path, const std::string& name) {
  return (fs::path(path).parent_path() / fs::path(name).filename()).string();
}

// Reads the description of a figure. It may name another figure in the same folder, whose values it
// inherits.
static Json FigureDescription(const Files& files, std::string_view path) {
  Json description = Json::Parse(files.Bytes(path));
  for (int far = 0; far < 3 && description.Has("like"); ++far) {
    Json other = Json::Parse(files.Bytes(PathBeside(path, description["like"].Str() + ".json")));
    description.Remove("like");
    other.Each([&](const std::string& member, const Json& value) {
      if (!description.Has(member)) description.Set(member, value);
    });
  }
  return description;
}

Ref<FigureData> Files::ReadFigure(std::string_view path) {
  if (!Has(path)) return nullptr;
  Json description = FigureDescription(*this, path);
  const Json image = description["image"];
  const Ref<Files> self = this;
  List<Ref<Texture>> pictures;
  auto add = [&](const Json& name) {
    const std::string file = PathBeside(path, name.Str());
    pictures.Add(Texture::LoadLazily(Head(file, 24), [self, file] { return self->Bytes(file); }));
  };
  for (int i = 0; i < image.Count(); i++) add(image[i]);
  if (!image.IsArray()) add(image);
  return description ? FigureData::Load(Stem(path), description, pictures) : nullptr;
}

Ref<Template> Files::ReadTemplate(std::string_view path) {
  return Has(path) ? Template::Parse(Stem(path), Bytes(path), path) : nullptr;
}

}  // namespace engine
