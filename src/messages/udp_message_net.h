#pragma once
// Messages of up to 255 * 1480 bytes over datagrams. A message goes out in numbered parts; the other end puts
// them together again and delivers whole messages in the order in which they were sent, as far as none is
// lost. A thread receives; ProcessReceive, on the owner's thread, delivers.
//
// A datagram is the bytes of a part, then, one byte each: the count of parts (only in part 0), the message's
// code, and the part's index. Codes count messages from 1 to 255, then go on with 0.

#include <array>
#include <atomic>
#include <memory>
#include <mutex>
#include <vector>

#include "engine/base/worker.h"
#include "messages/data_buffer.h"
#include "messages/udp_net.h"

class UDPMessageNet {
  public:
    static constexpr int MAX_UDP_MSG_SIZE = 1480;  // of a part
    static constexpr int MAX_WAIT_MSG_COUNT = 5;   // messages in progress before the oldest gives way

    UDPMessageNet() = default;
    // Classes with hooks of their own end the thread in their destructors, since it may be calling them.
    virtual ~UDPMessageNet() { EndThread(); }

    // The channel in use, on which the other static operations act.
    static inline std::shared_ptr<UDPMessageNet> msUDPMsgNet;
    static void Init(std::shared_ptr<UDPMessageNet> udpNet);
    static void Connect(const std::string& serverIP, int port);
    static bool Send(const DataBuffer& sendData, int sendSize);  // one bare datagram
    static bool SendDataPacket(const DataBuffer& sendData, int sendSize);
    static void Close();

    bool StartNet(const std::string& connectIP, int port);
    bool StartNet(const engine::IpAddress& connectIP, int port);
    void StartUpdate();
    virtual void StopNet();  // the thread ends after its current wait

    // The first bytes of the buffer as one message. It rests 2 ms after each part.
    bool SendPacket(const DataBuffer& sendData, int sendSize);

    virtual bool ProcessReceive();
    virtual void OnReceivePacket(DataBuffer& revPacket, int packetSize) {}  // a whole message
    virtual void NotifyReceive() {}  // on the thread: a datagram has come
    virtual bool Update(float d) { return true; }
    virtual void OnReceiveMsg(DataBuffer& revData, int revSize);  // a datagram
    void ClearWaitData();                                         // forgets messages in progress
    engine::EndPoint GetLocalAddress() const { return mUDPNet.GetLocalAddress(); }

  protected:
    void EndThread() { mReceiveThread.Stop(); }

  private:
    using Buffer = std::unique_ptr<DataBuffer>;

    // A message whose parts are arriving.
    struct MsgData {
        void Init();
        bool IsComplete() const;

        int mPartCount = 0;            // unknown until part 0 has come
        std::vector<Buffer> mMsgData;  // a part's cursor tells its length, 0 while it is missing
        bool mUse = false;
    };

    void ThreadUpdate(const std::stop_token& stop);
    Buffer TakeFreeBuffer();
    void _CheckClear();
    int _FirstMsgPos() const;
    void _AppendMsgData(MsgData& msg, int index, const DataBuffer& data, int size);
    void _CheckRunMsg();
    bool _FromCheckMsg(int startPos, bool& started);
    bool _RunMsg(MsgData& msg);

    UDPNet mUDPNet;
    DataBuffer mSendDataBuffer{partCapacity};
    uint8_t mSendPacketCode = 0;
    uint8_t mLastRunMessageCode = 0;
    std::array<std::unique_ptr<MsgData>, 256> mWaitMsgList;  // by code

    std::mutex mThreadLock;
    std::vector<Buffer> mDataList;  // received datagrams
    std::atomic<bool> mbHaveData = false;
    std::vector<Buffer> mProcessDataList;
    std::mutex mFreeListLock;
    std::vector<Buffer> mFreeList;

    std::atomic<bool> mbExist = true;  // no thread runs, or it is to end
    engine::Thread mReceiveThread;

    static constexpr int partCapacity = 1496;
};

class GameUDPNet : public UDPMessageNet {};
