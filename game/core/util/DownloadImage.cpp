/*
 * Fetches a picture over HTTP, decodes it through the worker and hands it to the callback. Control
 * passes along a chain: onReply either ends with an empty picture or starts the decoding, whose
 * result reaches onDecoded.
 */
#include "game/core/util/DownloadImage.h"

#include "engine/assets/ImageFile.h"
#include "engine/base/Log.h"
#include "engine/base/Worker.h"
#include "engine/net/Transport.h"

using namespace engine;

namespace game {

void DownloadImage(const std::string& url, std::function<void(ImageData)> callback) {
    // 4 << 20 is 4 * 1,048,576 = 4,194,304 bytes.
    constexpr std::uint64_t kMostBytes = 4 << 20;
    constexpr int kMostPixelsASide = 1024;
    constexpr double kMostSeconds = 30;
    const auto onReply = [callback, url](const HttpReply& reply) {
        if (!reply.IsOk()) {
            LogError("Download image failed: ", reply.error);
            return callback({});
        }
        // A failed decoding becomes an empty picture, by which onDecoded knows to log.
        const auto decodeInBackground = [](const std::string& data) {
            return DecodeImage(data, kMostPixelsASide).value_or(ImageData());
        };
        const auto onDecoded = [callback, url](ImageData image) {
            if (image.IsEmpty()) LogError("No picture, or too large a one: ", url);
            callback(std::move(image));
        };
        Worker::Run(decodeInBackground, onDecoded, reply.body);
    };
    Transport::Current().Send({.url = url, .timeout = kMostSeconds, .sizeLimit = kMostBytes}, onReply);
}

}
