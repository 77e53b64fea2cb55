/*
 * Asks a script function for a table and turns its entries into a drop-down's options, collecting
 * the texts before the old options are cleared.
 */
#include "ui/widgets/ui_util_lists.h"

#include "engine/scene/scene_object.h"
#include "engine/ui/dropdown.h"

void UIUtilDropDown::AddOptionsFunc(engine::SceneObject* object, engine::script::Function func,
                                    const engine::script::Value& parameter) {
    std::vector<std::string> texts;
    const bool isOk = engine::CallGuarded("A drop-down's options", [&] {
        const auto options = func.Call<engine::script::Table>(parameter, 1);
        for (int i = 1; options && i <= options.Length(); ++i)
            texts.push_back(options.Get<engine::script::Value>(i).Text());
    });
    // Released before the early return, so a failed call lets go of it too.
    func.Release();
    auto* dropdown = object ? object->GetComponent<engine::Dropdown>() : nullptr;
    if (!isOk || !dropdown) return;
    dropdown->ClearOptions();
    dropdown->AddOptions(texts);
}
