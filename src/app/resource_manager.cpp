#include "app/resource_manager.h"

#include <algorithm>

#include "app/common.h"
#include "ui/ui.h"

namespace ostravel {
namespace {

std::string Lower(std::string text) {
  std::transform(text.begin(), text.end(), text.begin(), ::tolower);
  return text;
}

std::string Last(std::string_view path) { return std::string(path.substr(path.rfind('/') + 1)); }

// The name of a file without folders and ending.
std::string Stem(std::string_view path) {
  std::string name = Last(path);
  return name.substr(0, name.find('.'));
}

Ref<Files> builtin;

}  // namespace

ResourceManager::ResourceManager() {
  InitMap();
  Library library;
  library.sprite = [this](std::string_view name) { return Get<Sprite>(std::string(name)); };
  library.figure = [this](std::string_view name) { return Get<FigureData>(std::string(name)); };
  library.clip = [this](std::string_view name) { return Get<Clip>(std::string(name)); };
  library.named = [this](std::string_view name) {
    return HasPrefab(std::string(name)) ? GetPrefab(std::string(name)) : nullptr;
  };
  library.text = [](std::string_view key) { return Common::GetI2Text(std::string(key)); };
  SetLibrary(std::move(library));
}

ResourceManager::~ResourceManager() { SetLibrary({}); }

void ResourceManager::SetBuiltin(const Ref<Files>& files) { builtin = files; }

void ResourceManager::InitMap() {
  sprites.clear();
  audios.clear();
  anims.clear();
  prefabs.clear();
  spines.clear();
  pathMap.clear();
  if (builtin) Index(builtin);
}

void ResourceManager::LoadResource(const Ref<Files>& bundle) {
  std::string name = bundle->name.substr(std::min<size_t>(7, bundle->name.size()));  // "kingdom"
  if (bundleMap.Has(name)) throw Missing("second bundle " + name);
  bundleMap[name] = bundle;
  Index(bundle);
}

void ResourceManager::Index(const Ref<Files>& files) {
  if (files->Has("theme.xml")) theme::Load(files->Bytes("theme.xml"), "theme.xml");
  texts::Add(*files);
  for (auto& sprite : files->Sprites()) sprites.emplace(sprite->name, sprite);
  for (auto& clip : files->Clips()) anims.emplace(clip->name, clip);
  for (const std::string& path : files->Paths()) {
    if (path.starts_with("templates/") && path.ends_with(".xml"))
      pathMap.emplace("template " + Template::Key(Stem(path)), Place{files, path});
    if (path.starts_with("figures/") && path.ends_with(".json"))
      pathMap.emplace("figure " + Lower(Stem(path)), Place{files, path});
    if (path.starts_with("sound/"))
      pathMap.emplace("sound " + Lower(Stem(path)), Place{files, path});
  }
  if (!UI::font) UI::font = Font::Get("Lato");
}

void ResourceManager::InitPools() {
  pools.clear();
  SetPool("objMovingResource", 500);
  SetPool("NodeResearch", 100);
}

void ResourceManager::SetPool(const std::string& name, int count) {
  auto& pool = pools[name];
  if (!HasPrefab(name)) return;
  for (int i = 0; i < count; i++) {
    auto object = Instant(name, false);
    object->SetActive(false);
    pool.push_back(object);
  }
}

// --- by their path

template <>
Ref<Sprite> ResourceManager::Get<Sprite>(const std::string& path) {
  return sprites.Get(Last(path));
}

template <>
Ref<Clip> ResourceManager::Get<Clip>(const std::string& path) {
  return anims.Get(Last(path));
}

template <>
Ref<Sound> ResourceManager::Get<Sound>(const std::string& path) {
  std::string name = Last(path);
  if (audios.Has(name)) return audios[name];
  auto it = pathMap.find("sound " + Lower(name));
  return audios[name] =
             it == pathMap.end() ? nullptr : it->second.files->LoadSound(it->second.path);
}

template <>
Ref<FigureData> ResourceManager::Get<FigureData>(const std::string& path) {
  std::string name = Last(path);
  if (size_t end = name.find("_SkeletonData"); end != std::string::npos) name.resize(end);
  if (spines.Has(name)) return spines[name];
  auto it = pathMap.find("figure " + Lower(name));
  return spines[name] =
             it == pathMap.end() ? nullptr : it->second.files->LoadFigure(it->second.path);
}

std::string ResourceManager::Read(const std::string& path) {
  std::string text;
  if (builtin)
    for (const char* ending : {"", ".json", ".txt"})
      if (text.empty()) text = builtin->Bytes(Lower(path) + ending);
  std::erase(text, '\r');
  return text;
}

// --- screens and rows

bool ResourceManager::HasPrefab(const std::string& name) const {
  std::string key = Template::Key(name);
  return prefabs.Has(key) || pathMap.count("template " + key);
}

Ref<Template> ResourceManager::GetPrefab(const std::string& name) {
  std::string key = Template::Key(name);
  if (prefabs.Has(key)) return prefabs[key];
  auto it = pathMap.find("template " + key);
  if (it == pathMap.end()) throw Missing("no template " + name);
  return prefabs[key] = it->second.files->LoadTemplate(it->second.path);
}

Ptr<Node> ResourceManager::Instant(const std::string& name, const Ptr<Node>& parent) {
  Node* object = GetPrefab(name)->Make(parent.get());
  object->name = name;
  if (parent) object->layer = parent->layer;
  return object;
}

Ptr<Node> ResourceManager::Pooled(const std::string& name) {
  auto it = pools.find(name);
  if (it == pools.end()) throw Missing("no pool " + name);
  while (!it->second.empty()) {
    auto object = it->second.front();
    it->second.pop_front();
    if (!object) continue;  // gone with its scene
    object->SetActive(true);
    return object;
  }
  return Instant(name, Ptr<Node>());
}

void ResourceManager::ReturnToPool(const Ptr<Node>& object) {
  auto it = pools.find(object->name);
  if (it == pools.end()) throw Missing("no pool " + object->name);
  object->SetActive(false);
  it->second.push_back(object);
}

}  // namespace ostravel
