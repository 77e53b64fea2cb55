/*
 * Ties a scene object to the pooled actor it holds and passes updates, showing, hiding and socket
 * searches on to it.
 */
#include "appearance/dress/dress_actor_proxy.h"

#include "appearance/assembly/appearance_xx_com.h"
#include "engine/scene/scene_object.h"

void DressActorProxy::SetLayer(int value) {
    layer = value;
    Owner()->SetLayer(value);
}

void DressActorProxy::Update() {
    if (actor) actor->Update();
}

void DressActorProxy::Show() {
    // Without an actor nothing changes, not even the flag, whereas Hide clears the flag in either
    // case.
    if (!actor) return;
    showed = true;
    actor->SetProxy(this);
    actor->ShowAppearance(GetTransform(), layer);
}

void DressActorProxy::Hide() {
    showed = false;
    if (actor) actor->ClearAppearance(true);
}

engine::Transform* DressActorProxy::FindSocket(std::string_view name) const {
    return actor ? actor->AppXXCom()->FindSocket(name) : nullptr;
}

engine::Transform* DressActorProxy::FindCustomSocketTransform(std::string_view boneName) {
    engine::Transform* socket = FindSocket(boneName);
    return socket ? socket : EntityProxy::FindCustomSocketTransform(boneName);
}
