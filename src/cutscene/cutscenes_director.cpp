/*
 * Runs a list of cutscenes in order as one show. The start, the end of a scene and the arrival of
 * awaited actors all lead to a search for the next scene that still exists, which plays at once if
 * its actors are there and is waited for otherwise. Update stands in for scenes that vanish
 * without a callback. All steps share curMovieIndex, waitToPlayNext and the awaited scene; an
 * index at the count means that the show is over.
 */
#include "cutscene/cutscenes_director.h"

#include <algorithm>

#include "core/log.h"
#include "cutscene/cut_scene_control.h"
#include "engine/scene/scene_object.h"

namespace TarnGame {

void CutscenesDirector::Describe(engine::TypeBuilder<CutscenesDirector>& type) {
    type.Fields<&CutscenesDirector::cutsceneCtrls, &CutscenesDirector::autoPlay>();
}

void CutscenesDirector::SetCompletedLuaCallback(const engine::script::Value& argument,
                                                const engine::script::Function& callback) {
    luaDelegateCtrl = argument;
    completedLuaCallback = callback;
}

CutSceneControl* CutscenesDirector::At(int index) const {
    return index >= 0 && index < Count() ? cutsceneCtrls[static_cast<size_t>(index)].Get() : nullptr;
}

// Skips entries whose scene has gone: if only the third of three is left, FirstFrom(0) gives 2 and
// FirstFrom(3) gives 3, the count.
int CutscenesDirector::FirstFrom(int index) const {
    while (index < Count() && !At(index)) ++index;
    return index;
}

void CutscenesDirector::Started() {
    LogMgr::LogFormat("Start：{0}", Owner()->name);
    SetUp();
    // A show that a script began earlier is left alone, whether it plays (index 0 or more) or
    // still waits for its first actors (index -1, waitToPlayNext set).
    if (autoPlay && curMovieIndex < 0 && !waitToPlayNext) StartPlayFirstMovie();
}

// A script may start the show before this has, or name the scenes later.
void CutscenesDirector::SetUp() {
    // Compares with the list of the last call, so scenes named later are hooked up and known ones
    // aren't hidden or subscribed a second time.
    const auto before = std::exchange(setUp_, cutsceneCtrls);
    for (const engine::Ref<CutSceneControl>& control : cutsceneCtrls) {
        if (!control || std::ranges::find(before, control) != before.end()) continue;
        control->Owner()->SetActive(false);
        control->onPlayCompleted.Add(this, &CutscenesDirector::OnPlayMovieCompletedCallBack);
        control->onLoadHeroCompleted.Add(this, &CutscenesDirector::OnLoadActorsCompletedCallBack);
    }
}

void CutscenesDirector::StartPlayFirstMovie() {
    if (Count() == 0) return;
    SetUp();
    if (curMovieIndex >= Count()) {
        LogMgr::LogErrorFormat("播放动画StartPlayFirstMovie，列表越界：{0}：{1}", curMovieIndex,
                               Owner()->name);
        return;
    }
    curMovieIndex = -1;
    const int first = FirstFrom(0);
    if (first == Count()) return ClearMoives();
    Preload(first);
    const CutSceneControl* control = At(first);
    if (control && control->LoadActorsComplete()) {
        LogMgr::LogFormat("StartPlayFirstMovie:{0}", control->Owner()->name);
        PlayAt(first);
    } else {
        waitToPlayNext = true;
        Await(first);
    }
}

// isAwaiting_ tells a scene that has gone from no scene being awaited, as awaited_ is empty in
// both cases.
void CutscenesDirector::Await(int index) {
    awaited_ = At(index);
    isAwaiting_ = true;
}

// A scene that somebody else has ended tells nobody.
void CutscenesDirector::Update() {
    if (awaited_ || !std::exchange(isAwaiting_, false)) return;
    OnPlayMovieCompletedCallBack(nullptr, nullptr);
}

void CutscenesDirector::Preload(int index) const {
    CutSceneControl* control = At(index);
    if (!control) return;
    control->Owner()->SetActive(true);
    control->ManualLoadActors();
}

// The state is set before DirectorPlay, so a callback during that call already finds this scene as
// the current one. After the last scene FirstFrom gives the count, and Preload does nothing.
void CutscenesDirector::PlayAt(int index) {
    waitToPlayNext = false;
    curMovieIndex = index;
    Await(index);
    At(index)->DirectorPlay();
    Preload(FirstFrom(index + 1));
}

void CutscenesDirector::OnPlayMovieCompletedCallBack(BaseActor*, CutSceneControl* ctrl) {
    LogMgr::LogFormat("OnPlayMovieCompletedCallBack:{0}", curMovieIndex);
    if (const CutSceneControl* current = ctrl ? At(curMovieIndex) : nullptr) {
        if (current != ctrl) {
            LogMgr::LogWarningFormat("播放完多次回调:{0}", ctrl->Owner()->name);
            return;
        }
        ctrl->Owner()->SetActive(false);
        LogMgr::LogFormat("播放完:{0}", ctrl->Owner()->name);
    }
    const int next = FirstFrom(curMovieIndex + 1);
    if (next >= Count()) return ClearMoives();
    const CutSceneControl* control = At(next);
    if (control->LoadActorsComplete()) {
        LogMgr::LogFormat("播放:{0}", control->Owner()->name);
        PlayAt(next);
    } else {
        LogMgr::LogWarningFormat("加载缓慢，需要播放的过场还没加载好{0}", control->Owner()->name);
        waitToPlayNext = true;
        Await(next);
        Preload(next);  // the one before it may have gone only now
    }
}

void CutscenesDirector::OnLoadActorsCompletedCallBack(BaseActor* actor, CutSceneControl* ctrl) {
    // Actors of a scene that is merely preloaded change nothing here: waitToPlayNext is false
    // while the one before it plays.
    if (waitToPlayNext && curMovieIndex < Count()) OnPlayMovieCompletedCallBack(actor, ctrl);
}

void CutscenesDirector::ClearMoives() {
    isAwaiting_ = false;
    curMovieIndex = Count();
    // Walks a copy, so the loop holds even if the list changes while scenes are destroyed.
    for (const engine::Ref<CutSceneControl>& control : std::vector(cutsceneCtrls)) {
        if (control) control->DestroyCutscene(false);
    }
    // Taken out before the call, so a script that comes back in here can't get it twice.
    if (const auto completed = std::exchange(completedLuaCallback, {}))
        CallGuarded([&] { completed.CallWith(std::array{luaDelegateCtrl}); });
}

void CutscenesDirector::SkipEndMovies() {
    if (curMovieIndex >= Count() || (curMovieIndex < 0 && !waitToPlayNext)) return;
    CutSceneControl* current = waitToPlayNext ? nullptr : At(curMovieIndex);
    // Set first, so that the end of the skipped scene finds nothing to follow: with three scenes
    // the index is 3, FirstFrom(4) gives 4, and ClearMoives ends the show.
    curMovieIndex = Count();
    if (current && current->cutscene) {
        current->SkipAndEndPlay();
    } else {
        ClearMoives();  // nobody would tell an end
    }
}

}  // namespace TarnGame
