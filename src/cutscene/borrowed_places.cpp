/*
 * Remembers where creatures stood before cutscenes moved them, and puts them right afterwards.
 * Take makes one entry per actor and counts the scenes that have him; GiveBack counts down and
 * acts when the last one lets go, so each Take needs its GiveBack.
 */
#include "cutscene/borrowed_places.h"

#include <algorithm>

#include "entity/components/server_cache_com.h"
#include "entity/model/main_role.h"
#include "entity/proxies/actor_proxy.h"
#include "world/game.h"
#include "world/level_manager.h"

namespace {

struct Borrowed {
    PoolRef<Actor> actor;
    int level;
    engine::Vec3 place;
    engine::Quat rotation;
    std::optional<ServerUnit> told;  // by the server, where to
    bool isWalking;                  // there
    int scenes = 0;
};
std::vector<Borrowed> borrowed;

void ReturnToServersPlace(Actor& actor, const Borrowed& before) {
    if (actor.IsPassiveMoving()) return;  // he is on his way there
    const std::optional<ServerUnit> told = actor.CacheCom()->LatestPlace();
    // With no news from the server and no walk under way, his old place still holds. If he was
    // walking, the saved place was only a point on the way, so he goes to the one the server told.
    if (told == before.told && !before.isWalking) {
        actor.Proxy()->ApplyPosition(before.place);
        actor.Proxy()->GetTransform()->SetRotation(before.rotation);
    } else if (told) {
        actor.Proxy()->UpdatePosition(LevelManager::Instance()->InterpreterFrom(*told, true), 0, false);
    }
}

}  // namespace

void borrowed_places::Take(Actor& actor) {
    std::erase_if(borrowed, [](const Borrowed& each) { return !each.actor; });
    auto entry = std::ranges::find(borrowed, PoolRef(&actor), &Borrowed::actor);
    // Only the first scene saves his place. A second would save where the first has led him.
    if (entry == borrowed.end()) {
        const engine::Transform* body = actor.Proxy()->GetTransform();
        entry = borrowed.insert(
            entry, {&actor, LevelManager::Instance()->CurrentLevelId(), body->Position(), body->Rotation(),
                    actor.CacheCom()->LatestPlace(), actor.IsPassiveMoving()});
    }
    ++entry->scenes;
}

void borrowed_places::GiveBack(Actor& actor) {
    const auto entry = std::ranges::find(borrowed, PoolRef(&actor), &Borrowed::actor);
    if (entry == borrowed.end() || --entry->scenes > 0) return;
    // Copied, since erasing invalidates the entry.
    const Borrowed before = *entry;
    borrowed.erase(entry);
    // A scene also ends with its level, whose places mean nothing in the next one.
    if (!game::IsPlaying() || !actor.Proxy() || LevelManager::Instance()->CurrentLevelId() != before.level)
        return;
    const float way = engine::Distance(actor.Proxy()->GetTransform()->Position(), before.place);
    if (auto* player = dynamic_cast<MainRole*>(&actor)) {
        // A shift of 0.1 or less isn't reported, nor is one while the player is moving him.
        if (way > 0.1f && !player->IsActiveMoving()) player->UpdatePositionToServer(true);
    } else {
        ReturnToServersPlace(actor, before);
    }
}
