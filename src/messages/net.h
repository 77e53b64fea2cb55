#pragma once
// The facade of the message framework's connection. Its events belong to one event centre, which Init
// chooses; before that nothing here has an effect.

#include <cstdint>
#include <string>
#include <string_view>

#include "messages/events/event.h"

class Net {
  public:
    static inline std::shared_ptr<EventCenter> gNetEventCenter;
    static inline EventPtr msUIWaitEffect;  // what shows the player that an answer is awaited

    static void Init();  // takes the global centre
    // Starts an event of the new name at once.
    static void Register(std::string_view netEventName, const FactoryPtr& factory);
    static EventPtr StartEvent(std::string_view netEvent);
    static EventPtr Start(std::string_view netEvent) { return StartEvent(netEvent); }

    // As EventCenter::InitNet.
    static void StartConnect(const std::string& strIP, int port, bool bDNS, EventPtr connectFinishEvt,
                             const std::string& closeEvent, const std::string& connectFailEvent, int tryCount,
                             float overTime);
    static void Stop();  // without the event that tells of a lost connection

    // Around each request of the game.
    static void StartWaitEffect() {}
    static void StopWaitEffect();

    // An address packed into 64 bits: unused, port, and the four numbers of an IPv4 address from the first
    // on, each behind the one before. False when that gives no usable address; ports above 32,767 never do.
    static bool ParseIp(uint64_t ipAddr, std::string& ip, int& port);
};

namespace COMMON_DEF {

// The protocol's definitions, for scripts that want to share theirs.
struct CommonDef {
    static inline Data Descriptor;
};

}  // namespace COMMON_DEF
