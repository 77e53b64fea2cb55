/*
 * Ties an actor to its scene object: it shows and hides the actor, moves it, turns its model and
 * finds its sockets. The object is reused, so Reset clears what the last actor left and then tries
 * Show, which needs the new actor to be set already. Show does nothing until the actor is ready
 * and can simply be called again. Positions arrive through UpdatePosition and end in Place, which
 * keeps the navigation agent from interfering. The object itself turns at once, while LateUpdate
 * lets the model below it catch up.
 */
#include "entity/proxies/actor_proxy.h"

#include "appearance/animation/animator_helper.h"
#include "appearance/animation/animator_helper_com.h"
#include "appearance/assembly/appearance_xx_com.h"
#include "camera/camera_manager.h"
#include "combat/skills/skill_monitor.h"
#include "combat/timeline/timeline_items.h"
#include "core/game_const.h"
#include "core/log.h"
#include "engine/base/time.h"
#include "engine/navigation/navigation.h"
#include "engine/navigation/navigation_agent.h"
#include "engine/physics/collider.h"
#include "entity/model/main_role.h"
#include "entity/model/npc.h"
#include "entity/model/pet.h"
#include "hud/nodes/hud_node_manager.h"
#include "world/game.h"
#include "world/level_manager.h"

namespace {

// How far from a wanted point the ground is searched for.
constexpr float meshRadius = 5;
constexpr float turnSpeed = 900;  // degrees a second
constexpr float longestStep = 1;  // metres; farther is a jump

// A socket without a bone gives an empty name, for which FindSocketTransform returns the object's
// own transform.
std::string_view BoneOf(BindingSocket socket) {
    switch (static_cast<int>(socket)) {
        case 1:
            return "Bip001 Spine1";
        case 2:
            return "Bip001 L Hand";
        case 3:
            return "Bip001 R Hand";
        case 4:
            return "Bip001 HeadNub";
        case 5:
            return "Root";
        default:
            return {};
    }
}

// Anything but a car gets the walkable area, a null actor included.
uint32_t AreasOf(const Actor* actor) {
    const auto* npc = dynamic_cast<const Npc*>(actor);
    return engine::Navigation::AreaMask(npc && npc->npcType == NPC_TYPE::CAR ? "carMove" : "Walkable");
}

// Squared and without height, so limits compared with it must be squared as well.
float GroundDistance2(engine::Vec3 a, engine::Vec3 b) {
    return (a.x - b.x) * (a.x - b.x) + (a.z - b.z) * (a.z - b.z);
}

}  // namespace

void ActorProxy::Started() {
    // Kinematic, so that physics doesn't move a body whose place is set by Place.
    if (!GetComponent<engine::RigidBody>()) Owner()->AddComponent<engine::RigidBody>()->SetKinematic(true);
}

void ActorProxy::Update() {
    if (actor && game::IsPlaying()) actor->Update();
}

// The one right below, which may be the mount that carries the body.
engine::SceneObject* ActorProxy::Model() const {
    const AnimatorHelper* body = actor ? actor->AnimatorHelper() : nullptr;
    // Climbs from the animator's object until the parent is this proxy's object. If the climb
    // passes the top without meeting it, the result is null.
    engine::SceneObject* object = body ? body->Owner() : nullptr;
    while (object && object->Parent() != Owner()) object = object->Parent();
    return object;
}

// He has turned at once, but nobody is seen to turn round from one picture to the next.
void ActorProxy::LateUpdate() {
    const engine::Vec3 place = GetTransform()->Position();
    const float heading = GetTransform()->Euler().y;
    // Stores the new place while comparing with the old one. After a jump the model faces the new
    // heading at once, as it also does in the first picture after a reset.
    const bool jumps = engine::Distance(std::exchange(shownPlace, place), place) > longestStep;
    const float before = shownHeading && !jumps ? engine::DeltaAngle(heading, *shownHeading) : 0;
    const float most = turnSpeed * engine::Time::Delta();
    // What is left of the lag after this picture's share. At 0.02 seconds the share is 18 degrees:
    // after a turn from 0 to 90, before is -90, behind is -72 and the shown heading is 18. A lag
    // within the share becomes 0.
    const float behind = std::abs(before) > most ? before - std::copysign(most, before) : 0;
    shownHeading = heading + behind;
    TurnModel(behind);
}

