// Covers the screen while requests are on their way, and says so when it takes long.
#pragma once
#include "engine/canvas/Text.h"
#include "game/net/IRequest.h"
#include "game/ui/framework/View.h"

namespace game {

class WaitPanel final : public View {
public:
    // Else it is only told about. `whatFor`: a text's key, if it isn't the server that is waited for.
    void Add(IRequest& request, bool covers = true, const char* whatFor = "");
    // As long as somebody holds this. Says so after that many seconds, if it isn't infinite.
    [[nodiscard]] std::shared_ptr<void> Hold(double spinnerAfter);
    void DropRequests(); // those that are still open don't cover the screen any more
    void Clear();
    bool IsWaiting() const; // covers the screen
    bool MayLeave() const;  // the back key reaches what it covers: neither money nor a prize is on its way

    void OnUpdate() override;

private:
    void DropAnswered();
    void Show();

    Part<> spinner{this, "spinner"};
    Part<engine::Text> whatFor{this, "whatFor"};
    struct Entry {
        engine::Handle<IRequest> request;
        std::string name;
        bool covers;
        const char* whatFor;
        bool IsOpen() const { return covers && request && request->Requesting(); }
    };
    std::vector<Entry> requests;
    double since = 0;                                          // in real time, the first of them
    std::vector<std::pair<std::weak_ptr<void>, double>> holds; // with the time of their spinner
};

}
