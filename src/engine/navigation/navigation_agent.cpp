/*
 * Steers agents over the navigation mesh. Once a frame NavigationCrowd::Update finds where all of
 * them stand and sorts them along x; then each in turn gets its path if one is due, plans a pace
 * and a desired velocity, steps along the path or around others, and moves and turns its object.
 * FollowObject renews the remembered place when the object or the set of open meshes has changed,
 * and must come before the layer is used. All agents share one list, one avoidance query and one
 * budget of paths a frame.
 */
#include "engine/navigation/navigation_agent.h"

#include <DetourObstacleAvoidance.h>
#include <algorithm>
#include <cmath>
#include <glm/gtc/type_ptr.hpp>

#include "engine/scene/scene_object.h"

namespace engine {

namespace {

constexpr float closeBy = 1.5f;         // how far from the mesh an object may stand and still walk on it
constexpr float sameSpot = 0.001f;      // an object that didn't move
constexpr float avoidedWithin = 3;      // metres
constexpr float otherFloor = 2;         // metres above or below
constexpr float blockedForLong = 0.5f;  // seconds
constexpr int avoidedAtOnce = 6;
// Spreads the cost of many agents setting out at once: those beyond this number stay pending, and
// Update takes them up in later frames.
constexpr int pathsInOneFrame = 16;

struct Crowd {
    std::vector<NavigationAgent*> agents;  // from left to right, as of the last step
    dtObstacleAvoidanceQuery avoidance;
    int pathsLeft = pathsInOneFrame;

