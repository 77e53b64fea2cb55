/*
 * Looks up the numbers that its curves name once, when the clip is triggered, and from then on
 * writes curve values straight into the target component. Trigger fills `values_` with one pointer
 * for each curve, and Move writes through them. The pointers lead into the component itself, so
 * Move first asks `target_` whether that still exists.
 */
#include "engine/director/curve_clip.h"

#include "engine/base/console.h"
#include "engine/reflect/plain_value.h"
#include "engine/scene/scene_object.h"

namespace engine {

namespace {

// "size.x" or a plain number; null when there is none.
float* FindNumber(Component& component, std::string_view path) {
    // Without a dot this is the length of the path, so the whole path is the field's name.
    const size_t dot = std::min(path.find('.'), path.size());
    const FieldInfo* field = component.Type().FindField(path.substr(0, dot));
    if (!field) return nullptr;
    void* value = field->In(&component);
    if (dot == path.size())
        return field->type->kind == ValueKind::Float ? static_cast<float*>(value) : nullptr;
    const std::string_view names = field->type->kind == ValueKind::Color ? "rgba" : "xyzw";
    // For "size.z" on a field of two parts this is 2, which isn't below 2, so the answer is null;
    // an unknown letter gives npos and fails alike.
    const size_t part = path.size() == dot + 2 ? names.find(path.back()) : names.size();
    return part < PartsOf(*field->type, value).size() ? static_cast<float*>(value) + part : nullptr;
}

}  // namespace

void FieldCurve::Describe(TypeBuilder<FieldCurve>& type) {
    type.Fields<&FieldCurve::field, &FieldCurve::curve>();
}

void CurveClip::Describe(TypeBuilder<CurveClip>& type) {
    type.Fields<&CurveClip::component, &CurveClip::curves>();
}

Component* CurveClip::FindTarget(SceneObject* actor) {
    if (component.empty()) return this;
    const TypeInfo* type = FindType(component);
    Component* found = type ? actor->GetComponentInChildren(*type, true) : nullptr;
    if (!found) LogError("{0}: {1} has no component {2}", DisplayText(), actor->name, component);
    return found;
}

void CurveClip::Initialize() {
    // Empty values tell SetTime that the clip hasn't been triggered yet in this run.
    values_.clear();
    values_.reserve(curves.size());
}

void CurveClip::Trigger(SceneObject* actor) {
    Component* target = FindTarget(actor);
    target_ = target;
    values_.assign(curves.size(), nullptr);
    for (size_t i = 0; i < curves.size() && target; ++i) {
        values_[i] = FindNumber(*target, curves[i].field);
        if (!values_[i])
            LogError("{0}: {1} has no number {2}", DisplayText(), target->DisplayText(), curves[i].field);
    }
}

void CurveClip::SetTime(SceneObject* actor, float time, float) {
    if (values_.empty()) Trigger(actor);
    // A clip that is jumped over also gets a time beyond its duration; it then rests at the end of
    // its curves.
    Move(std::min(time, duration));
}

void CurveClip::Move(float time) {
    Component* target = target_.Get();
    if (!target) return;
    for (size_t i = 0; i < values_.size() && i < curves.size(); ++i) {
        if (values_[i]) *values_[i] = curves[i].curve.Evaluate(time);
    }
    target->FieldsLoaded();  // it may draw or place itself by them
}

}  // namespace engine
