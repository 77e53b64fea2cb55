/*
 * Takes a panel from hidden to shown and back. Show sets the sorting order and starts the
 * appearance that the row's appearWay selects; Hide and Close first take input away through
 * Disable and then play the reverse. The canvas group holds the alpha and the input flags that
 * these steps share. Show and Disable raise changes_, and an animation compares it at its end with
 * the number it started with. Init has to come first: without a canvas group no appearance starts.
 */
#include "ui/widgets/base_ui_form.h"

#include <utility>

#include "data/schema/windows.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/animate.h"
#include "engine/ui/canvas.h"
#include "engine/ui/event_system.h"
#include "script/table_functions.h"

using engine::CanvasGroup;
using engine::Ease;
using engine::Transform;
using engine::Tween;
using engine::Vec3;

namespace {

enum AppearWay { fades = 0, grows = 2, rises = 3, isThereAtOnce = 9 };  // others show nothing
constexpr float loweredY = -200, risenY = -20;

template <class T>
T* GetOrAdd(engine::SceneObject& object) {
    T* component = object.GetComponent<T>();
    return component ? component : object.AddComponent<T>();
}

Tween MoveY(Transform& transform, float y, float seconds) {
    const Vec3& place = transform.LocalPosition();
    return engine::MoveLocal(transform, {place.x, y, place.z}, seconds);
}

}  // namespace

// Leaves the panel invisible and deaf to input until a Show. Components that the object already
// has are reused.
void BaseUIForm::Init() {
    canvas = GetOrAdd<engine::Canvas>(*Owner());
    canvas->SetOverrideSorting(true);
    graphicRaycaster = GetOrAdd<engine::GraphicRaycaster>(*Owner());
    canvasGroup = GetOrAdd<CanvasGroup>(*Owner());
    canvasGroup->SetAlpha(0);
    canvasGroup->SetInteractable(false);
    canvasGroup->blocksRaycasts = false;
    initGameObjectStep = true;
}

// An order of 50 gives 60 and ignores the row; 0 gives the row's sortOrder, or 0 without a row.
void BaseUIForm::InitLayerOrder(int order) {
    if (!canvas) return;
    const int own = staticData ? staticData->sortOrder : 0;
    canvas->SetSortingOrder(order == 0 ? own : order + addOrder);
}

void BaseUIForm::Show(int order) {
    ++changes_;
    InitLayerOrder(order);
    const Vec3& place = GetTransform()->LocalPosition();
    GetTransform()->SetLocalPosition({place.x, place.y, 0});
    // A fade-out that is still running would work against the new fade-in.
    if (canvasGroup) Tween::Kill(canvasGroup.Get());
    StartShowing();
    TellScript("CallBackShow");
}

void BaseUIForm::StartShowing() {
    if (!staticData || !canvasGroup) return;
    const float seconds = staticData->appearTime;
    // Runs when the animation ends, perhaps after the form is gone, hence the Ref. If Show made
    // changes_ 1 and a Hide has since made it 2, the numbers differ and the panel isn't enabled
    // again.
    const auto enable = [self = engine::Ref<BaseUIForm>(this), change = changes_] {
        if (self && self->changes_ == change) self->Enable();
    };
    switch (staticData->appearWay) {
        case fades:
            engine::Fade(*canvasGroup, 1, seconds);
            // This way takes input while it still fades in; those that grow or rise wait for the
            // end of their movement.
            Enable();
            break;
        case grows:
            engine::Fade(*canvasGroup, 1, seconds);
            engine::Scale(*GetTransform(), Vec3(1), seconds).SetEase(Ease::Linear).OnComplete(enable);
            break;
        case rises: {
            const Vec3& place = GetTransform()->LocalPosition();
            GetTransform()->SetLocalPosition({place.x, loweredY, place.z});
            engine::Fade(*canvasGroup, 1, seconds);
            MoveY(*GetTransform(), risenY, seconds).OnComplete(enable);
            break;
        }
        case isThereAtOnce:
            canvasGroup->SetAlpha(1);
            Enable();
            break;
    }
}

void BaseUIForm::Hide() {
    Disable(false);
    DisplayAnimation(false);
    TellScript("CallBackHide");
}

void BaseUIForm::Close(bool beAnimation) {
    Disable(false);
    if (beAnimation) DisplayAnimation(true);
    OnLuaDestroy();
}

// Expects Disable to have run just before: finish then holds the raised number, and a Show that
// follows makes it idle instead of switching the new appearance off.
void BaseUIForm::DisplayAnimation(bool clear) {
    if (!staticData || !canvasGroup) return;
    const float seconds = staticData->appearTime;
    const auto finish = [self = engine::Ref<BaseUIForm>(this), change = changes_, clear] {
        if (self && self->changes_ == change) self->ClearGameObject(clear);
    };
    Tween::Kill(canvasGroup.Get());
    switch (staticData->appearWay) {
        case fades:
        case isThereAtOnce:
            engine::Fade(*canvasGroup, 0, seconds).OnComplete(finish);
            break;
        case grows:
            engine::Fade(*canvasGroup, 0, seconds);
            engine::Scale(*GetTransform(), Vec3(0), seconds).SetEase(Ease::Linear).OnComplete(finish);
            break;
        case rises:
            engine::Fade(*canvasGroup, 0, seconds);
            MoveY(*GetTransform(), loweredY, seconds).OnComplete(finish);
            break;
    }
}

// Acts for Hide, which passes false; after Close, which passes true, the object stays as it is.
void BaseUIForm::ClearGameObject(bool clear) {
    if (!clear) Owner()->SetActive(false);
}

void BaseUIForm::Enable() {
    Owner()->SetActive(true);
    if (canvasGroup) {
        canvasGroup->blocksRaycasts = true;
        canvasGroup->SetInteractable(true);
    }
    EnableTouchOutside(true);
}

void BaseUIForm::Disable(bool visible) {
    ++changes_;
    if (canvasGroup) {
        canvasGroup->blocksRaycasts = false;
        canvasGroup->SetInteractable(false);
    }
    EnableTouchOutside(false);
    Owner()->SetActive(visible);
}

void BaseUIForm::EnableTouchOutside(bool enable) {
    if (engine::Component* closer = Owner()->GetComponent("OutPanelClicked")) closer->SetEnabled(enable);
}

void BaseUIForm::TellScript(std::string_view function) {
    // The flag swallows one message after Init, whichever of Show and Hide comes first, and is
    // cleared by that call. The next one reaches the script.
    if (!std::exchange(initGameObjectStep, false)) CallTableFunction(LuaController, function);
}

void BaseUIForm::OnLuaDestroy() {
    CallTableFunction(LuaController, "OnDestory");
}

int BaseUIForm::GetLayerOrder() const {
    return canvas ? canvas->SortingOrder() : 0;
}

// With fades this holds as soon as alpha leaves 0; with grows and rises not before Enable at the
// end.
bool BaseUIForm::IsShowCanvas() const {
    return canvasGroup && canvasGroup->Alpha() != 0 && canvasGroup->blocksRaycasts &&
           canvasGroup->Interactable();
}
