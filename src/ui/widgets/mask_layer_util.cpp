/*
 * Started takes or adds the canvas and its group and gives them the stored order and alpha.
 * SetAlpha and SetSorting change these two later; before Started they do nothing, and the value
 * isn't kept.
 */
#include "ui/widgets/mask_layer_util.h"

#include "engine/scene/scene_object.h"

namespace {

// Reuses a component the object already has, so its other settings remain.
template <class T>
T* Take(engine::SceneObject& object) {
    T* component = object.GetComponent<T>();
    return component ? component : object.AddComponent<T>();
}

}  // namespace

void MaskLayerUtil::Describe(engine::TypeBuilder<MaskLayerUtil>& type) {
    type.Fields<&MaskLayerUtil::defaultSorting, &MaskLayerUtil::alphaValue>();
}

void MaskLayerUtil::Started() {
    canvas = Take<engine::Canvas>(*Owner());
    canvas->SetOverrideSorting(true);
    canvas->SetSortingOrder(defaultSorting);
    canvasG = Take<engine::CanvasGroup>(*Owner());
    canvasG->SetAlpha(alphaValue);
}

void MaskLayerUtil::SetAlpha(float alpha) {
    if (canvasG) canvasG->SetAlpha(alpha);
}

void MaskLayerUtil::SetSorting(int order) {
    if (canvas) canvas->SetSortingOrder(order);
}
