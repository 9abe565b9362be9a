// The daily challenge and the fun modes: they begin a moment after their interface has appeared, can be left
// at any time, and end with a result that the server counts.
#pragma once
#include "game/api/NetworkManager.h"
#include "game/core/settings/Preferences.h"
#include "game/core/state/GameFramework.h"
#include "game/play/SoloPlay.h"
#include "game/play/battle/ActivityBattle.h"
#include "game/ui/framework/RequestWithRetry.h"

namespace game {

class ActivityPlay : public SoloPlay {
public:
    void Update();            // once a frame
    virtual void Leave() = 0; // before its end; also when its result can't be sent
    void GiveUp();            // the same; the try comes back if nothing was thrown

    void ShowVelocity(float kmh, float ratio) override;

protected:
    // `isUnthrown` is remembered for this kind of play, so that the server hears of it whatever ends the
    // game.
    explicit ActivityPlay(const Preferences::Unthrown& isUnthrown) : isUnthrown(isUnthrown) {}
    virtual IRequest* AskForTries(NetworkManager::Callback<> callback) = 0;
    void StartSoon(ActivityBattleData shown); // from the first round
    ActivityBattle& Hud() const { return *hud; }
    void Reset() override;

    // The result, until the server has taken or refused it, or the player gives up. `send` gets the callback
    // for the route; `done` gets the reply.
    template <class Send, class Done> void Upload(Send send, Done done) {
        ending = hud->StandStill(); // it is too late to leave
        stake = GameFramework::Hold({.lastWord = [this](PopupHandler quit) {
            quitsNext = std::move(quit);
            return true;
        }});
        auto sendChecked = [send](auto answer) {
            return send([answer](EErrorCode code, const auto& reply, const std::string& info) {
                const bool isEmpty = code == EErrorCode::None && !reply;
                answer(isEmpty ? EErrorCode::NullResponseData : code, reply, info);
            });
        };
        SendWithRetry([play = engine::Handle<ActivityPlay>(this)] { return bool(play); }, sendChecked,
                      [this, done](const auto& reply) { GoOn([&] { done(*reply); }); }, UploadFailure());
    }

private:
    bool HasThrown() const; // then leaving costs the try
    RequestFailure UploadFailure();
    void GoOn(const PopupHandler& next); // the result has gone, or can't

    engine::Handle<ActivityBattle> hud;
    const Preferences::Unthrown& isUnthrown;
    std::shared_ptr<void> stake, ending;
    PopupHandler quitsNext; // in place of what follows the result
    float untilStart = 0;   // seconds; 0: no start is due
};

}
