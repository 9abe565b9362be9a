#pragma once
#include "engine/render/ImageData.h"

#include <functional>
#include <string>

namespace game {

// A picture from anywhere: an empty one, which is logged, when it can't be had, is no picture or is too
// large.
void DownloadImage(const std::string& url, std::function<void(engine::ImageData)> callback);

}
