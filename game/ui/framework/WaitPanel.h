// Covers the screen while requests are on their way, and says so when it takes long.
#pragma once
#include "game/net/IRequest.h"
#include "game/ui/framework/View.h"

namespace game {

class WaitPanel final : public View {
public:
    void Add(IRequest& request);
    void Show(); // until Hide, whatever is on its way
    void Hide(); // requests that are still open don't cover the screen any more
    void Clear();

    void OnUpdate() override;

private:
    void DropAnswered();

    Part<> spinner{this, "spinner"};
    std::vector<std::pair<engine::Handle<IRequest>, std::string>> requests; // with their names
    double since = 0;                                                       // real time
    bool forced = false;
};

}