// Meanwhile the body may have mounted, or another one may have taken its place.
void ActorProxy::TurnModel(float angle) {
    // An angle of 0 must still go on while a model is turned, because the code below gives that
    // model its own rotation back.
    if (angle == 0 && !turnedModel) return;
    engine::SceneObject* model = angle != 0 ? Model() : nullptr;
    if (turnedModel != model) {
        // A model that has left this object belongs elsewhere now, and its rotation isn't touched.
        if (turnedModel && turnedModel->IsBelow(Owner()))
            turnedModel->GetTransform()->SetLocalRotation(modelRotation);
        turnedModel = model;
        // Read once, before the first turn. Reading it in each picture would add the lag to
        // itself.
        if (model) modelRotation = model->GetTransform()->LocalRotation();
    }
    // The lag stands on the left, so it turns about the parent's upright axis, whatever the
    // model's own rotation is.
    if (model) model->GetTransform()->SetLocalRotation(engine::FromEuler({0, angle, 0}) * modelRotation);
}

Entity* ActorProxy::GetEntity() {
    return actor;
}

void ActorProxy::Reset() {
    EntityProxy::Reset();
    auraGhostFlg = false;  // the last owner may have gone with its aura on
    // Otherwise the new actor would be seen turning away from the heading of the last one.
    shownHeading.reset();
    Show();
}

// Pets also stand in windows.
void ActorProxy::Show() {
    const bool isPet = dynamic_cast<Pet*>(actor);
    // Safe to repeat: it returns if already showed, and an actor whose record is still missing
    // waits for a later call.
    if ((!game::IsPlaying() && !isPet) || showed || !actor || !actor->ReadyForShow()) return;
    showed = true;
    if (navAgent) navAgent->areaMask = AreasOf(actor);  // the last owner's may have been others
    actor->ShowAppearance(this);
    // Made once and kept for later actors; after that, Show just adjusts its area mask.
    if (!navAgent) CreateNavAgent();
    if (game::IsShowcase()) return;
    if (!isPet) HudNodeManager::Instance()->ShowHudNode(actor->UID, actor->ActorHudNodeType());
    SkillMonitor::Instance()->OnActorShow(actor->UID);
}

void ActorProxy::Hide() {
    if (!showed || !actor) return;
    showed = false;
    RefreshCollider();
    HideEffects();
    actor->ClearAppearance(true);
    // Mirrors Show, which gives out no HUD node in a showcase.
    if (!game::IsShowcase()) ReleaseAllOccupiedHud();
}

bool ActorProxy::NeedTweenRotate() {
    const auto* npc = dynamic_cast<Npc*>(actor);
    return npc && npc->needTweenRotate;
}

void ActorProxy::UpdateVisible(bool isAppear) {
    const AnimatorHelper* body = actor ? actor->AnimatorHelper() : nullptr;
    // Taken before the base class switches the object, because the checks below compare the state
    // before and after.
    const bool wasSeen = body && body->Owner()->IsActiveInHierarchy();
    EntityProxy::UpdateVisible(isAppear);
    if (!actor || !showed) return;
    // The visible flag is the proxy's own, not the argument, which merely tells a first appearance
    // from an update.
    if (!visible) return actor->OnInvisible();
    // An animator that was switched off begins anew: it has to hear again what its actor does.
    if (!isAppear && !wasSeen && body && body->Owner()->IsActiveInHierarchy()) actor->AnimCom()->Reset(actor);
    // Whoever is seen falls by himself, once the blow lands.
    if (isAppear || !wasSeen || !actor->IsDeadByServer()) actor->OnVisible(isAppear);
}

// --- Place

