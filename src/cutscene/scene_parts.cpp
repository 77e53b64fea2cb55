/*
 * Small components that do their work when their object starts or goes. Some fit an object to the
 * player's role, one closes the windows after a video, one limits the life of a movie and reports
 * its end, and one pairs the loading of a sound bank with its unloading. They share no state with
 * each other and reach the role, windows, movies and sounds through global access.
 */
#include "cutscene/scene_parts.h"

#include "audio/wwise_manager.h"
#include "core/log.h"
#include "core/upper_rooms.h"
#include "cutscene/cut_scene_control.h"
#include "cutscene/cut_scene_manager.h"
#include "engine/director/sequence.h"
#include "engine/scene/world.h"
#include "engine/ui/stored_listener.h"
#include "engine/video/video_player.h"
#include "entity/model/main_role.h"
#include "entity/proxies/actor_proxy.h"
#include "ui/ui_manager.h"
#include "world/game.h"

using Vosk::Manager::CutSceneManager;

void SetBindingMainRoleJob::Describe(engine::TypeBuilder<SetBindingMainRoleJob>& type) {
    using S = SetBindingMainRoleJob;
    type.Fields<&S::Warrior, &S::Hunter, &S::Demon, &S::Mage>();
}

void SetBindingMainRoleJob::Created() {
    if (upper_rooms::isGameMode) InitJobObjects();
}

void SetBindingMainRoleJob::InitJobObjects() {
    const MainRole* player = game::PlayerRole();
    const SyncRoleData* record = player ? player->DetailData() : nullptr;
    if (!record) return;
    const bool shows[] = {Warrior, Hunter, Demon, Mage};
    const auto job = static_cast<size_t>(record->role_class);
    // role_class is an index in the order of the array: 2 shows the object if Demon is set. A
    // class of 4 or more hides it, and so does a negative one, which the cast makes huge.
    Owner()->SetActive(job < std::size(shows) && shows[job]);
}

void SetRealMainRolePosition::Started() {
    const MainRole* player = upper_rooms::isGameMode ? game::PlayerRole() : nullptr;
    const ActorProxy* proxy = player ? player->Proxy() : nullptr;
    // The place is copied once, so the object doesn't follow the role later. Without a proxy it
    // stays where the scene has put it.
    if (!proxy) return;
    GetTransform()->SetPosition(proxy->GetTransform()->Position());
    GetTransform()->SetLocalRotation(proxy->GetTransform()->LocalRotation());
}

void AVproVideoController::Describe(engine::TypeBuilder<AVproVideoController>& type) {
    type.Fields<&AVproVideoController::mediaPlayer>();
}

void AVproVideoController::Started() {
    if (!mediaPlayer) return;
    mediaPlayer->onEvent.Add({this, [this](int event) {
                                  if (event == engine::VideoPlayer::finishedPlaying) OnFinishedPlaying();
                              }});
}

void AVproVideoController::OnFinishedPlaying() {
    UIManager::Instance()->HideAllWindows();
}

// --- TimeLineDestroySelf

void TimeLineDestroySelf::Describe(engine::TypeBuilder<TimeLineDestroySelf>&) {
    engine::MayBeStored<TimeLineDestroySelf, &TimeLineDestroySelf::onClickSkip>();
}

void TimeLineDestroySelf::Started() {
    constexpr float withoutSequence = 10;
    const auto* sequence = Owner()->GetComponentInChildren<engine::Sequence>();
    Owner()->Destroy(sequence ? sequence->Duration() : withoutSequence);
}

void TimeLineDestroySelf::onClickSkip() {
    // Hides the object at once, while its removal comes later. The end of the movie is reported by
    // Destroyed, so a skip and a natural end take the same path.
    Owner()->SetActive(false);
    Owner()->Destroy(1);
}

void TimeLineDestroySelf::Destroyed() {
    if (engine::World::Get().IsQuitting() || !CutSceneManager::IsInstanceExist()) return;
    // Its movie may have ended before it, and another one have begun, which goes on.
    const bool ends = CutSceneManager::Instance()->BelongsToMovie(*Owner());
    // Ownership was asked before this call, because the script may change which movie is running.
    game::CallFight("OnExitMovie");
    if (ends) CutSceneManager::Instance()->EndMovie(true);
}

// --- TimeLineEditorBank

void TimeLineEditorBank::Describe(engine::TypeBuilder<TimeLineEditorBank>& type) {
    type.Fields<&TimeLineEditorBank::bankName>();
}

void TimeLineEditorBank::Started() {
    if (bankName.empty()) return LOG::logError("BankName is null!");
    // Stays false for an empty name, so Destroyed doesn't unload a bank that was never asked for.
    isHeld_ = true;
    TarnGame::WwiseManager::Instance()->LoadBank(bankName);
}

void TimeLineEditorBank::Destroyed() {
    if (isHeld_ && TarnGame::WwiseManager::IsInstanceExist())
        TarnGame::WwiseManager::Instance()->UnLoadBank(bankName);
}
