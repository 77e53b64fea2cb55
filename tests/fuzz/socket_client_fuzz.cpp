#include "engine/base/console.h"
#include "engine/script/state.h"
#include "net/bind_network.h"
#include "net/on_socket.h"
#include "net/socket_client.h"

namespace {

struct Receiver : TarnGame::ISocketEvents, TarnGame::IAnswerReceiver {
    void AddEvent(int32_t, std::shared_ptr<Velder::ByteBuffer>) override {}
    void OnAnswer(uint16_t, Velder::ByteBuffer& answer) override { std::string(answer.ReadRawBuffer()); }
};

}  // namespace

// What a game server may send, in two reads.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static engine::script::State scripts;
    if (!TarnGame::onSocket) {
        engine::console::SetPrinted(engine::LogKind::Exception);
        scripts.Bind(BindNetwork);
        TarnGame::onSocket = scripts.RunText<engine::script::Function>(
            "return function(id, data) return #data:ReadRawBuffer() end", "fuzz");
    }
    Receiver receiver;
    TarnGame::SocketClient client(receiver);
    TarnGame::SocketClient::answerReceiver = &receiver;
    const std::span<const uint8_t> bytes(data, size);
    for (const auto part : {bytes.first(size / 2), bytes.subspan(size / 2)}) {
        client.TakeReceived(part);
        client.Process();
    }
    return 0;
}
