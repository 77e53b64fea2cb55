#include "core/bind_singleton.h"
#include "net/network_manager.h"
#include "net/protocal.h"

namespace {

using Buffer = std::shared_ptr<Velder::ByteBuffer>;
using TarnGame::NetworkManager;
using TarnGame::SocketClient;

Buffer Needed(Buffer buffer) {
    if (!buffer) throw std::invalid_argument("a ByteBuffer is needed");
    return buffer;
}

void BindByteBuffer(engine::script::Binder& binder) {
    using Velder::ByteBuffer;
    binder.Class<ByteBuffer>("Velder.ByteBuffer")
        .Factory([] { return std::make_shared<ByteBuffer>(); })
        .Factory([](std::optional<std::string> data) {
            return data ? std::make_shared<ByteBuffer>(*data) : std::make_shared<ByteBuffer>();
        })
        .Factory([](int size, bool bRead) { return std::make_shared<ByteBuffer>(size, bRead); })
        .StaticMethod("GetOrNew", &ByteBuffer::GetOrNew)
        .StaticMethod("PushFree", &ByteBuffer::PushFree)
        .Method("Size", &ByteBuffer::Size)
        .Method("InitSize", &ByteBuffer::InitSize)
        .Method("Length", &ByteBuffer::Length)
        .Method("SetLength", &ByteBuffer::SetLength)
        .Method("InitClear", &ByteBuffer::InitClear)
        .Method("dataSize", &ByteBuffer::dataSize)
        .Method("Seek", &ByteBuffer::Seek)
        .Method("GetBuffer", [](ByteBuffer& self) { return std::span<const uint8_t>(self.GetBuffer()); })
        .Method("ToBytes", &ByteBuffer::ToBytes)
        .Method("Flush", &ByteBuffer::Flush)
        .Method("Close", &ByteBuffer::Close)
        .Method("WriteByte", &ByteBuffer::WriteByte)
        .Method("WriteShort", &ByteBuffer::WriteShort)
        .Method("WriteInt", &ByteBuffer::WriteInt)
        .Method("WriteLong", &ByteBuffer::WriteLong)
        .Method("WriteFloat", &ByteBuffer::WriteFloat)
        .Method("WriteDouble", &ByteBuffer::WriteDouble)
        .Method("WriteString", &ByteBuffer::WriteString)
        .Method("WriteBytes", &ByteBuffer::WriteBytes)
        .Method("WriteBuffer", &ByteBuffer::WriteBuffer)
        .Method("ReadByte", &ByteBuffer::ReadByte)
        .Method("ReadShort", &ByteBuffer::ReadShort)
        .Method("ReadInt", &ByteBuffer::ReadInt)
        .Method("ReadLong", &ByteBuffer::ReadLong)
        .Method("ReadFloat", &ByteBuffer::ReadFloat)
        .Method("ReadDouble", &ByteBuffer::ReadDouble)
        .Method("ReadString", &ByteBuffer::ReadString)
        .Method("ReadBytes", &ByteBuffer::ReadBytes)
        .Method("ReadBuffer", &ByteBuffer::ReadBuffer)
        .Method("ReadRawBuffer", &ByteBuffer::ReadRawBuffer)
        .Method("WriteRawProto", &ByteBuffer::WriteRawProto)
        .Method("WriteEmptyProto", &ByteBuffer::WriteEmptyProto)
        .Method(
            "WriteRequestMsg",
            [](ByteBuffer& self, uint16_t msgID, std::optional<std::string_view> msgData, uint64_t msgIndex) {
                self.WriteRequestMsg(msgID, msgData.value_or(std::string_view()), msgIndex);
            })
        .Method("WriteProtoString", &ByteBuffer::WriteProtoString);
}

void BindProtocal(engine::script::Binder& binder) {
    using TarnGame::Protocal;
    binder.Class<Protocal>("TarnGame.Protocal")
        .Constant("ConnectFailed", Protocal::ConnectFailed)
        .Constant("Connect", Protocal::Connect)
        .Constant("Exception", Protocal::Exception)
        .Constant("Disconnect", Protocal::Disconnect)
        .Constant("AddonOk", Protocal::AddonOk)
        .Constant("AddonJumpBegin", Protocal::AddonJumpBegin)
        .Constant("AddonJumpEnd", Protocal::AddonJumpEnd)
        .Constant("AddonJumpPrepare", Protocal::AddonJumpPrepare);
    binder.Class<Velder::Protocal>("Velder.Protocal")
        .Constant("Connect", Velder::Protocal::Connect)
        .Constant("Exception", Velder::Protocal::Exception)
        .Constant("Disconnect", Velder::Protocal::Disconnect);
}

void BindManager(engine::script::Binder& binder) {
    binder.Class<SocketClient>("TarnGame.SocketClient")
        .StaticField("Self", &SocketClient::Self)
        .Method("SendConnect", &SocketClient::SendConnect)
        .Method("SendConnectServer", &SocketClient::SendConnectServer)
        .Method("ConnectServer", &SocketClient::ConnectServer)
        .Method("Close", &SocketClient::Close)
        .Method("SendRawMessage",
                [](SocketClient& self, Buffer buffer) { self.SendRawMessage(Needed(std::move(buffer))); })
        .Method("SendMessage", &SocketClient::SendMessage)
        .Method("LogSendPackage", &SocketClient::LogSendPackage)
        .Method("Pause", &SocketClient::Pause)
        .Method("Resume", &SocketClient::Resume)
        .Property("Paused", &SocketClient::Paused)
        .Method("RemoteEndPoint", &SocketClient::RemoteEndPoint);
    BindSingleton<NetworkManager>(binder)
        .Property("SocketClient", &NetworkManager::SocketClient)
        .Property("InitProgress", &NetworkManager::InitProgress)
        .Method("Init", [](NetworkManager& self) { self.StartRoutine(self.Init()); })
        .Method("AddEvent", &NetworkManager::AddEvent)
        .Method("ClearEvents", &NetworkManager::ClearEvents)
        .Method("SendConnect", &NetworkManager::SendConnect)
        .Method("SendConnectServer", &NetworkManager::SendConnectServer)
        .Method("Disconnect", &NetworkManager::Disconnect)
        .Method("SendMessage", &NetworkManager::SendMessage)
        .Method("SendRawMessage", [](NetworkManager& self, uint16_t id,
                                     Buffer buffer) { self.SendRawMessage(id, Needed(std::move(buffer))); })
        .Method("Pause", &NetworkManager::Pause)
        .Method("Resume", &NetworkManager::Resume)
        .Method("ResolveDNS", &NetworkManager::ResolveDNS)
        .Method("RemoteEndPoint", &NetworkManager::RemoteEndPoint)
        .Method("PrintLog", &NetworkManager::PrintLog);
}

}  // namespace

void BindNetwork(engine::script::Binder& binder) {
    BindByteBuffer(binder);
    BindProtocal(binder);
    BindManager(binder);
}
