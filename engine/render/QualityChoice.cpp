#include "engine/render/QualityChoice.h"
#include "engine/render/Gl.h"

namespace engine {

bool QualityChoice::NoteDrawing(double milliseconds) {
    constexpr int kFrames = 60, kMostSlow = 40;
    constexpr double kSlow = 11; // of the 16.7 between two frames; interface and effects need some too
    frames++;
    if (milliseconds > kSlow) slowFrames++;
    if (frames < kFrames) return false;
    const bool isTooSlow = slowFrames > kMostSlow;
    frames = 0;
    slowFrames = 0;
    if (!isTooSlow || quality == RenderQuality::Least()) return false;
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
    if (HasClock()) glDeleteQueries(GLsizei(queries.size()), queries.data());
}

void DrawTimer::Begin() {
    const bool isOneFree = begun - taken < queries.size();
    isRunning = HasClock() && isOneFree;
    if (isRunning) glBeginQuery(GL_TIME_ELAPSED, queries[begun % queries.size()]);
}

void DrawTimer::End() {
    if (!isRunning) return;
    isRunning = false;
    glEndQuery(GL_TIME_ELAPSED);
    begun++;
}

std::optional<double> DrawTimer::TakeMilliseconds() {
    if (taken == begun) return {};
    const GLuint query = queries[taken % queries.size()];
    GLuint isReady = 0, nanoseconds = 0;
    glGetQueryObjectuiv(query, GL_QUERY_RESULT_AVAILABLE, &isReady);
    if (!isReady) return {};
    glGetQueryObjectuiv(query, GL_QUERY_RESULT, &nanoseconds);
    taken++;
    return double(nanoseconds) * 1e-6;
}

}
