// The game server's requests, one method each. A method only queues its request; the reply comes
// as an event named by the path.
#pragma once

#include <initializer_list>
#include <optional>

#include "state/forward.h"

namespace ostravel {

// Every method is static and the class has no data members, so nothing is remembered between two
// calls: an id or key that one reply brings has to be kept by the caller and passed to the next
// request. The methods return nothing, so success or failure can't be read from the call itself.
// Many neighbouring parameters share a type, and the compiler won't notice two swapped arguments;
// check the order against the declaration. Default arguments are filled in at the call, so callers
// must be rebuilt when one changes.
class APIService {
 public:
  // --- account, login, wallet
  static void Connect();
  static void SetDeviceInfo();
  static void CaptchaConfirm(const std::string& value);
  // Takes the same two texts as SocialLink, so only the method name tells a login from a link.
  static void SocialLogin(const std::string& authType, const std::string& token);
  static void EmailLogin(const std::string& email, const std::string& password);
  // The second text is a userKey, not the token that SocialLogin takes, though the types are the
  // same.
  static void Login(const std::string& authType, const std::string& userKey);
  static void Join(const std::string& authType, const std::string& userKey,
                   const std::string& password);
  static void EmailJoin(const std::string& email, const std::string& password);
  static void EmailVerifyResend(const std::string& email);
  static void SocialLink(const std::string& authType, const std::string& token);
  static void KlipLinkPrepare();
  // The requestKey must come from the caller, as KlipLinkPrepare returns nothing and the class
  // stores nothing.
  static void KlipLink(const std::string& requestKey);
  static void WalletLink(const std::string& wallet);
  static void GetWalletVerifyKey();
  static void WalletCertify(const std::string& key, const std::string& id);
  static void GetWalletInfo();
  static void ChangeWalletNetwork(const std::string& strNetwork);
  static void CheckVersion(const std::string& platform);
  static void DeleteAccount();
  // This and RouletteCheck are the only methods that take a url from their caller.
  static void CallbackItemUpdate(const std::string& url, int itemCode, int amount);

  // --- the city
  static void EnterKingdom();
  // The code is text here, while building, troop and item codes are ints. An int variable won't
  // convert to it, but a literal 0 can compile as a null character pointer, from which a
  // std::string must not be built.
  static void TutorialFinish(const std::string& code);
  static void KingdomStatus();
  static void BuildingInfo(int position);
  // Wants a building code, whereas BuildingInfo and UpgradeBuildingInfo want a position. Both are
  // ints, so a mix-up compiles.
  static void BuildBuildingInfo(int buildingCode);
  // The last argument is an int, as in the upgrade, training and research methods, while isBuy in
  // TaskSpeedUp is a bool. A bool passed here arrives as 0 or 1.
  static void BuildBuilding(int position, int buildingCode, int instant);
  static void UpgradeBuildingInfo(int position);
  // The order differs from BuildBuilding: instant is second and level last. With the arguments of
  // BuildBuilding(3, 101, 0), this method would get 101 as instant and 0 as level.
  static void UpgradeBuilding(int position, int instant, int level);
  static void BuildingDemolish(int position);
  static void BuildingRecommend();
  static void HarvestResource(int position);
  static void TaskAll();
  // A task is named by a text id here and in the speed-up methods, but by an int position in
  // TaskClaim, so a caller that does both has to keep both.
  static void TaskCancel(const std::string& strId);
  static void TaskClaim(int position);
  static void TaskSpeedUpInfo(const std::string& strId);
  // Any non-zero int passed for isBuy turns into true without a warning being required, so keep
  // amount and isBuy in their places. HealSpeedUp takes the same arguments without the id.
  static void TaskSpeedUp(const std::string& strId, int code, int amount, bool isBuy);
  static void TrainBarrackInfo(int troopCode, int amount);
  static void TrainBarrack(int troopCode, int amount, int instant);
  // Shares its parameter list with TrainBarrack; only the name tells the two apart.
  static void PromoteBarrack(int troopCode, int amount, int instant);
  static void HospitalWounded();
  static void HospitalRecover();
  static void HealSpeedUpInfo();
  static void HealSpeedUp(int code, int amount, bool isBuy);
  static void HealInstant();
  static void ResearchList();
  static void ResearchInfo(int researchCode);
  static void Research(int researchCode, int instant);
  static void KingdomSupportTroops();
  static void KingdomSupportTroopsReturn(const std::string& moId);
  static void WallInfo();
  static void WallRepair();
  static void WallExtinguish();
  static void StartSearch(int searchType, int time);
  static void PackageAddGold();

