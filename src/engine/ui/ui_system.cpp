/*
 * Keeps the list of canvases and of graphics whose meshes changed, and works them off in Update.
 * The order there matters: layouts set the sizes that meshes are built for, and canvases gather
 * the finished meshes last. The drawing order is sorted only when asked for after a change.
 */
#include "engine/ui/ui_system.h"

#include <algorithm>
#include <tuple>

#include "engine/scene/world.h"
#include "engine/ui/graphic.h"
#include "engine/ui/layout.h"

namespace engine {

UiSystem& UiSystem::Get() {
    static auto* system = new UiSystem;  // canvases may go after static objects do
    return *system;
}

void UiSystem::Add(Canvas* canvas) {
    canvases_.push_back(canvas);
    sorted_ = false;
}

void UiSystem::Remove(Canvas* canvas) {
    std::erase(canvases_, canvas);
    sorted_ = false;
}

void UiSystem::MeshChanged(Graphic* graphic) {
    changedMeshes_.push_back(graphic);
}

const std::vector<Canvas*>& UiSystem::Canvases() {
    if (sorted_) return drawn_;
    drawn_.clear();
    for (Canvas* canvas : canvases_) {
        if (canvas->HasOwnOrder()) drawn_.push_back(canvas);
    }
    // Overlay is compared first, so an overlay of order -5 still lies in front of another canvas
    // of order 100. Equal ones keep the order in which they were added.
    std::stable_sort(drawn_.begin(), drawn_.end(), [](const Canvas* a, const Canvas* b) {
        const bool frontA = a->GetRoot()->GetMode() == Canvas::Mode::Overlay;
        const bool frontB = b->GetRoot()->GetMode() == Canvas::Mode::Overlay;
        return std::tuple(frontA, a->SortingLayer(), a->SortingOrder()) <
               std::tuple(frontB, b->SortingLayer(), b->SortingOrder());
    });
    sorted_ = true;
    return drawn_;
}

void UiSystem::Update() {
    for (size_t i = 0; i < canvases_.size(); ++i) canvases_[i]->FitToScreen(screen_);
    RebuildLayouts();
    // By index, so that graphics added during a rebuild are still reached in this pass.
    for (size_t i = 0; i < changedMeshes_.size(); ++i) {
        Graphic* graphic = changedMeshes_[i].Get();
        if (!graphic) continue;
        graphic->CallGuarded([graphic] { graphic->RebuildMesh(); });
    }
    changedMeshes_.clear();
    for (Canvas* canvas : Canvases()) canvas->UpdateContent();
}

}  // namespace engine
