#include "game/data/keepers/UserInfoKeeper.h"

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
#include "game/core/signal/SignalMgr.h"
#include "game/core/state/GameFramework.h"
#include "game/core/util/Find.h"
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
#include "game/net/Session.h"

namespace game {

namespace {

std::string SeasonKey(const std::string& userId) { return Session::AccountMark() + userId + "Season"; }

void MarkAsNew(const std::optional<SeasonRewardInfo>& season) {
    if (!season) return;
    for (const RewardItem& reward : season->rewardList)
        if (reward.equipItem) Module<EquipDataKeeper>::Instance()->AddNewEquipment(reward.equipItem->uuid);
}

}

UserInfoKeeper::UserInfoKeeper()
    : loginSuccess(SignalMgr::Subscribe<EGameEvent::LoginSuccess>(this, &UserInfoKeeper::OnLoginSuccess)) {}

void UserInfoKeeper::ParseData(const LoginResponse& reply) {
    loginResponse = std::make_shared<LoginResponse>(reply);
    userId = reply.userId;
    guestName = facebookName = reply.name;
    facebookId = reply.facebookId;
    avatarId = reply.avatarId;
    nationId = reply.nationId;
    characterIds = reply.characterId;
    UpdateCurrencies(reply.coin, reply.cash);
    UpdateMaterials(reply.materialList);

    tag = reply.tag;
    eloSeason = std::min(reply.eloSeason, engine::Settings::GetInt(SeasonKey(userId), reply.eloSeason));
    eloSceneList = reply.eloSceneList;
    if (const int hall = ChosenHall(); hall >= 0) Module<MatchInfoKeeper>::Instance()->sceneId = hall;
    seasonRewardInfo = reply.seasonRewardInfo;
    if (seasonRewardInfo) eloSeason = reply.eloSeason;
    NoteSeason();
    SetEloScore(reply.eloScore, reply.userEloLevel);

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
    loginToken = reply.token;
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

    configList = reply.configList;
    resourceList = reply.resourceList;
    gameConfigVersion = reply.configVersion;
    displayCompareToggle = reply.displayCompareToggle;
    isAmerica = reply.isAmerica;
    AntiAddictionSwitch = reply.antiAddictionSwitch;
    isUnlockSystemWork = reply.isUnlockSystemWork;
    SetPlayerIdInfo();

    Module<EquipDataKeeper>::Instance()->UpdateEquipmentInfo(reply.equipBallUuids, reply.equipPinUuid);
    GiftBagManager& bags = *Module<GiftBagManager>::Instance();
    bags.SetNoviceBagData(reply.novicePackage);
    if (reply.shopInfo) bags.SetShopBagData(reply.shopInfo->packageInfo);
    auto& limits = AntiAddictionSdkManager::Instance();
    limits.UserId = reply.antiUserId;
    limits.TotalConsumse = reply.consumeMoney;
    MoPubAdManager::SetWatchAdRemainCount(reply.videoRemainCnt);
    if (reply.unlockInfo) UserFeatureManager::Instance().ResetOnLogin();
    RestoreOutsideProfile();
    if (reply.firstBindFacebook) AdjustHelper::OnBindFacebook();
    AdjustHelper::OnLogin();
    FirebaseAnalyticsHelper::OnLogin();
}

// What was known the last time serves until the network answers.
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
    const auto take = [self = engine::Handle(*this), id = facebookId](auto change) {
        return [=](const auto& found) {
            if (self && self->facebookId == id) change(*self, found);
        };
    };
    FacebookHelper::GetFacebookNamePicture(
        facebookId, take([](UserInfoKeeper& player, const std::string& name) {
            if (name.empty()) return;
            player.facebookName = name;
            SignalMgr::Raise<EGameEvent::OnChangeNation>(); // where it is shown, the name is too
            NetworkManager::UploadFacebookInfo(name);
        }),
        take([](UserInfoKeeper& player, const engine::ImageData& picture) {
            if (picture.IsEmpty()) return;
            player.ApplyAvatarSprite(picture);
            Preferences::CacheFacebookInfo(player.facebookId, player.facebookName, picture);
        }));
}

void UserInfoKeeper::ApplyAvatarSprite(const engine::ImageData& picture) {
    if (picture.IsEmpty()) return;
    facebookAvatar = std::make_shared<engine::Texture>(picture, engine::Texture::Options{.mipmaps = true});
    SignalMgr::Raise<EGameEvent::OnGetPlayerFacebookAvatar>();
}

void UserInfoKeeper::StoreCareerData(const CareerData& data) {
    careerData = std::make_shared<CareerData>(data);
}

