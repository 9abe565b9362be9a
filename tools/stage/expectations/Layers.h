// For expectations about ways through the game: which windows lie in front of which.
#pragma once
#include <string>
#include <vector>

// From the back to the front: the page and the popups by their names, then "guide", "rewards" and "bubbles"
// where there are any. A page that has pages inside names these, too: "MainPage Shop".
using Layers = std::vector<std::string>;
Layers SeenLayers();
std::string Told(const Layers& layers); // "MainPage Shop, GiftBag"
// Whether they will change by themselves within some seconds, as when an answer is on its way.
bool AreChanging(const Layers& layers);
