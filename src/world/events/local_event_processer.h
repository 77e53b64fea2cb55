#pragma once
// What happens in an event area, one class for each kind of event.

#include <memory>

#include "world/events/map_block_event_area.h"

class LocalEventProcesser {
  public:
    virtual ~LocalEventProcesser() = default;
    virtual void OnInit(const EventAreaInfo& info) {}
    virtual void OnEnter(const EventAreaInfo& info) {}
    virtual void OnLeave(const EventAreaInfo& info) {}
    virtual void OnDestroy(const EventAreaInfo& info) {}
    virtual void OnUpdate(float dt, const EventAreaInfo& info) {}
    virtual void OnTargetLoaded() {}
    virtual void OnTargetUnloaded() {}

    MapBlockEventArea* owner = nullptr;
};

// Null, with an error, for types that do nothing.
std::unique_ptr<LocalEventProcesser> MakeProcesser(EventAreaInfo::EventType type);
