#pragma once
// The panel in front of a level that loads: a picture, a tip, and a bar. Its routine follows the load, prepares what
// the first level needs, and ends when the level has started. Everything here works without a panel, too, which a
// client without its table row has.

#include <memory>
#include <vector>

#include "engine/scene/component.h"
#include "engine/scene/scene_object.h"
#include "resources/loaders/asset_file_loader.h"

namespace engine {
class Image;
class RawImage;
class Slider;
class Text;
}  // namespace engine

class Loading : public engine::Component {
    TARN_TYPE(Loading, engine::Component, "Loading")
  public:
    static void Describe(engine::TypeBuilder<Loading>& type);
    engine::Ref<engine::Slider> slider;
    engine::Ref<engine::Text> progress;
    engine::Ref<engine::Image> curentBg;              // shows the level's picture
    std::vector<engine::Ref<engine::Image>> bgArray;  // one of them shows
    engine::Ref<engine::RawImage> bgQuest;
    engine::Ref<engine::Transform> questMarkContainer;
    engine::Ref<engine::Text> desText;
    engine::Ref<engine::SceneObject> AgeImage;
    int preLoadingNum = 10;

    static inline bool isLoading = false;     // until the routine has ended
    static constexpr float mapComplete = 75;  // percent of the bar; then the routine moves it on

    static void StartLoading(Loading* panel);
    static void EndLoading(Loading* panel);
    static void EndStart(Loading* panel);  // the launcher may go: the log-in scene is there, or already left
    static void SetSlider(Loading* panel, float percent);  // which never goes back until the next load
    static engine::Routine LoadSceneByLevelManager(engine::Ref<Loading> panel);  // runs on the level manager

    void Enabled() override;  // chooses picture and tip
    void Destroyed() override;

  private:
    void setIcon(std::string_view asset);
    void ShowBackground();
    void ShowTip();

    static inline float shownPercent_ = 0;
    std::shared_ptr<Corvel::AssetFileLoader> picture_;
};

// Shows the same panel in a scene of its own.
class LoadingScene : public engine::Component {
    TARN_TYPE(LoadingScene, engine::Component, "LoadingScene")
  public:
    void Started() override;
    void Destroyed() override;

  private:
    std::shared_ptr<Corvel::AssetFileLoader> uiLoader;
};
