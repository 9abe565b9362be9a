// The throw record comes from an opponent: whatever it holds must be refused or read, and read the same
// again.
#include "common/lane/MatchThrowRecords.h"
#include "common/wire/ThrowCodec.h"
#include "engine/base/Compress.h"
#include "engine/base/Digest.h"
#include "engine/base/Log.h"
#include "tests/common/wire/ForeignRecords.h"

#include <cstring>

using namespace game;

extern "C" std::size_t LLVMFuzzerMutate(std::uint8_t* data, std::size_t size, std::size_t maxSize);

// What can be read has to be the same once it was written and read again.
template <class T> static void Try(const std::string& packed) {
    const auto record = GameUtil::UnpackThrowData<T>(packed);
    if (!record) return;
    const std::string again = GameUtil::PackThrowData(*record);
    const auto second = GameUtil::UnpackThrowData<T>(again);
    if (!second || GameUtil::PackThrowData(*second) != again) std::abort(); // which the fuzzer tells of
}

// Starts from sound records: chance would take long to find one.
extern "C" std::size_t LLVMFuzzerCustomMutator(std::uint8_t* data, std::size_t size, std::size_t maxSize,
                                               unsigned int seed) {
    if (size < 64) {
        const char* const record = seed % 2 ? kForeignPlayback : kForeignThrow;
        const auto graph = engine::Gunzip(engine::FromBase64(record).value(), maxSize);
        if (!graph) return size; // there is no room for it
        size = graph->size();
        std::memcpy(data, graph->data(), size);
    }
    return LLVMFuzzerMutate(data, size, maxSize);
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    engine::SetLogSink([](auto, auto&) {}); // nearly all are refused
    const std::string packed = engine::Gzip({reinterpret_cast<const char*>(data), size});
    Try<PlaybackData>(packed);
    Try<ThrowData>(packed);
    return 0;
}
