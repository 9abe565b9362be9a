// Pictures from the web, such as those of players.
#pragma once
#include "engine/render/ImageData.h"

#include <functional>
#include <string>

namespace game {

// Calls back once, on the main thread. When there is no picture at the address, or too large a one, the log
// says so, and the callback gets an empty one.
void DownloadImage(const std::string& url, std::function<void(engine::ImageData)> callback);

}