    // Room for six circles and one segment. Only circles are added, and the query ignores those
    // beyond its room.
    Crowd() { avoidance.init(avoidedAtOnce, 1); }
};

Crowd& GetCrowd() {
    static auto* crowd = new Crowd;
    return *crowd;
}

Vec3 Flat(const Vec3& vector) {
    return {vector.x, 0, vector.z};
}

}  // namespace

void NavigationAgent::Describe(TypeBuilder<NavigationAgent>& type) {
    type.Fields<&NavigationAgent::agentType_, &NavigationAgent::areaMask, &NavigationAgent::speed,
                &NavigationAgent::acceleration, &NavigationAgent::angularSpeed, &NavigationAgent::radius,
                &NavigationAgent::stoppingDistance, &NavigationAgent::autoBraking,
                &NavigationAgent::avoidance, &NavigationAgent::autoRepath,
                &NavigationAgent::updateRotation>();
}

// The type is stored by name, because its number depends on the order in which names were first
// heard of. The number is worked out anew after loading.
void NavigationAgent::FieldsLoaded() {
    SetAgentType(agentType_);
}

void NavigationAgent::SetAgentType(std::string_view name) {
    SetAgentTypeId(Navigation::AddAgentType(name));
}

void NavigationAgent::SetAgentTypeId(int id) {
    agentTypeId_ = id;
    agentType_ = Navigation::AgentTypeName(id);
    // The count of openings starts at 1, so 0 makes the next FollowObject search again, now among
    // the meshes of the new type.
    openedAt_ = 0;
}

void NavigationAgent::Enabled() {
    GetCrowd().agents.push_back(this);
    openedAt_ = 0;
}

void NavigationAgent::Disabled() {
    // The list holds plain pointers, so an agent must leave it before it goes away. Erasing keeps
    // the order of the others.
    std::erase(GetCrowd().agents, this);
    ResetPath();
    velocity_ = desired_ = zero3;
    pace_ = 0;
}

// --- Where it stands

bool NavigationAgent::FollowObject() const {
    const Vec3 at = GetTransform()->Position();
    // The search is skipped while nothing has changed. The object is compared with where it was at
    // the last search or step, so slow drift adds up: at 0.4 mm a frame the third frame passes the
    // limit of 1 mm.
    if (openedAt_ != Navigation::Openings() || Distance(at, objectAt_) > sameSpot) {
        openedAt_ = Navigation::Openings();
        objectAt_ = at;
        place_ = Navigation::FindPlace(at, closeBy, areaMask, agentTypeId_);
    }
    return place_.layer;
}

void NavigationAgent::PutObject() {
    // Remembered together with the move, or FollowObject would take the agent's own step for one
    // from outside and search again.
    objectAt_ = place_.spot.position;
    GetTransform()->SetPosition(objectAt_);
}

void NavigationAgent::Move(const Vec3& offset) {
    if (!IsActiveAndEnabled() || !FollowObject()) return;
    place_.spot = place_.layer->Slide(place_.spot, place_.spot.position + offset, areaMask);
    PutObject();
}

Vec3 NavigationAgent::Foresee(const Vec3& velocity, float seconds) const {
    Vec3 way = velocity * seconds;
    // Past its goal it might be led aside, along an edge that it never reaches.
    const float length = Length(way), left = RemainingDistance();
    // The length is greater than what is left, and so above zero, when it divides. With 4 m of way
    // and 1 m of path left, the way shrinks to a quarter.
    if (HasPath() && !stopped_ && length > left) way *= left / length;
    if (!FollowObject()) return GetTransform()->Position() + way;
    // Hides the constant of the same name above, which is the 1.5 m for finding the mesh.
    constexpr float closeBy = 0.5f;  // metres
    NavigationSpot spot = place_.spot;
    const Vec3 edge = place_.layer->Raycast(spot, spot.position + way, areaMask).position;
    if (Distance(edge, spot.position) > closeBy) return edge;
    // With an edge this near, or a short way, it slides along in small steps: 3.2 m take 7 steps.
    // At least one step keeps a way of zero length from dividing by zero, and the limit of 100
    // bounds the work. Only a local spot moves, not the agent.
    const float steps = std::ceil(std::clamp(glm::length(way) / closeBy, 1.0f, 100.0f));
    for (int i = 0; i < static_cast<int>(steps); ++i)
        spot = place_.layer->Slide(spot, spot.position + way / steps, areaMask);
    return spot.position;
}

bool NavigationAgent::Warp(const Vec3& position) {
    // Searched before anything is changed, so a warp that fails leaves path and place as they
    // were. The search reaches further than the one in FollowObject.
    const NavigationPlace place = Navigation::FindPlace(position, Navigation::reach, areaMask, agentTypeId_);
    if (!place.layer) return false;
    ResetPath();
    place_ = place;
    openedAt_ = Navigation::Openings();
    PutObject();
    return true;
}

// --- Its path

bool NavigationAgent::SetDestination(const Vec3& destination) {
    if (!IsActiveAndEnabled()) return false;
    destination_ = destination;
    if (!FollowObject()) {
        ResetPath();
        path_.status = PathStatus::Invalid;
        return false;
    }
    // Set before the budget is checked, so that Update finds the path later if none is left now.
    // Until then the corners of an earlier path stay in use. True as a result only says that the
    // agent is on a mesh, not that the destination can be reached.
    pathPending_ = true;
    path_.status = PathStatus::Complete;
    if (GetCrowd().pathsLeft > 0) FindOwnPath();
    return true;
}

void NavigationAgent::FindOwnPath() {
    // Callers check that the budget isn't used up.
    --GetCrowd().pathsLeft;
    pathPending_ = false;
    blockedSeconds_ = 0;
    CalculatePath(destination_, path_);
    // Corner 0 is where the agent stands, so it heads for corner 1. With one corner or none this
    // equals the size, and HasPath is false.
    next_ = std::min<size_t>(1, path_.corners.size());
}

PathStatus NavigationAgent::CalculatePath(const Vec3& destination, NavigationPath& path) const {
    path.corners.clear();
    path.status = PathStatus::Invalid;
    if (!FollowObject()) return path.status;
    return Navigation::FindPath(place_.spot.position, destination, path, areaMask, agentTypeId_);
}

// Leaves the status Complete, so callers that report a failure must set Invalid after this call,
// not before.
void NavigationAgent::ResetPath() {
    path_.corners.clear();
    path_.status = PathStatus::Complete;
    next_ = 0;
    pathPending_ = false;
}

void NavigationAgent::SetStopped(bool stopped) {
    stopped_ = stopped;
}

float NavigationAgent::RemainingDistance() const {
    if (path_.corners.empty()) return 0;
    Vec3 at = place_.spot.position;
    float distance = 0;
    // After arrival the next corner is past the end. The last one is used then, which gives the
    // distance that still separates the agent from the end. On the way, 3 m to the next corner and
    // 4 m from there to the last give 7.
    for (size_t i = std::min(next_, path_.corners.size() - 1); i < path_.corners.size(); ++i) {
        distance += Distance(at, path_.corners[i]);
        at = path_.corners[i];
    }
    return distance;
}

void NavigationAgent::LoseGround() {
    // An agent with nowhere to go keeps its status, and one that has lost its path is not reset
    // again each frame.
    if (!HasPath() && !pathPending_) return;
    ResetPath();
    path_.status = PathStatus::Invalid;
    velocity_ = desired_ = zero3;
    pace_ = 0;
}

// --- Its steps

void NavigationAgent::Plan(float seconds) {
    desired_ = zero3;
    float wanted = 0;
    if (HasPath() && !stopped_) {
        wanted = speed;
        if (autoBraking || stoppingDistance > 0) {
            const float left = RemainingDistance() - stoppingDistance;
            if (left <= 0) return Arrive();
            // The highest speed from which it can still stop in the distance left. At an
            // acceleration of 8 and 0.25 m left that is the root of 4, so 2 m/s; from 3.5 m/s
            // braking begins about 0.77 m before the end. What is left is above zero here, thanks
            // to the return before.
            if (autoBraking) wanted = std::min(wanted, std::sqrt(2 * acceleration * left));
        }
        desired_ = Normalized(Flat(path_.corners[next_] - place_.spot.position)) * wanted;
    }
    const float change = acceleration * seconds;
    // The pace nears the wanted speed by a limited amount: at an acceleration of 8 and 0.02 s by
    // at most 0.16 m/s. The desired velocity has the full wanted speed at once.
    pace_ = std::clamp(wanted, pace_ - change, pace_ + change);
}

void NavigationAgent::Arrive() {
    // Makes HasPath false but keeps the corners, so RemainingDistance can still measure what
    // stoppingDistance left over.
    next_ = path_.corners.size();
    pace_ = 0;
    velocity_ = zero3;
}

// Along the corners, exactly; one step may pass several.
void NavigationAgent::FollowPath(float seconds) {
    const Vec3 from = place_.spot.position;
    float left = pace_ * seconds;
    while (left > 0 && HasPath()) {
        const Vec3& corner = path_.corners[next_];
        const Vec3 way = Flat(corner - place_.spot.position);
        const float distance = Length(way);
        const bool reaches = distance <= left;
        // When the corner is out of reach, its distance is greater than what is left and therefore
        // not zero.
        const Vec3 to = reaches ? corner : place_.spot.position + way * (left / distance);
        place_.spot = place_.layer->Slide(place_.spot, to, areaMask);
        // Slide stops at edges. With 0.1 m left, ending more than 0.05 m beside the target counts
        // as blocked. Only the horizontal distance is compared, as the height follows the mesh.
        if (HorizontalDistance(place_.spot.position, to) > left / 2) {  // something is in the way
            blockedSeconds_ += seconds;
            break;
        }
        blockedSeconds_ = 0;
        // If the corner wasn't reached, this turns negative and ends the loop.
        left -= distance;
        if (reaches && ++next_ == path_.corners.size()) {
            // Sliding can end slightly off, so the end is taken over exactly.
            place_.spot.position = corner;
            pace_ = 0;
        }
    }
    // Taken from the way really made, not from the pace, so an agent held up at an edge reports
    // what others can see of it.
    velocity_ = (place_.spot.position - from) / seconds;
}

void NavigationAgent::WalkAround(const Vec3& velocity, float seconds) {
    const Vec3 from = place_.spot.position;
    place_.spot = place_.layer->Slide(place_.spot, from + velocity * seconds, areaMask);
    velocity_ = (place_.spot.position - from) / seconds;
    const Vec3 ahead = Normalized(desired_);
    // Sidestepping is no progress: less than a quarter of the pace in the desired direction counts
    // as blocked. At a pace of 4 that is under 1 m/s.
    blockedSeconds_ = glm::dot(velocity_, ahead) < pace_ / 4 ? blockedSeconds_ + seconds : 0;
    // With others around a corner nobody needs to step right on it.
    const float distance = HorizontalDistance(path_.corners[next_], place_.spot.position);
    if (distance > std::max(radius, pace_ * seconds)) return;
    if (next_ + 1 == path_.corners.size()) {
        // The last corner has to be met exactly, so FollowPath takes over once a single step is
        // enough to get there.
        if (distance <= pace_ * seconds) FollowPath(seconds);
    } else if (!place_.layer->Raycast(place_.spot, path_.corners[next_ + 1], areaMask).blocked) {
        // A corner passed at a distance is done with only when the next one is in a straight line
        // from here; otherwise the short cut would run into an edge.
        ++next_;
    }
}

void NavigationAgent::Turn(float seconds) {
    const Vec3 way = Flat(velocity_);
    // A very small velocity has no usable direction, so the object keeps the one it has.
    if (!updateRotation || Length(way) < 0.01f) return;
    Transform* transform = GetTransform();
    const Quat from = transform->Rotation(), to = LookRotation(way);
    const float angle = Angle(from, to);
    // The share of the turn that fits into this frame: 360 degrees a second over 0.02 s are 7.2
    // degrees, or 0.08 of a turn by 90.
    if (angle > 0.01f) transform->SetRotation(Slerp(from, to, angularSpeed * seconds / angle));
}

// --- All of them

namespace {

// Tells the query who else is near. The list is sorted along x, so those within reach stand beside it.
bool AddNeighbours(dtObstacleAvoidanceQuery& query, const std::vector<NavigationAgent*>& agents, size_t at,
                   const std::vector<Vec3>& places) {
    // The query is shared, so the circles of the agent before must go first.
    query.reset();
    const Vec3& own = places[at];
    const auto add = [&](size_t other) {
        Vec3 place = places[other];
        const Vec3 way = place - own;
        // The sorted list only limits the distance along x; this checks the real one and leaves
        // out agents on another floor.
        if (std::abs(way.y) > otherFloor || Length(Flat(way)) > avoidedWithin) return;
        // The query divides by the distance, and each must have the other one on another side.
        constexpr float least = 0.001f;
        // With agents 3 and 4 on the same spot, 3 sees 4 slightly to the right and 4 sees 3
        // slightly to the left, so they part.
        if (Length(Flat(way)) < least) place.x += other < at ? -least : least;
        const NavigationAgent& agent = *agents[other];
        query.addCircle(glm::value_ptr(place), agent.radius, glm::value_ptr(agent.Velocity()),
                        glm::value_ptr(agent.DesiredVelocity()));
    };
    for (size_t i = at; i-- > 0 && own.x - places[i].x < avoidedWithin;) add(i);
    for (size_t i = at + 1; i < agents.size() && places[i].x - own.x < avoidedWithin; ++i) add(i);
    return query.getObstacleCircleCount() > 0;
}

// Nearly sorted already, as of the last step.
void SortAlongX(std::vector<NavigationAgent*>& agents, std::vector<Vec3>& places) {
    for (size_t i = 1; i < agents.size(); ++i) {
        NavigationAgent* agent = agents[i];
        const Vec3 place = places[i];
        size_t to = i;
        for (; to > 0 && places[to - 1].x > place.x; --to) {
            places[to] = places[to - 1];
            agents[to] = agents[to - 1];
        }
        places[to] = place;
        agents[to] = agent;
    }
}

// The query looks 2 seconds ahead. Avoiding an early collision and keeping to the desired velocity
// weigh more than holding the current velocity or a side.
constexpr dtObstacleAvoidanceParams avoiding{.velBias = 0.4f,
                                             .weightDesVel = 2,
                                             .weightCurVel = 0.75f,
                                             .weightSide = 0.75f,
                                             .weightToi = 2.5f,
                                             .horizTime = 2,
                                             .gridSize = 33,
                                             .adaptiveDivs = 5,
                                             .adaptiveRings = 2,
                                             .adaptiveDepth = 1};

}  // namespace

void NavigationCrowd::Update(float seconds) {
    Crowd& crowd = GetCrowd();
    // Renewed even when no time passes, so that SetDestination can still find paths while the game
    // stands still.
    crowd.pathsLeft = pathsInOneFrame;
    // Steps divide by the time, so zero must not get through. Written this way it also turns away
    // NaN.
    if (!(seconds > 0)) return;
    std::vector<NavigationAgent*>& agents = crowd.agents;
    static std::vector<Vec3> places;
    places.resize(agents.size());
    for (size_t i = 0; i < agents.size(); ++i) {
        const NavigationAgent& agent = *agents[i];
        agent.FollowObject();
        // Agents beside the mesh get a place too, because others still walk around them. The
        // places are those at the start of the step and stay so while agents move one by one,
        // which keeps the sorting valid.
        places[i] = agent.place_.layer ? agent.place_.spot.position : agent.objectAt_;
    }
    SortAlongX(agents, places);
    for (size_t i = 0; i < agents.size(); ++i) {
        NavigationAgent& agent = *agents[i];
        if (!agent.place_.layer) {
            agent.LoseGround();
            continue;
        }
        const bool isLost = agent.autoRepath && agent.blockedSeconds_ > blockedForLong;
        if ((agent.pathPending_ || isLost) && crowd.pathsLeft > 0) agent.FindOwnPath();
        agent.Plan(seconds);
        // Without a path, or when stopped, it halts at once instead of letting the pace run down.
        if (agent.pace_ <= 0 || !agent.HasPath() || agent.stopped_) {
            agent.velocity_ = zero3;
            agent.pace_ = 0;
            continue;
        }
        Vec3 velocity = agent.desired_;
        if (agent.avoidance && AddNeighbours(crowd.avoidance, agents, i, places)) {
            // The pace is the greatest speed that the query may choose, so avoiding others never
            // makes an agent faster than its acceleration allows.
            crowd.avoidance.sampleVelocityAdaptive(
                glm::value_ptr(places[i]), agent.radius, agent.pace_, glm::value_ptr(agent.velocity_),
                glm::value_ptr(agent.desired_), glm::value_ptr(velocity), &avoiding);
        }
        // If nobody made it change its course, it follows the corners exactly, which also lets one
        // step pass several.
        if (SameVector(velocity, agent.desired_)) {
            agent.FollowPath(seconds);
        } else {
            agent.WalkAround(velocity, seconds);
        }
        agent.PutObject();
        agent.Turn(seconds);
    }
}

}  // namespace engine
