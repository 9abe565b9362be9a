// take-font SOURCE OUTPUT: a font with all its characters, without what distance fields don't need. Of a
// collection the third member is taken, Simplified Chinese in Noto Sans CJK; it has the other regions' glyphs
// too.
#include <hb-subset.h>

#include <fstream>
#include <iostream>
#include <memory>
#include <stdexcept>

namespace {

template <auto destroy> struct Destroy {
    void operator()(auto* thing) const { destroy(thing); }
};
using Face = std::unique_ptr<hb_face_t, Destroy<hb_face_destroy>>;
using Blob = std::unique_ptr<hb_blob_t, Destroy<hb_blob_destroy>>;
using Input = std::unique_ptr<hb_subset_input_t, Destroy<hb_subset_input_destroy>>;

}

int main(int, char** arguments) try {
    const Blob source(hb_blob_create_from_file_or_fail(arguments[1]));
    if (!source) throw std::runtime_error("cannot be read");
    const Face font(hb_face_create(source.get(), hb_face_count(source.get()) > 2 ? 2 : 0));
    const Input wanted(hb_subset_input_create_or_fail());
    if (!wanted) throw std::runtime_error("no memory");
    hb_face_collect_unicodes(font.get(), hb_subset_input_unicode_set(wanted.get()));
    constexpr hb_codepoint_t kLicence = 13, kLicenceAddress = 14; // in the table of names
    hb_set_add_range(hb_subset_input_set(wanted.get(), HB_SUBSET_SETS_NAME_ID), kLicence, kLicenceAddress);
    hb_subset_input_set_flags(wanted.get(), HB_SUBSET_FLAGS_NO_HINTING);
    const Face smaller(hb_subset_or_fail(font.get(), wanted.get()));
    if (!smaller) throw std::runtime_error("cannot be reduced");
    const Blob data(hb_face_reference_blob(smaller.get()));
    std::ofstream out(arguments[2], std::ios::binary);
    if (!out.write(hb_blob_get_data(data.get(), nullptr), hb_blob_get_length(data.get())).flush())
        throw std::runtime_error("cannot be written");
} catch (const std::exception& error) {
    std::cerr << arguments[1] << ": " << error.what() << '\n';
    return 1;
}
