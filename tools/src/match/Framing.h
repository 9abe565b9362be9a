// Watches whether all pins' places are in the picture from the first hit to the count.
#pragma once

class Framing {
public:
    void Look();         // once a frame
    float TakeCounted(); // how far they were outside, in parts of the window; begins anew
private:
    bool isHit = false, isCounted = false;
    float outside = 0;
};