void ActorProxy::CreateNavAgent() {
    if (navAgent) return;
    auto* agent = Owner()->AddComponent<engine::NavigationAgent>();
    // Stays off until Place has set a first position and switches it on.
    agent->SetEnabled(false);
    agent->acceleration = 1000000;
    agent->autoBraking = false;
    agent->avoidance = false;
    agent->autoRepath = false;
    // The heading is set on the object itself, and LateUpdate measures the model's lag against it.
    agent->updateRotation = false;
    agent->SetAgentType("Humanoid");
    agent->areaMask = AreasOf(actor);
    navAgent = agent;
}

// The agent takes the new place over instead of pulling the object back.
void ActorProxy::Place(engine::Vec3 pos) {
    engine::NavigationAgent* agent = navAgent.Get();
    // Switched off before the move and on after it. The order matters: an active agent would hold
    // on to its old place.
    if (agent) agent->SetEnabled(false);
    ApplyPosition(pos);
    if (agent) agent->SetEnabled(true);
}

void ActorProxy::ResetPosition(int x, int y, int face_direction) {
    const LevelManager* level = LevelManager::Instance();
    bool hit = false;
    engine::Vec3 place = level->InterpreterFrom(x, y, true, &hit);
    // Coordinates that don't hit the ground are replaced by the nearest walkable point, so the
    // actor isn't left in the void.
    if (!hit) place = level->FindNearestWalkablePointInCurrentScene(place);
    if (actor) actor->TeleportTo(place, face_direction);
}

bool ActorProxy::UpdatePosition(engine::Vec3 nextPos, float delta, bool doubleCheck) {
    // 4 is a squared distance, so moves of more than 2 units are logged. The move itself goes on
    // unchanged.
    if (debugCommand && GroundDistance2(GetTransform()->Position(), nextPos) > 4) {
        LogMgr::LogAlertFormat("actor {0}: 瞬移 from {1} to {2}", actor ? actor->UID : 0,
                               GetTransform()->Position(), nextPos);
    }
    // The result matters for the main role alone; for all others the move is done as told and true
    // is returned.
    if (dynamic_cast<MainRole*>(actor)) return StayOnMesh(nextPos, delta, doubleCheck);
    FollowServer(nextPos);
    return true;
}

// The mesh must not hold him: he would run on the spot at the first corner that he cuts.
void ActorProxy::FollowServer(engine::Vec3 nextPos) {
    // Takes just the height from the mesh and leaves x and z as given. With no mesh in range the
    // given height stays.
    if (const auto ground = engine::Navigation::NearestPoint(nextPos, meshRadius)) nextPos.y = ground->y;
    Place(nextPos);
}

// Returns true once the actor stands on the mesh. On failure doubleCheck decides: with it the
// actor isn't moved, without it the actor goes to nextPos as given, and both return false.
bool ActorProxy::StayOnMesh(engine::Vec3 nextPos, float delta, bool doubleCheck) {
    const engine::Vec3 place = GetTransform()->Position();
    if (const auto ground = engine::Navigation::NearestPoint(nextPos, meshRadius)) {
        const engine::Vec3 hit = *ground;
        // The mesh point may lie at most delta from the present place, measured on the ground.
        // With delta 0.3 the limit is about 0.09: a point 0.2 away (0.04) is taken, one 0.5 away
        // (0.25) is refused. A delta of 0 or less accepts any distance.
        if (delta <= 0 || GroundDistance2(place, hit) <= delta * delta + 0.00001f) {
            if (debugCommand && std::abs(nextPos.y - hit.y) >= 1) {
                LogMgr::LogAlertFormat("y轴位移过大：当前 {0}, Next {1}, Hit {2}", place, nextPos, hit);
            }
            Place(hit);
            return true;
        }
        if (debugCommand) {
            LogMgr::LogErrorFormat("{0} hit next pos fail: next {1}, hit {2}", actor->UID, nextPos, hit);
        }
        if (doubleCheck) return false;
    } else {
        if (doubleCheck) return false;
        // On a slope the next height may be far from the ground.
        const engine::Vec3 level{nextPos.x, place.y, nextPos.z};
        // Passing true keeps this to one retry, and a failed retry leaves the position alone.
        const bool found = StayOnMesh(level, delta, true);
        if (debugCommand && found) {
            LogMgr::LogAlertFormat(
                "nextPos无法在NavMesh范围内找到有效点，将nextPos {0} 修正为 {1}, 能够找到NavMesh上的点",
                nextPos, level);
        } else if (debugCommand) {
            LogMgr::LogAlertFormat(
                "nextPos无法在NavMesh范围内找到有效点，将nextPos {0} 修正为 {1}, "
                "但是仍然无法找到可以行走的点，维持原始位置",
                nextPos, level);
        }
        // The retry has already placed the actor, so nothing more is to be moved.
        if (found) return true;
    }
    Place(nextPos);
    return false;
}