void UserInfoKeeper::LoadUserInfoData(const LoginResponse& reply) {
    EquipDataKeeper& equipment = *Module<EquipDataKeeper>::Instance();
    equipment.UpdateEquipmentList(reply.ownedEquipList);
    MarkAsNew(seasonRewardInfo);
    Module<FragmentManager>::Instance()->InitData(reply.fragmentList);
    if (reply.shopInfo) Module<ShopDataKeeper>::Instance()->StoreShopData(*reply.shopInfo);
    if (reply.tokenInfo) Module<TokenManager>::Instance()->SetTokenInfo(*reply.tokenInfo);
    if (reply.inviteData) Module<InviteManager>::Instance()->data = *reply.inviteData;
    Module<ActivityManager>::Instance()->RefreshData(reply.activitys);
    PerttyManager& subscriptions = *Module<PerttyManager>::Instance();
    subscriptions.IsLimitDot = reply.limitGiftDot;
    subscriptions.SubscriptionSwitch = reply.subscriptionSwitch;
}

void UserInfoKeeper::OnLoginSuccess() {
    if (auto reply = std::exchange(loginResponse, nullptr)) LoadUserInfoData(*reply);
    SetPlayerIdInfo();
    NetworkManager::TokenRefreshRequest(
        [](EErrorCode, const std::string&) { SignalMgr::Raise<EGameEvent::TokenRefresh>(); });
    QuerySubscription();
    NetworkManager::ClubDashboardRequest({});
    BeginDay(loginDay);
}

void UserInfoKeeper::BeginDay(int day) {
    loginDay = day;
    if (Preferences::LoginDay == day) return;
    Preferences::LoginDay = day;
    for (auto* count : {&Preferences::MainLadderCount, &Preferences::TournamentCount, &Preferences::FunCount})
        *count = 0;
}

engine::Task UserInfoKeeper::QueryAgain(engine::Handle<UserInfoKeeper> self) {
    constexpr double kPause = 5;
    co_await engine::RealSeconds(kPause);
    if (self) self->QuerySubscription();
}

// The player counts as signed in once it is answered, so it is asked until then.
void UserInfoKeeper::QuerySubscription() {
    auto answer = [self = engine::Handle(*this)](EErrorCode code, const std::string&) {
        if (!self) return;
        if (code != EErrorCode::None) return void(GameFramework::RunTask(QueryAgain(self)));
        GameFramework::IsLoginSuccess = true;
        QuitRecord::player = Session::AccountMark() + self->userId;
        QuitRecord::Report();
    };
    NetworkManager::SubscriptionQueryRequest("", StoreService::Instance().Subscriptions(), false, answer);
}

// Players of the league pick their lane; classic ones get that of their rating.
int UserInfoKeeper::LadderSceneId() const {
    if (tag == 1) return Module<MatchInfoKeeper>::Instance()->sceneId;
    const auto* band =
        tag == 0 ? FindRow<EloData>(Module<GameDataHub>::Instance()->GetEloDataId(eloScore)) : nullptr;
    return band ? band->sceneId : -1;
}

void UserInfoKeeper::UpdateBackgroundTexture() {
    if (const auto* scene = FindRow<SceneConfigData>(LadderSceneId()))
        Module<GameResManager>::Instance()->LoadBackgroundTexture(scene->eloBackground);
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

void UserInfoKeeper::UpdateCurrency(CurrencyType type, std::int64_t value) {
    if (Sync::IsOvertaken()) {
        isMoneyKnown = false;
        return;
    }
    const bool isCoin = type == CurrencyType::Coin;
    const auto now = std::clamp<std::int64_t>(value, 0, kHighestAmount<std::int64_t>);
    if (std::exchange(isCoin ? coin : cash, now) == now) return;
    if (isCoin)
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
        if (reward.type == ERewardItemType::Equip) Module<EquipDataKeeper>::Instance()->GetEquipment(reward);
        if (reward.type == ERewardItemType::Material) GetMaterial(reward);
        if (reward.type == ERewardItemType::Fragment) GetFragment(reward);
    }
}

void UserInfoKeeper::GetMaterial(const RewardItem& reward) {
    auto owned = std::ranges::find(materialList, reward.itemId, &MaterialItem::id);
    if (owned == materialList.end()) owned = materialList.insert(owned, {.id = reward.itemId});
    owned->num = std::clamp(owned->num + reward.num, 0, kHighestAmount<int>);
}

void UserInfoKeeper::GetFragment(const RewardItem& reward) {
    Module<FragmentManager>::Instance()->RefreshData(reward.fragmentItem.value_or(
        FragmentSingleItem{.uuid = std::to_string(reward.itemId), .id = reward.itemId, .exp = reward.num}));
}

const MaterialItem* UserInfoKeeper::GetMaterialItem(int id) const {
    return FindBy(materialList, id, &MaterialItem::id);
}

int UserInfoKeeper::GetMaterialItemNum(int id) const {
    const MaterialItem* owned = GetMaterialItem(id);
    return owned ? owned->num : 0;
}

// Each league has its own.
static void AskForAnotherCup() {
    if (GameFramework::IsLoginSuccess) NetworkManager::GetTournamentInfo({});
}

