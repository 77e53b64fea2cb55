#pragma once
// Plays the game's movies: rows of the movie table, each with a template that holds a CutSceneControl. A row may name
// the movie that follows; such a series counts as one for scripts, sound and automatic play, under its first one's name.
// There is one series at a time. While a movie is there the player has no joystick.

#include "core/i_game_flow.h"
#include "core/i_module_initable.h"
#include "core/singleton.h"
#include "engine/reflect/enum.h"
#include "engine/script/handles.h"

class CutSceneControl;
class VoskStaticDataMovieEle;

namespace Corvel {
class AssetFileLoader;
}

namespace Vosk::Manager {

TARN_ENUM(GameMovieState, int32_t, None, Playing)

class CutSceneManager : public VoskSingleton<CutSceneManager>, public ReadyModule, public IGameFlow {
    TARN_TYPE(CutSceneManager, VoskSingleton, "Vosk.Manager.CutSceneManager")
  public:
    using Arguments = engine::script::Arguments;

    CutSceneManager() : ReadyModule(100) {}

    // False for an unknown movie, and while one of another series is there. `logicParams` are for its window.
    bool PlayMovie(std::string_view name, const Arguments& logicParams = {});
    // Ends the current movie, and its scene with it: the next one of the series begins, unless the player has skipped.
    void EndMovie(bool skip);
    void ForceEndMovie();  // the level ends
    void ResumeCurMovie();

    GameMovieState CurGameMovieState() const { return curGameMovieState; }
    void SetCurGameMovieState(GameMovieState state) { curGameMovieState = state; }
    CutSceneControl* CurCutscene() const { return curCutscene.Get(); }
    const std::string& CurrentMovieName() const { return curMovieSeriesName; }
    bool BelongsToMovie(const engine::SceneObject& object) const;  // to the one that plays

    void Started() override;
    void OnSceneUnloaded() override;

    // For whoever builds the game: brings the videos of cutscenes to where players find them.
    static void CopyVideoFile();

  private:
    using Row = VoskStaticDataMovieEle;

    bool PlayNextCutsceneMovie();
    void StartPlayMovie(const Row& row, const Arguments& logicParams);
    void OnMovieLoaded(const Row& row, const Arguments& logicParams);
    void OnLoadFailed(const Row& row);
    void OnPlayMovie();
    void OnEndMovie();
    void CloseWindow();
    void ReleaseAsset();

    GameMovieState curGameMovieState = GameMovieState::None;
    std::shared_ptr<Corvel::AssetFileLoader> assetLoader;
    engine::Ref<CutSceneControl> curCutscene;
    engine::Ref<engine::SceneObject> movie_;  // that the asset became, with a control or without
    std::string curMovieSeriesName;
    std::string nextMovieName;
    uint32_t turn_ = 0;  // changes whenever a movie is asked for and when a series ends
};

}  // namespace Vosk::Manager
