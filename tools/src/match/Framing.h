// Watches whether the places of all pins are in the picture, from a throw's first hit until it is counted.
#pragma once

class Framing {
public:
    void LookAtFrame();
    // Ends with the throw that has been counted. Returns how far a place was out of the picture at most, as a
    // share of the screen's width or height.
    float TakeFurthestOutside();

private:
    enum class Moment { BeforeHit, PinsFall, Counted }; // Counted lasts until the pins are set up anew
    Moment moment = Moment::BeforeHit;
    float furthestOutside = 0;
};
