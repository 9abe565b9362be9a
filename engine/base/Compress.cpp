#include "engine/base/Compress.h"

#include "engine/base/Guard.h"

#include <zlib.h>

namespace engine {

namespace {
constexpr int kGzipWindow = 15 + 16;

// One for each thread, and reused: to allocate its quarter of a megabyte takes longer than to compress most
// texts.
class Deflater {
public:
    Deflater() {
        constexpr int kUsualMemory = 8;
        if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, kGzipWindow, kUsualMemory,
                         Z_DEFAULT_STRATEGY) != Z_OK)
            throw Fault("gzip: out of memory");
    }
    ~Deflater() { deflateEnd(&stream); }
    Deflater(const Deflater&) = delete;
    z_stream& BeginAnew() {
        deflateReset(&stream);
        return stream;
    }

private:
    z_stream stream{};
};
}

std::string Gzip(std::string_view data) {
    thread_local Deflater deflater;
    z_stream& stream = deflater.BeginAnew();
    std::string out(deflateBound(&stream, data.size()), '\0');
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(data.data()));
    stream.avail_in = uInt(data.size());
    stream.next_out = reinterpret_cast<Bytef*>(out.data());
    stream.avail_out = uInt(out.size());
    const int result = deflate(&stream, Z_FINISH);
    out.resize(stream.total_out);
    if (result != Z_STREAM_END) throw Fault("gzip: compression failed");
    return out;
}

std::optional<std::string> Gunzip(std::string_view data, std::size_t limit) {
    z_stream stream{};
    if (inflateInit2(&stream, kGzipWindow) != Z_OK) throw Fault("gunzip: out of memory");
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(data.data()));
    stream.avail_in = uInt(data.size());
    std::string out;
    char buffer[16384];
    int result = Z_OK;
    while (result == Z_OK) {
        stream.next_out = reinterpret_cast<Bytef*>(buffer);
        stream.avail_out = sizeof buffer;
        result = inflate(&stream, Z_NO_FLUSH);
        out.append(buffer, sizeof buffer - stream.avail_out);
        if (out.size() > limit) break;
        if (result == Z_OK && stream.avail_in == 0 && stream.avail_out != 0) break; // cut short
    }
    inflateEnd(&stream);
    if (result != Z_STREAM_END || out.size() > limit) return std::nullopt;
    return out;
}

}
