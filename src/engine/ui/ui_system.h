#pragma once
// Brings all user interface up to date once a frame, after the late updates and before drawing: canvases take
// the screen's size, layout groups place their children, changed meshes are rebuilt, and the canvases put
// together what is drawn. Where nothing changed, nothing is done.

#include <vector>

#include "engine/ui/canvas.h"

namespace engine {

class UiSystem {
  public:
    static UiSystem& Get();

    void Update();

    const Vec2& ScreenSize() const { return screen_; }
    void SetScreenSize(const Vec2& pixels) { screen_ = pixels; }

    // All canvases with an order of their own that are active, back to front. Overlays lie in front of all
    // others.
    const std::vector<Canvas*>& Canvases();

    // Called by their owners.
    void Add(Canvas* canvas);
    void Remove(Canvas* canvas);
    void OrderChanged() { sorted_ = false; }
    void MeshChanged(Graphic* graphic);

  private:
    std::vector<Canvas*> canvases_, drawn_;
    std::vector<Ref<Graphic>> changedMeshes_;
    Vec2 screen_{1920, 1080};
    bool sorted_ = false;
};

}  // namespace engine
