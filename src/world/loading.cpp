/*
 * Runs the loading panel from the start of a level change until play can go on. StartLoading
 * resets the bar and raises the loading flags, LoadSceneByLevelManager waits for the tables,
 * entities, map and skills in turn, and EndLoading lowers the flags again. isLoading and
 * shownPercent_ are static, so the state of a load does not hang on one panel object. Until the
 * first log-in scene is ready, progress goes to the launcher instead of the panel's own bar.
 */
#include "world/loading.h"

#include "combat/skills/skill_manager.h"
#include "core/log.h"
#include "core/upper_rooms.h"
#include "data/language_manager.h"
#include "data/schema/windows.h"
#include "engine/base/guard.h"
#include "engine/base/random.h"
#include "engine/base/time.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "engine/ui/image.h"
#include "engine/ui/slider.h"
#include "engine/ui/sprite.h"
#include "engine/ui/text.h"
#include "entity/manager/entity_manager.h"
#include "entity/strategies/interact_strategy.h"
#include "launcher/launcher_update.h"
#include "resources/pool_asset_manager.h"
#include "start/game_helper.h"
#include "start/game_state_manager.h"
#include "ui/ui_manager.h"
#include "ui/window/ui_bridge.h"
#include "world/game.h"
#include "world/level_manager.h"

using engine::Format;

namespace {

int Draw(int most) {
    // Range leaves out its upper end, hence the + 1: Draw(2) gives 1 or 2, which matches the
    // numbering of the table keys.
    return engine::Random::Get().Range(1, most + 1);
}

TarnGame::Launcher::LauncherUpdate* Launcher() {
    return TarnGame::Launcher::LauncherUpdate::GetInstance();
}

// The two flags must change together. Loading::isLoading is separate, because the routine clears
// it earlier than these.
void SetLoading(bool on) {
    upper_rooms::isLoading = on;
    UIManager::Instance()->LoadingMode(on);
}

}  // namespace

void Loading::Describe(engine::TypeBuilder<Loading>& type) {
    using L = Loading;
    type.Fields<&L::slider, &L::progress, &L::curentBg, &L::bgArray, &L::bgQuest, &L::questMarkContainer,
                &L::desText, &L::AgeImage, &L::preLoadingNum>();
}

// --- The panel

void Loading::StartLoading(Loading* panel) {
    isLoading = true;
    // SetSlider never goes below this value, so without the reset the bar would stay where the
    // last load left it.
    shownPercent_ = 0;
    SetLoading(true);
    if (!panel) return;
    if (panel->slider) panel->slider->SetValue(0);
    if (panel->progress) panel->progress->SetText("0%");
    if (panel->questMarkContainer) {
        for (engine::SceneObject* mark : panel->questMarkContainer->Owner()->Children())
            mark->SetActive(false);
    }
    if (panel->bgQuest) panel->bgQuest->Owner()->SetActive(false);
    // The upper end is excluded, so the number is a valid index. With no pictures the loop below
    // does not run and the number is not used.
    const int shown = engine::Random::Get().Range(0, static_cast<int>(panel->bgArray.size()));
    for (size_t i = 0; i < panel->bgArray.size(); ++i) {
        if (panel->bgArray[i]) panel->bgArray[i]->Owner()->SetActive(static_cast<int>(i) == shown);
    }
    panel->Owner()->SetActive(false);  // it may be up for another level, with that one's picture
    // Going from inactive to active is what runs Enabled, which draws a new picture and tip.
    panel->Owner()->SetActive(true);
}

void Loading::EndLoading(Loading* panel) {
    if (panel) panel->Owner()->SetActive(false);
    SetLoading(false);
    if (engine::World::Get().SceneName() == "Login") EndStart(panel);
}

void Loading::EndStart(Loading* panel) {
    auto* launcher = Launcher();
    // loginSceneOk is set once and then stays, so later visits to the log-in scene change nothing
    // here.
    if (!launcher || launcher->loginSceneOk) return;
    launcher->loginSceneOk = true;
    // SetSlider hid the bar while the launcher was showing the progress; from now on the panel
    // shows it itself.
    if (panel && panel->slider) panel->slider->Owner()->SetActive(true);
}

