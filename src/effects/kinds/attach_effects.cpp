#include "effects/kinds/attach_effects.h"

#include "combat/timeline/timeline_assets.h"
#include "engine/scene/transform.h"

namespace TarnGame {

void AttachEffect::OnResetImp() {
    BaseEffect::OnResetImp();
    attachTransform = nullptr;
}

void AttachEffect::OnUpdate() {
    if (attachTransform && gameObject() && effectEle->space == Workspace::World) {
        const engine::Vec3 place = effectEle->offsetSpace == Workspace::Local
                                       ? attachTransform->PointToWorld(effectEle->offset)
                                       : attachTransform->Position() + effectEle->offset;
        transform()->SetPosition(place);
    }
    EndByDuration();
}

void AttachEffect::DeleteEffect(bool force) {
    if (force || effectEle->duration <= 0) return BaseEffect::DeleteEffect(force);
    LetGo();
}

void AttachEffect::OnTraceTargetDestroy() {
    RemoveTraceTarget();
    attachTransform = nullptr;
    RemoveSelf();
}

void AttachSponsorEffect::OnInit() {
    BaseEffect::OnInit();
    if (IsRemoving()) return;
    EntityProxy* sponsor = TraceTarget();
    if (!sponsor) return RemoveSelf();
    attachTransform = effectEle->customSocket.empty()
                          ? sponsor->FindSocketTransform(effectEle->socket)
                          : sponsor->FindCustomSocketTransform(effectEle->customSocket);
}

void AttachTargetEffect::OnInit() {
    BaseEffect::OnInit();
    if (IsRemoving()) return;
    EntityProxy* target = GetTargetEntity();
    SetTraceTarget(target);
    if (!target) return RemoveSelf();
    attachTransform = target->FindSocketTransform(effectEle->toSocket);
}

}  // namespace TarnGame
