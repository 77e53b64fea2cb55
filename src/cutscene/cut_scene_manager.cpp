/*
 * Runs a series of movies one after another, from the table row to the last script call. PlayMovie
 * notes the series and its next movie, then StartPlayMovie loads the template, at once or after
 * the row's delay, and OnMovieLoaded creates the scene and opens its window. EndMovie first has a
 * living scene destroyed, is entered again once that scene has ended, and then either begins the
 * next movie or closes the series in OnEndMovie. Scripts and windows can call back in at several
 * points, so members are cleared before such calls and turn_ shows whether something else has
 * begun meanwhile.
 */
#include "cutscene/cut_scene_manager.h"

#include "audio/wwise_manager.h"
#include "camera/input/input_manager.h"
#include "combat/ai/ai_manager_x.h"
#include "core/log.h"
#include "cutscene/cut_scene_control.h"
#include "data/schema/quests.h"
#include "engine/base/console.h"
#include "engine/base/folder.h"
#include "engine/director/sequence.h"
#include "engine/scene/template.h"
#include "resources/loaders/asset_file_loader.h"
#include "ui/scripts/lua_ui_controller.h"
#include "world/game.h"

namespace Vosk::Manager {

namespace {

// The sound parameter is 0 while a series plays and 100 after it. InterruptAI gets the same name
// at both ends, and CancelCalls finds a waiting start by the name given to CallLater.
constexpr std::string_view soundParameter = "movie_RTPC", interruptName = "play_cutscene",
                           delayName = "delay";

const VoskStaticDataMovieEle* FindMovie(std::string_view name) {
    return game::Row(&VoskStaticDataCenter::movieTable, name);
}

}  // namespace

void CutSceneManager::Started() {
    LogMgr::LogErrorRuvo("CutSceneManager : Start Start");
    curCutscene = nullptr;
    curGameMovieState = GameMovieState::None;
    LogMgr::LogErrorRuvo("CutSceneManager : Start End");
}

// --- The begin

bool CutSceneManager::PlayMovie(std::string_view name, const Arguments& logicParams) {
    const Row* row = FindMovie(name);
    if (!row) return false;
    if (curCutscene) {
        LogMgr::LogWarningFormat("错误：当前有一个过场{1}正在播放，尝试在播放中播放另一个{0}", name,
                                 curMovieSeriesName);
        // Compared with the name of the series, not of the movie on screen: if A has led on to B,
        // asking for A gives true and asking for B gives false.
        return name == curMovieSeriesName;
    }
    ++turn_;
    // Already filled when a series moves on, so the following movies keep the first one's name.
    if (curMovieSeriesName.empty()) curMovieSeriesName = name;
    nextMovieName = row->nextMovies;
    CancelCalls(delayName);  // of one that would come on top of this
    if (row->delayPlay > 0) {
        // The lambda keeps the row's address through the delay, so the movie table must stay in
        // place; the parameters are copied.
        CallLater(
            row->delayPlay, [this, row, logicParams] { StartPlayMovie(*row, logicParams); }, delayName);
    } else {
        StartPlayMovie(*row, logicParams);
    }
    // Says that the movie was accepted. A template that fails to load is dealt with in
    // OnLoadFailed and does not change this result.
    return true;
}

void CutSceneManager::StartPlayMovie(const Row& row, const Arguments& logicParams) {
    ReleaseAsset();
    InputManager::Instance()->UpdateDragging(engine::Vec3(0));
    // Loaded synchronously, since the next line already asks for the asset.
    assetLoader = Corvel::AssetFileLoader::Load(row.path, {}, Corvel::LoaderMode::Sync);
    OnMovieLoaded(row, logicParams);
}

// Scripts and windows that hear of the movie may end it at once.
void CutSceneManager::OnMovieLoaded(const Row& row, const Arguments& logicParams) {
    const auto source = assetLoader ? assetLoader->Asset<engine::Template>() : nullptr;
    if (!source) return OnLoadFailed(row);
    movie_ = source->Instantiate();
    if (movie_) movie_->SetActive(true);  // one that was stored switched off would never end
    const engine::Ref<CutSceneControl> control = movie_ ? movie_->GetComponent<CutSceneControl>() : nullptr;
    curCutscene = control;
    if (control) control->SetStaticMovieData(&row);
    // Later movies of a series find the state at Playing, so sound, AI and scripts hear of the
    // beginning once.
    if (curGameMovieState == GameMovieState::None) OnPlayMovie();
    // OnPlayMovie calls scripts, after which the control may be gone or another movie may be
    // current. A template without a control has no window to open and stops here as well.
    if (!control || curCutscene != control) return;
    const engine::Ref<LuaUIController> window = control->uiLogicCtrl;
    if (!window) {
        engine::LogWarning(
            "{0}: its CutSceneControl names no window as uiLogicCtrl, so the movie has ended before its "
            "scene",
            row.path);
        return OnEndMovie();
    }
    Corvel::UI::RunHook(window, [&] { window->OnOpen(logicParams); });
}

void CutSceneManager::OnLoadFailed(const Row& row) {
    LogMgr::LogErrorFormat("加载cutscene资源失败{0}", row.path);
    if (curGameMovieState != GameMovieState::None) return OnEndMovie();
    // Nothing has been announced yet, so only the names need clearing. If the series name stayed,
    // the next PlayMovie would run under it.
    curMovieSeriesName.clear();
    nextMovieName.clear();
}

void CutSceneManager::OnPlayMovie() {
    TarnGame::WwiseManager::Instance()->SetRTPCValue(soundParameter, 0);
    curGameMovieState = GameMovieState::Playing;
    AIManagerX::Instance()->InterruptAI(interruptName, true);
    game::CallFight("OnPlayMovie", curMovieSeriesName);
}

// --- The end

void CutSceneManager::EndMovie(bool skip) {
    // Its scene would go on without a window that leads out of it. It comes back here while it ends.
    if (curCutscene && !curCutscene->HasEnded()) return curCutscene->DestroyCutscene(skip);
    if (curCutscene && curGameMovieState == GameMovieState::Playing) ReleaseAsset();
    // A skip ends the whole series, not just this movie.
    if (skip || !PlayNextCutsceneMovie()) OnEndMovie();
}

bool CutSceneManager::PlayNextCutsceneMovie() {
    // A copy, because PlayMovie takes a view of the name and overwrites nextMovieName while it
    // still needs it.
    const std::string next = nextMovieName;
    if (!FindMovie(next)) return false;
    const uint32_t turn = turn_;
    // Also empties curCutscene, without which PlayMovie would refuse the next movie. If turn_ was
    // 4 and the window's script starts a movie, it is 5 afterwards and this method begins nothing
    // more.
    CloseWindow();
    return turn != turn_ ||
           PlayMovie(next);  // the window's script may have ended the series or chosen another movie
}

// Scripts hear of it last, since they may begin another movie at once.
void CutSceneManager::OnEndMovie() {
    ++turn_;
    TarnGame::WwiseManager::Instance()->SetRTPCValue(soundParameter, 100);
    curGameMovieState = GameMovieState::None;
    CancelCalls(delayName);  // of the next one of a series that ends here
    nextMovieName.clear();
    // Taken out before the calls below, so that a movie begun by a script gives its own name to a
    // new series.
    const std::string series = std::exchange(curMovieSeriesName, {});
    AIManagerX::Instance()->InterruptAI(interruptName, false);
    CloseWindow();
    if (const Row* row = FindMovie(series)) game::CallFight("OnEndMovie", series, row->clientUse);
}

void CutSceneManager::CloseWindow() {
    movie_ = nullptr;
    // Emptied before OnClose runs, so the window's script can already start another movie.
    const engine::Ref<CutSceneControl> control = std::exchange(curCutscene, nullptr);
    const engine::Ref<LuaUIController> window = control ? control->uiLogicCtrl.Get() : nullptr;
    if (window && window->IsOpenning()) Corvel::UI::RunHook(window, [&] { window->OnClose(); });
}

// What still waits to begin belonged to the level that has gone.
void CutSceneManager::OnSceneUnloaded() {
    if (!curMovieSeriesName.empty()) EndMovie(true);
}

bool CutSceneManager::BelongsToMovie(const engine::SceneObject& object) const {
    return movie_ && object.IsBelow(movie_.Get());
}

void CutSceneManager::ForceEndMovie() {
    if (curGameMovieState != GameMovieState::Playing) return;
    if (curCutscene) {
        curCutscene->DestroyCutscene(false);
    } else {
        // Also reached while the next movie of a series waits out its delay: the state is still
        // Playing, there is no control, and OnEndMovie cancels the waiting call.
        OnEndMovie();
    }
}

void CutSceneManager::ReleaseAsset() {
    // The member is emptied first, so a repeated call releases nothing twice.
    if (const auto loader = std::exchange(assetLoader, nullptr)) loader->Release(true);
}

void CutSceneManager::ResumeCurMovie() {
    engine::Sequence* sequence = curCutscene ? curCutscene->cutscene.Get() : nullptr;
    if (sequence && curGameMovieState == GameMovieState::Playing &&
        sequence->State() == engine::SequenceState::Paused) {
        sequence->Resume();
    }
}

void CutSceneManager::CopyVideoFile() {
    const std::string from = "Assets/GameRoot/CutScene/Res/Video/", to = "Assets/StreamingAssets/VideoRes/";
    if (!engine::FolderExists(from)) return;
    engine::MakeFolder(to);
    for (const std::string& file : engine::ListFiles(from)) {
        // Cuts off the source folder, which is 35 characters long, and keeps the rest: a.mp4 below
        // it becomes a.mp4 below the target.
        const std::string copy = to + file.substr(from.size());
        // Existing copies stay untouched, so a video changed under the same name is not copied
        // over the old one.
        if (engine::FileExists(copy)) continue;
        LogMgr::LogWarning("copy video " + file);
        engine::CopyFileTo(file, copy);
    }
}

}  // namespace Vosk::Manager
