/*
 * Gathers the registrations of four sources in one call, the engine's types first; the last covers
 * three classes named here directly, so a new class has to join one of these.
 */
#include "start/client_types.h"

#include "data/data_types.h"
#include "engine/engine_types.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "launcher/alert_window.h"
#include "launcher/launcher_update.h"
#include "launcher/version_manager.h"
#include "start/start_up.h"

void RegisterClientTypes() {
    engine::RegisterEngineTypes();
    RegisterDataTypes();
    start_up::RegisterManagerTypes();
    engine::RegisterTypes<TarnGame::Launcher::LauncherUpdate, TarnGame::Launcher::AlertWindow,
                          Vosk::Model::VoskZoneList>();
}
