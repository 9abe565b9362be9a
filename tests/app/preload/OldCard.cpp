// A machine's graphics whose first card lacks what the game needs. The next one may be the processor.
#include <EGL/egl.h>
#include <EGL/eglext.h>

#include <dlfcn.h>
#include <string_view>
#include <utility>

namespace {
template <class Function> Function Real(const char* name) {
    return reinterpret_cast<Function>(dlsym(RTLD_NEXT, name));
}
__eglMustCastToProperFunctionPointerType Find(const char* name) {
    return Real<PFNEGLGETPROCADDRESSPROC>("eglGetProcAddress")(name);
}

EGLBoolean QueryDevices(EGLint most, EGLDeviceEXT* devices, EGLint* count) {
    const auto query = reinterpret_cast<PFNEGLQUERYDEVICESEXTPROC>(Find("eglQueryDevicesEXT"));
    const EGLBoolean isDone = query(most - 1, devices, count);
    devices[(*count)++] = devices[0]; // there are at least two
    return isDone;
}
}

extern "C" {
__eglMustCastToProperFunctionPointerType eglGetProcAddress(const char* name) {
    using namespace std::literals;
    return name == "eglQueryDevicesEXT"sv
               ? reinterpret_cast<__eglMustCastToProperFunctionPointerType>(QueryDevices)
               : Find(name);
}

EGLContext eglCreateContext(EGLDisplay display, EGLConfig config, EGLContext shared, const EGLint* wanted) {
    static bool isFirst = true;
    if (std::exchange(isFirst, false)) return EGL_NO_CONTEXT;
    return Real<PFNEGLCREATECONTEXTPROC>("eglCreateContext")(display, config, shared, wanted);
}
}
