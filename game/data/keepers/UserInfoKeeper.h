// What is known of the signed-in player: who they are, what money and materials they have, and how far they
// are. The server tells it at the sign-in, and with the answers to requests. Balls, pins and mail have
// keepers of their own.
#pragma once
#include "common/records/SeasonRecords.h"
#include "common/records/ServerConfigRecords.h"
#include "engine/scene/Task.h"
#include "game/core/service/Module.h"
#include "game/core/settings/Preferences.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/Countdown.h"
#include "game/net/Session.h"

namespace engine {
class Texture;
struct ImageData;
}

namespace game {

struct CareerData;
struct LoginResponse;
struct SeasonResultResponse;
struct SyncDataResponse;
enum class ETutorialType;

class UserInfoKeeper : public engine::Entity {
public:
    // Takes what is needed before the tables are there. The rest follows with the signal LoginSuccess.
    void ParseData(const LoginResponse& reply);

    // ---- who the player is
    std::string userId, guestName, facebookId, facebookName;
    int avatarId = 0, nationId = 0;
    ELoginType loginType{};
    std::shared_ptr<engine::Texture> facebookAvatar; // their picture at Facebook; null until it is known
    const std::string& displayName() const;
    PlayerInfo GetPlayerInfo() const;             // as others see them
    const RequestPlayer& playerIdInfo();          // tells the server who asks; a part of every request
    void SetPlayerIdInfo();                       // brings that up to date
    std::vector<int> characterIds;                // the figures of which one is drawn for the player
    std::shared_ptr<const CareerData> careerData; // null until the server has told it

    void ChangeAvatar(int id) { avatarId = id; }
    void ChangeNation(int id) { nationId = id; }
    void BindFacebookId(const std::string& id) { facebookId = id; }
    void CheckFacebookInfo(); // asks Facebook for their name and picture
    void ApplyAvatarSprite(const engine::ImageData& picture);
    void StoreCareerData(const CareerData& data);

    // ---- what they own. Amounts are never below 0, and every change of money raises its signal.
    std::int64_t coin = 0, cash = 0;
    bool isMoneyKnown = true; // false: an answer came too late, so that the server is asked
    std::vector<MaterialItem> materialList;
    void UpdateCurrency(CurrencyType type, std::int64_t value);
    void UpdateCurrencies(std::int64_t newCoin, std::int64_t newCash);
    void AddCoin(std::int64_t number) { UpdateCurrency(CurrencyType::Coin, coin + number); }
    void AddCash(std::int64_t number) { UpdateCurrency(CurrencyType::Cash, cash + number); }
    void ConsumeCoin(std::int64_t number) { AddCoin(-number); }
    void ConsumeCash(std::int64_t number) { AddCash(-number); }
    void GetRewardItem(const std::optional<RewardItem>& reward);
    void GetRewardItem(const std::vector<RewardItem>& rewards);
    const MaterialItem* GetMaterialItem(int id) const;
    int GetMaterialItemNum(int id) const;
    void UpdateMaterials(std::vector<MaterialItem> materials) { materialList = std::move(materials); }

    // ---- the ladder, by which players find opponents of their strength
    int tag = 0; // an ETagType: in the league, or in the classic ladder, which has no halls to choose from
    bool IsInLeague() const { return tag == int(ETagType::Newtag); }
    int eloScore = 0, maxEloScore = 0; // the rating
    int eloSeason = 0; // the last season whose beginning the player has been shown, or is about to be shown
    int userEloLevel = 1;               // the league, from 1
    bool eloChanged = false;            // a match has raised them to a higher league, which is to be shown
    std::vector<EloScene> eloSceneList; // the halls, and which are open
    std::optional<SeasonRewardInfo> seasonRewardInfo; // of the last season, as long as it is to be shown
    Countdown seasonUpdateRemain;                     // until the season ends
    void AddEloScore(int number);
    void SetEloScore(int score, std::optional<int> level = {}); // without a level: by the rating
    void RefreshEloSceneList(std::vector<EloScene> scenes) { eloSceneList = std::move(scenes); }
    void StoreSeasonUpdateInfo(const SeasonInfoResponse& reply);
    void StoreSeasonResult(const SeasonResultResponse& reply);
    void ClearSeasonReward();       // it was shown
    int LadderSceneId() const;      // the hall that they play in, a SceneConfigData; -1: unknown `tag`
    void UpdateBackgroundTexture(); // the lobby's, which shows that hall

