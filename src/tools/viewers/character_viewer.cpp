/*
 * Builds the viewer's controls by copying patterns of the scene. Started finds the places for them
 * and has InitCharacterInfo make a button for each character; a click on one goes through
 * SwichCharater to InitSingleCharacterUI, which makes skin toggles and attachment dropdowns and
 * remembers each beside its data. A click on a skin or a new attachment leads to RefreshView,
 * which collects the choices and then raises onRefresh. Animator controls are made separately by
 * InitanimatorUI, and the subclasses decide what those do and where the skin list hangs.
 */
#include "tools/viewers/character_viewer.h"

#include <filesystem>

#include "camera/camera_parts.h"
#include "core/log.h"
#include "engine/gfx/camera.h"
#include "engine/platform/input.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "engine/script/binder.h"
#include "engine/ui/dropdown.h"
#include "engine/ui/slider.h"
#include "ui/input/event_listeners.h"
#include "ui/window/ui_controller.h"

using engine::SceneObject;
using Kind = engine::AnimatorParameter::Kind;

namespace {

SceneObject* ChildAt(const SceneObject* parent, size_t index) {
    // A null parent or an index past the end gives null, so calls can be nested without checks
    // between them, as the SkinList methods do.
    return parent && index < parent->Children().size() ? parent->Children()[index] : nullptr;
}

void SetLabel(const SceneObject& object, size_t child, std::string_view text) {
    const SceneObject* label = ChildAt(&object, child);
    if (auto* shown = label ? label->GetComponentInChildren<engine::Text>(true) : nullptr)
        shown->SetText(text);
}

std::string FileName(const std::string& path) {
    // Only the last extension goes: "a/knight_01.prefab" becomes "knight_01".
    return std::filesystem::path(path).stem().string();
}

void Clear(SceneObject* parent) {
    if (parent) Corvel::UI::UIController::DestroyGameObjectChildren(*parent);
}

// Null, with a line in the log, when the scene lacks the pattern or the place.
SceneObject* Copy(const engine::Ref<SceneObject>& pattern, SceneObject* parent, size_t label,
                  std::string_view text) {
    if (!pattern || !parent) {
        engine::LogError("The viewer's scene has no pattern or no place for {0}", text);
        return nullptr;
    }
    SceneObject* copy = engine::Instantiate(*pattern, parent);
    // A pattern may itself be hidden in the scene, and its copies would then be hidden too.
    copy->SetActive(true);
    SetLabel(*copy, label, text);
    return copy;
}

SceneObject* Find(std::string_view name) {
    return engine::World::Get().FindObject(name);
}

}  // namespace

void CharacterViewerBase::Describe(engine::TypeBuilder<CharacterViewerBase>& type) {
    using V = CharacterViewerBase;
    type.Fields<&V::button, &V::toggle, &V::dropDown, &V::characterViewSlider, &V::CharacterViewToggle,
                &V::proxyAnimator>();
}

void CharacterViewerBase::Started() {
    // The places come first: InitCharacterInfo puts its buttons into nameContent, and one
    // subclass's SkinSwitch simply returns skins.
    nameContent = Find("CharContent");
    skinAndAttachContent = Find("SkinAndAttach");
    skins = Find("Skins");
    AnimatorCtrl = Find("AnimatorCtrl");
    SceneObject* manager = Find("GameManager");
    SceneObject::Create("CharacterViewProxy", manager ? manager : Owner());
    if (auto* skinSwitch = VuiEventListener::Get(SkinSwitch()))
        skinSwitch->onClick = {this, &CharacterViewerBase::SkinsDropDownOnOff};
    InitCharacterInfo();
}

void CharacterViewerBase::InitCharacterInfo() {
    // A scene that has descriptions brings them along.
    characterViewerDataManager = GetComponent<CharacterViewerDataManager>();
    // An added manager has no characters, so the loop below then makes no buttons.
    if (!characterViewerDataManager)
        characterViewerDataManager = Owner()->AddComponent<CharacterViewerDataManager>();
    characterViewerDataManager->InitializateCharactersInfo();
    for (const CharacterViewInfoNode& character : characterViewerDataManager->allCharacterViewInfoNode) {
        // The file name is both the key here and the button's label, and SwichCharater gets from
        // one to the other by the text. File names must therefore differ, or two buttons lead to
        // the same character.
        Characters.Set(character.fileName, character);
        if (SceneObject* made = Copy(button, nameContent.Get(), 0, character.fileName))
            VuiEventListener::Get(made)->onClick = {this, &CharacterViewerBase::SwichCharater};
    }
    LogMgr::LogParam(LogMgr::Editor, "载入角色外观信息完毕");
}

