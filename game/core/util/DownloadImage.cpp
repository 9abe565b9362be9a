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
        const auto decode = [](const std::string& data) {
            return DecodeImage(data, kWidest).value_or(ImageData());
        };
        const auto give = [callback, url](ImageData image) {
            if (image.IsEmpty()) LogError("No picture, or too large a one: ", url);
            callback(std::move(image));
        };
        Worker::Run(decode, give, reply.body);
    };
    Transport::Current().Send({.url = url, .timeout = kTimeout, .sizeLimit = kLargest}, done);
}

}
