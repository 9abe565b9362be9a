/*
 * Gathers quads into one run of vertices and a list of calls over it. The setters only change the
 * state for the next call; that call begins in Quads, once the state has changed or the textures
 * no longer fit. Only EndMask adds calls by itself. UseMask and EndMask throw when they come out
 * of turn.
 */
#include "engine/render/Batch.h"
#include "engine/base/Guard.h"

namespace engine {

BatchVertex* Batch::Quads(Texture* texture, int count, BatchVertex::Kind kind) {
    if (!texture) kind = BatchVertex::Solid;
    if (needsNewCall) BeginCall();
    // A call has room for two pictures and one texture of glyphs.
    const auto hasRoomIn = [texture](const Texture* place) { return !place || place == texture; };
    if (kind == BatchVertex::Glyph) {
        if (!hasRoomIn(calls.back().glyphs)) BeginCall();
        calls.back().glyphs = texture;
    } else if (kind == BatchVertex::Picture) {
        // With pictures A, B, A, C in turn, A and B share a call, and C begins another.
        if (hasRoomIn(calls.back().picture)) {
            calls.back().picture = texture;
        } else if (hasRoomIn(calls.back().second)) {
            calls.back().second = texture;
            kind = BatchVertex::Second;
        } else {
            BeginCall();
            calls.back().picture = texture;
        }
    }
    calls.back().quads += count;
    const std::size_t first = vertices.size();
    BatchVertex blank;
    blank.kind = kind;
    vertices.resize(first + std::size_t(count) * 4, blank);
    return vertices.data() + first;
}

void Batch::BeginCall() {
    state.firstQuad = std::uint32_t(vertices.size() / 4);
    calls.push_back(state);
    needsNewCall = false;
}

void Batch::SetSpace(const Matrix& toClip, bool depthTest) {
    // The first space gets index 0, which the state has from the start, so quads collected before
    // it use it too.
    state.space = std::uint16_t(spaces.size());
    spaces.push_back({toClip, depthTest});
    needsNewCall = true;
}

void Batch::SetClip(const std::optional<Rect>& pixels) {
    const std::optional<Rect> current = state.clip ? std::optional(clips[state.clip - 1]) : std::nullopt;
    if (current == pixels) return;
    state.clip = 0;
    if (pixels) {
        clips.push_back(*pixels);
        state.clip = std::uint16_t(clips.size());
    }
    needsNewCall = true;
}

void Batch::BeginMask() {
    if (state.stencil == Stencil::Raise) throw Fault("BeginMask in the shape of another mask");
    // The changed state makes the shape's first quads begin a call of their own, so this index is
    // where the shape starts.
    masks.push_back({calls.size(), calls.size()});
    state.stencil = Stencil::Raise;
    needsNewCall = true;
}

void Batch::UseMask() {
    if (state.stencil != Stencil::Raise) throw Fault("UseMask without BeginMask");
    masks.back().endCall = calls.size();
    state.stencil = Stencil::Test;
    state.mask++;
    needsNewCall = true;
}

void Batch::EndMask() {
    if (masks.empty() || state.stencil != Stencil::Test) throw Fault("EndMask without UseMask");
    // The shape is drawn again, to take back what it has counted: its pixels are at one more than before it.
    for (std::size_t i = masks.back().firstCall; i < masks.back().endCall; i++) {
        // A copy, since push_back may move the calls. It points at the same quads, so no vertices
        // are added.
        Call undo = calls[i];
        undo.stencil = Stencil::Lower;
        undo.mask++;
        calls.push_back(undo);
    }
    masks.pop_back();
    state.mask--;
    needsNewCall = true;
}

void Batch::Clear() {
    vertices.clear();
    calls.clear();
    spaces.clear();
    clips.clear();
    masks.clear();
    state = {};
    // There is no last call now, so Quads must begin one before it adds to it.
    needsNewCall = true;
}

}