// Up to the first log-in scene the launcher's own screen shows it.
void Loading::SetSlider(Loading* panel, float percent) {
    // With 80 on show, a late report of 60 stays at 80 and one of 130 becomes 100. The lower bound
    // cannot pass the upper one, since the stored value is itself the result of this clamp.
    percent = shownPercent_ = std::clamp(percent, shownPercent_, 100.0f);
    auto* launcher = Launcher();
    if (launcher && !launcher->loginSceneOk) {
        // The launcher and the slider take a fraction from 0 to 1, while callers pass percent.
        launcher->loginProgress = percent / 100;
        if (panel && panel->slider) panel->slider->Owner()->SetActive(false);
    } else if (panel) {
        if (panel->slider) panel->slider->SetValue(percent / 100);
        if (panel->progress) panel->progress->SetText(Format("{0}%", static_cast<int>(percent)));
    }
}

void Loading::Enabled() {
    if (AgeImage) AgeImage->SetActive(false);
    ShowBackground();
    ShowTip();
}

// A picture of the level when it has some, else one of the common ones.
void Loading::ShowBackground() {
    const int level = LevelManager::Instance()->CurrentLevelId();
    const auto find = [](const std::string& key) {
        return game::Row(&VoskStaticDataCenter::imageTable, key);
    };
    // Level 12 asks for LoadBG_12_1 or LoadBG_12_2. When that key has no row, the choice falls on
    // one of LoadBG_1 to LoadBG_9.
    std::string key = Format("LoadBG_{0}_{1}", level, Draw(2));
    key = find(key) ? Format("LoadBG_{0}_{1}", level, Draw(2)) : Format("LoadBG_{0}", Draw(9));
    if (const auto* row = find(key)) {
        setIcon(row->imagePath);
    } else {
        // Without a row the panel keeps the picture it has.
        engine::LogError("图片配置未找到，请检查UIImage是否有 {0}", key);
    }
}

void Loading::ShowTip() {
    const int level = LevelManager::Instance()->CurrentLevelId();
    const std::string key = Format("LoadText_{0}_{1}", level, Draw(5));
    std::string text = LanguageManager::Instance()->GetClientContentByName(key);
    // Getting the key itself back is taken to mean that the level has no such text, and one of the
    // 19 common tips is drawn instead.
    if (text == key)
        text = LanguageManager::Instance()->GetClientContentByName(Format("LoadText_{0}", Draw(19)));
    if (desText) desText->SetText(text);
}

void Loading::setIcon(std::string_view asset) {
    // The earlier loader is released before its handle is replaced, so the panel holds one picture
    // at a time.
    if (picture_) picture_->Release();
    picture_ = Corvel::AssetFileLoader::Load(
        asset, {this, [this](bool, const Corvel::LoadedObject& result) {
                    const auto texture = std::dynamic_pointer_cast<engine::Texture>(result);
                    // The cast gives null for a failed load and for an asset that is no texture;
                    // the present picture then stays.
                    if (!texture || !curentBg) return;
                    // A sliced frame keeps its borders under another picture.
                    const auto& present = curentBg->GetSprite();
                    const auto picture = engine::Sprite::Create(texture);
                    if (present && curentBg->GetKind() == engine::Image::Kind::Sliced) {
                        picture->pivot = present->pivot;
                        picture->pixelsPerUnit = present->pixelsPerUnit;
                        picture->border = present->border;
                    }
                    curentBg->SetSprite(picture);
                    curentBg->SetEnabled(true);
                }});
}

void Loading::Destroyed() {
    if (const auto loader = std::exchange(picture_, nullptr)) loader->Release();
}

// --- What happens behind it

