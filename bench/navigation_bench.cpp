// Walking over a level of 200 by 200 metres with 500 houses.

#include <DetourNavMesh.h>
#include <DetourNavMeshQuery.h>
#include <cmath>
#include <glm/gtc/type_ptr.hpp>

#include "compare.h"
#include "engine/base/random.h"
#include "engine/gfx/mesh.h"
#include "engine/navigation/navigation_agent.h"
#include "engine/navigation/navigation_baker.h"
#include "engine/scene/scene_object.h"

namespace {

using namespace engine;

// A hundred fields of two metres make the 200 metres, and since a row of fields has an edge on
// both ends, each row of the grid holds side + 1 = 101 corners.
constexpr int side = 100;  // fields of two metres
constexpr float fieldSize = 2;

// Stands for the ground everywhere: the mesh takes its corners from it, the houses stand by it,
// and the benchmarks place their points with it. Between corners the triangles are flat while this
// stays curved, so a computed height can lie slightly off the mesh.
float HeightAt(float x, float z) {
    return 3 * std::sin(x * 0.05f) * std::cos(z * 0.06f);
}

NavigationMeshData Bake() {
    NavigationBaker baker{NavigationBakeSettings{}};
    std::vector<Vec3> corners;
    std::vector<uint32_t> indices;
    for (int z = 0; z <= side; ++z) {
        for (int x = 0; x <= side; ++x) {
            const float placeX = static_cast<float>(x) * fieldSize,
                        placeZ = static_cast<float>(z) * fieldSize;
            corners.emplace_back(placeX, HeightAt(placeX, placeZ), placeZ);
            // The last column and row only lend their corners to the fields before them; a field
            // started there would point past the grid.
            if (x == side || z == side) continue;
            const auto at = static_cast<uint32_t>(z * (side + 1) + x);
            constexpr uint32_t row = side + 1;
            // Two triangles share the diagonal from at to at + row + 1. For x = 3, z = 2, at is 2
            // * 101 + 3 = 205, which gives 205, 307, 306 and 205, 206, 307.
            indices.insert(indices.end(), {at, at + row + 1, at + row, at, at + 1, at + row + 1});
        }
    }
    baker.AddTriangles(corners, indices, Matrix(1));
    // A fixed seed puts the houses in the same places at every call, so repeated bakes do equal
    // work.
    Random random(7);
    const auto house = Mesh::Builtin("cube");
    for (int i = 0; i < 500; ++i) {
        const float x = random.Range(5.0f, 195.0f), z = random.Range(5.0f, 195.0f);
        const Quat turned = AngleAxis(random.Range(0.0f, 90.0f), up3);
        baker.AddTriangles(house->Positions(), house->Indices(),
                           TransformMatrix({x, HeightAt(x, z) + 1, z}, turned, {4, 5, 3}), "");
    }
    std::string error;
    return baker.Bake(error);
}

// The members build on each other in the order they are declared: data is baked first, then mesh
// and tile are made from it, and only then does the constructor open both.
struct Level {
    NavigationMeshData data = Bake();
    std::shared_ptr<NavigationMesh> mesh = NavigationMesh::Create(data);
    // dtNavMesh works inside the buffer it is given and writes its links there, so it gets a copy
    // apart from the baked data. The flag 0 in init leaves ownership here, so the vector has to
    // live as long as bare.
    std::vector<uint8_t> tile = data.layers[0].tile;  // Detour's own
    dtNavMesh bare;
    dtNavMeshQuery query;

