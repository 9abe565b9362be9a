// The signed-in player's state, as the server last told it. Windows hear of every new balance.
#pragma once
#include "common/records/SeasonRecords.h"
#include "common/records/ServerConfigRecords.h"
#include "engine/base/Event.h"
#include "engine/scene/Task.h"
#include "game/core/service/Module.h"
#include "game/core/settings/Preferences.h"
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
    UserInfoKeeper();
    // At once what the downloads and the first windows need; the rest when the tables are there.
    void ParseData(const LoginResponse& reply);

    // ---- who it is
    std::string userId, guestName, facebookId, facebookName;
    int avatarId = 0, nationId = 0;
    ELoginType loginType{};
    std::shared_ptr<engine::Texture> facebookAvatar; // their picture there, once it is known
    const std::string& displayName() const;
    PlayerInfo GetPlayerInfo() const;
    const RequestPlayer& playerIdInfo();          // the head of every request
    void SetPlayerIdInfo();                       // with what is known now
    std::vector<int> characterIds;                // one of them becomes the player's picture
    std::shared_ptr<const CareerData> careerData; // null until they are asked for

    void ChangeAvatar(int id) { avatarId = id; }
    void ChangeNation(int id) { nationId = id; }
    void BindFacebookId(const std::string& id) { facebookId = id; }
    void CheckFacebookInfo(); // asks for their name and picture there
    void ApplyAvatarSprite(const engine::ImageData& picture);
    void StoreCareerData(const CareerData& data);

    // ---- what they own; never below 0
    std::int64_t coin = 0, cash = 0;
    bool isMoneyKnown = true; // else an answer came late, and the server has been asked what there is now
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

    // ---- ladder
    int tag = 0; // 1: plays in the league
    int eloScore = 0, maxEloScore = 0;
    int eloSeason = 0; // whose beginning the player has been shown, or is to be shown now
    int userEloLevel = 1;
    bool eloChanged = false; // a match has won them a higher band
    std::vector<EloScene> eloSceneList;
    std::optional<SeasonRewardInfo> seasonRewardInfo; // still to be shown
    Countdown seasonUpdateRemain;
    void AddEloScore(int number);
    void SetEloScore(int score, std::optional<int> level = {}); // without one, it follows from the last
    void RefreshEloSceneList(std::vector<EloScene> scenes) { eloSceneList = std::move(scenes); }
    void StoreSeasonUpdateInfo(const SeasonInfoResponse& reply);
    void StoreSeasonResult(const SeasonResultResponse& reply);
    void ClearSeasonReward();
    int LadderSceneId() const;      // the lane that they play on; -1: none
    void UpdateBackgroundTexture(); // of the lobby, which looks like that lane

    // ---- how far they are
    int currentLevel = -1; // the highest single level that was passed
    int loginDay = 0, matchCount = 0;
    void BeginDay(int day);                                                 // also while the game stays open
    int drunkPlay = 0, dominoPlay = 0, strikePlay = 0, equipLevelupCnt = 0; // how often
    bool rated = false;
    std::vector<int> unlcokedInfo; // Features that are open already
    int questStatus = 0;           // a bit for each question answered; negative: no questions
    bool disableQuest() const { return questStatus < 0 || !Session::IsShared(); }
    bool IsQuestAnswered(int questId) const { return questStatus >> (questId % 32) & 1; }
    void AnswerQuest(int questId) { questStatus |= int(1u << (questId % 32)); }
    void PassLevel(int levelId) { currentLevel = std::max(currentLevel, levelId); }
    // Steps of the guide still to be shown.
    bool guideToturial = false, guideOpenCard = false, guideChest = false, guideEquip = false,
         guideEquipPin = false, guideToken = false, guideTokenEffect = false, guideFragmentCompound = false,
         guideChangeBallPos = false;
    void FinishTutorial(ETutorialType type);

    // ---- reward cards after a match
    int UsedNormalCardCount = 0, MaxFreeAwardCount = 0;
    Countdown NormalCardColdTime; // until the next free one
    int MatchAdAwardCount = 0, MatchAdAwardMaxCount = 0;
    bool IsAdCountLimit = false, FirstFreeOpenCard = false;
    std::int64_t BigWinTotalReward = 0;

    // ---- what the server decides for them
    std::vector<GameConfig> configList;     // tables and
    std::vector<GameResource> resourceList; // files to be kept up to date
    std::string gameConfigVersion;
    bool displayCompareToggle = false, isAmerica = false, AntiAddictionSwitch = false,
         isUnlockSystemWork = false;

    void SyncData(const SyncDataResponse& reply);
    // The first one counts. Another one later means that the account has been signed in elsewhere.
    void RefreshLoginToken(const std::string& token);

    std::string addFriendUserId; // from an invitation that came before the friends were known
    void CheckAddLinkFriend();

private:
    void NoteSeason() const;
    void OnLoginSuccess();
    void RestoreOutsideProfile();
    void QuerySubscription();
    static engine::Task QueryAgain(engine::Handle<UserInfoKeeper> self);
    void LoadUserInfoData(const LoginResponse& reply);
    void GetMaterial(const RewardItem& reward);
    static void GetFragment(const RewardItem& reward);

    std::optional<RequestPlayer> header;
    std::string loginToken;
    std::shared_ptr<const LoginResponse> loginResponse; // until then
    engine::Connection loginSuccess;
};

inline UserInfoKeeper& Player() { return *Module<UserInfoKeeper>::Instance(); }

// For what the device remembers of this player alone.
inline std::string PlayerMark() { return Session::AccountMark() + Player().userId; }

}
