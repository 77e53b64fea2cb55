#include "ui/widgets/toggle_follower.h"

#include <algorithm>

using engine::Toggle;

bool ToggleFollower::IsFollowed(const Toggle& toggle) const {
    return std::find(followed_.begin(), followed_.end(), &toggle) != followed_.end();
}

void ToggleFollower::Follow(Toggle& toggle) {
    if (!IsFollowed(toggle)) {
        followed_.emplace_back(&toggle);
        toggle.onValueChanged.Add(this, [this, changed = engine::Ref(&toggle)](bool) {
            if (changed) ToggleChanged(*changed);
        });
    }
    ShowToggle(toggle);
}

void OneToggleFollower::Describe(engine::TypeBuilder<OneToggleFollower>& type) {
    type.Fields<&OneToggleFollower::toggle>();
}

void OneToggleFollower::Enabled() {
    if (toggle) Follow(*toggle);
}

// Whoever has set the window up may also have switched the toggle off for the player, which is no change of its state.
void OneToggleFollower::Started() {
    if (toggle) Follow(*toggle);
}

void OneToggleFollower::ShowToggle(Toggle& changed) {
    if (toggle == &changed) ShowState(changed.IsOn());
}
