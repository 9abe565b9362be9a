#include "game/core/util/DownloadImage.h"

#include "engine/assets/ImageFile.h"
#include "engine/base/Log.h"
#include "engine/base/Worker.h"
#include "engine/net/Transport.h"

using namespace engine;

namespace game {

void DownloadImage(const std::string& url, std::function<void(ImageData)> callback) {
    constexpr std::uint64_t kLargest = 4 << 20;
    constexpr int kWidest = 1024;
    constexpr double kTimeout = 30;
    const auto done = [callback, url](const HttpReply& reply) {
        if (!reply.IsOk()) {
            LogError("Download image failed: ", reply.error);
            return callback({});
        }
        auto image = std::make_shared<ImageData>();
        auto decode = [image, data = reply.body] {
            *image = DecodeImage(data, kWidest).value_or(ImageData());
        };
        Worker::Run(decode, [image, callback, url] {
            if (image->IsEmpty()) LogError("No picture, or too large a one: ", url);
            callback(std::move(*image));
        });
    };
    Transport::Current().Send({.url = url, .timeout = kTimeout, .sizeLimit = kLargest}, done);
}

}
