// What lies in front of what.
#pragma once
#include <string>
#include <vector>

// From the back to the front: a window and popups by their names, then "guide", "rewards" and "bubbles".
using Layers = std::vector<std::string>;
Layers SeenLayers();
std::string Told(const Layers& layers); // "MainPage Shop, GiftBag"
// They soon change by themselves, as when an answer is on its way.
bool AreChanging(const Layers& layers);
