#include "common/rules/Limits.h"
#include "engine/base/Clock.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Slider.h"
#include "engine/canvas/Text.h"
#include "game/api/FriendRoutes.h"
#include "game/api/MatchRoutes.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/log/GameException.h"
#include "game/core/service/Module.h"
#include "game/core/state/GameState.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/keepers/FriendDataKeeper.h"
#include "game/match/ChallengeStart.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/RequestWithRetry.h"
#include "game/ui/framework/TroubleText.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/CountdownLabel.h"
#include "game/ui/framework/widgets/PlayerBadge.h"

using namespace engine;

namespace game {

namespace {
constexpr double kToCome = 30; // seconds, once both have agreed
constexpr double kToMeet = 15; // the same for who has accepted
}

// After a challenge: until the other player has answered, and then until both are there.
class ChallengeWaitWindow final : public WindowBase {
public:
    static void FillSample() {
        Friends().SetChallengeFriend(
            {.name = "Keiko T.", .userId = "204119", .nationId = 110, .eloScore = 1512, .avatarId = 5});
        Friends().answerLeft = Countdown(kAnswerSeconds);
    }
    void OnUpdate() override {
        cancel->SetInteractable(!start.IsRunning() || start.IsWaiting());
        if (start.IsWaiting()) bar->Set(float(comes.Left() / toCome));
        if (isRefused) ShowPause();
        if (!isWaiting) return;
        const double remaining = Friends().answerLeft.Left();
        if (remaining < 0) return Cancel(&ChallengeWaitWindow::OnGivenUp);
        status->SetText(remaining > kAnswerSeconds
                            ? ""
                            : LocalizeKey::Format("wait_challenge_response",
                                                  FormatCountdown(CountdownFormat::Short, remaining)));
        bar->Set(float(remaining / kAnswerSeconds));
    }
    bool MayLeave() const override { return !start.IsRunning() || start.IsWaiting(); }
    void OnBack() override { OnCancel(); }

private:
    void OnEnterBegin(const std::any& data) override {
        isWaiting = isRefused = false;
        if (!Friends().challengeFriendInfo) return;
        Owner().Need<PlayerBadge>().SetPlayer(*Friends().challengeFriendInfo);
        Owner().Need<PlayerBadge>().SetId(Friends().challengeFriendInfo->userId);
        const bool hasAccepted = OpenedWith<AcceptedChallenge>(data);
        toCome = hasAccepted ? kToMeet : kToCome;
        if (hasAccepted) return Prepare();
        tip->SetKey(Friends().challengeType == ChallengeType::Club ? "club_wait_accept"
                                                                   : "challenge_wait_response");
        isWaiting = true;
        awaits = AwaitOpponent();
        question = Handle<IRequest>(
            Tell(ChallengeOperation::ChallengeWaiting, WhileShown(&ChallengeWaitWindow::OnWaitingReply)));
    }
    // Also when something else has begun: the other one hears of it.
    void OnLeaveBegin() override {
        if (isWaiting) Tell(ChallengeOperation::ChallengeCancel, &CallOff);
        StopAsking();
        start.Stop();
    }

    static IRequest* Tell(ChallengeOperation operation, NetworkManager::Callback<> reply) {
        return NetworkManager::ChallengeOperation(operation, Friends().challengeFriendInfo->userId,
                                                  Friends().challengeType, std::move(reply));
    }
    // Who has accepted in this moment isn't left waiting.
    static void CallOff(EErrorCode code, const std::string&) {
        if (code == EErrorCode::FriendAcceptCancelFailed)
            NetworkManager::MatchLeave({}, Friends().challengeMatchUuid);
    }
    void StopAsking() {
        isWaiting = false;
        awaits.reset();
        tip->SetText("");
        if (question) question->Abort();
        question = {};
    }

    // The window stays, and says why nothing comes of it.
    void Refused(EErrorCode code) {
        StopAsking();
        bar->Set(0);
        status->SetText(GameUtil::TroubleText(code));
        isRefused = code == EErrorCode::FriendRefuseChallenge;
    }
    void ShowPause() {
        const Countdown& pause = Friends().refusedFor;
        tip->SetText(pause.IsOver()
                         ? ""
                         : LocalizeKey::Format("challenge_ask_again",
                                               FormatCountdown(CountdownFormat::Short, pause.Left())));
    }

    void OnWaitingReply(EErrorCode code, const std::string& info) {
        switch (code) {
        case EErrorCode::None:
            return Prepare();
        case EErrorCode::WaitChallengeResponse:
        case EErrorCode::ChallengeWaitResponse:
            return;
        case EErrorCode::ChallengeCancel:
        case EErrorCode::FriendRefuseChallenge:
        case EErrorCode::FriendBusy:
        case EErrorCode::ChallengeBusy:
        case EErrorCode::FriendOffline:
        case EErrorCode::ChallengeOffline:
            return Refused(code);
        case EErrorCode::ChallengeExpired:
        case EErrorCode::FriendInfoQueryError:
            return Expire();
        default:
            if (GameUtil::IsFailure(code)) return; // it goes on asking
            Close();
            GameUtil::CommonNetworkErrorOK(code, {}, info);
        }
    }

    void Prepare() {
        StopAsking();
        status->SetKey("prepare_begin");
        comes = Countdown(toCome);
        start.Begin(float(toCome), Guarded(this, [this](bool) { Close(); }));
    }

    void OnCancel() {
        if (cancelling && cancelling->Requesting()) return;
        if (start.IsRunning() && !start.IsWaiting()) return;
        if (!isWaiting) return Close();
        Cancel(&ChallengeWaitWindow::OnCancelled);
    }
    void Cancel(void (ChallengeWaitWindow::*heard)(EErrorCode, const std::string&)) {
        StopAsking();
        cancelling = Handle<IRequest>(Tell(ChallengeOperation::ChallengeCancel, WhileShown(heard)));
        WaitFor(cancelling.Get());
    }
    void OnCancelled(EErrorCode code, const std::string& info) {
        if (code == EErrorCode::FriendAcceptCancelFailed) return Prepare(); // the other was faster
        Close();
        if (code != EErrorCode::None) AnswerFailure({.isVital = false}, code, {}, info);
    }

    // Nobody has answered, unless it was in the last moment.
    void OnGivenUp(EErrorCode code, const std::string&) {
        code == EErrorCode::FriendAcceptCancelFailed ? Prepare() : Expire();
    }
    void Expire() {
        StopAsking();
        Close();
        TellOfChallenge(LocalizeKey::Get("challenge_expired"));
    }

    bool isWaiting = false, isRefused = false;
    std::shared_ptr<void> awaits; // an answer
    double toCome = kToCome;
    Countdown comes; // the other one
    Handle<IRequest> question, cancelling;
    ChallengeStart start;

    Part<engine::Text> status{this, "status"}, tip{this, "tip"};
    Part<Slider> bar{this, "left"};
    Part<Button> cancel{this, "cancel", &ChallengeWaitWindow::OnCancel};
};
REGISTER_WINDOW(ChallengeWait, ChallengeWaitWindow, Popup, "Popup/ChallengeWait", "好友挑战等待界面")

}
