#include "engine/base/console.h"
#include "messages/db_client.h"
#include "messages/events/event_center.h"
#include "messages/events/tcp_client_net.h"

namespace {

// Opens the way past the socket.
struct Line : TcpClientNet {
    static void Take(TcpClientNet& net, std::span<const uint8_t> bytes) {
        (net.*&Line::mRevBuffer).write(bytes, static_cast<int>(bytes.size()));
        (net.*&Line::_ReceivePacket)();
    }
};

// Lets it wait for the answer with that number.
template <class Request>
void Expect(DBClient& client, uint64_t id) {
    const auto request = std::make_shared<Request>();
    request->mDB = &client;
    request->mTableIndex = "player";
    request->mID = id;
    EventCenter::Self->GetResponseEventFactory()->_OnWaitEvent(request);
}

}  // namespace

// What a database server may answer to each kind of request.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    engine::console::SetPrinted(engine::LogKind::Exception);
    DBClient client;
    Expect<DB_LoadTableField>(client, 1);
    Expect<DB_FindRecord>(client, 2);
    Expect<RequestDBOperateEvent>(client, 3);
    Expect<RequestDBSaveEvent>(client, 4);
    Line::Take(client.Transport(), {data, size});
    return 0;
}
