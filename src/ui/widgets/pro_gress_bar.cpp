/*
 * Fills one of two bars and turns a marker to match, at once or over time. The filling is left to
 * a tween, while the marker is turned by Update at a speed that ProgressMoto works out beforehand.
 */
#include "ui/widgets/pro_gress_bar.h"

#include <cmath>

#include "engine/base/time.h"
#include "engine/script/binder.h"
#include "engine/ui/animate.h"

using engine::Time;

void ProGressBar::Describe(engine::TypeBuilder<ProGressBar>& type) {
    type.Fields<&ProGressBar::bar1, &ProGressBar::bar2, &ProGressBar::header, &ProGressBar::text>();
}

void ProGressBar::ProgressMoto(float value, float dt, int layer) {
    if (dt <= 0) {
        // Stops the turning in Update, which would otherwise go on from the new angle.
        rotateHeaderDt = 0;
        ProgressSetTo(value, layer);
        return;
    }
    if (engine::Image* bar = Bar(layer)) {
        engine::Tween::Kill(bar);
        engine::Fill(*bar, value, dt).SetEase(engine::Ease::Linear);
    }
    if (!header) return;
    const float z = std::fmod(header->LocalEuler().z + 360, 360.0f);
    rotateHeaderStartTime = Time::Now();
    rotateHeaderDt = dt;
    // From 270 degrees to a value of 0.5 in 2 seconds, this is (180 - 270) / 2, or -45 degrees a
    // second.
    rotateHeaderDz = ((1 - value) * 360 - z) / dt;
}

void ProGressBar::Update() {
    if (header && rotateHeaderStartTime > 0 && Time::Now() - rotateHeaderStartTime < rotateHeaderDt)
        header->Rotate({0, 0, Time::Delta() * rotateHeaderDz});
}

void ProGressBar::ProgressSetTo(float value, int layer) {
    if (engine::Image* bar = Bar(layer)) {
        engine::Tween::Kill(bar);
        bar->SetFillAmount(value);
    }
    if (!header) return;
    engine::Tween::Kill(header.Get());
    header->SetEuler({0, 0, (1 - value) * 360});
}

void ProGressBar::SetProgressText(const std::string& str) {
    if (text) text->SetText(str);
}

void BindProGressBar(engine::script::Binder& binder) {
    using T = ProGressBar;
    binder.Class<T>().Methods<&T::ProgressMoto, &T::ProgressSetTo, &T::SetProgressText>();
}
