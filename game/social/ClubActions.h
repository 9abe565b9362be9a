// What the clubs' tab and its windows do alike.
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

const ClubConfigData& ClubConfig();
void ShowClubHead(const ClubDetail& club, engine::Image& emblem, engine::Text& name, engine::Text& president,
                  engine::Text& notice);
void Tip(const std::string& text);

// For requests of a page, which hears nothing of them once it is hidden.
template <class View, class Send, class Done>
void RequestFor(View& view, Send send, Done done, RequestFailure failure = {}) {
    SendWithRetry([page = engine::Handle<View>(view)] { return page && page->IsActive(); }, std::move(send),
                  std::move(done), std::move(failure));
}

}
