#pragma once
// The frames of the event protocol: a packet id, the length of its payload in four bytes, and the payload: an event, a
// compressed one, the server's numbers for names, or a packet that somebody has registered. BaseNetTool makes and cuts
// them and tells the event centre what comes of the connection; TcpClientNet has the socket. Nothing here waits; all of
// it runs on the main thread, in Process.

#include <map>
#include <memory>

#include "messages/events/event.h"
#include "messages/input_buffer.h"

enum NET_PACKET_ID : uint8_t {
    PACKET_CHECK_REQUEST = 1,  // not in use, like the next
    PACKET_CHECK_RESPONSE = 2,
    PACKET_COMPRESS_EVENT = 3,
    PACKET_EVENT = 7,
    PACKET_TRANSFER_DATA = 8,  // an event for a certain kind of server
    eNotifyNetEventID = 9,
    eNotifyHeartBeat = 10,
    PACKET_MAX = 11,
};

class BaseNetTool;

// A payload with a form of its own. The registered object serves every frame of its id.
class Packet {
  public:
    virtual ~Packet() = default;
    virtual uint8_t GetPacketID() const = 0;
    virtual bool Read(DataBuffer& buffer, int packetSize) { return true; }
    virtual bool Write(DataBuffer& buffer) { return true; }
    virtual void Execute(BaseNetTool& net) = 0;
    virtual void InitData() {}
};

class OutputBuffer : public ByteRing {
  public:
    using ByteRing::ByteRing;
    bool Write(std::span<const uint8_t> data);  // all or nothing
    void _NetSend(BaseNetTool& net);            // as much as the connection takes
};

class BaseNetTool {
  public:
    static constexpr int CONFIG_PACKHEAD_LENGTH = 5;

    virtual ~BaseNetTool() = default;

    bool Send(tEvent& evt, int target);  // leaves with the next Process
    bool SendPacket(Packet& msgPacket);
    void RegisterPacket(std::shared_ptr<Packet> msgPacket);

    virtual void Process(float delayTime) = 0;
    virtual bool Connect(const std::string& strIp, int port) = 0;      // an address literal
    virtual bool ConnectDNS(const std::string& urlDNS, int port) = 0;  // a host name
    virtual void ReConnect() = 0;
    virtual void SetOk(bool bOk) = 0;
    virtual bool IsOk() const = 0;
    virtual void Close(bool bRunCloseEvent) = 0;
    virtual size_t tryWrite(std::span<const uint8_t> data) = 0;  // how many bytes were taken
    virtual std::string GetIP() const { return "UNKNOW"; }
    virtual int GetPort() const { return 0; }

    bool HasSentAll() const { return mSendBuffer.empty(); }
    void InitReady() { mbStartNet = false; }
    void SetEventCenter(EventCenter* eventCenter) { mEventCenter = LinkTo(eventCenter); }
    EventCenter* GetEventCenter() const { return mEventCenter ? *mEventCenter : nullptr; }
    void SetConnectEvent(EventPtr evt);  // the attempt that runs; the one before is finished
    void OnConnectFail();
    void OnError(const std::string& errorInfo);

    EventPtr mNotifyConnectFinishEvent;  // run when the connection stands
    std::string mCloseEventName;         // started when it ends

  protected:
    void Log(std::string_view info) const;
    void InitClear();
    void OnConnect();
    void OnClose();
    bool _ReceivePacket();  // false when the rest has to wait after a fault

    OutputBuffer mSendBuffer{16 * 1024};
    InputBuffer mRevBuffer{16 * 1024};

  private:
    void BeginFrame();
    bool SendFrame(uint8_t packetID);
    bool TakePayload(int length);
    bool Inflate(int length);
    void Dispatch(uint8_t packetID, int length);
    bool OnReceive();
    void FinishConnectEvent();

    CenterLink mEventCenter;
    DataBuffer mDatabuffer{2048};  // one frame at a time, in both directions
    DataBuffer mZipBuffer{2048};
    EventPtr mConnectEvent;
    std::map<uint8_t, std::shared_ptr<Packet>> mNetPacketList;
    bool mbStartNet = false;
};
