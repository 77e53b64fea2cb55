/*
 * Simulates particles and draws them as quads or meshes. UpdateAll steps the enabled systems; in
 * each, Simulate moves the living, removes the dead, lets new ones be born and finds the bounds,
 * and Collect later draws what is there. Each value of a particle has its own array, packed in
 * fours, and index i means the same particle in all of them; those below count_ are alive. Play
 * only marks the system as unprepared, and the next step calls MakeRoom, which builds the tables
 * and arrays that the rest relies on.
 */
#include "engine/particles/particle_system.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>

#include "engine/base/random.h"
#include "engine/scene/scene_object.h"

namespace engine {

namespace {

constexpr float earthGravity = 9.81f;
constexpr uint32_t white = 0xffffffff;
constexpr int mostRoom = 100000;

std::vector<ParticleSystem*>& LiveSystems() {
    // Never destroyed, so systems that go at the very end of the program still find it.
    static auto* live = new std::vector<ParticleSystem*>;
    return *live;
}

uint32_t Multiply(uint32_t a, uint32_t b) {
    // A shortcut with the same result, since white is 255 in each channel.
    if (a == white) return b;
    uint32_t product = 0;
    for (int shift = 0; shift < 32; shift += 8) {
        // Each channel is a share of 255, rounded by the added 127: 100 times 130 gives 13127 /
        // 255 = 51.
        product |= ((a >> shift & 0xff) * (b >> shift & 0xff) + 127) / 255 << shift;
    }
    return product;
}

// Along which the pictures lie.
std::pair<Vec3, Vec3> RightAndUp(ParticleSystem::RenderMode mode, const DrawView& view) {
    switch (mode) {
        case ParticleSystem::RenderMode::HorizontalBillboard:
            return {right3, forward3};
        case ParticleSystem::RenderMode::VerticalBillboard:
            // The view's right without its slope, so that the pictures stand upright when the
            // camera looks down.
            return {Normalized(Vec3(view.right.x, 0, view.right.z)), up3};
        default:
            return {view.right, view.up};
    }
}

// `right` and `up` are half the width and height, as the corners lie on both sides of the middle.
// They go round from the low corner of the tile.
template <class Lanes>
void WriteQuad(QuadVertex* corners, const Lanes& middle, const Lanes& right, const Lanes& up,
               const Rect& tile, uint32_t color) {
    // The fourth lane lands on the colour, which follows.
    const auto write = [color](QuadVertex& vertex, const Lanes& place, float u, float v) {
        static_assert(offsetof(QuadVertex, color) == 12 && sizeof(QuadVertex) >= sizeof(Lanes));
        std::memcpy(static_cast<void*>(&vertex), &place, sizeof place);
        vertex.color = color;
        vertex.uv = {u, v};
    };
    write(corners[0], middle - right - up, tile.x, tile.y);
    write(corners[1], middle + right - up, tile.Right(), tile.y);
    write(corners[2], middle + right + up, tile.Right(), tile.Top());
    write(corners[3], middle - right + up, tile.x, tile.Top());
}

}  // namespace

const Material* DefaultParticleMaterial() {
    // Made at the first call and kept; callers get a pointer that they do not own.
    static const auto material = std::make_shared<Material>(Shader::Find("Particle"));
    return material.get();
}

// What MakeRoom derives from the fields. Changing such a field later has no effect here until a
// Play that really starts the system.
struct ParticleSystem::Tables {
    ParticleTable size, drag, spin, velocity[3];
    std::array<uint32_t, ParticleTable::last + 1> colors;
    std::vector<Rect> tiles;
    // isRotated is initialised from turns, so it must stay declared after it.
    bool moves, slows, turns, isRotated;  // what can be left out otherwise
    float largest = 0;                    // start size so far

