#include "ui/ui_button_event.h"

#include "messages/game_common.h"

std::shared_ptr<NiceData> GameCommon::GetButtonData(engine::SceneObject* parent,
                                                    std::string_view buttonName) {
    const auto* button = FindComponent<UIButtonEvent>(parent, buttonName);
    return button ? button->mData : nullptr;
}
