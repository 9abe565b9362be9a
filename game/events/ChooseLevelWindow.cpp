#include "game/events/ChooseLevelWindow.h"

#include "game/api/LevelRoutes.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/state/GameFramework.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/GAHelper.h"
#include "game/data/managers/MoPubAdManager.h"
#include "game/ui/actions/RewardVideo.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/OwedResult.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/openings/SingleLevelWindowData.h"

using namespace engine;

namespace game {

REGISTER_WINDOW(ChooseLevel, ChooseLevelWindow, Page, "ChooseLevel", "单人模式选择关卡界面")

// How many levels a block of the map has. The table may be a server's.
static int LevelsIn(const SingleGameConfigData& block) { return std::clamp(block.levelNum, 0, kLevelCount); }

void ChooseLevelWindow::OnCreate() { SetupLevel(); }

// ---- the map

void ChooseLevelWindow::SetupLevel() {
    int first = 0;
    for (const SingleGameConfigData& block : Tables().GetAllData<SingleGameConfigData>()) {
        const int count = LevelsIn(block);
        AddLevels(first, count);
        AddLane(Tables().GetData<SceneConfigData>(block.sceneId));
        first += count;
    }
    AddAbove("Cell/LevelsEnd");
}

// The map grows upwards: whatever is added lies above all that is there.
Object& ChooseLevelWindow::AddAbove(const char* cell) {
    Object& object = NeedNew(cell, map->Content()->Owner());
    object.SetSiblingIndex(0);
    return object;
}

// In rows, of which the last one may have gaps. A block without levels has an empty row.
void ChooseLevelWindow::AddLevels(int first, int count) {
    constexpr int kLevelsInRow = 3;
    for (int place = 0; place < std::max(count, 1); place += kLevelsInRow) {
        const auto views = AddAbove("Cell/LevelRow").AllInChildren<LevelNodeItemView>();
        for (int i = 0; i < int(views.size()); i++) {
            const bool isThere = place + i < count;
            views[i]->SetData(isThere ? Tables().GetLevelConfig(first + place + i) : nullptr);
            nodes.push_back(views[i]);
        }
    }
}

// The picture of the lane on which the levels below it are played.
void ChooseLevelWindow::AddLane(const SceneConfigData* scene) {
    const Object& lane = AddAbove("Cell/LevelScene");
    if (!scene) return;
    NeedDeep(lane, "picture").Need<Image>().SetSprite(GameResManager::GetMiniMapTexture(*scene));
    NeedInside<Text>(lane).SetKey(scene->sceneNameKey);
}

void ChooseLevelWindow::OnEnterBegin(const std::any&) {
    panel->Owner().SetActive(false);
    background->SetSprite(Module<GameResManager>::Instance()->BackgroundTexture());
    RefreshView();
    clickLevel = SignalMgr::Subscribe<EGameEvent::ChooseLevelNode>(this, &ChooseLevelWindow::OnClickLevel);
}

// After a level that was won, the next one is offered at once.
void ChooseLevelWindow::OnEnterEnd(const std::any& data) {
    const auto* last = OpenedWith<ChooseLevelWindowData>(data);
    const LevelConfig* next = last ? Tables().GetLevelConfig(last->lastLevelId + 1) : nullptr;
    if (next) OnClickLevel(next);
}

// Scrolls to the block in which the player's next level lies.
void ChooseLevelWindow::RefreshView() {
    MoPubAdManager::IsVideoAvailable(true); // begins to load one, unless there is one already
    for (auto& node : nodes) node->RefreshView();
    const std::size_t blocks = Tables().GetAllData<SingleGameConfigData>().size();
    const int block = BlockOf(Player().currentLevel + 1);
    map->Content()->Rebuild();
    map->StopMovement();
    map->SetPosition({0, float(block) / float(std::max<std::size_t>(blocks, 1))});
}

// Beyond the last level, the number of blocks.
int ChooseLevelWindow::BlockOf(int level) {
    int block = 0, levels = 0; // in the blocks so far
    for (const SingleGameConfigData& each : Tables().GetAllData<SingleGameConfigData>()) {
        levels += LevelsIn(each);
        if (levels > level) break;
        block++;
    }
    return block;
}

// ---- a level

void ChooseLevelWindow::OnClickLevel(const LevelConfig* level) {
    chosen = level;
    if (AccessTo(level->levelID) != ELevelAccess::Open) return WatchVideo(); // locked ones take no tap
    title->SetText(Format(LocalizeKey::levelNum(), level->levelID + 1));
    rule->SetText(Format(LocalizeKey::roundNum(), level->LevelRounds()));
    goal->SetText(Format(LocalizeKey::scoreGoal(), level->completeScore));
    ShowPrize(*level);
    panel->Show();
}

void ChooseLevelWindow::ShowPrize(const LevelConfig& level) {
    const auto* row = FindRow<SingleGameRewardData>(level.levelID);
    const bool isTaken = level.levelID <= Player().currentLevel;
    prizeIcon->Owner().SetActive(row && !isTaken);
    if (row) prizeIcon->SetSprite(GameResManager::GetCurrencySprite(row->rewardType));
    if (isTaken)
        prize->SetText(LocalizeKey::Get(LocalizeKey::REWARD_TAKEN));
    else if (row)
        prize->SetText(LocalizeKey::Format("level_reward", GameUtil::FormatCurrency(row->rewardNum)));
    else
        prize->SetText("");
}

void ChooseLevelWindow::OnStartLevel() {
    panel->Hide();
    GameFramework::StartSinglePlay(chosen->levelID);
    NetworkManager::StartLevelRequest(chosen->levelID);
}

// ---- opening one for a video

void ChooseLevelWindow::WatchVideo() {
    GAHelper::DesignEvent("single_unlock_video");
    RewardVideo::Watch(EVideoChannel::single_unlock_video, this, &ChooseLevelWindow::UploadResult);
}

// The level before the chosen one counts as passed.
void ChooseLevelWindow::UploadResult() {
    auto send = [before = chosen->levelID - 1](auto reply) {
        constexpr bool kIsWon = true;
        constexpr int kScore = 0; // it wasn't played
        return NetworkManager::PassLevelRequest(before, kIsWon, kScore, reply);
    };
    const auto givenUp = [] {}; // then the map stays as it is
    Request(send, &ChooseLevelWindow::OnPassedLevel, OwedResult(givenUp));
}

void ChooseLevelWindow::OnPassedLevel(const std::optional<RewardItem>& reward) {
    RefreshView();
    if (reward) UIManager::Instance().ShowReward(*reward);
}

}