void CharacterViewerBase::SwichCharater(SceneObject* clicked) {
    const SceneObject* label = ChildAt(clicked, 0);
    // The label is read from the first child, where Copy wrote it in InitCharacterInfo; the two
    // indices have to agree.
    const auto* text = label ? label->GetComponentInChildren<engine::Text>(true) : nullptr;
    const CharacterViewInfoNode* character = text ? Characters.Find(text->GetText()) : nullptr;
    if (character) {
        InitSingleCharacterUI(*character);
    } else {
        LogMgr::ErrorParam(LogMgr::Character, "Error ");
    }
}

void CharacterViewerBase::InitSingleCharacterUI(const CharacterViewInfoNode& character) {
    // Both lists point at controls that are about to be destroyed, and RefreshView would go on
    // reading the previous character's paths from them.
    skinToggleAndPaths.clear();
    ToggleAttachAndPaths.clear();
    Clear(SkinList());
    for (const std::string& path : character.skins) AddSkin(path);

    Clear(skinAndAttachContent.Get());
    engine::OrderedMap<MountPoint, std::vector<AttachPointAndPath>> byMount;
    for (const AttachPointAndPath& attachment : character.attachPointAndPaths) {
        std::vector<AttachPointAndPath>& choices = byMount[attachment.mountPoint];
        // Each mount's choices begin with an empty attachment. With two attachments on a mount
        // there are three choices, and position 2 in the dropdown is the second attachment.
        if (choices.empty()) choices.push_back({attachment.mountPoint, {}});
        choices.push_back(attachment);
    }
    for (const auto& [mount, choices] : byMount) AddAttachments(mount, choices);
}

void CharacterViewerBase::AddSkin(const std::string& path) {
    SceneObject* made = Copy(toggle, SkinList(), 1, FileName(path));
    if (!made) return;
    VuiEventListener::Get(made)->onClick = {this, &CharacterViewerBase::Load};
    // The path is kept beside its toggle because the label shows only the file name. A pattern
    // without a toggle leaves a null here, which RefreshView skips.
    skinToggleAndPaths.emplace_back(made->GetComponentInChildren<engine::Toggle>(), path);
}

void CharacterViewerBase::AddAttachments(MountPoint mount, const std::vector<AttachPointAndPath>& choices) {
    SceneObject* made = Copy(dropDown, skinAndAttachContent.Get(), 0,
                             DescribeEnum(mount).NameOf(static_cast<int64_t>(mount)));
    auto* list = made ? made->GetComponentInChildren<engine::Dropdown>() : nullptr;
    if (!list) return;
    std::vector<std::string> names = {"null"};
    // Starts at 1 because "null" already stands for the empty choice at 0. Names and choices must
    // stay equally long and in the same order, since RefreshView uses the dropdown's position as
    // an index into choices.
    for (size_t i = 1; i < choices.size(); ++i)
        names.push_back(AttachmentName(FileName(choices[i].attachPath)));
    list->ClearOptions();
    list->AddOptions(names);
    list->onValueChanged.Add({this, [this](int) { RefreshView(); }});
    ToggleAttachAndPaths.emplace_back(list, choices);
}

void CharacterViewerBase::RefreshView() {
    // The choices are collected anew on each call, so a skin switched off simply no longer
    // appears.
    chosenSkins_.clear();
    chosenAttachments_.clear();
    for (const auto& [skin, path] : skinToggleAndPaths) {
        if (skin && skin->IsOn()) chosenSkins_.push_back(path);
    }
    for (const auto& [list, choices] : ToggleAttachAndPaths) {
        // A dropdown left on "null" still adds an entry, with its mount and an empty path, so a
        // listener can tell which mounts are to be bare.
        if (list) chosenAttachments_.push_back(choices[static_cast<size_t>(list->Value())]);
    }
    // Comes last, so that listeners find both lists complete.
    onRefresh();
}

void CharacterViewerBase::SkinsDropDownOnOff(SceneObject* clicked) {
    if (SceneObject* panel = SkinPanel(*clicked)) panel->SetActive(!panel->IsActive());
}

void CharacterViewerBase::InitanimatorUI() {
    // Done before the check, so the old controls also vanish when there is no animator or
    // controller.
    Clear(AnimatorCtrl.Get());
    if (!proxyAnimator || !proxyAnimator->Controller()) return;
    for (const Parameter& parameter : proxyAnimator->Controller()->Base().parameters) AddControl(parameter);
}

