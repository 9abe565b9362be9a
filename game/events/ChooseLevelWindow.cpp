#include "game/events/ChooseLevelWindow.h"

#include "common/tables/LevelConfig.h"
#include "engine/scene/Layout.h"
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
#include "game/ui/actions/RewardVideo.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/OwedResult.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/openings/SingleLevelWindowData.h"

using namespace engine;

namespace game {

REGISTER_WINDOW(ChooseLevel, ChooseLevelWindow, Page, "ChooseLevel", "单人模式选择关卡界面")

namespace {
constexpr int kLevelsInRow = 3;
}

void ChooseLevelWindow::OnCreate() { SetupLevel(); }

// The first level lies at the lower end: whatever comes later goes before it.
void ChooseLevelWindow::SetupLevel() {
    const auto add = [&](const char* cell) -> Object* {
        Object* object = Instantiate(cell, &map->Content()->Owner());
        if (object) object->SetSiblingIndex(0);
        return object;
    };
    int first = 0;
    for (const SingleGameConfigData& block : Tables().GetAllData<SingleGameConfigData>()) {
        const int count = std::clamp(block.levelNum, 0, kLevelCount); // of a server's table
        for (int place = 0; place < std::max(count, 1); place += kLevelsInRow) {
            Object* row = add("Cell/LevelRow");
            if (!row) return;
            const auto views = row->AllInChildren<LevelNodeItemView>();
            for (int i = 0; i < int(views.size()); i++) {
                views[i]->SetData(place + i < count ? Tables().GetLevelConfig(first + place + i) : nullptr);
                nodes.push_back(views[i]);
            }
        }
        const auto* scene = Tables().GetData<SceneConfigData>(block.sceneId);
        Object* picture = add("Cell/LevelScene");
        if (picture && scene) {
            picture->FindDeep("picture")->Need<Image>().SetSprite(GameResManager::GetMiniMapTexture(*scene));
            picture->GetInChildren<Text>()->SetKey(scene->sceneNameKey);
        }
        first += count;
    }
    add("Cell/LevelsEnd");
}

void ChooseLevelWindow::OnEnterBegin(const std::any&) {
    panel->Owner().SetActive(false);
    background->SetSprite(Module<GameResManager>::Instance()->BackgroundTexture());
    RefreshView();
    clickLevel = SignalMgr::Subscribe<EGameEvent::ChooseLevelNode>(this, &ChooseLevelWindow::OnClickLevel);
}

void ChooseLevelWindow::OnEnterEnd(const std::any& data) {
    if (auto* last = OpenedWith<ChooseLevelWindowData>(data))
        if (const LevelConfig* next = Tables().GetLevelConfig(last->lastLevelId + 1)) OnClickLevel(next);
}

void ChooseLevelWindow::RefreshView() {
    for (auto& node : nodes) node->RefreshView();
    const auto& blocks = Tables().GetAllData<SingleGameConfigData>();
    const int next = Module<UserInfoKeeper>::Instance()->currentLevel + 1;
    int levels = 0, block = 0;
    while (block < int(blocks.size()) && (levels += blocks[block].levelNum) <= next) block++;
    map->Content()->Rebuild();
    map->StopMovement();
    map->SetPosition({0, float(block) / float(std::max<std::size_t>(blocks.size(), 1))});
}

// ---- a level

void ChooseLevelWindow::OnClickLevel(const LevelConfig* level) {
    chosen = level;
    if (AccessTo(level->levelID) != ELevelAccess::Open) return WatchVideo();
    title->SetText(Format(LocalizeKey::levelNum(), level->levelID + 1));
    rule->SetText(Format(LocalizeKey::roundNum(), level->LevelRounds()));
    goal->SetText(Format(LocalizeKey::scoreGoal(), level->completeScore));
    const auto* pays = FindRow<SingleGameRewardData>(level->levelID);
    const bool hasPaid = level->levelID <= Module<UserInfoKeeper>::Instance()->currentLevel;
    prizeIcon->Owner().SetActive(pays && !hasPaid);
    if (pays) prizeIcon->SetSprite(GameResManager::GetCurrencySprite(pays->rewardType));
    prize->SetText(hasPaid ? LocalizeKey::Get(LocalizeKey::REWARD_TAKEN)
                   : pays  ? LocalizeKey::Format("level_reward", GameUtil::FormatCurrency(pays->rewardNum))
                           : "");
    panel->Show();
}

void ChooseLevelWindow::OnStartLevel() {
    panel->Hide();
    GameFramework::StartSinglePlay(chosen->levelID);
    NetworkManager::StartLevelRequest(chosen->levelID);
}

// ---- the next one but one, for a video

void ChooseLevelWindow::WatchVideo() {
    GAHelper::DesignEvent("single_unlock_video");
    RewardVideo::Watch(EVideoChannel::single_unlock_video, this, &ChooseLevelWindow::UploadResult);
}

void ChooseLevelWindow::UploadResult() {
    // The level before it counts as passed.
    auto send = [passed = chosen->levelID - 1](auto reply) {
        return NetworkManager::PassLevelRequest(passed, true, 0, reply);
    };
    Request(send, &ChooseLevelWindow::OnPassedLevel, OwedResult([] {}));
}

void ChooseLevelWindow::OnPassedLevel(const std::optional<RewardItem>& reward) {
    RefreshView();
    if (reward) UIManager::Instance().ShowReward(*reward);
}

}
