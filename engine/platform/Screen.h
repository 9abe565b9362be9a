// The picture of the current frame. Cameras draw into it in Phase::Render, canvases in Phase::Canvas; the
// program shows it in its window, tools save it to a file.
#pragma once

namespace engine {

class RenderTarget;

namespace Screen {

int Width(); // in pixels
int Height();
void SetSize(int width, int height); // between frames
RenderTarget* Picture();             // null without graphics; ask again in each frame
void Close();                        // before the graphics go

}

}