void CharacterViewerBase::AddControl(const Parameter& parameter) {
    SceneObject* place = AnimatorCtrl.Get();
    // Triggers get a button, bools a toggle, and the remaining kinds, Float and Int, share the
    // slider. The handlers capture a copy of the parameter, as the reference may not outlive this
    // call. The type of the second argument picks the overload of AnimatorFunction: 0.f goes to
    // the float one, isOn to the bool one.
    if (parameter.kind == Kind::Trigger) {
        if (SceneObject* made = Copy(button, place, 0, parameter.name))
            VuiEventListener::Get(made)->onClick = {
                this, [=, this](SceneObject*) { AnimatorFunction(parameter, 0.f); }};
    } else if (parameter.kind == Kind::Bool) {
        SceneObject* made = Copy(CharacterViewToggle, place, 1, parameter.name);
        if (auto* shown = made ? made->GetComponentInChildren<engine::Toggle>() : nullptr)
            shown->onValueChanged.Add({this, [=, this](bool isOn) { AnimatorFunction(parameter, isOn); }});
    } else {
        SceneObject* made = Copy(characterViewSlider, place, 1, parameter.name);
        // The slider is the first child of the copy and the label the second, hence the 1 passed
        // to Copy and the 0 here.
        const SceneObject* holder = ChildAt(made, 0);
        if (auto* shown = holder ? holder->GetComponent<engine::Slider>() : nullptr)
            shown->onValueChanged.Add({this, [=, this](float value) { AnimatorFunction(parameter, value); }});
    }
}

// --- CharaterViwer

void CharaterViwer::AnimatorFunction(const Parameter& parameter, float value) {
    if (!proxyAnimator) return;
    // A slider at 5 sets a Float to 0.5, while an Int loses its fraction, so 3.7 sets 3. A trigger
    // ignores the value, and a Bool is left to the other overload.
    switch (parameter.kind) {
        case Kind::Float:
            return proxyAnimator->SetFloat(parameter.name, value * 0.1f);
        case Kind::Int:
            return proxyAnimator->SetInteger(parameter.name, static_cast<int>(value));
        case Kind::Trigger:
            return proxyAnimator->SetTrigger(parameter.name);
        case Kind::Bool:
            return;
    }
}

void CharaterViwer::AnimatorFunction(const Parameter& parameter, bool value) {
    if (proxyAnimator && parameter.kind == Kind::Bool) proxyAnimator->SetBool(parameter.name, value);
}

void CharaterViwer::Update() {
    // Started makes no animator controls; they appear with this key or when a script calls
    // InitanimatorUI.
    if (engine::Input::Get().IsKeyPressed(engine::Key::A)) InitanimatorUI();
}

SceneObject* CharaterViwer::SkinSwitch() const {
    return skins.Get();
}

SceneObject* CharaterViwer::SkinPanel(const SceneObject& clicked) const {
    // The panel is the second child of the switch, which is skins itself, so SkinList enters the
    // same panel through child 1.
    return ChildAt(&clicked, 1);
}

SceneObject* CharaterViwer::SkinList() const {
    return ChildAt(ChildAt(ChildAt(skins.Get(), 1), 0), 0);
}

// --- CharacterViewer

void CharacterViewer::Describe(engine::TypeBuilder<CharacterViewer>& type) {
    type.Fields<&CharacterViewer::characterObserve>(engine::fieldRuntime);
}

void CharacterViewer::Started() {
    // Runs first because it finds the places and builds the interface; the observer is an addition
    // to that.
    Super::Started();
    characterObserve = Owner()->AddComponent<CharacterObserve>();
    if (const engine::Camera* camera = engine::Camera::Main())
        characterObserve->camera = camera->GetTransform();
}

SceneObject* CharacterViewer::SkinSwitch() const {
    return Find("SkinsButton");
}

SceneObject* CharacterViewer::SkinPanel(const SceneObject& clicked) const {
    // Here the panel isn't below the button but beside it, as the first child of their common
    // parent.
    return ChildAt(clicked.Parent(), 0);
}

SceneObject* CharacterViewer::SkinList() const {
    return ChildAt(ChildAt(ChildAt(skins.Get(), 0), 0), 0);
}

std::string CharacterViewer::AttachmentName(std::string fileName) const {
    // "knight_weapon_sword" gives "sword". Without an underscore rfind returns npos, and adding 1
    // wraps to 0, so the whole name stays.
    return fileName.substr(fileName.rfind('_') + 1);
}

// Scripts subscribe to onRefresh and then read ChosenSkins and ChosenAttachments, which have no
// setters here.
void BindCharacterViewer(engine::script::Binder& binder) {
    binder.Class<CharacterViewerBase>()
        .Methods<&CharacterViewerBase::InitanimatorUI, &CharacterViewerBase::RefreshView,
                 &CharacterViewerBase::SwichCharater>()
        .Properties<&CharacterViewerBase::ChosenSkins, &CharacterViewerBase::ChosenAttachments>()
        .Fields<&CharacterViewerBase::onRefresh>();
}
