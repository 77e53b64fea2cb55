/*
 * Hands registrations, starts and connects to the event centre that Init took. Init copies the
 * global pointer once, so it has to run after that centre is made, and again if another replaces
 * it. ParseIp stands apart and needs no centre.
 */
#include "messages/net.h"

#include "engine/base/format.h"
#include "messages/events/event_center.h"
#include "messages/events/tcp_client_net.h"
#include "messages/resources_update.h"

void Net::Init() {
    gNetEventCenter = EventCenter::Self;
    if (gNetEventCenter) ResourcesUpdate::RegisterNetEvent();
}

void Net::Register(std::string_view netEventName, const FactoryPtr& factory) {
    if (!gNetEventCenter) return;
    gNetEventCenter->RegisterEvent(netEventName, factory);
    gNetEventCenter->StartEvent(netEventName);
}

EventPtr Net::StartEvent(std::string_view netEvent) {
    return gNetEventCenter ? gNetEventCenter->StartEvent(netEvent) : nullptr;
}

void Net::StartConnect(const std::string& strIP, int port, bool bDNS, EventPtr connectFinishEvt,
                       const std::string& closeEvent, const std::string& connectFailEvent, int tryCount,
                       float overTime) {
    if (!gNetEventCenter) return;
    gNetEventCenter->InitNet(strIP, port, bDNS, std::move(connectFinishEvt), closeEvent, connectFailEvent,
                             tryCount, overTime);
}

void Net::Stop() {
    // The centre can exist without a net tool, and then there is nothing to close.
    if (!gNetEventCenter || !gNetEventCenter->NetTool()) return;
    gNetEventCenter->NetTool()->Close(false);
    gNetEventCenter->InitReadyNet();
}

void Net::StopWaitEffect() {
    if (msUIWaitEffect) msUIWaitEffect->Finish();
}

bool Net::ParseIp(uint64_t ipAddr, std::string& ip, int& port) {
    const auto part = [ipAddr](int bit) { return static_cast<uint8_t>(ipAddr >> bit); };
    ip = engine::Format("{0}.{1}.{2}.{3}", part(32), part(40), part(48), part(56));
    // Bits 16 to 31, read as a signed number: 0x1F90 gives 8080, while 0x9C40 gives -25536 and so
    // false. Both outputs are written even then.
    port = static_cast<int16_t>(ipAddr >> 16);
    return port > 0;
}
