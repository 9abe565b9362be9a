#include "common/rules/Limits.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Slider.h"
#include "engine/canvas/Text.h"
#include "game/api/FriendRoutes.h"
#include "game/api/MatchRoutes.h"
#include "game/core/state/GameState.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/keepers/FriendDataKeeper.h"
#include "game/match/ChallengeStart.h"
#include "game/ui/framework/NetworkErrors.h"
#include "game/ui/framework/RequestWithRetry.h"
#include "game/ui/framework/TroubleText.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/CountdownLabel.h"
#include "game/ui/framework/widgets/PlayerBadge.h"

using namespace engine;

namespace game {

namespace {
// How long a player waits for the other one to come, once both have agreed to play.
constexpr double kSecondsAfterChallenging = 30, kSecondsAfterAccepting = 15;
}

// Stands between a challenge and its match. Whoever has challenged waits here for the answer. Then both
// players wait here until the other one is ready too.
class ChallengeWaitWindow final : public WindowBase {
public:
    static void FillSample() {
        Friends().SetChallengeFriend(
            {.name = "Keiko T.", .userId = "204119", .nationId = 110, .eloScore = 1512, .avatarId = 5});
        Friends().answerLeft = Countdown(kAnswerSeconds);
    }
    void OnUpdate() override {
        cancel->SetInteractable(MayLeave());
        if (start.IsWaiting()) bar->Set(float(untilGivenUp.Left() / secondsToMeet));
        if (answer == Answer::Refused) ShowWhenToAskAgain();
        if (answer == Answer::Awaited) CountDownToAnswer();
    }
    // Until both are there; then the match starts.
    bool MayLeave() const override { return !start.IsRunning() || start.IsWaiting(); }
    void OnBack() override { OnCancel(); }

private:
    enum class Answer { None, Awaited, Refused }; // None: it isn't awaited any more, or never was

    void OnEnterBegin(const std::any& data) override {
        answer = Answer::None;
        opponent = Friends().challengeFriendInfo.value(); // named by whoever opens this
        type = Friends().challengeType;
        Owner().Need<PlayerBadge>().SetPlayer(opponent);
        Owner().Need<PlayerBadge>().SetId(opponent.userId);
        const bool hasAccepted = OpenedWith<AcceptedChallenge>(data);
        secondsToMeet = hasAccepted ? kSecondsAfterAccepting : kSecondsAfterChallenging;
        if (hasAccepted)
            Meet();
        else
            AwaitAnswer();
    }
    // Also when something else takes the screen: the other player must not wait in vain.
    void OnLeaveBegin() override {
        if (answer == Answer::Awaited) {
            Send(ChallengeOperation::ChallengeCancel, &OnCancelledByLeaving);
            StopAsking();
        }
        start.Stop();
    }

    // ---- the answer

    void AwaitAnswer() {
        tip->SetKey(type == ChallengeType::Club ? "club_wait_accept" : "challenge_wait_response");
        answer = Answer::Awaited;
        awaitingOpponent = AwaitOpponent();
        question =
            Send(ChallengeOperation::ChallengeWaiting, WhileShown(&ChallengeWaitWindow::OnWaitingReply));
    }
    IRequest* Send(ChallengeOperation operation, NetworkManager::Callback<> onReply) const {
        return NetworkManager::ChallengeOperation(operation, opponent.userId, type, std::move(onReply));
    }
    void StopAsking() {
        answer = Answer::None;
        awaitingOpponent.reset();
        tip->SetText("");
        if (question) question->Abort();
        question = {};
    }

    // Shows the time left to answer, and takes the challenge back when it is over.
    void CountDownToAnswer() {
        const double remaining = Friends().answerLeft.Left();
        if (remaining < 0) // it is over: a Countdown runs on
            return Cancel(&ChallengeWaitWindow::OnCancelledByTime);
        bar->Set(float(remaining / kAnswerSeconds));
        const bool isKnown = remaining <= kAnswerSeconds; // the other game has heard of the challenge
        const std::string time = FormatCountdown(CountdownFormat::Short, remaining);
        std::string answerIn;
        if (isKnown) answerIn = LocalizeKey::Format("wait_challenge_response", time);
        status->SetText(answerIn);
    }
    void ShowWhenToAskAgain() {
        const Countdown& pause = Friends().refusedFor;
        const std::string time = FormatCountdown(CountdownFormat::Short, pause.Left());
        tip->SetText(pause.IsOver() ? "" : LocalizeKey::Format("challenge_ask_again", time));
    }

