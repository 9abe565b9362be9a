// Covers the screen while requests are on their way, and shows a spinner when it takes long.
#pragma once
#include "engine/canvas/Text.h"
#include "game/net/IRequest.h"
#include "game/ui/framework/View.h"

namespace game {

class WaitPanel final : public View {
public:
    // Without `covers`, the request only brings the spinner. `whatFor`: a text's key, if the player waits
    // for something else than the server.
    void Add(IRequest& request, bool covers = true, const char* whatFor = "");
    // Covers the screen as long as somebody holds this. The spinner comes after that many seconds, or never.
    [[nodiscard]] std::shared_ptr<void> Hold(double spinnerAfter);
    void DropRequests(); // those that are still open don't cover the screen any more
    void Clear();        // the same, and who still holds it doesn't either

    bool IsWaiting() const; // whether the screen is covered
    bool MayLeave() const;  // the back key reaches what is covered: neither money nor a prize is on its way

    void OnUpdate() override;

private:
    void DropOver();
    void Refresh();
    bool HasSpinner() const;

    struct Entry {
        engine::Handle<IRequest> request;
        std::string name; // its own, to be logged once it has gone
        bool covers;
        std::string whatFor;
        bool IsOpen() const { return request && request->Requesting(); }
        bool IsCovering() const { return covers && IsOpen(); }
    };
    struct Holding {
        std::weak_ptr<void> holder;
        double spinnerAt; // in real time
        bool IsOver() const { return holder.expired(); }
    };
    std::vector<Entry> requests;
    std::vector<Holding> holdings;
    double waitingSince = 0; // in real time: since there are requests

    Part<> spinner{this, "spinner"};
    Part<engine::Text> reason{this, "whatFor"};
};

}
