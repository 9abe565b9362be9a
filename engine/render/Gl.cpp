#include "engine/render/Gl.h"
#include "engine/base/Guard.h"
#include "engine/math/Vectors.h"

namespace engine::gl {

bool IsEmbedded() { return !epoxy_is_desktop_gl(); }

bool CanDrawLight() {
    return !IsEmbedded() || epoxy_gl_version() >= 32 ||
           epoxy_has_gl_extension("GL_EXT_color_buffer_half_float") ||
           epoxy_has_gl_extension("GL_EXT_color_buffer_float");
}

static GLuint Compile(GLenum type, const char* source) {
    constexpr const char* kEmbeddedHead = "#version 300 es\nprecision highp float;\nprecision highp int;\n"
                                          "precision highp sampler2DShadow;\n";
    const char* parts[] = {IsEmbedded() ? kEmbeddedHead : "#version 330 core\n", source};
    const GLuint shader = glCreateShader(type);
    glShaderSource(shader, 2, parts, nullptr);
    glCompileShader(shader);
    GLint isCompiled = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &isCompiled);
    if (!isCompiled) {
        char words[2000] = {};
        glGetShaderInfoLog(shader, sizeof words, nullptr, words);
        glDeleteShader(shader);
        throw Fault(std::string("shader: ") + words);
    }
    return shader;
}

Program::Program(const char* vertex, const char* fragment) : name(glCreateProgram()) {
    for (auto [type, source] : {std::pair{GL_VERTEX_SHADER, vertex}, {GL_FRAGMENT_SHADER, fragment}}) {
        const GLuint shader = Compile(type, source); // if this throws, `name` lasts as long as the context
        glAttachShader(name, shader);
        glDeleteShader(shader); // it lives as long as the program
    }
    glLinkProgram(name);
    GLint isLinked = 0;
    glGetProgramiv(name, GL_LINK_STATUS, &isLinked);
    if (!isLinked) {
        char words[2000] = {};
        glGetProgramInfoLog(name, sizeof words, nullptr, words);
        glDeleteProgram(name);
        throw Fault(std::string("shader link: ") + words);
    }
}

void Program::BindBlock(const char* block, GLuint place) const {
    glUniformBlockBinding(name, glGetUniformBlockIndex(name, block), place);
}

Program::~Program() { glDeleteProgram(name); }

void Set(GLint uniform, const Matrix& matrix) { glUniformMatrix4fv(uniform, 1, GL_FALSE, matrix.m); }

void Switch(GLenum feature, bool isOn) {
    if (isOn)
        glEnable(feature);
    else
        glDisable(feature);
}

void SetSampling(GLint beyond, GLint larger, GLint smaller) {
    for (GLenum axis : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T}) glTexParameteri(GL_TEXTURE_2D, axis, beyond);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, larger);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, smaller);
}

static std::vector<void (*)()> endings;

void AtContextEnd(void (*end)()) { endings.push_back(end); }

void EndContext() {
    for (std::size_t i = 0; i < endings.size(); i++)
        endings[i](); // by index: one may use what has ended, which is then made anew, and ends last
    endings.clear();
}

}
