// The gzip format, in which messages and the records of throws are sent.
#pragma once
#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

namespace engine {

std::string Gzip(std::string_view data);
// Nothing when the data is damaged or would expand past `limit` bytes.
std::optional<std::string> Gunzip(std::string_view data, std::size_t limit);

}
