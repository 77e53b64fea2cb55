#pragma once
// What somebody reads who looks for a fault in one actor: what it is told to do, as long as its `debugCommand` is on.

#include "core/log.h"
#include "entity/proxies/entity_proxy.h"

template <class... Args>
void Trace(const EntityProxy* proxy, std::string_view format, const Args&... args) {
    if (proxy && proxy->debugCommand) LogMgr::LogAlertFormat(format, args...);
}
