/*
 * Adds the window's string to the engine's description of its type.
 */
#include "ui/window/ui_window_asset.h"

void UIWindowAsset::Describe(engine::TypeBuilder<UIWindowAsset>& type) {
    type.Fields<&UIWindowAsset::StringArgument>();
}