    Tables(const ParticleSystem& system, std::vector<Rect> room)
        : size(system.sizeOverLife),
          drag(system.drag),
          spin(system.rotationSpeed),
          velocity{ParticleTable(system.velocityX), ParticleTable(system.velocityY),
                   ParticleTable(system.velocityZ)},
          tiles(std::move(room)),
          moves(!system.velocityX.IsZero() || !system.velocityY.IsZero() || !system.velocityZ.IsZero()),
          slows(!system.drag.IsZero()),
          turns(!system.rotationSpeed.IsZero()),
          isRotated(turns || !system.startRotation.IsZero()) {
        // Divided by the last index, so the final entry is the colour at the very end of life.
        for (size_t i = 0; i < colors.size(); ++i) {
            colors[i] = PackColor(system.colorOverLife.Evaluate(static_cast<float>(i) / ParticleTable::last));
        }
        // At least 1, because both are divided by below.
        const int columns = std::clamp(system.tilesX, 1, 64), rows = std::clamp(system.tilesY, 1, 64);
        tiles.clear();
        const Vec2 tile(1.0f / static_cast<float>(columns), 1.0f / static_cast<float>(rows));
        // Begins with the top row, as v grows upwards: 2 by 2 tiles start at (0, 0.5), (0.5, 0.5),
        // (0, 0) and (0.5, 0).
        for (int row = rows - 1; row >= 0; --row) {
            for (int column = 0; column < columns; ++column) {
                tiles.push_back(
                    {static_cast<float>(column) * tile.x, static_cast<float>(row) * tile.y, tile.x, tile.y});
            }
        }
    }
};

ParticleSystem::ParticleSystem() {
    castsShadows = receivesShadows = false;
}

// Defined here because destroying tables_ needs the whole type Tables.
ParticleSystem::~ParticleSystem() = default;

// --- Playing

template <class F>
void ParticleSystem::ForChildren(bool withChildren, F&& call) const {
    // The calls made through this pass false on, so that a child does not start a walk of its own.
    if (!withChildren) return;
    Owner()->ForEachComponent<ParticleSystem>([&](ParticleSystem* system) {
        if (system != this) call(*system);
    });
}

void ParticleSystem::Play(bool withChildren) {
    ForChildren(withChildren, [](ParticleSystem& system) { system.Play(false); });
    // Comes after the children, which are therefore started even when this system already plays or
    // is not active.
    if (playing_ || !IsActiveAndEnabled()) return;
    playing_ = true;
    time_ = 0;
    toEmit_ = 0;
    // Whatever way the object went while not playing must not give birth to particles.
    lastPosition_ = GetTransform()->Position();
    isPrepared_ = false;  // whoever has just added it sets its fields after this
}

void ParticleSystem::Stop(bool withChildren) {
    ForChildren(withChildren, [](ParticleSystem& system) { system.Stop(false); });
    // Those alive stay, and Simulate carries on with them until the last is over.
    playing_ = false;
}

void ParticleSystem::Clear(bool withChildren) {
    ForChildren(withChildren, [](ParticleSystem& system) { system.Clear(false); });
    // The arrays keep their room, and a playing system goes on to emit.
    count_ = 0;
}

bool ParticleSystem::IsAlive(bool withChildren) const {
    // A system still waiting for its start delay is alive, though it has no particles.
    bool alive = playing_ || count_ > 0;
    ForChildren(withChildren, [&](const ParticleSystem& system) { alive |= system.IsAlive(false); });
    return alive;
}

void ParticleSystem::Enabled() {
    Renderer::Enabled();
    LiveSystems().push_back(this);
    if (playOnEnable) Play(false);
}

void ParticleSystem::Disabled() {
    Renderer::Disabled();
    // UpdateAll follows these pointers unchecked, so none may stay behind.
    std::erase(LiveSystems(), this);
    playing_ = false;
    count_ = 0;
}

void ParticleSystem::GetParticles(std::vector<Particle>& particles) const {
    particles.resize(count_);
    for (size_t i = 0; i < count_; ++i) {
        // The inverse is what is stored: 0.5 with an age of 0.5 is a life of 2 seconds with 1.5
        // left. Places are given in the simulation's space, not turned into the world's.
        const float life = 1 / At(InverseLife, i);
        particles[i] = {{At(X, i), At(Y, i), At(Z, i)}, life - At(Age, i), life};
    }
}

// --- Being born

void ParticleSystem::MakeRoom() {
    isPrepared_ = true;
    if (tables_) {  // an effect that plays again asks for no memory
        *tables_ = Tables(*this, std::move(tables_->tiles));
    } else {
        tables_ = std::make_unique<Tables>(*this, std::vector<Rect>());
    }
    const auto room = static_cast<size_t>(std::clamp(maxParticles, 0, mostRoom));
    // Rounded up to whole fours: room for 10 particles takes 3 of them.
    for (std::vector<Lanes>& value : values_) value.resize((room + 3) / 4);
    // The size of this array is the limit that Emit goes by.
    colors_.resize(room);
    // Filled only on demand, so whoever reads it has to compare with its size: the option may be
    // switched on later.
    if (startSize3D) sizes_.resize(room);
    if (startRotation3D) turns_.resize(room);
    count_ = std::min(count_, room);
    // 1 stands for not seeded yet. The seed starts at 2 because NextChance could never leave 0.
    if (random_ == 1) random_ = static_cast<uint32_t>(Random::Get().Range(2, INT32_MAX));
}

float ParticleSystem::NextChance() {
    // An xorshift generator: each result is the state for the next, so every call changes what
    // follows.
    random_ ^= random_ << 13;
    random_ ^= random_ >> 17;
    random_ ^= random_ << 5;
    // Keeps 24 bits, as many as a float holds exactly, so the result runs from 0 to just below 1
    // and never rounds up to it.
    return static_cast<float>(random_ >> 8) * 0x1p-24f;
}

// Content and scripts may give times that are none.
static double Seconds(float given, double least) {
    constexpr double most = 1e6;
    // What is no number fails the comparison and gives the least: with 0.01 as least, both that
    // and -3 become 0.01.
    return given > least ? std::min<double>(given, most) : least;
}

// Adds up the births that the rates and bursts give for this step, then hands the number to the
// other Emit.
void ParticleSystem::Emit(float seconds) {
    const double delay = Seconds(startDelay, 0), before = time_ - delay;
    time_ += seconds;
    const double now = time_ - delay;
    const Vec3 position = GetTransform()->Position();
    const float way = Distance(position, lastPosition_);
    lastPosition_ = position;
    // Comes after the position is noted, so the way made during the delay does not count later.
    if (now < 0) return;
    const double length = Seconds(duration, 0.01);
    // The step as a stretch of the loop: with a duration of 5, a looping step from 12.4 to 12.5
    // becomes 2.4 to 2.5. `to` may lie past the duration.
    const double from = looping ? std::fmod(std::max(before, 0.0), length) : std::max(before, 0.0);
    const double to = from + (now - std::max(before, 0.0));
    // The step that passes the end still emits; the one after it stops the system.
    if (!looping && from >= length) {
        playing_ = false;
        return;
    }
    const auto share = static_cast<float>(from / length);
    // One rate counts per second, the other per metre that the object has moved.
    toEmit_ += std::max(rateOverTime.Evaluate(share, NextChance()), 0.0f) * seconds +
               std::max(rateOverDistance.Evaluate(share, NextChance()), 0.0f) * way;
    toEmit_ =
        toEmit_ > 0 ? std::min(toEmit_, static_cast<float>(mostRoom)) : 0;  // also for what is no number
    int born = static_cast<int>(toEmit_);
    // The fraction waits for the next step: 30 per second at 1/60 s add 0.5 each time, so every
    // second step gives one.
    toEmit_ -= static_cast<float>(born);
    for (const ParticleBurst& burst : bursts) {
        // The least interval keeps the division below from zero and the number of repeats in
        // bounds.
        const double interval = Seconds(burst.repeatInterval, 0.01), time = Seconds(burst.time, 0);
        // Those at the begin come with the first step; one step may pass the end of the loop.
        for (const double begin : {time, time + length}) {
            // With a duration of 5 and a burst at 0, a looping step from 4.95 to 5.05 finds the
            // next loop's burst at 5.
            if (begin >= to || (begin > time && !looping)) continue;
            // The first repeat not before this step: from 1.2, with a burst at 0 and an interval
            // of 0.5, ceil(2.4) = 3 gives the one at 1.5. Starts count and ends do not, so
            // neighbouring steps do not fire the same one twice.
            const int first = begin >= from ? 0 : static_cast<int>(std::ceil((from - begin) / interval));
            // Repeats end with the loop that they began in.
            const double end = std::min(to, begin - time + length);
            for (int cycle = first;
                 (burst.cycleCount == 0 || cycle < burst.cycleCount) && begin + cycle * interval < end;
                 ++cycle) {
                const float count = Lerp(static_cast<float>(burst.minCount),
                                         static_cast<float>(burst.maxCount), NextChance());
                born = static_cast<int>(std::clamp<long>(born + std::lround(count), 0, mostRoom));
            }
        }
    }
    Emit(born);
}

// Chooses a place and a direction of length 1 in the emitter's own space, where the cone opens
// along forward3. The caller turns them into the world when needed.
void ParticleSystem::Place(Vec3& position, Vec3& direction) {
    const float turn = NextChance() * 2 * pi;
    const Vec3 around(std::cos(turn), std::sin(turn), 0);
    switch (shape) {
        case EmitterShape::Sphere:
        case EmitterShape::Hemisphere: {
            float height = NextChance() * 2 - 1;
            if (shape == EmitterShape::Hemisphere) height = std::abs(height);
            // An even choice of height spreads directions evenly over a sphere, without crowding
            // at the poles.
            direction = around * std::sqrt(1 - height * height) + forward3 * height;
            // The cube root fills the volume evenly: half the radius holds an eighth of it, and a
            // chance of 0.125 gives just that half.
            position = direction * (fromSurface ? shapeRadius : shapeRadius * std::cbrt(NextChance()));
            break;
        }
        case EmitterShape::Cone:
        case EmitterShape::Circle: {
            // For a disc it is the square root: a chance of 0.25 gives half the radius, which
            // holds a quarter of the area.
            const float out = fromSurface ? 1 : std::sqrt(NextChance());
            // A circle sends its particles straight outwards. In a cone the slope grows from none
            // in the middle to shapeAngle, in radians, at the rim.
            const float angle = shape == EmitterShape::Circle ? pi / 2 : shapeAngle * out;
            position = around * shapeRadius * out;
            direction = around * std::sin(angle) + forward3 * std::cos(angle);
            break;
        }
        case EmitterShape::Box:
            position = (Vec3(NextChance(), NextChance(), NextChance()) - 0.5f) * shapeSize;
            direction = forward3;
            break;
        default:
            position = zero3;
            direction = forward3;
    }
}

void ParticleSystem::Emit(int particles) {
    // Zero until MakeRoom has run, so nothing is born before then and tables_ is not touched while
    // it is null.
    const size_t room = colors_.size();
    // Births beyond the room are dropped, not kept for later.
    const auto end = std::min(count_ + static_cast<size_t>(std::max(particles, 0)), room);
    if (count_ == end) return;
    const double length = Seconds(duration, 0.01), now = std::max(time_ - Seconds(startDelay, 0), 0.0);
    const auto share = static_cast<float>(std::fmod(now, length) / length);
    const bool inWorld = simulationSpace == Space::World;
    const Matrix& toWorld = GetTransform()->LocalToWorld();
    const Quat rotation = inWorld ? GetTransform()->Rotation() : noRotation;
    const Color overTime = startColorOverTime.Evaluate(share);
    const auto choose = [&](const ParticleCurve& curve) { return curve.Evaluate(share, NextChance()); };
    for (size_t i = count_; i < end; ++i) {
        Vec3 position, direction;
        Place(position, direction);
        // In world space a particle takes the object's place at birth and no longer follows it.
        // The direction is only rotated, so the object's scale does not change speeds.
        if (inWorld) {
            position = Vec3(toWorld * Vec4(position, 1));
            direction = rotation * direction;
        }
        direction *= choose(startSpeed);
        const float life = choose(startLifetime), size = choose(startSize);
        // Keeps the inverse at 1000 or less, also for a life of zero or one that is no number.
        constexpr float shortest = 0.001f;
        // The order must be that of Value, as the loop below stores them by number.
        const float values[ValueCount] = {position.x,  position.y,
                                          position.z,  direction.x,
                                          direction.y, direction.z,
                                          0,           1 / (life > shortest ? life : shortest),
                                          size,        choose(startRotation),
                                          NextChance()};
        for (size_t value = 0; value < ValueCount; ++value) At(static_cast<Value>(value), i) = values[value];
        Vec3 sizes(size);
        if (startSize3D && i < sizes_.size()) {
            sizes_[i] = sizes = {size, choose(startSizeY), choose(startSizeZ)};
        }
        // The third angle is 0 here because it lives in Rotation.
        if (startRotation3D && i < turns_.size())
            turns_[i] = {choose(startRotationX), choose(startRotationY), 0};
        // Only ever grows while particles are added; FindBounds widens the box by it.
        tables_->largest =
            std::max({tables_->largest, std::abs(sizes.x), std::abs(sizes.y), std::abs(sizes.z)});
        // With equal colours no chance is drawn.
        const Color color = Lerp(startColorMin, startColor, startColorMin == startColor ? 1 : NextChance());
        colors_[i] = Multiply(PackColor(color), PackColor(overTime));
    }
    count_ = end;
}

// --- Living

void ParticleSystem::Move(float seconds) {
    // Whole fours, so lanes past count_ are moved along; a birth there overwrites them.
    const size_t fours = (count_ + 3) / 4;
    // The speed gained in this step; half of earth's gravity over 0.02 s adds about 0.098.
    const float fall = gravity * earthGravity * seconds;
    if (fall != 0) {
        // Down in the world, whichever way the system is turned.
        Vec3 down = -up3 * fall;
        // Local speeds are turned with the object later, so the world's down is turned back first.
        if (simulationSpace == Space::Local) down = glm::inverse(GetTransform()->Rotation()) * down;
        for (size_t i = 0; i < fours; ++i) {
            values_[SpeedX][i] += down.x;
            values_[SpeedY][i] += down.y;
            values_[SpeedZ][i] += down.z;
        }
    }
    const Tables& tables = *tables_;
    if (tables.moves || tables.slows || tables.turns) {
        for (size_t i = 0; i < count_; ++i) {
            // The chance drawn at birth stays the same for life, so a particle keeps its place
            // between the bounds of a curve.
            const float time = std::min(At(Age, i) * At(InverseLife, i), 1.0f), chance = At(Chance, i);
            if (tables.slows) {
                // A drag of 2 over 0.1 s leaves 0.8 of the speed. The lower limit makes a strong
                // drag stop a particle instead of turning it back.
                const float left = std::max(1 - tables.drag.At(time, chance) * seconds, 0.0f);
                for (const Value speed : {SpeedX, SpeedY, SpeedZ}) At(speed, i) *= left;
            }
            if (tables.turns) At(Rotation, i) += tables.spin.At(time, chance) * seconds;
            if (!tables.moves) continue;
            // Added to the place and not to the speed, so it does not pile up from step to step
            // and drag does not slow it.
            At(X, i) += tables.velocity[0].At(time, chance) * seconds;
            At(Y, i) += tables.velocity[1].At(time, chance) * seconds;
            At(Z, i) += tables.velocity[2].At(time, chance) * seconds;
        }
    }
    for (size_t i = 0; i < fours; ++i) {
        values_[X][i] += values_[SpeedX][i] * seconds;
        values_[Y][i] += values_[SpeedY][i] * seconds;
        values_[Z][i] += values_[SpeedZ][i] * seconds;
        values_[Age][i] += seconds;
    }
}

// The last one takes the place of one that is over.
void ParticleSystem::RemoveDead() {
    // Does not count up by itself, because the particle moved into a gap has to be tested as well.
    for (size_t i = 0; i < count_;) {
        if (i % 4 == 0) {
            // Tests four at once: a lane that is over has all its bits set, so both halves are
            // zero when none is. Leftovers past count_ can at worst cause the slower test below.
            const auto over = values_[Age][i / 4] * values_[InverseLife][i / 4] >= 1;
            const auto halves = std::bit_cast<std::array<uint64_t, 2>>(over);
            if ((halves[0] | halves[1]) == 0) {
                i += 4;
                continue;
            }
        }
        if (At(Age, i) * At(InverseLife, i) < 1) {
            ++i;
            continue;
        }
        const size_t last = --count_;
        // All arrays have to move together, or the particle would take on another's values.
        for (size_t value = 0; value < ValueCount; ++value) {
            At(static_cast<Value>(value), i) = At(static_cast<Value>(value), last);
        }
        colors_[i] = colors_[last];
        if (last < sizes_.size()) sizes_[i] = sizes_[last];
        if (last < turns_.size()) turns_[i] = turns_[last];
    }
}

void ParticleSystem::FindBounds() {
    // Without particles, an empty box at the place of the object.
    bounds_ = {simulationSpace == Space::World ? GetTransform()->Position() : zero3, zero3};
    if (count_ == 0) return;
    // Only full fours are compared by lanes, as the spare lanes of the last hold leftovers: of 10
    // particles, 8 go that way and the last two singly.
    const size_t whole = count_ / 4;
    Vec3 low, high;
    for (int axis = 0; axis < 3; ++axis) {
        const std::vector<Lanes>& places = values_[static_cast<size_t>(axis)];
        // Begins with the first particle, so the box does not reach to the origin without need.
        float least = At(static_cast<Value>(axis), 0), most = least;
        Lanes lows = Lanes{} + least, highs = lows;
        for (size_t i = 0; i < whole; ++i) {
            // The choice is made for each lane on its own.
            lows = places[i] < lows ? places[i] : lows;
            highs = places[i] > highs ? places[i] : highs;
        }
        for (int lane = 0; lane < 4; ++lane) {
            least = std::min(least, lows[lane]);
            most = std::max(most, highs[lane]);
        }
        for (size_t i = whole * 4; i < count_; ++i) {
            least = std::min(least, At(static_cast<Value>(axis), i));
            most = std::max(most, At(static_cast<Value>(axis), i));
        }
        low[axis] = least;
        high[axis] = most;
    }
    bounds_ = Bounds::FromCorners(low, high);
    // Looks at the growth over life in five places and never takes less than 1.
    float largest = 1;
    for (const float time : {0.0f, 0.25f, 0.5f, 0.75f, 1.0f})
        largest = std::max(largest, tables_->size.At(time, 1));
    // Widened by the full size and not by half, since a square turned on its corner reaches 0.71
    // of its size from the middle.
    bounds_.extents += Vec3(tables_->largest * largest);
}

void ParticleSystem::Simulate(float seconds) {
    seconds *= simulationSpeed;
    constexpr float longest = 1e6f;
    // Written so that a time that is no number is left out as well.
    if (!(seconds > 0 && seconds < longest) || (!playing_ && count_ == 0)) return;
    if (!isPrepared_) MakeRoom();
    // When the last particle dies in this step, the bounds still have to shrink.
    const bool hadAny = count_ > 0;
    Move(seconds);
    RemoveDead();
    // After the move, so that new ones are first seen where they were born, and after the removal,
    // which frees room for them.
    if (playing_) Emit(seconds);
    if (!hadAny && count_ == 0) return;
    FindBounds();
    BoundsChanged();
}

void ParticleSystem::UpdateAll(float seconds) {
    // Nothing that Simulate calls may enable or disable a system, since that changes the list
    // under the loop.
    for (ParticleSystem* system : LiveSystems()) system->Simulate(seconds);
}

// --- Being seen

Bounds ParticleSystem::WorldBounds() const {
    return simulationSpace == Space::World ? bounds_ : bounds_.Transformed(GetTransform()->LocalToWorld());
}

void ParticleSystem::Collect(DrawList& list) {
    if (count_ == 0) return;
    renderMode == RenderMode::Mesh ? DrawMeshes(list) : DrawQuads(list);
}

void ParticleSystem::DrawMeshes(DrawList& list) {
    if (!mesh) return;
    const bool inWorld = simulationSpace == Space::World;
    const size_t parts = mesh->Parts().size();
    // Both get their full size before the loop, because the entries point into meshPlaces_ and
    // growing it would move what they point to.
    meshEntries_.resize(count_ * parts);
    meshPlaces_.resize(count_);
    for (size_t i = 0; i < count_; ++i) {
        const float time = std::min(At(Age, i) * At(InverseLife, i), 1.0f);
        const Vec3 size = startSize3D && i < sizes_.size() ? sizes_[i] : Vec3(At(Size, i));
        const Vec3 turn = startRotation3D && i < turns_.size() ? turns_[i] : zero3;
        // Angles are kept in radians, while FromEuler is given degrees.
        const Matrix place = TransformMatrix({At(X, i), At(Y, i), At(Z, i)},
                                             FromEuler(Vec3(turn.x, turn.y, At(Rotation, i)) * (180 / pi)),
                                             size * tables_->size.At(time, At(Chance, i)));
        meshPlaces_[i] = inWorld ? place : GetTransform()->LocalToWorld() * place;
        for (size_t part = 0; part < parts; ++part) {
            // Laid out by particle, then by part: with 3 parts, part 1 of particle 2 is entry 7.
            DrawEntry& entry = meshEntries_[i * parts + part];
            Prepare(entry, part);
            // The matrix left by Prepare moves to sortedBy, and the particle's own takes its place
            // for drawing.
            entry.sortedBy = std::exchange(entry.toWorld, &meshPlaces_[i]);
            entry.shape = mesh->Shape(part);
            list.Add(entry);
        }
    }
}

void ParticleSystem::DrawQuads(DrawList& list) {
    Prepare(entry_, 0);
    // No matrix for drawing, because the corners are written in world space already.
    entry_.sortedBy = std::exchange(entry_.toWorld, nullptr);
    if (!entry_.material) entry_.material = DefaultParticleMaterial();
    const std::span<QuadVertex> corners = list.AddQuads(entry_, count_);
    const Tables& tables = *tables_;
    const DrawView& view = list.View();
    const bool inWorld = simulationSpace == Space::World, isStretched = renderMode == RenderMode::Stretch;
    const Matrix toWorld = inWorld ? Matrix(1) : GetTransform()->LocalToWorld();
    const Vec3 scale = inWorld ? one3 : GetTransform()->LossyScale();
    // One factor for both directions, from the largest axis, so uneven scales do not distort the
    // pictures. Halved because the corners lie on both sides of the middle.
    const float halfScale = std::max({std::abs(scale.x), std::abs(scale.y), std::abs(scale.z)}) / 2;
    const auto [viewRight, viewUp] = RightAndUp(renderMode, view);
    const auto lanes = [](const Vec3& vector) { return Lanes{vector.x, vector.y, vector.z, 0}; };
    const Lanes columns[4] = {lanes(toWorld[0]), lanes(toWorld[1]), lanes(toWorld[2]), lanes(toWorld[3])};
    const Lanes plainRight = lanes(viewRight), plainUp = lanes(viewUp);
    // Settled once for all particles, so the loop need not compare each index.
    const bool hasSizes = startSize3D && sizes_.size() >= count_;
    const auto tileCount = static_cast<float>(tables.tiles.size());
    QuadVertex* corner = corners.data();
    for (size_t i = 0; i < count_; ++i, corner += 4) {
        const float time = std::min(At(Age, i) * At(InverseLife, i), 1.0f);
        const float grown = tables.size.At(time, At(Chance, i)) * halfScale;
        Lanes right = plainRight, up = plainUp;
        if (isStretched) {
            // The fourth number is 0, so that the object's place does not add to the speed.
            const Vec3 speed = Vec3(toWorld * Vec4(At(SpeedX, i), At(SpeedY, i), At(SpeedZ, i), 0));
            const Vec3 along = Normalized(speed);
            // Across the flight and across the view, so the picture faces the camera as far as its
            // direction allows.
            right = lanes(Normalized(glm::cross(along, view.forward)));
            // Kept from zero, as it is divided by next.
            const float size = std::max(std::abs(At(Size, i) * grown), 0.0001f);
            // Divided by the size because `up` is multiplied by it below: a half size of 0.1, a
            // speed of 4 and a stretch of 0.5 give 1 + 10 = 11, so 1.1 in the end, which is 0.1
            // plus 1.
            up = lanes(along * (1 + Length(speed) * stretch / 2 / size));
        } else if (tables.isRotated) {
            // Turned within the plane of the picture: a quarter turn puts right where up was, and
            // up opposite to the old right.
            const float cosine = std::cos(At(Rotation, i)), sine = std::sin(At(Rotation, i));
            right = plainRight * cosine + plainUp * sine;
            up = plainUp * cosine - plainRight * sine;
        }
        right *= (hasSizes ? sizes_[i].x : At(Size, i)) * grown;
        up *= (hasSizes ? sizes_[i].y : At(Size, i)) * grown;
        // The matrix applied by columns, four lanes at once.
        const Lanes middle =
            inWorld ? Lanes{At(X, i), At(Y, i), At(Z, i), 0}
                    : columns[0] * At(X, i) + columns[1] * At(Y, i) + columns[2] * At(Z, i) + columns[3];
        // time is at most 1, so the index is at most the last one of the table.
        const uint32_t color =
            Multiply(colors_[i], tables.colors[static_cast<size_t>(time * ParticleTable::last)]);
        Rect tile{0, 0, 1, 1};
        if (tileCount > 1) {
            // With 8 tiles and 2 cycles, a time of 0.3 has passed 4.8 tiles and shows tile 4; from
            // 8 on it begins again at 0.
            const float passed = time * tileCycles * tileCount;
            tile = tables.tiles[static_cast<size_t>(Repeat(passed, tileCount)) % tables.tiles.size()];
        }
        WriteQuad(corner, middle, right, up, tile, color);
    }
}

}  // namespace engine
