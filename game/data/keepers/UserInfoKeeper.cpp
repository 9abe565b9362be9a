#include "game/data/keepers/UserInfoKeeper.h"

#include "common/Find.h"
#include "common/records/AccountRecords.h"
#include "common/records/FriendRecords.h"
#include "common/records/LoginRecords.h"
#include "common/records/ProfileRecords.h"
#include "common/records/SeasonResultRecords.h"
#include "common/records/ServerLine.h"
#include "common/rules/League.h"
#include "engine/base/Settings.h"
#include "engine/render/Texture.h"
#include "game/api/AccountRoutes.h"
#include "game/api/ClubRoutes.h"
#include "game/api/FriendRoutes.h"
#include "game/api/PurchaseRoutes.h"
#include "game/api/SeasonPassRoutes.h"
#include "game/api/TournamentRoutes.h"
#include "game/core/providers/AdjustHelper.h"
#include "game/core/providers/Attribution.h"
#include "game/core/providers/StoreService.h"
#include "game/core/providers/SysInfo.h"
#include "game/core/signal/Money.h"
#include "game/core/state/GameFramework.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/Halls.h"
#include "game/data/Sync.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/FriendDataKeeper.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/data/keepers/ShopDataKeeper.h"
#include "game/data/managers/ActivityManager.h"
#include "game/data/managers/AntiAddictionSdkManager.h"
#include "game/data/managers/ClubManager.h"
#include "game/data/managers/FacebookHelper.h"
#include "game/data/managers/FirebaseAnalyticsHelper.h"
#include "game/data/managers/FragmentManager.h"
#include "game/data/managers/GiftBagManager.h"
#include "game/data/managers/InviteManager.h"
#include "game/data/managers/MoPubAdManager.h"
#include "game/data/managers/PerttyManager.h"
#include "game/data/managers/QuitRecord.h"
#include "game/data/managers/TokenManager.h"
#include "game/data/managers/UnseenRecord.h"
#include "game/data/managers/UserFeatureManager.h"
#include "game/data/managers/WeChatManager.h"
#include "game/net/Answering.h"

