/*
 * SetResize adds up padding, gaps and cells along the list's direction and writes the sum to
 * tableView, leaving the other direction alone. LayoutHelper::SetSize works on a single element
 * instead and sets its least width. Neither keeps anything between calls.
 */
#include "ui/widgets/layout_parts.h"

#include "core/log.h"
#include "engine/script/binder.h"

void Paper::Describe(engine::TypeBuilder<Paper>& type) {
    type.Fields<&Paper::Front, &Paper::Back>();
}

void ResizeSupport::Describe(engine::TypeBuilder<ResizeSupport>& type) {
    using T = ResizeSupport;
    type.Fields<&T::layoutType, &T::layoutGroup, &T::tableView, &T::cell>();
}

void ResizeSupport::SetResize(int32_t count) {
    if (!layoutGroup || !tableView || !cell) {
        LogMgr::LogAlert("ui is null failed to set resize");
        return;
    }
    const bool isRow = layoutType == LayoutType::hori;
    // The group has to be of the kind that layoutType names; otherwise the cast gives null and the
    // size stays unchanged.
    const engine::LineLayoutGroup* line =
        isRow ? static_cast<engine::LineLayoutGroup*>(
                    engine::As<engine::HorizontalLayoutGroup>(layoutGroup.Get()))
              : engine::As<engine::VerticalLayoutGroup>(layoutGroup.Get());
    if (!line) {
        LogMgr::LogAlert(isRow ? "horizontal is null!" : "vertical is null!");
        return;
    }
    const engine::Vec4 padding = line->Padding();
    // A negative count is taken as 0, and no cells means no gaps, so an empty list is as long as
    // its padding.
    const auto cells = static_cast<float>(std::max(count, 0)), gaps = std::max(cells - 1, 0.0f);
    engine::Vec2 size = tableView->SizeDelta();
    const int axis = isRow ? 0 : 1;
    // Four cells of 100 with a spacing of 5 and padding of 10 at both ends give 20 + 15 + 400 =
    // 435.
    size[axis] = (isRow ? padding.x + padding.y : padding.z + padding.w) + gaps * line->Spacing() +
                 cells * cell->SizeDelta()[axis];
    tableView->SetSizeDelta(size);
}

void LayoutHelper::SetSize(const engine::Transform& ui, float value) {
    auto* element = ui.GetComponent<engine::LayoutElement>();
    if (!element) throw std::invalid_argument(ui.Owner()->Path() + " has no LayoutElement");
    element->SetMin(0, value);
}

void BindLayoutParts(engine::script::Binder& binder) {
    binder.Class<ResizeSupport>().Methods<&ResizeSupport::SetResize>();
    // Scripts may pass a transform or a scene object; the second form fetches the transform
    // itself.
    binder.Class<LayoutHelper>("LayoutHelper")
        .Methods<&LayoutHelper::SetSize>()
        .StaticMethod("SetSize", [](const engine::SceneObject& ui, float value) {
            LayoutHelper::SetSize(*ui.GetTransform(), value);
        });
}
