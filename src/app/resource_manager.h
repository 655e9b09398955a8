// Every picture, sound, figure and screen template, by its path or name. The last part of a path
// counts; the folders only tell a reader what it is.
#pragma once

#include <deque>

#include "engine/assets/bundle.h"
#include "state/forward.h"

namespace ostravel {

class ResourceManager : public Object {
 public:
  static constexpr int NORMAL = 0, BUNDLE = 1;
  int mode = NORMAL;  // what is built in, or also what the bundles hold
  Map<Ref<Files>> bundleMap;
  Map<Ref<Sprite>> urls;  // pictures from the web, by their address

  ResourceManager();
  ~ResourceManager() override;
  // What comes with the program; set before anything else.
  static void SetBuiltin(const Ref<Files>& files);
  void InitMap();
  void LoadResource(const Ref<Files>& bundle);
  void InitPools();
  void SetPool(const std::string& name, int count);

  // Sprite, Clip, Sound or FigureData; none when there is no such thing.
  template <class T>
  Ref<T> Get(const std::string& path);
  std::string Read(const std::string& path);  // a built-in text, "" when missing

  Ref<Template> GetPrefab(const std::string& name);  // throws when there is none
  bool HasPrefab(const std::string& name) const;
  Ptr<Node> Instant(const std::string& name, const Ptr<Node>& parent);
  template <class T>
  Ptr<T> Instant(const Ptr<Node>& parent) {
    return Instant(ClassOf<T>().name, parent)->template Get<T>();
  }
  template <std::same_as<bool> B>  // and nothing that only converts to it, like a pointer
  Ptr<Node> Instant(const std::string& name, B fromPool) {
    return fromPool ? Pooled(name) : Instant(name, Ptr<Node>());
  }
  void ReturnToPool(const Ptr<Node>& object);

 private:
  void Index(const Ref<Files>& files);
  Ptr<Node> Pooled(const std::string& name);
  Map<Ref<Sprite>> sprites;
  Map<Ref<Sound>> audios;
  Map<Ref<Clip>> anims;
  Map<Ref<Template>> prefabs;
  Map<Ref<FigureData>> spines;
  struct Place {
    Ref<Files> files;
    std::string path;
  };
  std::map<std::string, Place> pathMap;  // templates, figures and sounds, by their lower-case name
  std::map<std::string, std::deque<Ptr<Node>>> pools;
};

template <>
Ref<Sprite> ResourceManager::Get<Sprite>(const std::string& path);
template <>
Ref<Clip> ResourceManager::Get<Clip>(const std::string& path);
template <>
Ref<Sound> ResourceManager::Get<Sound>(const std::string& path);
template <>
Ref<FigureData> ResourceManager::Get<FigureData>(const std::string& path);

}  // namespace ostravel
