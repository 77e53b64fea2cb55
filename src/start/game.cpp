/*
 * Starts the facade, then the event centre, which must be running before it is given its log, and
 * processes it at each update.
 */
#include "start/game.h"

#include "facade/facade.h"
#include "messages/events/c_log.h"
#include "messages/events/time_events.h"

void game::Started() {
    AppFacade::Instance()->StartUp();
    StartEventCenter();
    EventCenter::Self->SetLog(std::make_shared<CLog>());
}

void game::Update() {
    ProcessEventCenter();
}