  // --- profile, treasures, skills, worlds
  static void ProfileMy();
  static void ProfileOther(const std::string& kingdomId);
  static void ProfileChangeName(const std::string& name);
  // The image has no default, so a caller that has only a face code must still pass some text, at
  // the least an empty one.
  static void ProfileChangeFace(int faceCode, const std::string& image);
  static void ProfileMyHistory();
  static void ProfileOtherHistory(const std::string& kingdomId);
  static void ProfileRankingDashboard();
  static void ProfileRanking(int rankingType);
  static void ProfileTroops();
  static void TroopsDismiss(int code, int amount);
  // Without an argument kingdomId is an empty optional. That is not the same as TreasureList(""),
  // which holds a text of length zero.
  static void TreasureList(const std::optional<std::string>& kingdomId = {});
  static void TreasurePage(int page);
  // The item is named by its text id, while TreasureCompose and TreasureExchange take an int item
  // code.
  static void TreasureEquip(const std::string& itemId, bool equip);
  static void TreasureCompose(int itemCode);
  static void TreasureExchange(int itemCode, int amount);
  static void TreasureSkillUpgrade(const std::string& itemId, int skillIdx);
  static void SkinList(int type);
  // SkinEquip() passes an empty optional. To leave the id out, don't pass "" instead, since that
  // counts as a given id.
  static void SkinEquip(const std::optional<std::string>& itemId = {});
  // The type of loc checks neither its length nor its order. Location builds a place as world, x,
  // y, but fills in the world by itself, so it can't describe a place in another world.
  static void BookmarkAdd(const std::string& name, const List<int>& loc, int mark);
  // Neither name nor mark is passed, so loc alone has to tell which bookmark is meant.
  static void BookmarkRemove(const List<int>& loc);
  static void GetOption();
  // All three values go in with each call, so a caller that changes one must know the other two.
  // SetOption(true, false, true) gives push and gift as true and push_war as false.
  static void SetOption(bool push, bool push_war, bool gift);
  static void ClaimCoupon(const std::string& coupon);
  static void WorldList();
  static void WorldChange(int worldId);
  static void CheckMigration(int worldId);
  // Nothing here ties this to CheckMigration. A caller that wants the check first has to send it
  // and wait for its event.
  static void ImMigration(int worldId);
  static void SetMainLand(int landId);
  static void Review();
  static void Suggest(const std::string& content);
  static void MasteryDashboard(const std::string& kingdomId);
  static void MasteryList(int group);
  static void MasteryTrain(int code);
  static void MasteryReset();
  static void SkillList();
  // SkillUse(7) leaves targetId empty. A std::string converts to the optional by itself, so
  // SkillUse(7, id) needs no wrapping.
  static void SkillUse(int code, const std::optional<std::string>& targetId = {});
  static void SkillCheck(int code);