    Level() {
        Navigation::Open(mesh);
        bare.init(tile.data(), static_cast<int>(tile.size()), 0);
        query.init(&bare, 4096);
    }
    // Baked at the first call and never destroyed, so the benchmarks share one level and
    // Navigation stays open for all of them.
    static Level& Get() {
        static auto* level = new Level;
        return *level;
    }
};

// Moves the drawn place onto the mesh; if NearestPoint finds nothing, the place itself is returned
// at height 0.
Vec3 Somewhere(Random& random, float from, float to) {
    const float x = random.Range(from, to), z = random.Range(5.0f, 195.0f);
    return Navigation::NearestPoint({x, HeightAt(x, z), z}, 10).value_or(Vec3(x, 0, z));
}

void BakeLevel(benchmark::State& state) {
    for (auto _ : state) benchmark::DoNotOptimize(Bake());
}
BENCHMARK(BakeLevel)->Unit(benchmark::kMillisecond);

// The ways lead from a strip at x 5 to 30 to one at x 170 to 195, so before the ends are moved
// onto the mesh they span at least 140 metres.
void HundredPaths(benchmark::State& state) {
    Level& level = Level::Get();
    Random random(3);
    std::vector<std::pair<Vec3, Vec3>> ways;
    for (int i = 0; i < 100; ++i) ways.emplace_back(Somewhere(random, 5, 30), Somewhere(random, 170, 195));
    struct Ends {
        dtPolyRef from, to;
    };
    std::vector<Ends> ends;
    const dtQueryFilter filter;
    const Vec3 reach(1);
    // The end polygons are looked up before the measurement, so the bare side spends its time on
    // findPath alone. A lookup that finds nothing within reach leaves the reference 0.
    for (const auto& [from, to] : ways) {
        Ends found{};
        Vec3 point;
        level.query.findNearestPoly(glm::value_ptr(from), glm::value_ptr(reach), &filter, &found.from,
                                    glm::value_ptr(point));
        level.query.findNearestPoly(glm::value_ptr(to), glm::value_ptr(reach), &filter, &found.to,
                                    glm::value_ptr(point));
        ends.push_back(found);
    }
    NavigationPath path;
    int whole = 0;
    Compare(
        state,
        [&] {
            // Starting from 0 each time keeps the counter to one round, at most 100, however often
            // the round is run.
            whole = 0;
            for (const auto& [from, to] : ways) {
                whole += Navigation::FindPath(from, to, path) == PathStatus::Complete;
            }
        },
        [&] {
            dtPolyRef passed[1024];
            int count = 0;
            for (size_t i = 0; i < ways.size(); ++i) {
                level.query.findPath(ends[i].from, ends[i].to, glm::value_ptr(ways[i].first),
                                     glm::value_ptr(ways[i].second), &filter, passed, &count, 1024);
            }
        });
    state.counters["whole"] = whole;
}
BENCHMARK(HundredPaths)->Unit(benchmark::kMillisecond);

void ThousandNearestPoints(benchmark::State& state) {
    // Called for its effect only: the first call opens the mesh that NearestPoint searches.
    Level::Get();
    Random random(5);
    std::vector<Vec3> points;
    for (int i = 0; i < 1000; ++i) {
        const float x = random.Range(5.0f, 195.0f), z = random.Range(5.0f, 195.0f);
        points.emplace_back(x, HeightAt(x, z), z);
    }
    for (auto _ : state) {
        for (const Vec3& point : points) benchmark::DoNotOptimize(Navigation::NearestPoint(point, 5));
    }
}
BENCHMARK(ThousandNearestPoints)->Unit(benchmark::kMicrosecond);

void TwoHundredAgents(benchmark::State& state) {
    Level::Get();
    Random random(9);
    std::vector<NavigationAgent*> agents;
    for (int i = 0; i < 200; ++i) {
        SceneObject* object = SceneObject::Create("walker");
        object->GetTransform()->SetPosition(Somewhere(random, 5, 195));
        agents.push_back(object->AddComponent<NavigationAgent>());
    }
    for (auto _ : state) {
        // The first update runs with the clock stopped, along with the choice of new destinations,
        // so that the timed one shows mostly agents walking. Each round therefore advances the
        // crowd by two steps of 0.03.
        state.PauseTiming();
        for (NavigationAgent* agent : agents) {
            if (!agent->HasPath() && !agent->IsPathPending())
                agent->SetDestination(Somewhere(random, 5, 195));
        }
        NavigationCrowd::Update(0.03f);  // with whatever paths were asked for
        state.ResumeTiming();
        NavigationCrowd::Update(0.03f);
    }
    // The benchmark library may call this function several times to settle on a number of rounds;
    // walkers left behind would add to the crowd of the next call.
    for (NavigationAgent* agent : agents) agent->Owner()->DestroyNow();
}
BENCHMARK(TwoHundredAgents)->Unit(benchmark::kMicrosecond);

}  // namespace
