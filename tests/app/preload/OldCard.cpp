// A machine's graphics whose first card lacks what the game needs. The next one may be the processor.
#include <EGL/egl.h>
#include <EGL/eglext.h>

#include <dlfcn.h>
#include <string_view>

namespace {

// The system's function, which one of this file hides.
template <class Function> Function Real(const char* name) {
    return reinterpret_cast<Function>(dlsym(RTLD_NEXT, name));
}
__eglMustCastToProperFunctionPointerType Find(const char* name) {
    return Real<PFNEGLGETPROCADDRESSPROC>("eglGetProcAddress")(name);
}

// Gives the first card once more at the end of the list.
EGLBoolean QueryDevices(EGLint most, EGLDeviceEXT* devices, EGLint* count) {
    const auto query = reinterpret_cast<PFNEGLQUERYDEVICESEXTPROC>(Find("eglQueryDevicesEXT"));
    const EGLBoolean isDone = query(most - 1, devices, count);
    devices[*count] = devices[0]; // so that there are at least two
    ++*count;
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
    static bool hasFailed = false;
    if (!hasFailed) {
        hasFailed = true;
        return EGL_NO_CONTEXT;
    }
    return Real<PFNEGLCREATECONTEXTPROC>("eglCreateContext")(display, config, shared, wanted);
}
}
