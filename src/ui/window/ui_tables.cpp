/*
 * Looks up window settings in the game's static data and still answers when that data isn't there.
 * Each call fetches the data center anew, tests each pointer on the way and falls back to null,
 * false or a fixed number. Nothing is kept between calls.
 */
#include "ui/window/ui_tables.h"

#include "data/game_data.h"
#include "data/schema/windows.h"

namespace ui_tables {

namespace {

const EnvVar* Values() {
    const VoskStaticDataCenter* center = game::Data();
    return center ? center->envVar.Get() : nullptr;
}

}  // namespace

const VoskStaticDataUIEle* FindWindow(std::string_view name) {
    const VoskStaticDataCenter* center = game::Data();
    return center && center->uiTable ? center->uiTable->findItemWithId(name) : nullptr;
}

const VoskStaticDataCanvasRootEle* FindCanvasRoot(std::string_view name) {
    const VoskStaticDataCenter* center = game::Data();
    return center && center->canvasRoot ? center->canvasRoot->findItemWithId(name) : nullptr;
}

bool HasSeveralCanvasRoots() {
    const EnvVar* values = Values();
    return values && values->isEnableMultipleCanvasRoot;
}

float DelayDestroySeconds() {
    constexpr float usual = 5;
    const EnvVar* values = Values();
    // The fallback stands in for a missing record only; a record that holds 0 gives 0.
    return values ? values->delayDestroyWindowTime : usual;
}

int NewServerAgeDays() {
    constexpr int usual = 8;
    const EnvVar* values = Values();
    return values ? values->newServerAgeDay : usual;
}

}  // namespace ui_tables
