// What sounds and voices must know of entities.

#include "appearance/dress/dress_actor.h"
#include "audio/voice/y_talk.h"
#include "audio/wwise_manager.h"
#include "engine/base/format.h"
#include "entity/model/main_role.h"
#include "entity/model/npc.h"
#include "entity/model/pet.h"
#include "entity/model/role.h"
#include "world/game.h"

namespace TarnGame {

namespace {

// Leaves id untouched and returns false when the record is null or of another type, since
// dynamic_cast gives null in both cases. FindLabel can therefore try one type after another on the
// same id.
template <class Record>
bool Read(const SyncEntityData* data, int Record::*field, int& id) {
    const auto* record = dynamic_cast<const Record*>(data);
    if (record) id = record->*field;
    return record != nullptr;
}

// The first record type that matches decides both the label and which field is copied into id. A
// new kind of record needs its own line here.
std::string_view FindLabel(const SyncEntityData* data, int& id) {
    if (Read(data, &SyncRoleData::role_class, id)) return "ClassId";
    if (Read(data, &SyncNpcData::npc_template_id, id)) return "NpcId";
    if (Read(data, &SyncPetData::pet_template_id, id)) return "PetId";
    if (Read(data, &SyncMountData::mount_template_id, id)) return "MountId";
    if (Read(data, &SyncArtifactData::artifact_template_id, id)) return "ArtifactId";
    if (Read(data, &SyncTreasureData::treasure_template_id, id)) return "TreasureId";
    return "";
}

// The first model type that matches answers, even if its record has not arrived and it returns
// null. A null actor fails every cast and ends as null too.
const SyncEntityData* RecordOf(const Entity* actor) {
    if (const auto* npc = dynamic_cast<const Npc*>(actor)) return npc->DetailData();
    if (const auto* pet = dynamic_cast<const Pet*>(actor)) return pet->DetailData();
    if (const auto* role = dynamic_cast<const Role*>(actor)) return role->DetailData();
    if (const auto* dress = dynamic_cast<const DressActor*>(actor)) return dress->DetailData();
    return nullptr;
}

}  // namespace

// A pet whose pet_template_id is 12 gives "PetId:12". The id starts at 0 because FindLabel doesn't
// set it when there is no matching record.
std::string WwiseManager::GetActorInfoString(const Entity* actor) {
    int id = 0;
    const std::string_view label = FindLabel(RecordOf(actor), id);
    return engine::Format("{0}:{1}", label, id);
}

std::string YTalk::OwnUserId() {
    const MainRole* player = game::PlayerRole();
    const SyncRoleData* data = player ? player->DetailData() : nullptr;
    return data ? std::to_string(data->role_id) : "";
}

}  // namespace TarnGame
