// take-font SOURCE OUTPUT: copies a font with all its characters, but without hints and such.
#include "tools/assetbuild/Program.h"

#include <hb-subset.h>
#include <memory>
#include <stdexcept>

namespace {

template <auto destroy> struct Destroy {
    void operator()(auto* thing) const { destroy(thing); }
};
using Face = std::unique_ptr<hb_face_t, Destroy<hb_face_destroy>>;
using Blob = std::unique_ptr<hb_blob_t, Destroy<hb_blob_destroy>>;
using Input = std::unique_ptr<hb_subset_input_t, Destroy<hb_subset_input_destroy>>;

// The only collection, Noto Sans CJK, has all glyphs in its third font, for Simplified Chinese.
Face OpenFont(const char* path) {
    const Blob source(hb_blob_create_from_file_or_fail(path));
    if (!source) throw std::runtime_error("cannot be read");
    constexpr unsigned kSimplifiedChinese = 2;
    const bool isCollection = hb_face_count(source.get()) > kSimplifiedChinese;
    return Face(hb_face_create(source.get(), isCollection ? kSimplifiedChinese : 0));
}

Face Reduce(const Face& font) {
    const Input wanted(hb_subset_input_create_or_fail());
    if (!wanted) throw std::runtime_error("no memory");
    hb_face_collect_unicodes(font.get(), hb_subset_input_unicode_set(wanted.get()));
    constexpr hb_codepoint_t kLicence = 13, kLicenceAddress = 14; // in the table of names
    hb_set_add_range(hb_subset_input_set(wanted.get(), HB_SUBSET_SETS_NAME_ID), kLicence, kLicenceAddress);
    hb_subset_input_set_flags(wanted.get(), HB_SUBSET_FLAGS_NO_HINTING);
    Face smaller(hb_subset_or_fail(font.get(), wanted.get()));
    if (!smaller) throw std::runtime_error("cannot be reduced");
    return smaller;
}

}

int main(int count, char** arguments) {
    return RunProgram("take-font SOURCE OUTPUT", count, arguments, [&] {
        const Face font = Reduce(OpenFont(arguments[1]));
        const Blob data(hb_face_reference_blob(font.get()));
        WriteOutput(arguments[2], {hb_blob_get_data(data.get(), nullptr), hb_blob_get_length(data.get())});
    });
}
