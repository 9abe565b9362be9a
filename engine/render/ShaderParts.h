// Parts of shaders that several files use.
#pragma once

namespace engine {

// vec3 Film(vec3 light): from light to screen colours. Targets that hold light hold Fold(light), about as
// bright as it will look: then samples mix to a smooth edge, also where bright meets dark. Unfold goes back.
extern const char* const kFilmCurve;

// A vertex shader for DrawWholeTarget, which draws one triangle over everything. vUv runs from the top left.
extern const char* const kWholeTarget;
void DrawWholeTarget();

}
