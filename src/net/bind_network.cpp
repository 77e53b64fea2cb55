#include "core/bind_singleton.h"
#include "net/network_manager.h"

namespace {

using Buffer = std::shared_ptr<Velder::ByteBuffer>;
using TarnGame::NetworkManager;
using TarnGame::SocketClient;

void BindByteBuffer(engine::script::Binder& binder) {
    using Velder::ByteBuffer;
    binder.Class<ByteBuffer>("Velder.ByteBuffer")
        .Factory([] { return std::make_shared<ByteBuffer>(); })
        .Factory([](std::optional<std::string> data) {
            return data ? std::make_shared<ByteBuffer>(*data) : std::make_shared<ByteBuffer>();
        })
        .Factory([](int size, bool bRead) { return std::make_shared<ByteBuffer>(size, bRead); })
        .Methods<&ByteBuffer::GetOrNew, &ByteBuffer::PushFree, &ByteBuffer::Size, &ByteBuffer::InitSize,
                 &ByteBuffer::Length, &ByteBuffer::SetLength, &ByteBuffer::InitClear, &ByteBuffer::dataSize,
                 &ByteBuffer::Seek>()
        .Method("GetBuffer", [](ByteBuffer& self) { return std::span<const uint8_t>(self.GetBuffer()); })
        .Methods<&ByteBuffer::ToBytes, &ByteBuffer::Flush, &ByteBuffer::Close, &ByteBuffer::WriteByte,
                 &ByteBuffer::WriteShort, &ByteBuffer::WriteInt, &ByteBuffer::WriteLong,
                 &ByteBuffer::WriteFloat, &ByteBuffer::WriteDouble, &ByteBuffer::WriteString,
                 &ByteBuffer::WriteBytes, &ByteBuffer::WriteBuffer, &ByteBuffer::ReadByte,
                 &ByteBuffer::ReadShort, &ByteBuffer::ReadInt, &ByteBuffer::ReadLong, &ByteBuffer::ReadFloat,
                 &ByteBuffer::ReadDouble, &ByteBuffer::ReadString, &ByteBuffer::ReadBytes,
                 &ByteBuffer::ReadBuffer, &ByteBuffer::ReadRawBuffer, &ByteBuffer::WriteRawProto,
                 &ByteBuffer::WriteEmptyProto>()
        .Method(
            "WriteRequestMsg",
            [](ByteBuffer& self, uint16_t msgID, std::optional<std::string_view> msgData, uint64_t msgIndex) {
                self.WriteRequestMsg(msgID, msgData.value_or(std::string_view()), msgIndex);
            })
        .Methods<&ByteBuffer::WriteProtoString>();
}

void BindManager(engine::script::Binder& binder) {
    binder.Class<SocketClient>("TarnGame.SocketClient")
        .Fields<&SocketClient::Self>()
        .Methods<&SocketClient::SendConnect, &SocketClient::SendConnectServer, &SocketClient::ConnectServer,
                 &SocketClient::Close>()
        .Methods<&SocketClient::SendRawMessage, &SocketClient::SendMessage, &SocketClient::LogSendPackage,
                 &SocketClient::Pause, &SocketClient::Resume>()
        .Properties<&SocketClient::Paused>()
        .Methods<&SocketClient::RemoteEndPoint>();
    BindSingleton<NetworkManager>(binder)
        .Properties<&NetworkManager::SocketClient, &NetworkManager::InitProgress>()
        .Method("Init", [](NetworkManager& self) { self.StartRoutine(self.Init()); })
        .Methods<&NetworkManager::AddEvent, &NetworkManager::ClearEvents, &NetworkManager::SendConnect,
                 &NetworkManager::SendConnectServer, &NetworkManager::Disconnect,
                 &NetworkManager::SendMessage>()
        .Methods<&NetworkManager::SendRawMessage>()
        .Methods<&NetworkManager::Pause, &NetworkManager::Resume, &NetworkManager::ResolveDNS,
                 &NetworkManager::RemoteEndPoint, &NetworkManager::PrintLog>();
}

}  // namespace

void BindNetwork(engine::script::Binder& binder) {
    BindByteBuffer(binder);
    BindManager(binder);
}
