#include "game/match/ChallengeStart.h"

#include "engine/base/Clock.h"
#include "engine/scene/Task.h"
#include "game/api/MatchRoutes.h"
#include "game/core/service/Module.h"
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

void ChallengeStart::Begin(float seconds, std::function<void(bool)> hears) {
    Stop();
    match = Friends().challengeMatchUuid;
    until = Clock::GameTime() + double(seconds);
    isMet = false;
    quiet = UIManager::Instance().KeepQuiet();
    awaits = AwaitOpponent();
    ended = std::move(hears);
    Connect();
}

void ChallengeStart::Connect() {
    if (IsRunning()) MatchConnection().Reconnect(Guarded(this, &ChallengeStart::OnConnected));
}

void ChallengeStart::Stop() {
    if (IsWaiting()) NetworkManager::MatchLeave({}, match); // else the other one would go on waiting
    ended = nullptr;
    quiet.reset();
    awaits.reset();
    if (ready) ready->Abort();
    ready.reset();
}

void ChallengeStart::End(bool starts) {
    const auto hears = ended;
    Stop();
    if (hears) hears(starts);
}

void ChallengeStart::Fail(const std::string& message) {
    MatchConnection().Reconnect(); // nobody waits here any more, but a club's chat may go on
    End(false);
    TellOfChallenge(message);
}

void ChallengeStart::OnConnected(bool isOpen) {
    if (!IsRunning()) return;
    constexpr double kAgain = 2;
    const double left = until - Clock::GameTime();
    if (!isOpen && left > kAgain) {
        CallAfter(*this, kAgain, [this] { Connect(); });
        return;
    }
    if (!isOpen) {
        End(false);
        return GameUtil::ConnectionFailed();
    }
    ready = BattleRequests::FriendChallengeReady();
    const auto nobodyCame = [this](auto&) { Fail(LocalizeKey::requestTimeout()); };
    ready->OnResponse(Guarded(this, [this](EErrorCode code, auto&) { OnReady(code); }))
        .OnTimeout(Guarded(this, nobodyCame))
        .SendContinously(2, float(left));
}

void ChallengeStart::OnReady(EErrorCode code) {
    if (!IsRunning()) return;
    if (code != EErrorCode::None) return Fail(GameUtil::TroubleText(code));
    isMet = true;
    GameUtil::DelayExecute(Guarded(this, [this] {
        GameUtil::EndBattle(); // the last one
        GameFramework::StartChallenge(Guarded(this, [this] { End(true); }));
    }));
}

}
