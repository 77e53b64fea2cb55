/*
 * Marks the order of a mask's canvas as out of date when the mask is switched on or off.
 */
#include "engine/ui/mask.h"

#include "engine/scene/scene_object.h"
#include "engine/ui/canvas.h"

namespace engine {

namespace {

// Outside a canvas there is nothing to mark.
void OrderChanged(const Component& mask) {
    if (Canvas* canvas = CanvasOf(mask.Owner())) canvas->MarkOrderDirty();
}

}  // namespace

void RectMask::Enabled() {
    OrderChanged(*this);
}
void RectMask::Disabled() {
    OrderChanged(*this);
}

void Mask::Describe(TypeBuilder<Mask>& type) {
    type.Fields<&Mask::showMaskGraphic_>(fieldReadOnly);
}
void Mask::Enabled() {
    OrderChanged(*this);
}
void Mask::Disabled() {
    OrderChanged(*this);
}

}  // namespace engine
