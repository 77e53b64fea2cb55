/*
 * Animates the hole of the guide's mask from maxScope down to minScope around the control of the
 * guided node. StartAnimation takes the node from the guide manager, places the hole and sets
 * animateTime to 0; Update then moves the size on each frame until duration is over and leaves the
 * mask at a fainter alpha. A negative animateTime means that nothing moves.
 */
#include "hud/guide/guide_mask_notify.h"

#include "engine/base/time.h"
#include "engine/gfx/material.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/screen_points.h"
#include "hud/guide/guide_manager.h"
#include "hud/guide/guide_node.h"
#include "ui/ui_manager.h"

using engine::Vec2;

void GuideMaskNotify::Describe(engine::TypeBuilder<GuideMaskNotify>& type) {
    type.Fields<&GuideMaskNotify::maxScope, &GuideMaskNotify::minScope, &GuideMaskNotify::animationCurve,
                &GuideMaskNotify::duration>();
}

void GuideMaskNotify::Created() {
    maskImage = GetComponent<engine::Image>();
    if (!maskImage) return;
    // Kept as the base for ShowMask, which changes nothing but the alpha.
    maskColor = maskImage->GetColor();
    maskMaterial = maskImage->GetMaterial();
}

void GuideMaskNotify::Enabled() {
    // Invisible until StartAnimation, so that no hole from an earlier guide shows.
    ShowMask(0);
    animateTime = -1;
}

void GuideMaskNotify::StartAnimation() {
    GuideNode* node = GuideManager::Instance()->guidingNode.Get();
    const engine::RectTransform* control = node ? engine::RectOf(node->Owner()) : nullptr;
    if (control) {
        // Without a size of its own the node gets two thirds of its control's longer side: 60 for
        // one of 90 by 40.
        minScope =
            node->minScope != 0 ? node->minScope : std::max(control->Size().x, control->Size().y) * 2 / 3;
        Surround(*control);
    }
    if (animateTime > 0 && shown_ == node) return;  // goes on, where the control is by now
    shown_ = node;
    if (control && maskImage) maskImage->SetEnabled(true);
    SetScope(control ? maxScope : 0);  // from where it closes in: the end would flash up first
    animateTime = 0;
    ShowMask(maskColor.a);
}

void GuideMaskNotify::Surround(const engine::RectTransform& control) {
    const auto* mask = engine::RectOf(Owner());
    if (!mask || !maskMaterial) return;
    const engine::Camera* camera = UIManager::Instance()->UICamera();
    // Points of the control count from its pivot. With the pivot at (0, 0) and a size of 100 by 40
    // the middle is (50, 20); with a pivot in the middle it is (0, 0).
    const Vec2 middle = (Vec2(0.5f) - control.Pivot()) * control.Size();
    const Vec2 screen = engine::WorldToScreenPoint(control.PointToWorld(engine::Vec3(middle, 0)), camera);
    static const engine::PropertyId center("_Center");
    if (const auto place = engine::ScreenToLocalPoint(*mask, screen, camera))
        maskMaterial->SetVector(center, {place->x, place->y, 0, 0});
}

void GuideMaskNotify::Update() {
    if (animateTime < 0) return;
    animateTime += engine::Time::Delta();
    // Without a duration the share is 1 from the start, which also avoids dividing by 0.
    const float share = duration > 0 ? animateTime / duration : 1;
    const float eased = animationCurve.keys.empty() ? share : animationCurve.Evaluate(share);
    // Clamped after the curve, so one that overshoots cannot push the hole past either size.
    // Halfway from 1000 to 60 without a curve it is 530.
    SetScope(std::lerp(maxScope, minScope, std::clamp(eased, 0.0f, 1.0f)));
    if (animateTime <= duration) return;
    animateTime = -1;
    ShowMask(0.6f);
}

void GuideMaskNotify::SetScope(float scope) {
    static const engine::PropertyId slider("_Slider");
    if (maskMaterial) maskMaterial->SetFloat(slider, scope);
}

void GuideMaskNotify::ShowMask(float alpha) {
    if (!maskImage) return;
    engine::Color color = maskColor;
    color.a = alpha;
    maskImage->SetColor(color);
}