  // --- world map and marches
  static void Teleport(int x, int y, int type);
  static void FieldObjectInfo(const std::string& id);
  static void MarchInfo(const std::string& id, const List<int>& loc,
                        const std::optional<std::string>& rallyMoId = {});
  // A march without a dragoId simply ends its arguments at datas. The empty optional then stands
  // for the absent id.
  static void MarchStart(const std::string& id, int type, const List<int>& loc,
                         const List<Ref<TroopsData>>& datas,
                         const std::optional<std::string>& dragoId = {});
  // Takes a target, a place and a difficulty but no troop list, so it can't stand in for
  // MarchStart.
  static void MonsterInvadeStart(const std::string& id, const List<int>& loc, int difficulty);
  static void MarchDetail(const std::string& id);
  static void MarchReturn(const std::string& moId);
  static void MarchBoost(const std::string& moId);
  static void MarchSave(int page, const List<Ref<TroopsData>>& datas);
  // These are MarchStart's arguments with rallyTime and message put in before dragoId. The message
  // has no default: RallyStart(id, 5, loc, datas, 300, drago) compiles, but drago becomes the
  // message and dragoId stays empty. Pass an empty message to reach the last argument.
  static void RallyStart(const std::string& id, int type, const List<int>& loc,
                         const List<Ref<TroopsData>>& datas, int rallyTime,
                         const std::string& message,
                         const std::optional<std::string>& dragoId = {});
  // The troops come first here and the rally's id second. The dragoId is also a text, so it must
  // follow rallyMoId.
  static void RallyJoin(const List<Ref<TroopsData>>& datas, const std::string& rallyMoId,
                        const std::optional<std::string>& dragoId = {});
  static void RallyCancel(const std::string& rallyMoId);
  // The rally's id comes first, then the moId. Both are texts, so swapped ids still compile.
  static void RallyDismiss(const std::string& rallyMoId, const std::string& moId);
  static void SendEmojiFo(const std::string& foId, const std::string& code);
  // Differs from SendEmojiFo in the kind of id, moId here and foId there. The code is text in
  // both, unlike the int codes of items and skills.
  static void SendEmojiMo(const std::string& moId, const std::string& code);
  static void GetEmojiList();
  static void WorldmapObjects(int worldId);
  static void WorldmapShrines(int worldId);
  static void FieldBuildingInfo(const std::string& foId);
  static void FieldBuildingSupports(const std::string& foId);
  static void FieldSkinInfo(const std::string& id);

  // --- alliance: membership and settings
  static void AllianceInfo(const std::string& id);
  static void AllianceInfoMy();
  // No argument has a default. The three leading texts go in as tag, name, desc, and langCode
  // stands apart from them after the flag. The last two are ints, allowType before NftIdx.
  static void AllianceCreate(const std::string& tag, const std::string& name,
                             const std::string& desc, const Ref<AllianceFlagData>& flagData,
                             const std::string& langCode, int allowType, int NftIdx);
  static void AllianceJoin(const std::string& allianceId);
  static void AllianceSearch(const std::string& keyword, int page);
  static void AllianceRecommend();
  static void AllianceMembersList(const std::string& allianceId);
  // AllianceMemberRank(id, 3, 0) means rank 3 and title 0. Both are passed each time, so to change
  // one the caller must know the other.
  static void AllianceMemberRank(const std::string& memberKingdomId, int rank, int title);
  static void AllianceMemberDisband(const std::string& memberKingdomId);
  static void AllianceMemberFO(const std::string& targetId);
  static void AllianceRankingDashboard();
  static void AllianceRankingList(const std::string& type);
  static void AllianceRequestList();
  static void AllianceRequestAccept(const std::string& kingdomId);
  static void AllianceRequestDeny(const std::string& kingdomId);
  static void AllianceInviteList();
  static void AllianceInviteSearch(const std::string& name);
  static void AllianceInvite(const std::string& kingdomId);
  static void AllianceInviteCancel(const std::string& kingdomId);
  // Needs the mailId as well as the allianceId, with the alliance first. AllianceInviteDeny keeps
  // the same order.
  static void AllianceInviteAccept(const std::string& allianceId, const std::string& mailId);
  static void AllianceInviteDeny(const std::string& allianceId, const std::string& mailId);
  static void AllianceDestroy();
  // From here to AllianceChangeNft each method takes one part of the alliance's settings, so
  // changing two parts takes two requests and brings two separate outcomes.
  static void AllianceChangeTag(const std::string& tag);
  static void AllianceChangeName(const std::string& name);
  static void AllianceChangeDesc(const std::string& desc);
  static void AllianceChangeAllowType(int allowType);
  static void AllianceChangeLanguage(const std::string& language);
  // Takes two shapes and an image one by one, where AllianceCreate takes an AllianceFlagData
  // object.
  static void AllianceChangeFlag(int backShape, int patternShape, const std::string& image);
  static void AllianceChangeNft(int nftIdx);
  static void GetAllianceWelcome();
  static void EditAllianceWelcome(const std::string& welcome);

