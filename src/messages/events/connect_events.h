#pragma once
// Connect in the background, again and again until it succeeds or the tries are used up.

#include "messages/events/base_net_tool.h"

class NET_TryConnectEventOnIp : public CEvent {
  public:
    void Prepare(std::shared_ptr<BaseNetTool> net, const std::string& ip, int port, int tryCount,
                 float overTime, const std::string& connectFailEvent);
    bool _DoEvent() override;
    void _OnTimeOver() override;

  protected:
    virtual void Connect() { mNet->Connect(mIp, mPort); }

    std::shared_ptr<BaseNetTool> mNet;
    std::string mIp;
    int mPort = 0;

  private:
    bool NetProcess();  // whether the connection stands already
    std::string IpInfo() const;

    float mOverTime = 10;
    int mTryCount = 6, mCurrentTryCount = 0;
    std::string mConnectFailEventName;
};

class NET_TryConnectEventOnDNS : public NET_TryConnectEventOnIp {
  protected:
    void Connect() override { mNet->ConnectDNS(mIp, mPort); }
};
