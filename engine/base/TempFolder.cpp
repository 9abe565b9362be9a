#include "engine/base/TempFolder.h"

#include "engine/base/Guard.h"
#include "engine/base/Log.h"

#include <cstring>
#include <stdlib.h>

namespace engine {

// Players' folders have such names, too.
static std::filesystem::path MakeFolder() {
    std::string name = (std::filesystem::temp_directory_path() / "Lanecrest für Zoë XXXXXX").string();
    if (!mkdtemp(name.data())) throw Fault(Concat("Can't make ", name, ": ", std::strerror(errno)));
    return name;
}

TempFolder::TempFolder() : path(MakeFolder()) {}

TempFolder::~TempFolder() {
    std::error_code ignored;
    std::filesystem::remove_all(path, ignored);
}

}