void UserInfoKeeper::AddEloScore(int number) {
    const int before = OwnLeague();
    SetEloScore(std::clamp(eloScore + number, 0, kHighestAmount<int>));
    eloChanged |= OwnLeague() > before;
}

void UserInfoKeeper::SetEloScore(int score, std::optional<int> level) {
    const int before = OwnLeague();
    eloScore = score;
    maxEloScore = std::max(maxEloScore, score);
    if (level)
        userEloLevel = *level; // the tables may still be missing
    else if (const GameDataHub* hub = Module<GameDataHub>::Instance())
        userEloLevel = LeagueAfter(hub->EloDataList(), userEloLevel, eloScore);
    if (OwnLeague() != before) AskForAnotherCup();
}

void UserInfoKeeper::StoreSeasonUpdateInfo(const SeasonInfoResponse& reply) {
    seasonUpdateRemain = Countdown(double(reply.remainTime));
}

// A result that is still to be shown is asked for again after the next sign-in.
void UserInfoKeeper::NoteSeason() const {
    if (!seasonRewardInfo) engine::Settings::SetInt(SeasonKey(userId), eloSeason);
}
void UserInfoKeeper::ClearSeasonReward() {
    seasonRewardInfo.reset();
    NoteSeason();
}

void UserInfoKeeper::StoreSeasonResult(const SeasonResultResponse& reply) {
    if (std::exchange(eloSeason, reply.eloSeason) == reply.eloSeason) return; // asked for twice
    if (std::exchange(userEloLevel, reply.userEloLevel) != reply.userEloLevel) AskForAnotherCup();
    RefreshEloSceneList(reply.eloSceneList);
    seasonRewardInfo = reply.seasonRewardInfo;
    NoteSeason();
    Module<FragmentManager>::Instance()->InitData(reply.fragmentList);
    SyncData(reply.belongings); // which may show the result at once
    MarkAsNew(reply.seasonRewardInfo);
}

void UserInfoKeeper::FinishTutorial(ETutorialType type) {
    static constexpr bool UserInfoKeeper::* kSteps[] = {
        &UserInfoKeeper::guideToturial,     &UserInfoKeeper::guideOpenCard,
        &UserInfoKeeper::guideChest,        &UserInfoKeeper::guideEquip,
        &UserInfoKeeper::guideEquipPin,     &UserInfoKeeper::guideToken,
        &UserInfoKeeper::guideTokenEffect,  &UserInfoKeeper::guideFragmentCompound,
        &UserInfoKeeper::guideChangeBallPos};
    this->*kSteps[int(type)] = false;
}

void UserInfoKeeper::SyncData(const SyncDataResponse& reply) {
    if (Sync::IsOvertaken()) return;
    Sync::Done();
    isMoneyKnown = true;
    UpdateCurrencies(reply.coin, reply.cash);
    SetEloScore(reply.eloScore, reply.userEloLevel);
    if (reply.eloSceneList) RefreshEloSceneList(*reply.eloSceneList);
    matchCount = reply.matchCount.value_or(matchCount); // some may have ended without this game
    guideEquip &= reply.guideEquip.value_or(true);      // never anew: the guide may have ended since
    UpdateMaterials(reply.materialList);
    if (reply.fragmentList) Module<FragmentManager>::Instance()->InitData(*reply.fragmentList);
    EquipDataKeeper& equipment = *Module<EquipDataKeeper>::Instance();
    equipment.UpdateEquipmentInfo(reply.equipBallUuid, reply.equipPinUuid);
    equipment.UpdateEquipmentList(reply.ownedEquipList);
    currentLevel = reply.currentLevelId.value_or(currentLevel);
    if (reply.activitys) {
        Module<ActivityManager>::Instance()->RefreshData(reply.activitys);
        SignalMgr::Raise<EGameEvent::ActivityRefresh>();
    }
    if (reply.tokenInfo) {
        Module<TokenManager>::Instance()->SetTokenInfo(*reply.tokenInfo);
        SignalMgr::Raise<EGameEvent::TokenRefresh>();
    }
    SignalMgr::Raise<EGameEvent::OnSyncData>();
    RaiseMoneyChanged();
}

void UserInfoKeeper::RefreshLoginToken(const std::string& token) {
    if (token.empty() || token == loginToken) return;
    if (std::exchange(loginToken, token).empty()) return;
    if (Session::AccountMark().empty()) Preferences::defaultLoginType = ELoginType::None;
    GameFramework::ReloadWithNotice(LocalizeKey::loginTokenInvalid());
}

void UserInfoKeeper::CheckAddLinkFriend() {
    if (addFriendUserId.empty() || Module<FriendDataKeeper>::Instance()->IsFriend(addFriendUserId)) return;
    NetworkManager::FriendOperation(FriendOperation::DeepLinkAddFriend, std::exchange(addFriendUserId, {}),
                                    {});
}

}