// --- Auras

void ActorProxy::AddAuraTimeline(const STimelineTrack* track) {
    if (!track) return;
    for (const auto& item : track->timelineItems) {
        if (const auto* ghost = dynamic_cast<const SOnGhostEvent*>(item.get())) {
            // One flag covers all ghost events, so a second one doesn't switch the shape on again
            // while it is on.
            if (!std::exchange(auraGhostFlg, true)) {
                SwitchGhostShape(true, ghost->cycle, ghost->shapeLife, ghost->material);
            }
        } else if (dynamic_cast<const SOnMotionBlurEvent*>(item.get()) && dynamic_cast<MainRole*>(actor)) {
            // The camera is shared by the whole scene, so the auras of other actors must not blur
            // it.
            CameraManager::Instance()->SwitchMotionBlur(true);
        }
    }
}

void ActorProxy::DeleteAuraTimeline(const STimelineTrack* track) {
    if (!track) return;
    for (const auto& item : track->timelineItems) {
        if (const auto* ghost = dynamic_cast<const SOnGhostEvent*>(item.get())) {
            // Switches off just what AddAuraTimeline switched on; without the flag set, the event
            // is passed over.
            if (std::exchange(auraGhostFlg, false)) {
                SwitchGhostShape(false, ghost->cycle, ghost->shapeLife, ghost->material);
            }
        } else if (dynamic_cast<const SOnMotionBlurEvent*>(item.get()) && dynamic_cast<MainRole*>(actor)) {
            CameraManager::Instance()->SwitchMotionBlur(false);
        }
    }
}

void ActorProxy::SwitchGhostShape(bool on, float cycle, float shapeLife,
                                  const std::shared_ptr<engine::Material>& material) {
    if (actor) actor->SwitchGhostShape(on, cycle, shapeLife, material);
}

// --- Sockets

engine::Transform* ActorProxy::FindSocket(std::string_view name) {
    // Null if the actor, its appearance component or the socket is missing. The two methods below
    // turn that into the object's own transform.
    return actor && actor->AppXXCom() ? actor->AppXXCom()->FindSocket(name) : nullptr;
}

engine::Transform* ActorProxy::FindSocketTransform(BindingSocket socket) {
    const std::string_view bone = BoneOf(socket);
    return bone.empty() ? GetTransform() : FindCustomSocketTransform(bone);
}

engine::Transform* ActorProxy::FindCustomSocketTransform(std::string_view boneName) {
    engine::Transform* socket = FindSocket(boneName);
    return socket ? socket : GetTransform();
}

engine::Transform* ActorProxy::FindWeaponTransform(std::string_view boneName) {
    // Searches the node of the right hand alone, so a bone of the same name elsewhere on the body
    // isn't taken.
    engine::Transform* socket = actor && actor->AppXXCom() ? actor->AppXXCom()->FindNodeSocket(
                                                                 AppearanceIdentity::guadian_R_hand, boneName)
                                                           : nullptr;
    return socket ? socket : GetTransform();
}

void ActorProxy::CreateEventCollider() {
    // Repeated calls keep the first collider.
    if (eventCollider) return;
    engine::SceneObject* object = engine::SceneObject::Create("eventColliderCom");
    object->SetParent(Owner(), false);
    object->SetLayer(GameConst::Layers::Creature);
    auto* sphere = object->AddComponent<engine::SphereCollider>();
    sphere->SetShape({0, 0.1f, 0}, 0.5f);
    // A trigger reports what it overlaps without pushing it away.
    sphere->SetTrigger(true);
    eventCollider = object;
}
