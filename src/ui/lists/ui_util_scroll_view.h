#pragma once
// Ties script functions to scroll views and sliders, for code that has one at hand. An endless scroll view is looked for at
// "ScrollView/Content" below the given object.

#include <string>

#include "engine/script/handles.h"
#include "engine/ui/rect_transform.h"

class UIUtilScrollView {
  public:
    void Init(engine::SceneObject* scrollView, const std::string& itemAssetsPath, int itemCount);
    void AddScrollListener(engine::SceneObject* go,
                           const engine::script::Function& luafunc);  // without arguments
    static void AddRefreshItem(engine::SceneObject* obj, const engine::script::Function& luafunc);
    static int GetItemIndex(const engine::RectTransform* item);  // the entry that it shows
};

class UIUtilSlider {
  public:
    static void AddValueChangeEvent(engine::Transform* sliderT, const engine::script::Table& table,
                                    const engine::script::Function& func);  // func(table)
};
