#pragma once
// Plays the game's movies. Bare so far.

#include "core/i_module_initable.h"
#include "core/singleton.h"

class CutSceneControl;

namespace Vosk::Manager {

class CutSceneManager : public VoskSingleton<CutSceneManager>, public ReadyModule {
    TARN_TYPE(CutSceneManager, VoskSingleton, "Vosk.Manager.CutSceneManager")
  public:
    CutSceneControl* CurCutscene() const { return nullptr; }  // none plays yet
    void PlayMovie(std::string_view) {}
    void EndMovie(bool) {}
    void ForceEndMovie() {}
    const std::string& CurrentMovieName() const { return curMovieSeriesName; }

  private:
    std::string curMovieSeriesName;
};

}  // namespace Vosk::Manager
