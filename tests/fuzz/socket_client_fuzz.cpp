/*
 * Feeds the input to a socket client as received bytes, without a connection, and lets it process
 * them after each half. A receiver and a script function stand ready to read the buffers that they
 * are given.
 */
#include "../message_scripts.h"
#include "engine/base/console.h"
#include "messages/answer_receiver.h"
#include "net/socket_client.h"

namespace {

struct Receiver : TarnGame::ISocketEvents, TarnGame::IAnswerReceiver {
    void AddEvent(int32_t, std::shared_ptr<Velder::ByteBuffer>) override {}
    // Copying into a string touches every byte of the result, so a memory checker notices a view
    // that reaches too far.
    void OnAnswer(uint16_t, Velder::ByteBuffer& answer) override { std::string(answer.ReadRawBuffer()); }
};

}  // namespace

// What a game server may send, in two reads.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static MessageScripts scripts(
        "Network = {OnSocket = function(id, data) return #data:ReadRawBuffer() end}");
    engine::console::SetPrinted(engine::LogKind::Exception);
    Receiver receiver;
    TarnGame::SocketClient client(receiver);
    TarnGame::IAnswerReceiver::current = &receiver;
    const std::span<const uint8_t> bytes(data, size);
    // A message may be cut anywhere: 5 bytes come as 2 and 3. With a size of 0 or 1 the first part
    // is empty.
    for (const auto part : {bytes.first(size / 2), bytes.subspan(size / 2)}) {
        client.TakeReceived(part);
        client.Process();
    }
    scripts.State().CollectGarbage();  // what only scripts refer to would count as a leak
    return 0;
}
