/*
 * Passes simple orders on to the linked camera and skips them when there is none.
 */
#include "camera/camera_man.h"

#include "engine/gfx/camera.h"
#include "engine/scene/transform.h"

void CameraMan::LinkCamara(engine::Camera* c) {
    cachedCam = c;
}

// Changes just the given bits: switching off 0b0010 in 0b0111 leaves 0b0101.
void CameraMan::Mask(uint32_t layers, bool on) {
    if (cachedCam)
        cachedCam->cullingMask = on ? cachedCam->cullingMask | layers : cachedCam->cullingMask & ~layers;
}

void CameraMan::Toggle(bool on) {
    if (cachedCam) cachedCam->SetEnabled(on);
}

void CameraMan::ResetTransform() {
    GetTransform()->SetPosition(engine::zero3);
    GetTransform()->SetRotation(engine::noRotation);
    GetTransform()->SetLocalScale(engine::one3);
}