namespace {

// Once in a run, with the first level that is entered. False when the tables are broken: the start ends there.
engine::Routine PrepareData(std::shared_ptr<bool> isFine) {
    *isFine = true;
    if (GameStateManager::s_IsPosteriorDatasInitiated) co_return;
    PoolAssetManager::Instance()->AssigneAssetPlusAfterInit();
    VoskStaticDataCenter* data = GameHelper::GetStaticDataCenter();
    *isFine = data && engine::CallGuarded("The static data", [&] { data->InitAllTables(); });
    // The initiated flag is still false here, so the next load tries the tables again.
    if (!*isFine) co_return;
    game::CallFight("OnInitPosteriorDatas");
    // Set before the wait below, so that another load starting in the meantime does not fill the
    // tables twice.
    GameStateManager::s_IsPosteriorDatasInitiated = true;
    InteractStrategyActor::Warmup();
    co_await engine::WaitUntil([] { return InteractStrategyActor::IsWarmupFinished(); });
}

// Keeps the panel up for a moment, and for as long as the map streams in.
engine::Routine Pace(int counter) {
    using Stage = LevelManager::LoadStage;
    const LevelManager& level = *LevelManager::Instance();
    while (counter < 100) {
        int target = 100;
        if (level.Stage() == Stage::LOADMAP && level.CurrentMapLoader()) {
            // While the map streams in, the goal lies between 50 and 100: progress of 0.4 gives 50
            // + 20 = 70. In other stages it is 100.
            target = 50 + static_cast<int>(50 * level.CurrentMapLoader()->LoadingProgress());
        }
        bool waited = false;
        for (float t = 0; counter < target;) {
            t += engine::Time::UnscaledDelta() * 5;  // scripts may have stopped the game's clock
            // t starts at 0 for each new goal, so the counter sweeps up afresh. A full sweep takes
            // 0.2 seconds; a first frame of 0.05 seconds gives t = 0.25 and a counter of 25.
            counter = static_cast<int>(100 * std::min(t, 1.0f));
            const bool hasStarted = level.Stage() == Stage::NONE || level.Stage() == Stage::STARTMAP;
            // Ends the wait a frame early if the sweep is nearly done, the map is in and nobody
            // waits for the loading to finish.
            if (!level.CurrentLoadingWaitingForFinished() && hasStarted && counter >= 99) co_return;
            waited = true;
            co_await engine::NextFrame{};
        }
        // When the counter is already past the goal, the inner loop does not run. Without this
        // frame the outer loop would then spin without end, because the map's progress could not
        // move on.
        if (!waited) co_await engine::NextFrame{};
    }
}

}  // namespace

// The panel may be destroyed during one of the waits, so the reference is asked again at each use
// instead of keeping a raw pointer.
engine::Routine Loading::LoadSceneByLevelManager(engine::Ref<Loading> panel) {
    co_await engine::NextFrame{};
    const auto isFine = std::make_shared<bool>(false);
    co_await PrepareData(isFine);
    // Leaves before EndLoading, so isLoading stays true and the panel stays up.
    if (!*isFine) co_return;
    const GameStateManager& states = *GameStateManager::Instance();
    if (states.IsGamePlayState && states.IsDirty) {
        UIManager::Instance()->WarmUp();
        co_await engine::WaitUntil([] { return UIManager::Instance()->IsWarmupFinished(); });
    }
    EntityManager::Instance()->WarmUp();
    co_await engine::WaitUntil([] { return EntityManager::Instance()->IsWarmupFinished(); });
    co_await Pace(panel ? panel->preLoadingNum : 10);
    // Pace may already return at STARTMAP, so the rest of the start is waited for here.
    co_await engine::WaitUntil(
        [] { return LevelManager::Instance()->Stage() == LevelManager::LoadStage::NONE; });
    SetSlider(panel.Get(), 80);
    SkillManager::Instance()->WarmUp();
    co_await engine::WaitUntil([] { return SkillManager::Instance()->IsWarmupFinished(); });
    game::CallFight("LoadingShowPlotWindow");
    // A frame passes after each step, so that the bar is seen to move.
    for (const float percent : {85.0f, 90.0f, 95.0f}) {
        SetSlider(panel.Get(), percent);
        co_await engine::NextFrame{};
    }
    co_await engine::WaitUntil([] { return UIBridge::LoadingCount() <= 0; });
    SetSlider(panel.Get(), 100);
    // Must come before the call below: a StartLoading made from inside it sets the flag again, and
    // the check after it then leaves the panel up.
    isLoading = false;
    // Guarded so that a failure in the state's handler does not keep the panel from closing.
    engine::CallGuarded("A game state", [] { GameStateManager::Instance()->OnLevelLoadingFinish(); });
    // The scripts may have asked for another level, which needs the panel.
    if (!isLoading) EndLoading(panel.Get());
}

// --- In a scene of its own

void LoadingScene::Started() {
    const auto* row = game::Row(&VoskStaticDataCenter::uiTable, "Loading");
    if (!row) {
        LogMgr::ErrorParam(LogMgr::UI, "Loading Panel Data not found:{0}", "Loading");
        return;
    }
    // Loaded synchronously because the next line reads the asset at once. The loader is kept until
    // Destroyed, for as long as the panel made from it is in use.
    uiLoader = Corvel::AssetFileLoader::Load(row->prefabPath, {}, Corvel::LoaderMode::Sync);
    const auto source = uiLoader ? uiLoader->Asset<engine::Template>() : nullptr;
    if (source) source->Instantiate(Owner())->SetActive(true);
}

void LoadingScene::Destroyed() {
    if (const auto loader = std::exchange(uiLoader, nullptr)) loader->Release();
}
