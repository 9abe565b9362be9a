/*
 * Compares the score with the goal of the level, and lets panels, texts, sound, video and buttons
 * follow from the one flag `win`. OnEnterBegin has to set `result` and `win` before it calls the
 * helpers, which read them. OnEnterEnd brings up the reward a little later. The ways to the map
 * lead through LeaveTo, while another try or round is handed to SinglePlay.
 */
#include "common/tables/LevelConfig.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "engine/scene/Layout.h"
#include "game/api/LevelRoutes.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/service/Module.h"
#include "game/core/state/GameFramework.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/managers/GAHelper.h"
#include "game/play/SinglePlay.h"
#include "game/ui/actions/RewardVideo.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/UICommonItemView_S.h"
#include "game/ui/openings/SingleLevelWindowData.h"

using namespace engine;

namespace game {

// The result of a single level. After a victory, players get the reward, which a video doubles, and go on
// to the next level. After a defeat, they try again; a video gives them the last round once more.
class SingleLevelResultWindow final : public WindowBase {
public:
    static SingleLevelResultWindowData Sample() { return {0, 24, RewardItem{.num = 200}}; }
    void OnUpdate() override {
        // Asked in each frame, as a video may become ready while the window is open. Once doubled,
        // the reward isn't offered again.
        RewardVideo::UpdateButton(*doubleReward, !isDoubled);
        RewardVideo::UpdateButton(*replayRound);
    }
    void OnBack() override {
        LeaveTo({});
        // Told only when the player gives up after a defeat; trying again doesn't pass through
        // here.
        if (!win) GAHelper::FailSingleLevel(result.levelId);
    }

private:
    void OnEnterBegin(const std::any& data) override {
        auto* given = OpenedWith<SingleLevelResultWindowData>(data);
        if (!given) return; // it comes back from under another window
        // Reset only with new data: on a return from under another window, a doubled reward has to
        // stay doubled.
        isDoubled = false;
        result = *given;
        const int goal = Tables().GetLevelConfig(result.levelId)->completeScore; // the level was just played
        // Reaching the goal exactly is enough: 30 of 30 wins, 29 loses.
        win = result.playerScore >= goal;
        winPanel->SetActive(win);
        losePanel->SetActive(!win);
        ApplyStyle(Owner(), RewardVideo::AreThere() ? "replay-offered" : "replay-missing");
        ShowScore(goal);
        if (const auto& lane = Match().sceneConfig) scene->SetSprite(lane->eloBackground);
        level->SetText(Format(LocalizeKey::levelNum(), result.levelId + 1));
        if (win) SetupReward();
        next->SetText(win ? LocalizeKey::nextLevel() : LocalizeKey::retry());
        // Ids count from 0, so if there were 60 levels, a victory in 59 would hide the button, as
        // 60 < 60 is false. After a defeat it stays, since it then means another try.
        retryNext->Owner().SetActive(!win || result.levelId + 1 < kLevelCount);
        AudioManager::Instance().PlayEffect(win ? AudioEnum::singleVictory : AudioEnum::singleFail);
        RewardVideo::Offer(Channel());
    }

    void OnEnterEnd(const std::any& data) override {
        constexpr float kSecondsOfCheers = 1.4f; // before the reward covers them
        // Without data the window has only come back, and the reward must not pop up a second
        // time.
        if (!data.has_value() || !result.HasReward()) return;
        CallAfter(*this, kSecondsOfCheers,
                  [reward = *result.rewardItem] { UIManager::Instance().ShowReward(reward); });
    }

    EVideoChannel Channel() const {
        // Offer and Watch both take the channel from here, so the video that was offered is the
        // one that runs.
        return win ? EVideoChannel::single_double_video : EVideoChannel::single_lose_video;
    }

    void ShowScore(int goal) { // "24/30"
        const char* color = win ? "#FFC943" : "#FF9DB0";
        // Only the player's score is coloured: 24 of 30 gives "<color=#FF9DB0>24</color>/30".
        const std::string text = Concat("<color=", color, '>', result.playerScore, "</color>/", goal);
        if (win)
            winScore->SetText(text);
        else
            loseScore->SetText(text);
    }

    void SetupReward() {
        const bool canDouble = result.HasReward() && RewardVideo::AreThere();
        ApplyStyle(Owner(), canDouble ? "reward-doubles" : "reward-alone");
        rewardText->SetKey(result.HasReward() ? LocalizeKey::CURRENT_REWARDS : LocalizeKey::REWARD_TAKEN);
        // No reward in `result` means that it was taken before. The cell is then marked as owned
        // and filled from the table, to show what the level had brought.
        reward->SetOwned(!result.HasReward());
        if (result.HasReward()) {
            reward->SetRewardItem(*result.rewardItem);
        } else if (const auto* row = FindRow<SingleGameRewardData>(result.levelId)) {
            reward->SetCurrency(row->rewardType, row->rewardNum);
        } else {
            LogError("error single game reward id ", result.levelId);
        }
    }

    void OnRetryOrNext() {
        // The map is told which level was won; OnBack opens it without that.
        if (win) return LeaveTo(ShowOption::Data(ChooseLevelWindowData{result.levelId}));
        Close();
        Module<SinglePlay>::Instance()->ReTry();
    }

    // Ends the play, and shows the map of levels.
    void LeaveTo(ShowOption option) {
        UIManager::Instance().ShowWindow(EWindow::ChooseLevel, std::move(option));
        GameFramework::gameStateManager()->PopToState(GetString(EGameState::Running));
    }

    // ---- a video: for the reward once more, or for another last round

    void OnWatchAd() {
        GAHelper::DesignEvent(win ? "single_double_video" : "single_lose_video");
        RewardVideo::Watch(Channel(), this, &SingleLevelResultWindow::OnWatched);
    }

    void OnWatched() {
        if (win) return DoubleReward();
        // The round begins at once: the request after it is given no handler, so nothing here
        // waits for the server.
        Module<SinglePlay>::Instance()->ReplayLastRound();
        NetworkManager::SingleWatchAd();
    }

    void DoubleReward() {
        auto send = [id = result.levelId](auto reply) {
            return NetworkManager::SingleLevelDoubleReward(id, reply);
        };
        Request(send, &SingleLevelResultWindow::OnDoubleReward);
    }
    void OnDoubleReward(const std::optional<RewardItem>& item) {
        if (item) UIManager::Instance().ShowReward(*item);
        // Set even if the answer holds no item, so one answer ends the offer.
        isDoubled = true;
    }

    using Self = SingleLevelResultWindow;
    SingleLevelResultWindowData result;
    bool win = false, isDoubled = false;

    Part<Image> scene{this, "scene"};
    Part<> winPanel{this, "win"}, losePanel{this, "lose"};
    Part<Text> level{this, "level"}, winScore{this, "winScore"}, loseScore{this, "loseScore"};
    Part<Text> rewardText{this, "rewardText"};
    Part<UICommonItemView_S> reward{this, "reward"};
    // Both buttons share a handler, in which `win` decides what the video is for.
    Part<Button> doubleReward{this, "double", &Self::OnWatchAd},
        replayRound{this, "replay", &Self::OnWatchAd};
    Part<Button> retryNext{this, "next", &Self::OnRetryOrNext}, back{this, "back", &Self::OnBack};
    Part<Text> next{this, "next"};
};
REGISTER_WINDOW(SingleLevelResult, SingleLevelResultWindow, Page, "SingleLevelResult", "单人模式结算界面")

}