  // --- alliance: help, shop, research, gifts, battles, buildings, polls
  static void AllianceHelpList();
  static void AllianceHelpAll();
  static void AllianceShopList();
  static void AllianceShopBuy(int code, int amount);
  static void AllianceShopSupplyList();
  static void AllianceShopSupply(int code, int amount);
  static void AllianceResearchList();
  static void AllianceResearchInfo(int researchCode);
  // The code comes before the method, both ints. AllianceResearchDonateAll has no method to
  // choose.
  static void AllianceResearchDonate(int code, int method);
  static void AllianceResearchDonateAll(int code);
  static void AllianceResearchRecommend(int researchCode);
  static void AllianceGiftList();
  static void AllianceGiftClaim(const std::string& giftId);
  static void AllianceGiftClaimAll();
  static void AllianceGiftDeleteAll();
  static void AllianceMedalList();
  // One call takes a whole list, so several entries need no call each.
  static void AllianceMedalDistribute(const List<Ref<AllianceMedalData>>& list);
  static void AllianceMedalHistory();
  static void AllianceBattleList();
  static void AllianceBattleInfo(const std::string& rallyMoId);
  static void AllianceBuildingList();
  // AllianceBuildingBuild(7, 100, 200) means code 7 at x 100, y 200. AllianceBuildingDestroy wants
  // a text id instead, so the code used here won't do there.
  static void AllianceBuildingBuild(int code, int x, int y);
  static void AllianceBuildingDestroy(const std::string& buildingId);
  static void AlliancePollCreate(const std::string& subject, const List<std::string>& options,
                                 int processTime);
  static void AlliancePollList();
  static void AlliancePoll(const std::string& pollId);
  // The choice is a number, not the option's text, so a caller that sorts or filters the options
  // must keep their original numbers.
  static void AlliancePollVote(const std::string& pollId, int optionIdx);

  // --- items, shops, VIP, packages
  static void ItemList();
  // The extra value is text even when it stands for a number, since an int doesn't convert to this
  // optional. Use std::to_string first: 20 becomes "20".
  static void ItemUse(int code, int amount, const std::optional<std::string>& param = {});
  // Has no param, so it can't replace an ItemUse call that passes one.
  static void ItemBuyUse(int code, int amount);
  static void ItemFreechest(int type);
  static void UseDevPoint(int landId, int code, int amount);
  // The three Combine methods share one signature, and the name alone picks the kind. The list's
  // length is not limited by its type.
  static void CombineSkin(const List<std::string>& skinIds);
  static void CombineLegendsSkin(const List<std::string>& skinIds);
  static void CombineMythicSkin(const List<std::string>& skinIds);
  static void EnchantSkin(const std::string& id);
  static void CaravanList();
  static void CaravanBuy(const std::string& caravanItemId);
  static void ShopItemsList();
  static void ShopItemsBuy(int code, int amount);
  static void VIPInfo();
  static void VIPClaim();
  static void VIPShopList();
  static void VIPShopBuy(int code, int amount);
  static void DsaVIPInfo();
  static void DsaVIPClaim();
  static void DsaPledgingInfo();
  // The amount is 64 bits wide because an int usually ends at 2,147,483,647. Compute it in int64_t
  // from the start: a product of two ints overflows before it is widened for this call.
  static void DsaPledging(int64_t amount);
  static void DsaVIPShopList();
  static void DsaVIPShopBuy(int code, int amount);
  static void PkgTypeList();
  static void PkgList(int pkgType);
  static void PkgRecommend();
  static void PkgPayment();
  static void PkgPurchaseStart(const std::string& kingdomPkgId, const std::string& payment,
                               const std::string& wallet);
  // The payCode is an argument because nothing is carried over from PkgPurchaseStart.
  // PkgPurchaseConsume takes a sku in its place, with a token second in both.
  static void PkgPurchaseConfirm(const std::string& payCode, const std::string& token);
  static void PkgPurchaseConsume(const std::string& sku, const std::string& token);
  static void PkgRemains(int pkgCode);
  static void PkgFree(const std::string& pkgId);
  static void PkgSubscriptionClaim(const std::string& pkgId);

