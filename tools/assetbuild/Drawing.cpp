/*
 * Fills the marks in SVG text, draws the result with librsvg on a cairo surface and hands it over
 * as RGBA pixels. ReadDrawing makes the text, Draw turns text into an image, and WriteImage
 * encodes an image by the ending of its path. ReadText notes each file it opens in a set shared by
 * the whole program, so WriteDependencies belongs after the last read that it should list.
 */
#include "tools/assetbuild/Drawing.h"

#include "engine/assets/ImageFile.h"
#include "tools/assetbuild/Program.h"

#include <cmath>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <librsvg/rsvg.h>
#include <memory>
#include <set>
#include <stdexcept>

namespace {

// As a set it lists a drawing that is included twice only once, and keeps the paths sorted.
std::set<std::string> filesRead; // for WriteDependencies

using Handle = std::unique_ptr<RsvgHandle, void (*)(void*)>;
using Surface = std::unique_ptr<cairo_surface_t, void (*)(cairo_surface_t*)>;
using Canvas = std::unique_ptr<cairo_t, void (*)(cairo_t*)>;

// Null means success. The message belongs to the error, so it is copied before the error is freed.
void ThrowIfSet(GError* error) {
    if (!error) return;
    const std::string message = error->message;
    g_error_free(error);
    throw std::runtime_error(message);
}

const guint8* BytesOf(const std::string& text) { return reinterpret_cast<const guint8*>(text.data()); }

Handle Parse(const std::string& svg) {
    GError* error = nullptr;
    // If parsing fails this holds null, for which unique_ptr doesn't call g_object_unref when
    // ThrowIfSet throws.
    Handle drawing(rsvg_handle_new_from_data(BytesOf(svg), svg.size(), &error), g_object_unref);
    ThrowIfSet(error);
    static const std::string white = ":root{color:#fff}";
    rsvg_handle_set_stylesheet(drawing.get(), BytesOf(white), white.size(), &error);
    ThrowIfSet(error);
    return drawing;
}

// Both have colours premultiplied by alpha.
engine::ImageData ToImage(cairo_surface_t* surface, int width, int height) {
    // Cairo may still hold back some drawing; this completes it before the bytes are read
    // directly.
    cairo_surface_flush(surface);
    engine::ImageData image{width, height, std::vector<std::uint8_t>(std::size_t(width) * height * 4)};
    const unsigned char* rows = cairo_image_surface_get_data(surface);
    // Rows may be padded, so the next one can begin later than width * 4 bytes on.
    const int stride = cairo_image_surface_get_stride(surface);
    for (int y = 0; y < height; y++) {
        for (int x = 0; x < width; x++) {
            // Cairo's pixel is one 32-bit word with alpha on top: a little-endian machine stores
            // 0xFF102030 as 30 20 10 FF, and the image gets 10 20 30 FF.
            const unsigned char* from = rows + y * stride + x * 4; // blue first
            std::uint8_t* to = &image.pixels[(std::size_t(y) * width + x) * 4];
            to[0] = from[2];
            to[1] = from[1];
            to[2] = from[0];
            to[3] = from[3];
        }
    }
    return image;
}

// Replaces each mark such as ${…} by what `contentOf` makes of the text in its braces.
void ReplaceMarks(std::string& text, const std::string& mark, auto&& contentOf) {
    for (std::size_t start = 0; (start = text.find(mark, start)) != text.npos;) {
        const std::size_t end = text.find('}', start), inside = start + mark.size();
        if (end == text.npos) throw std::runtime_error(mark + " without }");
        const std::string content = contentOf(text.substr(inside, end - inside));
        text.replace(start, end - start + 1, content);
        // Goes on behind the inserted text, so marks within it are left alone in this pass. In
        // "a${x}b" with "red" for x, the four characters from 1 on become three, and the search
        // resumes at 4, the b.
        start += content.size();
    }
}

}

engine::ImageData Draw(const std::string& svg, int width, int height) {
    const Handle drawing = Parse(svg);
    // Without a width the given height is ignored too.
    if (!width) {
        double ownWidth = 0, ownHeight = 0;
        if (!rsvg_handle_get_intrinsic_size_in_pixels(drawing.get(), &ownWidth, &ownHeight))
            throw std::runtime_error("the root needs width and height");
        // Rounded up so that a part of a pixel still gets room: 20.5 becomes 21.
        width = int(std::ceil(ownWidth));
        height = int(std::ceil(ownHeight));
    }
    const Surface surface(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height),
                          cairo_surface_destroy);
    // Cairo reports a size it can't make through the status; the pointer itself is never null.
    if (cairo_surface_status(surface.get()) != CAIRO_STATUS_SUCCESS) throw std::runtime_error("wrong size");
    const Canvas canvas(cairo_create(surface.get()), cairo_destroy);
    const RsvgRectangle area{0, 0, double(width), double(height)};
    GError* error = nullptr;
    rsvg_handle_render_document(drawing.get(), canvas.get(), &area, &error);
    ThrowIfSet(error);
    return ToImage(surface.get(), width, height);
}

std::string ReadText(const std::string& path) {
    std::ifstream in(path, std::ios::binary);
    if (!in) throw std::runtime_error(path + " cannot be read");
    // Reached only if the file could be opened. Without "." and ".." two spellings of a path make
    // one entry.
    filesRead.insert(std::filesystem::absolute(path).lexically_normal());
    return {std::istreambuf_iterator<char>(in), {}};
}

std::string ReadDrawing(const std::string& path, const std::map<std::string, std::string>& values) {
    std::string text = ReadText(path);
    // Values go in before files, so that they can be part of a file's name: with "star" for kind,
    // @{${kind}.svg} becomes @{star.svg}.
    ReplaceMarks(text, "${", [&](const std::string& name) {
        const auto value = values.find(name);
        if (value == values.end()) throw std::runtime_error("no value for " + name);
        return value->second;
    });
    ReplaceMarks(text, "@{", [&](const std::string& file) {
        // The other drawing gets the same values and comes back with its own marks filled, its
        // paths counted from its own folder.
        return ReadDrawing((std::filesystem::path(path).parent_path() / file).string(), values);
    });
    return text;
}

void WriteImage(const std::string& path, const engine::ImageData& image) {
    if (path.ends_with(".jpg")) return WriteOutput(path, engine::EncodeJpeg(image));
    if (path.ends_with(".png")) return WriteOutput(path, engine::EncodePng(image));
    WriteOutput(path, engine::EncodeQoi(image));
}

void WriteDependencies(const std::string& file, const std::string& output) {
    const auto escape = [](const std::string& path) { // blanks need a backslash
        std::string escaped;
        for (char c : path) escaped += c == ' ' ? "\\ " : std::string(1, c);
        return escaped;
    };
    std::string rule = escape(output) + ':';
    // A rule as make reads it: the backslash before each line break carries the list on to the
    // next line.
    for (const std::string& path : filesRead) rule += " \\\n " + escape(path);
    WriteOutput(file, rule + '\n');
}
