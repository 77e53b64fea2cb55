#pragma once
// The step of the frame in which every camera draws the scene, and the picture that comes of it. A step in
// which nothing changed allocates nothing.

#include <string>

#include "engine/gfx/picture.h"

namespace engine {

class Camera;

void DrawScene(Camera& camera);  // as this camera sees it, into its target
void DrawFrame();                // all cameras by their depth, then the overlay canvases

// The picture of the frame that was drawn last; it is there until the next frame begins.
Picture ReadScreen();
// The same into a file: PNG, or JPEG when the name ends so. False, with a log line, when it fails.
bool SaveScreenshot(const std::string& path);

}  // namespace engine
