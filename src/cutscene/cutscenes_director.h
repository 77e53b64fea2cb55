#pragma once
// Plays cutscenes one after the other as one show: while one plays, the actors of the next come already. Each must wait
// for its turn (directorControlPlay, manualLoadActor). A director is used once.

#include "engine/scene/component.h"
#include "engine/script/handles.h"

class BaseActor;
class CutSceneControl;

namespace TarnGame {

class CutscenesDirector : public engine::Component {
    TARN_TYPE(CutscenesDirector, engine::Component, "TarnGame.CutscenesDirector")
  public:
    static void Describe(engine::TypeBuilder<CutscenesDirector>& type);
    std::vector<engine::Ref<CutSceneControl>> cutsceneCtrls;
    bool autoPlay = false;

    // At the end `completedLuaCallback` is called with `luaDelegateCtrl`, once.
    void SetCompletedLuaCallback(const engine::script::Value& luaDelegateCtrl,
                                 const engine::script::Function& completedLuaCallback);
    void StartPlayFirstMovie();
    void SkipEndMovies();
    void ClearMoives();  // ends all

    void Started() override;
    void Update() override;

  private:
    void SetUp();
    int Count() const { return static_cast<int>(cutsceneCtrls.size()); }
    CutSceneControl* At(int index) const;
    int FirstFrom(int index) const;  // leaves out scenes that have gone; the count: none
    void Preload(int index) const;
    void PlayAt(int index);
    void Await(int index);  // its end, or its actors
    void OnPlayMovieCompletedCallBack(BaseActor* actor, CutSceneControl* ctrl);
    void OnLoadActorsCompletedCallBack(BaseActor* actor, CutSceneControl* ctrl);

    int curMovieIndex = -1;       // the count once all are over
    bool waitToPlayNext = false;  // the next one begins when its actors are there
    std::vector<engine::Ref<CutSceneControl>> setUp_;
    bool isAwaiting_ = false;
    engine::Ref<CutSceneControl> awaited_;
    engine::script::Value luaDelegateCtrl;
    engine::script::Function completedLuaCallback;
};

}  // namespace TarnGame
