// OpenGL for the files of this folder: 3.3 core, or ES 3.0 with the same shaders.
#pragma once
#include <epoxy/gl.h>

#include <initializer_list>

namespace engine {

struct Matrix;

namespace gl {

bool IsEmbedded();
bool CanDrawLight(); // 16-bit float targets

// Compiled on the first use; look uniform locations up once, beside it. Throws Fault with the compiler's
// words.
class Program {
public:
    Program(const char* vertex, const char* fragment);
    Program(const Program&) = delete;
    Program& operator=(const Program&) = delete;
    ~Program();
    void Use() const { glUseProgram(name); }
    GLint operator[](const char* uniform) const { return glGetUniformLocation(name, uniform); }
    void BindBlock(const char* block, GLuint place) const;

private:
    GLuint name;
};

void Set(GLint uniform, const Matrix& matrix);

// Programs and shared buffers live as long as the window's context: made on the first use, ended with it.
template <class T> T& Shared();
void AtContextEnd(void (*end)());
void EndContext(); // by the window, while its context still lives

template <class T> T& Shared() {
    static T* instance = nullptr;
    if (!instance) {
        instance = new T;
        AtContextEnd([] {
            delete instance;
            instance = nullptr;
        });
    }
    return *instance;
}

}
}
