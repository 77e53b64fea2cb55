/*
 * Declares a connection that is driven by polling: Connect or ConnectDNS begins an attempt and
 * Process carries it on. The address outlives the socket, so ReConnect works after a loss without
 * being told the server again.
 */
#pragma once
// The connection of the event protocol, over TCP.

#include <optional>

#include "engine/net/tcp_socket.h"
#include "messages/events/base_net_tool.h"

class TcpClientNet : public BaseNetTool {
  public:
    void Process(float delayTime) override;
    bool Connect(const std::string& strIp, int port) override;
    bool ConnectDNS(const std::string& urlDNS, int port) override;
    void ReConnect() override;
    void SetOk(bool bOk) override;
    bool IsOk() const override { return mIsOk; }
    void Close(bool bRunCloseEvent) override;
    size_t tryWrite(std::span<const uint8_t> data) override;
    std::string GetIP() const override { return mIP ? mIP->Text() : std::string(); }
    int GetPort() const override { return mPort; }
    std::optional<engine::EndPoint> GetLocalPoint() const;
    void SetPortReuse(bool bReuse);

  private:
    void Disconnect();
    bool Receive();  // false when the other side has ended it

    // Null while there is neither an attempt nor a connection; mIsOk tells those two apart.
    std::shared_ptr<engine::TcpSocket> mTcpClient;
    std::optional<engine::IpAddress> mIP;
    int mPort = 0;
    bool mIsOk = false;
};