  // --- quests and events
  static void QuestList();
  // The daily and weekly claims have this same signature, so the compiler won't catch a quest id
  // given to the wrong one of the three.
  static void QuestClaim(const std::string& questId, int code);
  static void DailyQuestList();
  static void DailyQuestClaim(const std::string& questId, int code);
  static void DailyQuestLevelClaim(int level);
  static void WeeklyQuestList();
  static void WeeklyQuestClaim(const std::string& questId, int code);
  static void WeeklyQuestLevelClaim(int level);
  static void MainQuest();
  static void EventList();
  static void EventListClosed();
  static void EventInfo(const std::string& rootEventId);
  static void EventClaim(const std::string& eventId, const std::string& eventTargetId, int code);
  // The number of arguments picks the overload. Don't give amount a default, because a call with
  // three arguments would then fit both methods and no longer compile.
  static void EventClaim(const std::string& eventId, const std::string& eventTargetId, int code,
                         int amount);
  // Wants the rootEventId, as EventInfo does, while EventClaim wants an eventId with an
  // eventTargetId.
  static void EventRanking(const std::string& rootEventId, int idx, int type);
  static void RouletteOpen();
  static void RouletteDashboard();
  static void RouletteSpin();
  static void RouletteCheck(const std::string& url, const std::string& type);
  static void GatheringEventDashboard();
  static void GatheringEventUse(int amount);
  // GatheringEventClaim(5, 1) means level 5, slot 1.
  static void GatheringEventClaim(int level, int slot);
  static void GatheringEventClaimAll();
  static void GatheringEventUnlockPremium();
  static void GatheringEventBonusRewards();
  static void GatheringEventBonusRewardsClaim(int level);
  static void TreasureHuntOpen();
  static void TreasureHuntDashboard();
  // The index comes before pkgCode here but after it in TreasureHuntBonus. For package 9 and index
  // 2 the calls are TreasureHuntSpin(2, 9) and TreasureHuntBonus(9, 2).
  static void TreasureHuntSpin(int idx, int pkgCode);
  static void TreasureHuntSpinAll(int pkgCode);
  static void TreasureHuntReset(int pkgCode);
  static void TreasureHuntKey(int pkgCode);
  static void TreasureHuntBonus(int pkgCode, int bonusIdx);
  static void KlaytnWithdraw();

  // --- mail, chat, alarms
  static void MailListCheck();
  static void MailList(int category);
  static void MailCheck(const std::string& name);
  static void MailRead(const std::string& id, bool sent);
  // This, MailSends and MailSendToAlliance all take three texts. They differ in what names the
  // receiver: a name, an id or an allianceId.
  static void MailSendTo(const std::string& name, const std::string& subject,
                         const std::string& content);
  static void MailSends(const std::string& id, const std::string& subject,
                        const std::string& content);
  static void MailSendToAlliance(const std::string& allianceId, const std::string& subject,
                                 const std::string& content);
  static void MailLike(const std::string& id);
  static void MailUnlike(const std::string& id);
  // A single id has to go in as a list of one. MailOutDelete takes the same kind of list, so
  // choose by name.
  static void MailDelete(const List<std::string>& ids);
  static void MailOutDelete(const List<std::string>& ids);
  static void MailDeleteAll(int category);
  static void MailReport(const std::string& mailId);
  static void MailClaimItems(const std::string& mailId);
  static void MailClaimAll(int category);
  static void ChatChannels();
  static void ChatLogs(const std::string& chatChannel, bool more);
  // The channel is an int here but text in ChatLogs and ChatLeave, so a value needs converting
  // between them. The param must be given even if there is nothing to add, while toId may be left
  // out.
  static void ChatNew(int chatChannel, int chatType, const std::string& text, const Json& param,
                      const std::optional<std::string>& toId = {});
  static void ChatLeave(const std::string& channel);
  static void TranslateText(const std::string& text, const std::string& target);
  // Takes the chat's id, not its words, as TranslateMail does for mail. For loose text use
  // TranslateText; target is last in all three.
  static void TranslateChat(const std::string& chatId, const std::string& target);
  static void TranslateMail(const std::string& mailId, const std::string& target);
  static void AlarmIgnore(const std::string& id);
  static void BlockUser(const std::string& kingdomId);
  // The last argument is plain text here, whereas ChatNew takes a Json under the same name.
  static void ReportContent(const std::string& kingdomId, const std::string& text,
                            const std::string& param);
  static void ReportKingdom(const std::string& kingdomId, const List<int>& reports);

