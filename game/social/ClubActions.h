// What the tabs of SocialWindow and the windows about clubs have in common.
#pragma once
#include "common/records/ClubRecords.h"
#include "game/ui/framework/RequestWithRetry.h"
#include "game/ui/framework/widgets/BaseView.h"

namespace engine {
class Image;
class Text;
}

namespace game {

struct ClubConfigData;

const ClubConfigData& ClubConfig(); // the only row of its table
// Fills what stands above the player's club on each of its pages.
void ShowClubHead(const ClubDetail& club, engine::Image& emblem, engine::Text& name, engine::Text& president,
                  engine::Text& notice);
void Tip(const std::string& text); // a short notice, at once; TipTerm takes the text's key

// Like SendWithRetry, for what hides as soon as it has sent something: `done` is called all the same.
template <class Send, class Done> void RequestAnyway(Send send, Done done, RequestFailure failure = {}) {
    SendWithRetry([] { return true; }, std::move(send), std::move(done), std::move(failure));
}

// Like WindowBase::Request, for a page of a window: `done` isn't called once the page is hidden.
template <class View, class Send, class Done>
void RequestFor(View& view, Send send, Done done, RequestFailure failure = {}) {
    SendWithRetry([page = engine::Handle<View>(view)] { return page && page->IsActive(); }, std::move(send),
                  std::move(done), std::move(failure));
}

}
