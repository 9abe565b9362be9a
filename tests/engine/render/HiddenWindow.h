// A window that nobody sees, for tests that draw. It has to outlive all that they draw with.
#pragma once
#include "engine/render/Window.h"

#include <stdexcept>

// Throws where there are no graphics. `embedded`: as on phones.
inline std::unique_ptr<engine::Window> OpenHiddenWindow(bool embedded = false) {
    std::string problem;
    auto window = engine::Window::Open({.hidden = true, .embedded = embedded}, problem);
    if (!window) throw std::runtime_error(problem);
    return window;
}
