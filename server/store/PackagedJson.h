// Reads a JSON file of the package, without which a server can't run.
#pragma once
#include "engine/base/Files.h"
#include "engine/base/Guard.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"

namespace game::server {

template <class T> T ReadPackaged(const std::filesystem::path& file) { // a missing or damaged one is a Fault
    T read;
    const engine::JsonResult result = engine::ReadJson(engine::ReadFile(file).value_or(""), read);
    if (result) return read;
    throw engine::Fault(engine::Concat("The server can't read ", file.string(), ": ", result.error));
}

}
