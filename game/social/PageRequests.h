// Requests of the pages and bubbles inside a window, which have no WindowBase::Request. As there, the
// player may try again after a failure.
#pragma once
#include "engine/scene/Component.h"
#include "game/ui/framework/RequestWithRetry.h"

namespace game {

// Neither `done` nor the failure's `answer` is called once the page is hidden.
template <class Page, class Send, class Done>
void RequestFor(Page& page, Send send, Done done, RequestFailure failure = {}) {
    SendWithRetry([page = engine::Handle<Page>(page)] { return page && page->IsActive(); }, std::move(send),
                  std::move(done), std::move(failure));
}

// For what hides as soon as it has sent something: `done` is called all the same.
template <class Send, class Done> void RequestAnyway(Send send, Done done, RequestFailure failure = {}) {
    SendWithRetry([] { return true; }, std::move(send), std::move(done), std::move(failure));
}

}
