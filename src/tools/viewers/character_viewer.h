#pragma once
// Scenes for artists: a list of characters, the skins and attachments of the one that was chosen, and a control for
// each parameter of an animator. Everything is made from patterns of the scene.

#include "engine/animation/animator.h"
#include "engine/base/callback.h"
#include "engine/base/ordered_map.h"
#include "tools/viewers/character_info.h"

class CharacterObserve;

namespace engine {
class Dropdown;
class Toggle;
}  // namespace engine

class CharacterViewerBase : public engine::Component {
    TARN_TYPE(CharacterViewerBase, engine::Component, "CharacterViewerBase")
  public:
    static void Describe(engine::TypeBuilder<CharacterViewerBase>& type);
    using SceneObject = engine::SceneObject;
    using Parameter = engine::AnimatorParameter;
    template <class Control, class Value>
    using Controls = std::vector<std::pair<engine::Ref<Control>, Value>>;

    engine::OrderedMap<std::string, CharacterViewInfoNode> Characters;  // by file name

    // Found by their names when the viewer starts
    engine::Ref<SceneObject> nameContent, skinAndAttachContent, skins, AnimatorCtrl;

    // Patterns
    engine::Ref<SceneObject> button;               // a label below
    engine::Ref<SceneObject> toggle;               // the label is the second child
    engine::Ref<SceneObject> dropDown;             // likewise the first
    engine::Ref<SceneObject> characterViewSlider;  // a slider, then a label
    engine::Ref<SceneObject> CharacterViewToggle;  // like `toggle`

    engine::Ref<CharacterViewerDataManager> characterViewerDataManager;
    engine::Ref<engine::Animator> proxyAnimator;  // of the character on show

    Controls<engine::Toggle, std::string> skinToggleAndPaths;
    Controls<engine::Dropdown, std::vector<AttachPointAndPath>> ToggleAttachAndPaths;  // option by option

    void InitCharacterInfo();
    void SwichCharater(SceneObject* clicked);  // the character whose name stands on the button
    void InitSingleCharacterUI(const CharacterViewInfoNode& character);
    void RefreshView();
    void Load(SceneObject*) { RefreshView(); }
    void SkinsDropDownOnOff(SceneObject* clicked);
    void InitanimatorUI();

    // What was chosen when RefreshView last looked, and a notice that it has. The scene's scripts dress the model.
    engine::Event<> onRefresh;
    const std::vector<std::string>& ChosenSkins() const { return chosenSkins_; }
    const std::vector<AttachPointAndPath>& ChosenAttachments() const { return chosenAttachments_; }

    void Started() override;

  protected:
    CharacterViewerBase() = default;

    virtual SceneObject* SkinSwitch() const = 0;  // shows and hides the list of skins
    virtual SceneObject* SkinPanel(const SceneObject& clicked) const = 0;  // which holds that list
    virtual SceneObject* SkinList() const = 0;
    virtual std::string AttachmentName(std::string fileName) const { return fileName; }
    virtual void AnimatorFunction(const Parameter& parameter, float value) {}
    virtual void AnimatorFunction(const Parameter& parameter, bool value) {}

  private:
    void AddSkin(const std::string& path);
    void AddAttachments(MountPoint mount, const std::vector<AttachPointAndPath>& choices);
    void AddControl(const Parameter& parameter);

    std::vector<std::string> chosenSkins_;
    std::vector<AttachPointAndPath> chosenAttachments_;
};

// The controls drive the animator; the key A makes them anew.
class CharaterViwer : public CharacterViewerBase {
    TARN_TYPE(CharaterViwer, CharacterViewerBase, "CharaterViwer")
  public:
    void AnimatorFunction(const Parameter& parameter, float value) override;
    void AnimatorFunction(const Parameter& parameter, bool value) override;
    void Update() override;

  protected:
    SceneObject* SkinSwitch() const override;
    SceneObject* SkinPanel(const SceneObject& clicked) const override;
    SceneObject* SkinList() const override;
};

// The camera goes around the character; the animator's controls only show what there is.
class CharacterViewer : public CharacterViewerBase {
    TARN_TYPE(CharacterViewer, CharacterViewerBase, "CharacterViewer")
  public:
    static void Describe(engine::TypeBuilder<CharacterViewer>& type);
    engine::Ref<CharacterObserve> characterObserve;

    void Started() override;

  protected:
    SceneObject* SkinSwitch() const override;
    SceneObject* SkinPanel(const SceneObject& clicked) const override;
    SceneObject* SkinList() const override;
    std::string AttachmentName(std::string fileName) const override;  // what follows the last "_"
};
