// The fun modes of the day: how long each is open, and whether a try of it is free or wants a video.
#include "engine/canvas/Button.h"
#include "engine/canvas/ObjectView.h"
#include "engine/canvas/Text.h"
#include "engine/scene/Layout.h"
#include "game/api/FunPlayRoutes.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/keepers/FunPlayDataKeeper.h"
#include "game/data/managers/GAHelper.h"
#include "game/events/FunModes.h"
#include "game/ui/actions/RewardVideo.h"
#include "game/ui/cells/RandomDelayUIShiny.h"
#include "game/ui/framework/BubblePopupWindow.h"
#include "game/ui/framework/TroubleText.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/CountdownLabel.h"

using namespace engine;

namespace game {

class FunModeCard final : public View {
public:
    enum class Action {
        Play,   // the player wants to
        Watch,  // a video, for another try
        Refresh // its time is over: ask the server what is open now
    };
    std::function<void(Action)> tell; // the window sets it

    void OnCreate() override {
        until->ended.Connect(this, &FunModeCard::OnTimeOver);
        opens->ended.Connect(this, &FunModeCard::OnTimeOver);
    }
    void Describe(FunPlayType shown) {
        type = shown;
        const FunMode& mode = FunModeOf(type);
        title->SetKey(mode.title);
        NeedInside<Text>(rule->Owner(), true).SetKey(mode.rule);
        stage->Show(mode.stage);
        shine->type = type;
    }
    bool IsFree() const { // there is a try that costs nothing
        const FunPlayInfo* info = FunPlays().GetFunPlayInfo(type);
        return info && info->isOpen && info->freePlayCnt > 0;
    }
    // Shows what the server has told last. `standsOut`: its button draws the eye.
    void Refresh(bool standsOut) {
        isOver = false;
        const FunPlayInfo* info = FunPlays().GetFunPlayInfo(type);
        const bool isOpen = info && info->isOpen;
        ApplyStyle(Owner(), isOpen ? "fun-open" : "fun-closed");
        CountdownLabel& change = isOpen ? *until : *opens;
        if (info) change.CountDown(Countdown(FunPlays().GetFunPlayTime(type)));
        if (!isOpen) return; // the style hides the buttons
        const bool hasVideo = !IsFree() && info->watchAdPlayCnt > 0 && RewardVideo::AreThere();
        play->Owner().SetActive(!hasVideo);
        ApplyStyle(play->Owner(), standsOut ? "fun-first" : "fun-next"); // before it may turn grey
        play->SetInteractable(IsFree());
        NeedInside<Text>(play->Owner()).SetKey(IsFree() ? "free_enter" : "activity_no_chance");
        video->Owner().SetActive(hasVideo);
        if (hasVideo) RewardVideo::Offer(FunModeOf(type).video);
    }
    void OnUpdate() override {
        if (video->IsActive()) RewardVideo::UpdateButton(*video, !isOver);
    }

private:
    void OnAbout() { UIManager::Instance().ShowBubblePopupWindow(*rule); }
    void OnPlay() { tell(Action::Play); }
    void OnWatch() { tell(Action::Watch); }
    void OnTimeOver() {
        isOver = true;
        play->SetInteractable(false);
        tell(Action::Refresh);
    }

    using Self = FunModeCard;
    FunPlayType type{};
    bool isOver = false; // its time has run out, and the server has yet to tell what is open now
    Part<ObjectView> stage{this, "stage"};
    Part<Text> title{this, "title"};
    Part<RandomDelayUIShiny> shine{this, "title"};
    Part<MenuBubble> rule{this, "rule"};
    Part<CountdownLabel> until{this, "until"}, opens{this, "opens"};
    Part<Button> about{this, "about", &Self::OnAbout}, play{this, "play", &Self::OnPlay},
        video{this, "video", &Self::OnWatch};
};
REGISTER_COMPONENT(FunModeCard)

class FunPlayChooseModeWindow final : public WindowBase {
public:
    static void FillSample() {
        constexpr std::int64_t kHour = 3600;
        FunPlays().SetFunPlayInfos({.funPlayInfos = {
                                        {FunPlayType::drunkBowling, true, 5 * kHour + 720, 2, 3, 64},
                                        {FunPlayType::dominoBowling, true, 27 * kHour, 0, 3, 212},
                                        {FunPlayType::strikeMaster, false, 14 * kHour + 2400, 2, 3, 0},
                                    }});
    }
    void OnCreate() override {
        SetUp(*drunk, FunPlayType::drunkBowling);
        SetUp(*domino, FunPlayType::dominoBowling);
        SetUp(*strikes, FunPlayType::strikeMaster);
    }

private:
    void SetUp(FunModeCard& card, FunPlayType type) {
        card.Describe(type);
        card.tell = [this, type](FunModeCard::Action action) { Act(action, type); };
    }

    void OnEnterBegin(const std::any&) override {
        lineIsBack = SignalMgr::Subscribe<EGameEvent::OnSyncData>(this, &FunPlayChooseModeWindow::CatchUp);
        Refresh();
        if (!FunPlays().GetFunPlayInfo(FunPlayType::drunkBowling)) Ask(); // it wasn't told at sign-in
    }
    void OnLeaveBegin() override { lineIsBack.Reset(); }
    // A new day may have begun while there was no line.
    void CatchUp() {
        if (FunPlays().IsOutOfDate()) Ask();
    }
    // The first card with a free try stands out. So may those above it, whose buttons are grey.
    void Refresh() {
        bool hasFree = false;
        for (FunModeCard* card : {&*drunk, &*domino, &*strikes}) {
            card->Refresh(!hasFree);
            hasFree = hasFree || card->IsFree();
        }
    }
    void Ask() {
        NetworkManager::GetFunPlayInfo([isOpen = ThisOpening(), this](EErrorCode code, const std::string&) {
            if (code == EErrorCode::None && isOpen()) Refresh();
        });
    }

    void Act(FunModeCard::Action action, FunPlayType type) {
        switch (action) {
        case FunModeCard::Action::Play:
            return Open(type);
        case FunModeCard::Action::Watch:
            return Watch(type);
        case FunModeCard::Action::Refresh:
            return Ask();
        }
    }

    // ---- another try for a video

    void Watch(FunPlayType type) {
        const FunMode& mode = FunModeOf(type);
        GAHelper::DesignEvent(mode.videoEvent);
        chosen = type;
        RewardVideo::Watch(mode.video, this, &FunPlayChooseModeWindow::OnWatched);
    }
    // The server refuses if the mode has closed meanwhile, or if another device has used up the tries.
    void OnWatched() {
        Request([type = chosen](auto reply) { return NetworkManager::FunPlayWatchAd(type, reply); },
                &FunPlayChooseModeWindow::OnGranted, {.answer = GameUtil::IfRefused([this] { Ask(); })});
    }
    void OnGranted() {
        Refresh();
        Open(chosen);
    }
    void Open(FunPlayType type) {
        if (const FunPlayInfo* info = FunPlays().GetFunPlayInfo(type))
            UIManager::Instance().ShowWindow(EWindow::FunPlayStart, ShowOption::Data(*info));
    }

    FunPlayType chosen{}; // the mode for which a video runs
    Connection lineIsBack;
    Part<FunModeCard> drunk{this, "drunk"}, domino{this, "domino"}, strikes{this, "strikes"};
};
REGISTER_WINDOW(FunPlayChooseMode, FunPlayChooseModeWindow, Page, "FunPlayChooseMode", "单机玩法选择界面")

}
