// Opens before a play of a fun mode: what it is about, the player's best score, and what each grade brings.
#include "common/tables/RewardTables.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/ObjectView.h"
#include "engine/canvas/Text.h"
#include "game/api/FunPlayRoutes.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/FunPlayDataKeeper.h"
#include "game/events/FunModes.h"
#include "game/ui/framework/BubblePopupWindow.h"
#include "game/ui/framework/TroubleText.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/UICommonItemView_S.h"

using namespace engine;

namespace game {

class FunPlayStartWindow final : public WindowBase {
public:
    static FunPlayInfo Sample() {
        return {.type = FunPlayType::dominoBowling, .isOpen = true, .freePlayCnt = 1, .bestScore = 212};
    }

private:
    // Without data, it comes back after a play that was left.
    void OnEnterBegin(const std::any& data) override {
        if (auto* given = OpenedWith<FunPlayInfo>(data))
            info = *given;
        else if (const FunPlayInfo* now = FunPlays().GetFunPlayInfo(info.type))
            info = *now;
        Setup();
    }

    void Setup() {
        FunPlays().currentPlayType = info.type; // what the player is about to play
        const FunMode& mode = FunModeOf(info.type);
        title->SetKey(mode.title);
        about->SetKey(mode.rule);
        stage->Show(mode.stage);
        score->SetText(std::to_string(std::max(0, info.bestScore)));
        const ActivityConfigData* config = FunPlays().GetActivityConfig(info.type);
        const bool canStart = config && info.freePlayCnt > 0;
        start->SetInteractable(canStart);
        NeedInside<Text>(start->Owner()).SetKey(canStart ? "start" : "activity_no_chance");
        DestroyChildren(*grades);
        if (config) ShowGrades(*config);
    }
    void ShowGrades(const ActivityConfigData& config) {
        const auto& scores = config.scoreGrade; // the least one of each grade, the lowest grade first
        int reached = 0;
        for (int i = 1; i < int(scores.size()); i++)
            if (info.bestScore >= scores[std::size_t(i)]) reached = i;
        grade->SetSprite(GameResManager::GetScoreGradeSprite(reached));
        for (int i = 0; i < int(scores.size()); i++) AddGrade(config, i, i == reached);
    }
    // The three lists of `config` have an entry for each grade: tables without are refused.
    void AddGrade(const ActivityConfigData& config, int number, bool isReached) {
        const Object& cell = NeedNew("Cell/FunGrade", *grades);
        const auto row = std::size_t(number);
        NeedChild(cell, "reached").SetActive(isReached && info.bestScore > 0);
        NeedChild(cell, "grade").Need<Image>().SetSprite(GameResManager::GetScoreGradeSprite(number));
        NeedChild(cell, "from").Need<Text>().SetText(Concat(config.scoreGrade[row], '+'));
        NeedInside<UICommonItemView_S>(cell).SetRewardItem(config.rewardType[row], config.rewardNum[row]);
    }

    void OnExplain() { UIManager::Instance().ShowBubblePopupWindow(*grading); }
    void OnPlay() {
        Request([type = info.type](auto reply) { return NetworkManager::StartFunPlay(type, reply); },
                &FunPlayStartWindow::OnStarted, {.answer = GameUtil::IfRefused([this] { OnRefused(); })});
    }
    void OnStarted() { FunModeOf(info.type).start(); }
    // Another device has used up the tries, or the day of this mode is over.
    void OnRefused() {
        NetworkManager::GetFunPlayInfo({});
        Close();
    }

    using Self = FunPlayStartWindow;
    FunPlayInfo info; // of this mode and the player's tries
    Part<ObjectView> stage{this, "stage"};
    Part<Text> title{this, "title"}, score{this, "score"}, about{this, "info"};
    Part<Image> grade{this, "best/grade"};
    Part<> grades{this, "grades"};
    Part<MenuBubble> grading{this, "rule"}; // what the grades are for; its text is always the same
    Part<Button> start{this, "start", &Self::OnPlay}, explain{this, "about", &Self::OnExplain};
};
REGISTER_WINDOW(FunPlayStart, FunPlayStartWindow, Page, "FunPlayStart", "单机玩法开始界面")

}
