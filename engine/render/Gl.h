// OpenGL for the files of this folder: version 3.3, or ES 3.0 as on phones, with the same shaders.
#pragma once
#include <epoxy/gl.h>

#include <initializer_list>

namespace engine {

struct Matrix;

namespace gl {

bool IsEmbedded();   // ES
bool CanDrawLight(); // into targets of 16-bit floats

// A pair of shaders. Keep one with its uniforms in a struct, and get that by Shared: then it is made once.
class Program {
public:
    Program(const char* vertex, const char* fragment); // throws Fault with the compiler's words
    Program(const Program&) = delete;
    Program& operator=(const Program&) = delete;
    ~Program();
    void Use() const { glUseProgram(name); }
    // A uniform that the shaders don't use is -1: setting that does nothing.
    GLint operator[](const char* uniform) const { return glGetUniformLocation(name, uniform); }
    // Gives a uniform block, which the shaders must have, the buffer that is bound at this place.
    void BindBlock(const char* block, GLuint place) const;

private:
    GLuint name;
};

void Set(GLint uniform, const Matrix& matrix);
void Switch(GLenum feature, bool isOn); // glEnable or glDisable
// How the bound texture is read: beyond its edges, and where it is shown larger or smaller than it is.
void SetSampling(GLint beyond, GLint larger, GLint smaller);

void AtContextEnd(void (*end)()); // calls it once, before the window's context ends
void EndContext();                // for the window: calls all of these

// The only T: programs, shared buffers and the like. Made on the first call; ends with the window's context.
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
