// Finds every picture, sound, figure and template by its path or name. Only the last part of a path
// counts; the folders are for readers.
#pragma once

#include <deque>

#include "engine/assets/bundle.h"
#include "state/forward.h"

namespace ostravel {

class ResourceManager : public Object {
 public:
  static constexpr int NORMAL = 0, BUNDLE = 1;
  int mode = NORMAL;  // only built-in files, or also those of bundles
  Map<Ref<Files>> bundleMap;
  Map<Ref<Sprite>> urls;  // pictures from the web, by address

  ResourceManager();
  ~ResourceManager() override;
  // The built-in files; set at the very start.
  static void SetBuiltin(const Ref<Files>& files);
  void InitMap();
  void LoadResource(const Ref<Files>& bundle);
  void InitPools();
  void SetPool(const std::string& name, int count);

  // T is Sprite, Clip, Sound or FigureData. Null if nothing has this path.
  template <class T>
  Ref<T> Get(const std::string& path);
  std::string Read(const std::string& path);  // a built-in text, "" if it is missing

  Ref<Template> GetPrefab(const std::string& name);  // throws if there is none
  bool HasPrefab(const std::string& name) const;
  Ptr<Node> Instant(const std::string& name, const Ptr<Node>& parent);
  template <class T>
  Ptr<T> Instant(const Ptr<Node>& parent) {
    return Instant(ClassOf<T>().name, parent)->template Get<T>();
  }
  // accepts only a bool, and nothing that converts to it, such as a pointer
  template <std::same_as<bool> B>
  Ptr<Node> Instant(const std::string& name, B fromPool) {
    return fromPool ? TakeFromPool(name) : Instant(name, Ptr<Node>());
  }
  void ReturnToPool(const Ptr<Node>& object);

  // --- names and descriptions by code, in the player's language, or ""
  std::string GetBuildingName(int code);
  std::string GetResearchName(int code);
  std::string GetTroopName(int code);
  std::string GetTroopType(int type);
  std::string GetMonsterName(int code);
  std::string GetCharmName(int code);
  std::string GetCharmName(const Ref<FieldObject>& object);
  std::string GetFieldObjectName(int code, int level);  // -1: without a level
  std::string GetFieldObjectName(const Ref<FieldObject>& object);
  std::string GetItemName(const Ref<JDItem>& item);
  std::string GetItemDesc(const Ref<JDItem>& item);
  std::string GetSkillName(int code);
  std::string GetShrineSkillName(int code);
  std::string GetAbilityName(int code);
  std::string GetAbilityDesc(int type, float value, int code);  // " +25.0%"
  std::string GetResourceNftStatus(int status);
  std::string GetQuestName(const Ref<JDQuest>& row);
  std::string GetQuestDesc(const Ref<JDQuest>& row, const Ref<QuestData>& quest);
  std::string GetEventDesc(const Ref<JDEvent>& row);
  std::string GetTaskHelpDesc(int taskCode, const Json& param);
  std::string GetKingdomAniName(int level);
  std::string GetKingdomSkinAniName(int itemCode);
  std::string GetCVCLeague(int league);  // path of a picture
  std::string GetDragoImageUrl(int tokenId);
  std::string GetDragoEggImageUrl(int tokenId);

