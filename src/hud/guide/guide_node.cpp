/*
 * Ties a button or toggle to the guide manager. Started finds the control and listens to it;
 * Update and the enabling and disabling of the component keep the manager's list in step with what
 * is in sight, through ToggleState. A tap ends up in nodeClicked, which the manager reads to see
 * whether the player has done what the step asks.
 */
#include "hud/guide/guide_node.h"

#include "core/upper_rooms.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/canvas.h"
#include "engine/ui/toggle.h"
#include "hud/guide/guide_manager.h"
#include "hud/main_window/main_ui_skill_btn_trigger.h"

void GuideNode::Describe(engine::TypeBuilder<GuideNode>& type) {
    type.Fields<&GuideNode::buttonKey, &GuideNode::buttonId, &GuideNode::IsSmallWinGuide,
                &GuideNode::minScope>();
    type.Fields<&GuideNode::hintType, &GuideNode::nodeClicked>(engine::fieldRuntime);
}

void GuideNode::Started() {
    const engine::SceneObject& object = *Owner();
    for (const bool alsoHidden : {false, true}) {  // one that shows later counts, too
        // Ends the second pass if the first found something, so a toggle that is active wins over
        // a button that is hidden.
        if (Control()) return;
        if ((guideButton = object.GetComponentInChildren<engine::Button>(alsoHidden))) {
            guideButton->onClick.Add(this, &GuideNode::OnClick);
        } else if ((guideToggle = object.GetComponentInChildren<engine::Toggle>(alsoHidden))) {
            guideToggle->onValueChanged.Add(this, &GuideNode::OnValueChange);
        } else if ((guideToggleA = object.GetComponentInChildren<CustomToggleA>(alsoHidden))) {
            guideToggleA->onValueChanged.Add(this, &GuideNode::OnValueChange);
        }
    }
}

void GuideNode::Disabled() {
    // Nothing is reported while the game quits, as leaving would otherwise make the manager act on
    // its guide.
    if (!upper_rooms::isQuitting) ToggleState(false);
}

void GuideNode::ToggleState(bool on) {
    GuideManager* guides = GuideManager::Instance();
    // Only changes get through, so the manager is not told twice of the same state, which it would
    // log as an error.
    if (isOn == on || !guides) return;
    isOn = on;
    on ? guides->RegisterNode(*this) : guides->UnregisterNode(*this);
}

void GuideNode::Update() {
    const bool isInSight = IsInSight();
    // A node with IsSmallWinGuide asks for true even out of sight, so it stays registered and the
    // call changes nothing.
    if (isInSight != isOn) ToggleState(isInSight || IsSmallWinGuide);
}

// Windows that are put away lie far before their canvas.
bool GuideNode::IsInSight() const {
    const engine::Canvas* canvas = engine::CanvasOf(Owner());
    return !canvas || canvas->IsInSight(*GetTransform());
}

void GuideNode::OnClick() {
    OnValueChange(true);
}

void GuideNode::OnValueChange(bool on) {
    GuideManager& guides = *GuideManager::Instance();
    // Taps outside a guide are not kept, or a later step could take them for its own.
    if (!guides.IsGuiding()) return;
    nodeClicked = on;
    // The node has already been unregistered, so the manager may be about to stop the guide; it
    // has to learn that the click did happen. nodeClicked must be set before.
    if (on && !isOn) guides.OnClickedWhileGone(*this);
}

engine::Selectable* GuideNode::Control() const {
    if (guideButton) return guideButton.Get();
    if (guideToggle) return guideToggle.Get();
    return guideToggleA.Get();
}

bool GuideNode::IsVaildButton() const {
    const engine::Selectable* control = Control();
    // A node without a control counts as usable, so a guide can point at plain objects, too.
    return !control || (control->IsActiveAndEnabled() && control->Interactable());
}

engine::RectTransform* GuideNode::GetGuideRect() const {
    const engine::Selectable* control = Control();
    return control ? engine::RectOf(control->Owner()) : nullptr;
}

bool GuideNode::IsShowGuideNode() const {
    return Owner()->IsActive() && (IsSmallWinGuide || IsInSight());
}

void GuideNode::InvokeManually() {
    if (guideButton) {
        // A skill button acts on press and release, so both are played before the click itself.
        if (auto* skill = guideButton->GetComponent<MainUISkillBtnTrigger>()) {
            skill->OnPointerDown();
            skill->OnPointerUp();
        }
        guideButton->RaiseClick();
    } else if (guideToggle) {
        guideToggle->onValueChanged(true);
    } else if (guideToggleA) {
        guideToggleA->onValueChanged(true);
    }
}
