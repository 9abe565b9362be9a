#include "engine/render/QualityChoice.h"
#include "engine/render/Gl.h"

namespace engine {

bool QualityChoice::NoteDrawing(double milliseconds) {
    constexpr int kFrames = 60, kMostSlow = 40;
    constexpr double kSlow = 11; // of the 16.7 between two frames; interface and effects need some too
    slow += milliseconds > kSlow;
    if (++frames < kFrames) return false;
    frames = 0;
    if (std::exchange(slow, 0) <= kMostSlow || quality == RenderQuality::Least()) return false;
    quality = quality == RenderQuality::Plain() ? RenderQuality::Least() : RenderQuality::Plain();
    return true;
}

bool QualityChoice::NoteFrame(double milliseconds) {
    constexpr double kLate = 22; // the screen had to show a frame twice
    return NoteDrawing(milliseconds > kLate ? milliseconds : 0);
}

DrawTimer::DrawTimer() {
    if (!gl::IsEmbedded() || epoxy_has_gl_extension("GL_EXT_disjoint_timer_query"))
        glGenQueries(GLsizei(queries.size()), queries.data());
}

DrawTimer::~DrawTimer() {
    if (queries[0]) glDeleteQueries(GLsizei(queries.size()), queries.data());
}

void DrawTimer::Begin() {
    running = queries[0] && begun - taken < queries.size();
    if (running) glBeginQuery(GL_TIME_ELAPSED, queries[begun % queries.size()]);
}

void DrawTimer::End() {
    if (!std::exchange(running, false)) return;
    glEndQuery(GL_TIME_ELAPSED);
    begun++;
}

std::optional<double> DrawTimer::TakeMilliseconds() {
    if (taken == begun) return {};
    const GLuint query = queries[taken % queries.size()];
    GLuint ready = 0, nanoseconds = 0;
    glGetQueryObjectuiv(query, GL_QUERY_RESULT_AVAILABLE, &ready);
    if (!ready) return {};
    glGetQueryObjectuiv(query, GL_QUERY_RESULT, &nanoseconds);
    taken++;
    return double(nanoseconds) * 1e-6;
}

}
