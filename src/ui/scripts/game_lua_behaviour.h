#pragma once
// How the window scripts of the command framework listen to their controls: one function a control, kept here until it is
// cleared or the component goes. GameLuaBehaviour also shows that a button was pressed before it calls, and hands the
// script's own table to its functions. Windows of the game itself use LuaEventsRegister.

#include <map>
#include <string>

#include "engine/script/handles.h"
#include "engine/ui/input_field.h"
#include "engine/ui/toggle.h"
#include "facade/base.h"

namespace Velder {

class LuaBehaviour : public View {
    TARN_TYPE(LuaBehaviour, View, "Velder.LuaBehaviour")
  public:
    using Function = engine::script::Function;
    static void Describe(engine::TypeBuilder<LuaBehaviour>& type);
    std::string data;

    // Without an object or a function nothing happens, here as below. A second function for the same object is an exception.
    void AddClick(engine::SceneObject* object, const Function& function);
    void RemoveClick(engine::SceneObject* object);  // with whatever else listens to its button
    void ClearClick() { Clear(buttons); }

    // For buttons of the template: they call "OnClick" of the script module that has the object's name.
    void OnClick();
    void OnClickEvent(engine::SceneObject* clicked);

  protected:
    using Functions = std::map<int, Function>;  // by the object's instance id
    static void Add(Functions& functions, const engine::SceneObject& object, const Function& function);
    static void Clear(Functions& functions);  // what still listens calls nothing any more

    Functions buttons;
};

}  // namespace Velder

class GameLuaBehaviour : public Velder::LuaBehaviour {
    TARN_TYPE(GameLuaBehaviour, LuaBehaviour, "GameLuaBehaviour")
  public:
    using Table = engine::script::Table;
    using LuaBehaviour::AddClick;

    // clickType 0 tints the button, 1 lets it swell; with another one nothing is ever called. A second click within half a
    // second, on whichever button, doesn't count.
    void AddClickWithEffect(engine::RectTransform* rect, int clickType, const Table& table,
                            const Function& function);
    void AddClick(engine::RectTransform* rect, const Function& function) {
        AddClickWithEffect(rect, 0, {}, function);
    }
    void AddClick(engine::RectTransform* rect, const Table& table, const Function& function) {
        AddClickWithEffect(rect, 0, table, function);
    }
    void AddToggleClick(engine::Toggle* toggle, const Table& table, const Function& function);
    void AddDropdown(engine::SceneObject* object, const Function& function);
    // A field has one function, for the end of editing or for each change.
    void AddInputFieldEndEdit(engine::SceneObject* object, const Table& table, const Function& function);
    void AddEventInputFieldValueChanged(engine::InputField* field, const Table& table,
                                        const Function& function);

    void ClearDropdown() { Clear(dropdowns); }
    void ClearInputFieldEndEdit() { Clear(inputFieldEndEdits); }
    void ClearAllEvents();

    void Destroyed() override { ClearAllEvents(); }

  private:
    void Press(engine::RectTransform& rect, int clickType, const Table& table, const Function& function);

    double lastCallClickTime = -1;
    Functions dropdowns, inputFieldEndEdits;
};
