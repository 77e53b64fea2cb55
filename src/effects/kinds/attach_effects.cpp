#include "effects/kinds/attach_effects.h"

#include "combat/timeline/timeline_assets.h"
#include "engine/scene/transform.h"

namespace TarnGame {

void AttachEffect::OnResetImp() {
    BaseEffect::OnResetImp();
    attachTransform = nullptr;
}

void AttachEffect::OnUpdate() {
    // With another model the socket is another one, and the old model may be somebody else's by now.
    EntityProxy* on = TraceTarget();
    if (on && attachTransform && !attachTransform->Owner()->IsBelow(on->Owner()))
        attachTransform = FindSocket(*on);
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
    attachTransform = FindSocket(*sponsor);
}

engine::Transform* AttachSponsorEffect::FindSocket(EntityProxy& on) const {
    return effectEle->customSocket.empty() ? on.FindSocketTransform(effectEle->socket)
                                           : on.FindCustomSocketTransform(effectEle->customSocket);
}

void AttachTargetEffect::OnInit() {
    BaseEffect::OnInit();
    if (IsRemoving()) return;
    EntityProxy* target = GetTargetEntity();
    SetTraceTarget(target);
    if (!target) return RemoveSelf();
    attachTransform = FindSocket(*target);
}

engine::Transform* AttachTargetEffect::FindSocket(EntityProxy& on) const {
    return on.FindSocketTransform(effectEle->toSocket);
}

}  // namespace TarnGame
