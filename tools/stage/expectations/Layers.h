// What lies in front of what.
#pragma once
#include <string>
#include <vector>

// From the back to the front: a window and popups by their names, then "guide", "rewards" and "bubbles".
using Layers = std::vector<std::string>;
Layers SeenLayers();
std::string Told(const Layers& layers); // "MainPage Shop, GiftBag"
