/*
 * Keeps an effect fastened to a socket of an entity. The two kinds differ in whom they choose in
 * OnInit and in which record fields name the socket; the shared base does the rest. Each frame it
 * checks that the socket still belongs to the entity's model, moves world-space effects along, and
 * then tests for the end.
 */
#include "effects/kinds/attach_effects.h"

#include "combat/timeline/timeline_assets.h"
#include "engine/scene/transform.h"

namespace TarnGame {

void AttachEffect::OnResetImp() {
    BaseEffect::OnResetImp();
    attachTransform = nullptr;
}

// The model may come after the effect. Another one has other sockets, and the old one may be somebody else's by now.
void AttachEffect::FollowModel(EntityProxy& on) {
    const engine::Transform* before = attachTransform.Get();
    // The entity's own transform doesn't count as settled, so the search is repeated each frame
    // until it gives something else.
    if (!before || (before != on.GetTransform() && before->Owner()->IsBelow(on.Owner()))) return;
    attachTransform = FindSocket(on);
    const engine::SceneObject* object = gameObject();
    // Only an effect that hung on the old socket is hung anew; a world-space one is moved by
    // OnUpdate.
    if (attachTransform.Get() == before || !object || object->Parent() != before->Owner()) return;
    const engine::Vec3 scale = transform()->LocalScale();
    PlaceOn(on);
    transform()->SetLocalScale(scale);  // large on a large model, whichever came first
}

void AttachEffect::OnUpdate() {
    if (EntityProxy* on = TraceTarget()) FollowModel(*on);
    if (attachTransform && gameObject() && effectEle->space == Workspace::World) {
        // A local offset turns with the socket. Otherwise it is added along the world's axes: (0,
        // 2, 0) stays 2 above, however the socket is turned.
        const engine::Vec3 place = effectEle->offsetSpace == Workspace::Local
                                       ? attachTransform->PointToWorld(effectEle->offset)
                                       : attachTransform->Position() + effectEle->offset;
        transform()->SetPosition(place);
    }
    EndByDuration();
}

void AttachEffect::DeleteEffect(bool force) {
    // Without a duration EndByDuration can't be relied on to finish it, so it goes at once.
    if (force || effectEle->duration <= 0) return BaseEffect::DeleteEffect(force);
    LetGo();
}

void AttachEffect::OnTraceTargetDestroy() {
    // Both ties to the entity are cut before the removal, so that nothing on the way out reaches
    // for it.
    RemoveTraceTarget();
    attachTransform = nullptr;
    RemoveSelf();
}

void AttachSponsorEffect::OnInit() {
    BaseEffect::OnInit();
    // The base may already have given the effect up.
    if (IsRemoving()) return;
    EntityProxy* sponsor = TraceTarget();
    if (!sponsor) return RemoveSelf();
    attachTransform = FindSocket(*sponsor);
}

engine::Transform* AttachSponsorEffect::FindSocket(EntityProxy& on) const {
    // A custom socket name takes precedence over the listed socket.
    return effectEle->customSocket.empty() ? on.FindSocketTransform(effectEle->socket)
                                           : on.FindCustomSocketTransform(effectEle->customSocket);
}

void AttachTargetEffect::OnInit() {
    BaseEffect::OnInit();
    if (IsRemoving()) return;
    EntityProxy* target = GetTargetEntity();
    // From here on the target replaces the sponsor as the one whose model is followed and whose
    // destruction ends the effect.
    SetTraceTarget(target);
    if (!target) return RemoveSelf();
    attachTransform = FindSocket(*target);
}

engine::Transform* AttachTargetEffect::FindSocket(EntityProxy& on) const {
    return on.FindSocketTransform(effectEle->toSocket);
}

}  // namespace TarnGame
