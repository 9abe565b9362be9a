#include "engine/render/ShaderParts.h"
#include "engine/render/Cost.h"
#include "engine/render/Gl.h"

namespace engine {

// Film is the ACES curve, after Narkowicz. Folded light beyond 0.95 would grow without end.
const char* const kFilmCurve = R"(
vec3 Film(vec3 light) {
    vec3 c = light * (2.51 * light + 0.03) / (light * (2.43 * light + 0.59) + 0.14);
    return pow(clamp(c, 0.0, 1.0), vec3(1.0 / 2.2));
}
vec3 Fold(vec3 light) { return sqrt(light / (1.0 + light)); }
vec3 Unfold(vec3 folded) {
    vec3 c = min(folded * folded, 0.95);
    return c / (1.0 - c);
})";

const char* const kWholeTarget = R"(
out vec2 vUv;
void main() {
    vUv = vec2((gl_VertexID << 1) & 2, gl_VertexID & 2);
    gl_Position = vec4(vUv * 2.0 - 1.0, 1.0, 1.0);
})";

namespace {
struct EmptyArray { // of vertices: the shader makes them up, but OpenGL wants an array
    GLuint name = 0;
    EmptyArray() { glGenVertexArrays(1, &name); }
    ~EmptyArray() { glDeleteVertexArrays(1, &name); }
};
}

void DrawWholeTarget() {
    glBindVertexArray(gl::Shared<EmptyArray>().name);
    renderCost.CountDraw(1);
    glDrawArrays(GL_TRIANGLES, 0, 3);
}

}
