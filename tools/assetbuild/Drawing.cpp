#include "tools/assetbuild/Drawing.h"

#include "engine/assets/ImageFile.h"

#include <cmath>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <librsvg/rsvg.h>
#include <memory>
#include <set>
#include <stdexcept>

namespace {

std::set<std::string> filesRead;

void Check(GError* error) {
    if (!error) return;
    std::string message = error->message;
    g_error_free(error);
    throw std::runtime_error(message);
}

}

engine::ImageData Draw(const std::string& svg, int width, int height) {
    GError* error = nullptr;
    auto* data = reinterpret_cast<const guint8*>(svg.data());
    std::unique_ptr<RsvgHandle, void (*)(void*)> drawing(rsvg_handle_new_from_data(data, svg.size(), &error),
                                                         g_object_unref);
    Check(error);
    static const std::string white = ":root{color:#fff}";
    rsvg_handle_set_stylesheet(drawing.get(), reinterpret_cast<const guint8*>(white.data()), white.size(),
                               &error);
    Check(error);
    if (!width) {
        double w = 0, h = 0;
        if (!rsvg_handle_get_intrinsic_size_in_pixels(drawing.get(), &w, &h))
            throw std::runtime_error("the root needs width and height");
        width = int(std::ceil(w));
        height = int(std::ceil(h));
    }
    std::unique_ptr<cairo_surface_t, void (*)(cairo_surface_t*)> surface(
        cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height), cairo_surface_destroy);
    std::unique_ptr<cairo_t, void (*)(cairo_t*)> canvas(cairo_create(surface.get()), cairo_destroy);
    RsvgRectangle area{0, 0, double(width), double(height)};
    rsvg_handle_render_document(drawing.get(), canvas.get(), &area, &error);
    Check(error);
    cairo_surface_flush(surface.get());

    engine::ImageData image{width, height, std::vector<std::uint8_t>(std::size_t(width) * height * 4)};
    const unsigned char* rows = cairo_image_surface_get_data(surface.get());
    int stride = cairo_image_surface_get_stride(surface.get());
    for (int y = 0; y < height; y++) {
        for (int x = 0; x < width; x++) {
            const unsigned char* from = rows + y * stride + x * 4; // blue first
            std::uint8_t* to = &image.pixels[(std::size_t(y) * width + x) * 4];
            to[0] = from[2], to[1] = from[1], to[2] = from[0], to[3] = from[3];
        }
    }
    return image;
}

std::string ReadText(const std::string& path) {
    std::ifstream in(path, std::ios::binary);
    if (!in) throw std::runtime_error(path + " cannot be read");
    filesRead.insert(std::filesystem::absolute(path).lexically_normal());
    return {std::istreambuf_iterator<char>(in), {}};
}

std::string ReadDrawing(const std::string& path, const std::map<std::string, std::string>& values) {
    std::string text = ReadText(path);
    auto replace = [&](const char* mark, auto&& contentOf) {
        for (std::size_t start = 0; (start = text.find(mark, start)) != text.npos;) {
            std::size_t end = text.find('}', start);
            std::string content = contentOf(text.substr(start + 2, end - start - 2));
            text.replace(start, end - start + 1, content);
            start += content.size();
        }
    };
    replace("${", [&](const std::string& name) {
        auto value = values.find(name);
        if (value == values.end()) throw std::runtime_error("no value for " + name);
        return value->second;
    });
    replace("@{", [&](const std::string& file) {
        return ReadDrawing((std::filesystem::path(path).parent_path() / file).string(), values);
    });
    return text;
}

void WriteImage(const std::string& path, const engine::ImageData& image) {
    std::ofstream out(path, std::ios::binary);
    if (!(out << (path.ends_with(".jpg")   ? engine::EncodeJpeg(image)
                  : path.ends_with(".png") ? engine::EncodePng(image)
                                           : engine::EncodeQoi(image))
              << std::flush))
        throw std::runtime_error(path + " cannot be written");
}

void WriteDependencies(const std::string& file, const std::string& output) {
    std::ofstream out(file);
    auto write = [&out](const std::string& path) {
        for (char c : path) out << (c == ' ' ? "\\ " : std::string(1, c));
    };
    write(output);
    out << ':';
    for (const std::string& path : filesRead) {
        out << " \\\n ";
        write(path);
    }
    out << '\n';
}