    void OnWaitingReply(EErrorCode code, const std::string& info) {
        switch (code) {
        case EErrorCode::None:
            return Meet();
        case EErrorCode::WaitChallengeResponse:
        case EErrorCode::ChallengeWaitResponse:
            return;
        case EErrorCode::ChallengeCancel:
        case EErrorCode::FriendRefuseChallenge:
        case EErrorCode::FriendBusy:
        case EErrorCode::ChallengeBusy:
        case EErrorCode::FriendOffline:
        case EErrorCode::ChallengeOffline:
            return ShowWhyNot(code);
        case EErrorCode::ChallengeExpired:
        case EErrorCode::FriendInfoQueryError:
            return Expire();
        default:
            if (GameUtil::IsFailure(code)) return; // the question is sent again by itself
            Close();
            GameUtil::CommonNetworkErrorOK(code, {}, info);
        }
    }

    // The window stays open, and says why there will be no match.
    void ShowWhyNot(EErrorCode code) {
        StopAsking();
        bar->Set(0);
        status->SetText(GameUtil::TroubleText(code));
        if (code == EErrorCode::FriendRefuseChallenge) answer = Answer::Refused;
    }
    void Expire() {
        StopAsking();
        Close();
        TellOfChallenge(LocalizeKey::Get("challenge_expired"));
    }

    // ---- both have agreed

    void Meet() {
        StopAsking();
        status->SetKey("prepare_begin");
        untilGivenUp = Countdown(secondsToMeet);
        start.Begin(float(secondsToMeet), Guarded(this, [this](bool) { Close(); }));
    }

    // ---- taking the challenge back. The server refuses that when the other player has just accepted.

    void OnCancel() {
        if (cancelling && cancelling->Requesting()) return;
        if (!MayLeave()) return;
        if (answer != Answer::Awaited) return Close();
        Cancel(&ChallengeWaitWindow::OnCancelledByPlayer);
    }
    void Cancel(void (ChallengeWaitWindow::*onReply)(EErrorCode, const std::string&)) {
        StopAsking();
        const auto heard = [isOpen = ThisOpening(), this, onReply](EErrorCode code, const std::string& info) {
            if (!isOpen()) return OnCancelledByLeaving(code, info);
            if (HasJustAccepted(code)) return Meet();
            (this->*onReply)(code, info);
        };
        cancelling = Send(ChallengeOperation::ChallengeCancel, heard);
        WaitFor(cancelling.Get());
    }
    static bool HasJustAccepted(EErrorCode code) { return code == EErrorCode::FriendAcceptCancelFailed; }
    void OnCancelledByPlayer(EErrorCode code, const std::string& info) {
        Close();
        if (code != EErrorCode::None) AnswerFailure({.isVital = false}, code, {}, info);
    }
    void OnCancelledByTime(EErrorCode, const std::string&) { Expire(); }
    static void OnCancelledByLeaving(EErrorCode code, const std::string&) {
        if (HasJustAccepted(code)) NetworkManager::MatchLeave({}, Friends().challengeMatchUuid);
    }

    PlayerInfo opponent;
    ChallengeType type{};
    Answer answer = Answer::None;
    std::shared_ptr<void> awaitingOpponent; // held as long as the answer is awaited
    double secondsToMeet = kSecondsAfterChallenging;
    Countdown untilGivenUp; // unless the other player comes
    Handle<IRequest> question, cancelling;
    ChallengeStart start;

    Part<engine::Text> status{this, "status"}, tip{this, "tip"};
    Part<Slider> bar{this, "left"};
    Part<Button> cancel{this, "cancel", &ChallengeWaitWindow::OnCancel};
};
REGISTER_WINDOW(ChallengeWait, ChallengeWaitWindow, Popup, "Popup/ChallengeWait", "好友挑战等待界面")

}
