/*
 * Sets and reads the fill level in the material of the image on the same object.
 */
#include "hud/main_window/orb_fill.h"

#include "engine/gfx/material.h"
#include "engine/script/binder.h"
#include "engine/ui/image.h"

namespace {

engine::PropertyId FillProperty() {
    static const engine::PropertyId fill(OrbVariable::FILL);
    return fill;
}

}  // namespace

// Asks the image on every call, since its material may have been replaced. The member keeps the
// material alive while callers use the bare pointer.
engine::Material* OrbFill::TakeMaterial() {
    const auto* image = GetComponent<engine::Image>();
    material = image ? image->GetMaterial() : nullptr;
    return material.get();
}

void OrbFill::SetUIEnergyBall(float value) {
    if (engine::Material* orb = TakeMaterial()) orb->SetFloat(FillProperty(), value);
}

float OrbFill::GetFill() {
    const engine::Material* orb = TakeMaterial();
    return orb ? orb->GetFloat(FillProperty()) : 0;
}

void BindOrbFill(engine::script::Binder& binder) {
    binder.Class<OrbFill>().Methods<&OrbFill::SetUIEnergyBall, &OrbFill::GetFill>();
}