  // --- shrines, battlefields, continent war
  static void FieldShrineInfo(const std::string& foId);
  static void ShrineHistory(const std::string& foId);
  static void ShrineMedalShopList(const std::string& foId);
  static void ShrineMedalShopBuy(const std::string& foId, int code);
  static void AllianceShrineList();
  static void ShrineSupportList(const std::string& foId);
  static void ShrineSupportTroopsReturn(const std::string& moId);
  // The foId comes first and the moId second, both texts.
  static void ShrineSupportSetLeader(const std::string& foId, const std::string& moId);
  static void ShrineTaxChange(int tax);
  static void ShrineTitle();
  static void ShrineTitleChange(int code, const std::string& targetKingdomId);
  static void ShrineBounty();
  static void ShrineBountyHistory(int code);
  static void ShrineBountyGive(int code, const std::string& id);
  static void ShrineSkill();
  static void ShrineSkillUse(int code);
  static void GetLimitPower();
  static void SetLimitPower(int idx);
  static void BFEventList();
  static void BFOpen();
  static void GetBFDashboard();
  static void EnterBF(int worldId);
  static void LeaveBF();
  static void GetBFRanking(int bfWorldId);
  static void BFBuildingList();
  static void CvCEventList();
  static void CVCOpen();
  static void CVCDashboard();
  static void EnterCvC();
  static void LeaveCvC();
  // The second int is a period here and a world id in GetCvCRankingContinent, so the two calls
  // look alike but don't mean the same.
  static void GetCvCRanking(const std::string& eventId, int cvcPeriod);
  static void GetCvCRankingContinent(const std::string& eventId, int worldId);
  static void ClaimCvCPointReward(const std::string& cvcEventId, int type, int level);
  // Wants a foId, not the kingdom id that ShrineTitleChange takes for its target.
  static void CVCKingKick(const std::string& targetKingdomFoId);

  // --- tokens
  static void NFTActivity();
  static void NftAvatarProjectList();
  static void NftAvatarList(int index, int network, const std::string& contract);
  static void NftItemList(int type, bool reload);
  static void NftSkinList(bool reload);
  static void NftInviteList();
  static void NftInviteUse(const std::string& tokenId);
  static void NftInviteUseKey(const std::string& key);
  static void NftOsvaTakeTry();
  static void NftOsvaTake(const std::string& wallet, const std::string& itemId, int network);
  static void DstBalance();
  static void NftDstTakeTry(int amount);
  // The itemId must come from the caller, since NftDstTakeTry returns nothing. The amount is
  // passed again because it isn't kept either.
  static void NftDstTake(const std::string& wallet, const std::string& itemId, int amount);
  // The amount is int64_t, unlike the int of NftDstTake and NftDstTakeTry. A value such as
  // 3,000,000,000 fits here but not in a 32-bit int.
  static void NftDstExchange(const std::string& wallet, int64_t amount);
  static void NftSkinTake(const std::string& wallet, const std::string& itemId);
  static void NftSkinPut(const std::string& wallet, const std::string& itemId);
  static void NftPkgUse(const std::string& wallet, const std::string& tokenId);
  // The tokenId is an int here and in ResourceUse, but text in NftPkgUse, NftItemUse and
  // NftInviteUse.
  static void NftDragoExtract(const std::string& wallet, int tokenId);
  static void ResourceMint(const std::string& wallet, int itemCode);
  static void NftItemMint(const std::string& wallet, const std::string& itemId, int tokenType);
  // From here to NftItemMintCheck the id is an nftItemId, not the itemId that NftItemMint takes.
  // Both are texts, so keep them apart in the caller.
  static void NftItemMintResume(const std::string& wallet, const std::string& nftItemId);
  static void NftItemMintCancel(const std::string& nftItemId);
  static void NftItemMintCheck(const std::string& nftItemId);
  static void NftItemMintTx(const std::string& code, const std::string& txHash);
  static void NftItemUse(const std::string& wallet, const std::string& tokenId, int tokenType);
  static void NftItemUseCheck(const std::string& nftItemId, const std::string& txHash);
  // Pairs the hash with a code, while NftItemUseCheck pairs it with an nftItemId.
  static void NftItemUseTx(const std::string& code, const std::string& txHash);
  static void NftItemUseKey(const std::string& key);
  static void GetNftDragoList();
  static void GetNftPackageList();
  static void PrepareDragoMint(const std::string& dragoId, int itemCode);
  // The dragoId comes before the wallet, whereas the wallet leads in NftItemMint and
  // NftDragoExtract.
  static void ClaimDragoMint(const std::string& dragoId, const std::string& wallet);
  static void CancelDragoMint(const std::string& dragoId);
  static void GetDragoMintList();
  static void GetDragoMintInfo(const std::string& dragoId);

