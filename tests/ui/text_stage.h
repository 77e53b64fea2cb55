#pragma once
// A canvas, a font, and scripts that know the components by the names of their objects.

#include "../engine/sample_font.h"
#include "../engine/ui_stage.h"
#include "engine/script/state.h"
#include "engine/ui/text.h"
#include "script/bindings.h"

class TextStage : public UiStage {
  protected:
    TextStage() {
        BindAll(scripts);
        engine::Text::SetDefaultFont(LoadSampleFont());
    }
    ~TextStage() override {
        engine::World::Get().Clear();  // before the scripts whose functions it holds
        engine::Text::SetDefaultFont(nullptr);
    }

    // Its pivot is its lower left corner.
    engine::SceneObject* Object(std::string_view name, const engine::Rect& place = {0, 0, 100, 100},
                                engine::SceneObject* parent = nullptr) {
        engine::SceneObject* object = Box(parent ? parent : canvas, name, place);
        object->GetComponent<engine::Image>()->DestroyNow();
        return object;
    }
    template <class T>
    T* Add(std::string_view name, const engine::Rect& place = {0, 0, 100, 100},
           engine::SceneObject* parent = nullptr) {
        return AddTo<T>(Object(name, place, parent));
    }
    template <class T>
    T* AddTo(engine::SceneObject* object) {
        T* component = object->AddComponent<T>();
        scripts.Globals().Set(object->name, component);
        return component;
    }
    std::string Run(const std::string& script) {
        return scripts.RunText<engine::script::Value>(script, "=test").Text();
    }

    engine::script::State scripts;
};
