#include "state/resource_manager.h"

#include <algorithm>

#include "services/common.h"
#include "services/core.h"
#include "services/on.h"

namespace ostravel {
namespace {

std::string Lower(std::string text) {
  std::transform(text.begin(), text.end(), text.begin(), ::tolower);
  return text;
}

std::string LastPart(std::string_view path) {
  return std::string(path.substr(path.rfind('/') + 1));
}

// A file name without folders and extension.
std::string FileStem(std::string_view path) {
  std::string name = LastPart(path);
  return name.substr(0, name.find('.'));
}

// Key of files that are found by their name alone: templates, figures and sounds. "" for others.
std::string TemplateFigureOrSoundKey(const std::string& path) {
  if (path.starts_with("templates/") && path.ends_with(".xml"))
    return "template " + Template::Key(FileStem(path));
  if (path.starts_with("figures/") && path.ends_with(".json"))
    return "figure " + Lower(FileStem(path));
  if (path.starts_with("sound/")) return "sound " + Lower(FileStem(path));
  return "";
}

// The picture that belongs to a figure's description.
std::string ReplaceFigureByPicture(const std::string& file) {
  if (!file.starts_with("figures/")) return file;
  return file.substr(0, file.rfind('.')) + ".png";
}

Ref<Files> builtin;

// Parent of pooled objects, which survive their scenes.
Node* PoolRoot() {
  static Ptr<Node> shelf;
  if (!shelf) {
    shelf = Node::Create("Pools");
    shelf->KeepRootAcrossScenes();
    shelf->SetActive(false);
  }
  return shelf.get();
}

const On<Core::Starting> begins{[](const Core::Starting&) { Core::res(); }};

}  // namespace

Ptr<ResourceManager> Core::res() { return LazyService<ResourceManager>(); }

ResourceManager::ResourceManager() {
  if (builtin) Add(builtin, program);
  Library library;
  library.sprite = [this](std::string_view name) { return Get<Sprite>(std::string(name)); };
  library.figure = [this](std::string_view name) { return Get<FigureData>(std::string(name)); };
  library.sound = [this](std::string_view name) { return Get<Sound>(std::string(name)); };
  library.clip = [this](std::string_view name) { return Get<Clip>(std::string(name)); };
  library.named = [this](std::string_view name) {
    return HasPrefab(std::string(name)) ? GetPrefab(std::string(name)) : nullptr;
  };
  library.text = [](std::string_view key) { return Common::GetI2Text(std::string(key)); };
  SetLibrary(std::move(library));
}

ResourceManager::~ResourceManager() { SetLibrary({}); }

void ResourceManager::SetBuiltin(const Ref<Files>& files) { builtin = files; }

// Also restores built-in files that downloads had replaced.
void ResourceManager::InitMap() {
  if (downloaded.sprites.empty() && downloaded.files.empty()) return;
  program = downloaded = Index();
  if (builtin) Add(builtin, program);
}

void ResourceManager::LoadResource(const Ref<Files>& bundle) {
  std::string name = bundle->name.substr(std::min<size_t>(7, bundle->name.size()));  // "kingdom"
  if (bundleMap.Has(name)) throw Missing("second bundle " + name);
  bundleMap[name] = bundle;
  Add(bundle, downloaded);
}

void ResourceManager::Add(const Ref<Files>& files, Index& index) {
  // Files that the program has, too, aren't loaded twice; newer ones replace them.
  const Ref<Files> own = files == builtin ? nullptr : builtin;
  auto shared = [&](const std::string& path) { return own && files->HasSameContent(path, own); };

  if (files->Has("theme.xml") && !shared("theme.xml"))
    theme::Load(files->Bytes("theme.xml"), "theme.xml");
  texts::Add(files);
  for (auto& sprite : files->Sprites(own)) {
    if (own) program.sprites.erase(sprite->name);
    index.sprites.emplace(sprite->name, sprite);
  }
  for (auto& clip : files->AnimationClips()) index.clips.emplace(clip->name, clip);
  for (const std::string& path : files->Paths()) {
    std::string key = TemplateFigureOrSoundKey(path);
    if (key.empty() || (shared(path) && shared(ReplaceFigureByPicture(path)))) continue;
    if (own) program.files.erase(key);
    index.files.emplace(key, Place{files, path, nullptr});
  }
}

template <class T>
Ref<T> ResourceManager::GetOrLoad(const std::string& key, Ref<T> (Files::*load)(std::string_view)) {
  for (Index* index : {&downloaded, &program}) {
    auto it = index->files.find(key);
    if (it == index->files.end()) continue;
    Place& place = it->second;
    if (!place.loaded) place.loaded = (place.files.get()->*load)(place.path);
    return place.loaded.As<T>();
  }
  return nullptr;
}

void ResourceManager::InitPools() {
  pools.clear();
  SetPool("objMovingResource", 500);
  SetPool("NodeResearch", 100);
}

void ResourceManager::SetPool(const std::string& name, int count) {
  pools[name];
  if (!HasPrefab(name)) return;
  for (int i = 0; i < count; i++) ReturnToPool(Instant(name, false));
}

// --- files by path

template <>
Ref<Sprite> ResourceManager::Get<Sprite>(const std::string& path) {
  std::string name = LastPart(path);
  auto sprite = downloaded.sprites.Get(name);
  return sprite ? sprite : program.sprites.Get(name);
}

template <>
Ref<Clip> ResourceManager::Get<Clip>(const std::string& path) {
  std::string name = LastPart(path);
  auto clip = downloaded.clips.Get(name);
  return clip ? clip : program.clips.Get(name);
}

template <>
Ref<Sound> ResourceManager::Get<Sound>(const std::string& path) {
  return GetOrLoad("sound " + Lower(LastPart(path)), &Files::ReadSound);
}

template <>
Ref<FigureData> ResourceManager::Get<FigureData>(const std::string& path) {
  std::string name = LastPart(path);
  return GetOrLoad("figure " + Lower(name.substr(0, name.find("_SkeletonData"))),
                   &Files::ReadFigure);
}

std::string ResourceManager::Read(const std::string& path) {
  std::string text;
  if (builtin)
    for (const char* ending : {"", ".json", ".txt"})
      if (text.empty()) text = builtin->Bytes(Lower(path) + ending);
  std::erase(text, '\r');
  return text;
}

// --- templates

bool ResourceManager::HasPrefab(const std::string& name) const {
  std::string key = "template " + Template::Key(name);
  return downloaded.files.Has(key) || program.files.Has(key);
}

Ref<Template> ResourceManager::GetPrefab(const std::string& name) {
  auto prefab = GetOrLoad("template " + Template::Key(name), &Files::ReadTemplate);
  if (!prefab) throw Missing("no template " + name);
  return prefab;
}

Ptr<Node> ResourceManager::Instant(const std::string& name, const Ptr<Node>& parent) {
  Node* object = GetPrefab(name)->Make(parent.get());
  object->name = name;
  if (parent) object->layer = parent->layer;
  return object;
}

Ptr<Node> ResourceManager::TakeFromPool(const std::string& name) {
  auto it = pools.find(name);
  if (it == pools.end()) throw Missing("no pool " + name);
  while (!it->second.empty()) {
    auto object = it->second.front();
    it->second.pop_front();
    if (!object) continue;  // the object was destroyed elsewhere
    object->SetParent(nullptr);
    object->SetActive(true);
    return object;
  }
  return Instant(name, Ptr<Node>());
}

void ResourceManager::ReturnToPool(const Ptr<Node>& object) {
  auto it = pools.find(object->name);
  if (it == pools.end()) throw Missing("no pool " + object->name);
  object->SetActive(false);
  object->SetParent(PoolRoot());
  it->second.push_back(object);
}

}  // namespace ostravel