namespace game {

namespace {

// The setting that has the last season whose beginning this player has been shown.
std::string SeasonKey(const std::string& userId) { return Session::AccountMark() + userId + "Season"; }

void MarkRewardsAsNew(const std::optional<SeasonRewardInfo>& season) {
    if (!season) return;
    for (const RewardItem& reward : season->rewardList)
        if (reward.equipItem) Equipment().AddNewEquipment(reward.equipItem->uuid);
}

// What other keepers need before the tables are there.
void ParseForManagers(const LoginResponse& reply) {
    Equipment().UpdateEquipmentInfo(reply.equipBallUuids, reply.equipPinUuid);
    GiftBagManager& bags = Bags();
    bags.SetNoviceBagData(reply.novicePackage);
    if (reply.shopInfo) bags.SetShopBagData(reply.shopInfo->packageInfo);
    auto& limits = AntiAddictionSdkManager::Instance();
    limits.UserId = reply.antiUserId;
    limits.TotalConsumse = reply.consumeMoney;
    MoPubAdManager::SetWatchAdRemainCount(reply.videoRemainCnt);
    if (reply.unlockInfo) UserFeatureManager::Instance().ResetOnLogin();
}

void GetFragment(const RewardItem& reward) {
    Module<FragmentManager>::Instance()->RefreshData(reward.fragmentItem.value_or(
        FragmentSingleItem{.uuid = std::to_string(reward.itemId), .id = reward.itemId, .exp = reward.num}));
}

}

// ---- signing in

void UserInfoKeeper::ParseData(const LoginResponse& reply) {
    loginResponse = std::make_shared<LoginResponse>(reply);
    userId = reply.userId;
    guestName = reply.name;
    facebookName = reply.name;
    facebookId = reply.facebookId;
    avatarId = reply.avatarId;
    nationId = reply.nationId;
    characterIds = reply.characterId;
    UpdateCurrencies(reply.coin, reply.cash);
    UpdateMaterials(reply.materialList);
    ParseLadder(reply);
    ParseProgress(reply);
    loginToken = reply.token;

    configList = reply.configList;
    resourceList = reply.resourceList;
    gameConfigVersion = reply.configVersion;
    displayCompareToggle = reply.displayCompareToggle;
    isAmerica = reply.isAmerica;
    AntiAddictionSwitch = reply.antiAddictionSwitch;
    isUnlockSystemWork = reply.isUnlockSystemWork;
    SetPlayerIdInfo();

    ParseForManagers(reply);
    RestoreOutsideProfile();
    if (reply.firstBindFacebook) AdjustHelper::OnBindFacebook();
    AdjustHelper::OnLogin();
    FirebaseAnalyticsHelper::OnLogin();
}

void UserInfoKeeper::ParseLadder(const LoginResponse& reply) {
    tag = reply.tag;
    eloSeason = std::min(reply.eloSeason, engine::Settings::GetInt(SeasonKey(userId), reply.eloSeason));
    eloSceneList = reply.eloSceneList; // ChosenHall reads it
    if (const int hall = ChosenHall(); hall >= 0) Match().sceneId = hall;
    seasonRewardInfo = reply.seasonRewardInfo;
    if (seasonRewardInfo) eloSeason = reply.eloSeason; // it is shown now, and the new season with it
    NoteSeason();
    SetEloScore(reply.eloScore, reply.userEloLevel);
}

void UserInfoKeeper::ParseProgress(const LoginResponse& reply) {
    currentLevel = reply.currentLevelId;
    loginDay = reply.loginDayIndex;
    matchCount = reply.matchCount;
    questStatus = reply.questStatus;
    if (!disableQuest()) {
        drunkPlay = reply.drunkPlay;
        dominoPlay = reply.dominoPlay;
        strikePlay = reply.strikePlay;
        equipLevelupCnt = reply.equipLevelupCnt;
    }
    rated = reply.rated;
    unlcokedInfo = reply.unlockInfo.value_or(std::vector<int>());
    guideToturial = reply.guideTutorial;
    guideOpenCard = reply.guideOpenCard;
    guideChest = reply.guideChest;
    guideEquip = reply.guideEquip;
    guideEquipPin = false;
    guideToken = reply.guideToken;
    guideTokenEffect = reply.guideTokenEffect;
    guideFragmentCompound = reply.guideFragmentCompound;
    guideChangeBallPos = reply.guideBallChangePos;

    NormalCardColdTime = Countdown(reply.freeAwardColdTime);
    BigWinTotalReward = reply.bigWinTotalReward;
}

void UserInfoKeeper::LoadUserInfoData(const LoginResponse& reply) {
    EquipDataKeeper& equipment = Equipment();
    equipment.UpdateEquipmentList(reply.ownedEquipList);
    MarkRewardsAsNew(seasonRewardInfo);
    Module<FragmentManager>::Instance()->InitData(reply.fragmentList);
    if (reply.shopInfo) Shop().StoreShopData(*reply.shopInfo);
    if (reply.tokenInfo) Pass().SetTokenInfo(*reply.tokenInfo);
    if (reply.inviteData) Module<InviteManager>::Instance()->data = *reply.inviteData;
    Treasures().RefreshData(reply.activitys);
    PerttyManager& subscriptions = Perks();
    subscriptions.IsLimitDot = reply.limitGiftDot;
    subscriptions.SubscriptionSwitch = reply.subscriptionSwitch;
}

void UserInfoKeeper::OnLoginSuccess() {
    const auto reply = std::exchange(loginResponse, nullptr);
    if (reply) LoadUserInfoData(*reply);
    SetPlayerIdInfo();
    NetworkManager::TokenRefreshRequest(
        [](EErrorCode, const std::string&) { SignalMgr::Raise<EGameEvent::TokenRefresh>(); });
    CompleteSignIn();
    NetworkManager::ClubDashboardRequest({});
    BeginDay(loginDay);
}

// The player counts as signed in once the server has told of their subscription, so that it is asked until
// then.
void UserInfoKeeper::CompleteSignIn() {
    const auto onAnswer = [this](EErrorCode code, const std::string&) {
        if (code != EErrorCode::None) {
            engine::StartTask(*this, QueryAgain());
            return;
        }
        GameFramework::IsLoginSuccess = true;
        QuitRecord::Report(Session::AccountMark() + userId);
    };
    NetworkManager::SubscriptionQueryRequest("", StoreService::Instance().Subscriptions(), false,
                                             engine::Guarded(this, onAnswer));
}

engine::Task UserInfoKeeper::QueryAgain() {
    constexpr double kSecondsBetweenTries = 5;
    co_await engine::RealSeconds(kSecondsBetweenTries);
    CompleteSignIn();
}

void UserInfoKeeper::BeginDay(int day) {
    loginDay = day;
    if (Preferences::LoginDay == day) return;
    Preferences::LoginDay = day;
    for (auto* count : {&Preferences::MainLadderCount, &Preferences::TournamentCount, &Preferences::FunCount})
        *count = 0;
}

void UserInfoKeeper::RefreshLoginToken(const std::string& token) {
    if (token.empty() || token == loginToken) return;
    const bool isFirst = loginToken.empty();
    loginToken = token;
    if (isFirst) return;
    if (Session::AccountMark().empty()) Preferences::defaultLoginType = ELoginType::None;
    GameFramework::ReloadWithNotice(LocalizeKey::loginTokenInvalid());
}

// ---- who the player is

// Name and picture of the last time serve until the network has answered.
void UserInfoKeeper::RestoreOutsideProfile() {
    facebookAvatar.reset();
    if (!facebookId.empty() && Preferences::LoadLocalFacebookInfo() &&
        Preferences::facebookId == facebookId) {
        facebookName = Preferences::facebookName;
        ApplyAvatarSprite(Preferences::avatarTexture);
    }
    if (loginType == ELoginType::WeChat)
        NetworkManager::UploadFacebookInfo(WeChatManager::Instance().wechatNickName());
    if (loginType == ELoginType::Facebook) CheckFacebookInfo();
}

void UserInfoKeeper::CheckFacebookInfo() {
    if (facebookId.empty()) return;
    // Both answers come later, when this keeper may have gone, or may have another player.
    const auto isStillTheirs = [self = engine::Handle(*this), id = facebookId] {
        return self && self->facebookId == id;
    };
    const auto onName = [this, isStillTheirs](const std::string& name) {
        if (!isStillTheirs() || name.empty()) return;
        facebookName = name;
        SignalMgr::Raise<EGameEvent::OnChangeNation>(); // whoever shows the nation shows the name too
        NetworkManager::UploadFacebookInfo(name);
    };
    const auto onPicture = [this, isStillTheirs](const engine::ImageData& picture) {
        if (!isStillTheirs() || picture.IsEmpty()) return;
        ApplyAvatarSprite(picture);
        Preferences::CacheFacebookInfo(facebookId, facebookName, picture);
    };
    FacebookHelper::GetFacebookNamePicture(facebookId, onName, onPicture);
}

void UserInfoKeeper::ApplyAvatarSprite(const engine::ImageData& picture) {
    if (picture.IsEmpty()) return;
    facebookAvatar = std::make_shared<engine::Texture>(picture, engine::Texture::Options{.mipmaps = true});
    SignalMgr::Raise<EGameEvent::OnGetPlayerFacebookAvatar>();
}

void UserInfoKeeper::StoreCareerData(const CareerData& data) {
    careerData = std::make_shared<CareerData>(data);
}

const std::string& UserInfoKeeper::displayName() const {
    if (loginType == ELoginType::WeChat && !WeChatManager::Instance().wechatNickName().empty())
        return WeChatManager::Instance().wechatNickName();
    return facebookId.empty() || facebookName.empty() ? guestName : facebookName;
}

PlayerInfo UserInfoKeeper::GetPlayerInfo() const {
    PlayerInfo info{.name = displayName(),
                    .userId = userId,
                    .facebookId = facebookId,
                    .facebookName = facebookName,
                    .nationId = nationId,
                    .eloScore = eloScore,
                    .avatarId = avatarId};
    if (const ClubManager* clubs = Module<ClubManager>::Instance(); clubs && clubs->CurClubInfo)
        info.clubInfo = *clubs->CurClubInfo;
    return info;
}

const RequestPlayer& UserInfoKeeper::playerIdInfo() {
    if (!header) SetPlayerIdInfo();
    return *header;
}

void UserInfoKeeper::SetPlayerIdInfo() {
    header = {.userId = userId,
              .deviceId = Session::DeviceId(),
              .platform = SysInfo::platform(),
              .countryCode = SysInfo::country,
              .configVersion = gameConfigVersion,
              .characterId = characterIds.empty() ? 0 : Preferences::characterId(characterIds),
              .version = SysInfo::version,
              .channel = SysInfo::Channel(),
              .adjust_adid = AttributionService::Instance().DeviceId(),
              .adjust_idfa = AttributionService::Instance().AppleAdId(),
              .adjust_gps_adid = AttributionService::Instance().GoogleAdId()};
}

void UserInfoKeeper::CheckAddLinkFriend() {
    if (addFriendUserId.empty() || Friends().IsFriend(addFriendUserId)) return;
    NetworkManager::FriendOperation(FriendOperation::DeepLinkAddFriend, std::exchange(addFriendUserId, {}),
                                    {});
}

// ---- what they own

void UserInfoKeeper::UpdateCurrency(CurrencyType type, std::int64_t value) {
    if (Sync::NoteMoneyAnswer())
        SetMoney(type, value);
    else
        isMoneyKnown = false;
}

void UserInfoKeeper::SetMoney(CurrencyType type, std::int64_t value) {
    std::int64_t& amount = type == CurrencyType::Coin ? coin : cash;
    const auto newAmount = std::clamp<std::int64_t>(value, 0, kHighestAmount<std::int64_t>);
    if (newAmount == amount) return;
    amount = newAmount;
    if (type == CurrencyType::Coin)
        SignalMgr::Raise<EGameEvent::CoinChanged>(false);
    else
        SignalMgr::Raise<EGameEvent::CashChanged>(false);
}

void UserInfoKeeper::UpdateCurrencies(std::int64_t newCoin, std::int64_t newCash) {
    UpdateCurrency(CurrencyType::Coin, newCoin);
    UpdateCurrency(CurrencyType::Cash, newCash);
}

void UserInfoKeeper::GetRewardItem(const std::optional<RewardItem>& reward) {
    if (reward) GetRewardItem(std::vector{*reward});
}

void UserInfoKeeper::GetRewardItem(const std::vector<RewardItem>& rewards) {
    if (rewards.empty()) return;
    Sync::Renew();
    if (auto* answer = Session::Answering::Current())
        answer->got.insert(answer->got.end(), rewards.begin(), rewards.end());
    UnseenRecord::Note(rewards);
    for (const RewardItem& reward : rewards) {
        if (reward.type == ERewardItemType::Coin) AddCoin(reward.num);
        if (reward.type == ERewardItemType::Cash) AddCash(reward.num);
        if (reward.type == ERewardItemType::Equip) Equipment().GetEquipment(reward);
        if (reward.type == ERewardItemType::Material) GetMaterial(reward);
        if (reward.type == ERewardItemType::Fragment) GetFragment(reward);
    }
}

void UserInfoKeeper::GetMaterial(const RewardItem& reward) {
    MaterialItem* owned = FindBy(materialList, reward.itemId, &MaterialItem::id);
    if (!owned) owned = &materialList.emplace_back(MaterialItem{.id = reward.itemId});
    owned->num = std::clamp(owned->num + reward.num, 0, kHighestAmount<int>);
}

const MaterialItem* UserInfoKeeper::GetMaterialItem(int id) const {
    return FindBy(materialList, id, &MaterialItem::id);
}

int UserInfoKeeper::GetMaterialItemNum(int id) const {
    const MaterialItem* owned = GetMaterialItem(id);
    return owned ? owned->num : 0;
}

// ---- the ladder

// Each league has its own tournament.
static void AskForAnotherTournament() {
    if (GameFramework::IsLoginSuccess) NetworkManager::GetTournamentInfo({});
}

void UserInfoKeeper::AddEloScore(int number) {
    const int before = OwnLeague();
    SetEloScore(std::clamp(eloScore + number, 0, kHighestAmount<int>));
    if (OwnLeague() > before) eloChanged = true;
}

void UserInfoKeeper::SetEloScore(int score, std::optional<int> level) {
    const int before = OwnLeague();
    eloScore = score;
    maxEloScore = std::max(maxEloScore, score);
    if (level)
        userEloLevel = *level;
    else if (const GameDataHub* hub = Module<GameDataHub>::Instance())
        userEloLevel = LeagueAfter(hub->EloDataList(), userEloLevel, eloScore);
    if (OwnLeague() != before) AskForAnotherTournament();
}

int UserInfoKeeper::LadderSceneId() const {
    const bool isInClassicLadder = tag == int(ETagType::DefaultTag);
    if (IsInLeague()) return Match().sceneId; // as they have chosen
    if (!isInClassicLadder) return -1;
    const auto* league = FindRow<EloData>(Tables().GetEloDataId(eloScore));
    return league ? league->sceneId : -1;
}

void UserInfoKeeper::UpdateBackgroundTexture() {
    if (const auto* scene = FindRow<SceneConfigData>(LadderSceneId()))
        Module<GameResManager>::Instance()->LoadBackgroundTexture(scene->eloBackground);
}

void UserInfoKeeper::StoreSeasonUpdateInfo(const SeasonInfoResponse& reply) {
    seasonUpdateRemain = Countdown(double(reply.remainTime));
}

// Not while there is a result to be shown: without this note, the next sign-in asks for it again.
void UserInfoKeeper::NoteSeason() const {
    if (!seasonRewardInfo) engine::Settings::SetInt(SeasonKey(userId), eloSeason);
}
void UserInfoKeeper::ClearSeasonReward() {
    seasonRewardInfo.reset();
    NoteSeason();
}

void UserInfoKeeper::StoreSeasonResult(const SeasonResultResponse& reply) {
    if (reply.eloSeason == eloSeason) return; // the same result has come twice
    eloSeason = reply.eloSeason;
    const bool isOtherLeague = reply.userEloLevel != userEloLevel;
    userEloLevel = reply.userEloLevel; // the new rating follows with `belongings`
    if (isOtherLeague) AskForAnotherTournament();
    RefreshEloSceneList(reply.eloSceneList);
    seasonRewardInfo = reply.seasonRewardInfo;
    NoteSeason();
    Module<FragmentManager>::Instance()->InitData(reply.fragmentList);
    SyncData(reply.belongings); // whose signals may let the lobby show the result at once
    MarkRewardsAsNew(reply.seasonRewardInfo);
}

// ---- how far they are

void UserInfoKeeper::FinishTutorial(ETutorialType type) {
    using enum ETutorialType;
    if (type == PlayTutorial) guideToturial = false;
    if (type == OpenCard) guideOpenCard = false;
    if (type == Chest) guideChest = false;
    if (type == EquipLevelup) guideEquip = false;
    if (type == EquipPin) guideEquipPin = false;
    if (type == TokenAward) guideToken = false;
    if (type == TokenEffect) guideTokenEffect = false;
    if (type == FragmentCompound) guideFragmentCompound = false;
    if (type == BallChange) guideChangeBallPos = false;
}

void UserInfoKeeper::SyncData(const SyncDataResponse& reply) {
    if (!Sync::NoteMoneyAnswer()) return;
    Sync::Done();
    isMoneyKnown = true;
    SetMoney(CurrencyType::Coin, reply.coin);
    SetMoney(CurrencyType::Cash, reply.cash);
    SetEloScore(reply.eloScore, reply.userEloLevel);
    if (reply.eloSceneList) RefreshEloSceneList(*reply.eloSceneList);
    matchCount = reply.matchCount.value_or(matchCount);       // matches may end while the game is closed
    if (!reply.guideEquip.value_or(true)) guideEquip = false; // never true again: it may have ended since
    UpdateMaterials(reply.materialList);
    if (reply.fragmentList) Module<FragmentManager>::Instance()->InitData(*reply.fragmentList);
    EquipDataKeeper& equipment = Equipment();
    equipment.UpdateEquipmentInfo(reply.equipBallUuid, reply.equipPinUuid);
    equipment.UpdateEquipmentList(reply.ownedEquipList);
    currentLevel = reply.currentLevelId.value_or(currentLevel);
    if (reply.activitys) {
        Treasures().RefreshData(reply.activitys);
        SignalMgr::Raise<EGameEvent::ActivityRefresh>();
    }
    if (reply.tokenInfo) {
        Pass().SetTokenInfo(*reply.tokenInfo);
        SignalMgr::Raise<EGameEvent::TokenRefresh>();
    }
    SignalMgr::Raise<EGameEvent::OnSyncData>();
    RaiseMoneyChanged();
}

}
