// What the daily challenge and the fun modes have in common. They begin a moment after their interface
// (ActivityBattle) has appeared, can be left at any time, and end with a result that the server counts.
//
// Players only have some tries. One in which nothing was thrown comes back, whatever ends it.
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
    void Update() override;
    virtual void Leave() = 0; // before its end, or when its result can't be sent
    void GiveUp();            // the player leaves: asks for the try back if nothing was thrown

    void ShowVelocity(float kmh, float ratio) override;

protected:
    // `isUnthrown` is kept on the device: the server hears of it even if the game was closed meanwhile.
    explicit ActivityPlay(const Preferences::Unthrown& isUnthrown) : isUnthrown(isUnthrown) {}
    // Asks the server how many tries there are. It gives back the one in which nothing was thrown.
    virtual IRequest* AskForTries(NetworkManager::Callback<> callback) = 0;
    void StartSoon(ActivityBattleData shown); // shows the interface, and begins the first round after it
    ActivityBattle& Hud() const { return *hud; }
    void Reset() override;

    // Sends the result, again and again, until the server has taken or refused it, or the player gives it up.
    // `send` sends the request, with the callback that it is given, and returns it. `done` gets the reply.
    template <class Send, class Done> void Upload(Send send, Done done) {
        HoldForUpload();
        auto sendChecked = [send](auto answer) {
            return send([answer](EErrorCode code, const auto& reply, const std::string& info) {
                if (code == EErrorCode::None && !reply) code = EErrorCode::NullResponseData;
                answer(code, reply, info);
            });
        };
        const auto listens = [play = engine::Handle<ActivityPlay>(this)] { return bool(play); };
        // Only called while this play listens.
        const auto onReply = [this, done](const auto& reply) { EndUpload([&] { done(*reply); }); };
        SendWithRetry(listens, sendChecked, onReply, UploadFailure());
    }

private:
    bool HasThrown() const; // in this try
    void HoldForUpload();
    RequestFailure UploadFailure();
    void EndUpload(const PopupHandler& next); // the result has gone, or was given up

    engine::Handle<ActivityBattle> hud;      // since StartSoon
    const Preferences::Unthrown& isUnthrown; // a setting: to assign to it saves it
    std::shared_ptr<void> stake;  // what leaving costs: the try, and after it the result until that has gone
    std::shared_ptr<void> ending; // between two tries, keeps the interface from touches
    PopupHandler quit;            // closes the game once the result has gone; empty while it needn't close
    std::optional<float> untilStart; // seconds until the first round begins, while it is due
};

}
