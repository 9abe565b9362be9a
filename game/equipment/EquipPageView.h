// A page of the equipment window.
#pragma once
#include "game/ui/framework/RequestWithRetry.h"
#include "game/ui/framework/View.h"

namespace game {

class EquipPageView : public View {
public:
    virtual void RefreshView() = 0;
    virtual engine::RectTransform* JumpTo(int /*id*/) { return nullptr; } // the card that shows it
    virtual std::vector<int> News() const { return {}; }                  // ids of what is new, or ready
    engine::Handle<engine::RectTransform> ballTab;                        // where new balls fly to

protected:
    // Behind the wait panel, like WindowBase::Request. Nothing follows once the page has been left.
    template <class Send, class Done> void Request(Send send, Done done, RequestFailure failure = {}) {
        auto isSeen = [page = engine::Handle<EquipPageView>(*this)] { return page && page->IsActive(); };
        SendWithRetry(isSeen, std::move(send), std::move(done), std::move(failure));
    }
};

}
