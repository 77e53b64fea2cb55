/*
 * Feeds the input to the packet parser of a connection that has no socket. The event center gets
 * its events, a packet type and one waiting question first, so that incoming bytes can start
 * events, answer the question or be read as a Note. What gets sent in reply is dropped.
 */
#include "engine/base/console.h"
#include "messages/events/event_center.h"
#include "messages/events/event_factory.h"
#include "messages/events/request_events.h"
#include "messages/events/tcp_client_net.h"
#include "messages/events/time_events.h"

namespace {

// A connection without a socket.
class Line : public BaseNetTool {
  public:
    // Does what a socket read would lead to: appends the bytes to the receive buffer, then parses
    // what is there.
    void Take(std::span<const uint8_t> bytes) {
        mRevBuffer.write(bytes, static_cast<int>(bytes.size()));
        _ReceivePacket();
    }
    void Process(float) override {}
    bool Connect(const std::string&, int) override { return true; }
    bool ConnectDNS(const std::string&, int) override { return true; }
    void ReConnect() override {}
    void SetOk(bool) override {}
    bool IsOk() const override { return true; }
    void Close(bool) override { InitClear(); }
    // Claims that everything was written, so no sending ever waits.
    size_t tryWrite(std::span<const uint8_t> data) override { return data.size(); }
};

// Waits for the answer with the number 7.
class Question : public tServerEvent {
  public:
    bool _DoEvent() override { return true; }
    // A fixed number, so that an input can hold an answer that fits.
    void AlloctRespID() override { mID = 7; }
    void _OnResp(tEvent& answer) override { answer.get("name").Text(); }
};

// A packet with a form of its own.
class Note : public Packet {
  public:
    uint8_t GetPacketID() const override { return 20; }
    bool Read(DataBuffer& buffer, int) override {
        std::vector<std::string> texts;
        return buffer.readStringArray(texts);
    }
    // Sends itself back, which brings the writing side into play.
    void Execute(BaseNetTool& net) override { net.SendPacket(*this); }
};

}  // namespace

// What the other side of the event protocol may send, in two reads: events, their numbers, answers.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    engine::console::SetPrinted(engine::LogKind::Exception);
    EventCenter::Self = std::make_shared<EventCenter>();
    EventCenter& center = *EventCenter::Self;
    center.InitSetTimeManager(std::make_unique<WebTimeEventManager>());
    center.RegisterEvent("SC_Check_C", std::make_shared<SC_Check_C_Factory>());
    const auto line = std::make_shared<Line>();
    center.SetNetTool(line);
    line->RegisterPacket(std::make_shared<Note>());
    center.RegisterEvent("Question", std::make_shared<DefineFactory<Question>>());
    center.StartEvent("Question")->DoEvent();
    const std::span<const uint8_t> bytes(data, size);
    // A packet may be cut by the split, so its first part has to wait in the buffer for the rest.
    line->Take(bytes.first(size / 2));
    line->Take(bytes.subspan(size / 2));
    center.Process(0.1f);
    EventCenter::Self = nullptr;
    return 0;
}
