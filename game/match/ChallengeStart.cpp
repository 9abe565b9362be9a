#include "game/match/ChallengeStart.h"

#include "engine/base/Clock.h"
#include "game/api/MatchRoutes.h"
#include "game/core/state/GameFramework.h"
#include "game/core/state/GameState.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/keepers/FriendDataKeeper.h"
#include "game/net/GameRequestManager.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/NetworkErrors.h"
#include "game/ui/framework/TroubleText.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

void TellOfChallenge(std::string text) {
    UIManager::Instance().ShowMessage(
        {.isFinal = true, .content = std::move(text), .okString = LocalizeKey::ok()});
}

void ChallengeStart::Begin(float seconds, std::function<void(bool)> onEnd) {
    Stop();
    match = Friends().challengeMatchUuid;
    givesUpAt = Clock::GameTime() + double(seconds);
    stage = Stage::Waiting;
    quiet = UIManager::Instance().KeepQuiet();
    awaitingOpponent = AwaitOpponent();
    ended = std::move(onEnd);
    Connect();
}

void ChallengeStart::Connect() { // which forgets whoever waits for an earlier connection
    MatchConnection().Reconnect(Guarded(this, &ChallengeStart::OnConnected));
}

void ChallengeStart::OnConnected(bool isOpen) {
    constexpr double kSecondsBetweenTries = 2;
    if (!IsRunning()) return;
    const double secondsLeft = givesUpAt - Clock::GameTime();
    if (!isOpen && secondsLeft > kSecondsBetweenTries) {
        connectingAgain = CallAfter(*this, kSecondsBetweenTries, [this] { Connect(); });
        return;
    }
    if (!isOpen) {
        End(false);
        return GameUtil::ConnectionFailed();
    }
    // The server answers once the other player is there too.
    ready = BattleRequests::FriendChallengeReady();
    const auto nobodyCame = [this](auto&) { Fail(LocalizeKey::requestTimeout()); };
    ready->OnResponse(Guarded(this, [this](EErrorCode code, auto&) { OnReady(code); }))
        .OnTimeout(Guarded(this, nobodyCame))
        .SendContinously(2, float(secondsLeft));
}

void ChallengeStart::OnReady(EErrorCode code) {
    if (!IsRunning()) return;
    if (code != EErrorCode::None) return Fail(GameUtil::TroubleText(code));
    // From now on the match starts, also after Stop: the window that has this stays until the game restarts.
    stage = Stage::Starting;
    GameUtil::DelayExecute(Guarded(this, [this] {
        GameUtil::EndBattle(); // of the match before, whose result may still be shown
        GameFramework::StartChallenge(Guarded(this, [this] { End(true); }));
    }));
}

// ---- the end

void ChallengeStart::Fail(const std::string& message) {
    // The server forgets that this player waits. The connection itself is needed: a club's chat may use it.
    MatchConnection().Reconnect();
    End(false);
    TellOfChallenge(message);
}

void ChallengeStart::End(bool starts) {
    const auto onEnd = ended; // Stop forgets it
    Stop();
    if (onEnd) onEnd(starts);
}

void ChallengeStart::Stop() {
    if (IsWaiting()) NetworkManager::MatchLeave({}, match); // else the other player would go on waiting
    stage = Stage::Ended;
    ended = nullptr;
    connectingAgain.Stop();
    quiet.reset();
    awaitingOpponent.reset();
    if (ready) ready->Abort();
    ready.reset();
}

}