    // ---- how far they are
    int currentLevel = -1; // the highest single level that was passed
    int loginDay = 0, matchCount = 0;
    void BeginDay(int day); // a new one may also begin while the game is open
    int drunkPlay = 0, dominoPlay = 0, strikePlay = 0, equipLevelupCnt = 0; // how often they have done that
    bool rated = false;
    std::vector<int> unlcokedInfo; // the Features that the server knows as open
    int questStatus = 0;           // a bit for each quest that was answered; negative: none are asked
    bool disableQuest() const { return questStatus < 0 || !Session::IsShared(); }
    bool IsQuestAnswered(int questId) const { return questStatus >> (questId % 32) & 1; }
    void AnswerQuest(int questId) { questStatus |= int(1u << (questId % 32)); }
    void PassLevel(int levelId) { currentLevel = std::max(currentLevel, levelId); }
    // What the guide still has to show them.
    bool guideToturial = false, guideOpenCard = false, guideChest = false, guideEquip = false,
         guideEquipPin = false, guideToken = false, guideTokenEffect = false, guideFragmentCompound = false,
         guideChangeBallPos = false;
    void FinishTutorial(ETutorialType type);

    // ---- reward cards after a match: some are free, others cost watching a video
    int UsedNormalCardCount = 0, MaxFreeAwardCount = 0;  // free cards: used, and at most
    Countdown NormalCardColdTime;                        // until the next free card
    int MatchAdAwardCount = 0, MatchAdAwardMaxCount = 0; // those for a video, likewise
    bool IsAdCountLimit = false, FirstFreeOpenCard = false;
    std::int64_t BigWinTotalReward = 0; // all that was ever won in bets

    // ---- what the server decides for them
    std::vector<GameConfig> configList;     // tables that the game has to use
    std::vector<GameResource> resourceList; // texts, pictures and fonts that it has to use
    std::string gameConfigVersion;
    bool displayCompareToggle = false, isAmerica = false, AntiAddictionSwitch = false,
         isUnlockSystemWork = false;

    void SyncData(const SyncDataResponse& reply); // all that they have, as the server knows it now
    // The token of the account's last sign-in, as the server tells it now and then. If it has changed,
    // somebody has signed in elsewhere, and this game ends.
    void RefreshLoginToken(const std::string& token);

    std::string addFriendUserId; // who has sent the link that opened the game; empty if nobody has
    void CheckAddLinkFriend();   // makes them friends, once it is known who is one

private:
    void ParseLadder(const LoginResponse& reply);
    void ParseProgress(const LoginResponse& reply);
    void OnLoginSuccess();
    void LoadUserInfoData(const LoginResponse& reply);
    void RestoreOutsideProfile();
    void CompleteSignIn();
    engine::Task QueryAgain();
    void NoteSeason() const; // saves that the player has seen this season begin
    void GetMaterial(const RewardItem& reward);
    void SetMoney(CurrencyType type, std::int64_t value);

    std::optional<RequestPlayer> header; // see playerIdInfo
    std::string loginToken;
    std::shared_ptr<const LoginResponse> loginResponse; // from ParseData until LoginSuccess
    engine::Connection loginSuccess =
        SignalMgr::Subscribe<EGameEvent::LoginSuccess>(this, &UserInfoKeeper::OnLoginSuccess);
};

inline UserInfoKeeper& Player() { return *Module<UserInfoKeeper>::Instance(); }

// What the device remembers of this player alone is saved under a key that begins with this.
inline std::string PlayerMark() { return Session::AccountMark() + Player().userId; }

}
