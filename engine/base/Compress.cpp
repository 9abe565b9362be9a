#include "engine/base/Compress.h"

#include "engine/base/Guard.h"

#include <zlib.h>

namespace engine {

namespace {

constexpr int kGzipWindow = 15 + 16; // the largest one, with gzip's header and sum

struct Deflater {
    z_stream stream{};

    Deflater() {
        constexpr int kUsualMemory = 8;
        if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, kGzipWindow, kUsualMemory,
                         Z_DEFAULT_STRATEGY) != Z_OK)
            throw Fault("gzip: out of memory");
    }
    ~Deflater() { deflateEnd(&stream); }
    Deflater(const Deflater&) = delete;
};

struct Inflater {
    z_stream stream{};

    Inflater() {
        if (inflateInit2(&stream, kGzipWindow) != Z_OK) throw Fault("gunzip: out of memory");
    }
    ~Inflater() { inflateEnd(&stream); }
    Inflater(const Inflater&) = delete;
};

void SetInput(z_stream& stream, std::string_view data) {
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(data.data())); // it is only read
    stream.avail_in = uInt(data.size());
}

void SetOutput(z_stream& stream, char* buffer, std::size_t size) {
    stream.next_out = reinterpret_cast<Bytef*>(buffer);
    stream.avail_out = uInt(size);
}

}

std::string Gzip(std::string_view data) {
    // Used again: to allocate its quarter of a megabyte takes longer than to compress most texts.
    thread_local Deflater deflater;
    z_stream& stream = deflater.stream;
    deflateReset(&stream);
    std::string out(deflateBound(&stream, data.size()), '\0');
    SetInput(stream, data);
    SetOutput(stream, out.data(), out.size());
    const int result = deflate(&stream, Z_FINISH);
    out.resize(stream.total_out);
    if (result != Z_STREAM_END) throw Fault("gzip: compression failed");
    return out;
}

std::optional<std::string> Gunzip(std::string_view data, std::size_t limit) {
    Inflater inflater;
    z_stream& stream = inflater.stream;
    SetInput(stream, data);
    std::string out;
    char buffer[16384];
    while (true) {
        SetOutput(stream, buffer, sizeof buffer);
        const int result = inflate(&stream, Z_NO_FLUSH);
        out.append(buffer, sizeof buffer - stream.avail_out);
        if (out.size() > limit) return std::nullopt;
        if (result == Z_STREAM_END) return out;
        const bool isCutShort = stream.avail_in == 0 && stream.avail_out != 0;
        if (result != Z_OK || isCutShort) return std::nullopt;
    }
}

}
