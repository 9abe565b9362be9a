// Where the files lie that Assets::UseDownloads puts in the place of the package's.
#pragma once
#include <filesystem>

namespace engine::Assets {

// Each has the path below this folder that the other has in the package. The folder is below the writable one
// and doesn't change while it is used.
void SetDownloads(const std::filesystem::path& folder);

}
