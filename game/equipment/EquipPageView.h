// What the pages of EquipWindow have in common. There is one for balls, pins, materials and shards each, and
// a page's ids are those of its table.
#pragma once
#include "game/ui/framework/RequestWithRetry.h"
#include "game/ui/framework/View.h"

namespace game {

// Its requests are only heard while it is seen.
class RequestingView : public View {
protected:
    // Like WindowBase::Request: covers the screen until the answer is there. `done` isn't called once the
    // player has left this view.
    template <class Send, class Done> void Request(Send send, Done done, RequestFailure failure = {}) {
        auto isSeen = [view = engine::Handle<RequestingView>(*this)] { return view && view->IsActive(); };
        SendWithRetry(isSeen, std::move(send), std::move(done), std::move(failure));
    }
};

class EquipPageView : public RequestingView {
public:
    virtual void RefreshView() = 0;
    // Scrolls to a card, and returns it; null when there is none.
    virtual engine::RectTransform* JumpTo(int /*id*/) { return nullptr; }
    virtual std::vector<int> News() const { return {}; } // ids of what is new, or ready to be made
    engine::Handle<engine::RectTransform> ballTab;       // where new balls fly to; EquipWindow sets it
};

}