  // --- lands and dragons
  static void LandInfo(int landId);
  static void Certify(const std::string& key, const std::string& id);
  static void TxBuyLand(int landId);
  static void BuyLand(int landId, const std::string& txHash);
  // Comment and image can each be absent, but neither has a default, so pass std::nullopt for the
  // one to leave out. The color is unsigned: an int of -1 would arrive as 4,294,967,295.
  static void LandUpdateProfile(int landId, const std::optional<std::string>& comment,
                                const std::optional<std::string>& image, uint32_t color);
  static void LandClaimToken(int landId);
  static void LandClaimResources(int landId);
  static void LandClaimResourcesAll();
  static void Contribute(int landId);
  static void ContributeAll();
  static void ClaimOsvaVoucherAll();
  // The landId is text here, while the other land methods take an int, so convert it first.
  static void ClaimOsvaVoucher(const std::string& landId);
  static void ResourceTake(const std::string& wallet, int itemCode);
  static void ResourceTakeTx(const std::string& code, const std::string& txHash);
  static void ResourceUse(const std::string& wallet, int tokenId);
  static void ResourceUseTx(int tokenId, const std::string& txHash);
  static void GetDragoLairList();
  static void JoinDragoLair(const std::string& dragoId);
  static void LeaveDragoLair(const std::string& dragoId);
  static void GetDragoInfo(const std::string& dragoId);
  static void DragoDefenseIn(const std::string& dragoId);
  static void DragoDefenseOut(const std::string& dragoId);
  static void DragoFusion(const std::string& dragoId);

  // An empty request, for paths without a method of their own.
  static void Request(const std::string& path);

  // What a march takes along: the chosen amount of each troop.
  static Json ConvertMarchData(const List<Ref<TroopsData>>& datas);
  // Errors stay on the device.
  static void LogCrash(const std::string& log);

 private:
  // One name and value pair of a request. It is a plain aggregate, so a call can list pairs in
  // braces, such as {{"code", 7}, {"amount", 2}}.
  struct Member {
    // Only the pointer is held, so the text has to outlive the call; a string literal does.
    const char* name;
    Json value;
  };
  // Members that are none are left out.
  static Json Param(std::initializer_list<Member> members);
  // With no members Param still returns an object, so an empty request carries an empty object
  // rather than none.
  static void Post(const std::string& path, std::initializer_list<Member> members = {});
  // Has no default for members, unlike Post, so a call without any must pass empty braces.
  static void Order(const std::string& path, std::initializer_list<Member> members);
  // Keeps an absent text apart from an empty one: absent gives a default Json, while "" gives a
  // Json made from that text. Param's IsNone test then decides whether the member goes in.
  static Json Given(const std::optional<std::string>& text);
  // Adds the world id first: with world 20, Location(100, 200) gives [20, 100, 200]. The world is
  // read at the time of the call.
  static Json Location(int x, int y);
};

}  // namespace ostravel