  // --- pictures by code, or null
  Ref<Sprite> GetResourceSpr(int indexOrCode);
  Ref<Sprite> GetItemIcon(int code);
  Ref<Sprite> GetItemIcon(const Ref<JDItem>& item);
  Ref<Sprite> GetItemImage(int code);
  Ref<Sprite> GetItemBG(const Ref<JDItem>& item);
  Ref<Sprite> GetItemFrame(const Ref<JDItem>& item);
  Ref<Sprite> GetGradeBG(int grade);
  Ref<Sprite> GetGradeFrame(int grade);
  Ref<Sprite> GetPieceGradeBG(int grade);
  Ref<Sprite> GetPieceGradeFrame(int grade);
  Ref<Sprite> GetSkinTitleBG(int grade);
  Ref<Sprite> GetBuildingSpr(int code);
  Ref<Sprite> GetBuildWallSprite(int code);  // under construction
  Ref<Sprite> GetUIBuildingSpr(int code, int variant = -1);
  Ref<Sprite> GetUIAllyBuildingSpr(const std::string& code);
  Ref<Sprite> GetUIItemSpr(int code);
  Ref<Sprite> GetHarvestImage(int code);
  Ref<Sprite> GetHarvestBGImage(bool full);
  Ref<Sprite> GetKingdomMenuHarvestIcon(int code);
  Ref<Sprite> GetImageTroop(int code);
  Ref<Sprite> GetUITroopSpr(int code);    // monsters too
  Ref<Sprite> GetUITroop_sSpr(int code);  // small
  Ref<Sprite> GetUITroopFrameSpr(int code);
  Ref<Sprite> GetTroopBG(int code);
  Ref<Sprite> GetTroopFrame(int code);
  Ref<Sprite> GetStatIcon(const std::string& name);
  Ref<Sprite> GetSkillIcon(int code);
  Ref<Sprite> GetResearchIcon(int code);
  Ref<Sprite> GetQuestIcon(const Ref<JDQuest>& row);
  Ref<Sprite> GetTaskBackSpr(bool active);
  Ref<Sprite> GetMailTitleBg(int type, bool sent);
  Ref<Sprite> GetMailTitle(int type, bool sent, const Json& subject);
  Ref<Sprite> GetBattleResult(bool attacker, bool win);
  Ref<Sprite> GetEmojiImage(const std::string& key, int frame);
  Ref<Sprite> GetTitleBG(int code);
  Ref<Sprite> GetTitleIcon(int code);
  Ref<Sprite> GetServerTier(int tier);
  Ref<Sprite> GetWalletIcon(const std::string& wallet);
  Ref<Sprite> GetAllyMenuIcon(const std::string& key);
  Ref<Sprite> GetAllyFlagBack(int shape);
  Ref<Sprite> GetAllyFlagPattern(int pattern);
  Ref<Sprite> GetDragoParts(int part, int attribute);
  Ref<Sprite> GetDragoPartsFrame(int grade);
  Ref<Sprite> GetDragoFrame(int grade);
  Ref<Sprite> GetDragoBg(int grade);
  Ref<Sprite> GetDragoEggFrame();
  Ref<Sprite> GetDragoEggBg();

  // --- objects of the world map; some look different to their owner and his alliance
  Ref<Sprite> GetKingdomSpr(int level);
  Ref<Sprite> GetFieldObjectSpr(int code);
  Ref<Sprite> GetFieldObjectIconSpr(int code);
  Ref<Sprite> GetShrineSpr(int code);
  Ref<Sprite> GetFieldObjectRibbon(const Ref<FieldObject>& object);
  Ref<Sprite> GetGatherSpr(const Ref<FieldObject>& object);
  Ref<Sprite> GetKingdomTagSpr(const Ref<FieldObject>& object);
  Ref<Sprite> GetKingdomTagLiteSpr(const Ref<FieldObject>& object);
  int GetKingdomTagColor(const Ref<FieldObject>& object);

 private:
  struct Place {
    Ref<Files> files;
    std::string path;
    Ref<Record> loaded;  // loaded when the file is requested first
  };
  struct Index {
    Map<Ref<Sprite>> sprites;
    Map<Ref<Clip>> clips;
    Map<Place> files;  // templates, figures and sounds
  };
  void Add(const Ref<Files>& files, Index& index);
  template <class T>
  Ref<T> GetOrLoad(const std::string& key, Ref<T> (Files::*load)(std::string_view));
  Ptr<Node> TakeFromPool(const std::string& name);

  Index program, downloaded;  // a downloaded file replaces a built-in one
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
