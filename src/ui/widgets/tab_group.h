#pragma once
// Watches a window's tabs: shows by text colour, size and pictures which one is on, and tells the script of each newly
// chosen one, as func(table, tab) or func(tab). Each tab carries a toggle; that one goes off when another goes on is the
// matter of their ToggleGroup.

#include "engine/script/handles.h"
#include "ui/widgets/toggle_follower.h"

namespace engine {
class Text;
}

class TabGroup : public ToggleFollower {
    TARN_TYPE(TabGroup, ToggleFollower, "TabGroup")
  public:
    static void Describe(engine::TypeBuilder<TabGroup>& type);
    TARN_CLASS_ENUM(TextChange, uint8_t, Normal, TextGray)
    TARN_CLASS_ENUM(HasAnimator, uint8_t, YES, NO)
    using Function = engine::script::Function;
    using Table = engine::script::Table;

    bool onSelFadeOut = false;    // the chosen tab's own picture is transparent, those of the others aren't
    bool onImageDisable = false;  // the pictures below a tab show only while it is on
    bool IsScale = false;
    float ScaleOn = 1, ScaleOff = 1;
    TextChange textChange = TextChange::Normal;  // TextGray: texts take the colours below
    engine::Color onColr, offColor, disColor;
    HasAnimator hasAnimator = HasAnimator::YES;  // the tabs' texts have an animator with a flag "isOn"
    bool EnableReCallSameTab = false;            // tells of the last reported tab again
    Table lTable;
    Function lCallBack;
    std::vector<engine::Ref<engine::SceneObject>> Tabs;
    engine::Ref<engine::SceneObject> LastOn;  // the one last reported

    void AddChangeValueListener(const Table& lua, const Function& func);
    void AddChangeValueListerner(const Function& func) { lCallBack = func; }  // one at a time

    // These count the group's own children from 1; others are ignored.
    void EnableToggle(int idx, bool enable);
    void SetTabOn(int idx);
    void SetTabOn(engine::SceneObject* tab);
    void HandleTabOffImage(const engine::SceneObject* ontab);

    void Enabled() override;

  private:
    void ShowToggle(engine::Toggle& toggle) override;
    void ToggleChanged(engine::Toggle& toggle) override { ChangeValue(toggle.IsOn(), *toggle.Owner()); }
    void ChangeValue(bool ison, engine::SceneObject& tab);
    void SetTogState(engine::SceneObject& tab);
    void SetTextAnimatorBool(const engine::SceneObject& tab, bool ison);
    static void ChangeChildren(engine::SceneObject& tab);
    engine::SceneObject* Child(int idx) const;

    // Of the texts that show the disabled colour.
    std::vector<std::pair<engine::Ref<engine::Text>, engine::Color>> ownColors_;
};
